#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/TableCaptionsCutter.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Region.h>

using namespace Folian;

namespace {

// The caption above the rows, which begin at y = 250.
class CSession : public IFoundLayoutTranslatorSession {
public:
    bool ShouldFindHandwrittenTexts() const override { return false; }
    Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion*) override {
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(95, 160, 1000, 460));
        CFoundTableBlock::CSplits rows;
        rows.Add(new CSplitPoint(false, CSRect(95, 215, 1000, 220), SPK_WhiteGap));
        table->SetHorzSplits(rows);
        table->AddCell(new CFoundTableCell(CSRect(100, 180, 200, 200), -1, -1, -1, 0));
        table->AddCell(new CFoundTableCell(CSRect(160, 230, 900, 400), -1, 0, -1, -1));
        table->BuildCellIndex();
        return table;
    }
    void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}
};

struct CPage {
    int RowsLeft = 160;
    int LastRowLeft = 160;
    int RowsCount = 3;
    int CaptionSize = 20;
    bool HasRule = false;
    int DarkRight = 0;
    const char16_t* SecondText = nullptr;
    int SecondLeft = 265;
    const char16_t* Caption = u"Names";
    const char16_t* Row = u"size";
    int RowsStep = 50;
    bool HasTexts = true; // beside the names
};

// Whether the caption left the table, and nothing else did.
bool isCut(const CPage& page) {
    Support::CPageMaker maker;
    if (page.DarkRight > 0)
        maker.AddDarkArea({90, 170, page.DarkRight, 212});
    maker.TextSize = page.CaptionSize;
    const Kst::CRect caption = maker.AddLine(100, 200, page.Caption);
    maker.TextSize = 20;
    if (page.SecondText != nullptr)
        maker.AddLine(page.SecondLeft, 200, page.SecondText);
    if (page.HasRule)
        maker.AddHorzRule(100, 215, 600);
    Kst::CRect firstRow;
    for (int row = 0; row < page.RowsCount; row++) {
        const bool isLast = row == page.RowsCount - 1;
        const Kst::CRect name = maker.AddLine(isLast ? page.LastRowLeft : page.RowsLeft, 200 + page.RowsStep * (row + 1), page.Row);
        if (page.HasTexts)
            maker.AddLine(600, 200 + page.RowsStep * (row + 1), u"what it is");
        if (row == 0)
            firstRow = name;
    }
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(CSRect(85, 160, 1000, 460));
    table->IsAnalysisDeferred = true;
    layout->GetRoot()->AddBlock(table.Ptr());
    CSession session;
    const Kst::CPtr<Scrivo::IPageObjects> objects = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(objects.Ptr());
    if (!CTableCaptionsCutter(objects.Ptr(), recognizer.Ptr(), &session).Cut(*layout)) {
        EXPECT_EQ(table->GetRect().Top, 160);
        return false;
    }
    EXPECT_GE(table->GetRect().Top, caption.Bottom);
    EXPECT_TRUE(table->GetRect().IncludesRect(CSRect(firstRow)));
    EXPECT_EQ(table->GetRect().Bottom, 460);
    EXPECT_EQ(table->GetCells().Size(), 1);
    return true;
}

}

TEST(TableCaptionsCutter, CutsALineFarToTheLeftOfAllRows) {
    EXPECT_TRUE(isCut({}));
    EXPECT_FALSE(isCut({.RowsLeft = 120, .LastRowLeft = 120})) << "hardly to the left";
    EXPECT_FALSE(isCut({.LastRowLeft = 100})) << "a row begins there too";
    EXPECT_FALSE(isCut({.RowsCount = 1})) << "too little is left";
    EXPECT_FALSE(isCut({.CaptionSize = 26})) << "a title";
    EXPECT_FALSE(isCut({.HasRule = true}));
    EXPECT_FALSE(isCut({.SecondText = u"Meanings"})) << "a row of headings";
}

TEST(TableCaptionsCutter, KeepsALongerNameBesideItsText) {
    const auto isCutAbove = [](int lastRowLeft) {
        return isCut({.RowsLeft = 174, .LastRowLeft = lastRowLeft, .Caption = u"Nameease sum", .Row = u"ease sum"});
    };
    EXPECT_FALSE(isCutAbove(174)) << "all names end below its first word";
    EXPECT_TRUE(isCutAbove(178));
}

TEST(TableCaptionsCutter, CutsTabsOnDarkGround) {
    const auto isCutAboveRows = [](CPage page) {
        page.RowsLeft = page.LastRowLeft = 100;
        return isCut(page);
    };
    EXPECT_FALSE(isCutAboveRows({}));
    EXPECT_TRUE(isCutAboveRows({.DarkRight = 250}));
    EXPECT_TRUE(isCutAboveRows({.DarkRight = 250, .SecondText = u"others"}));
    EXPECT_FALSE(isCutAboveRows({.DarkRight = 250, .SecondText = u"others", .SecondLeft = 400})) << "columns";
    EXPECT_FALSE(isCutAboveRows({.DarkRight = 780})) << "a row over the whole table";
}

TEST(TableCaptionsCutter, CutsATextWithANumber) {
    const auto isCutAboveRows = [](const char16_t* caption, const char16_t* secondText = nullptr) {
        return isCut(
            {.RowsLeft = 100, .LastRowLeft = 100, .SecondText = secondText, .SecondLeft = 600, .Caption = caption});
    };
    EXPECT_TRUE(isCutAboveRows(u"Table 3: towns"));
    EXPECT_TRUE(isCutAboveRows(u"Table 3.2. towns"));
    EXPECT_FALSE(isCutAboveRows(u"Table 3 towns"));
    EXPECT_FALSE(isCutAboveRows(u"Table of: towns"));
    EXPECT_FALSE(isCutAboveRows(u"Table 3:")) << "a name";
    EXPECT_FALSE(isCutAboveRows(u"Table 3: towns", u"people")) << "a row";
    EXPECT_FALSE(isCut({.RowsLeft = 100,
        .LastRowLeft = 100,
        .Caption = u"Table 3: towns",
        .RowsStep = 28,
        .HasTexts = false}))
        << "nothing but one text";
}
