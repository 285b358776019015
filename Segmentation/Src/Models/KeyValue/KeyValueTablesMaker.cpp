/*
 * Builds a table of keys and values for each area of a page and keeps those that fit into the
 * analysed area. The vertical splits come first, one in the gap and a border at each side, because
 * the table's rectangle follows from the borders. The horizontal splits found in that rectangle
 * then go to CKeyValueTableStructuresGenerator, whose candidates are completed, rated and
 * compared. An area may yield no table, for instance when a border overlaps the middle split or no
 * candidate can be completed.
 */
#include "Models/KeyValue/KeyValueTablesMaker.h"

#include "Finders/Tables/HorzTableSplitPointsExtractor.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Finders/Tables/TableStructuresComparator.h"
#include "Models/KeyValue/KeyValueTableStructuresGenerator.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr CQuality MinLineQuality = 409; // of lines that bound a white column

CTableQualityCalculatorParams getQualityParams(const CKeyValuePage& page) {
    CTableQualityCalculatorParams params;
    params.SetPage(&page.PageObjects);
    params.Lines = page.Lines;
    params.AnalysisOptions = 0;
    return params;
}

// Takes only separators whose whole width lies in the column; one that crosses its edge is left
// out. Each part is cut to the column, so a long separator counts only beside these rows.
template <class T>
void addParts(const CRectangularObjectsContainer<T>& separators, const CSRect& column, const CSRect& rows,
    unsigned kind, Kst::CArray<CSplitPointPart>& parts) {
    Kst::CArray<const T*> found;
    separators.GetObjectsIntersectingRect(column, found);
    for (const T* separator : found) {
        const CSRect& rect = separator->GetRect();
        if (column.Left <= rect.Left && rect.Right <= column.Right && OverlapVertically(rect, rows))
            parts.Add({IntersectRects(rect, column), kind});
    }
}

}

CKeyValueTablesMaker::CKeyValueTablesMaker(const CKeyValuePage& page) : page(page), estimator(getQualityParams(page)) {
}

CKeyValueTablesMaker::CTables CKeyValueTablesMaker::MakeTables(
    const Kst::CArray<CSRect>& areas, const Kst::CArray<CSRect>& blocks) {
    // The topmost area is known by its address, so the loop below must go over the same array by
    // reference. Without areas this is the end pointer, which is never used.
    const CSRect* const first =
        std::ranges::min_element(areas, [](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    CTables tables;
    for (const CSRect& area : areas) {
        // A first row without a key is usual where something stands above the table.
        const bool isBelowBlock =
            std::ranges::any_of(blocks, [&area](const CSRect& block) { return block.Bottom < area.Top; });
        const Kst::CPtr<CTableStructure> table = MakeTable(area, &area != first || isBelowBlock);
        // The borders may lie outside the area, so the finished table is tested again, against
        // both the rectangle and the region. The result can hold fewer tables than there are
        // areas.
        if (table != nullptr && page.Context.GetAnalysedAreaRect().IncludesRect(table->GetRect()) &&
            page.AnalysedArea.ContainsRect(table->GetRect()))
            tables.Add(table);
    }
    return tables;
}

Kst::CPtr<CTableStructure> CKeyValueTablesMaker::MakeTable(const CSRect& area, bool withAlternative) {
    CKeyValueTableArea tableArea;
    tableArea.KeyValueSplit = createVertSplit(CSRect(page.Gap.Rect.Left, area.Top, page.Gap.Rect.Right, area.Bottom));
    tableArea.Left = createLeftBorder(area);
    tableArea.Right = createRightBorder(area);
    // Both borders have to stay clear of the middle split, or one of the columns would have no
    // room.
    const CSRect& middle = tableArea.KeyValueSplit->GetRect();
    if (OverlapHorizontally(tableArea.Left->GetRect(), middle) ||
        OverlapHorizontally(tableArea.Right->GetRect(), middle))
        return nullptr;
    // The rectangle takes in the borders themselves. It must be known before the horizontal splits
    // are sought, since they are found in it and cut to it.
    tableArea.Rect = CSRect(tableArea.Left->GetLeft(), area.Top, tableArea.Right->GetRight(), area.Bottom);
    if (tableArea.Rect.IsEmpty())
        return nullptr;
    tableArea.Lines = page.Lines;
    tableArea.LineHeight = page.LineHeight;
    tableArea.HorzSplitPoints = findHorzSplits(tableArea.Rect);
    const CKeyValueTableStructuresGenerator generator(&page.PageObjects, tableArea);
    return chooseBest(tableArea.Rect, generator.Generate(withAlternative));
}

bool CKeyValueTablesMaker::hasIncutBeside(const CSRect& area, bool isLeft) const {
    return std::ranges::any_of(page.Incuts, [&](const CIncutEntry& entry) {
        return entry.Incut.IsLeft() == isLeft && OverlapVertically(entry.Incut.GetRect(), area);
    });
}

bool CKeyValueTablesMaker::canUseMargin(const CSRect& margin) const {
    return page.Context.GetAnalysedAreaRect().IncludesRect(margin) && page.AnalysedArea.ContainsRect(margin);
}

// Makes the border of the white margin of the area, or of a thin strip beside the table.
Kst::CPtr<CSplitPoint> CKeyValueTablesMaker::createLeftBorder(const CSRect& area) const {
    // If the margin is not free, a strip one wide just outside the area serves instead: for an
    // area starting at 300, from 299 to 300.
    const CSRect margin(page.Context.GetAnalysedAreaRect().Left, area.Top, page.AreaRect.Left, area.Bottom);
    const bool isMarginFree = canUseMargin(margin) && !hasIncutBeside(area, true);
    return createVertSplit(isMarginFree ? margin : CSRect(area.Left - 1, area.Top, area.Left, area.Bottom));
}

Kst::CPtr<CSplitPoint> CKeyValueTablesMaker::createRightBorder(const CSRect& area) const {
    // The margin starts one inside AreaRect because createVertSplit cuts white to AreaRect. With a
    // right edge at 900, the column from 899 to 900 remains unless text takes it.
    const CSRect margin(page.AreaRect.Right - 1, area.Top, page.Context.GetAnalysedAreaRect().Right, area.Bottom);
    const bool isMarginFree = canUseMargin(margin) && !hasIncutBeside(area, false);
    return createVertSplit(isMarginFree ? margin : CSRect(area.Right, area.Top, area.Right + 1, area.Bottom));
}

// Splits the column along its separators, else through its white, else through its middle.
Kst::CPtr<CSplitPoint> CKeyValueTablesMaker::createVertSplit(const CSRect& column) const {
    Kst::CArray<CSplitPointPart> parts;
    addSeparators(column, parts);
    if (!parts.IsEmpty())
        return new CSplitPoint(true, parts);
    const CSRect white = IntersectRects(findWhiteColumn(column), page.AreaRect);
    if (!white.IsEmpty())
        return new CSplitPoint(true, white, SPK_WhiteGap);
    const CSRect& analysedRect = page.Context.GetAnalysedAreaRect();
    // A left margin from 0 to 100 beside an AreaRect from 100 to 900 shares no white with it and
    // ends up here: the middle, 50, is moved to 100 and the split runs from 100 to 101. The result
    // is never null, which MakeTable relies on.
    int x = (column.Left + column.Right) / 2;
    x = std::clamp<int>(x, page.AreaRect.Left, page.AreaRect.Right);
    x = std::min(std::max<int>(x, analysedRect.Left), analysedRect.Right - 1);
    return new CSplitPoint(true, CSRect(x, column.Top, x + 1, column.Bottom), SPK_WhiteGap);
}

void CKeyValueTablesMaker::addSeparators(const CSRect& column, Kst::CArray<CSplitPointPart>& parts) const {
    // Only black separators may stand a little outside the column, by half a line height on each
    // side. The rows are still those of the column itself.
    CSRect wideColumn = InflatedRect(column, page.LineHeight / 2, 0);
    wideColumn.IntersectRect(page.Context.GetAnalysedAreaRect());
    const IExtractedObjects& objects = page.ExtractedObjects;
    addParts(objects.GetVertBlackSeparators(), wideColumn, column, SPK_BlackSeparator, parts);
    addParts(objects.GetVertDottedSeparators(), column, column, SPK_DottedSeparator, parts);
    addParts(objects.GetVertGradientSeparators(), column, column, SPK_GradientSeparator, parts);
}

// Answers what the text at both sides leaves of the column, all 0 when a line runs through it.
CSRect CKeyValueTablesMaker::findWhiteColumn(const CSRect& column) const {
    auto lines = page.Lines->FindInRect(column);
    CSRect white = column;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        if (!page.AreaRegion->ContainsRect(rect) || !OverlapHorizontally(rect, white) ||
            line->GetTextQuality() < MinLineQuality)
            continue;
        // The line is compared with the white that is left, not with the whole column. Once 100 to
        // 200 has shrunk to 130 to 180, a line from 120 to 190 covers it, and createVertSplit
        // falls back to the middle.
        if (rect.Left <= white.Left && white.Right <= rect.Right)
            return {};
        if (rect.Left <= white.Left)
            white.Left = std::max(white.Left, rect.Right);
        else if (rect.Right >= white.Right)
            white.Right = std::min(white.Right, rect.Left);
    }
    return white;
}

CSplitPoints CKeyValueTablesMaker::findHorzSplits(const CSRect& tableRect) const {
    CSplitPoints splits;
    CHorzTableSplitPointsExtractor(
        tableRect, page.PageObjects.GetExtractedObjects(), page.Lines.Ptr(), {}, page.LineHeight, 0, page.IsDigital)
        .Extract(splits);
    // Long rules get ExplicitKinds, by which the generator recognizes drawn splits. They are added
    // at the end, out of order, and may lie close to splits already found; the generator's
    // constructor merges and sorts them.
    for (const CSRect& rule : page.LongRules) {
        if (DoRectsOverlap(rule, tableRect))
            splits.Add(new CSplitPoint(false, IntersectRects(rule, tableRect), ExplicitKinds));
    }
    return splits;
}

Kst::CPtr<CTableStructure> CKeyValueTablesMaker::chooseBest(const CSRect& tableRect, const CTables& candidates) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = tableRect;
    params.Lines = page.Lines;
    params.LineHeight = page.LineHeight;
    params.PageObjects = &page.PageObjects;
    params.Recognizer = page.Context.GetRecognizer();
    params.AnalysisLevel = 0;
    const CTableStructuresComparator comparator(params);
    Kst::CPtr<CTableStructure> best;
    for (const Kst::CPtr<CTableStructure>& candidate : candidates) {
        // Completion changes the candidate and can fail, so it comes before the rating, and
        // failures are dropped. If none is left, the answer is null.
        if (!CTableAnalyzer::CompleteStructure(*candidate, page.ExtractedObjects, page.IsDigital))
            continue;
        candidate->SetQuality(estimator.EstimateQuality(*candidate));
        // The current best got its quality in an earlier turn, so both of the pair are rated. A
        // candidate must be better to replace it; otherwise the earlier one stays, which favours
        // the generator's main structure over its alternative.
        if (best == nullptr || comparator.IsFirstBetter(CTableStructuresPair(candidate.Ptr(), best.Ptr())))
            best = candidate;
    }
    return best;
}

}
