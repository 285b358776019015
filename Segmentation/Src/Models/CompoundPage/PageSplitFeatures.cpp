/*
 * Gathers once, for a page area, what the features of its splits read in common: separator
 * conglomerates in three variants, text blocks, and the rects of words and content.
 */
#include "PageSplitFeatures.h"

#include "PageSplitClassificationTools.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr CQuality MaxDirtQuality = 255;

CSRect calculateWordsRect(const IExtractedObjects& extractedObjects, const CPageArea& area) {
    auto words = extractedObjects.GetWordFragments().FindInRect(area.GetRect());
    CSRect result;
    for (const CWordFragment* word : words) {
        // The region can be smaller than the rect, so a word must meet both. If none passes, the
        // result stays empty.
        if (word->GetQuality() > MaxDirtQuality && word->GetRect().Intersects(area.GetRect()) &&
            DoesObjectIntersectRegion(*word, area.GetRegion()))
            result.UnionRect(word->GetRect());
    }
    return result;
}

}

// Some initialisers use members set before them, as ContentRect does with Resolution, so the order
// of declaration in the struct matters.
CPageSplitFeaturesContext::CPageSplitFeaturesContext(const CDocumentModelContext& context, const CPageArea& area)
    : Context(context),
      Area(area),
      Page(*context.GetPageObjects()),
      ExtractedObjects(*Page.GetExtractedObjects()),
      Resolution(ExtractedObjects.GetResolution()),
      IsDigitalPage(context.IsDigitalPage()),
      UnderlineExpert(&ExtractedObjects),
      WordsRect(calculateWordsRect(ExtractedObjects, area)),
      ContentRect(CalculateContentRect(area, Resolution)) {
    BuildSeparatorsConglomerates(area, true, false, AllConglomerates);
    BuildSeparatorsConglomerates(area, false, false, Conglomerates);
    BuildSeparatorsConglomerates(area, false, true, WeakConglomerates);
    area.GetObjectsContainer().GetAdditionalTextBlocks(area.GetRect(), TextBlocks);
}

}
