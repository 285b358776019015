#include "Finders/Tables/Extraction/HypothesesComparator.h"

#include "Finders/Tables/ContinuationBonusCalculator.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian::TablesExtractor {

namespace {

constexpr int MaxContinuationBonus = 56;
constexpr int MaxFinerGridBonus = 16;

int scale(CQuality quality, int weight) {
    Kst::Check(quality != CQuality::UndefinedQuality);
    return static_cast<int>(quality.Scale(weight));
}

int comparePenalties(const CFoundTable& first, const CFoundTable& second) {
    const CSRect& a = first.GetRect();
    const CSRect& b = second.GetRect();
    const int tolerance = (first.Structure->GetTextHeight() + second.Structure->GetTextHeight()) / 4 + 1;
    const auto areClose = [tolerance](int x, int y) { return std::abs(x - y) < tolerance; };
    if (areClose(a.Top, b.Top) && areClose(a.Bottom, b.Bottom))
        return scale(first.EmptyColumnsPenalty, 64) - scale(second.EmptyColumnsPenalty, 64);
    if (areClose(a.Left, b.Left) && areClose(a.Right, b.Right))
        return scale(first.EmptyRowsPenalty, 64) - scale(second.EmptyRowsPenalty, 64);
    return scale(first.EmptyRowsPenalty * first.EmptyColumnsPenalty, 64) -
        scale(second.EmptyRowsPenalty * second.EmptyColumnsPenalty, 64);
}

int compareGrids(const CTableStructure& a, const CTableStructure& b) {
    const auto getGain = [](const CTableStructure& finer, const CTableStructure& coarser) {
        return std::min(std::max(finer.GetColumnsCount() / coarser.GetColumnsCount() - 1, 0) +
                std::max(finer.GetRowsCount() / coarser.GetRowsCount() - 1, 0),
            MaxFinerGridBonus);
    };
    return getGain(a, b) - getGain(b, a);
}

bool isInside(const CSRect& part, const CSRect& rect, int margin) {
    return part.Left >= rect.Left - margin && part.Top >= rect.Top - margin && part.Right <= rect.Right + margin &&
        part.Bottom <= rect.Bottom + margin;
}

// Whether the part lies in the table. It may stick out a little when none of its drawn cuts and no content does.
bool isContainedIn(const CTableStructure& table, const CTableStructure& part) {
    const CSRect& rect = table.GetRect();
    const CSRect& partRect = part.GetRect();
    const int heights = table.GetTextHeight() + part.GetTextHeight();
    if (isInside(partRect, rect, heights / 8))
        return true;
    if (isInside(rect, partRect, heights / 8))
        return false;
    if (!isInside(partRect, rect, 3 * heights / 5))
        return false;

    const CTableGridStructure& grid = part.GetGrid();
    const auto sticksOut = [&rect](const CTableSplitPoint* split) {
        if (!IsDrawn(split))
            return false;
        const CSRect& splitRect = split->GetSplitPoint().GetRect();
        return split->IsVertical() ? splitRect.Left < rect.Left || splitRect.Right > rect.Right
                                   : splitRect.Top < rect.Top || splitRect.Bottom > rect.Bottom;
    };
    if (std::any_of(std::begin(TableCellSides), std::end(TableCellSides),
            [&](TTableCellSide side) { return sticksOut(grid.GetBorder(side)); }) ||
        std::ranges::any_of(grid.GetHorzSplits(), sticksOut) || std::ranges::any_of(grid.GetVertSplits(), sticksOut))
        return false;
    bool isContentInside = true;
    ForEachCell(part, [&](const CTableCell& cell) {
        const CSRect& content = cell.GetContentRect();
        isContentInside &= rect.IncludesRect(cell.GetRect()) || content.IsEmpty() || rect.IncludesRect(content);
    });
    return isContentInside;
}

// Answers how much the rows beyond the other table speak for a table: they do when they are drawn.
int calculateOuterRulesTerm(const CTableStructure& table, const CTableStructure& part) {
    const CSRect& rect = table.GetRect();
    const CSRect& partRect = part.GetRect();
    const int margin = part.GetTextHeight();
    if (std::max(std::abs(rect.Left - partRect.Left), std::abs(rect.Right - partRect.Right)) > margin)
        return 0;
    const int top = partRect.Top - margin / 2;
    const int bottom = partRect.Bottom + margin / 2;
    long long drawnLength = 0;
    long long length = 0;
    int count = 0;
    const auto add = [&](const CTableSplitPoint& split) {
        drawnLength += GetSplitPointLengthByKinds(split.GetSplitPoint(), ExplicitKinds);
        length += split.GetSplitPoint().GetRect().Width();
        count++;
    };
    const CTableGridStructure& grid = table.GetGrid();
    if (grid.GetTopBorder() != nullptr && grid.GetTopBorder()->GetPosition() < top)
        add(*grid.GetTopBorder());
    if (grid.GetBottomBorder() != nullptr && grid.GetBottomBorder()->GetPosition() > bottom)
        add(*grid.GetBottomBorder());
    for (const CTableSplitPoint* split : grid.GetHorzSplits()) {
        if (split->GetPosition() < top || split->GetPosition() > bottom)
            add(*split);
    }
    const int weight = std::min(6 * count, 8);
    return weight == 0 ? 0
                       : static_cast<int>((2 * drawnLength - length) * weight /
                             std::max<long long>(length + 1, 1ll * std::max(rect.Width(), partRect.Width()) * count));
}

int compareByOuterRules(const CTableStructure& a, const CTableStructure& b) {
    if (a.GetTextHeight() == -1 || b.GetTextHeight() == -1)
        return 0;
    const CSRect& rectA = a.GetRect();
    const CSRect& rectB = b.GetRect();
    const int tolerance = (a.GetTextHeight() + b.GetTextHeight()) / 4;
    if (std::max(std::abs(rectA.Top - rectB.Top), std::abs(rectA.Bottom - rectB.Bottom)) < tolerance)
        return 0;
    if (rectA.Top - tolerance <= rectB.Top && rectB.Bottom <= rectA.Bottom + tolerance)
        return calculateOuterRulesTerm(a, b);
    if (rectB.Top - tolerance <= rectA.Top && rectA.Bottom <= rectB.Bottom + tolerance)
        return -calculateOuterRulesTerm(b, a);
    return 0;
}

}

CHypothesesComparator::CHypothesesComparator(Scrivo::IPageObjects* pageObjects, const CSRect& areaRect)
    : pageObjects(pageObjects), areaRect(areaRect), resolution(pageObjects->GetExtractedObjects()->GetResolution()) {
}

bool CHypothesesComparator::IsFirstBetter(const CFoundTable& first, const CFoundTable& second) const {
    return calculateScore(first, second) >= 0;
}

int CHypothesesComparator::calculateScore(const CFoundTable& first, const CFoundTable& second) const {
    const CTableStructure& a = *first.Structure;
    const CTableStructure& b = *second.Structure;
    return comparePenalties(first, second) + scale(first.FinalQuality, 100) - scale(second.FinalQuality, 100) +
        scale(a.GetQualityRef(), 20) - scale(b.GetQualityRef(), 20) + compareGrids(a, b) + compareByContinuation(a, b) +
        compareByOuterRules(a, b) + compareByCutWords(a.GetRect(), b.GetRect());
}

int CHypothesesComparator::compareByContinuation(const CTableStructure& a, const CTableStructure& b) const {
    if (isContainedIn(a, b))
        return calculateContinuationBonus(a, b, false);
    if (isContainedIn(b, a))
        return -calculateContinuationBonus(b, a, false);
    if (!UseSecondaryThresholds) {
        if (isNestedInFullWidth(a, b))
            return calculateContinuationBonus(a, b, true);
        if (isNestedInFullWidth(b, a))
            return -calculateContinuationBonus(b, a, true);
    }
    const CSRect& rectA = a.GetRect();
    const CSRect& rectB = b.GetRect();
    const int tolerance = ConvertPointsToPixels(2, resolution) + (a.GetTextHeight() + b.GetTextHeight()) / 6 + 1;
    const auto areClose = [tolerance](int x, int y) { return std::abs(x - y) < tolerance; };
    if ((areClose(rectA.Top, rectB.Top) && areClose(rectA.Bottom, rectB.Bottom)) ||
        (areClose(rectA.Left, rectB.Left) && areClose(rectA.Right, rectB.Right)))
        return calculateContinuationBonus(a, b, false) - calculateContinuationBonus(b, a, false);
    return 0;
}

// Whether the first table is as wide as the area, and its rows are drawn through the sides of the other one.
bool CHypothesesComparator::isNestedInFullWidth(const CTableStructure& table, const CTableStructure& part) const {
    const CSRect& rect = table.GetRect();
    const CSRect& partRect = part.GetRect();
    if (rect.Left > partRect.Left || partRect.Right > rect.Right ||
        std::abs(rect.Width() - areaRect.Width()) >= ConvertPointsToPixels(3, resolution))
        return false;
    int count = 0;
    for (const CTableSplitPoint* split : table.GetGrid().GetHorzSplits()) {
        const auto isDrawnAt = [split](int x) {
            return GetSplitPointLengthByKindsInInterval(
                       split->GetSplitPoint(), ExplicitKinds, CShortInterval(x - 1, x + 1)) > 0;
        };
        count += rect.Left < partRect.Left && isDrawnAt(partRect.Left);
        count += rect.Right > partRect.Right && isDrawnAt(partRect.Right);
    }
    return count > 2;
}

int CHypothesesComparator::calculateContinuationBonus(
    const CTableStructure& table, const CTableStructure& part, bool isOnlyHorizontal) const {
    const CContinuationBonusCalculator calculator(table, part, resolution);
    const int bonus =
        std::clamp((isOnlyHorizontal ? 0 : calculator.CalculateVerticalBonus()) + calculator.CalculateHorizontalBonus(),
            -MaxContinuationBonus, MaxContinuationBonus);
    // A frame that stands by itself is hardly a piece of something.
    const bool isTableLarger = table.GetRect().Area() > part.GetRect().Area();
    const bool isAgainstLarger = isTableLarger ? bonus < 0 : bonus > 0;
    return isAgainstLarger && isFramedAndIsolated(isTableLarger ? table : part) ? bonus / 3 : bonus;
}

bool CHypothesesComparator::isFramedAndIsolated(const CTableStructure& table) const {
    if (!table.IsBoundExplicit())
        return false;
    const CSRect& rect = table.GetRect();
    const int margin = 2 * table.GetTextHeight();
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    const auto isAnyLeaving = [&](const CBlackSeparators& separators, bool areVertical) {
        const CShortInterval along = GetExtentAlong(rect, areVertical);
        const CShortInterval across = GetExtentAcross(rect, areVertical);
        auto found = separators.FindInRect(rect);
        return std::ranges::any_of(found, [&](const CBlackSeparator* separator) {
            const CShortInterval ruleAlong = GetExtentAlong(separator->GetRect(), areVertical);
            const CShortInterval ruleAcross = GetExtentAcross(separator->GetRect(), areVertical);
            return ruleAcross.Begin >= across.Begin && ruleAcross.End <= across.End &&
                (ruleAlong.Begin + margin < along.Begin || ruleAlong.End - margin > along.End);
        });
    };
    return !isAnyLeaving(extractedObjects.GetHorzBlackSeparators(), false) &&
        !isAnyLeaving(extractedObjects.GetVertBlackSeparators(), true);
}

// Compares by the text that the sides of the tables run through, which speaks against a table.
int CHypothesesComparator::compareByCutWords(const CSRect& a, const CSRect& b) const {
    const CQuality minQuality = HasIntricateLetters(pageObjects->GetPageInfo()->GetLanguageKind()) ? 819 : 684;
    auto words = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(UniteRects(a, b));
    double cuts[2] = {}; // in kernel heights
    for (const CWordFragment* word : words) {
        if (word->GetQuality() < minQuality)
            continue;
        const CSRect& wordRect = word->GetRect();
        const CSRect* const tables[] = {&a, &b};
        for (int i = 0; i < 2; i++) {
            const CSRect& rect = *tables[i];
            if ((wordRect.Left >= rect.Left && wordRect.Right <= rect.Right) || wordRect.Top < rect.Top ||
                wordRect.Bottom > rect.Bottom || !DoRectsOverlap(wordRect, rect))
                continue;
            const int size = word->GetKernelHeight() != -1 ? word->GetKernelHeight()
                : word->IsVertical()                       ? wordRect.Width()
                                                           : wordRect.Height();
            cuts[i] +=
                static_cast<double>(wordRect.Width() - IntersectRects(wordRect, rect).Width()) / std::max(size, 1);
        }
    }
    // Nothing up to a fifth, all from two on.
    const double difference = std::abs(cuts[0] - cuts[1]);
    const CQuality likeness = CQuality::FromRatio(std::clamp((2 - difference) / 1.8, 0.0, 1.0));
    const int value = scale(GetOppositeQuality(likeness), 100);
    return cuts[0] > cuts[1] ? -value : value;
}

}
