/*
 * Checks which vertical gaps between two columns are found and how pieces of a gap are joined. The
 * helper builds the graph from the words of the maker, searches from x 360 to 440 and writes the
 * first and last row of each path found. An empty string therefore means that no gap was accepted.
 */
#include "DivisionMaker.h"
#include "Finders/ColumnGaps/Division/IntercolumnPathesFinder.h"

#include <gtest/gtest.h>

namespace {

using namespace Folian;
using Support::CDivisionMaker;

// The rows of each path near the middle of a page 800 wide.
std::string findPathes(CDivisionMaker& maker, bool areGapsNarrow = false) {
    maker.CreateGraph();
    Kst::CArray<CDivisionPath> pathes;
    CIntercolumnPathesFinder(*maker.Graph, {360, 440}, CDivisionMaker::TextHeight, areGapsNarrow).FindPathes(pathes);
    std::string text;
    for (const CDivisionPath& path : pathes)
        text += (text.empty() ? "" : " ") + std::to_string(path.First()->GetFirstNode()->GetPoint().Y) + "-" +
            std::to_string(path.Last()->GetSecondNode()->GetPoint().Y);
    return text;
}

TEST(IntercolumnPathesFinder, WantsShortGapsWide) {
    // With 4 lines the least gap is 30, or 13 where gaps are narrow; 6 lines are enough for a gap
    // of 8. Poor text quality rejects a gap of 30 that is accepted otherwise, and 2 lines are too
    // few even at 60.
    const struct {
        int LinesCount;
        int Gap;
        bool AreGapsNarrow;
        int Quality;
        bool IsFound;
    } cases[] = {
        {6, 8, false, 1024, true},
        {4, 30, false, 1024, true},
        {4, 29, false, 1024, false},
        {4, 13, true, 1024, true},
        {4, 12, true, 1024, false},
        {4, 30, false, 307, false},
        {2, 60, false, 1024, false},
    };
    for (const auto& [linesCount, gap, areGapsNarrow, quality, isFound] : cases) {
        CDivisionMaker maker;
        for (int i = 0; i < linesCount; i++) {
            maker.AddWord(CSRect(0, 40 * i, 400, 40 * i + 20), quality);
            maker.AddWord(CSRect(400 + gap, 40 * i, 800, 40 * i + 20), quality);
        }
        EXPECT_EQ(findPathes(maker, areGapsNarrow) != "", isFound) << linesCount << " lines, " << gap << " apart";
    }
}

TEST(IntercolumnPathesFinder, JoinsPiecesOfOneGap) {
    const auto findPathes = [](int secondGap) {
        CDivisionMaker maker;
        maker.AddLines(0, 380, 0, 10);
        maker.AddLines(420, 800, 0, 10);
        // This word spans both columns and closes the white between the upper piece and the lower
        // one.
        maker.AddWord({0, 400, 800, 420});
        maker.AddLines(0, secondGap - 20, 440, 8);
        maker.AddLines(secondGap + 20, 800, 440, 8);
        // The lambda has the same name as the helper and hides it, hence the leading colons.
        return ::findPathes(maker);
    };
    EXPECT_EQ(findPathes(400), "10-370 450-730");
    // The upper gap runs from 380 to 420 and the lower one from 410 to 450, so they share 10
    // pixels. At 431 they share 9, and just the longer upper piece is kept.
    EXPECT_EQ(findPathes(430), "10-370 448-730");
    EXPECT_EQ(findPathes(431), "10-370") << "words stand in the way of the longer piece";
}

}
