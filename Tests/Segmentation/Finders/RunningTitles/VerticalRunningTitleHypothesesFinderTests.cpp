/*
 * Builds small pages with a body column and sideways text near one edge, and checks whether the
 * finder reports that text as a left or a right title. A test puts its objects into maker first;
 * find() then builds the page, fills Left and Right and returns the page region without the titles
 * found. Besides letters and vertical words that make a title, two tests show settings in which
 * the same letters give none.
 */
#include "Finders/RunningTitles/VerticalRunningTitleHypothesesFinder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

constexpr CSRect PageRect(0, 0, 1600, 1200);

class VerticalRunningTitleHypothesesFinder : public testing::Test {
protected:
    Support::CPageMaker maker;
    CVertRunningTitleHypotheses Left;
    CVertRunningTitleHypotheses Right;

    VerticalRunningTitleHypothesesFinder() { maker.AddColumn(400, 100, 1200, 20); }

    // Letters one below the other, as a recognizer sees a text that runs upward.
    CSRect addSidewaysLetters(int left, int count, bool isDescribed = true) {
        CSRect rect;
        for (int i = 0; i < count; i++) {
            // Tops run from 300 in steps of 30, so 12 letters end with one whose top is 630.
            const Kst::CRect letter = maker.AddLine(left, 300 + 30 * i, u"n");
            rect.UnionRect(CSRect(letter));
        }
        if (!isDescribed)
            maker.Description.Words.resize(maker.Description.Words.size() - count);
        return rect;
    }

    Kst::CPtr<Image::IRegion> find() {
        Left.DeleteAll();
        Right.DeleteAll();
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CVerticalRunningTitleHypothesesFinder finder(CreateRegion(PageRect).Ptr(), false, page.Ptr());
        finder.Find(page->GetExtractedObjects()->GetLineFragments(), Left, Right);
        return finder.CreateRegionWithoutTitles(Left, Right);
    }
};

}

TEST_F(VerticalRunningTitleHypothesesFinder, FindsLettersAboveEachOther) {
    const CSRect rect = addSidewaysLetters(100, 12);
    const Kst::CPtr<Image::IRegion> body = find();
    ASSERT_EQ(Left.Size(), 1);
    EXPECT_TRUE(Right.IsEmpty());
    EXPECT_EQ(Left.First()->GetRect(), rect);
    EXPECT_TRUE(Left.First()->IsVertical());
    EXPECT_TRUE(Left.First()->IsTop());
    EXPECT_TRUE(Left.First()->GetTextLayerRect().IsEmpty());
    // The title takes a strip from the page edge to one pixel past the letters, with a row above
    // and below. The page to the right of that strip stays whole.
    EXPECT_FALSE(body->IntersectsRect({0, rect.Top - 1, rect.Right + 1, rect.Bottom + 1}));
    EXPECT_TRUE(body->ContainsRect({rect.Right + 1, 0, 1600, 1200}));
}

TEST_F(VerticalRunningTitleHypothesesFinder, FindsWordsThatAreVertical) {
    const CSRect rect(maker.AddVertWord(1500, 300, u"titleofthebook"));
    find();
    EXPECT_TRUE(Left.IsEmpty());
    ASSERT_EQ(Right.Size(), 1);
    EXPECT_EQ(Right.First()->GetRect(), rect);
}

TEST_F(VerticalRunningTitleHypothesesFinder, NoTitleStandsBetweenRulesOfOneLength) {
    addSidewaysLetters(100, 12);
    // The rules lie above the first letter, at 300, and below the last, at 630, and both run from
    // 50 to 380.
    maker.AddHorzRule(50, 250, 380);
    maker.AddHorzRule(50, 700, 380);
    find();
    EXPECT_TRUE(Left.IsEmpty());
}

TEST_F(VerticalRunningTitleHypothesesFinder, IdeographsStandAboveEachOtherInAnyText) {
    addSidewaysLetters(100, 12);
    // These are the letters that give a left title in the first test; only the kind of language
    // differs.
    maker.Description.LanguageKind = 4;
    find();
    EXPECT_TRUE(Left.IsEmpty());
}
