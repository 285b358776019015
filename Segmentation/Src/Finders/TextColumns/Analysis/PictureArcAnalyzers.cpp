/*
 * Tries to read a strip of a text column as one object: a picture, a screenshot or a group of
 * independent cells. Each analyzer works in two stages that share the member quality. First
 * doAnalyze sets it to an estimate made from the strip as a whole; then createResult gets the
 * object and rates it, with that estimate as the upper limit, so the estimate must be there first.
 * Pictures and screenshots are extracted from the page at the second stage, while groups of cells
 * are taken ready-made from the context.
 */
#include "Finders/TextColumns/Analysis/PictureArcAnalyzers.h"

#include "Finders/Pictures/PictureQualityCalculator.h"
#include "Finders/Pictures/PicturesExtractor.h"
#include "Finders/Pictures/ScreenshotsExtractor.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/ObjectsInStrip.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality MinSettledQuality = 921; // 0.9
constexpr CQuality HalfQuality = 512;
// A ramp for how well an object accounts for its strip: it starts at 716 of 1024, about 0.7, and
// is full only at 1024.
const CQualityRange<long long> UncoveredWordsRange{716, 1024};

}

void CPictureArcAnalyzer::doAnalyze() {
    const CContext& context = getContext();
    const CMixinOptionGuard guard(context.PageObjects->GetExtractedObjects(), 0);
    const CSRect rect = getStripRect();
    auto words = context.PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    // A word has to pass both tests, since the region of the strip may be smaller than its
    // rectangle. Words that stick out do not speak for or against a picture here.
    RemoveIf(words, [&](const CWordFragment* word) {
        return !rect.IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, getStrip());
    });
    const int kernelHeight = context.GetObjects().GetMedianKernelHeight();
    quality = CPictureQualityCalculator(*context.PageObjects, getStrip(), kernelHeight).CalculateQuality(rect, words);
}

Kst::CPtr<CArcAnalysisResult> CPictureArcAnalyzer::createResult() {
    // Comes before the early return, so that a strip without a picture is used up as well.
    setExhausted();
    const CContext& context = getContext();
    const CMixinOptionGuard guard(context.PageObjects->GetExtractedObjects(), 0);
    CContextObjects& objects = context.GetObjects();
    Kst::CArray<const CWordFragment*> noiseWords;
    for (const Kst::CPtr<CWordFragment>& word : objects.GetInitialLines().Fragments)
        noiseWords.Add(word.Ptr());
    CPicturesExtractor extractor(&getStrip(), context.PageObjects.Ptr(), objects.GetParagraphs(), {}, noiseWords,
        objects.GetMedianKernelHeight());
    extractor.SetFetchText(context.HiddenTextAllowed);
    extractor.SetUseSideSeparators(true);
    extractor.SetUseAreaRegion(true);
    const Kst::CPtr<CPictureDocumentModelObject> picture = extractor.ExtractOnePicture(false);
    if (picture == nullptr)
        return nullptr;
    // CPathesGenerator counts an unread strip with its analyzer's quality as the best that it may
    // be, so a result must not exceed the estimate. With an estimate of 0.8, an uncovered quality
    // of 0.9 and a picture of 0.95, the product is 0.855 and the result 0.8.
    const CQuality resultQuality =
        std::min(quality, calculateUncoveredObjectsQuality(picture->GetRect()) * picture->GetQuality());
    // Because of the limit above, a strip with an estimate below 921 never gets here, however good
    // its picture is.
    if (resultQuality >= MinSettledQuality)
        cutOffStrip(COM_Equal);
    return new CSingleObjectArcAnalysisResult(picture.Ptr(), resultQuality);
}

void CScreenshotArcAnalyzer::doAnalyze() {
    const CMixinOptionGuard guard(getContext().PageObjects->GetExtractedObjects(), 0);
    // As a product, one poor factor is enough to spoil the estimate, and even four factors of 0.9
    // leave only about 0.66.
    quality = getAprioriQuality(AQK_ChartMarks, getStrip()) * getAprioriQuality(AQK_NoInnerWhiteGap, getStrip()) *
        getAprioriQuality(AQK_NotMostlyText, getStrip()) * getAprioriQuality(AQK_NoJustifiedParagraphs, getStrip());
}

Kst::CPtr<CArcAnalysisResult> CScreenshotArcAnalyzer::createResult() {
    setExhausted();
    const CContext& context = getContext();
    const CMixinOptionGuard guard(context.PageObjects->GetExtractedObjects(), 0);
    CScreenshotsExtractor extractor(
        &getStrip(), context.PageObjects.Ptr(), context.GetObjects().GetMedianKernelHeight());
    extractor.SetFetchText(context.HiddenTextAllowed);
    const Kst::CPtr<CScreenshotDocumentModelObject> screenshot = extractor.ExtractOne();
    if (screenshot == nullptr)
        return nullptr;
    const CQuality resultQuality =
        std::min(quality, calculateUncoveredObjectsQuality(screenshot->GetRect()) * screenshot->GetQuality());
    if (resultQuality >= MinSettledQuality)
        cutOffStrip(COM_Equal);
    return new CSingleObjectArcAnalysisResult(screenshot.Ptr(), resultQuality);
}

void CIndependentCellsAgglomerateArcAnalyzer::doAnalyze() {
    quality = calculateBoxesQuality() * getAprioriQuality(AQK_NoJustifiedParagraphs, getStrip()) *
        getAprioriQuality(AQK_NoInnerWhiteGap, getStrip());
}

// Rates how much of the strip boxes fill; they should fill most of it.
CQuality CIndependentCellsAgglomerateArcAnalyzer::calculateBoxesQuality() const {
    const CSRect stripRect = getStripRect();
    Kst::CArray<CSRect> rects;
    for (const CSeparatorsBox& box : getContext().GetObjects().GetSeparatorsBoxes()) {
        if (stripRect.IncludesRect(box.Rect) && getStrip().ContainsRect(box.Rect))
            rects.Add(box.Rect);
    }
    // Without boxes there is no evidence either way, so the strip stays possible at half quality.
    if (rects.IsEmpty())
        return HalfQuality;
    const int stripArea = static_cast<int>(getStrip().GetArea());
    // The boxes are joined into one region first, so that overlapping ones count once. For a strip
    // area of 1000 the ramp runs from 500 to 750. The factor 3LL matters, as three times an area
    // above some 715 million would not fit an int.
    const int boxesArea = static_cast<int>(CreateRegionFromRects(rects)->GetArea());
    return HalfQuality | RisingQuality(boxesArea, {stripArea / 2, static_cast<int>(3LL * stripArea / 4)});
}

Kst::CPtr<CArcAnalysisResult> CIndependentCellsAgglomerateArcAnalyzer::createResult() {
    setExhausted();
    const CIndependentCellsAgglomerate* const found =
        FindOnlyObjectInStrip(getContext().GetObjects().GetIndependentCellsAgglomerates(), getStrip());
    if (found == nullptr)
        return nullptr;
    const CQuality uncoveredQuality = calculateUncoveredObjectsQuality(found->GetRect());
    // Uncovered objects weigh more here than in the other two analyzers: their quality goes
    // through the ramp instead of being a plain factor.
    const CQuality resultQuality =
        std::min(quality, found->GetQuality() * RisingQuality(uncoveredQuality.GetValue(), UncoveredWordsRange));
    // The found object belongs to the context's list, so the result gets a clone of its own.
    return new CSingleObjectArcAnalysisResult(found->Clone().Ptr(), resultQuality);
}

}
