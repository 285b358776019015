#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

const CSRect Page(0, 0, 1000, 1400);

}

TEST(DividedObjectsComparators, CountsTheSeparatorsThatLoseAnEnd) {
    const struct {
        CSRect Separator;
        std::array<double, 2> Counts;
    } cases[] = {
        {{100, 500, 300, 503}, {1, 0}}, {{700, 500, 801, 503}, {1, 0}}, {{300, 50, 303, 200}, {0, 1}},
        {{200, 500, 800, 503}, {0, 0}}, // inside
        {{100, 500, 200, 503}, {0, 0}}, // lost altogether
        {{100, 98, 400, 103}, {0, 0}}, // cut lengthwise
    };
    for (const auto& [separator, counts] : cases) {
        Support::CShadowPair pair(Page, {200, 100, 800, 1300});
        pair.AddSeparator(separator);
        EXPECT_EQ(pair.Compare(CompareByDividedBlackSeparators), counts) << separator.Left << " " << separator.Top;
    }
}

TEST(DividedObjectsComparators, MeasuresDividedInvertedZones) {
    Support::CShadowPair pair(Page, {200, 0, 1000, 1400});
    pair.AddInvertedZone({150, 200, 350, 400}, 512); // a quarter is cut off
    pair.AddInvertedZone({300, 600, 400, 700});
    const std::array<double, 5> values = pair.Compare(CompareByDividedInvertedZones);
    EXPECT_NEAR(values[0], 44.653, 0.001); // 5.787 square inches of 7.716 are kept
    EXPECT_NEAR(values[1], 14.884, 0.001);
    EXPECT_NEAR(values[2], 3.858, 0.001);
    EXPECT_NEAR(values[3], 21.433, 0.001); // it is 2.778 inches long
    EXPECT_EQ(values[4], 1);

    // Its part in the document belongs to no text.
    pair.Second.FinderResult->Region = CreateRegion(Kst::CRect(500, 0, 1000, 1400));
    EXPECT_EQ(pair.Compare(CompareByDividedInvertedZones), (std::array<double, 5>{}));
}

TEST(DividedObjectsComparators, MeasuresDividedLargeWords) {
    Support::CShadowPair pair(Page, {50, 0, 1000, 1400});
    pair.AddWord({30, 14, 90, 54}, 256);
    pair.AddWord({30, 114, 90, 153}, 256); // too low
    pair.AddWord({60, 214, 120, 254}, 256); // not divided
    const std::array<double, 6> values = pair.Compare(CompareByDividedNonTextWords);
    EXPECT_EQ(values, (std::array<double, 6>{1, 1, 0.06, 0.75, 0.5, 785.0 / 1024}));

    pair.Second.FinderResult->Region = CreateRegion(Kst::CRect(500, 0, 1000, 1400));
    EXPECT_EQ(pair.Compare(CompareByDividedNonTextWords)[0], 0);
    EXPECT_EQ(pair.Compare(CompareByDividedNonTextWords)[1], 1);

    // The border of the frame is that of the analysed area on a part of a double page.
    pair.Data.IsDoublePagePart = true;
    pair.Data.AnalyzedArea = CreateRegion(Kst::CRect(30, 0, 630, 1400));
    const std::array<double, 6> partValues = pair.Compare(CompareByDividedNonTextWords);
    EXPECT_EQ(partValues[2], 0.1);
    EXPECT_EQ(partValues[4], 1);
}
