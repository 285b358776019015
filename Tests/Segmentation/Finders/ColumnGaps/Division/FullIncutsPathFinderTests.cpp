/*
 * Looks for the path that parts a column from a line of text running across the page above or
 * below it. The helper builds the page, lets CIntercolumnPathesFinder find the gap between the
 * columns, and gives that gap to the incuts finder as the right bound. The tests then vary the
 * height of the line and its distance to the text.
 */
#include "DivisionMaker.h"
#include "Finders/ColumnGaps/Division/FullIncutsPathFinder.h"
#include "Finders/ColumnGaps/Division/IntercolumnPathesFinder.h"

#include <gtest/gtest.h>

namespace {

using namespace Folian;
using Support::CDivisionMaker;

// Two columns with a line of some height across both, above or below them. Answers the path that ends the left column.
std::string findPath(int height, int gap, bool isTextAbove = false) {
    constexpr int LinesCount = 10;
    // Rows are 40 apart but the last one is 20 high, so 10 rows take 380.
    constexpr int LinesHeight = 40 * LinesCount - 20;
    CDivisionMaker maker;
    const int textTop = isTextAbove ? 100 : 100 + height + gap;
    const int lineTop = isTextAbove ? textTop + LinesHeight + gap : 100;
    maker.AddWord(CSRect(0, lineTop, 800, lineTop + height));
    maker.AddLines(0, 380, textTop, LinesCount);
    maker.AddLines(420, 800, textTop, LinesCount);
    maker.CreateGraph();
    Kst::CArray<CDivisionPath> gaps;
    CIntercolumnPathesFinder(*maker.Graph, {360, 440}, CDivisionMaker::TextHeight, false).FindPathes(gaps);

    const CDivisionMeasures measures = {CDivisionMaker::TextHeight, 20, 300, {}};
    CFullIncutsPathFinder finder(*maker.Graph, measures, isTextAbove, false, {0, 400});
    finder.SetRightBound(gaps.First(), false);
    CDivisionPath path;
    return finder.FindPath(path) ? Support::GetText(path) : "none";
}

TEST(FullIncutsPathFinder, PartsTextFromWhatIsNoLineOfIt) {
    // The line ends at 120 and the text begins at 143, so the path starts halfway, at 132, and
    // ends at x 400 in the gap between the columns. One pixel less of distance is too little for a
    // line of the same height.
    EXPECT_EQ(findPath(20, 23), "20,132 400,150");
    EXPECT_EQ(findPath(20, 22), "none") << "it could be the next line";
    EXPECT_EQ(findPath(23, 22), "0,139 400,163") << "larger letters";
    EXPECT_EQ(findPath(20, 23, true), "20,492 400,473");
    EXPECT_EQ(findPath(20, 22, true), "none");
}

}
