/*
 * Sets the lines of a function declaration on a page, gives them to CArgumentTablesAdder as one
 * text block and looks for a table among the blocks that come out. Where arguments below each
 * other stand apart from the name, the rows and columns are counted. The other cases hold text
 * that only resembles this and must stay without a table.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/ArgumentTablesAdder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <TextOrientation.h>
#include <vector>

using namespace Folian;

namespace {

struct CText {
    int Left;
    int Line;
    const char16_t* Text;
};

struct CCase {
    const char* Name;
    std::vector<CText> Texts;
    int RowsCount; // 0: no table
    int ColumnsCount;
};

constexpr int LineStep = 45;

// The table that is taken out of the text of the whole page, or null.
Kst::CPtr<const CFoundBlock> findTable(const std::vector<CText>& texts) {
    Support::CPageMaker maker;
    for (const CText& text : texts)
        maker.AddLine(text.Left, 300 + LineStep * text.Line, text.Text);
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    // The layout starts with nothing but this text, so a table found later must come from the
    // adder.
    const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(Kst::CRect(50, 100, 1500, 900)).Ptr());
    text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
    layout->GetRoot()->AddBlock(text.Ptr());
    CArgumentTablesAdder(page.Ptr(), recognizer.Ptr()).Add(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Table)
            return block;
    }
    return nullptr;
}

}

TEST(ArgumentTablesAdder, PartsArgumentsFromNames) {
    const CText name = {100, 1, u"int move("};
    const CText from = {250, 1, u"Point from,"};
    const std::vector<CCase> cases = {
        {"two arguments", {name, from, {250, 2, u"Point to);"}, {100, 3, u"moves a thing"}}, 2, 2},
        {"a bracket among them", {name, from, {250, 2, u"Filter(*) of,"}, {250, 3, u"..."}, {280, 3, u");"}}, 3, 2},
        {"brackets below each other and a far word",
            {{100, 1, u"int move"}, {234, 1, u"("}, from, {500, 1, u"in"}, {250, 2, u"Point to"}, {234, 3, u")"}}, 3,
            4},
        {"one argument", {name, {250, 1, u"Point to);"}, {250, 2, u"moves a thing"}}, 0, 0},
        {"no bracket", {{100, 1, u"int move"}, from, {250, 2, u"Point to);"}}, 0, 0},
        {"a bracket that stays open", {name, from, {250, 2, u"Point to"}}, 0, 0},
        {"a statement of a program", {{100, 0, u"int step;"}, name, from, {250, 2, u"Point to);"}}, 0, 0},
        {"a line that begins elsewhere", {name, from, {180, 2, u"Point over,"}, {250, 3, u"Point to);"}}, 0, 0},
        {"a remark in brackets", {{230, 1, u"("}, from, {250, 2, u"Point to)"}}, 0, 0},
    };
    for (const CCase& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        const Kst::CPtr<const CFoundBlock> found = findTable(testCase.Texts);
        // An assertion, so a missing table ends the whole test before the null pointer could be
        // used below. The cases after it do not run then.
        ASSERT_EQ(found != nullptr, testCase.RowsCount > 0);
        if (found == nullptr)
            continue;
        const CFoundTableBlock& table = Kst::ClassCast<const CFoundTableBlock>(found);
        // There is one row more than there are splits between rows, and the same goes for columns.
        EXPECT_EQ(table.GetHorzSplitsCount() + 1, testCase.RowsCount);
        EXPECT_EQ(table.GetVertSplitsCount() + 1, testCase.ColumnsCount);
    }
}
