/*
 * Compares two layouts of a page by content that one keeps and the other drops, above all where
 * one of them takes the page for empty. Each comparator passes a rate function to CompareRates,
 * and the function answers 0 unless the two instances are of the kinds it is meant for. The
 * evidence differs: areas of cell groups outside the rival's tables, a rival without blocks, words
 * already extracted from the page, or a single line. Only the last may call the recognizer, so its
 * comparator first makes sure that there is one.
 */
#include "Models/Comparison/LostContentComparators.h"

#include "FoundLayout/FoundLayout.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxVotesOfAgglomerate = 25;
constexpr int MaxVotesOfLostText = 90;
constexpr int VotesOfSureLine = 16;
constexpr int MaxVotesOfReadLine = 32;
constexpr int VotesOfEmptyContext = 100;

// Adds up votes over the groups of cells in the text column, each by its quality and by the share
// of its area outside the other instance's tables. A group of 10000 pixels with 2500 covered keeps
// three quarters of its quality.
int rateAgglomerates(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const singleColumn = FindModelInstance<CSingleColumnDocumentModelInstance>(&instance);
    if (singleColumn == nullptr)
        return 0;
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : singleColumn->GetTextColumn().GetObjects()) {
        // The area is a divisor below, so a group with an empty rectangle has to be left out.
        if (object->GetType() != MOT_IndependentCellsAgglomerate || object->GetRect().IsEmpty())
            continue;
        Kst::CArray<CSRect> tableRects;
        for (const Kst::CPtr<const CFoundBlock>& table : GetLeafBlocks(other, FBT_Table))
            tableRects.Add(table->GetRect());
        const long long area = object->GetRect().Area();
        // The tables are joined into one region before the pixels are counted, so an area under
        // two overlapping tables counts once.
        const long long covered = CreateRegionFromRects(tableRects)->GetPixelCountInRect(object->GetRect());
        const CQuality quality = Kst::ClassCast<const CIndependentCellsAgglomerate>(object).GetQuality();
        votes += ToVotes(quality * CQuality(area - covered, area), MaxVotesOfAgglomerate);
    }
    return votes;
}

int rateEmptyContext(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const bool isEmptyPage = Kst::TryCast<const CEmptyPageDocumentModelInstance>(&instance) != nullptr;
    return isEmptyPage && other.GetFoundLayout().GetRoot()->GetBlocks().IsEmpty() ? VotesOfEmptyContext : 0;
}

// Answers how much a word counts: long ones count more.
int getWeight(const CSRect& rect) {
    // The longer side is divided by the shorter, so upright words count like level ones: 120 by 30
    // gives 4, 40 by 30 gives 1. The rectangle must not be empty, or the divisor may be zero.
    return std::max(rect.Width(), rect.Height()) / std::min(rect.Width(), rect.Height());
}

int rateKeptText(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    if (FindModelInstance<CEmptyPageDocumentModelInstance>(&other) == nullptr)
        return 0;
    // What counts is the area that the instance has, the empty page has not, and the analysis has
    // covered. It is cut out of a copy, since these calls change the region in place.
    const Kst::CPtr<Image::IRegion> keptArea = instance.GetRegion().Copy();
    keptArea->SubtractRegion(other.GetRegion());
    keptArea->Intersect(*context.Context.GetAnalysedArea());
    if (keptArea->IsEmpty())
        return 0;

    const Scrivo::IPageObjects& page = *context.Context.GetPageObjects();
    const TLanguageKind languageKind = page.GetPageInfo()->GetLanguageKind();
    const CSRect rect(keptArea->GetBoundingRect());
    auto words = page.GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    // For CJK languages the vertical words are looked up as well.
    if (IsCjkLanguageKind(languageKind))
        page.GetExtractedObjects()->GetVertWordFragments().GetObjectsIntersectingRect(rect, words);
    // Languages with intricate letters get the lower ramp: a word of quality 700 counts in part
    // there and not at all elsewhere.
    const CQualityRange<long long> qualities =
        HasIntricateLetters(languageKind) ? CQualityRange<long long>{512, 819} : CQualityRange<long long>{905, 952};
    int weight = 0;
    for (const CWordFragment* const word : words) {
        // The search went by the bounding rectangle, so words in gaps of the kept area are sorted
        // out here. Empty words must go before getWeight divides by their sides.
        if (word->GetRect().IsEmpty() || !DoesObjectIntersectRegion(*word, *keptArea))
            continue;
        const CQuality quality = RisingQuality(word->GetQuality().GetValue(), qualities);
        weight += static_cast<int>(quality.Scale(getWeight(word->GetRect())));
    }
    // A total weight of 1 still earns nothing and 5 earns the full votes, so one well-read word
    // five times as long as it is high is enough.
    return ToVotes(RisingQuality(weight, {1, 5}), MaxVotesOfLostText);
}

// Answers the line when it is all that the instance has found; else null.
const CLineDocumentModelObject* findOnlyLine(const CSingleColumnDocumentModelInstance& instance) {
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects = instance.GetTextColumn().GetObjects();
    // Incuts count as further finds. The size must be tested before First is called below.
    if (!instance.GetIncuts().IsEmpty() || objects.Size() != 1)
        return nullptr;
    const auto* const paragraph = Kst::TryCast<const CParagraphDocumentModelObject>(objects.First());
    return paragraph != nullptr && paragraph->GetLines().Size() == 1 ? paragraph->GetLines().First().Ptr() : nullptr;
}

// Reads the line anew and rates it by its best word, taking the first variant of each. The start
// value of -1 is the bottom of the ramp, so a text without words gets the worst quality.
CQuality readLine(const CInstancesComparisonContext& context, const CLineDocumentModelObject& line) {
    IPageRecognizer& recognizer = *context.Context.GetRecognizer();
    const CSRect rect = GetRecognitionRect(line.GetRect(), *context.Context.GetPageObjects(), recognizer);
    const Kst::CPtr<CRecognizedText> text = recognizer.Recognize(rect, line.IsInverted(), 0, 0);
    Kst::rational best = -1;
    for (const CRecognizedLine& textLine : text->Lines) {
        for (const CRecognizedWord& word : textLine.Words)
            best = std::max(best, word.Variants.First().Confidence);
    }
    return RisingQuality(best, {-1, 1});
}

int rateOnlyLine(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    // The exact models are tested here, and the cast below relies on that.
    if (instance.GetModel() != DM_SingleColumnModel || other.GetModel() != DM_EmptyPageModel)
        return 0;
    const CLineDocumentModelObject* const line =
        findOnlyLine(Kst::ClassCast<const CSingleColumnDocumentModelInstance>(&instance));
    if (line == nullptr)
        return 0;
    const int kernelHeight = line->GetKernelHeight();
    // With a kernel height of 20, the line without its usual gaps must be more than 60 wide. Such
    // a line of good quality gets fixed votes and spares the recognizer.
    const bool isSure = kernelHeight > 0 && line->GetQuality() >= 896 &&
        line->GetRect().Width() - line->GetTypicalGapsSum() > 3 * kernelHeight;
    // The reading is worth -32 to 32 votes: a quality of one half gives 32 - 32 = 0, and a worse
    // one speaks against the line.
    return isSure ? VotesOfSureLine : ToVotes(readLine(context, *line), 2 * MaxVotesOfReadLine) - MaxVotesOfReadLine;
}

}

int CompareByCellsAgglomeratesLoss(const CInstancesComparison& comparison) {
    return CompareRates<rateAgglomerates>(comparison);
}
int CompareByEmptyContext(const CInstancesComparison& comparison) {
    return CompareRates<rateEmptyContext>(comparison);
}
int CompareByLostText(const CInstancesComparison& comparison) {
    return CompareRates<rateKeptText>(comparison);
}

int CompareEmptyPageVsOneLineColumn(const CInstancesComparison& comparison) {
    const CDocumentModelContext& context = comparison.Context.Context;
    // readLine uses the recognizer without a test of its own, so a missing or unavailable one must
    // end the comparison here.
    const bool isReadable = context.GetRecognizer() != nullptr && context.GetRecognizer()->IsAvailable();
    if (!isReadable || IsReadInWholeLinesOnly(context.GetPageObjects()->GetPageInfo()->GetLanguageKind()))
        return 0;
    return CompareRates<rateOnlyLine>(comparison);
}

}
