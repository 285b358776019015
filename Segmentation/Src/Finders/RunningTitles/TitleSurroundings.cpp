/*
 * Lowers the quality of titles by what stands around them: badly read words, tables and boxes,
 * rules, lines close by, and text in the margin towards the edge of the page. Each function
 * multiplies its factors into the quality that a title already has, and a line that is too close
 * sets it straight to the worst. UsedLines has to hold the lines of the top and bottom titles
 * before neighbours and margins are judged, because lines of other titles are treated more mildly
 * there or skipped.
 */
#include "Finders/RunningTitles/TitleSurroundings.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

using CTitle = CHorzRunningTitleHypothesis;

// A badly read word beside the title costs up to a quarter, one that covers it up to half.
const CQualityRange<Kst::rational> NoiseWordQualityRange = {Kst::rational(-3, 2), Kst::rational(1, 2)};
// The covered share is at most 1, the middle of this range, which is why the cost ends at half.
const CQualityRange<Kst::rational> NoiseWordCoverRange = {0, 2};

// A title in a table or a box keeps at least so much.
constexpr CQuality MinQualityInTable = 512;
constexpr CQuality MinQualityInTableWithoutRules = 768;
constexpr CQuality MinQualityInBox = 768;

// The length of a rule between two titles, in line heights.
constexpr int ShortPairRule = 3;
constexpr int LongPairRule = 10;
constexpr CQuality MinPairQuality = 284;

constexpr CQuality TouchingRuleFactor = 853;
constexpr int MaxTouchingRules = 2;
constexpr int MaxTouchingGap = 1; // pixels
constexpr int FreeZoneShare = 20; // this part of the zone around a title may be covered by text

// The text quality of a line that costs nothing, and of one that costs half.
const Kst::rational BadMarginLine(99, 566);
const Kst::rational FairMarginLine = Kst::rational::FromDouble(0.8713249502578659);

// Cuts the rectangle to the largest possible page.
CSRect limitToPages(Kst::CRect rect) {
    // Sums of coordinates and line heights can leave the range of short. Clipped first, they do
    // not wrap around in the narrower type.
    rect.IntersectRect({SHRT_MIN, SHRT_MIN, SHRT_MAX, SHRT_MAX});
    return CSRect(rect);
}

int getCommonRows(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Top, a.Bottom}, {b.Top, b.Bottom});
}
int getCommonColumns(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Left, a.Right}, {b.Left, b.Right});
}

Kst::rational toFraction(CQuality quality) {
    return Kst::rational(quality.ToInt(), CQuality::BestQuality.GetValue());
}

// Whether the rectangle lies on the edge between two shades, where letters come apart.
bool isNearGradientSeparator(const CTitlesSearchData& data, const CSRect& rect) {
    auto separators = data.ExtractedObjects->GetHorzGradientSeparators().FindInRect(rect);
    return std::ranges::any_of(separators, [&rect](const CGradientSeparator* separator) {
        // A separator in rows 100 to 106 is widened by its height of 6 to rows 94 to 112, and the
        // rectangle must lie wholly within that.
        const int height = separator->GetRect().Height();
        return InflatedRect(separator->GetRect(), height).IncludesRect(rect);
    });
}

bool isRuleThroughWord(const CTitlesSearchData& data, const CSRect& word, int margin) {
    // Only the middle third of the rows counts, so a rule that underlines the word is not found:
    // rows 100 to 130 shrink to 110 to 120. Sideways the search goes beyond the word, as a rule
    // may continue there.
    const CSRect middle = InflatedRect(word, 2 * margin, -(word.Height() / 3));
    auto rules = data.ExtractedObjects->GetHorzBlackSeparators().FindInRect(middle);
    return std::ranges::any_of(rules, [&word](const CBlackSeparator* rule) {
        // The rule must be at least as high as the word, which then shows nothing beyond the rule.
        // A thin stroke through real letters does not meet this.
        return rule->GetTop() <= word.Top && word.Bottom <= rule->GetBottom();
    });
}

bool isNoiseWord(const CTitlesSearchData& data, const CWordFragment& word, const CTitle& title, int margin) {
    const CSRect& rect = word.GetRect();
    if (!data.AreaRect.IncludesRect(rect) || !IsObjectInsideRegion(word, *data.Area))
        return false;
    // The bounding rectangle of a free shape may reach the title while its own region stays clear
    // of it.
    if (word.HasFreeShape() && !word.GetOwnRegion()->IntersectsRect(InflatedRect(title.GetRect(), margin)))
        return false;
    // What lies wholly within the title is its own text and is no noise, however badly it is read.
    if (title.GetRect().IncludesRect(rect))
        return false;
    // Fragments at the edge of a shade are ignored, but not if the title lies on such an edge
    // itself.
    if (isNearGradientSeparator(data, rect) && !isNearGradientSeparator(data, title.GetRect()))
        return false;
    return !isRuleThroughWord(data, rect, margin);
}

bool hasRules(const CTitlesSearchData& data, const CSRect& rect) {
    Kst::CFastArray<CSeparatorVariant, 16> rules;
    for (const bool isVertical : {true, false})
        CollectSeparatorVariants(*data.ExtractedObjects, rect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, rules);
    return !rules.IsEmpty();
}

CQuality calculateTableQuality(const CTitlesSearchData& data, const CSRect& title) {
    Kst::CArray<CSRect> tables;
    // The order must stay that of TableHypotheses, because the index of the covering table is used
    // for both lists.
    for (const CTableSplitLine& table : data.TableHypotheses)
        tables.Add(table.Rect);
    const CCoveredShare covered = CalculateCoveredShare(title, tables);
    const CQuality freeShare = CQuality::BestQuality.GetValue() - covered.Share.GetValue();
    if (covered.Index == -1)
        return freeShare;
    const CSRect& table = tables[covered.Index];
    const bool mayLackRules = data.TableHypotheses[covered.Index].Kind == THK_Grid;
    // The outer tenth on each side is left out so that a frame does not count as a rule: in a
    // table of 1000 by 500 the search begins 100 and 50 pixels inside.
    const bool lacksRules =
        mayLackRules && !hasRules(data, InflatedRect(table, -(table.Width() / 10), -(table.Height() / 10)));
    // A title that a table covers completely has no free share and gets the minimum instead, 768
    // for a grid without inner rules and 512 otherwise.
    return std::max(freeShare, lacksRules ? MinQualityInTableWithoutRules : MinQualityInTable);
}

CQuality calculateTableAndBoxQuality(const CTitlesSearchData& data, const CTitle& title) {
    // An inverted title is spared here, but rules between it and another inverted title still
    // count.
    if (title.IsInverted())
        return CQuality::BestQuality;
    const CCoveredShare inBox = CalculateCoveredShare(title.GetRect(), data.SeparatorsBoxes);
    CQuality boxQuality = CQuality::BestQuality.GetValue() - inBox.Share.GetValue();
    if (inBox.Index != -1)
        boxQuality = std::max(boxQuality, MinQualityInBox);
    return std::min(calculateTableQuality(data, title.GetRect()), boxQuality);
}

CQuality calculatePairQuality(const CTitlesSearchData& data, const CTitle& a, const CTitle& b) {
    // Only titles that share rows stand side by side with a gap between them that a rule could
    // divide.
    if (!OverlapVertically(a.GetRect(), b.GetRect()) || a.IsInverted() != b.IsInverted())
        return CQuality::BestQuality;
    const CSRect gap = GetRectBetween(a.GetRect(), b.GetRect());
    const int lineHeight = std::max(a.GetAverageLineHeight(), b.GetAverageLineHeight());
    Kst::CFastArray<CSeparatorVariant, 8> rules;
    CollectSeparatorVariantsOfSecondSet(*data.ExtractedObjects, gap, {SK_Black, SK_Dotted, SK_Gradient}, rules);
    CQuality quality = CQuality::BestQuality;
    for (const CSeparatorVariant& rule : rules) {
        const CQuality length =
            RisingQuality(rule.GetHeight(), {ShortPairRule * lineHeight, LongPairRule * lineHeight});
        const CQuality cover = RisingQuality(getCommonRows(rule.GetRect(), gap), {0, gap.Height()});
        quality = std::min<CQuality>(quality, CQuality::BestQuality.GetValue() - (length * cover).GetValue());
    }
    return std::max(quality, MinPairQuality);
}

// The title's kernel with a line height around it. Where a rule parts it from the rest half of that is enough.
struct CSeparationZone {
    CSRect Rect;
    int TouchingRulesCount = 0; // sides on which a rule touches the title
};

CSeparationZone calculateSeparationZone(const CTitlesSearchData& data, int lineHeight, const CTitle& title) {
    const CSRect kernel = title.GetKernelRect();
    CSeparationZone zone;
    // How far the zone reaches on the side where the rectangle lies.
    const auto getReach = [&](const CBlackSeparators& separators, const Kst::CRect& rect) {
        auto rules = separators.FindInRect(limitToPages(rect));
        // A side counts once however many rules touch it. Touching is measured from the title's
        // whole rectangle, while the zone is built around its kernel.
        zone.TouchingRulesCount += std::ranges::any_of(rules, [&title](const CBlackSeparator* rule) {
            return CalculateHorzGap(rule->GetRect(), title.GetRect()) <= MaxTouchingGap &&
                CalculateVertGap(rule->GetRect(), title.GetRect()) <= MaxTouchingGap;
        });
        // With a line height of 20 the zone reaches 20 pixels on an open side and 10 where a rule
        // stands.
        return rules.IsEmpty() ? lineHeight : lineHeight / 2;
    };
    const CBlackSeparators& vertRules = data.ExtractedObjects->GetVertBlackSeparators();
    const CBlackSeparators& horzRules = data.ExtractedObjects->GetHorzBlackSeparators();
    const int left = getReach(vertRules, {kernel.Left - lineHeight, kernel.Top - 1, kernel.Left, kernel.Bottom + 1});
    const int right = getReach(vertRules, {kernel.Right, kernel.Top - 1, kernel.Right + lineHeight, kernel.Bottom + 1});
    const int bottom =
        getReach(horzRules, {kernel.Left - 1, kernel.Bottom, kernel.Right + 1, kernel.Bottom + lineHeight});
    const int top = getReach(horzRules, {kernel.Left - 1, kernel.Top - lineHeight, kernel.Right + 1, kernel.Top});
    zone.Rect = limitToPages({kernel.Left - left, kernel.Top - top, kernel.Right + right, kernel.Bottom + bottom});
    return zone;
}

}

void PenalizeNoiseWords(const CTitlesSearchData& data, CHorzRunningTitleHypothesis& title) {
    // Without a margin, only words that meet the title's own rectangle are looked at.
    const int margin = title.IsZoneBound() ? 0 : title.GetAverageLineHeight();
    auto words = data.ExtractedObjects->GetWordFragments().FindInRect(InflatedRect(title.GetRect(), margin));
    for (const CWordFragment* word : words) {
        if (!isNoiseWord(data, *word, title, margin))
            continue;
        // The two factors multiply, and so do those of several words. The worst reading leaves
        // three quarters, and a word over a quarter of the title leaves seven eighths of that.
        title.MultiplyQuality(RisingQuality(toFraction(word->GetQuality()), NoiseWordQualityRange));
        const long long coveredArea = word->HasFreeShape() ? word->GetOwnRegion()->GetPixelCountInRect(title.GetRect())
                                                           : IntersectRects(word->GetRect(), title.GetRect()).Area();
        title.MultiplyQuality(FallingQuality(Kst::rational(coveredArea, title.GetRect().Area()), NoiseWordCoverRange));
    }
}

void PenalizeTablesAndBoxes(const CTitlesSearchData& data, const CHorzRunningTitleHypotheses& titles) {
    // The factors are gathered before any title is changed, so that only the worst finding counts
    // for each title. A title between two rules is not charged for both.
    Kst::CFastArray<CQuality, 8> factors;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
        factors.Add(calculateTableAndBoxQuality(data, *title));
    for (int i = 0; i < titles.Size(); i++) {
        for (int j = i + 1; j < titles.Size(); j++) {
            const CQuality pairQuality = calculatePairQuality(data, *titles[i], *titles[j]);
            factors[i] = std::min(factors[i], pairQuality);
            factors[j] = std::min(factors[j], pairQuality);
        }
    }
    for (int i = 0; i < titles.Size(); i++)
        titles[i]->MultiplyQuality(factors[i]);
}

void PenalizeNeighbourLines(const CTitlesSearchData& data, int lineHeight, CHorzRunningTitleHypothesis& title) {
    const CSeparationZone zone = calculateSeparationZone(data, lineHeight, title);
    // All four sides may be touched, but no more than two of them cost.
    for (int i = 0; i < std::min(zone.TouchingRulesCount, MaxTouchingRules); i++)
        title.MultiplyQuality(TouchingRuleFactor);

    const CSRect titleKernel = title.GetKernelRect();
    // Text may cover a twentieth of the zone before nothing is left. In a zone of 400 by 100 that
    // is 2000 pixels, so 1000 pixels of best quality halve the title.
    const int maxArea = static_cast<int>(zone.Rect.Area() / FreeZoneShare);
    const auto isTooClose = [&](const CSRect& kernel, bool isUsed) {
        // A line no wider than the zone, right above or below the title, rules it out even if
        // another title uses that line.
        if (zone.Rect.Left <= kernel.Left && kernel.Right <= zone.Rect.Right)
            return true;
        // Sharing columns is too close for any line. Sharing rows is allowed to used lines, since
        // several titles may stand side by side in one header.
        if (OverlapHorizontally(kernel, titleKernel) || (OverlapVertically(kernel, titleKernel) && !isUsed))
            return true;
        // An unused line nearer to the edge of the page shows that the title is not the outermost
        // text.
        const bool isOutside = title.IsTop() ? kernel.Top < titleKernel.Top : kernel.Bottom > titleKernel.Bottom;
        return isOutside && !isUsed;
    };
    auto lines = data.Lines->FindInRect(zone.Rect);
    for (const CLineFragment* line : lines) {
        if (title.HasLine(line) || line->IsInverted() != title.IsInverted())
            continue;
        const CSRect kernel = line->CalculateRoughKernelRect();
        // On a digital page, text of a clearly different size does not speak against the title.
        if (data.IsDigitalPage && AreHeightsTooDifferent(title.GetAverageLineHeight(), kernel.Height()))
            continue;
        // What passes this test still costs by the area that it covers in the zone.
        if (isTooClose(kernel, data.UsedLines.Has(line))) {
            title.SetQuality(CQuality::WorstQuality);
            return;
        }
        const std::int64_t area =
            static_cast<std::int64_t>(getCommonRows(kernel, zone.Rect)) * getCommonColumns(kernel, zone.Rect);
        title.MultiplyQuality(FallingQuality(static_cast<int>(line->GetTextQuality().Scale(area)), {0, maxArea}));
    }
}

void PenalizeMarginLines(const CTitlesSearchData& data, CHorzRunningTitleHypothesis& title) {
    const CSRect& areaRect = data.AreaRect;
    // The margin spans the whole width of the area and includes the title's own rows, so text
    // beside the title counts as well.
    const CSRect margin = title.IsTop() ? CSRect(areaRect.Left, areaRect.Top, areaRect.Right, title.GetBottom())
                                        : CSRect(areaRect.Left, title.GetTop(), areaRect.Right, areaRect.Bottom);
    const auto getObjectsInMargin = [&margin](const auto& container) {
        Kst::CArray<const std::remove_pointer_t<std::decay_t<decltype(container[0])>>*> objects;
        container.GetObjectsIntersectingRect(margin, objects);
        return objects;
    };
    for (const CLineFragment* line : getObjectsInMargin(*data.Lines)) {
        if (!data.UsedLines.Has(line)) {
            // The range is mirrored around the fair quality so that its middle, where half is
            // lost, falls there. It runs from about 0.17 to 1.57, so even a perfectly read line
            // leaves about 0.41.
            title.MultiplyQuality(FallingQuality(
                toFraction(line->GetTextQuality()), {BadMarginLine, 2 * FairMarginLine - BadMarginLine}));
        }
    }

    const int lineHeight = title.GetAverageLineHeight();
    const auto penalizeRows = [&](int rows) {
        title.MultiplyQuality(FallingQuality(rows, {lineHeight / 2 - 1, lineHeight + 1}));
    };
    if (data.HasTextLayer) {
        for (const CWordFragment* word : getObjectsInMargin(data.ExtractedObjects->GetVertXWords()))
            penalizeRows(getCommonRows(word->GetRect(), margin));
    }
    if (!data.IsCjk)
        return;
    for (const CWordFragment* word : getObjectsInMargin(data.ExtractedObjects->GetVertWordFragments())) {
        const CSRect& rect = word->GetRect();
        // A vertical word inside a line of some title is part of that title's text and speaks
        // against none.
        bool isInLine = title.GetRect().IncludesRect(rect);
        for (const CLineFragment* line : data.UsedLines)
            isInLine |= line->GetRect().IncludesRect(rect);
        if (isInLine)
            continue;
        // Only what is surely read counts fully.
        const int rows = getCommonRows(rect, margin);
        // At best quality all rows count, and at half quality or below the result is zero or
        // negative, which costs nothing. For 30 rows at three quarters it is 45 - 30 = 15.
        penalizeRows(static_cast<int>(word->GetQuality().Scale(2 * rows)) - rows);
    }
}

}
