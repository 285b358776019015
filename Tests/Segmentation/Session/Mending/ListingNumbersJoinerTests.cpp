#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/AnalysisCaches.h"
#include "Session/Mending/ListingNumbersJoiner.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <UnicodeStr.h>
#include <vector>

using namespace Folian;

namespace {

constexpr int Pitch = 44;

CSRect makeRows(int left, int right, int first, int last) {
    return CSRect(left, 60 + Pitch * first, right, 60 + Pitch * last);
}

// The blocks of a page with twelve numbered lines, after the joiner was there.
std::vector<CSRect> join(const std::vector<CSRect>& blocks, const std::vector<CSRect>& tables = {}) {
    const CAnalysisCachesScope cachesScope;
    Support::CPageMaker maker;
    for (int i = 0; i < 12; i++) {
        maker.AddLine(100, 100 + Pitch * i, Kst::UnicodeStr(i + 10).Ptr());
        if (i != 6)
            maker.AddLine(i < 6 ? 200 : 300, 100 + Pitch * i, i % 3 == 0 ? u"still winter in the hills" : u"still");
    }
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    for (const CSRect& block : blocks)
        layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion(block).Ptr()));
    for (const CSRect& table : tables)
        layout->GetRoot()->AddBlock(new CFoundTableBlock(table));
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    CListingNumbersJoiner(page.Ptr(), recognizer.Ptr()).Join(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> found;
    layout->GetLeafBlocks(found);
    std::vector<CSRect> result;
    for (const Kst::CPtr<const CFoundBlock>& block : found) {
        EXPECT_EQ(block->GetType(), FBT_Text);
        result.push_back(block->GetRect());
    }
    return result;
}

}

TEST(ListingNumbersJoiner, MakesOneBlockOfNumbersAndLines) {
    const CSRect title(100, 10, 700, 50);
    const CSRect numbers = makeRows(95, 140, 0, 12);
    const CSRect text[] = {makeRows(195, 700, 0, 6), makeRows(295, 800, 7, 12)};
    const CSRect listing = makeRows(95, 800, 0, 12);
    const std::vector<CSRect> whole = {title, listing};
    EXPECT_EQ(join({title, numbers, text[0], text[1]}), whole);
    EXPECT_EQ(join({title, makeRows(95, 140, 0, 6), text[0], makeRows(96, 140, 6, 12), text[1]}), whole);
    // Some numbers are with their lines.
    EXPECT_EQ(join({title, makeRows(95, 140, 0, 3), makeRows(195, 700, 0, 3), makeRows(95, 700, 3, 9),
                  makeRows(95, 140, 9, 12), makeRows(295, 800, 9, 12)}),
        whole);

    EXPECT_EQ(join({title, numbers, text[1]}, {text[0]}), whole);

    const CSRect nextColumn = makeRows(900, 1500, 2, 12);
    EXPECT_EQ(join({numbers, text[0], text[1], nextColumn}), (std::vector<CSRect>{listing, nextColumn}));
}

TEST(ListingNumbersJoiner, EndsWhereSomethingElseStands) {
    const CSRect note = makeRows(10, 800, 6, 7);
    const std::vector<CSRect> blocks = {
        makeRows(95, 140, 0, 6), makeRows(195, 700, 0, 6), note, makeRows(95, 140, 7, 12), makeRows(295, 800, 7, 12)};
    EXPECT_EQ(join(blocks), (std::vector<CSRect>{makeRows(95, 700, 0, 6), note, makeRows(95, 800, 7, 12)}));
}

TEST(ListingNumbersJoiner, LeavesBlocksApartThatHaveOthersBetween) {
    const std::vector<CSRect> blocks = {
        makeRows(95, 140, 0, 12), makeRows(150, 190, 12, 14), makeRows(195, 700, 0, 6), makeRows(295, 800, 7, 14)};
    EXPECT_EQ(join(blocks), blocks);
}
