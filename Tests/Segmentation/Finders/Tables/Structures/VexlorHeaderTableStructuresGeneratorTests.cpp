#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

constexpr unsigned TopOrLeft = 1u << TSM_TableWithVexlorHeader;
constexpr unsigned TopAndLeft = 1u << TSM_TableWithVexlorTopAndLeftHeader;

Kst::CPtr<CTableStructure> analyse(const Support::CPageMaker& maker, const CSRect& rect, unsigned models) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CLineFragments> lines =
        CLinesBuilderForTableAnalysis(CreateRegion(rect).Ptr(), page.Ptr()).BuildLines();
    return CTableAnalyzer(rect, page.Ptr(), nullptr, 0, lines.Ptr(), {}).Analyze(models);
}

// "Boats" stands over a rule, and "by size" over two columns with white below it, where their common rule begins.
void drawTopHeader(Support::CPageMaker& maker) {
    maker.AddHorzRule(400, 170, 800);
    maker.AddVertRule(600, 250, 680);
    maker.AddLine(540, 145, u"Boats");
    maker.AddLine(520, 215, u"by size");
    maker.AddLine(430, 295, u"small");
    maker.AddLine(630, 295, u"large");
    maker.AddLine(840, 220, u"Total");
}

}

TEST(VexlorHeaderTableStructuresGenerator, DividesATopHeaderByWhite) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 400, 800, 997}, {100, 320, 380, 440, 500, 560, 620, 680});
    drawTopHeader(maker);
    maker.AddLine(120, 220, u"Harbour");
    for (int row = 0; row < 6; row++) {
        for (const int x : {120, 430, 630, 840})
            maker.AddLine(x, 365 + 60 * row, x == 120 ? u"village" : u"317");
    }
    const Kst::CPtr<CTableStructure> table = analyse(maker, {100, 100, 1000, 684}, TopOrLeft);
    ASSERT_TRUE(table != nullptr);
    EXPECT_EQ(table->GetModel(), TSM_TableWithVexlorHeader);
    EXPECT_EQ(table->GetTopHeaderRowsCount(), 3);
    EXPECT_EQ(table->GetLeftHeaderColumnsCount(), 0);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 6 + 6 * 4);
    EXPECT_EQ(Support::GetCellAt(*table, 150, 200).GetRect(), CSRect(100, 100, 401, 321)); // over all rows
    EXPECT_EQ(Support::GetCellAt(*table, 700, 200).GetRect(), CSRect(401, 171, 801, 236)); // cut by white
    EXPECT_EQ(Support::GetCellAt(*table, 700, 280).GetRect(), CSRect(601, 236, 801, 321));

    EXPECT_EQ(analyse(maker, {100, 100, 1000, 684}, TopAndLeft), nullptr);
}

// "Boats" and "Ships" stand beside two rows each, with white before the rules between these.
TEST(VexlorHeaderTableStructuresGenerator, DividesALeftHeaderByWhite) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 500, 700, 900, 1097}, {100, 260, 420, 580});
    for (int row = 0; row < 6; row++) {
        const int top = 100 + 80 * row;
        if (row % 2 == 1)
            maker.AddHorzRule(320, top, 1100);
        else
            maker.AddLine(120, top + 90, row == 2 ? u"Ships" : u"Boats");
        maker.AddLine(330, top + 50, row % 2 == 0 ? u"small" : u"large");
        for (const int x : {530, 730, 930})
            maker.AddLine(x, top + 50, u"317");
    }
    const Kst::CPtr<CTableStructure> table = analyse(maker, {100, 100, 1100, 584}, TopOrLeft);
    ASSERT_TRUE(table != nullptr);
    EXPECT_EQ(table->GetModel(), TSM_TableWithVexlorTopAndLeftHeader);
    EXPECT_EQ(table->GetLeftHeaderColumnsCount(), 2);
    EXPECT_EQ(table->GetTopHeaderRowsCount(), 0);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 3 + 6 * 4);
    EXPECT_EQ(Support::GetCellAt(*table, 150, 300).GetRect(), CSRect(100, 261, 312, 421));
    EXPECT_EQ(Support::GetCellAt(*table, 400, 300).GetRect(), CSRect(312, 261, 501, 341));
}

TEST(VexlorHeaderTableStructuresGenerator, DividesBothHeaders) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 400, 800, 997}, {100, 320, 480, 640, 800});
    drawTopHeader(maker);
    maker.AddVertRule(600, 680, 800);
    maker.AddLine(150, 220, u"Harbour");
    for (int row = 0; row < 6; row++) {
        const int top = 320 + 80 * row;
        if (row % 2 == 1)
            maker.AddHorzRule(240, top, 1000);
        else
            maker.AddLine(110, top + 90, row == 2 ? u"Ships" : u"Boats");
        maker.AddLine(250, top + 50, row % 2 == 0 ? u"small" : u"large");
        for (const int x : {430, 630, 840})
            maker.AddLine(x, top + 50, u"317");
    }
    const Kst::CPtr<CTableStructure> table = analyse(maker, {100, 100, 1000, 804}, TopAndLeft);
    ASSERT_TRUE(table != nullptr);
    EXPECT_EQ(table->GetLeftHeaderColumnsCount(), 2);
    EXPECT_EQ(table->GetTopHeaderRowsCount(), 3);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 6 + 3 + 6 * 4);
    EXPECT_EQ(Support::GetCellAt(*table, 300, 200).GetRect(), CSRect(100, 100, 401, 321)); // the corner
    EXPECT_EQ(Support::GetCellAt(*table, 150, 500).GetRect(), CSRect(100, 481, 211, 641));
}
