/*
 * Checks where the bound between columns is placed for a given x, on pages made of words, white
 * separators and rules. CPage collects the objects through chained calls, and CreateBound sorts
 * the words and passes everything to the creator. The tests go from an almost empty page through
 * straight, skewed and closing gaps to the cases where a white separator or a long rule decides
 * the place.
 */
#include "Finders/ColumnGaps/IntercolumnBoundCreator.h"

#include <gtest/gtest.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace {

using namespace Folian;

const CPageTextMeasures Measures = {20, 20, 24};
// At this resolution an inch is 300 pixels, which the test of rules depends on.
constexpr int Resolution = 300;

// Words and separators of a page, and the bound near x.
class CPage {
public:
    bool HasWideSpacing = false;
    // A bound that nothing stops runs over the full height, hence the rows 0-1200 in the tests.
    CSRect Rect = {0, 0, 1000, 1200};

    CPage& AddWord(const CSRect& rect, int quality = 1024) {
        words.Add(new CWordFragment(rect));
        words.Last()->SetQuality(quality);
        words.Last()->SetSecondQuality(0);
        objects.Add(words.Last());
        return *this;
    }
    // Lines of one word each, 20 high and 40 apart.
    CPage& AddLines(int left, int right, int top, int count) {
        for (int i = 0; i < count; i++)
            AddWord(CSRect(left, top + 40 * i, right, top + 40 * i + 20));
        return *this;
    }
    CPage& AddRule(const CSRect& rect) {
        rules.Add(new CBlackSeparator(rect, true, 1024));
        objects.Add(rules.Last());
        return *this;
    }
    CPage& AddWhite(const CSRect& rect) {
        whiteSeparators.Add(new CWhiteSeparator(rect, true, 1024));
        objects.Add(whiteSeparators.Last());
        return *this;
    }

    Kst::CPtrOwner<CIntercolumnsBound> CreateBound(int x) {
        // Tests add words column by column, so they are sorted by position before the creator gets
        // them. More words may be added between two calls.
        SortRectObjectsByPosition(words, true);
        return CIntercolumnBoundCreator(Resolution, HasWideSpacing)
            .CreateBound(x, Rect, words, whiteSeparators, rules, {}, Measures);
    }
    // The white between the columns of a bound, as the left and right limit of each band of rows.
    std::string GetCorridor(int x) {
        const Kst::CPtrOwner<CIntercolumnsBound> bound = CreateBound(x);
        if (!bound)
            return "none";
        std::string text;
        // One interval stands for the whole bound, so for a bent bound it covers the full range of
        // x.
        const CShortInterval& interval = bound->GetInterval();
        text += std::to_string(interval.Begin) + "-" + std::to_string(interval.End);
        text += " rows " + std::to_string(bound->GetTop()) + "-" + std::to_string(bound->GetBottom());
        return text;
    }

private:
    // Owns the objects; the arrays below hold plain pointers to the same ones, sorted by type.
    Kst::CArray<Kst::CPtr<CRectangularObject>> objects;
    Kst::CArray<CWordFragment*> words;
    Kst::CArray<CBlackSeparator*> rules;
    Kst::CArray<CWhiteSeparator*> whiteSeparators;
};

TEST(IntercolumnBoundCreator, GoesStraightDownBesideASingleWord) {
    EXPECT_EQ(CPage().GetCorridor(500), "500-501 rows 0-1200");
    // The word covers x 500 and the bound goes round its nearer end: 600 is 100 away and 300 is
    // 200 away. In the next case 450 is nearer than 900.
    EXPECT_EQ(CPage().AddWord({300, 100, 600, 120}).GetCorridor(500), "601-602 rows 0-1200");
    EXPECT_EQ(CPage().AddWord({450, 100, 900, 120}).GetCorridor(500), "449-450 rows 0-1200");
    EXPECT_EQ(CPage().AddWord({500, 100, 600, 120}).GetCorridor(500), "500-501 rows 0-1200") << "beside the word";
}

TEST(IntercolumnBoundCreator, FollowsTheWhite) {
    CPage page;
    page.AddLines(100, 480, 100, 25).AddLines(520, 900, 100, 25);
    // The white lies between 480 and 520. From 505 the bound goes to its middle, and so it does
    // from 530, which is 10 pixels inside the right column.
    EXPECT_EQ(page.GetCorridor(505), "499-500 rows 0-1200");
    EXPECT_EQ(page.GetCorridor(530), "500-501 rows 0-1200");
    EXPECT_EQ(page.GetCorridor(300), "none") << "in the middle of a column";

    // On a skewed page the gap moves to the left on its way down, more than it is wide.
    CPage skewedPage;
    // Five blocks of 5 lines, each 15 further to the left. The gap is 480 to 520 at the top and
    // 420 to 460 at the bottom, so no straight vertical line stays in the white.
    for (int i = 0; i < 5; i++)
        skewedPage.AddLines(100, 480 - 15 * i, 100 + 200 * i, 5).AddLines(520 - 15 * i, 900, 100 + 200 * i, 5);
    const Kst::CPtrOwner<CIntercolumnsBound> bound = skewedPage.CreateBound(480);
    ASSERT_TRUE(bound);
    EXPECT_EQ(bound->GetTop(), 0);
    EXPECT_EQ(bound->GetBottom(), 1200);
    EXPECT_EQ(bound->GetQuality(), 1024) << "it crosses no word";
    // The interval has to reach into the gaps of both the first and the last block.
    EXPECT_LT(bound->GetInterval().Begin, 460);
    EXPECT_GT(bound->GetInterval().End, 480);
}

TEST(IntercolumnBoundCreator, EndsWhereTheWhiteCloses) {
    CPage page;
    // The columns end at 680, and from 700 on the lines run across the gap.
    page.AddLines(100, 480, 100, 15).AddLines(520, 900, 100, 15).AddLines(100, 900, 700, 10);
    const Kst::CPtrOwner<CIntercolumnsBound> bound = page.CreateBound(500);
    ASSERT_TRUE(bound);
    EXPECT_EQ(bound->GetTop(), 0);
    EXPECT_GT(bound->GetBottom(), 500);
    EXPECT_LT(bound->GetBottom(), 800);
}

TEST(IntercolumnBoundCreator, BeginsAtTheBestWhiteSeparator) {
    // Two gaps in reach: the separator decides for the narrower one.
    CPage page;
    page.AddLines(100, 480, 100, 25).AddLines(500, 540, 100, 25).AddLines(570, 900, 100, 25);
    // The gaps are 480 to 500 and 540 to 570, and x 520 is in the word column between them.
    // Without a separator the wider one wins, with its middle near 555; the separator from 482 to
    // 498 then draws the bound to 490.
    EXPECT_EQ(page.GetCorridor(520), "554-555 rows 0-1200");
    page.AddWhite({482, 100, 498, 1080});
    EXPECT_EQ(page.GetCorridor(520), "490-491 rows 0-1200");
}

TEST(IntercolumnBoundCreator, ARuleOfAnInchDecides) {
    CPage page;
    page.AddLines(100, 480, 100, 25).AddLines(520, 900, 100, 25);
    // 299 rows high, one less than an inch, so the white between the columns still decides.
    page.AddRule({700, 200, 704, 499});
    EXPECT_EQ(page.GetCorridor(500), "499-500 rows 0-1200") << "a pixel too short";

    // It is in two pieces, and a third one was taken for a letter. The gaps between them are filled.
    page.AddRule({700, 550, 706, 900}).AddWord({701, 510, 708, 540});
    const Kst::CPtrOwner<CIntercolumnsBound> bound = page.CreateBound(500);
    ASSERT_TRUE(bound);
    EXPECT_TRUE(bound->IsFromSeparator());
    // The range of x over the three pieces: 700 from the rules and 708 from the word.
    EXPECT_EQ(bound->GetInterval(), CShortInterval(700, 708));
    EXPECT_EQ(bound->CreateRegionRightOf(1000, 0, 1200)->GetBoundingRect(), Kst::CRect(702, 0, 1000, 1200));
}

}
