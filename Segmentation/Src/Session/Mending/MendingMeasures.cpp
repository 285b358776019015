#include "Session/Mending/MendingMeasures.h"

#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinWordQuality = 512;

}

bool IsReadText(const CWordFragment& word) {
    return word.GetQuality() >= MinWordQuality;
}

long long GetTextArea(const CSRect& rect, const IExtractedObjects& objects) {
    auto words = objects.GetWordFragments().FindInRect(rect);
    objects.GetVertWordFragments().GetObjectsIntersectingRect(rect, words);
    long long area = 0;
    for (const CWordFragment* word : words) {
        if (IsReadText(*word))
            area += IntersectRects(word->GetRect(), rect).Area();
    }
    return area;
}

Kst::CArray<const CRasterComponent*> CollectComponents(const CSRect& rect, const IExtractedObjects& objects) {
    auto components = objects.GetRasterComponents().FindInRect(rect);
    auto large = objects.GetExtraRasterComponents().FindInRect(rect);
    components.Append(large);
    return components;
}

int MeasureTextHeight(Scrivo::IPageObjects& pageObjects) {
    const IExtractedObjects& objects = *pageObjects.GetExtractedObjects();
    return Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
        ->CreateSession(pageObjects.GetPageInfo())
        ->MeasureTextHeight(objects.GetLineFragments(), true, objects.GetResolution());
}

}
