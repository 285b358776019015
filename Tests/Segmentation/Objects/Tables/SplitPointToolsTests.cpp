/*
 * Checks free functions that work on cuts and on tables made of them. Some compare two cuts or
 * judge a single one, others look at the words in table cells or in text lines, and the rest sort,
 * merge or divide arrays of cuts. The array functions change their arguments in place, so those
 * tests look both at what was taken out and at what was left. Small helpers build cuts and reduce
 * arrays to positions or pointers for comparison.
 */
#include "Objects/Tables/SplitPointTools.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The two edges across the cut come first, then its extent. For makeHorz that means top and bottom
// before left and right, which is not the order of a rectangle.
Kst::CPtr<CSplitPoint> makeVert(int left, int right, int top = 0, int bottom = 100, unsigned kind = SPK_WhiteGap) {
    return new CSplitPoint(true, {left, top, right, bottom}, kind);
}

Kst::CPtr<CSplitPoint> makeHorz(int top, int bottom, int left = 0, int right = 100, unsigned kind = SPK_WhiteGap) {
    return new CSplitPoint(false, {left, top, right, bottom}, kind);
}

// The same distance on both sides makes the position of a cut exactly the given number.
CSplitPoints makeHorzs(const std::vector<int>& positions, int halfThickness = 1) {
    CSplitPoints splitPoints;
    for (const int position : positions)
        splitPoints.Add(makeHorz(position - halfThickness, position + halfThickness));
    return splitPoints;
}

// Comparing pointers shows that the very same objects were passed on, not equal copies.
std::vector<CSplitPoint*> getPointers(const CSplitPoints& splitPoints) {
    std::vector<CSplitPoint*> pointers;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        pointers.push_back(splitPoint.Ptr());
    return pointers;
}

std::vector<int> getPositions(const CSplitPoints& splitPoints) {
    Kst::CArray<int> positions;
    GetSplitPointPositions(splitPoints, positions);
    return {positions.begin(), positions.end()};
}

}

TEST(SplitPointTools, CoincideWhenEachLiesWhereTheOtherIs) {
    // The position of each cut must lie in the band of the other, with the far edge excluded. For
    // 10 to 20 and 14 to 24 the positions 15 and 19 both fit. In the last case 11 lies within 10
    // to 40, but 25 is not within 10 to 12.
    const struct {
        CSRect First, Second; // columns of two vertical cuts
        bool DoCoincide;
    } cases[] = {{{10, 0, 20, 9}, {14, 0, 30, 9}, false}, // at 15 and 22
        {{10, 0, 20, 9}, {14, 0, 24, 9}, true}, {{10, 0, 20, 9}, {15, 0, 25, 9}, false}, // 20 is not in 10..20
        {{10, 0, 20, 9}, {11, 0, 27, 9}, true}, {{10, 0, 40, 9}, {10, 0, 12, 9}, false}};
    for (const auto& test : cases) {
        const CSplitPoint first(true, test.First, SPK_WhiteGap);
        const CSplitPoint second(true, test.Second, SPK_WhiteGap);
        EXPECT_EQ(DoSplitPointsCoincide(first, second), test.DoCoincide) << test.Second.Left;
        // The answer must not depend on the order of the arguments.
        EXPECT_EQ(DoSplitPointsCoincide(second, first), test.DoCoincide) << test.Second.Left;
    }
    EXPECT_TRUE(Support::IsInternalError([] { DoSplitPointsCoincide(*makeVert(0, 9), *makeHorz(0, 9)); }));
}

TEST(SplitPointTools, CrossWithinTheTolerance) {
    const Kst::CPtr<CSplitPoint> column = makeVert(48, 52, 20, 80);
    // The position of the row must lie from 20 less the tolerance up to, but not including, 80
    // plus the tolerance. With 3 that admits 17 but neither 16 nor 83. The thickness of the row
    // does not help: at 16 it reaches to 18 and still misses.
    const struct {
        int Position, Left, Tolerance;
        bool DoCross;
    } cases[] = {{20, 0, 0, true}, {80, 0, 0, false}, {80, 0, 1, true}, {83, 0, 3, false}, {17, 0, 3, true},
        {16, 0, 3, false}, {50, 51, 0, false}, {50, 51, 1, true}, {50, 50, 0, true}};
    for (const auto& test : cases) {
        const Kst::CPtr<CSplitPoint> row = makeHorz(test.Position - 2, test.Position + 2, test.Left);
        EXPECT_EQ(DoSplitPointsCross(*column, *row, test.Tolerance), test.DoCross) << test.Position;
        // The same column is passed twice and counted twice.
        EXPECT_EQ(CountCrossingSplitPoints(*row, {column, column}, test.Tolerance), test.DoCross ? 2 : 0);
    }
}

TEST(SplitPointTools, ShortHorizontalCuts) {
    const CSRect rect(0, 0, 150, 50);
    const auto isShort = [&rect](const Kst::CArray<CSplitPointPart>& parts) {
        return IsShortHorzSplitPoint(CSplitPoint(false, parts), rect);
    };
    const auto makePart = [](int left, int right) { return CSplitPointPart{{left, 10, right, 12}, SPK_WhiteGap}; };
    // For a single part the limit is half of the width: 74 of 150 is short and 75 is not.
    EXPECT_TRUE(isShort({makePart(0, 74)}));
    EXPECT_FALSE(isShort({makePart(0, 75)}));
    // These two parts together span 0 to 100, more than half of the width, and the covered length
    // decides: 20 + 17 = 37 is short, 20 + 18 = 38 is not.
    EXPECT_TRUE(isShort({makePart(0, 20), makePart(83, 100)})); // 37 of 150
    EXPECT_FALSE(isShort({makePart(0, 20), makePart(82, 100)}));
    // The union is 30 + 1 = 31; adding up the parts would give 41, which is over the limit.
    EXPECT_TRUE(isShort({makePart(0, 20), makePart(10, 30), makePart(99, 100)})); // overlaps count once
    EXPECT_FALSE(IsShortHorzSplitPoint(*makeVert(0, 2, 0, 9), rect));
}

TEST(SplitPointTools, RulesOverAnInterval) {
    const auto covers = [](unsigned kind, int gapEnd, int from, int to) {
        // The first part always runs from 0 to 10, and gapEnd is where the second one starts, so
        // 12 leaves a hole of 2.
        const CSplitPoint splitPoint(true, {{{0, 0, 2, 10}, SPK_BlackSeparator}, {{0, gapEnd, 2, 20}, kind}});
        return DoSplitPointPartsCoverInterval(splitPoint, from, to);
    };
    EXPECT_TRUE(covers(SPK_DottedSeparator, 10, 5, 15));
    EXPECT_FALSE(covers(SPK_DottedSeparator, 12, 5, 15));
    EXPECT_TRUE(covers(SPK_DottedSeparator, 12, 5, 9));
    EXPECT_FALSE(covers(SPK_GradientSeparator, 10, 5, 15));
    // Both parts together reach 20, yet an interval up to 20 is not covered: it has to end before
    // the last part does.
    EXPECT_FALSE(covers(SPK_DottedSeparator, 10, 5, 20));
}

// One word reaches to the limit in each of the first `wordsCount` columns.
TEST(SplitPointTools, RowsWithoutColumns) {
    // Cuts stand 50 apart, and the words of a row end 20 below its top. A limit of bottom - 1
    // therefore lets them pass the limit by one, while with bottom they just touch it and do no
    // harm.
    const auto isFree = [](unsigned kind, int columnsCount, int wordsCount, int row, int bottomLimit) {
        Support::CTableMaker maker({0, 0, 1000, 90});
        maker.Kind = kind;
        std::vector<int> columns;
        for (int i = 1; i <= columnsCount; i++)
            columns.push_back(50 * i);
        const Kst::CPtr<CTableStructure> table = maker.Make(columns, {30, 60});
        for (int i = 0; i < wordsCount; i++)
            Support::GetCellAt(*table, 50 * i + 10, 30 * row + 10)
                .SetContentRect({50 * i + 5, 30 * row + 5, 50 * i + 45, 30 * row + 20});
        // The grid has to be updated after the contents of the cells change and before the row is
        // judged.
        table->UpdateGrid();
        return IsRowFreeOfVertSplits(*table, row, 3, bottomLimit);
    };
    for (const int row : {0, 1, 2}) {
        const int bottom = 30 * row + 20;
        EXPECT_TRUE(isFree(SPK_WhiteGap, 7, 1, row, bottom - 1)) << row;
        EXPECT_FALSE(isFree(SPK_WhiteGap, 7, 2, row, bottom - 1)) << row;
        // With 7 cuts one word past the limit is tolerated and two are not; 8 cuts tolerate two,
        // and 17 still do not tolerate three.
        EXPECT_TRUE(isFree(SPK_WhiteGap, 7, 2, row, bottom)) << row;
        EXPECT_TRUE(isFree(SPK_WhiteGap, 8, 2, row, bottom - 1)) << row;
        EXPECT_FALSE(isFree(SPK_WhiteGap, 17, 3, row, bottom - 1)) << row;
        // Drawn cuts keep the row from being free even without a single word.
        EXPECT_FALSE(isFree(SPK_BlackSeparator, 7, 0, row, bottom)) << row;
    }
    EXPECT_FALSE(IsRowFreeOfVertSplits(*Support::CTableMaker({0, 0, 100, 50}).Make({50}, {}), 0, 3, 50));
}

TEST(SplitPointTools, WhiteGapsBetweenWordsOfCells) {
    const Kst::CPtr<CTableStructure> table = Support::CTableMaker({0, 0, 300, 60}).Make({100, 200}, {30});
    const auto getGap = [&table](int index) {
        // Cells are filled between the calls, so the grid is brought up to date before each
        // reading.
        table->UpdateGrid();
        return GetTableSplitPointWhiteGap(*table->GetGrid().GetVertSplits()[index]);
    };
    EXPECT_EQ(getGap(0), -1);
    Support::GetCellAt(*table, 10, 10).SetContentRect({10, 5, 70, 20});
    Support::GetCellAt(*table, 10, 40).SetContentRect({10, 35, 80, 50});
    // Words on one side alone give no gap.
    EXPECT_EQ(getGap(0), -1);
    Support::GetCellAt(*table, 110, 10).SetContentRect({104, 5, 180, 20});
    // The gap runs from the rightmost word on the left to the leftmost on the right, over all
    // rows: 104 - 80 = 24, although the 80 comes from the other row.
    EXPECT_EQ(getGap(0), 24);
    EXPECT_EQ(GetMedianSplitPointWhiteGap(*table, true), 24);
    Support::GetCellAt(*table, 210, 40).SetContentRect({181, 35, 280, 50});
    // The words are 181 - 180 = 1 apart, but the cut is 2 wide.
    EXPECT_EQ(getGap(1), 2); // not less than the cut itself
    EXPECT_EQ(GetMedianSplitPointWhiteGap(*table, true), 24);
    // The only horizontal cut has words ending at 20 above it and starting at 35 below.
    EXPECT_EQ(GetMedianSplitPointWhiteGap(*table, false), 15);
}

TEST(SplitPointTools, RulesThroughText) {
    Support::CPageMaker maker;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const auto isCrossed = [&page](const std::vector<CSRect>& words, unsigned kind) {
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        for (const CSRect& rect : words) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            // The words get the best quality and the worst second quality, and each forms a line
            // of its own.
            word->SetQuality(CQuality::BestQuality);
            word->SetSecondQuality(CQuality::WorstQuality);
            lines->AddObject(new CLineFragment(word.Ptr()));
        }
        return IsExplicitHorzSplitPointCrossedByText(
            *lines, *page->GetExtractedObjects(), *makeHorz(30, 32, 0, 500, kind));
    };
    // Two separate words from 20 to 40 pass through the rule at 30 to 32. The checks below take
    // away one condition at a time: a drawn kind, a space between the words, and a second word
    // that reaches below the rule.
    EXPECT_TRUE(isCrossed({{10, 20, 90, 40}, {110, 20, 190, 40}}, SPK_BlackSeparator));
    EXPECT_FALSE(isCrossed({{10, 20, 90, 40}, {110, 20, 190, 40}}, SPK_WhiteGap));
    EXPECT_FALSE(isCrossed({{10, 20, 90, 40}, {90, 20, 190, 40}}, SPK_BlackSeparator)); // one piece
    EXPECT_FALSE(isCrossed({{10, 20, 90, 40}, {110, 20, 190, 32}}, SPK_BlackSeparator)); // an underline
}

TEST(SplitPointTools, BordersOfATable) {
    const CSRect table(0, 100, 100, 200);
    const struct {
        std::vector<int> Positions;
        int LineHeight;
        int Top, Bottom; // -1: none
        // How far a cut may lie from the edge depends on the line height: with 10 a distance of 7
        // is accepted and 8 is not, with 11 also 8. A cut that is near enough to both edges, such
        // as 150 with a line height of 100, becomes the top border and is not used twice.
        std::vector<int> Inner;
    } cases[] = {{{}, 10, -1, -1, {}}, {{100, 150, 200}, 10, 100, 200, {150}}, {{107, 150, 193}, 10, 107, 193, {150}},
        {{108, 150, 192}, 10, -1, -1, {108, 150, 192}}, {{108, 192}, 11, 108, 192, {}}, {{100}, 10, 100, -1, {}},
        {{150}, 100, 150, -1, {}}};
    for (const auto& test : cases) {
        CSplitPoints splitPoints = makeHorzs(test.Positions);
        Kst::CPtr<CSplitPoint> top;
        Kst::CPtr<CSplitPoint> bottom;
        ExtractHorzBorderSplitPoints(table, test.LineHeight, splitPoints, top, bottom);
        EXPECT_EQ(top == nullptr ? -1 : top->GetPosition(), test.Top);
        EXPECT_EQ(bottom == nullptr ? -1 : bottom->GetPosition(), test.Bottom);
        // Cuts taken as borders leave the array, and the others keep their order.
        EXPECT_EQ(getPositions(splitPoints), test.Inner);
    }

    CSplitPoints columns = {
        makeVert(105, 107, 100, 200), makeVert(106, 108, 100, 200)}; // less may be cut off at the sides
    Kst::CPtr<CSplitPoint> left;
    Kst::CPtr<CSplitPoint> right;
    ExtractVertBorderSplitPoints({100, 100, 300, 200}, 10, columns, left, right);
    // Both columns lie close to the left edge, but one is taken and the other stays in the array.
    EXPECT_EQ(left->GetPosition(), 106);
    EXPECT_EQ(right, nullptr);
    EXPECT_EQ(getPositions(columns), std::vector<int>({107}));
}

TEST(SplitPointTools, NamesOfOneLetterAreNoBorder) {
    // Adding 0u makes the single enumerator unsigned, as the braced list of a range-based loop
    // needs one common type.
    for (const unsigned kinds : {0u + SPK_WhiteGap, SPK_WhiteGap | SPK_NamesGap}) {
        CSplitPoints columns = {new CSplitPoint(true, {104, 100, 107, 200}, kinds)};
        Kst::CPtr<CSplitPoint> left;
        Kst::CPtr<CSplitPoint> right;
        ExtractVertBorderSplitPoints({100, 100, 300, 200}, 10, columns, left, right);
        EXPECT_EQ(left == nullptr, kinds != SPK_WhiteGap);
        // A cut that is refused as a border must stay in the array, so that it is not lost.
        EXPECT_EQ(columns.IsEmpty(), kinds == SPK_WhiteGap);
    }
}

TEST(SplitPointTools, SortedLists) {
    // New cuts go in before the first or between existing ones, but not behind the last. In the
    // fourth case 21 is dropped because 20 has just been inserted next to it. A list with a single
    // cut takes in nothing, so 5 is lost there though it was accepted before 10 in the second
    // case.
    const struct {
        std::vector<int> Sorted, New, Result;
    } cases[] = {{{10, 50, 90}, {}, {10, 50, 90}}, {{10, 50, 90}, {5, 30, 70}, {5, 10, 30, 50, 70, 90}},
        {{10, 50, 90}, {11, 49, 95}, {10, 50, 90}}, // too close, behind the last one
        {{10, 50, 90}, {20, 21, 30}, {10, 20, 30, 50, 90}}, {{10}, {5}, {10}}};
    for (const auto& test : cases) {
        CSplitPoints sorted = makeHorzs(test.Sorted);
        MergeSplitPointsIntoSortedArray(makeHorzs(test.New), sorted);
        EXPECT_EQ(getPositions(sorted), test.Result);
    }

    CSplitPoints target = makeHorzs({10, 30, 30});
    // The pointer marks one of two cuts at 30, which positions alone could not tell apart.
    const Kst::CPtr<CSplitPoint> last = target.Last();
    // Unlike the function above, this merge drops nothing: equal positions stay side by side, and
    // 40 goes behind the last.
    MergeSortedSplitPointArrays(target, makeHorzs({5, 30, 40}));
    EXPECT_EQ(getPositions(target), std::vector<int>({5, 10, 30, 30, 30, 40}));
    EXPECT_EQ(target[4], last); // behind the equal one that came
}

TEST(SplitPointTools, SortsByKindAndDirection) {
    const CSplitPoints all = {makeVert(0, 2, 0, 9, SPK_BlackSeparator), makeHorz(0, 2, 0, 9, SPK_WhiteRect),
        makeVert(5, 7, 0, 9, SPK_CellWhiteGap), makeHorz(5, 7, 0, 9, SPK_ObjectsLine)};
    CSplitPoints drawn;
    CSplitPoints white;
    // The cut of kind SPK_CellWhiteGap ends up in neither array.
    SeparateExplicitSplitPoints(all, drawn, white);
    EXPECT_EQ(getPointers(drawn), getPointers({all[0], all[3]}));
    EXPECT_EQ(getPointers(white), getPointers({all[1]}));

    CSplitPoints horz;
    CSplitPoints vert;
    SeparateSplitPointsByOrientation(all, horz, vert);
    EXPECT_EQ(getPointers(horz), getPointers({all[1], all[3]}));
    EXPECT_EQ(getPointers(vert), getPointers({all[0], all[2]}));

    // The function removes what it takes, so it works on a copy. The cell gap that was left out
    // above remains in rest here.
    CSplitPoints rest = all;
    CSplitPoints taken;
    ExtractExplicitSplitPoints(rest, taken);
    EXPECT_EQ(getPointers(taken), getPointers(drawn));
    EXPECT_EQ(getPointers(rest), getPointers({all[1], all[2]}));
}
