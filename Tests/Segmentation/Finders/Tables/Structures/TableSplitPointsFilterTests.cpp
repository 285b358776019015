/*
 * Checks which proposed cuts of a table survive the filter, and where they end up. Rows and
 * columns are filtered in separate tests on an empty page, by length, kind and quality, and
 * another test passes both together to have the border rules taken out. Two helpers serve them:
 * one makes a filter for a fixed table of 400 by 200, the other turns the cuts kept into a list of
 * positions. The last test adds a line of text, since a cut can depend on what stands between it
 * and its neighbour.
 */
#include "Finders/Tables/Structures/TableSplitPointsFilter.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr CSRect Table(0, 0, 400, 200);
constexpr int LineHeight = 20;

CTableSplitPointsFilter makeFilter(const Scrivo::IPageObjects& page, const CLineFragments& lines) {
    return CTableSplitPointsFilter(Table, *page.GetPageInfo(), lines, LineHeight, 12);
}

std::vector<int> getPositions(const CSplitPoints& splitPoints) {
    // The positions are copied into a standard vector, so that they compare directly with the
    // expected lists.
    Kst::CArray<int> positions;
    GetSplitPointPositions(splitPoints, positions);
    return {positions.begin(), positions.end()};
}

}

TEST(TableSplitPointsFilter, RowCuts) {
    const struct {
        const char* What;
        std::vector<std::pair<CSRect, unsigned>> Cuts;
        // A cut lies in the middle of its rectangle, so 90 to 110 gives 100. White must be at
        // least one line height long: 19 fails and 20 passes. A black rule of 10 stays between two
        // full rules, where dots of that length do not. Rules at 90 to 92 and 101 to 103 join into
        // one at 96, but with the second at 108 to 110 both remain.
        std::vector<int> Positions;
    } cases[] = {{"usual", {{{0, 49, 400, 51}, SPK_BlackSeparator}, {{0, 90, 400, 110}, SPK_WhiteGap}}, {50, 100}},
        {"short white", {{{0, 90, 19, 110}, SPK_WhiteGap}}, {}},
        {"just long enough", {{{0, 90, 20, 110}, SPK_WhiteGap}}, {100}},
        {"short rule",
            {{{0, 99, 10, 101}, SPK_BlackSeparator}, {{0, 9, 400, 11}, SPK_BlackSeparator},
                {{0, 189, 400, 191}, SPK_BlackSeparator}},
            {10, 100, 190}},
        {"short dots",
            {{{0, 99, 10, 101}, SPK_DottedSeparator}, {{0, 9, 400, 11}, SPK_BlackSeparator},
                {{0, 189, 400, 191}, SPK_BlackSeparator}},
            {10, 190}},
        {"no kind that cuts", {{{0, 99, 400, 101}, SPK_CellWhiteGap}}, {}},
        {"rules of one border", {{{0, 90, 400, 92}, SPK_BlackSeparator}, {{0, 101, 400, 103}, SPK_BlackSeparator}},
            {96}},
        {"rules of two borders", {{{0, 90, 400, 92}, SPK_BlackSeparator}, {{0, 108, 400, 110}, SPK_BlackSeparator}},
            {91, 109}}};
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CLineFragments lines;
    for (const auto& test : cases) {
        CSplitPoints splitPoints;
        for (const auto& [rect, kind] : test.Cuts)
            splitPoints.Add(new CSplitPoint(false, rect, kind));
        CSplitPoints filtered;
        makeFilter(*page, lines).FilterHorzSplitPoints(splitPoints, filtered);
        EXPECT_EQ(getPositions(filtered), test.Positions) << test.What;
    }
}

TEST(TableSplitPointsFilter, ColumnCuts) {
    // The quality needed depends on the kind: a black rule passes at 102 and a white gap at 409,
    // while the edge still fails at 715. The low gap has 1024, so its height of 19 is what drops
    // it.
    const struct {
        const char* What;
        CSRect Rect;
        unsigned Kind;
        int Quality;
        bool IsKept;
    } cases[] = {{"weak rule", {99, 0, 101, 200}, SPK_BlackSeparator, 101, false},
        {"rule", {99, 0, 101, 200}, SPK_BlackSeparator, 102, true},
        {"weak gap", {90, 0, 110, 200}, SPK_WhiteGap, 408, false}, {"gap", {90, 0, 110, 200}, SPK_WhiteGap, 409, true},
        {"low", {90, 0, 110, 19}, SPK_WhiteGap, 1024, false},
        {"weak edge", {99, 0, 101, 200}, SPK_InvertedZoneEdge, 715, false}};
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CLineFragments lines;
    for (const auto& test : cases) {
        const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(true, test.Rect, test.Kind);
        splitPoint->SetQuality(test.Quality);
        CSplitPoints filtered;
        makeFilter(*page, lines).FilterVertSplitPoints({splitPoint}, filtered);
        EXPECT_EQ(filtered.Size(), test.IsKept ? 1 : 0) << test.What;
    }
    // This cut is a rule for 50 of its length and white for the other 40. At the same quality of
    // 60, the second argument alone decides whether it is weak.
    const Kst::CPtr<CSplitPoint> mixed =
        new CSplitPoint(true, {{{0, 0, 2, 50}, SPK_BlackSeparator}, {{0, 50, 2, 90}, SPK_WhiteGap}});
    mixed->SetQuality(60);
    EXPECT_TRUE(CTableSplitPointsFilter::IsWeakSplitPoint(*mixed, false));
    EXPECT_FALSE(CTableSplitPointsFilter::IsWeakSplitPoint(*mixed, true));
}

TEST(TableSplitPointsFilter, TakesTheBordersOut) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CLineFragments lines;
    // The first row cut and the second column cut lie on the edges of the table, so they must come
    // back as borders and be absent from the filtered lists.
    const CSplitPoints rows = {new CSplitPoint(false, {0, 0, 400, 2}, SPK_BlackSeparator),
        new CSplitPoint(false, {0, 99, 400, 101}, SPK_BlackSeparator)};
    const CSplitPoints columns = {new CSplitPoint(true, {198, 0, 202, 200}, SPK_BlackSeparator),
        new CSplitPoint(true, {398, 0, 400, 200}, SPK_BlackSeparator)};
    CSplitPoints horz;
    CSplitPoints vert;
    const CTableSplitPointsFilter::CBorders borders =
        makeFilter(*page, lines).FilterSplitPointsAndBorders(rows, columns, horz, vert);
    EXPECT_EQ(getPositions(horz), std::vector<int>({100}));
    EXPECT_EQ(getPositions(vert), std::vector<int>({200}));
    EXPECT_EQ(borders.Top->GetPosition(), 1);
    EXPECT_EQ(borders.Right->GetPosition(), 399);
    // A side with no cut on it gives a null border, so callers have to test for that before using
    // it.
    EXPECT_EQ(borders.Left, nullptr);
    EXPECT_EQ(borders.Bottom, nullptr);
}

TEST(TableSplitPointsFilter, KeepsCutsBesideANarrowColumnOfText) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    for (const bool hasText : {false, true}) {
        CLineFragments lines;
        // The text fills the whole width from 100 to 106 between the two cuts. That column is far
        // narrower than a line is high, and without text in it only one of the cuts is kept.
        if (hasText)
            lines.AddObject(new CLineFragment(new CWordFragment(CSRect(100, 50, 106, 70))));
        CSplitPoints splitPoints = {new CSplitPoint(true, {80, 0, 100, 200}, SPK_WhiteGap),
            new CSplitPoint(true, {106, 0, 126, 200}, SPK_WhiteGap)};
        // With the best quality neither cut can fail as weak, which leaves the column between them
        // to decide.
        for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
            splitPoint->SetQuality(CQuality::BestQuality);
        CSplitPoints filtered;
        makeFilter(*page, lines).FilterVertSplitPoints(splitPoints, filtered);
        EXPECT_EQ(filtered.Size(), hasText ? 2 : 1);
    }
}
