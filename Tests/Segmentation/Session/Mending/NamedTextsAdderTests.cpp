#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/NamedTextsAdder.h"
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

constexpr int LineStep = 45;

// How many rows the table has that is taken out of the text of the whole page; 0: there is none.
int countRows(const std::vector<CText>& texts) {
    Support::CPageMaker maker;
    for (const CText& text : texts)
        maker.AddLine(text.Left, 300 + LineStep * text.Line, text.Text);
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(Kst::CRect(50, 100, 1500, 900)).Ptr());
    text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
    layout->GetRoot()->AddBlock(text.Ptr());
    CNamedTextsAdder(page.Ptr(), recognizer.Ptr()).Add(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Table)
            return Kst::ClassCast<const CFoundTableBlock>(block).GetHorzSplitsCount() + 1;
    }
    return 0;
}

}

TEST(NamedTextsAdder, FindsTextsThatBeginAtOnePlace) {
    const CText title = {100, 0, u"Parameters"};
    const CText shortName = {150, 1, u"to"};
    const CText shortText = {250, 1, u"is where it goes"};
    const CText longName = {150, 2, u"speed"};
    const CText longText = {250, 2, u"tells how fast it goes"};
    const struct {
        const char* Name;
        std::vector<CText> Texts;
        int RowsCount;
    } cases[] = {
        {"two names", {title, shortName, shortText, longName, longText, {100, 3, u"Returns"}}, 2},
        {"a text of two lines",
            {title, shortName, shortText, {250, 2, u"and stays"}, {150, 3, u"speed"}, {250, 3, u"tells how fast"}}, 2},
        {"names with colons", {title, {150, 1, u"to:"}, shortText, {150, 2, u"path"}, {228, 2, u":"}, longText}, 2},
        {"names of one width", {title, {150, 1, u"pause"}, shortText, longName, longText}, 0},
        {"text of another place", {title, shortName, {240, 1, u"is where it goes"}, longName, longText}, 0},
        {"lines that go on below", {title, shortName, shortText, longName, longText, {150, 3, u"and much more"}}, 0},
        {"lines that begin above", {{150, 0, u"and much more"}, shortName, shortText, longName, longText}, 0},
        {"columns that begin above",
            {{100, 0, u"a"}, {150, 0, u"from"}, {250, 0, u"is where"}, shortName, shortText, longName, longText}, 0},
        {"a line between them that begins before the names",
            {title, shortName, shortText, {100, 2, u"of"}, {150, 3, u"speed"}, {250, 3, u"tells how fast"}}, 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(countRows(testCase.Texts), testCase.RowsCount);
    }
}
