#include "Finders/Tables/Structures/DashTableHorzSplitsHypothesesGenerator.h"

#include "Finders/Separators/SeparatorTools.h"
#include "Objects/Tables/SplitPointsMerging.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

const CQuality MaxDashWordQuality = 101;
const CQuality MaxNoiseLineQuality = 102;
const CQuality MinSureRuleQuality = 921;
constexpr int MinCrossingsCount = 3;

int getPoint(const CTableStructuresGeneratorsCommonParams& params) {
    return ConvertPointsToPixels(1, params.GetResolution());
}

void collectSeparators(
    const CTableStructuresGeneratorsCommonParams& params, const CSRect& rect, Kst::CArray<CSeparatorVariant>& found) {
    CollectSeparatorVariantsOfFirstSet(
        *params.PageObjects->GetExtractedObjects(), rect, {SK_Black, SK_Dotted, SK_Gradient}, found);
}

// Whether the mark lies under or over a longer separator.
bool isCovered(const CTableStructuresGeneratorsCommonParams& params, const CSRect& rect) {
    const CSRect area = InflatedRect(rect, 0, getPoint(params));
    Kst::CFastArray<CSeparatorVariant, 16> separators;
    collectSeparators(params, area, separators);
    const int margin = params.LineHeight / 2;
    return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
        return separator.GetRect() != rect && separator.GetLeft() - margin <= rect.Left &&
            rect.Right <= separator.GetRight() + margin;
    });
}

int countDashSeparators(const CTableStructuresGeneratorsCommonParams& params, const CSRect& strip) {
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    collectSeparators(params, strip, separators);
    return static_cast<int>(std::ranges::count_if(separators, [&](const CSeparatorVariant& separator) {
        return std::max(strip.Left - separator.GetLeft(), separator.GetRight() - strip.Right) < getPoint(params) &&
            !isCovered(params, separator.GetRect());
    }));
}

int countDashWords(const CTableStructuresGeneratorsCommonParams& params, const CSRect& strip) {
    const auto isNearText = [&params](const CSRect& rect) {
        const CSRect area = InflatedRect(rect, params.LineHeight, params.LineHeight / 4);
        auto lines = params.Lines->FindInRect<CLineFragment>(area);
        return std::ranges::any_of(
            lines, [](const CLineFragment* line) { return line->GetTextQuality() > MaxNoiseLineQuality; });
    };
    auto words = params.PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect<CWordFragment>(strip);
    return static_cast<int>(std::ranges::count_if(words, [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        return rect.Width() > 2 * rect.Height() && word->GetQuality() <= MaxDashWordQuality && !isNearText(rect) &&
            !isCovered(params, rect);
    }));
}

// Whether most of the cuts is of these kinds.
bool isDominant(const CSplitPoints& splitPoints, unsigned kinds) {
    long long kindsLength = 0;
    long long length = 0;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        Kst::Check(!splitPoint->IsVertical());
        kindsLength += GetSplitPointLengthByKinds(*splitPoint, kinds);
        length += splitPoint->GetRect().Width();
    }
    return 2 * kindsLength > length;
}

// Whether every stretch of these kinds has one of the others around it.
bool isCoveredByKinds(const CSplitPoint& splitPoint, unsigned kinds, unsigned coveringKinds, int margin) {
    Kst::CFastArray<CShortInterval, 16> intervals;
    splitPoint.GetCoveredIntervals(kinds, intervals);
    Kst::CFastArray<CShortInterval, 16> coveringIntervals;
    splitPoint.GetCoveredIntervals(coveringKinds, coveringIntervals);
    return std::ranges::all_of(intervals, [&](const CShortInterval& interval) {
        return std::ranges::any_of(coveringIntervals, [&interval, margin](const CShortInterval& covering) {
            return covering.Begin - margin <= interval.Begin && interval.End <= covering.End + margin;
        });
    });
}

int getMaxPartWidth(const CSplitPoint& splitPoint, unsigned kinds) {
    int width = 0;
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        if ((part.Kind & kinds) != 0)
            width = std::max(width, part.Rect.Width());
    }
    return width;
}

template <class TPredicate>
std::optional<CSplitPoints> removeIf(const CSplitPoints& splitPoints, const TPredicate& predicate) {
    CSplitPoints rest = splitPoints;
    RemoveIf(rest, [&predicate](const Kst::CPtr<CSplitPoint>& splitPoint) { return predicate(*splitPoint); });
    return rest.Size() < splitPoints.Size() ? std::optional(rest) : std::nullopt;
}

bool holdsRule(const CSplitPoint& splitPoint, const Kst::CArray<const CBlackSeparator*>& rules) {
    return std::ranges::any_of(rules, [&splitPoint](const CBlackSeparator* rule) {
        const int center = (rule->GetTop() + rule->GetBottom()) / 2;
        return splitPoint.GetTop() <= center && center < splitPoint.GetBottom();
    });
}

template <class TPredicate>
Kst::CArray<const CBlackSeparator*> selectRules(
    const Kst::CArray<CBlackSeparator*>& rules, const TPredicate& predicate) {
    Kst::CArray<const CBlackSeparator*> selected;
    for (const CBlackSeparator* rule : rules) {
        if (predicate(*rule))
            selected.Add(rule);
    }
    return selected;
}

void getSortedComponentWidths(const CBlackSeparator& rule, Kst::CArray<int>& widths) {
    if (rule.GetRasterInfo() == nullptr)
        return;
    for (const Kst::CPtr<CRasterComponent>& component : rule.GetRasterInfo()->GetComponents())
        widths.Add(component->GetRect().Width());
    widths.QuickSort();
}

// The middle between the extremes, when they are close.
std::optional<int> getCommonLength(const Kst::CArray<int>& lengths, int maxDifference) {
    if (lengths.IsEmpty())
        return std::nullopt;
    const auto [min, max] = std::minmax_element(lengths.begin(), lengths.end());
    return *max - *min <= maxDifference ? std::optional((*min + *max) / 2) : std::nullopt;
}

}

bool IsDashTable(const CSplitPoints& vertSplitPoints, const CTableStructuresGeneratorsCommonParams& params) {
    CSplitPoints splitPoints = vertSplitPoints;
    SortSplitPointsByPosition(splitPoints);
    int dashColumnsCount = 0;
    int separatorsCount = 0;
    int wordsCount = 0;
    for (int i = 1; i < splitPoints.Size(); i++) {
        const CSRect strip(
            splitPoints[i - 1]->GetPosition(), params.Rect.Top, splitPoints[i]->GetPosition(), params.Rect.Bottom);
        const int columnSeparatorsCount = countDashSeparators(params, strip);
        const int columnWordsCount = countDashWords(params, strip);
        dashColumnsCount += columnSeparatorsCount + columnWordsCount > 0;
        separatorsCount += columnSeparatorsCount;
        wordsCount += columnWordsCount;
    }
    return (splitPoints.Size() <= 3 || dashColumnsCount >= 2) && (separatorsCount > 1 || wordsCount >= 4);
}

CDashTableHorzSplitsHypothesesGenerator::CDashTableHorzSplitsHypothesesGenerator(
    const CTableStructuresGeneratorsCommonParams& params)
    : params(params) {
    params.PageObjects->GetExtractedObjects()->GetHorzBlackSeparators().GetObjectsIntersectingRect(params.Rect, rules);
}

void CDashTableHorzSplitsHypothesesGenerator::GenerateForDashedModel(
    const CSplitPoints& splitPoints, CHypotheses& hypotheses) const {
    const unsigned ruleKinds =
        SPK_BlackSeparator | (isDominant(splitPoints, SPK_GradientSeparator) ? SPK_GradientSeparator : SPK_None);
    const CHypothesis base = removeParts(splitPoints, SPK_DottedSeparator | SPK_GradientSeparator, ruleKinds);
    if (!base.has_value())
        return;
    const auto add = [&hypotheses](const CHypothesis& hypothesis) {
        if (hypothesis.has_value())
            hypotheses.Add(*hypothesis);
    };
    add(removeWeakRules(*base));
    int thicknesses[] = {getPoint(params), params.LineHeight / 3, 4 * params.LineHeight / 5};
    std::sort(std::begin(thicknesses), std::end(thicknesses));
    CSplitPoints rest = *base;
    for (const int thickness : thicknesses) { // an equal one finds nothing more
        const CHypothesis hypothesis = removeThinGaps(rest, thickness);
        add(hypothesis);
        rest = hypothesis.value_or(rest);
    }
    add(base);
}

void CDashTableHorzSplitsHypothesesGenerator::Generate(
    const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints, CHypotheses& hypotheses) const {
    const auto add = [&hypotheses](const CHypothesis& hypothesis) {
        if (hypothesis.has_value())
            hypotheses.Add(*hypothesis);
    };
    const std::optional<int> dotLength = findDashLengthByDots();
    add(removeDashedLines(horzSplitPoints, findDashLengthByComponents()));
    add(removeDashedLines(horzSplitPoints, dotLength));
    const unsigned ruleKinds =
        SPK_BlackSeparator | (isDominant(horzSplitPoints, SPK_GradientSeparator) ? SPK_GradientSeparator : SPK_None);
    add(removeUncoveredKind(horzSplitPoints, SPK_DottedSeparator, ruleKinds));
    const CHypothesis withoutGradients = removeUncoveredKind(horzSplitPoints, SPK_GradientSeparator, ruleKinds);
    const CHypothesis withoutDots = removeParts(horzSplitPoints, SPK_DottedSeparator, ruleKinds);
    const CHypothesis withoutBoth =
        removeParts(withoutDots.value_or(horzSplitPoints), SPK_DottedSeparator | SPK_GradientSeparator, ruleKinds);
    add(removeWeakRules(horzSplitPoints));
    if (withoutBoth.has_value())
        add(removeThinRules(*withoutBoth));
    if (withoutGradients.has_value()) {
        add(removeUncoveredKind(*withoutGradients, SPK_DottedSeparator, ruleKinds));
        add(removeDashedLines(*withoutGradients, dotLength));
    }
    if (withoutDots.has_value())
        add(removeShortSplitPoints(*withoutDots, vertSplitPoints));
    add(withoutDots);
    add(withoutBoth);
    add(withoutGradients);
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeUncoveredKind(
    const CSplitPoints& splitPoints, unsigned kinds, unsigned coveringKinds) const {
    if (isDominant(splitPoints, kinds))
        return std::nullopt;
    return removeIf(splitPoints, [kinds, coveringKinds, margin = getPoint(params)](const CSplitPoint& splitPoint) {
        return (splitPoint.GetPartKinds() & kinds) != 0 && !isCoveredByKinds(splitPoint, kinds, coveringKinds, margin);
    });
}

// Removes the parts of these kinds from the cuts; what else a cut is made of stays.
CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeParts(
    const CSplitPoints& splitPoints, unsigned kinds, unsigned coveringKinds) const {
    if (isDominant(splitPoints, kinds))
        return std::nullopt;
    CSplitPoints rest;
    bool isChanged = false;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if ((splitPoint->GetPartKinds() & kinds) == 0 ||
            6 * getMaxPartWidth(*splitPoint, SPK_BlackSeparator | SPK_DottedSeparator) > 5 * params.Rect.Width() ||
            isCoveredByKinds(*splitPoint, kinds, coveringKinds, getPoint(params))) {
            rest.Add(splitPoint);
            continue;
        }
        Kst::CArray<CSplitPointPart> parts = splitPoint->GetParts();
        RemoveIf(parts, [kinds](const CSplitPointPart& part) { return (part.Kind & kinds) != 0; });
        if (!parts.IsEmpty())
            rest.Add(new CSplitPoint(false, parts));
        isChanged = true;
    }
    return isChanged ? std::optional(rest) : std::nullopt;
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeWeakRules(
    const CSplitPoints& splitPoints) const {
    const Kst::CArray<const CBlackSeparator*> weakRules =
        selectRules(rules, [](const CBlackSeparator& rule) { return rule.GetQuality() < MinSureRuleQuality; });
    const int width = params.Rect.Width();
    return removeIf(splitPoints, [&](const CSplitPoint& splitPoint) {
        return holdsRule(splitPoint, weakRules) &&
            GetSplitPointLengthByKinds(splitPoint, SPK_BlackSeparator) <= 3 * width / 4 &&
            6 * getMaxPartWidth(splitPoint, ExplicitKinds) <= 5 * width;
    });
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeThinRules(
    const CSplitPoints& splitPoints) const {
    if (rules.IsEmpty())
        return std::nullopt;
    Kst::CFastArray<CWeightedValue, 64> thicknesses;
    for (const CBlackSeparator* rule : rules)
        thicknesses.Add({rule->EstimateThickness().Round(), rule->GetRect().Width()});
    const int usualThickness = CalculateWeightedMedian(thicknesses);
    const Kst::CArray<const CBlackSeparator*> thinRules = selectRules(
        rules, [usualThickness](const CBlackSeparator& rule) { return rule.EstimateThickness() * 2 < usualThickness; });
    return removeIf(
        splitPoints, [&thinRules](const CSplitPoint& splitPoint) { return holdsRule(splitPoint, thinRules); });
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeDashedLines(
    const CSplitPoints& splitPoints, const std::optional<int>& dashLength) const {
    if (params.IsDigitalPage() || !dashLength.has_value())
        return std::nullopt;
    const Kst::CArray<const CBlackSeparator*> dashedLines = selectRules(rules, [&](const CBlackSeparator& rule) {
        return IsDashedRule(rule, *dashLength, params.LineHeight / 4, ConvertPointsToPixels(2, params.GetResolution()));
    });
    return removeIf(
        splitPoints, [&dashedLines](const CSplitPoint& splitPoint) { return holdsRule(splitPoint, dashedLines); });
}

// Tells the length of dashes by the rules that consist of many pieces.
std::optional<int> CDashTableHorzSplitsHypothesesGenerator::findDashLengthByComponents() const {
    int brokenRulesCount = 0;
    Kst::CFastArray<int, 16> lengths;
    for (const CBlackSeparator* rule : rules) {
        Kst::CFastArray<int, 64> widths;
        getSortedComponentWidths(*rule, widths);
        if (widths.Size() <= 7)
            continue;
        brokenRulesCount++;
        if (GetQuantileOfSorted(widths, {4, 5}) - widths.First() <= params.LineHeight / 3)
            lengths.Add(GetMedianOfSorted(widths));
    }
    return brokenRulesCount > 1 ? getCommonLength(lengths, params.LineHeight / 3) : std::nullopt;
}

std::optional<int> CDashTableHorzSplitsHypothesesGenerator::findDashLengthByDots() const {
    auto separators =
        params.PageObjects->GetExtractedObjects()->GetHorzDottedSeparators().FindInRect<CDottedSeparator>(params.Rect);
    Kst::CFastArray<int, 16> lengths;
    for (const CDottedSeparator* separator : separators) {
        const int length = separator->CalculateDotLength();
        if (separator->GetRect().Width() >= 4 * params.LineHeight && length != -1)
            lengths.Add(length);
    }
    return getCommonLength(lengths, params.LineHeight / 3);
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeShortSplitPoints(
    const CSplitPoints& splitPoints, const CSplitPoints& vertSplitPoints) const {
    const int tolerance = DivideRounded(params.LineHeight, 4);
    CHypothesis rest = removeIf(splitPoints, [&](const CSplitPoint& splitPoint) {
        const bool isRule = (splitPoint.GetPartKinds() & (SPK_BlackSeparator | SPK_InvertedZoneEdge)) != 0;
        if (isRule && CountCrossingSplitPoints(splitPoint, vertSplitPoints, tolerance) >= MinCrossingsCount)
            return false;
        return 3 * splitPoint.GetRect().Width() < params.Rect.Width() ||
            3 * GetPartsHorzUnionLength(splitPoint.GetParts()) < params.Rect.Width();
    });
    if (!rest.has_value() || rest->IsEmpty())
        return std::nullopt;
    MergeCloseSplitPoints(*rest, 0, SKM_Any);
    SortSplitPointsByPosition(*rest);
    return rest;
}

CDashTableHorzSplitsHypothesesGenerator::CHypothesis CDashTableHorzSplitsHypothesesGenerator::removeThinGaps(
    const CSplitPoints& splitPoints, int minThickness) const {
    return removeIf(splitPoints, [&](const CSplitPoint& splitPoint) {
        if ((splitPoint.GetPartKinds() & (ExplicitKinds | SPK_WhiteGap)) != SPK_WhiteGap ||
            splitPoint.GetRect().Height() >= minThickness)
            return false;
        Kst::CFastArray<CSeparatorVariant, 16> separators;
        collectSeparators(params, splitPoint.GetRect(), separators);
        return separators.IsEmpty();
    });
}

}
