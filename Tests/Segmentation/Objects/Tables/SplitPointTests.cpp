/*
 * Checks a split point, a vertical or horizontal cut made up of parts with a rectangle and a kind.
 * The tests cover where the cut lies, how Offset and Merge change position and quality, which
 * stretches along the cut are covered by parts of given kinds, and how arrays of cuts are sorted
 * and compared. Most of the expected numbers come from weighting the parts by their length along
 * the cut.
 */
#include "Objects/Tables/SplitPoint.h"

#include <gtest/gtest.h>
#include <Rational.h>
#include <Support/Exceptions.h>

using namespace Folian;

namespace {

using CParts = Kst::CArray<CSplitPointPart>;
using CIntervals = Kst::CArray<CShortInterval>;

CIntervals getCoveredIntervals(const CSplitPoint& splitPoint, unsigned kinds) {
    // The interval put in beforehand must be gone afterwards, which shows that the call replaces
    // the contents of the array and does not append.
    CIntervals intervals = {{7, 9}};
    splitPoint.GetCoveredIntervals(kinds, intervals);
    return intervals;
}

bool areEqual(const CIntervals& a, const CIntervals& b) {
    // With both ends given, std::equal also finds arrays of different lengths unequal.
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

}

TEST(SplitPoint, LiesAtItsDrawnPartsOrInTheMiddle) {
    // Drawn parts decide the position, weighted by length: (100 * 10 + 120 * 30) / 40 = 115. White
    // parts do not count beside a drawn one, so 18 to 20 gives 19 and not 15. Without a drawn part
    // the middle of the whole rectangle is taken: the thin objects span 4 to 30, which gives 17,
    // where weighting would give 15. The common band is what the parts share across the cut, and
    // it is empty when they lie apart.
    const struct {
        bool IsVertical;
        CParts Parts;
        CSRect Rect;
        CSRect CommonBand;
        int Position;
    } cases[] = {
        {true, {}, {}, {}, 0},
        {true, {{{10, 0, 20, 100}, SPK_WhiteGap}}, {10, 0, 20, 100}, {10, 0, 20, 100}, 15},
        {true, {{{10, 0, 20, 100}, SPK_WhiteGap}, {{18, 30, 20, 40}, SPK_BlackSeparator}}, {10, 0, 20, 100},
            {18, 0, 20, 100}, 19},
        // Lengths 10 and 30 around 100 and 120.
        {true, {{{99, 0, 101, 10}, SPK_BlackSeparator}, {{119, 10, 121, 40}, SPK_DottedSeparator}}, {99, 0, 121, 40},
            {}, 115},
        {false, {{{50, 10, 90, 14}, SPK_ObjectsLine}, {{0, 12, 40, 17}, SPK_WhiteRect}}, {0, 10, 90, 17},
            {0, 12, 90, 14}, 12},
        // A thin object is no drawn border, and the quotient is truncated before it is halved.
        {false, {{{0, 20, 8, 30}, SPK_ThinObject}, {{8, 4, 16, 7}, SPK_ThinObject}}, {0, 4, 16, 30}, {}, 17},
    };
    for (const auto& c : cases) {
        const CSplitPoint splitPoint(c.IsVertical, c.Parts);
        EXPECT_TRUE(splitPoint.GetRect() == c.Rect) << c.Position;
        EXPECT_TRUE(splitPoint.GetCommonBand() == c.CommonBand) << c.Position;
        EXPECT_EQ(splitPoint.GetPosition(), c.Position);
    }
}

TEST(SplitPoint, ForgetsAForcedPositionWhenItsPartsChange) {
    const CSplitPoint other(true, {10, 50, 12, 60}, SPK_BlackSeparator);
    CSplitPoint splitPoint(true, {10, 0, 12, 30}, SPK_BlackSeparator);
    splitPoint.SetPosition(40);
    EXPECT_EQ(splitPoint.GetPosition(), 40);
    splitPoint.Offset(5, 2);
    // The moved cut lies from 15 to 17, so the position is calculated again and the forced 40 is
    // gone.
    EXPECT_EQ(splitPoint.GetPosition(), 16);
    splitPoint.SetPosition(40);
    splitPoint.Merge(other);
    // Each length is multiplied by the sum of both edges, 15 + 17 and 10 + 12, and the halving
    // comes last: 1180 / 40 is 29, and half of it 14.
    EXPECT_EQ(splitPoint.GetPosition(), (30 * 32 + 10 * 22) / 40 / 2);
}

TEST(SplitPoint, MergesQualitiesByLengthsBeforeTheMerge) {
    CSplitPoint splitPoint(false, {0, 0, 30, 2}, SPK_BlackSeparator);
    splitPoint.SetQuality(1000);
    CSplitPoint other(false, {20, 0, 30, 2}, SPK_BlackSeparator);
    other.SetQuality(200);
    splitPoint.Merge(other);
    // (30 * 1000 + 10 * 200) / 40 = 800. The second cut lies wholly over the first but still
    // counts with its full length.
    EXPECT_EQ(splitPoint.GetQuality().GetValue(), 800);
    // For a vertical cut the heights 30 and 10 are the lengths. The widths 9 and 99 would give
    // 266.
    EXPECT_EQ(CSplitPoint::CombinePartQualities(true, {1000, 200}, {{0, 0, 9, 30}, {0, 0, 99, 10}}).GetValue(), 800);
    const CSplitPoint vertical(true, {0, 0, 2, 9}, SPK_BlackSeparator);
    EXPECT_TRUE(Support::IsInternalError([&] { splitPoint.Merge(vertical); }));
}

TEST(SplitPoint, TellsWhatItsPartsCover) {
    const CSplitPoint splitPoint(false,
        {{{40, 0, 60, 1}, SPK_BlackSeparator}, {{0, 0, 10, 1}, SPK_BlackSeparator},
            {{10, 0, 15, 1}, SPK_GradientSeparator}, {{70, 0, 99, 1}, SPK_WhiteGap}});
    // The parts are given out of order; the result is sorted, and 0 to 10 and 10 to 15 are joined
    // because they touch.
    EXPECT_TRUE(areEqual(getCoveredIntervals(splitPoint, ExplicitKinds), {{0, 15}, {40, 60}}));
    EXPECT_TRUE(areEqual(getCoveredIntervals(splitPoint, ExplicitKindsWithoutGradient), {{0, 10}, {40, 60}}));
    EXPECT_TRUE(areEqual(getCoveredIntervals(splitPoint, SPK_DottedSeparator), {}));
    EXPECT_TRUE(splitPoint.GetPartsRect(ExplicitKinds) == CSRect(0, 0, 60, 1));
    EXPECT_FALSE(splitPoint.HasPartsOutside(0, 60, ExplicitKinds));
    EXPECT_TRUE(splitPoint.HasPartsOutside(1, 60, ExplicitKinds));
    EXPECT_TRUE(splitPoint.HasPartsOutside(0, 60, SPK_WhiteGap));

    // The drawn parts cover 0 to 15 and 40 to 60. Of 71 units half is 35.5, rounded up to 36, and
    // 35 are covered. The interval 20 to 41 overlaps by one unit, which is enough for a share of
    // 0. Empty and reversed intervals are not covered, even inside a part.
    const struct {
        int From;
        int To;
        Kst::rational Share;
        bool IsCovered;
    } cases[] = {
        {0, 70, {1, 2}, true}, // 35 of 70
        {0, 71, {1, 2}, false}, // halves are rounded upward
        {0, 15, 1, true},
        {20, 30, 0, false}, // no share is needed, but an overlap is
        {20, 41, 0, true},
        {50, 50, 1, false},
        {60, 40, {1, 2}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(splitPoint.CoversInterval(c.From, c.To, c.Share, ExplicitKinds), c.IsCovered)
            << c.From << ", " << c.To;
}

TEST(SplitPoint, ComparesAndSortsArrays) {
    const auto make = [](int x, int quality) {
        const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(true, {x, 0, x + 2, 9}, SPK_BlackSeparator);
        splitPoint->SetQuality(quality);
        return splitPoint;
    };
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints = {make(9, 5), make(3, 5), make(9, 5)};
    EXPECT_FALSE(IsSortedByPosition(splitPoints));
    SortSplitPointsByPosition(splitPoints);
    EXPECT_TRUE(IsSortedByPosition(splitPoints));
    // The arrays hold different objects, so equality goes by the contents of the cuts, including
    // the quality, and not by pointers.
    EXPECT_TRUE(AreSplitPointArraysEqual(splitPoints, {make(3, 5), make(9, 5), make(9, 5)}));
    EXPECT_FALSE(AreSplitPointArraysEqual(splitPoints, {make(3, 5), make(9, 5), make(9, 6)}));
    EXPECT_FALSE(AreSplitPointArraysEqual(splitPoints, {make(3, 5), make(9, 5)}));
}
