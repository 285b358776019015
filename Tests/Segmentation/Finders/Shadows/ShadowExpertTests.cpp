/*
 * Runs CShadowExpert over synthetic pages and checks what ends up in the regions of the documents
 * it offers. A test puts text, black shapes, pictures or rules on a CPageMaker; findDocuments
 * builds the page and draws documents from the expert until it gives null. Where a document is
 * expected, the test asks whether the region of the first one contains or touches known
 * rectangles. Their positions carry the meaning, so shifting an object can change what a test
 * proves.
 */
#include "Finders/Shadows/ShadowExpert.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Text with a dark border at the left, and specks in it that were read as letters.
struct CBorderedPage {
    // The border ends at x 60 and the speck is put at 70, while the text begins at 400. A region
    // can thus take in the whole column and still leave the speck out.
    CBorderedPage() {
        Text = CSRect(Maker.AddColumn(400, 200, 1400, 16));
        Maker.AddBlackRect({0, 0, 60, 1200});
        Speck = CSRect(Maker.AddLine(70, 600, u"l"));
    }

    Support::CPageMaker Maker;
    CSRect Text;
    CSRect Speck;
};

// Draws documents until the expert returns null and hands them back in the order offered, so index
// 0 is its first choice.
Kst::CArray<Kst::CPtr<CShadowOnDocument>> findDocuments(const Support::CPageMaker& maker, int maxCount) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CShadowExpert expert(CreateRegion(page->GetImageRect()).Ptr(), page.Ptr(), false, maxCount, false, nullptr);
    Kst::CArray<Kst::CPtr<CShadowOnDocument>> documents;
    while (const Kst::CPtr<CShadowOnDocument> document = expert.GetNextShadowOnDocument())
        documents.Add(document);
    // Asking again after the null must give null as well: the end has to be stable.
    EXPECT_EQ(expert.GetNextShadowOnDocument(), nullptr);
    return documents;
}

}

TEST(ShadowExpert, FindsTheTextWithoutTheBorder) {
    const CBorderedPage page;
    const auto documents = findDocuments(page.Maker, 1);
    ASSERT_EQ(documents.Size(), 1);
    EXPECT_TRUE(documents[0]->Region->ContainsRect(page.Text));
    EXPECT_FALSE(documents[0]->Region->IntersectsRect(page.Speck));
    EXPECT_TRUE(documents[0]->IsConfirmedByFinder);
    // The words, without the spaces between them.
    EXPECT_GT(documents[0]->KeptObjectsArea, page.Text.Area() / 4);
    EXPECT_LT(documents[0]->KeptObjectsArea, page.Text.Area());
}

TEST(ShadowExpert, LeavesTheFacingPageOut) {
    // Three columns; a fourth one belongs to the facing page.
    for (const bool hasFold : {false, true}) {
        Support::CPageMaker maker(2200, 1600);
        // The gap before the fourth column is 250 pixels (1500 to 1750), against 100 between the
        // others. That alone must not cut the column off: without the fold the region still
        // reaches it, with the fold it does not.
        for (const int left : {100, 600, 1100, 1750})
            maker.AddColumn(left, 200, left + 400, 22);
        if (hasFold)
            Support::AddFold(maker, 1600, 1600);
        const auto documents = findDocuments(maker, 1);
        ASSERT_EQ(documents.Size(), 1);
        EXPECT_TRUE(documents[0]->Region->ContainsRect({100, 300, 1500, 1200}));
        EXPECT_EQ(documents[0]->Region->IntersectsRect({1750, 300, 2150, 1200}), !hasFold);
    }
}

TEST(ShadowExpert, TakesInWhatStandsAroundTheText) {
    CBorderedPage page;
    const CSRect rule(page.Maker.AddHorzRule(400, 1100, 1400));
    const CSRect picture(page.Maker.AddPicture({700, 60, 1000, 160}, false));
    const auto documents = findDocuments(page.Maker, 1);
    ASSERT_EQ(documents.Size(), 1);
    EXPECT_TRUE(documents[0]->Region->ContainsRect(rule));
    EXPECT_TRUE(documents[0]->Region->IntersectsRect(picture));
    EXPECT_FALSE(documents[0]->Region->IntersectsRect(page.Speck));
}

TEST(ShadowExpert, KeepsPicturesThatRunOffThePage) {
    enum TThing { Shadow, Photo, Drawing };
    for (const TThing thing : {Shadow, Photo, Drawing}) {
        Support::CPageMaker maker(1600, 1600);
        const CSRect text(maker.AddColumn(200, 700, 1400, 16));
        const CSRect top(0, 0, 1600, 500);
        // A quarter of the band is black here: squares of 4 by 4 pixels on a grid of 8. The solid
        // band must be left out, this one kept.
        for (int y = top.Top; thing == Photo && y < top.Bottom; y += 8) {
            for (int x = top.Left; x < top.Right; x += 8)
                maker.AddBlackRect({x, y, x + 4, y + 4});
        }
        if (thing == Shadow)
            maker.AddBlackRect(top);
        // The lines start at x 500 and 1000 and meet at 750, when i is 250.
        for (int i = 0; thing == Drawing && i < 500; i += 5) // two lines aslant, which cross
            for (const int x : {500 + i, 1000 - i})
                maker.AddBlackRect({x, i, x + 8, i + 8});
        const auto documents = findDocuments(maker, 1);
        ASSERT_EQ(documents.Size(), 1);
        EXPECT_TRUE(documents[0]->Region->ContainsRect(text));
        EXPECT_EQ(documents[0]->Region->IntersectsRect(CSRect(100, 100, 1500, 400)), thing != Shadow);
    }
}

TEST(ShadowExpert, FindsNoDocumentUnderLightText) {
    for (const bool isInverted : {false, true}) {
        for (const bool isSynthetic : {false, true}) {
            Support::CPageMaker maker;
            maker.Options.IsSynthetic = isSynthetic;
            maker.AddColumn(400, 200, 1200, 5);
            // Runs before the picture is added and changes words alone. The page with light text
            // therefore still has its picture, which must not be enough for a document.
            for (auto& word : maker.Description.Words)
                word.IsInverted = isInverted;
            maker.AddPicture({500, 700, 1100, 1100}, false);
            EXPECT_EQ(findDocuments(maker, 1).IsEmpty(), isInverted) << isSynthetic;
        }
    }
}

// Numbers that stand one below the other may be read as a line that runs up the page, and make no sense then.
TEST(ShadowExpert, KeepsTurnedWordsBesideTheText) {
    Support::CPageMaker maker;
    maker.AddColumn(200, 200, 1200, 16);
    CSRect numbers;
    for (int top = 250; top < 650; top += 100) {
        numbers.UnionRect(CSRect(maker.AddVertWord(1400, top, u"mown")));
        maker.Description.Words.back().Confidence = 50;
    }
    const auto documents = findDocuments(maker, 1);
    ASSERT_EQ(documents.Size(), 1);
    EXPECT_TRUE(documents[0]->Region->ContainsRect(numbers));
}

TEST(ShadowExpert, OffersOtherDocumentsBehindTheBestOne) {
    const CBorderedPage page;
    const auto documents = findDocuments(page.Maker, -1);
    // The last check rests on this too: a page with fewer than two documents could not give
    // exactly 2 under a limit of 2.
    ASSERT_GT(documents.Size(), 1);
    EXPECT_FALSE(documents[0]->Region->IntersectsRect(page.Speck));
    EXPECT_EQ(findDocuments(page.Maker, 2).Size(), 2);
}

TEST(ShadowExpert, FindsNoDocumentWithoutText) {
    Support::CPageMaker maker;
    maker.AddBlackRect({0, 0, 60, 1200});
    // With -1 no small limit can be the reason for the empty answer.
    EXPECT_TRUE(findDocuments(maker, -1).IsEmpty());
}
