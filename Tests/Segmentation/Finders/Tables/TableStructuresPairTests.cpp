#include "Finders/Tables/TableStructuresPair.h"
#include "Support/Exceptions.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect Rect(0, 0, 300, 90);

Kst::CPtr<CTableStructure> makeTable(const std::vector<int>& columns, const std::vector<int>& rows) {
    return Support::CTableMaker(Rect).Make(columns, rows);
}

std::vector<std::pair<int, int>> getStripSizes(const CTableStructuresPair& pair, bool areHorizontal) {
    Kst::CArray<CTableStructuresPair::CStrip> strips;
    pair.GetStrips(areHorizontal, strips);
    std::vector<std::pair<int, int>> sizes;
    for (const CTableStructuresPair::CStrip& strip : strips)
        sizes.emplace_back(strip.FirstSplits.Size(), strip.SecondSplits.Size());
    return sizes;
}

}

TEST(TableStructuresPair, StripsBetweenCommonCuts) {
    const Kst::CPtr<CTableStructure> first = makeTable({100, 150, 200}, {30});
    const Kst::CPtr<CTableStructure> second = makeTable({100, 220}, {30});
    const CTableStructuresPair pair(first.Ptr(), second.Ptr());
    EXPECT_TRUE(pair.HaveSameSplitPoints(false));
    EXPECT_FALSE(pair.HaveSameSplitPoints(true));
    EXPECT_EQ(getStripSizes(pair, true), (std::vector<std::pair<int, int>>{{2, 2}, {2, 2}}));
    EXPECT_EQ(getStripSizes(pair, false), (std::vector<std::pair<int, int>>{{2, 2}, {4, 3}}));
}

TEST(TableStructuresPair, CellsCutByTheOther) {
    const Kst::CPtr<CTableStructure> first = makeTable({100}, {30});
    const Kst::CPtr<CTableStructure> second = makeTable({100, 200}, {30});
    // Above, the second one has no cut at 200 either.
    second->GetCellsForChange().MergeCells({100, 0, 300, 30});
    second->UpdateGrid();
    const CTableStructuresPair pair(first.Ptr(), second.Ptr());
    ASSERT_EQ(pair.GetCutCellsOfFirst().Size(), 1);
    EXPECT_EQ(pair.GetCutCellsOfFirst()[0].Cell->GetRect(), CSRect(100, 30, 300, 90));
    ASSERT_EQ(pair.GetCutCellsOfFirst()[0].VertSplits.Size(), 1);
    EXPECT_EQ(pair.GetCutCellsOfFirst()[0].VertSplits[0]->GetPosition(), 200);
    EXPECT_TRUE(pair.GetCutCellsOfFirst()[0].HorzSplits.IsEmpty());
    EXPECT_TRUE(pair.GetCutCellsOfSecond().IsEmpty());

    const CTableStructuresPair swapped = pair.GetSwapped();
    EXPECT_EQ(&swapped.GetFirst(), second.Ptr());
    EXPECT_EQ(&swapped.GetCutCellsOfSecond(), &pair.GetCutCellsOfFirst()); // not computed again
    EXPECT_EQ(&swapped.GetSwapped().GetCutCellsOfFirst(), &pair.GetCutCellsOfFirst());
    const CTableStructuresPair swappedBefore = CTableStructuresPair(first.Ptr(), second.Ptr()).GetSwapped();
    EXPECT_EQ(swappedBefore.GetCutCellsOfSecond().Size(), 1);
    EXPECT_TRUE(Support::IsInternalError([&] { CTableStructuresPair(first.Ptr(), nullptr); }));
}
