#include "Analysis/AnalysisContext.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

class TextColumnAnalyzer : public testing::Test {
protected:
    Support::CPageMaker maker{1000, 1400};
    Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1000, 1400));
    Kst::CArray<CTextColumnIncut> incuts;
    bool isOnlyBestKept = false;
    bool areTablesAllowed = false;
    CQuality minQuality = CQuality::WorstQuality;

    std::vector<CTextColumnAnalyzer::CGeneratedColumn> analyse() {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<CRxycPage> rxycPage =
            new CRxycPage(area.Ptr(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
        CTextColumnAnalyzer analyzer(area.Ptr(), rxycPage.Ptr(), page.Ptr(), nullptr, false, false, false);
        analyzer.SetIncuts(incuts);
        analyzer.SetMinQuality(minQuality);
        analyzer.SetKeepOnlyBestColumn(isOnlyBestKept);
        analyzer.SetTablesAllowed(areTablesAllowed);
        analyzer.Analyze();
        EXPECT_TRUE(Support::IsInternalError([&] { analyzer.Analyze(); }));
        std::vector<CTextColumnAnalyzer::CGeneratedColumn> columns;
        CTextColumnAnalyzer::CGeneratedColumn column;
        while (analyzer.GenerateColumns(10000, column))
            columns.push_back(column);
        EXPECT_EQ(analyzer.GetBestRemainingQuality(), CQuality::WorstQuality);
        return columns;
    }

    static std::vector<Kst::CRect> getRects(const CTextColumnDocumentModelObject& column) {
        std::vector<Kst::CRect> rects;
        for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects())
            rects.push_back(object->GetRect());
        return rects;
    }
};

}

TEST_F(TextColumnAnalyzer, FindsTheBlocksThatAReaderSees) {
    maker.TextSize = 36;
    const Kst::CRect heading = maker.AddLine(100, 120, u"Morning at the harbour");
    maker.TextSize = 20;
    const Kst::CRect first = maker.AddColumn(100, 200, 900, 5);
    const Kst::CRect second = maker.AddColumn(100, 520, 900, 6);
    const Kst::CRect code = maker.AddColumn(180, 900, 600, 4);
    const auto columns = analyse();
    ASSERT_FALSE(columns.empty());
    EXPECT_EQ(getRects(*columns.front().Column), (std::vector{heading, first, second, code}));
    EXPECT_GT(columns.front().Column->GetQuality(), 800);
    EXPECT_TRUE(columns.front().Column->GetRegion()->Equals(*area));
}

TEST_F(TextColumnAnalyzer, FindsTablesBetweenText) {
    maker.AddColumn(100, 100, 900, 5);
    maker.AddGrid({100, 400, 650, 900}, {400, 470, 540, 610, 680});
    for (int i = 0; i < 12; i++)
        maker.AddLine(120 + i % 3 * 270, 445 + i / 3 * 70, i % 2 == 0 ? u"harbour" : u"boats");
    maker.AddColumn(100, 750, 900, 5);
    EXPECT_TRUE(analyse().empty());
    areTablesAllowed = true;
    const auto columns = analyse();
    ASSERT_FALSE(columns.empty());
    std::vector<int> types;
    for (const Kst::CPtr<CDocumentModelObject>& object : columns.front().Column->GetObjects())
        types.push_back(object->GetType());
    EXPECT_EQ(types, (std::vector<int>{MOT_Paragraph, MOT_Table, MOT_Paragraph}));
}

TEST_F(TextColumnAnalyzer, FindsNothingWithoutAColumn) {
    EXPECT_TRUE(analyse().empty()) << "an empty page";
    maker.AddColumn(100, 100, 450, 8);
    maker.AddColumn(550, 100, 900, 8);
    area->SubtractRect({490, 0, 510, 1400});
    EXPECT_TRUE(analyse().empty()) << "parts side by side";
}

TEST_F(TextColumnAnalyzer, HandsOutOnlyGoodColumns) {
    maker.AddColumn(100, 100, 900, 5);
    maker.AddColumn(100, 500, 900, 5);
    isOnlyBestKept = true;
    const auto columns = analyse();
    ASSERT_EQ(columns.size(), 1);
    minQuality = columns.front().Column->GetQuality();
    EXPECT_EQ(analyse().size(), 1);
    minQuality = minQuality.GetValue() + 1;
    EXPECT_TRUE(analyse().empty());
}

TEST_F(TextColumnAnalyzer, LeavesIncutsOutOfTheColumn) {
    const Kst::CRect upper = maker.AddColumn(100, 100, 900, 4);
    const Kst::CRect beside = maker.AddColumn(450, 320, 900, 6);
    const Kst::CRect lower = maker.AddColumn(100, 640, 900, 4);
    const Kst::CRect inside = maker.AddColumn(100, 330, 350, 5);
    CTextColumnIncut incut;
    incut.SetRect({60, 310, 400, 620});
    incut.SetLeft(true);
    incuts.Add(incut);
    incut.SetRect({60, 1200, 400, 1300}); // below the text
    incuts.Add(incut);

    const auto columns = analyse();
    ASSERT_FALSE(columns.empty());
    const CTextColumnDocumentModelObject& column = *columns.front().Column;
    EXPECT_EQ(column.GetRect(), CSRect(100, upper.Top, 900, lower.Bottom));
    for (const Kst::CRect& rect : getRects(column))
        EXPECT_FALSE(rect.Intersects(inside));
    ASSERT_EQ(columns.front().Incuts.Size(), 1);
    // To the left edge, and on the other sides through the white around the text.
    Image::IRegion& region = *column.GetRegion();
    EXPECT_FALSE(region.IntersectsRect({0, inside.Top, (inside.Right + 400) / 2, inside.Bottom}));
    EXPECT_TRUE(region.ContainsRect({(inside.Right + 401) / 2, 0, 1000, 1400}));
    EXPECT_TRUE(region.ContainsRect(beside));
    EXPECT_EQ(column.GetLeftIncutIntervals().Size(), 2);
}
