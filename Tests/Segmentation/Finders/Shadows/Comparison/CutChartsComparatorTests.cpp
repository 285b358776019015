/*
 * Checks how much it counts against a hypothesis that it cuts a chart. CCutChart lets the second
 * document begin 10 pixels inside the chart and adds a rule of each direction, so that a plain
 * chart gets full marks. The tables then spoil one property at a time: in every row the last of
 * the eight values equals the lowest of the other seven. The last test builds its pair by hand,
 * because CCutChart would bring the rules with it.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Segmentation/Finders/Shadows/Comparison/TestChart.h"

using namespace Folian;

namespace {

// A chart that the second hypothesis cuts, with rules of both directions in it.
class CCutChart : public Support::CShadowPair {
public:
    explicit CCutChart(const CSRect& rect, TChartType type = CT_Flow, int quality = 1000)
        : CShadowPair({0, 0, 1000, 1400}, {rect.Left + 10, 0, 1000, 1400}), rect(rect) {
        ContextObjects.Charts.Add(new Support::CTestChart(rect, type, quality));
        AddSeparator({rect.Left + 2, rect.Top + 2, rect.Right - 2, rect.Top + 4});
        AddSeparator({rect.Left + 2, rect.Top + 2, rect.Left + 4, rect.Bottom - 2});
    }

    // Divides by the area that is cut off, in square inches at 72 pixels per inch, to make the
    // values independent of the chart's size. For a chart 400 pixels high that is 10 * 400 / 5184,
    // or about 0.77.
    std::array<int, 8> GetQualities() const {
        return GetQualitiesPerUnit(CompareByCharts, 10.0 * rect.Height() / (72 * 72));
    }

private:
    const CSRect rect;
};

using CQualities = std::array<int, 8>;

}

TEST(CutChartsComparator, LooksAtTheChartItself) {
    // The small graphics lose in the sixth value, while a bar chart of the same 100 x 250 pixels
    // does not. The second value falls with the share of the page: 826 at a half, 0 at 1120 of
    // 1400 rows.
    const struct {
        CSRect Rect;
        TChartType Type;
        int Quality;
        CQualities Qualities;
    } cases[] = {
        {{100, 200, 500, 600}, CT_Graphic, 921, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{100, 200, 500, 600}, CT_Flow, 614, {512, 1024, 1024, 1024, 1024, 1024, 1024, 512}},
        {{100, 200, 500, 600}, CT_Flow, -1024, {0, 1024, 1024, 1024, 1024, 1024, 1024, 0}},
        {{100, 200, 200, 450}, CT_Graphic, 921, {1024, 1024, 1024, 1024, 1024, 710, 1024, 710}},
        {{100, 200, 350, 300}, CT_Graphic, 921, {1024, 1024, 1024, 1024, 1024, 853, 1024, 853}},
        {{100, 200, 200, 450}, CT_Bar, 921, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{0, 0, 1000, 700}, CT_Flow, 921, {1024, 826, 1024, 1024, 1024, 1024, 1024, 826}}, // half of the page
        {{0, 0, 1000, 1120}, CT_Flow, 921, {1024, 0, 1024, 1024, 1024, 1024, 1024, 0}},
    };
    for (const auto& [rect, type, quality, qualities] : cases)
        EXPECT_EQ(CCutChart(rect, type, quality).GetQualities(), qualities) << rect.Right << " " << quality;
}

TEST(CutChartsComparator, LooksAtWhatLiesUnderTheChart) {
    const CSRect rect(100, 200, 500, 600);
    // Zones and lines matter when they cross the chart's right edge at 500 by more than 20 pixels
    // on both sides: 479 to 521 is 21 each way, while 480 or 520 leaves 20 on one side. The
    // picture has to cover the whole chart, and one missing column is enough to ignore it.
    const struct {
        CSRect Zone;
        CSRect Picture;
        CSRect Line;
        CQualities Qualities;
    } cases[] = {
        {{479, 300, 521, 400}, {}, {}, {1024, 1024, 0, 1024, 1024, 1024, 1024, 0}},
        {{480, 300, 521, 400}, {}, {}, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{479, 300, 520, 400}, {}, {}, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{}, rect, {}, {1024, 1024, 1024, 0, 1024, 1024, 1024, 0}},
        {{}, {101, 200, 500, 600}, {}, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{}, {}, {479, 300, 521, 320}, {1024, 1024, 1024, 1024, 1024, 1024, 224, 224}},
        {{}, {}, {480, 300, 521, 320}, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
        {{}, {}, {479, 300, 520, 320}, {1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}},
    };
    for (const auto& [zone, picture, line, qualities] : cases) {
        CCutChart chart(rect);
        if (!zone.IsEmpty())
            chart.AddInvertedZone(zone);
        if (!picture.IsEmpty())
            chart.AddWord(picture, 101);
        if (!line.IsEmpty())
            chart.AddLine(line, 800);
        EXPECT_EQ(chart.GetQualities(), qualities) << zone.Left << " " << picture.Left << " " << line.Left;
    }
}

TEST(CutChartsComparator, WantsSeparatorsOfBothDirections) {
    Support::CShadowPair pair({0, 0, 1000, 1400}, {110, 0, 1000, 1400});
    pair.ContextObjects.Charts.Add(new Support::CTestChart({100, 200, 500, 600}, CT_Flow, 921));
    EXPECT_EQ(pair.Compare(CompareByCharts)[4], 0);
    pair.AddSeparator({200, 210, 203, 590});
    EXPECT_EQ(pair.Compare(CompareByCharts)[4], 0);
    // A gradient separator serves as the horizontal rule. It begins at 110, just where the second
    // document does.
    pair.AddGradientSeparator({110, 300, 400, 303});
    EXPECT_GT(pair.Compare(CompareByCharts)[4], 0);
}
