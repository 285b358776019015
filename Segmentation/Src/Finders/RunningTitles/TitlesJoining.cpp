/*
 * Merges titles that stand side by side in one row, working in place on the list it is given.
 * Light titles first take over the dark zone around them, then the list is sorted by left edge and
 * walked from its right end. Neighbours that share enough rows, lie close and have no black rule
 * between them become one title. The left one of a pair survives and pays for white separators in
 * the gap.
 */
#include "Finders/RunningTitles/TitlesJoining.h"
#include <algorithm>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Applied to the lower of the two average line heights: with heights 20 and 30 the titles need 11
// common rows, as 20 * 103 / 192 is about 10.7.
const Kst::rational MinCommonRows(103, 192); // line heights
constexpr int MaxGap = 3; // line heights
constexpr int MaxZoneMarginPoints = 4;

// A zone can stand for the title only if it holds the whole title and no line that sticks out of
// it.
bool fitsInvertedZone(const CTitlesSearchData& data, const CHorzRunningTitleHypothesis& title, const CSRect& zone) {
    if (!zone.IncludesRect(title.GetRect()))
        return false;
    auto lines = data.Lines->FindInRect(zone);
    if (!std::ranges::all_of(
            lines, [&title](const CLineFragment* line) { return title.GetRect().IncludesRect(line->GetRect()); }))
        return false;
    // Towards the body the zone ends with the title.
    const int margin = ConvertPointsToPixels(MaxZoneMarginPoints, data.ExtractedObjects->GetResolution()) + 1;
    // Only the edge that faces the body is limited; towards the edge of the page the zone may
    // reach further.
    return title.IsTop() ? zone.Bottom < title.GetBottom() + margin : zone.Top > title.GetTop() - margin;
}

void expandToInvertedZone(const CTitlesSearchData& data, CHorzRunningTitleHypothesis& title) {
    Kst::CFastArray<const CInvertedZone*, 4> zones;
    data.ExtractedObjects->GetInvertedZones().GetObjectsAtPoint(
        (title.GetLeft() + title.GetRight()) / 2, (title.GetTop() + title.GetBottom()) / 2, zones);
    // With two zones at its centre it is unclear which one the title is printed in, so it stays as
    // it is.
    if (zones.Size() == 1 && fitsInvertedZone(data, title, zones.First()->GetRect()))
        title.ExpandToInvertedZone(*zones.First());
}

// Whether the gap is narrow enough for one title. A wide one must have much surely read text on both sides.
bool isGapNarrow(const CHorzRunningTitleHypothesis& left, const CHorzRunningTitleHypothesis& right) {
    long long heights = 0;
    long long lengths = 0;
    for (const CHorzRunningTitleHypothesis* title : {&left, &right}) {
        int width = 0;
        CQuality quality;
        title->CalculateTextQuality(width, quality);
        // Weights the line heights by the width of well read text. Heights 20 and 40 with lengths
        // 300 and 100 give 10000 / 400 = 25, so the gap may be 75. The added 1 keeps the divisor
        // above zero when nothing was read.
        const long long length = quality.Scale(width) + 1;
        heights += title->GetAverageLineHeight() * length;
        lengths += length;
    }
    return CalculateHorzGap(left.GetRect(), right.GetRect()) <= MaxGap * (heights / lengths);
}

bool canJoin(
    const CTitlesSearchData& data, const CHorzRunningTitleHypothesis& left, const CHorzRunningTitleHypothesis& right) {
    if (left.IsInverted() != right.IsInverted())
        return false;
    const int leftHeight = left.GetAverageLineHeight();
    const int rightHeight = right.GetAverageLineHeight();
    const int commonRows =
        std::max(std::min(left.GetBottom(), right.GetBottom()) - std::max(left.GetTop(), right.GetTop()), 0);
    if (commonRows < MinCommonRows * std::min(leftHeight, rightHeight) || !isGapNarrow(left, right))
        return false;
    if (OverlapVertically(left.GetRect(), right.GetRect())) {
        auto rules =
            data.ExtractedObjects->GetVertBlackSeparators().FindInRect(GetRectBetween(left.GetRect(), right.GetRect()));
        if (!rules.IsEmpty())
            return false;
    }
    return !data.IsDigitalPage || !AreHeightsTooDifferent(leftHeight, rightHeight);
}

void penalizeWhiteSeparatorsBetween(
    const CTitlesSearchData& data, CHorzRunningTitleHypothesis& left, const CHorzRunningTitleHypothesis& right) {
    if (!OverlapVertically(left.GetRect(), right.GetRect()) || left.IsInverted())
        return;
    auto separators = data.WhiteSeparators.FindInRect(GetRectBetween(left.GetRect(), right.GetRect()));
    const Kst::rational half(1, 2);
    // The range narrows with the lines of the left title: 1/2 to 3/2 for one line, 1/2 to 3/4 for
    // four.
    const Kst::rational worst = half + Kst::rational(1, left.GetLines().Size());
    for (const CWhiteSeparator* separator : separators) {
        const Kst::rational value(separator->GetQuality().ToInt(), CQuality::BestQuality.GetValue());
        left.MultiplyQuality(FallingQuality(value, {half, worst}));
    }
}

}

void JoinNeighbouringTitles(const CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles) {
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        if (title->IsInverted())
            expandToInvertedZone(data, *title);
    }
    titles.QuickSort([](const auto& a, const auto& b) { return a->GetLeft() < b->GetLeft(); });
    // Going from right to left, a merged title is the right partner in the next step, so three in
    // a row can become one. Deleting at i leaves the lower indices valid.
    for (int i = titles.Size() - 1; i > 0; i--) {
        CHorzRunningTitleHypothesis& left = *titles[i - 1];
        if (!canJoin(data, left, *titles[i]))
            continue;
        // Must come before the merge, while the gap between the two rectangles can still be
        // measured.
        penalizeWhiteSeparatorsBetween(data, left, *titles[i]);
        left.Merge(*titles[i]);
        titles.DeleteAt(i);
    }
}

}
