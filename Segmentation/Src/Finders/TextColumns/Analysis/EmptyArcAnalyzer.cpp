/*
 * Rates how likely a strip is empty, from the words that touch it. doAnalyze adds up the amount of
 * text and lowers a second quality for large marks; the product of both is what createResult later
 * puts into its single result.
 */
#include "Finders/TextColumns/Analysis/EmptyArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

// How much text a word is: its length in its own heights, as far as it was read and is no speck.
Kst::rational measureText(const CWordFragment& word, int resolution) {
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    // The smaller side may become the divisor below, so flat rectangles must leave here.
    if (std::min(width, height) < 1)
        return 0;
    // A word counts nothing up to 1 point of its longer side and fully from 3 points on. A well
    // read horizontal word of 60 by 20 pixels then measures 3.
    const CQuality quality = RisingQuality(std::max(width, height),
                                 {ConvertPointsToPixels(1, resolution), ConvertPointsToPixels(3, resolution)}) *
        RisingQuality(word.GetQuality().GetValue(), {102, 614});
    return word.IsVertical() ? Kst::rational(quality.Scale(height), width)
                             : Kst::rational(quality.Scale(width), height);
}

}

void CEmptyArcAnalyzer::doAnalyze() {
    IExtractedObjects* const extractedObjects = getContext().PageObjects->GetExtractedObjects();
    const CMixinOptionGuard guard(extractedObjects, 0);
    const int resolution = extractedObjects->GetResolution();
    Kst::rational textAmount = 0;
    CQuality sizeQuality = CQuality::BestQuality;
    const auto addWord = [&](const CWordFragment& word) {
        // The map is searched by the bounding rectangle, but the strip's region may be smaller
        // than that.
        if (!DoesObjectIntersectRegion(word, getStrip()))
            return;
        // The shorter side decides, so a long line of small print is no large mark.
        const int size = std::min(word.GetRect().Width(), word.GetRect().Height());
        sizeQuality = sizeQuality *
            FallingQuality(size, {ConvertPointsToPixels(10, resolution), ConvertPointsToPixels(100, resolution)});
        textAmount += measureText(word, resolution);
    };
    extractedObjects->GetWordFragments().GetMap().HasAreaInRect(getStripRect(), [&](const CRectangularArea& area) {
        addWord(static_cast<const CWordFragment&>(area));
        // From an amount of 1 on the first factor of the quality is zero, so further words could
        // not change the product.
        return textAmount >= 1; // no more is needed
    });
    quality = FallingQuality(textAmount, {0, 1}) * sizeQuality;
}

Kst::CPtr<CArcAnalysisResult> CEmptyArcAnalyzer::createResult() {
    setExhausted();
    return new CEmptyArcAnalysisResult(getStripRect(), quality);
}

}
