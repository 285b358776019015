/*
 * Runs a best-first search for a page with a column of line numbers. Preparation estimates the
 * height of the numbers, makes the builder and puts one blank partial instance into the queue.
 * Each later call takes the best partial instance: a complete one becomes a result, while an
 * incomplete one is expanded and its successors go back into the queue. The search stops when the
 * queue runs dry, a limit is reached or a result is sure enough.
 */
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelGenerator.h"

#include "Models/BusinessDocuments/LegalPreprinted/InstanceBuilder.h"
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelInstance.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_LegalPreprintedModel, [](const CModelGeneratorParams&) -> CDocumentModelGenerator* {
    return new CLegalPreprintedDocumentModelGenerator;
});

constexpr int MaxCompletedCount = 3;
// Counts the successors made, not the steps. It is checked before a step, so the last expansion
// may overshoot: 990 and 30 more give 1020, and the next call stops.
constexpr int MaxExpansionsCount = 1000;
constexpr int DefaultNumberHeight = 10; // points
constexpr CQuality MinNumberQuality = 256;
constexpr CQuality SureQuality = 533;
constexpr CQuality SureQualityOfIntricateLetters = 768;

}

CLegalPreprintedDocumentModelGenerator::CLegalPreprintedDocumentModelGenerator() = default;
CLegalPreprintedDocumentModelGenerator::~CLegalPreprintedDocumentModelGenerator() = default;

void CLegalPreprintedDocumentModelGenerator::DoPrepare() {
    if (!initializeSearch())
        SetStopped();
}

// Answers false when there is nothing to search. The queue then stays empty and the builder null,
// so the generator must be stopped.
bool CLegalPreprintedDocumentModelGenerator::initializeSearch() {
    const CSRect& areaRect = GetContext().GetAnalysedAreaRect();
    if (areaRect.Height() < 2)
        return false;
    const IExtractedObjects& objects = *GetContext().GetPageObjects()->GetExtractedObjects();
    CSRect contentRect;
    // The union serves only to see whether the bounding rectangles of rules, words and pictures
    // reach into the analysed area.
    for (const CSRect& rect : {objects.GetHorzBlackSeparators().GetMap().GetObjectsRect(),
             objects.GetVertBlackSeparators().GetMap().GetObjectsRect(),
             objects.GetVertWordFragments().GetMap().GetObjectsRect(),
             objects.GetWordFragments().GetMap().GetObjectsRect(),
             objects.GetRasterComponents().GetMap().GetObjectsRect()})
        contentRect.UnionRect(rect);
    contentRect.IntersectRect(areaRect);
    if (contentRect.IsEmpty())
        return false;
    builder = Kst::CPtrOwner<const LegalPreprintedDocumentModelGenerator::CInstanceBuilder>(
        new LegalPreprintedDocumentModelGenerator::CInstanceBuilder({GetContext(), estimateNumberHeight()}));
    // The blank instance is the root from which the builder derives the others.
    queue.Push(new CPartialInstance);
    return true;
}

// Estimates the height of the line numbers, for which the words at the far left are taken.
int CLegalPreprintedDocumentModelGenerator::estimateNumberHeight() const {
    const IExtractedObjects& objects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CSRect& wordsRect = objects.GetWordFragments().GetMap().GetObjectsRect();
    const int sum = 3 * wordsRect.Left + wordsRect.Right;
    // The point a quarter of the way from the left edge of the words to the right, rounded to the
    // nearest pixel. With edges at 100 and 902 the sum is 1202, and 1204 / 4 gives 301 for 300.5.
    // Division truncates towards zero, so a negative sum needs -2 instead.
    const int quarter = (sum > 0 ? sum + 2 : sum - 2) / 4;
    Kst::CArray<int> heights;
    for (const CWordFragment* const word : objects.GetWordFragments()) {
        Kst::Check(!word->IsVertical());
        // The whole word must lie in the left quarter, and badly read ones don't count, as their
        // height may mislead.
        if (word->GetRight() <= quarter && word->GetQuality() >= MinNumberQuality)
            heights.Add(word->GetRect().Height());
    }
    // Without usable words the default applies; at 300 dots per inch 10 points are about 42
    // pixels.
    if (heights.IsEmpty())
        return ConvertPointsToPixels(DefaultNumberHeight, objects.GetResolution());
    std::sort(heights.begin(), heights.end());
    // For a single height Size() / 2 is 0, and without the maximum the index would be -1.
    return heights[std::max(heights.Size() / 2, 1) - 1];
}

// The bound holds only as long as Expand gives no successor a better quality than its parent has.
CQuality CLegalPreprintedDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return queue.IsEmpty() ? CQuality::WorstQuality : queue.Peek()->GetQuality();
}

// Does one step per call. A null result may just mean that a partial instance was expanded, so
// callers have to go on until the generator is stopped.
Kst::CPtr<CDocumentModelInstance> CLegalPreprintedDocumentModelGenerator::DoGenerateNextInstance() {
    if (queue.IsEmpty() || completedCount >= MaxCompletedCount || expansionsCount >= MaxExpansionsCount) {
        SetStopped();
        return nullptr;
    }
    const Kst::CPtrOwner<CPartialInstance> best(queue.Pop());
    if (best->IsComplete()) {
        completedCount++;
        // A sure result ends the search but is still returned; the flag is what IsInstanceSure
        // reports.
        if (calculateSureness(*best) > getSureInstanceThreshold()) {
            isSureInstance = true;
            SetStopped();
        }
        return createInstance(*best);
    }
    Kst::CPointerArray<CPartialInstance> successors;
    builder->Expand(*best, successors);
    expansionsCount += successors.Size();
    queue.AppendAndRebuild(successors);
    return nullptr;
}

// A product, so one weak factor is enough to keep an instance from being sure: the whole reading,
// the main text or the rhythm of the numbers. Needs a complete instance, since both pointers are
// dereferenced.
CQuality CLegalPreprintedDocumentModelGenerator::calculateSureness(const CPartialInstance& instance) const {
    const CLineNumbersColumnQualityCalculator calculator(GetContext().GetPageObjects(), GetContext().GetRecognizer());
    return instance.GetQuality() * instance.MainArea->GetQuality() *
        calculator.CalculateRhythmQuality(instance.NumberingColumn->Lines);
}

// Pages in languages with intricate letters must pass a higher bar, 768 instead of 533.
CQuality CLegalPreprintedDocumentModelGenerator::getSureInstanceThreshold() const {
    return HasIntricateLetters(GetContext().GetPageObjects()->GetPageInfo()->GetLanguageKind())
        ? SureQualityOfIntricateLetters
        : SureQuality;
}

// Call it for complete instances only: the column and the three areas are used without a null
// test.
Kst::CPtr<CDocumentModelInstance> CLegalPreprintedDocumentModelGenerator::createInstance(
    const CPartialInstance& instance) const {
    const LegalPreprintedDocumentModelGenerator::CNumberingColumn& column = *instance.NumberingColumn;
    // IntersectRect changes the region in place, so it works on a copy and leaves the context's
    // analysed area whole.
    const Kst::CPtr<Image::IRegion> region = GetContext().GetAnalysedArea()->Copy();
    region->IntersectRect(column.GetRect());
    const Kst::CPtr<CNumberingColumnDocumentModelObject> numbers =
        new CNumberingColumnDocumentModelObject(region.Ptr(), column.Lines, column.RecognizedQuality,
            column.LinesRating * column.RecognizedQuality.Quality, GetContext().GetPageObjects());
    return new CLegalPreprintedDocumentModelInstance(GetContext(), numbers, instance.TopArea->GetInstanceRef(),
        instance.BottomArea->GetInstanceRef(), instance.MainArea->GetInstanceRef(), instance.GetQuality());
}

}
