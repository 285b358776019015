/*
 * Holds the region that is searched, with limits derived from its text height, and supplies the
 * text lines in it. The lines are built on the first call of GetLines: words are filtered by
 * quality and shape, separators and zone borders are gathered as obstacles, and both go to the
 * shared line builder. The result is then kept without a lock, so a first call from two threads at
 * once would be a race.
 */
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"

#include "Finders/Lines/SharedLines.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageInfo.h>
#include <PageKind.h>
#include <RasterInfo.h>
#include <RectObjects.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational MaxWordGap(3, 4); // text heights
const Kst::rational MaxWordGapOfDigitalPage(5, 10);
const CQuality MinNoiseQuality = 128;
constexpr int MinEdgeStrength = 10;
constexpr int MinEdgeStrengthOfSyntheticImage = 8;

struct CWordThresholds {
    CQuality MinQuality;
    CQuality SureQuality;
};
const CWordThresholds PlainLanguageThresholds{958, 364};
const CWordThresholds IntricateLanguageThresholds{341, 512};

// Whether the word may be text. A dash is read less surely than a word; a filled upright stroke is rather the edge of a
// button.
bool isTextLike(const CWordFragment& word, const CWordThresholds& thresholds) {
    if (word.GetSecondQuality() >= MinNoiseQuality)
        return true;
    if (word.GetQuality() < thresholds.MinQuality)
        return false;
    if (word.GetQuality() >= thresholds.SureQuality)
        return true;
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    // Without a raster the shape alone decides, and it has to be that of a dash: at least five
    // times as wide as high, such as 25 by 5.
    if (word.GetRasterInfo() == nullptr)
        return 5 * height <= width;
    return 7 * width >= 2 * height || word.GetRasterInfo()->BlackPixels > height + 2;
}

}

// The limits use the member TextHeight, already raised to at least 1, and so depend on its being
// declared before them. A height of 20 gives 33 and 60, a height of 0 gives 1 and 3.
// ExtractedObjects refers into the page objects, which the area holds as well.
CScreenshotsArea::CScreenshotsArea(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, int textHeight)
    : Region(area),
      Rect(area->GetBoundingRect()),
      PageObjects(pageObjects),
      ExtractedObjects(*pageObjects->GetExtractedObjects()),
      TextHeight(std::max(textHeight, 1)),
      TallLimit(5 * TextHeight / 3),
      WideLimit(3 * TextHeight) {
}

CScreenshotsArea::~CScreenshotsArea() = default;

int CScreenshotsArea::ToPixels(int points) const {
    return ConvertPointsToPixels(points, ExtractedObjects.GetResolution());
}

bool CScreenshotsArea::IsPlainLanguage() const {
    return !HasIntricateLetters(PageObjects->GetPageInfo()->GetLanguageKind());
}

bool CScreenshotsArea::IsSharpEdge(const CGradientSeparator& separator) const {
    return separator.GetStrength() >=
        (PageObjects->IsSourceImageSynthetic() ? MinEdgeStrengthOfSyntheticImage : MinEdgeStrength);
}

// Null marks lines not yet built. Later calls answer the same object, so references to it stay
// good as long as the area lives.
const CLineFragments& CScreenshotsArea::GetLines() const {
    if (lines == nullptr)
        lines = buildLines();
    return *lines;
}

Kst::CPtr<CLineFragments> CScreenshotsArea::buildLines() const {
    const CWordThresholds& thresholds = IsPlainLanguage() ? PlainLanguageThresholds : IntricateLanguageThresholds;
    CWords words;
    ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(Rect, words);
    // Words cut by the bounds are dropped whole. The test uses the bounding rectangle, so words
    // outside an irregular region but within its bounds remain.
    RemoveIf(words, [&](const CWordFragment* word) {
        return !Rect.IncludesRect(word->GetRect()) || !isTextLike(*word, thresholds);
    });

    // Vertical separators are obstacles so that words on both sides of one, such as in a window
    // and in the page beside it, do not join into one line.
    CAreas obstacles;
    CollectAreasIntersectingRect(ExtractedObjects.GetVertBlackSeparators().GetMap(), Rect, obstacles);
    CollectAreasIntersectingRect(ExtractedObjects.GetVertDottedSeparators().GetMap(), Rect, obstacles);
    CollectAreasIntersectingRect(ExtractedObjects.GetVertGradientSeparators().GetMap(), Rect, obstacles);
    auto whiteSeparators = ExtractedObjects.GetVertWhiteSeparators().FindInRect(Rect);
    for (const CWhiteSeparator* separator : whiteSeparators) {
        if (!separator->IsAuxiliary())
            obstacles.Add(separator);
    }
    Kst::CArray<CSRect> borders;
    auto zones = ExtractedObjects.GetInvertedZones().FindInRect(Rect);
    // The same array is passed twice, so both groups of borders end up in one list.
    for (const CInvertedZone* zone : zones)
        zone->GetBorderRects(borders, borders);
    Kst::CArray<CRectangularArea> borderAreas;
    for (const CSRect& border : borders) {
        if (Rect.Intersects(border))
            borderAreas.Add(border);
    }
    // Addresses are taken in a second pass, after the array has stopped growing, since growth may
    // move its elements. For the same reason it must not change before the lines are built.
    for (const CRectangularArea& border : borderAreas)
        obstacles.Add(&border);

    Scrivo::IPageInfo* const pageInfo = PageObjects->GetPageInfo();
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetTextHeight(-1);
    // With a text height of 20 words may stand 15 pixels apart, but 10 on a digital page.
    params->SetRatioA(IsDigitalPage(*pageInfo) ? MaxWordGapOfDigitalPage : MaxWordGap);
    params->SetRatioB({3, 5});
    params->SetRatioC(2);
    params->SetFlagE(false);
    return BuildSharedLines(*extraction, pageInfo, words, obstacles, PageObjects->GetExtractedObjects(), params.Ptr());
}

CSRect ToPageRect(const Kst::CRect& rect) {
    // A side of 40000 becomes 32767. A rectangle wholly beyond the range shrinks to an empty one
    // at its limit.
    const auto limit = [](int side) { return std::clamp<int>(side, SHRT_MIN, SHRT_MAX); };
    return {limit(rect.Left), limit(rect.Top), limit(rect.Right), limit(rect.Bottom)};
}

}
