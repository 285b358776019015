#include "Objects/Charts/ChartAxes.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {
const Support::CLineMaker maker;
}

TEST(ChartAxisText, HoldsEachObjectOnce) {
    const Kst::CPtr<CWordFragment> word = maker.MakeWord({10, 10, 40, 20});
    const Kst::CPtr<CWordFragment> loose = maker.MakeWord({50, 10, 70, 20});
    const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
    CChartAxisText text;
    text.AddWord(word.Ptr());
    text.AddWord(loose.Ptr());
    text.AddLine(line.Ptr()); // takes its word along
    text.AddLine(line.Ptr());
    text.AddWord(word.Ptr());
    EXPECT_EQ(text.Lines.Size(), 1);
    ASSERT_EQ(text.Words.Size(), 1);
    EXPECT_EQ(text.Words[0], loose);
    EXPECT_EQ(text.Rect, CSRect(10, 10, 70, 20));

    CChartAxisText other;
    other.AddWord(loose.Ptr());
    EXPECT_FALSE(text == other);
    other.MergeText(text);
    EXPECT_TRUE(text == other);

    CChartAxisText target;
    other.MoveTo(target);
    EXPECT_TRUE(target == text);
    EXPECT_TRUE(other == CChartAxisText());
}

TEST(ChartAxes, CountTextsOfPresentAxesOnly) {
    CChartAxes axes;
    axes.Axes[0].Title.Rect = {0, 0, 10, 50};
    EXPECT_FALSE(axes.HasFirstPairAxisWithTitle());
    axes.Axes[0].Rect = {20, 0, 22, 90};
    axes.Axes[0].Labels.Rect = {12, 5, 18, 95};
    EXPECT_TRUE(axes.HasFirstPairAxisWithTitle());
    EXPECT_FALSE(axes.HasSecondPairAxisWithTitle());
    EXPECT_EQ(axes.GetBoundingRect(), CSRect(0, 0, 22, 95));
}
