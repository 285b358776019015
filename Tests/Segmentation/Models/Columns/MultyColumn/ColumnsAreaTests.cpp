/*
 * Checks how the area for even columns is measured and divided. Prepare finds the text and its
 * measures, and then the gaps between words and lines tell which numbers of columns are worth
 * trying; slots and the band of the columns are built on that. Most tests draw a page, call
 * Prepare and ask for one result. Others pass coordinates straight to the helper functions, or set
 * the text rectangle and measures themselves, so that each pixel can be followed.
 */
#include "Models/Columns/MultyColumn/ColumnCounts.h"
#include "Models/Columns/MultyColumn/ColumnsBand.h"
#include "Models/Columns/MultyColumn/EvenSlots.h"
#include "Support/PageProxy.h"
#include "TestArea.h"
#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// A page that tells nothing but where its words are.
class CPageOfWords : public Support::CPageProxy {
public:
    // Asks the base class by name for the extracted objects. The override would return the member
    // objects, which is still being initialized here.
    CPageOfWords()
        : CPageProxy(Support::CPageMaker().Build()), objects(new CObjects(CPageProxy::GetExtractedObjects())) {}
    // Words have to be added before a context with page cuts is made from the page, or the cuts
    // would not know them.
    void AddWord(const CSRect& rect) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
        word->SetQuality(CQuality::BestQuality);
        objects->Words->AddObject(word.Ptr());
    }
    IExtractedObjects* GetExtractedObjects() const override { return objects.Ptr(); }

private:
    // Replaces the words and leaves the rest to the source, an empty page, so there are no
    // separators to lean on.
    struct CObjects : Support::CExtractedObjectsProxy {
        explicit CObjects(IExtractedObjects* source)
            : CExtractedObjectsProxy(Kst::CPtr<IExtractedObjects>(source)), Words(new CWordFragments) {}
        const CWordFragments& GetWordFragments() const override { return *Words; }
        // The pointer is fixed but the list behind it can grow, which AddWord relies on.
        const Kst::CPtr<CWordFragments> Words;
    };
    const Kst::CPtr<CObjects> objects;
};

}

TEST(ColumnsArea, TriesTheNumbersOfColumnsThatGapsSpeakFor) {
    const struct {
        std::function<void(Support::CPageMaker&)> Draw;
        std::vector<int> Counts;
    } cases[] = {
        {[](auto& maker) { Support::AddEvenColumns(maker, 1); }, {}},
        {[](auto& maker) { Support::AddEvenColumns(maker, 2); }, {2}},
        {[](auto& maker) { Support::AddEvenColumns(maker, 3); }, {3}},
        {[](auto& maker) { Support::AddEvenColumns(maker, 4); }, {4}}, // and not 2
        // Under a text over the whole width
        {[](auto& maker) {
             // Six lines across the full width close the gap at the top; the two columns begin at
             // 500. The gap need not run through the whole page to be found.
             maker.AddColumn(100, 100, 1500, 6);
             Support::AddEvenColumns(maker, 2, 500, 12);
         },
            {2}},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        test.Draw(maker);
        Support::CTestArea page(maker);
        ASSERT_TRUE(page.Area.Prepare());
        unsigned expectedCounts = 0;
        // Bit n stands for n columns: {2} becomes 4 and {4} becomes 16. Comparing the whole mask
        // also catches numbers that should not be tried.
        for (const int count : test.Counts)
            expectedCounts |= 1u << count;
        page.Area.FindColumnCounts();
        EXPECT_EQ(page.Area.ColumnCounts, expectedCounts) << &test - cases;
    }
}

TEST(ColumnsArea, NeedsRoomForTwoColumns) {
    Support::CPageMaker maker;
    // 120 pixels are too narrow to be divided. The empty page below fails in the same way instead
    // of yielding an empty area.
    maker.AddColumn(100, 100, 220, 20);
    EXPECT_FALSE(Support::CTestArea(maker).Area.Prepare());
    EXPECT_FALSE(Support::CTestArea(Support::CPageMaker()).Area.Prepare());
}

TEST(ColumnsArea, IsNotWidenedBySpecks) {
    // The speck stands at x 80, left of the text at 100. At 4 pixels it is ignored, at 5 it moves
    // the edge of the text.
    for (const auto& [size, left] : {std::pair(4, 100), std::pair(5, 80)}) {
        Support::CPageMaker maker;
        Support::AddEvenColumns(maker, 2);
        maker.Description.Words.push_back({{80, 500, 80 + size, 500 + size}, u"x", 100});
        Support::CTestArea page(maker);
        ASSERT_TRUE(page.Area.Prepare());
        EXPECT_EQ(page.Area.TextRect.Left, left) << size;
    }
}

TEST(ColumnsArea, MeasuresTextByItsWidth) {
    // Without blocks the resolution decides: 12 points.
    const CPageTextMeasures scanned = CalculatePageTextMeasures({}, 300, false);
    // 12 points of 1/72 inch are 50 pixels at 300 dots per inch. The gaps follow from that height:
    // 1.5 and 2 times for a scan, a third (cut to 16) and once for a digital page.
    EXPECT_EQ(std::tie(scanned.TextHeight, scanned.LineGap, scanned.WordGap), std::make_tuple(50, 75, 100));
    const CPageTextMeasures digital = CalculatePageTextMeasures({}, 300, true);
    EXPECT_EQ(std::tie(digital.TextHeight, digital.LineGap, digital.WordGap), std::make_tuple(50, 16, 50));
}

TEST(ColumnCounts, MeasureTheTallestWhiteInEachColumnOfPixels) {
    Kst::CArray<int> profile;
    // Right and lower edges are exclusive, so x 12 is met by the first two rectangles and keeps
    // just the 20 pixels from 130 to 150. At x 13 white is left from 100 to 120 and from 130 to
    // 200; the taller piece, 70, counts and not the sum of 90.
    ComputeVerticalGapProfile(
        {10, 100, 15, 200}, {{11, 100, 13, 130}, {12, 150, 13, 200}, {13, 120, 14, 130}}, profile);
    const std::vector<int> expected = {100, 70, 20, 70, 100};
    EXPECT_TRUE(std::ranges::equal(profile, expected));
}

TEST(ColumnCounts, MarkPlacesAmongTallGaps) {
    const Kst::CArray<int> profile = {9, 0, 9, 9, 9, 9, 0, 0, 9, 0};
    const auto mark = [&profile](int tolerance) {
        Kst::CArray<bool> marks;
        MarkGapColumns(profile, 5, tolerance, {4, 5}, marks);
        std::string text;
        for (const bool isMarked : marks)
            text += isMarked ? '1' : '0';
        return text;
    };
    // Gaps of at least 5 are tall. Place 1 has none itself but two tall neighbours, which is
    // enough; place 6 has one and is left out. The outermost places lack a neighbour.
    EXPECT_EQ(mark(3), "0111110000"); // the place with its neighbours: 2.4 of 3 are 2
    // Fits a window from one place before to two after, in which 3.2 of 4 are cut to 3: places 3
    // to 6 hold three tall gaps and mark place 4, places 4 to 7 just two.
    EXPECT_EQ(mark(4), "0111100000");
    EXPECT_EQ(mark(2), "0000000000");
}

TEST(EvenSlots, KeepWhatSpansTheColumnsApart) {
    const struct {
        std::function<void(Support::CPageMaker&)> Draw;
        int GroupsCount; // -1: no slots
    } cases[] = {
        {[](auto& maker) { Support::AddEvenColumns(maker, 2); }, 0},
        {[](auto& maker) { Support::AddEvenColumns(maker, 3); }, -1},
        {[](auto& maker) { maker.AddColumn(100, 100, 1500, 20); }, -1},
        {[](auto& maker) { // a text above
             maker.AddColumn(100, 100, 1500, 5);
             Support::AddEvenColumns(maker, 2, 450, 12);
         },
            1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        test.Draw(maker);
        Support::CTestArea page(maker);
        ASSERT_TRUE(page.Area.Prepare());
        CEvenSlots slots;
        // Two slots are asked for in each case, so three columns and a solid text must both be
        // refused. The text above two columns is no obstacle; it becomes a group.
        ASSERT_EQ(CEvenSlotsBuilder(page.Area, 2).Build(slots), test.GroupsCount != -1) << &test - cases;
        if (test.GroupsCount == -1)
            continue;
        EXPECT_EQ(slots.Groups.Size(), test.GroupsCount);
        ASSERT_EQ(slots.Slots.Size(), 2);
        // Slots come from left to right and leave white between them.
        EXPECT_LT(slots.Slots[0].Rect.Right, slots.Slots[1].Rect.Left);
    }
}

// Four columns, their gaps 20 wide, and no white separator: the words alone tell.
TEST(ColumnCounts, FollowTheGapsBetweenWords) {
    const Kst::CPtr<CPageOfWords> page = new CPageOfWords;
    // Twenty rows of words, 20 high with 10 pixels of white. The gaps are centred at 100, 200 and
    // 300, the quarters of the width of 400.
    for (int top = 0; top < 600; top += 30) {
        for (const auto& [left, right] : {std::pair(0, 90), {110, 190}, {210, 290}, {310, 400}})
            page->AddWord({left, top, right, top + 20});
    }
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
    CColumnsArea area(context);
    // Set by hand in place of Prepare, to match the words above exactly.
    area.TextRect = {0, 0, 400, 600};
    area.Measures = {20, 30, 40};
    // The middle gap also halves the width, so two columns are possible besides four. Counts given
    // in the second argument are left out of the answer.
    EXPECT_EQ(FindPossibleColumnCounts(area, 0), 1u << 2 | 1u << 4);
    EXPECT_EQ(FindPossibleColumnCounts(area, 1u << 4), 1u << 2);
}

// A rule belongs to the columns up to nine text heights above them, or three below.
TEST(ColumnsBand, TakesInTheRulesAroundTheColumns) {
    // Distances come in halves of the text height: 17 and 5 mean 8.5 above and 2.5 below, just
    // inside the limits of 9 and 3, while 19 and 7 mean 9.5 and 3.5, just outside.
    const auto find = [](int above, int below) {
        Support::CPageMaker maker;
        Support::AddEvenColumns(maker, 2, 400, 12);
        Support::CTestArea textOnly(maker);
        // An ASSERT would not compile here, since it returns nothing and the lambda returns a
        // pair.
        EXPECT_TRUE(textOnly.Area.Prepare());
        const CSRect text = textOnly.Area.TextRect;
        const int textHeight = textOnly.Area.Measures.TextHeight;
        maker.AddHorzRule(200, text.Top - above * textHeight / 2, 1400);
        maker.AddHorzRule(200, text.Bottom + below * textHeight / 2, 1400);
        Support::CTestArea page(maker);
        EXPECT_TRUE(page.Area.Prepare());
        // Puts back the rectangle measured without the rules, so that if the band reaches beyond
        // the text, it was FindColumnsBand that took them in and not Prepare.
        page.Area.TextRect = text;
        CColumnsBand band;
        EXPECT_TRUE(FindColumnsBand(page.Area, band));
        return std::pair(band.Columns.Top<text.Top, band.Columns.Bottom> text.Bottom);
    };
    EXPECT_EQ(find(17, 5), std::pair(true, true));
    EXPECT_EQ(find(19, 7), std::pair(false, false));
}
