#include "Objects/Charts/BarChart.h"

#include <gtest/gtest.h>
#include <Support/Exceptions.h>

using namespace Folian;

TEST(BarChart, GrowsOverItsAxes) {
    CBarChart chart({false, true, 50});
    CChartAxes axes;
    EXPECT_TRUE(Support::IsInternalError([&] { chart.SetAxes(axes); }));
    CChartAxis axis;
    axis.Rect = {48, 10, 50, 200};
    axis.Labels.Rect = {5, 10, 45, 190};
    axes.SetAxis(0, axis);
    chart.SetAxes(axes);
    EXPECT_EQ(chart.GetRect(), CSRect(5, 10, 50, 200));
    EXPECT_TRUE(chart.HasCategoryAxis());
    EXPECT_FALSE(chart.HasValueAxis());
    EXPECT_TRUE(Support::IsInternalError([&] { chart.SetAxes(axes); })); // each side once
}

TEST(BarChart, KeepsBarsInOrder) {
    CBarChart chart({false, true, 0});
    chart.AddBars({{0, 40, 90, 50}, {0, 10, 20, 20}});
    chart.AddBars({{0, 25, 60, 35}});
    ASSERT_EQ(chart.GetBars().Size(), 3);
    EXPECT_EQ(chart.GetBars()[1].Top, 25);
    EXPECT_EQ(chart.GetBarsRect(), CSRect(0, 10, 90, 50));
}

TEST(BarChart, TakesOneFrame) {
    CBarChart chart({true, false, 100});
    CBarChartFrame frame;
    frame.Type = BCF_Box;
    chart.SetFrame(frame);
    EXPECT_TRUE(chart.HasFrame());
    EXPECT_TRUE(Support::IsInternalError([&] { chart.SetFrame(frame); }));
}
