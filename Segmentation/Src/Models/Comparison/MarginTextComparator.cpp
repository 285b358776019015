/*
 * Judges whether notes in a margin belong beside the main text or in its lines, when only one of
 * two layouts has set them apart. rateMarginText takes the left and the right margin in turn and
 * looks at how the other layout reads the same place. For a page of plain columns it checks
 * whether the margin is one of them. For single text columns, a CMarginRating places each line of
 * the margin in the other layout's lines, gathers votes for apart and for tight, and
 * RateBesideColumn turns the totals into votes. Positive votes speak for the separate margin.
 */
#include "Models/Comparison/MarginTextComparator.h"

#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <optional>
#include <QualityRamps.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CParagraphObjects = Kst::CArray<const CParagraphDocumentModelObject*>;
using CLine = CLineDocumentModelObject;

constexpr int VotesOfMarginAsColumn = 10;
constexpr int VotesOfFreeMargin = 20;
constexpr int MaxVotesOfUnity = 30;
constexpr int NoGap = -1;

// Objects other than paragraphs, such as groups of cells, are passed over.
void collectParagraphs(const CSingleColumnDocumentModelInstance& page, CParagraphObjects& paragraphs) {
    for (const Kst::CPtr<CDocumentModelObject>& object : page.GetTextColumn().GetObjects()) {
        if (const auto* const paragraph = Kst::TryCast<const CParagraphDocumentModelObject>(object))
            paragraphs.Add(paragraph);
    }
}

// Finds the paragraphs of an instance that is one text column, or of the areas of a page that are; nothing for any
// other.
std::optional<CParagraphObjects> findParagraphs(const CInstance& instance) {
    // A page of areas may give an empty list, when none of its areas is a single column. That
    // differs from the answer of nothing, which means that the instance is neither kind of page.
    CParagraphObjects paragraphs;
    if (const auto* const page = FindModelInstance<CSingleColumnDocumentModelInstance>(&instance)) {
        collectParagraphs(*page, paragraphs);
    } else if (const auto* const areasPage = FindModelInstance<CCompoundPageDocumentModelInstance>(&instance)) {
        for (const Kst::CPtr<CDocumentModelInstance>& area : areasPage->GetAreas()) {
            if (const auto* const column = FindModelInstance<CSingleColumnDocumentModelInstance>(area.Ptr()))
                collectParagraphs(*column, paragraphs);
        }
    } else {
        return std::nullopt;
    }
    return paragraphs;
}

// A column of notes beside the main text, and whether another instance does right to read them together.
class CMarginRating {
public:
    // Keeps references to the margin, the objects and the main paragraphs, so these must outlive
    // the rating. The lines of the margin are fetched once here.
    CMarginRating(const IExtractedObjects& extractedObjects, const CTextColumnDocumentModelObject& margin, bool isLeft,
        const CParagraphObjects& mainParagraphs)
        : extractedObjects(extractedObjects),
          margin(margin),
          isLeft(isLeft),
          mainParagraphs(mainParagraphs),
          lines(GetTextLines(margin)) {}

    // The counts below add up and are not reset, so an object serves for one call only.
    int RateBesideColumn(const CParagraphObjects& otherParagraphs);

private:
    const IExtractedObjects& extractedObjects;
    const CTextColumnDocumentModelObject& margin;
    const bool isLeft;
    const CParagraphObjects& mainParagraphs;
    const CLineObjects lines;

    int foundCount = 0; // lines in the rows of the other instance's paragraphs
    int mergedCount = 0; // of these, lines that stand inside a line there
    int joinedCount = 0; // of these, lines that go on into the main text there
    // Votes for a line standing clear of the text. They come from rateLine for lines not merged
    // there and from rateGap for merged ones.
    int apartVotes = 0;
    int tightVotes = 0;
    // Stays at INT_MAX until a gap is measured; calculateUnityQuality depends on that.
    int minGap = INT_MAX;

    void rateLine(const CLine& line, const CParagraphObjects& otherParagraphs);
    void rateGap(const CLine& line, int gap);
    int getGap(const CLine& line, const CLine& otherLine) const;
    bool isBesideLongParagraph(const CLine& line) const;
    CQuality calculateUnityQuality() const;
    CQuality calculateRulesQuality(const CSRect& strip, int lineHeight) const;
    int measureVertGradients(const CSRect& strip) const;
};

int CMarginRating::RateBesideColumn(const CParagraphObjects& otherParagraphs) {
    for (const Kst::CPtr<CLine>& line : lines)
        rateLine(*line, otherParagraphs);
    // No line shares rows with a paragraph there, so the other instance says nothing about this
    // margin.
    if (foundCount == 0)
        return 0;
    // With four lines apart (40 votes) and one joined without a tight gap, 10 is not more than 80
    // and the margin is free. If nothing is joined and nothing is tight, this holds in any case.
    if (10 * joinedCount <= 2 * apartVotes && tightVotes == 0)
        return VotesOfFreeMargin;
    // Mixed evidence that still leans towards a separate margin gives no votes: 40 apart, 6 tight
    // and one joined line make 170 against 10. Past this point at least one line is joined.
    if (joinedCount == 0 || 5 * (apartVotes - tightVotes) > 10 * joinedCount)
        return 0;
    // Only notes on the left can lose votes for looking like a part of the text. Ten joined lines
    // with tight gaps and full unity give 0 - 60 - 30 - 10 = -100.
    const int unityVotes = isLeft ? ToVotes(calculateUnityQuality(), MaxVotesOfUnity) : 0;
    return apartVotes - tightVotes - unityVotes - 10;
}

// Rates whether a line of the margin belongs to the text, by the line of the other instance that holds it.
void CMarginRating::rateLine(const CLine& line, const CParagraphObjects& otherParagraphs) {
    const CSRect& rect = line.GetRect();
    const CParagraphDocumentModelObject* paragraph = nullptr;
    bool isFound = false;
    // Stops at the first paragraph that holds the whole line. Sharing some rows with any paragraph
    // tried up to then is enough for the line to count as found.
    for (int i = 0; i < otherParagraphs.Size() && paragraph == nullptr; i++) {
        isFound = isFound || OverlapVertically(otherParagraphs[i]->GetRect(), rect);
        if (otherParagraphs[i]->GetRect().IncludesRect(rect))
            paragraph = otherParagraphs[i];
    }
    if (!isFound)
        return;
    foundCount++;

    const CLine* otherLine = nullptr;
    if (paragraph != nullptr) {
        // The paragraph may hold the line while none of its own lines does; the line then counts
        // as apart.
        const auto* const found = std::ranges::find_if(paragraph->GetLines(),
            [&rect](const Kst::CPtr<CLine>& candidate) { return candidate->GetRect().IncludesRect(rect); });
        otherLine = found == paragraph->GetLines().end() ? nullptr : found->Ptr();
    }
    const int kernelHeight = line.GetKernelHeight();
    // The 0 is not used: the test for a missing line comes first in the condition below.
    const int middle = otherLine == nullptr ? 0 : (otherLine->GetUpperLine() + otherLine->GetBaseLine()) / 2;
    // The line stands apart if no line there holds it, if that line's letters are at least 1.4
    // times as high (28 against 20), or if the middle of that line passes above or below it. The
    // last two catch notes that merely fall within the bounds of larger or neighbouring text.
    if (otherLine == nullptr || 5 * otherLine->GetKernelHeight() >= 7 * kernelHeight || line.GetBaseLine() < middle ||
        line.GetUpperLine() > middle) {
        apartVotes += 10;
        return;
    }
    mergedCount++;
    // The bool adds 0 or 1. The other line must go on past the note by more than a kernel height
    // towards the main text; a smaller excess is not taken for text.
    joinedCount +=
        isLeft ? otherLine->GetRight() - kernelHeight > rect.Right : rect.Left > otherLine->GetLeft() + kernelHeight;
    rateGap(line, getGap(line, *otherLine));
}

void CMarginRating::rateGap(const CLine& line, int gap) {
    const int kernelHeight = line.GetKernelHeight();
    // This must be tested first, since -1 would otherwise become the smallest gap and count as
    // tight. Merged without words beyond it, the line gets only a small vote for apart.
    if (gap == NoGap) {
        apartVotes += 2;
        return;
    }
    minGap = std::min(minGap, gap);
    // The first case that fits decides. With a kernel height of 20, a right margin gets 7 for a
    // gap over 30 or for standing beside a long paragraph, even if the gap is tight. Otherwise a
    // gap from 20 on gives 3 to a line over five times as wide as high, a gap below 10 gives 6
    // tight votes, and one between gives nothing.
    if (!isLeft && (gap > 3 * kernelHeight / 2 || isBesideLongParagraph(line)))
        apartVotes += 7;
    else if (gap >= kernelHeight && line.GetRect().Width() > 5 * line.GetRect().Height())
        apartVotes += 3;
    else if (gap < kernelHeight / 2)
        tightVotes += 6;
}

// Measures the gap to the next words of the other line, towards the main text.
int CMarginRating::getGap(const CLine& line, const CLine& otherLine) const {
    const CSRect& rect = line.GetRect();
    const CSRect& otherRect = otherLine.GetRect();
    // The band runs from the note's inner edge to the far end of the other line. Only words wholly
    // inside it count, so a word that reaches across the edge does not shrink the gap.
    const CSRect band = isLeft ? CSRect(rect.Right, otherRect.Top, otherRect.Right, otherRect.Bottom)
                               : CSRect(otherRect.Left, otherRect.Top, rect.Left, otherRect.Bottom);
    CSRect wordsRect;
    for (const Kst::CPtr<CWordFragment>& word : otherLine.GetFragments()) {
        if (band.IncludesRect(word->GetRect()))
            wordsRect.UnionRect(word->GetRect());
    }
    return wordsRect.IsEmpty() ? NoGap : CalculateHorzGap(rect, wordsRect);
}

// Whether the line stands beside text of some lines with a straight right edge, as notes in a margin do.
bool CMarginRating::isBesideLongParagraph(const CLine& line) const {
    // The first paragraph that shares rows with the line and is at most five kernel heights away
    // decides; later ones are not tried. It needs three lines and right or justified alignment.
    const auto* const found =
        std::ranges::find_if(mainParagraphs, [&line](const CParagraphDocumentModelObject* paragraph) {
            return OverlapVertically(paragraph->GetRect(), line.GetRect()) &&
                CalculateHorzGap(paragraph->GetRect(), line.GetRect()) <= 5 * line.GetKernelHeight();
        });
    return found != mainParagraphs.end() && (*found)->GetLines().Size() >= 3 &&
        ((*found)->GetAlignment() == PA_Right || (*found)->GetAlignment() == PA_Justified);
}

// Rates how much the notes look like a part of the text: as large, near, and with nothing between but rules that
// join them.
CQuality CMarginRating::calculateUnityQuality() const {
    const int lineHeight = margin.GetKernelHeight();
    // These tests guard the divisions below. The last one also catches a minGap still at INT_MAX,
    // which would overflow when doubled.
    if (lines.IsEmpty() || lineHeight < 1 || mainParagraphs.IsEmpty() || minGap > 3 * margin.GetRect().Width())
        return CQuality::WorstQuality;
    long long sum = 0;
    // The plain mean over paragraphs is taken, whatever their length.
    for (const CParagraphDocumentModelObject* const paragraph : mainParagraphs)
        sum += paragraph->GetKernelHeight();
    const int mainHeight = static_cast<int>(sum / mainParagraphs.Size());
    // The smaller height becomes a divisor below, so it must be at least 1.
    if (mainHeight < 1)
        return CQuality::WorstQuality;

    const CSRect& rect = margin.GetRect();
    // The strip stops short of the main text, so that the edges of its letters are not measured.
    // With a line height of 20, a gap of 60 gives max(40, 50) = 50 and a gap of 12 gives max(8, 2)
    // = 8.
    const int width = std::max(2 * minGap / 3, minGap - lineHeight / 2);
    const CSRect strip = isLeft ? CSRect(rect.Right, rect.Top, rect.Right + width, rect.Bottom)
                                : CSRect(rect.Left - width, rect.Top, rect.Left, rect.Bottom);
    // Eight merged lines out of ten are enough for full quality.
    const CQuality mergedQuality = RisingQuality(Kst::rational(mergedCount, lines.Size()), {0, Kst::rational(8, 10)});
    // With a line height of 20, gaps up to 60 count as near and from 200 on as far.
    const CQuality gapQuality = FallingQuality(minGap, {3 * lineHeight, 10 * lineHeight});
    const auto [low, high] = std::minmax({mainHeight, lineHeight});
    // The ratio is larger to smaller, so it does not matter which text is larger. Heights of 20
    // and 26 give 1.3 and already the worst quality.
    const CQuality heightQuality = FallingQuality(Kst::rational(high, low), {1, Kst::rational(13, 10)});
    // Upright edges between notes and text speak against unity: in a margin 500 high they begin to
    // count at 100 and leave nothing at 250.
    const CQuality gradientsQuality =
        FallingQuality(measureVertGradients(strip), {rect.Height() / 5, rect.Height() / 2});
    // The product binds before the |, so any one poor factor spoils the first side, while the
    // rules stand beside it as evidence of their own.
    return gapQuality * mergedQuality * heightQuality * gradientsQuality | calculateRulesQuality(strip, lineHeight);
}

// Rates how much rules run from the notes into the text.
CQuality CMarginRating::calculateRulesQuality(const CSRect& strip, int lineHeight) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, strip, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    int length = 0;
    for (const CSeparatorVariant& separator : separators)
        length += std::max(separator.GetWidth(), separator.GetHeight());
    // The longer sides are added up over the separators: with a line height of 20, a total of 140
    // earns nothing and 200 the full quality.
    return RisingQuality(length, {7 * lineHeight, 10 * lineHeight});
}

// Answers how much of the strip's height has an upright gradient. Merging first keeps edges side
// by side from counting twice: 100 to 200 and 150 to 260 give 160, not 210.
int CMarginRating::measureVertGradients(const CSRect& strip) const {
    auto separators = extractedObjects.GetVertGradientSeparators().FindInRect(strip);
    Kst::CArray<CShortInterval> intervals;
    for (const CGradientSeparator* const separator : separators)
        intervals.Add({separator->GetTop(), separator->GetBottom()});
    MergeIntervals(intervals, 0);
    return CalculateIntervalsLength(intervals);
}

// Whether an edge between two shades parts columns of the page.
bool hasGradientBetweenColumns(
    const CMultyColumnDocumentModelInstance& page, const IExtractedObjects& extractedObjects) {
    Kst::CArray<CSRect> columns;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : page.GetColumns())
        columns.Add(column->GetRect());
    // After sorting by the left edge, each column is compared only with the next one to its right.
    columns.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    for (int i = 1; i < columns.Size(); i++) {
        const CSRect& left = columns[i - 1];
        const CSRect& right = columns[i];
        // The gap covers only the rows that both columns share, so edges above or below either of
        // them do not count.
        const CSRect gap(left.Right, std::max(left.Top, right.Top), right.Left, std::min(left.Bottom, right.Bottom));
        auto separators = extractedObjects.GetVertGradientSeparators().FindInRect(gap);
        if (!separators.IsEmpty())
            return true;
    }
    return false;
}

// Whether a column of the page takes the same place as the margin.
bool isColumnOfPage(const CTextColumnDocumentModelObject& margin, const CMultyColumnDocumentModelInstance& page) {
    return std::ranges::any_of(page.GetColumns(), [&margin](const Kst::CPtr<CTextColumnDocumentModelObject>& column) {
        // The common area must exceed nine tenths of both. With 10000 and 9500, a common 9200
        // passes; a column of 50000 that holds the whole margin of 10000 does not.
        const long long common = IntersectRects(column->GetRect(), margin.GetRect()).Area();
        return 10 * common > 9 * margin.GetRect().Area() && 10 * common > 9 * column->GetRect().Area();
    });
}

int rateMarginText(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const auto* const marginText = FindModelInstance<CMarginTextDocumentModelInstance>(&instance);
    // If the other instance has a margin model as well, the two are not told apart here.
    if (marginText == nullptr || FindModelInstance<CMarginTextDocumentModelInstance>(&other) != nullptr)
        return 0;
    const IExtractedObjects& extractedObjects = GetExtractedObjects(context);
    const auto* const columnsPage = FindModelInstance<CMultyColumnDocumentModelInstance>(&other);
    // An edge of shade between the columns is a reason to read them as columns, so the margin is
    // then not charged for being one of them.
    const bool areColumnsPlain = columnsPage != nullptr && !hasGradientBetweenColumns(*columnsPage, extractedObjects);
    const std::optional<CParagraphObjects> otherParagraphs = findParagraphs(other);
    // Kept in a variable of its own, since the ratings below hold a reference to it. A main
    // instance of another kind leaves it empty, which makes unity the worst and no paragraph long.
    const CParagraphObjects mainParagraphs =
        findParagraphs(marginText->GetMainInstance()).value_or(CParagraphObjects());
    int votes = 0;
    for (const bool isLeft : {true, false}) {
        const CTextColumnDocumentModelObject* const margin =
            isLeft ? marginText->GetLeftColumn() : marginText->GetRightColumn();
        if (margin == nullptr)
            continue;
        if (areColumnsPlain && isColumnOfPage(*margin, *columnsPage))
            votes -= VotesOfMarginAsColumn;
        // Each margin gets a fresh rating, so the counts of one side do not run into the other.
        if (otherParagraphs)
            votes +=
                CMarginRating(extractedObjects, *margin, isLeft, mainParagraphs).RateBesideColumn(*otherParagraphs);
    }
    return votes;
}

}

int CompareByMarginText(const CInstancesComparison& comparison) {
    return CompareRates<rateMarginText>(comparison);
}

}
