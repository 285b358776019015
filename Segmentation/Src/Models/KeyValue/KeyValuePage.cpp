/*
 * Searches measured rows for filled and empty ones, and sets up the page that the steps of the
 * form search share. The searches take `top` off the page rows to get indices and add it again to
 * the answer. The page begins with the whole analysed area from the context; its rectangle and
 * region are cut down later, while the analysed area itself stays as it was.
 */
#include "Models/KeyValue/KeyValuePage.h"

#include <Histogram.h>
#include <RecognizerTools.h>

namespace Folian {

// With `top` 100 and the values 0, 0, 3, the rows [100, 103) give index 2 and so the answer 102.
int CKeyValueRows::FindFirstFilled(int from, int to) const {
    return from < to ? top + FindFirstNotLess(values.begin(), from - top, to - top, 1) : to;
}

int CKeyValueRows::FindFirstEmpty(int from, int to) const {
    return from < to ? top + FindFirstNotGreater(values.begin(), from - top, to - top, 0) : to;
}

int CKeyValueRows::FindLastFilled(int from, int to) const {
    return from < to ? top + FindLastNotLess(values.begin(), from - top, to - top, 1) : from - 1;
}

int CKeyValueRows::FindLastEmpty(int from, int to) const {
    return from < to ? top + FindLastNotGreater(values.begin(), from - top, to - top, 0) : from - 1;
}

CKeyValuePage::CKeyValuePage(const CDocumentModelContext& context)
    : Context(context),
      PageObjects(*context.GetPageObjects()),
      ExtractedObjects(*PageObjects.GetExtractedObjects()),
      AnalysedArea(*context.GetAnalysedArea()),
      IsDigital(context.IsDigitalPage()),
      AreaRect(context.GetAnalysedAreaRect()),
      AreaRegion(AnalysedArea.Copy()) {
}

int CKeyValuePage::ToPixels(int points) const {
    return ConvertPointsToPixels(points, ExtractedObjects.GetResolution());
}

int CKeyValuePage::ToPixels(const Kst::rational& points) const {
    return ConvertPointsToPixels(points, ExtractedObjects.GetResolution());
}

// The lines must have been built before this is asked.
bool CKeyValuePage::HasLineIn(const CSRect& rect) const {
    auto lines = Lines->FindInRect(rect);
    return !lines.IsEmpty();
}

}
