#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/TableExtender.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

// Finds so many columns in each place.
class CSession : public IFoundLayoutTranslatorSession {
public:
    explicit CSession(int columnsWithTitle = 2, unsigned splitKind = SPK_WhiteGap, unsigned topKind = SPK_None,
        unsigned bottomKind = SPK_None)
        : columnsWithTitle(columnsWithTitle), splitKind(splitKind), topKind(topKind), bottomKind(bottomKind) {}

    bool ShouldFindHandwrittenTexts() const override { return false; }
    Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override {
        const CSRect rect(region->GetBoundingRect());
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
        CFoundTableBlock::CSplits splits;
        for (int i = 1; i < (rect.Top < 200 ? columnsWithTitle : 2); i++)
            splits.Add(new CSplitPoint(true, CSRect(280 * i, rect.Top, 280 * i + 1, rect.Bottom), splitKind));
        table->SetVertSplits(splits);
        table->SetTopBorder(new CSplitPoint(false, CSRect(rect.Left, rect.Top, rect.Right, rect.Top + 1), topKind));
        table->SetBottomBorder(
            new CSplitPoint(false, CSRect(rect.Left, rect.Bottom - 1, rect.Right, rect.Bottom), bottomKind));
        return table;
    }
    void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}

private:
    const int columnsWithTitle;
    const unsigned splitKind;
    const unsigned topKind;
    const unsigned bottomKind;
};

struct CPage {
    int TitleSize = 25;
    int TitleLeft = 100;
    int RuleRight = 900;
    int TableRight = 560;
    const char16_t* TextBelowRule = nullptr;
    const char16_t* TextBesideTitle = nullptr;
};

// The blocks of the page after its title was joined with the table, and whether it was.
struct CResult {
    int BlocksCount;
    bool IsJoined;
    bool operator==(const CResult&) const = default;
};

CResult join(const CPage& page, CSession session = CSession()) {
    Support::CPageMaker maker;
    maker.TextSize = page.TitleSize;
    const Kst::CRect title = maker.AddLine(page.TitleLeft, 180, u"Functions");
    if (page.TextBesideTitle != nullptr)
        maker.AddLine(600, 180, page.TextBesideTitle);
    maker.TextSize = 20;
    maker.AddHorzRule(100, 195, page.RuleRight);
    if (page.TextBelowRule != nullptr)
        maker.AddLine(100, 235, page.TextBelowRule);
    for (int row = 0; row < 4; row++) {
        maker.AddLine(100, 290 + 50 * row, u"void");
        maker.AddLine(300, 290 + 50 * row, u"what it does");
    }
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(title).Ptr()));
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(95, 250, page.TableRight, 455));
    table->IsAnalysisDeferred = true;
    layout->GetRoot()->AddBlock(table.Ptr());
    CTableExtender(maker.Build().Ptr(), &session).Extend(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    return {blocks.Size(), table->GetRect().IncludesRect(CSRect(title))};
}

constexpr CResult Joined = {1, true};
constexpr CResult Apart = {2, false};

}

TEST(TableExtender, TakesATitleAboveARule) {
    EXPECT_EQ(join({}), Joined);
    EXPECT_EQ(join({.TitleSize = 20}), Apart) << "a line of text";
    EXPECT_EQ(join({.TitleLeft = 200}), Apart);
    EXPECT_EQ(join({.RuleRight = 400}), Apart) << "shorter than the table";
    EXPECT_EQ(join({.TableRight = 1000}), Joined) << "its texts are shorter";
    EXPECT_EQ(join({.TextBelowRule = u"some text"}), Apart);
    EXPECT_EQ(join({.TextBesideTitle = u"more"}), Apart);
}

TEST(TableExtender, KeepsTheColumns) {
    EXPECT_EQ(join({}, CSession(1)), Apart);
    EXPECT_EQ(join({}, CSession(2, SPK_BlackSeparator)), Apart);
}

TEST(TableExtender, TakesRowsAboveThatLeaveTheOthersAsTheyAre) {
    // Finds rows 50 apart, or lines of one row.
    class CRowsSession : public IFoundLayoutTranslatorSession {
    public:
        explicit CRowsSession(bool areRowsJoined) : areRowsJoined(areRowsJoined) {}
        bool ShouldFindHandwrittenTexts() const override { return false; }
        Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override {
            const CSRect rect(region->GetBoundingRect());
            const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
            CFoundTableBlock::CSplits rows;
            for (int y = 205; y < rect.Bottom && !(areRowsJoined && rect.Top < 200); y += 50) {
                if (y > rect.Top + 10)
                    rows.Add(new CSplitPoint(false, CSRect(rect.Left, y, rect.Right, y + 1), SPK_WhiteGap));
            }
            table->SetHorzSplits(rows);
            table->SetVertSplits({new CSplitPoint(true, CSRect(280, rect.Top, 281, rect.Bottom), SPK_WhiteGap)});
            return table;
        }
        void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}

    private:
        const bool areRowsJoined;
    };
    const auto isJoined = [](bool areRowsJoined) {
        Support::CPageMaker maker;
        Kst::CRect firstRow;
        for (int row = 0; row < 4; row++) {
            const Kst::CRect name = maker.AddLine(100, 190 + 50 * row, u"void");
            const Kst::CRect text = maker.AddLine(300, 190 + 50 * row, u"what it does");
            if (row == 0)
                firstRow = {name.Left, name.Top, text.Right, text.Bottom};
        }
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(firstRow).Ptr()));
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(95, 206, 560, 355));
        table->IsAnalysisDeferred = true;
        layout->GetRoot()->AddBlock(table.Ptr());
        CRowsSession session(areRowsJoined);
        CTableExtender(maker.Build().Ptr(), &session).Extend(*layout);
        return table->GetRect().IncludesRect(CSRect(firstRow));
    };
    EXPECT_TRUE(isJoined(false));
    EXPECT_FALSE(isJoined(true));
}

TEST(TableExtender, TakesAColumnBesideTheTable) {
    // Finds rows 60 apart, and a third column in wide places.
    class CColumnsSession : public IFoundLayoutTranslatorSession {
    public:
        bool ShouldFindHandwrittenTexts() const override { return false; }
        Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override {
            const CSRect rect(region->GetBoundingRect());
            const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
            CFoundTableBlock::CSplits rows;
            for (int y = 430; y < rect.Bottom; y += 60)
                rows.Add(new CSplitPoint(false, CSRect(rect.Left, y, rect.Right, y + 1), SPK_WhiteGap));
            table->SetHorzSplits(rows);
            CFoundTableBlock::CSplits columns;
            for (int x = 280; x < rect.Right; x += 400)
                columns.Add(new CSplitPoint(true, CSRect(x, rect.Top, x + 1, rect.Bottom), SPK_WhiteGap));
            table->SetVertSplits(columns);
            return table;
        }
        void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}
    };
    const auto isJoined = [](const std::vector<int>& baseLines) {
        Support::CPageMaker maker;
        for (int row = 0; row < 4; row++) {
            maker.AddLine(100, 410 + 60 * row, u"void");
            maker.AddLine(300, 410 + 60 * row, u"what it does");
        }
        CSRect column;
        for (const int baseLine : baseLines)
            column.UnionRect(CSRect(maker.AddLine(800, baseLine, u"since")));
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(column).Ptr()));
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(95, 380, 660, 600));
        table->IsAnalysisDeferred = true;
        layout->GetRoot()->AddBlock(table.Ptr());
        CColumnsSession session;
        CTableExtender(maker.Build().Ptr(), &session).Extend(*layout);
        return table->GetRect().IncludesRect(column);
    };
    EXPECT_TRUE(isJoined({410, 470, 590}));
    EXPECT_FALSE(isJoined({440, 500})) << "between its rows";
    EXPECT_FALSE(isJoined({410, 470, 530, 590, 635})) << "goes on below";
    EXPECT_FALSE(isJoined({365, 410, 470, 530, 590})) << "goes on above";
}

TEST(TableExtender, LeavesATableItsOwnUpperRule) {
    EXPECT_EQ(join({}, CSession(2, SPK_WhiteGap, SPK_BlackSeparator, SPK_BlackSeparator)), Apart);
    EXPECT_EQ(join({}, CSession(2, SPK_WhiteGap, SPK_BlackSeparator, SPK_None)), Joined) << "it underlines the title";
    EXPECT_EQ(join({}, CSession(2, SPK_WhiteGap, SPK_None, SPK_BlackSeparator)), Joined);
}
