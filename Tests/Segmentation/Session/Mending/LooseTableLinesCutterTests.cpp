#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/LooseTableLinesCutter.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>

using namespace Folian;

namespace {

constexpr int RowsTop = 300;
constexpr int RowsDistance = 50;

// Two columns and two rows, one of them above the place that is given, or three columns elsewhere.
class CSession : public IFoundLayoutTranslatorSession {
public:
    explicit CSession(int split) : split(split) {}

    bool ShouldFindHandwrittenTexts() const override { return false; }
    Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override {
        const CSRect rect(region->GetBoundingRect());
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
        const bool isWhole = rect.Top < split && split < rect.Bottom;
        CFoundTableBlock::CSplits columns = {new CSplitPoint(true, {500, rect.Top, 510, rect.Bottom}, SPK_WhiteGap)};
        if (!isWhole)
            columns.Add(new CSplitPoint(true, {600, rect.Top, 610, rect.Bottom}, SPK_WhiteGap));
        table->SetVertSplits(columns);
        const int bottom = isWhole ? 0 : -1;
        if (isWhole)
            table->SetHorzSplits({new CSplitPoint(false, {rect.Left, split - 2, rect.Right, split + 2}, SPK_WhiteGap)});
        for (int top = -1; top <= bottom; top++) {
            const int next = top == bottom ? -1 : 0;
            for (int column = 0; column <= columns.Size(); column++)
                table->AddCell(new CFoundTableCell({}, column - 1, top, column < columns.Size() ? column : -1, next));
        }
        table->BuildCellIndex();
        return table;
    }
    void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}

private:
    const int split;
};

struct CPage {
    int LooseLeft = 100;
    int Distance = 90; // from the nearest row, base to base
    int TextSize = 20;
    const char16_t* SecondText = nullptr;
    int RowsCount = 4;
    int DarkHeight = 0; // of the ground at the lower end
    int RuleLeft = 0; // before the loose text, as long as the rows
    bool HasTextAbove = false; // a line above the loose one
};

// Whether the loose text left the table, which keeps its columns.
bool isCut(const CPage& page, bool isBelow) {
    Support::CPageMaker maker;
    const int lastRow = RowsTop + (page.RowsCount - 1) * RowsDistance;
    const int looseY = isBelow ? lastRow + page.Distance : RowsTop - page.Distance;
    if (page.DarkHeight > 0)
        maker.AddDarkArea({50, looseY + 20 - page.DarkHeight, 1000, looseY + 20});
    for (int y = RowsTop; y <= lastRow; y += RowsDistance) {
        maker.AddLine(100, y, u"size");
        maker.AddLine(600, y, u"what it is");
    }
    if (page.RuleLeft > 0)
        maker.AddHorzRule(page.RuleLeft, isBelow ? looseY - 45 : looseY + 20, 890);
    maker.TextSize = page.TextSize;
    maker.AddLine(page.LooseLeft, looseY, u"These are names");
    if (page.SecondText != nullptr)
        maker.AddLine(600, looseY, page.SecondText);
    maker.TextSize = 20;
    if (page.HasTextAbove)
        maker.AddLine(100, looseY - RowsDistance, u"These are others");
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const CSRect rect(80, std::min(looseY, RowsTop) - 90, 900, std::max(looseY, lastRow) + 10);
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    table->IsAnalysisDeferred = true;
    layout->GetRoot()->AddBlock(table.Ptr());
    CSession session(isBelow ? looseY - 45 : looseY + 45);
    if (!CLooseTableLinesCutter(maker.Build().Ptr(), &session).Cut(*layout)) {
        EXPECT_EQ(table->GetRect(), rect);
        return false;
    }
    EXPECT_EQ(table->GetCells().Size(), 2);
    EXPECT_FALSE(table->IsAnalysisDeferred);
    EXPECT_EQ(table->GetRect().Top == rect.Top, isBelow);
    EXPECT_EQ(table->GetRect().Bottom == rect.Bottom, !isBelow);
    return true;
}

}

TEST(LooseTableLinesCutter, CutsTextThatStandsFartherAwayThanTheRows) {
    for (const bool isBelow : {false, true}) {
        EXPECT_TRUE(isCut({}, isBelow)) << isBelow;
        EXPECT_FALSE(isCut({.Distance = 54}, isBelow)) << isBelow;
        EXPECT_FALSE(isCut({.LooseLeft = 130}, isBelow)) << isBelow;
        EXPECT_FALSE(isCut({.SecondText = u"meanings"}, isBelow)) << isBelow;
        EXPECT_FALSE(isCut({.RowsCount = 2}, isBelow)) << isBelow;
    }
    EXPECT_FALSE(isCut({.TextSize = 26, .RuleLeft = 95}, false)) << "the title of the table above its rule";
    EXPECT_TRUE(isCut({.TextSize = 26}, false)) << "a title of the page";
    EXPECT_FALSE(isCut({.LooseLeft = 86, .TextSize = 26}, false)) << "the title of indented rows";
    EXPECT_TRUE(isCut({.LooseLeft = 86, .Distance = 130, .TextSize = 26}, false))
        << "a title of the page far above them";
    EXPECT_TRUE(isCut({.LooseLeft = 86, .TextSize = 26, .HasTextAbove = true}, false)) << "a title below other text";
    EXPECT_TRUE(isCut({.LooseLeft = 86}, false)) << "a sentence before them";
    EXPECT_TRUE(isCut({.TextSize = 26}, true)) << "the title of what follows";
}

TEST(LooseTableLinesCutter, PartsTablesAtATitle) {
    const auto countTables = [](const char16_t* title, int distance, int rowsBelow) {
        Support::CPageMaker maker;
        int y = RowsTop;
        const auto addRows = [&](int count) {
            for (int i = 0; i < count; i++, y += RowsDistance) {
                maker.AddLine(100, y, u"size");
                maker.AddLine(600, y, u"what it is");
            }
        };
        addRows(4);
        y += distance - RowsDistance;
        maker.AddLine(100, y, title);
        const int titleY = y;
        y += RowsDistance;
        addRows(rowsBelow);
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(90, RowsTop - 40, 900, y));
        table->IsAnalysisDeferred = true;
        layout->GetRoot()->AddBlock(table.Ptr());
        CSession session(titleY - 45);
        const bool isCut = CLooseTableLinesCutter(maker.Build().Ptr(), &session).Cut(*layout);
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        layout->GetLeafBlocks(blocks);
        EXPECT_EQ(isCut, blocks.Size() == 2);
        for (const Kst::CPtr<const CFoundBlock>& block : blocks)
            EXPECT_EQ(block->GetRect().Top < titleY && titleY < block->GetRect().Bottom, !isCut);
        return blocks.Size();
    };
    EXPECT_EQ(countTables(u"Other names", 90, 3), 2);
    EXPECT_EQ(countTables(u"Other names", 54, 3), 1);
    EXPECT_EQ(countTables(u"Other names", 90, 1), 1);
    EXPECT_EQ(countTables(u"S", 90, 3), 1) << "a letter of an index";
}

TEST(LooseTableLinesCutter, CutsABarOnDarkGround) {
    EXPECT_TRUE(isCut({.SecondText = u"next page", .DarkHeight = 60}, true));
    EXPECT_TRUE(isCut({.SecondText = u"next page", .RowsCount = 3, .DarkHeight = 60}, true));
    EXPECT_FALSE(isCut({.SecondText = u"next page", .RowsCount = 2, .DarkHeight = 60}, true));
    EXPECT_FALSE(isCut({.SecondText = u"next page", .DarkHeight = 150}, true)) << "the row above is dark as well";
    EXPECT_FALSE(isCut({.SecondText = u"titles", .DarkHeight = 60}, false));
}

TEST(LooseTableLinesCutter, CutsTheFootOfThePageBelowItsRule) {
    EXPECT_TRUE(isCut({.LooseLeft = 130, .SecondText = u"today", .RuleLeft = 92}, true));
    EXPECT_FALSE(isCut({.LooseLeft = 130, .SecondText = u"today", .RuleLeft = 104}, true)) << "a rule of the table";
    EXPECT_FALSE(isCut({.LooseLeft = 130, .SecondText = u"today", .RuleLeft = 92}, false)) << "below titles of columns";
    EXPECT_FALSE(isCut({.LooseLeft = 130, .Distance = 54, .SecondText = u"today", .RuleLeft = 92}, true)) << "a sum";
}
