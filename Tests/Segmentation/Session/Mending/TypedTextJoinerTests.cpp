#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/TypedTextJoiner.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

constexpr int CharacterWidth = 20;
constexpr int Pitch = 45;

struct CPage {
    int Gap = 7; // characters between the columns
    int SecondWidth = CharacterWidth;
    int PrintSpace = 10; // between the words of the text above
    bool IsTable = false; // the second column
    bool HasNote = false; // between the columns
};

// The blocks of a page with running text above two typed columns.
std::vector<CSRect> join(const CPage& page) {
    Support::CPageMaker maker;
    const auto addWord = [&maker](int left, int top, int width, const char16_t* text) {
        const int length = Kst::CUnicodeString(text).Length();
        maker.Description.Words.push_back({{left, top, left + width * length - 3, top + 25}, text, 95});
        return left + width * length - 3;
    };
    for (int i = 0, left = 100; i < 4; i++)
        left = addWord(left, 60, 17, u"heading") + page.PrintSpace;
    const int second = 100 + CharacterWidth * (7 + page.Gap);
    for (int i = 0; i < 6; i++) {
        addWord(100, 200 + Pitch * i, CharacterWidth, i % 2 == 0 ? u"include" : u"another");
        addWord(second, 200 + Pitch * i, page.SecondWidth, i % 2 == 0 ? u"harbour" : u"bridge");
    }
    const CSRect column(second, 195, second + 150, 460);
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion({100, 55, 700, 90}).Ptr()));
    layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion({100, 195, 240, 460}).Ptr()));
    if (page.HasNote)
        layout->GetRoot()->AddBlock(
            new CFoundPictureBlock(CreateRegion({250, 300, 270, 320}).Ptr(), CFoundPictureBlock::PictureKind));
    if (page.IsTable)
        layout->GetRoot()->AddBlock(new CFoundTableBlock(column));
    else
        layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(column).Ptr()));
    const auto built = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(built.Ptr());
    CTypedTextJoiner(built.Ptr(), recognizer.Ptr()).Join(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    std::vector<CSRect> result;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        result.push_back(block->GetRect());
    return result;
}

}

TEST(TypedTextJoiner, MakesOneBlockOfTypedColumnsOnAPageInPrint) {
    const std::vector<CSRect> whole = {{100, 55, 700, 90}, {100, 195, 530, 460}};
    EXPECT_EQ(join({}), whole);
    EXPECT_EQ(join({.IsTable = true}), whole);
    EXPECT_EQ(join({.Gap = 9}).size(), 3) << "texts side by side";
    EXPECT_EQ(join({.SecondWidth = 18}).size(), 3) << "another print";
    EXPECT_EQ(join({.PrintSpace = 20}).size(), 3) << "all of the page is typed";
    EXPECT_EQ(join({.HasNote = true}).size(), 4) << "something stands between";
}
