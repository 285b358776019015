#include "Models/BusinessDocuments/Requisites/RequisitesColumnsQuality.h"

#include "Finders/Lines/BulletExpert.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CLineRefs = CRequisitesArea::CLineRefs;
using CSeals = CRequisitesArea::CSeals;

bool isInsideSeal(const CSRect& rect, const CSeals& seals) {
    return std::ranges::any_of(
        seals, [&rect](const auto& seal) { return seal->IsSeal() && seal->GetRect().IncludesRect(rect); });
}
bool hasSeal(const CSeals& seals) {
    return std::ranges::any_of(seals, [](const auto& seal) { return seal->IsSeal(); });
}

// Rates the lines: they should be low or, as names under signatures, short and badly read.
CQuality calculateLinesQuality(const CLineRefs& lines, int textHeight) {
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* line : lines) {
        const CQuality heightQuality = FallingQuality(line->GetKernelHeight(), {textHeight * 3 / 2, 4 * textHeight});
        const CQuality nameQuality = FallingQuality(line->GetRect().Width(), {4 * textHeight, 8 * textHeight}) *
            GetOppositeQuality(line->GetTextQuality());
        quality = (heightQuality | nameQuality) * quality;
    }
    return quality;
}

// The rectangle of a column, and how much white stands before and behind lines that are indented on both sides.
struct CColumnIndents {
    CSRect Box;
    long long LeftArea = 0;
    long long RightArea = 0;
};

// Lets the rows grow towards each other until they touch. Where they overlap, the one that begins farther left keeps the
// place.
void joinRows(int textHeight, Kst::CArray<Kst::CRect>& rows) {
    for (int i = 0; i < rows.Size(); i++) {
        if (i > 0)
            rows[i].Top -= textHeight / 2;
        if (i < rows.Size() - 1)
            rows[i].Bottom += textHeight / 2;
    }
    for (int count = 0; count != rows.Size();) {
        count = rows.Size();
        for (int i = 1; i < rows.Size(); i++) {
            if (rows[i].Top >= rows[i - 1].Bottom)
                continue;
            if (rows[i].Left < rows[i - 1].Left)
                rows[i].Top = rows[i - 1].Bottom;
            else
                rows[i - 1].Bottom = rows[i].Top;
        }
        RemoveIf(rows, [](const Kst::CRect& row) { return row.Height() < 1; });
    }
}

CColumnIndents calculateIndents(const CLineRefs& lines, int textHeight) {
    CColumnIndents indents;
    CSRect& box = indents.Box;
    box = UniteRects(lines);
    Kst::CArray<Kst::CRect> rows;
    for (const CLineFragment* line : lines)
        rows.Add({line->GetLeft(), line->GetTop(), line->GetRight() + 1, line->GetBottom()});
    std::stable_sort(rows.begin(), rows.end(), [](const Kst::CRect& a, const Kst::CRect& b) { return a.Top < b.Top; });
    joinRows(textHeight, rows);
    for (const Kst::CRect& row : rows) {
        if (row.Left <= box.Left || row.Right >= box.Right)
            continue;
        indents.LeftArea += static_cast<long long>(row.Left - box.Left) * row.Height();
        indents.RightArea += static_cast<long long>(box.Right - row.Right) * row.Height();
    }
    if (!rows.IsEmpty()) {
        box.Top = static_cast<short>(rows.First().Top);
        box.Bottom = static_cast<short>(rows.Last().Bottom);
    }
    return indents;
}

// Rates the indents, which should be neither negligible nor dominant.
CQuality calculateAlignmentQuality(const CColumnIndents& indents) {
    const auto toInt = [](long long area) { return static_cast<int>(std::min<long long>(area, INT_MAX)); };
    const long long area = indents.Box.Area();
    const long long low = std::max(area / 4, indents.RightArea / 2);
    const long long high = std::max(2 * low + 1, std::min(5 * indents.RightArea, 3 * area / 4));
    const int left = toInt(indents.LeftArea);
    return RisingQuality(left, {toInt(low / 2), toInt(low)}) *
        FallingQuality(left, {toInt(high), toInt(area - (area - high) / 2)});
}

// Lowers the quality for bullets, which make the columns a list.
CQuality calculateNoBulletsQuality(
    const CRequisitesArea& area, const CSRect& previousBox, const CSRect& box, int leftBound) {
    Kst::CArray<const CDottedSeparator*> separators;
    area.ExtractedObjects.GetVertDottedSeparators().GetObjectsIntersectingRect(
        {leftBound, box.Top, box.Right, box.Bottom}, separators);
    if (separators.IsEmpty())
        return CQuality::BestQuality;
    const CBulletExpert expert(&area.ExtractedObjects, area.GetTextHeight());
    CQuality bullets = CQuality::WorstQuality;
    for (const CDottedSeparator* separator : separators) {
        bullets = bullets |
            expert.CalculateBulletQuality(*separator, previousBox, area.ExtractedObjects.GetWordFragments(), box);
    }
    return GetOppositeQuality(bullets);
}

// Calculates the median height of the white rows between the lines of a column, rules included; -1 without any.
int calculateMedianRowGap(const CLineRefs& lines, const CRequisitesRules& rules, const CSRect& box, int textHeight) {
    const int height = box.Height();
    Kst::CArray<int> profile;
    profile.SetSize(height + 1);
    const auto add = [&](int top, int bottom) {
        const int begin = std::max(0, top - box.Top);
        const int end = std::min(bottom - box.Top, height);
        if (begin < end) {
            profile[begin]++;
            profile[end]--;
        }
    };
    for (const CLineFragment* line : lines)
        add(line->GetTop(), line->GetBottom());
    for (const CBlackSeparator* rule : rules)
        add(rule->GetTop() - textHeight, rule->GetBottom());
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    Kst::CArray<CShortInterval> gaps;
    FindZeroRuns(profile.GetPtr(), 0, height, gaps);
    if (!gaps.IsEmpty() && gaps.Last().End == height)
        gaps.DeleteLast();
    return MedianOf(gaps, &CShortInterval::Length);
}

}

int CountRequisitesRows(
    const CRequisitesArea& area, const CLineRefs& lines, const CRequisitesRules& rules, const CSeals& seals) {
    const int textHeight = area.GetTextHeight();
    Kst::CArray<CShortInterval> rows;
    for (const CLineFragment* line : lines) {
        const CShortInterval row(line->GetTop() + textHeight / 16, line->GetBottom() - textHeight / 16);
        if (!row.IsEmpty() && !isInsideSeal(line->GetRect(), seals))
            rows.Add(row);
    }
    for (const CBlackSeparator* rule : rules) {
        if (!isInsideSeal(rule->GetRect(), seals))
            rows.Add({rule->GetTop() - textHeight / 4, rule->GetBottom()}); // joins the text just above
    }
    MergeIntervals(rows, 0);
    return rows.Size();
}

bool AreColumnsSealed(const CSplitPoint& split, const CSeals& seals, int leftRowsCount, int rightRowsCount) {
    int leftCount = 0;
    int rightCount = 0;
    for (const auto& seal : seals) {
        if (GetCommonLength({seal->GetTop(), seal->GetBottom()}, {split.GetTop(), split.GetBottom()}) <
            seal->GetRect().Height() / 2)
            continue;
        (((seal->GetLeft() + seal->GetRight()) / 2) < split.GetPosition() ? leftCount : rightCount)++;
    }
    return leftCount + rightCount > 0 && leftCount + leftRowsCount > 0 && rightCount + rightRowsCount > 0;
}

CQuality CalculateRequisitesColumnsQuality(
    const CRequisitesArea& area, const CRequisitesContent& content, const CSeals& seals) {
    const CLineRefs& left = content.LeftLines;
    const CLineRefs& right = content.RightLines;
    if (left.IsEmpty() || right.IsEmpty())
        return CQuality::WorstQuality;
    const int textHeight = area.GetTextHeight();
    const int maxLinesCount = std::max(left.Size(), right.Size());
    const int minLinesCount = std::min(left.Size(), right.Size());
    const int leftRowsCount = CountRequisitesRows(area, left, content.LeftRules, seals);
    const int rightRowsCount = CountRequisitesRows(area, right, content.RightRules, seals);
    const int maxRowsCount = std::max(leftRowsCount, rightRowsCount);
    const int minRowsCount = std::min(leftRowsCount, rightRowsCount);

    CQuality quality = RisingQuality(minRowsCount, {0, 3});
    quality = quality * FallingQuality(maxRowsCount, {minRowsCount * 3 / 2 + 1, 4 * minRowsCount + 1});
    quality = quality *
        FallingQuality(
            std::abs(left.First()->GetTop() - right.First()->GetTop()), {textHeight / 4 + 1, textHeight + 1});
    quality = quality * FallingQuality(maxLinesCount, {32, 50});
    const int fewLinesCount = maxLinesCount / 3;
    if (minLinesCount <= 1)
        return CQuality::WorstQuality;
    if (minLinesCount <= fewLinesCount)
        quality = quality * CQuality(minLinesCount - 1, fewLinesCount);
    quality = quality * calculateLinesQuality(left, textHeight);
    quality = quality * calculateLinesQuality(right, textHeight);

    const CColumnIndents leftIndents = calculateIndents(left, textHeight);
    const CColumnIndents rightIndents = calculateIndents(right, textHeight);
    const int rowGap = std::max(calculateMedianRowGap(left, content.LeftRules, leftIndents.Box, textHeight),
        calculateMedianRowGap(right, content.RightRules, rightIndents.Box, textHeight));
    if (rowGap != -1 && !hasSeal(seals))
        quality = quality * FallingQuality(rowGap, {textHeight, 3 * textHeight});
    quality = quality * calculateAlignmentQuality(leftIndents);
    quality = quality * calculateAlignmentQuality(rightIndents);
    quality = quality * calculateNoBulletsQuality(area, leftIndents.Box, rightIndents.Box, leftIndents.Box.Left);
    return quality * calculateNoBulletsQuality(area, {}, leftIndents.Box, area.Rect.Left);
}

}
