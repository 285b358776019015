// What speaks for and against a boundary between two neighbouring columns.

#include "Models/Columns/MultyColumn/ColumnSetRating.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Stands in for a kernel height or word gap that is unknown.
constexpr int DefaultTextMeasure = 8; // points

// Walks down two lists that are sorted from top to bottom, so that all objects side by side meet.
template <class TObjects, class TAction>
void forEachPair(const TObjects& leftObjects, const TObjects& rightObjects, const TAction& action) {
    for (int i = 0, j = 0; i < leftObjects.Size() && j < rightObjects.Size();) {
        // The action also gets pairs that do not overlap but are passed on the way, so callers
        // that need overlap use `forEachPairSideBySide`.
        action(*leftObjects[i], *rightObjects[j]);
        // The object that ends first can't meet anything further down in the other list, so it is
        // left behind. With one object from 0 to 100 on the left and two from 0 to 40 and 50 to
        // 120 on the right, the left one meets both.
        if (rightObjects[j]->GetBottom() <= leftObjects[i]->GetBottom())
            j++;
        else
            i++;
    }
}

template <class TObjects, class TAction>
void forEachPairSideBySide(const TObjects& leftObjects, const TObjects& rightObjects, const TAction& action) {
    forEachPair(leftObjects, rightObjects, [&action](const auto& left, const auto& right) {
        if (OverlapVertically(left.GetRect(), right.GetRect()))
            action(left, right);
    });
}

// The edges of objects that face each other. An even edge may stand close to the other one.
struct CFacingEdge {
    int X;
    bool IsEven;
};

// Only right-aligned and justified paragraphs have an even right edge. For these the median counts
// if it lies further left, so that a few lines that stick out do not narrow the gap. Ragged
// paragraphs keep their outermost edge.
CFacingEdge getRightEdge(const CDocumentModelObject& object) {
    if (object.GetType() != MOT_Paragraph)
        return {object.GetRight(), true};
    const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(&object);
    if (paragraph.GetAlignment() != PA_Right && paragraph.GetAlignment() != PA_Justified)
        return {object.GetRight(), false};
    return {std::min(object.GetRight(), paragraph.GetMedianRight()), true};
}

CFacingEdge getLeftEdge(const CDocumentModelObject& object) {
    if (object.GetType() != MOT_Paragraph)
        return {object.GetLeft(), true};
    const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(&object);
    if (paragraph.GetAlignment() != PA_Left && paragraph.GetAlignment() != PA_Justified)
        return {object.GetLeft(), false};
    // A negative first line indent moves the edge to the right by its size: with a median of 500
    // and an indent of -30 it is 530, unless the object itself begins further right.
    return {std::max(object.GetLeft(), paragraph.GetMedianLeft() + std::max(-paragraph.GetFirstLineIndent(), 0)), true};
}

CQuality rateObjectsGap(const CDocumentModelObject& left, const CDocumentModelObject& right, int textMeasure) {
    const CFacingEdge leftEdge = getRightEdge(left);
    const CFacingEdge rightEdge = getLeftEdge(right);
    const bool areEven = leftEdge.IsEven && rightEdge.IsEven;
    // This is the height from the upper top to the lower bottom, not that of the overlap.
    const int commonHeight = std::max(left.GetBottom(), right.GetBottom()) - std::min(left.GetTop(), right.GetTop());
    const int allowance = commonHeight / 128; // tall objects need a little less
    // With a text measure of 40 the ramp runs from -40 to 30 between even edges and from 20 to 40
    // otherwise. A total height of 1280 moves both ends down by 10. Even edges may thus overlap a
    // little and still keep some quality.
    const int low = areEven ? -textMeasure : textMeasure / 2;
    const int high = areEven ? 3 * textMeasure / 4 : textMeasure;
    return RisingQuality(rightEdge.X - leftEdge.X, {low - allowance, high - allowance});
}

// Lines

using CLines = Kst::CArray<const CLineDocumentModelObject*>;

// Lines come in the order of the objects and their paragraphs, on which the walk through pairs
// relies. The pointers belong to the column and are valid only as long as it is.
CLines collectLines(const CTextColumnDocumentModelObject& column) {
    CLines lines;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        for (const auto& line : Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines())
            lines.Add(line.Ptr());
    }
    return lines;
}

int getLineUnit(
    const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right, int textHeight) {
    if (left.GetKernelHeight() == -1)
        return right.GetKernelHeight() != -1 ? right.GetKernelHeight() : textHeight;
    return right.GetKernelHeight() != -1 ? std::min(right.GetKernelHeight(), textHeight) : left.GetKernelHeight();
}

bool isGapBetweenColumns(const CLineDocumentModelObject& left, const CLineDocumentModelObject& right) {
    const int gap = right.GetLeft() - left.GetRight();
    const int leftMaxGap = left.GetMaxGap();
    const int rightMaxGap = right.GetMaxGap();
    // A gap inside either line that is wider than the one between them speaks against a boundary.
    if (std::max(leftMaxGap, rightMaxGap) > gap)
        return false;
    // With widest inner gaps of 10 and 12, a distance of 25 is enough. A line without a known gap
    // (-1) can't be judged in this way and goes on to the tests below.
    if (leftMaxGap != -1 && rightMaxGap != -1 && gap > 2 * std::max(leftMaxGap, rightMaxGap))
        return true;
    if (gap < 2 * std::min(left.GetRect().Height(), right.GetRect().Height()))
        return false;
    const int typicalGap = right.GetTypicalGap() != -1 ? right.GetTypicalGap() : left.GetTypicalGap();
    return typicalGap == -1 || 3 * typicalGap <= 2 * gap;
}

// Tells whether an incut stands to the right of the left line within its column, or to the left of
// the right line within its own. Such lines do not face each other, so their distance says nothing
// about the boundary.
bool isIncutBetween(const CColumnSet& columnSet, const CTextColumnDocumentModelObject& leftColumn,
    const CTextColumnDocumentModelObject& rightColumn, const CSRect& leftLine, const CSRect& rightLine) {
    return std::ranges::any_of(columnSet.Incuts, [&](const CIncutEntry& entry) {
        const CSRect& rect = entry.Incut.GetRect();
        return (rect.Intersects(leftColumn.GetRect()) && OverlapVertically(rect, leftLine) &&
                   leftLine.Right < rect.Left) ||
            (rect.Intersects(rightColumn.GetRect()) && OverlapVertically(rect, rightLine) &&
                rect.Right < rightLine.Left);
    });
}

// Tables

using CTables = Kst::CArray<const CTableStructure*>;

CTables collectTables(const CTextColumnDocumentModelObject& column) {
    CTables tables;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() == MOT_Table)
            tables.Add(Kst::ClassCast<const CTableDocumentModelObject>(object).GetTableInfo().Structure.Ptr());
    }
    return tables;
}

// Both borders count as cuts, but either may be missing. The top one goes first and the bottom one
// last to keep the order that `rateRowsMatch` needs.
Kst::CArray<const CSplitPoint*> collectRowCuts(const CTableStructure& table) {
    Kst::CArray<const CSplitPoint*> cuts;
    const CTableGridStructure& grid = table.GetGrid();
    const auto add = [&cuts](const CTableSplitPoint* cut) {
        if (cut != nullptr)
            cuts.Add(&cut->GetSplitPoint());
    };
    add(grid.GetTopBorder());
    for (const CTableSplitPoint* cut : grid.GetHorzSplits())
        add(cut);
    add(grid.GetBottomBorder());
    return cuts;
}

CQuality rateCommonRows(const CSRect& a, const CSRect& b) {
    const int overlap = std::min(a.Bottom, b.Bottom) - std::max(a.Top, b.Top);
    // Half of the lower height is a full overlap: for heights of 10 and 20 that is 5. The minimum
    // of 1 keeps the range from being empty. Rectangles apart from each other give a negative
    // overlap.
    const int fullOverlap = std::max(std::min(a.Height(), b.Height()) / 2, 1);
    return RisingQuality(overlap, {0, fullOverlap});
}

CQuality rateCutsMatch(const CSplitPoint& a, const CSplitPoint& b) {
    const CQuality quality = rateCommonRows(a.GetRect(), b.GetRect());
    // The bands are compared only if both cuts have one, as an empty band has no rows to share.
    const bool haveBands = !a.GetCommonBand().IsEmpty() && !b.GetCommonBand().IsEmpty();
    return haveBands ? quality | rateCommonRows(a.GetCommonBand(), b.GetCommonBand()) : quality;
}

// Walks down the row cuts of both tables and pairs those at about the same height. The result is
// high when the rows run through both, as they would in a single table.
CQuality rateRowsMatch(const CTableStructure& left, const CTableStructure& right) {
    const Kst::CArray<const CSplitPoint*> leftCuts = collectRowCuts(left);
    const Kst::CArray<const CSplitPoint*> rightCuts = collectRowCuts(right);
    CQuality quality = CQuality::BestQuality;
    int leftAlone = 0;
    int rightAlone = 0;
    for (int i = 0, j = 0; i < leftCuts.Size() && j < rightCuts.Size();) {
        const CSplitPoint& a = *leftCuts[i];
        const CSplitPoint& b = *rightCuts[j];
        const bool isLeftFirst = a.GetPosition() < b.GetPosition();
        // The lower cut must reach up to the position of the upper one. With positions 100 and 104
        // they are a pair if the lower cut's top is at 98, but not if it is at 102. Then the upper
        // one stands alone and only its list moves on.
        if (isLeftFirst ? b.GetTop() <= a.GetPosition() : a.GetTop() <= b.GetPosition()) {
            quality = quality * rateCutsMatch(a, b);
            i++;
            j++;
        } else if (isLeftFirst) {
            leftAlone++;
            i++;
        } else {
            rightAlone++;
            j++;
        }
    }
    // The braces matter: this form of std::minmax returns values, while the one with two arguments
    // would return references to temporaries.
    const auto [fewer, more] = std::minmax({leftCuts.Size(), rightCuts.Size()});
    // Lone cuts in just one table cost little, as it may simply have finer rows. Lone cuts in both
    // contradict each other and cost much. For 9 and 12 cuts the first ramp ends at 24 and the
    // second already at 1.
    return FallingQuality(std::max(leftAlone, rightAlone), {0, std::max(2 * more, 1)}) *
        FallingQuality(std::min(leftAlone, rightAlone), {0, std::max(fewer / 8, 1)}) * quality;
}

// Rates how well the vertical cuts of two tables agree. The result is high for two tables of the
// same make, which may well stand side by side.
CQuality rateColumnsLikeness(const CTableStructure& left, const CTableStructure& right, int textHeight) {
    const Kst::CPointerArray<CTableSplitPoint>& leftCuts = left.GetGrid().GetVertSplits();
    const Kst::CPointerArray<CTableSplitPoint>& rightCuts = right.GetGrid().GetVertSplits();
    const int width = left.GetRect().Width();
    // A different number of cuts can't be compared one by one, and in a narrow table any cuts
    // would lie close enough to look alike.
    if (leftCuts.Size() != rightCuts.Size() || width < 8 * textHeight)
        return CQuality::WorstQuality;
    // With a text height of 20, differences from 20 to 80 lower the quality.
    const CQualityRange<long long> range{textHeight, std::min(width / 2, 4 * textHeight)};
    CQuality quality = FallingQuality(std::abs(width - right.GetRect().Width()), range);
    for (int i = 0; i < leftCuts.Size(); i++) {
        // Offsets count from the left edge of each table, so its place on the page does not
        // matter.
        const int leftOffset = leftCuts[i]->GetPosition() - left.GetLeft();
        const int rightOffset = rightCuts[i]->GetPosition() - right.GetLeft();
        quality = quality * FallingQuality(std::abs(leftOffset - rightOffset), range);
    }
    return quality;
}

}

// Multiplies the ratings of all objects that stand side by side, so one pair that is too close can
// spoil the boundary. Columns without such objects get the best quality.
CQuality RateIntercolumnGap(
    const CColumnsArea& area, const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right) {
    const int defaultMeasure = ConvertPointsToPixels(DefaultTextMeasure, area.Resolution);
    const auto getMean = [defaultMeasure](int a, int b) {
        return ((a != -1 ? a : defaultMeasure) + (b != -1 ? b : defaultMeasure)) / 2;
    };
    // The wider of the two means counts. At 300 dots per inch the default is about 33 pixels, so a
    // kernel height of 25 beside an unknown one gives 29.
    const int textMeasure = std::max(
        getMean(left.GetKernelHeight(), right.GetKernelHeight()), getMean(left.GetWordGap(), right.GetWordGap()));
    CQuality quality = CQuality::BestQuality;
    forEachPairSideBySide(
        left.GetObjects(), right.GetObjects(), [&](const CDocumentModelObject& a, const CDocumentModelObject& b) {
            quality = quality * rateObjectsGap(a, b, textMeasure);
        });
    return quality;
}

CLinePairs CountLinePairs(const CColumnsArea& area, const CColumnSet& columnSet) {
    CLinePairs pairs;
    for (int i = 1; i < columnSet.Columns.Size(); i++) {
        const CTextColumnDocumentModelObject& left = *columnSet.Columns[i - 1];
        const CTextColumnDocumentModelObject& right = *columnSet.Columns[i];
        const int lineUnit = getLineUnit(left, right, area.Measures.TextHeight);
        // The heights below are divided by this unit.
        if (lineUnit == 0)
            continue;
        // Pictures and tables count like the lines that would stand in their place.
        int otherHeight = 0;
        forEachPairSideBySide(left.GetObjects(), right.GetObjects(),
            [&otherHeight](const CDocumentModelObject& a, const CDocumentModelObject& b) {
                if (a.GetType() != MOT_Paragraph || b.GetType() != MOT_Paragraph)
                    otherHeight += std::min(a.GetBottom(), b.GetBottom()) - std::max(a.GetTop(), b.GetTop());
            });
        // An overlap of 200 with a unit of 25 counts as 8 pairs. They go into both numbers, so
        // pictures and tables always speak for the boundary.
        pairs.Apart += otherHeight / lineUnit;
        pairs.All += otherHeight / lineUnit;
        forEachPairSideBySide(collectLines(left), collectLines(right),
            [&](const CLineDocumentModelObject& a, const CLineDocumentModelObject& b) {
                // Lines with an incut between them are left out of both numbers, so they speak
                // neither for nor against.
                if (isIncutBetween(columnSet, left, right, a.GetRect(), b.GetRect()))
                    return;
                pairs.All++;
                pairs.Apart += isGapBetweenColumns(a, b) ? 1 : 0;
            });
    }
    return pairs;
}

// Tells whether the boundary runs through a line of text, which shows as a gap like a word space
// amid gaps that are mostly much wider.
bool IsLineCut(const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right) {
    const CLines rightLines = collectLines(right);
    const int usualLeft = MedianOf(rightLines, &CLineDocumentModelObject::GetLeft);
    // An ordinary line that begins with its column is whole, even if its neighbour runs into the gap.
    const auto isWhole = [&](const CLineDocumentModelObject& line) {
        // For a kernel height of 24 the line may begin up to 3 pixels off the usual place. In a
        // column with a kernel height of 20 it may be up to 25 high, so a larger heading does not
        // pass as ordinary.
        return std::abs(line.GetLeft() - usualLeft) <= line.GetKernelHeight() / 8 &&
            4 * line.GetKernelHeight() <= 5 * right.GetKernelHeight();
    };
    Kst::CArray<int> gaps;
    int wordGap = 0; // the widest that may be a space between words
    forEachPairSideBySide(
        collectLines(left), rightLines, [&](const CLineDocumentModelObject& a, const CLineDocumentModelObject& b) {
            const int commonHeight =
                std::min(a.GetBaseLine(), b.GetBaseLine()) - std::max(a.GetUpperLine(), b.GetUpperLine());
            // Only lines at the same height can be parts of one. For a kernel height of 20 on the
            // left they must share at least 15.
            if (4 * commonHeight < 3 * a.GetKernelHeight())
                return;
            const int gap = b.GetLeft() - a.GetRight();
            gaps.Add(gap);
            // Every gap goes into the median, but only one no wider than the lower kernel height
            // can be a word space. Overlapping lines have a negative gap and never raise wordGap
            // above 0.
            if (gap <= std::min(a.GetKernelHeight(), b.GetKernelHeight()) && !isWhole(b))
                wordGap = std::max(wordGap, gap);
        });
    // With a median of 30 a word gap of 12 tells of a cut line, while one of 25 is too near the
    // usual gap. The first test must stay in front, as without any pair the list of gaps is empty.
    return wordGap > 0 && 3 * wordGap <= 2 * CalculateMedian(gaps);
}

// Lowers the quality when the boundary seems to split one table in two. Only tables that begin and
// end at about the same height are compared, and without such a pair the quality stays the best.
CQuality RateSideBySideTables(
    const CColumnsArea& area, const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right) {
    CQuality quality = CQuality::BestQuality;
    const CTables rightTables = collectTables(right);
    for (const CTableStructure* a : collectTables(left)) {
        for (const CTableStructure* b : rightTables) {
            // This is a quarter of the mean text height: two tables with a text height of 20 may
            // differ by 5.
            const int tolerance = (a->GetTextHeight() + b->GetTextHeight()) / 8;
            if (std::abs(a->GetTop() - b->GetTop()) > tolerance ||
                std::abs(a->GetBottom() - b->GetBottom()) > tolerance)
                continue;
            // Two tables with the same columns are rather two.
            const CQuality rowsDiffer = CQuality::BestQuality.GetValue() - rateRowsMatch(*a, *b).GetValue();
            // Rows that do not match are enough to keep the boundary. If they match fully,
            // rowsDiffer is 0 and the likeness of the columns decides alone.
            quality = quality * std::max(rowsDiffer, rateColumnsLikeness(*a, *b, area.Measures.TextHeight));
        }
    }
    return quality;
}

}
