/*
 * Measures how much text and how many rules stand in the columns and rows of the area. The steps
 * build on each other: BuildKeyValueLines supplies the lines, MeasureColumns makes the column
 * profile of them and sets LineHeight, and TrimAreaToText cuts area and profile together.
 * FindLongRules needs the line height, and MeasureRows also needs the gap that has been found
 * between keys and values. Both profiles are gathered as differences and summed up at the end, so
 * adding an object costs the same whatever its length.
 */
#include "Models/KeyValue/KeyValueMeasures.h"

#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Objects/Tables/TableTools.h"
#include <Histogram.h>
#include <LanguageKind.h>
#include <MergedSeparator.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <Separators.h>
#include <XTools.h>

namespace Folian {

namespace {

// Far more than the 3 a line can add to a column. CKeyValueGapFinder::rateValley allows the same 8
// for each long rule, so both must change together.
constexpr int RuleWeight = 8;
const Kst::rational MinTextInGap(22, 10); // points: less is an overhang of a key or value

// Adds the weight to the entries [from, to) of values that are kept as differences.
void mark(Kst::CArray<int>& differences, int from, int to, int weight) {
    // For [2, 5) and weight 3 this adds 3 at 2 and takes it off at 5; the running sum is then 3 at
    // 2, 3 and 4. An array for n values needs n + 1 entries, as `to` may be n.
    differences[from] += weight;
    differences[to] -= weight;
}

// Makes the values of the differences. The last one stands behind the end.
void finish(Kst::CArray<int>& differences) {
    AccumulateInPlace(differences.begin(), 0, differences.Size());
    differences.SetSize(differences.Size() - 1);
}

// Answers how much the line counts in its columns, from 0 to 3.
int getColumnWeight(const CLineFragment& line) {
    // Quality 1024 gives 3, 512 gives 1, and 256 gives 0, so doubtful lines leave no trace in the
    // columns.
    return std::max(DivideRounded(4LL * line.GetTextQuality().GetValue(), 1024) - 1, 0);
}

int getRowWeight(const CLineFragment& line) {
    // Grows with the width, unlike the weight in columns: a line of 200 pixels counts 800 at
    // quality 1024 and 400 at 512.
    return std::max(DivideRounded(4LL * line.GetTextQuality().GetValue() * line.GetRect().Width(), 1024), 0);
}

bool isCheckBox(const CLineFragment& line) {
    return line.GetWordFragments().Size() == 1 && IsSquareMarkWord(*line.GetWordFragments()[0], -1);
}

template <class T>
void appendPieces(const CKeyValuePage& page, const CRectangularObjectsContainer<T>& separators, int maxThickness,
    Kst::CList<CMergedSeparator>& pieces) {
    Kst::CArray<const T*> found;
    separators.GetObjectsIntersectingRect(page.AreaRect, found);
    for (const T* separator : found) {
        // Pieces must lie inside the region too, because the rectangle may still cover incuts that
        // were cut out. The height limit keeps thick bars from passing as rules.
        const CSRect& rect = separator->GetRect();
        if (page.AreaRect.IncludesRect(rect) && rect.Height() <= maxThickness &&
            IsObjectInsideRegion(*separator, *page.AreaRegion))
            pieces.Append(new CMergedSeparator(rect, separator->IsVertical(), true));
    }
}

// A column of the area whose rows are measured.
class CMeasuredColumn {
public:
    explicit CMeasuredColumn(const CSRect& rect) : rect(rect) { differences.SetSize(rect.Height() + 1); }

    void Add(const CSRect& object, int weight) {
        // The object is clipped to the rows of the column, but its weight is not divided: one that
        // overlaps a little counts in full.
        if (DoRectsOverlap(object, rect)) {
            mark(differences, std::max(rect.Top, object.Top) - rect.Top,
                std::min(rect.Bottom, object.Bottom) - rect.Top, weight);
        }
    }
    CKeyValueRows GetRows() const {
        // Sums up a copy, so the differences stay as they are and more objects could be added.
        Kst::CArray<int> rows(differences);
        finish(rows);
        return CKeyValueRows(rect.Top, rows);
    }

private:
    const CSRect rect;
    Kst::CArray<int> differences;
};

}

void BuildKeyValueLines(CKeyValuePage& page) {
    CLinesBuilderForTableAnalysis builder(page.AreaRegion.Ptr(), &page.PageObjects);
    builder.SetExtractionOption(false);
    page.Lines = builder.BuildOwnLines();
    if (page.IsDigital && HasLetterRects(page.PageObjects.GetTextLayer()))
        return;
    const bool isCjk = page.Context.IsCjkLanguagePage();
    for (CLineFragment* line : *page.Lines) {
        int upper = -1;
        int base = -1;
        line->CalculateKernelByLetters(isCjk, page.IsDigital, upper, base);
        // -1 stands for a line that was not found, and such values must not get into the kernel.
        Kst::Check(upper != -1 && base != -1);
        line->SetKernelLines(upper, base);
    }
}

void FindWideInvertedZones(CKeyValuePage& page) {
    const int minWidth = page.AreaRect.Width() / 4;
    auto zones = page.ExtractedObjects.GetInvertedZones().FindInRect(page.AreaRect);
    for (const CInvertedZone* zone : zones) {
        if (page.AreaRect.IncludesRect(zone->GetRect()) && zone->GetRect().Width() >= minWidth &&
            IsObjectInsideRegion(*zone, *page.AreaRegion))
            page.InvertedZones.Add(zone);
    }
    SortRectObjectsByTop(page.InvertedZones);
}

Kst::CArray<int> MeasureColumns(CKeyValuePage& page) {
    const CSRect& area = page.AreaRect;
    Kst::CArray<int> columns;
    columns.SetSize(area.Width() + 1);
    Kst::CArray<CWeightedValue> heights;
    for (const CLineFragment* line : *page.Lines) {
        const CSRect& rect = line->GetRect();
        // Inverted zones are read apart from the tables, and a check box has neither the height
        // nor the place of usual text.
        if (line->IsInverted() || !area.IncludesRect(rect) || !page.AnalysedArea.ContainsRect(rect) ||
            isCheckBox(*line))
            continue;
        const int weight = getColumnWeight(*line);
        // On a digital page the height is halfway between the rectangle and the rough kernel: 24
        // and 12 give 18.
        const int height =
            page.IsDigital ? (rect.Height() + line->CalculateRoughKernelRect().Height()) / 2 : rect.Height();
        // Long and sure lines decide the median; a line with weight 0 has no say in it.
        heights.Add({height, rect.Width() * weight});
        mark(columns, rect.Left - area.Left, rect.Right - area.Left, weight);
    }
    // Without a usable line LineHeight stays unset and the rules are not looked at. The empty
    // result tells the caller to stop, as the gap finder needs at least one column.
    if (heights.IsEmpty())
        return {};
    page.LineHeight = CalculateWeightedMedian(heights);

    auto rules = page.ExtractedObjects.GetHorzBlackSeparators().FindInRect(area);
    for (const CBlackSeparator* rule : rules) {
        if (area.IncludesRect(rule->GetRect()))
            mark(columns, rule->GetLeft() - area.Left, rule->GetRight() - area.Left, RuleWeight);
    }
    finish(columns);
    return columns;
}

// Cuts the white columns off the sides of the area; one may remain at the right.
void TrimAreaToText(CKeyValuePage& page, Kst::CArray<int>& columns) {
    CSRect& area = page.AreaRect;
    Kst::Check(columns.Size() == area.Width());
    // In a profile without text, first is the full size: the columns are emptied, the area gets
    // width 0, and the method ends below.
    const int first = FindFirstNotLess(columns.begin(), 0, columns.Size(), 1);
    area.Left = static_cast<short>(area.Left + first);
    columns.DeleteAt(0, first);
    if (area.IsEmpty())
        return;
    const int end = FindLastNotLess(columns.begin(), 0, columns.Size(), 1) + 1;
    // Of 10 columns with text up to the ninth, end is 9 and the last white one stays. With text up
    // to the eighth, both white ones go. Area and columns keep the same width either way.
    if (end < columns.Size() - 1) {
        area.Right = static_cast<short>(area.Left + end);
        columns.SetSize(end);
    }
}

void FindLongRules(CKeyValuePage& page) {
    Kst::CList<CMergedSeparator> rules;
    appendPieces(page, page.ExtractedObjects.GetHorzBlackSeparators(), page.LineHeight / 2, rules);
    // Gradient rules have no limit for their thickness.
    if (page.IsDigital)
        appendPieces(page, page.ExtractedObjects.GetHorzGradientSeparators(), INT_MAX, rules);
    CMergedSeparatorBuilder(page.LineHeight, 0, false).Build(rules);

    int maxWidth = 0;
    for (const CMergedSeparator* rule = rules.GetFirst(); rule != nullptr; rule = rules.GetNext(rule))
        maxWidth = std::max(maxWidth, rule->GetRect().Width());
    // The widest rule has to reach 7/8 of the area, the others 7/8 of the widest. In an area of
    // 800 a widest rule of 700 is enough, and then rules from 612 on are taken.
    if (maxWidth < page.AreaRect.Width() * 7 / 8)
        return;
    for (const CMergedSeparator* rule = rules.GetFirst(); rule != nullptr; rule = rules.GetNext(rule)) {
        if (rule->GetRect().Width() >= maxWidth * 7 / 8)
            page.LongRules.Add(rule->GetRect());
    }
    SortRectsByTop(page.LongRules);
}

void MeasureRows(CKeyValuePage& page) {
    const CSRect& area = page.AreaRect;
    const CSRect& gap = page.Gap.Rect;
    const auto getColumn = [&area](int left, int right) {
        // The maximum makes an empty column of one whose sides would cross, as in an area narrower
        // than two line heights.
        return CMeasuredColumn(CSRect(left, area.Top, std::max(left, right), area.Bottom));
    };
    CMeasuredColumn gapColumn = getColumn(gap.Left, gap.Right);
    // One point wider on both sides, to catch vertical rules that stand right at the edge of the
    // gap. Text is not added to this column.
    CMeasuredColumn gapRules = getColumn(gap.Left - page.ToPixels(1), gap.Right + page.ToPixels(1));
    CMeasuredColumn keys = getColumn(area.Left, gap.Left);
    CMeasuredColumn values = getColumn(gap.Right, area.Right);
    // Leaves out a line height at both sides, so a rule of a frame there does not count.
    CMeasuredColumn width = getColumn(area.Left + page.LineHeight, area.Right - page.LineHeight);

    for (const CLineFragment* line : *page.Lines) {
        const CSRect& rect = line->GetRect();
        if (!page.AreaRegion->ContainsRect(rect))
            continue;
        const int weight = getRowWeight(*line);
        // A key that hangs over by up to 2.2 points does not fill the gap. Lines that reach across
        // count in keys and values alike, with their full weight.
        if (std::min(gap.Right, rect.Right) - std::max(gap.Left, rect.Left) > page.ToPixels(MinTextInGap))
            gapColumn.Add(rect, weight);
        for (CMeasuredColumn* column : {&keys, &values, &width})
            column->Add(rect, weight);
    }
    auto rules = page.ExtractedObjects.GetVertBlackSeparators().FindInRect(area);
    for (const CBlackSeparator* rule : rules) {
        // Against the weights of lines a rule is small: 8 equals two pixels of sure text.
        for (CMeasuredColumn* column : {&gapColumn, &gapRules, &keys, &values, &width})
            column->Add(rule->GetRect(), RuleWeight);
    }
    // The values are assigned by position, so their order has to follow the fields of Rows.
    page.Rows = {gapColumn.GetRows(), gapRules.GetRows(), keys.GetRows(), values.GetRows(), width.GetRows()};
}

}
