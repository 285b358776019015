/*
 * Checks the table structure as a whole, together with its grid and the tools that measure split
 * points. The structure combines cells with a grid of splits, and a header is stored as counts of
 * columns and rows on the four sides. Merging changes the cells first; the grid follows with an
 * update, which drops splits that are no longer used and works out the segments again. Further
 * tests cover the limits for merging, the choice of models and the checks of text lines.
 */
#include "Objects/Tables/TableStructure.h"

#include "Module/TableAnalysisParams.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableCellsMerger.h"
#include "Objects/Tables/TableTools.h"
#include <gtest/gtest.h>
#include <Segmentation/Module/TaskHost.h>
#include <Support/Exceptions.h>
#include <Support/TableMaker.h>

using namespace Folian;
using Support::CTableMaker;
using Support::GetCellAt;

namespace {

// Merges fixed rectangles in the given order through the regular Merge call of the base class.
// Unlike a bare MergeCells, this leaves the grid up to date, so tests can read columns and
// segments right after it. It also makes IsMergeAllowed public for direct tests.
class CRectsMerger : public CTableCellsMerger {
public:
    CRectsMerger(CTableStructure& structure, std::vector<CSRect> rects)
        : CTableCellsMerger(structure), rects(std::move(rects)) {}

    using CTableCellsMerger::IsMergeAllowed;

protected:
    void doMerge() override {
        for (const CSRect& rect : rects)
            GetStructure().GetCellsForChange().MergeCells(rect);
    }

private:
    const std::vector<CSRect> rects;
};

}

TEST(TableStructure, IsOneCellWithoutSplits) {
    CTableMaker maker({0, 0, 100, 100});
    maker.AddText({10, 10, 60, 30});
    maker.AddText({10, 110, 60, 130});
    const Kst::CPtr<CTableStructure> source = maker.Make({}, {});
    const Kst::CPtr<CTableStructure> table =
        CTableStructure::CreateWithoutSplits({0, 0, 100, 100}, 20, TSM_GeneralModel, source->GetLines(), nullptr, 300);
    // The second line starts at 110, below the table, and is left out.
    EXPECT_EQ(table->GetLines().Size(), 1);
    EXPECT_EQ(table->GetCells().GetFirstCell()->GetLines().Size(), 1);
    EXPECT_EQ(table->GetRowsCount(), 1);
    EXPECT_FALSE(table->HasMergedCells());
    EXPECT_FALSE(table->GetQualityRef().IsDefined());
    // With no split to say otherwise, the table counts both as ruled and as purely white.
    EXPECT_TRUE(table->IsExplicitSeparatorsTable());
    EXPECT_TRUE(table->IsPurelyWhiteTable());
    EXPECT_TRUE(table->GetBodyRect() == table->GetRect());

    // Until a grid is set, questions about rows or borders are internal errors.
    const CTableStructure withoutGrid({0, 0, 9, 9}, 20, TSM_GeneralModel, new CLineFragments, nullptr, {}, {}, 300);
    EXPECT_TRUE(Support::IsInternalError([&] { withoutGrid.GetRowsCount(); }));
    EXPECT_TRUE(Support::IsInternalError([&] { withoutGrid.IsBoundExplicit(); }));
}

TEST(TableStructure, KnowsItsKindsOfBorders) {
    CTableMaker maker({0, 0, 200, 200});
    const Kst::CPtr<CTableStructure> drawn = maker.Make({100}, {100});
    EXPECT_TRUE(drawn->IsExplicitSeparatorsTable());
    EXPECT_TRUE(drawn->IsBoundExplicit());
    EXPECT_FALSE(drawn->IsPurelyWhiteTable());
    maker.Kind = SPK_WhiteGap;
    maker.HasBorders = false;
    const Kst::CPtr<CTableStructure> white = maker.Make({100}, {100});
    EXPECT_FALSE(white->IsExplicitSeparatorsTable());
    EXPECT_FALSE(white->IsBoundExplicit());
    EXPECT_TRUE(white->IsPurelyWhiteTable());
    // A split with both kinds at once makes the table neither ruled nor purely white.
    maker.Kind = SPK_WhiteGap | SPK_BlackSeparator;
    const Kst::CPtr<CTableStructure> mixed = maker.Make({100}, {100});
    EXPECT_FALSE(mixed->IsExplicitSeparatorsTable());
    EXPECT_FALSE(mixed->IsPurelyWhiteTable());
}

TEST(TableStructure, LooksForSingleLinesInTheBody) {
    CTableMaker maker({0, 0, 200, 200});
    maker.AddText({10, 10, 90, 30});
    maker.AddText({10, 40, 90, 60});
    maker.AddText({10, 110, 90, 130});
    maker.AddText({110, 115, 190, 135});
    const Kst::CPtr<CTableStructure> table = maker.Make({}, {100});
    // The upper row has two lines, one below the other. The two pieces in the lower row overlap in
    // height, from 115 to 130, and count as one line. Once the upper row is header, the body has a
    // single line.
    EXPECT_FALSE(table->IsSingleLineBody());
    table->SetHeader(THM_Explicit, 0, 1, 0, 0);
    EXPECT_TRUE(table->IsSingleLineBody());
}

TEST(TableStructure, CutsTheHeaderFromTheBody) {
    const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 400, 300}).Make({100, 200, 300}, {100, 200});
    const struct {
        int Left, Top, Right, Bottom;
        CSRect Body;
    } cases[] = {
        {0, 0, 0, 0, {0, 0, 400, 300}},
        {1, 2, 0, 0, {100, 200, 400, 300}},
        {0, 0, 1, 1, {0, 0, 300, 200}},
        {2, 0, 1, 0, {200, 0, 300, 300}},
        {0, 3, 0, 0, {0, 300, 400, 300}}, // nothing but header
        {0, 0, 4, 0, {0, 0, 0, 300}},
    };
    for (const auto& c : cases) {
        // The counts go left, top, right, bottom, and each call replaces the header set before.
        // With one column and two rows, the body starts at (100, 200). The top header always spans
        // the full width here, even beside a left header, and has no height when there are no
        // header rows.
        table->SetHeader(THM_Explicit, c.Left, c.Top, c.Right, c.Bottom);
        EXPECT_TRUE(table->GetBodyRect() == c.Body) << c.Left << c.Top << c.Right << c.Bottom;
        EXPECT_TRUE(table->GetTopHeaderRect() == CSRect(0, 0, 400, c.Body.Top));
    }
}

TEST(TableStructure, DropsSplitsThatNoCellUses) {
    // Merging over a column border removes it only when all rows are merged, and takes it out of the header's size.
    const struct {
        int LeftColumns;
        int RightColumns;
        std::vector<CSRect> Merged;
        int ColumnsCount;
        int NewLeftColumns;
        int NewRightColumns;
    } cases[] = {
        {0, 0, {{0, 0, 200, 100}}, 4, 0, 0},
        {0, 0, {{0, 0, 200, 100}, {0, 100, 200, 200}}, 3, 0, 0},
        {0, 0, {{0, 0, 400, 200}}, 1, 0, 0},
        {2, 0, {{0, 0, 200, 200}}, 3, 1, 0},
        {2, 0, {{100, 0, 300, 200}}, 3, 0, 0},
        {1, 0, {{100, 0, 300, 200}}, 3, 1, 0},
        {0, 2, {{200, 0, 400, 200}}, 3, 0, 1},
        {0, 2, {{100, 0, 300, 200}}, 3, 0, 0},
        {1, 1, {{100, 0, 300, 200}}, 3, 1, 1},
    };
    for (const auto& c : cases) {
        const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 400, 200}).Make({100, 200, 300}, {100});
        table->SetHeader(THM_Explicit, c.LeftColumns, 0, c.RightColumns, 0);
        CRectsMerger(*table, c.Merged).Merge();
        // In the first case the lower row still needs the border at 100, so four columns remain.
        EXPECT_EQ(table->GetColumnsCount(), c.ColumnsCount);
        // A header of two columns shrinks to one when the split inside it goes. When the split
        // between header and body goes, as with two left columns and a merge from 100 to 300,
        // nothing separates them any more and the header is expected to vanish completely, not to
        // shrink to one. A header of one column keeps its border at 100 in the same merge.
        EXPECT_EQ(table->GetLeftHeaderColumnsCount(), c.NewLeftColumns);
        EXPECT_EQ(table->GetRightHeaderColumnsCount(), c.NewRightColumns);
    }
}

TEST(TableStructure, TellsItsSplitsWhereTheyAreInterrupted) {
    const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 200, 300}).Make({100}, {100, 200});
    CRectsMerger(*table, {{0, 100, 200, 200}}).Merge();
    EXPECT_TRUE(table->HasMergedCells());
    const CTableSplitPoint& split = *table->GetGrid().GetVertSplits().First();
    const CTableSplitSegments& segments = split.GetSegments();
    ASSERT_EQ(segments.CellsAcross.Size(), 1);
    EXPECT_TRUE(segments.CellsAcross[0]->GetRect() == CSRect(0, 100, 200, 200));
    // The merged cell lies across the split, so only the first and last rows have cells ending or
    // starting at it.
    ASSERT_EQ(segments.CellsBefore.Size(), 2);
    EXPECT_TRUE(segments.CellsBefore[1]->GetRect() == CSRect(0, 200, 100, 300));
    EXPECT_TRUE(segments.CellsAfter[0]->GetRect() == CSRect(100, 0, 200, 100));
    // Of the 200 between 50 and 250, the merged cell covers 100 to 200.
    EXPECT_EQ(split.GetUncoveredLength({50, 250}), 100);
    EXPECT_EQ(split.GetUncoveredLength({0, 100}), 100);
    EXPECT_EQ(table->GetGrid().GetRightBorder()->GetSegments().CellsBefore.Size(), 3);

    // Segments come from the grid's update, and this split belongs to no grid.
    const CTableSplitPoint newSplit(&split.GetSplitPoint());
    EXPECT_TRUE(Support::IsInternalError([&] { newSplit.GetSegments(); }));

    // Mergers measure the splits of before while cells disappear.
    table->GetCellsForChange().MergeCells({0, 0, 200, 200});
    // The old measure stays available until the update, although the merged cell already reaches
    // from 0 to 200. The segments list cells, some of which are gone by now, so reading them is an
    // error.
    EXPECT_EQ(split.GetUncoveredLength({50, 250}), 100);
    EXPECT_TRUE(Support::IsInternalError([&] { split.GetSegments(); }));
    table->UpdateGrid();
    // Only the stretch from 200 to 250 is left. The split itself survives the update because the
    // last row still uses it.
    EXPECT_EQ(split.GetUncoveredLength({50, 250}), 50);
    EXPECT_EQ(split.GetSegments().CellsAcross.Size(), 1);
}

TEST(TableStructure, HasAFrameOfRulesOrText) {
    CTableMaker maker({0, 0, 200, 100});
    const auto getFrameRect = [&maker] {
        const Kst::CPtr<CTableStructure> table = maker.Make({100}, {50});
        // The content reaches above the table, to -5. It sets the frame only when there are no
        // border rules; with rules it is ignored.
        Support::GetCellAt(*table, 20, 20).SetContentRect({20, -5, 90, 40});
        return table->GetFrameRect();
    };
    EXPECT_EQ(getFrameRect(), CSRect(-1, -1, 201, 101)); // with the rules, which are two pixels thick
    maker.HasBorders = false;
    EXPECT_EQ(getFrameRect(), CSRect(20, -5, 90, 40));
}

TEST(TableStructure, DoesNotMergeCellsOverSeparators) {
    const struct {
        CSRect Part;
        unsigned Kind;
        bool IsInverted;
        bool IsStrict;
        bool IsAllowed;
    } cases[] = {
        {{99, 0, 101, 100}, SPK_WhiteGap, false, false, true},
        {{99, 40, 101, 60}, SPK_BlackSeparator, false, false, false},
        {{99, 0, 101, 5}, SPK_BlackSeparator, false, false, true}, // a quarter of the text height
        {{99, 0, 101, 6}, SPK_BlackSeparator, false, false, false},
        {{99, 0, 101, 5}, SPK_BlackSeparator, true, false, false},
        {{99, 0, 101, 5}, SPK_BlackSeparator, true, true, true},
        {{99, 0, 101, 100}, SPK_GradientSeparator, false, false, false},
        {{99, 0, 101, 100}, SPK_GradientSeparator, false, true, true},
        {{99, 0, 101, 100}, SPK_ThinObject, false, false, false},
        {{99, 0, 101, 100}, SPK_ThinObject, false, true, true},
    };
    for (const auto& c : cases) {
        CTableMaker maker({0, 0, 100, 100});
        maker.AddText({10, 10, 60, 30})->SetInverted(c.IsInverted);
        const Kst::CPtr<CTableStructure> table = maker.Make({}, {});
        // The new grid has nothing but a right border, made of the one part under test. The single
        // cell can thus be asked about that side although it has no neighbour there.
        table->SetGrid(Kst::CPtrOwner<CTableGridStructure>(new CTableGridStructure(
            nullptr, nullptr, Kst::CPtr<CSplitPoint>(new CSplitPoint(true, c.Part, c.Kind)).Ptr(), nullptr, {}, {})));
        const CRectsMerger merger(*table, {});
        const CTableCell& cell = GetCellAt(*table, 50, 50);
        // The text is 20 high, so a rule of 5 is still tolerated and one of 6 is not. Inverted
        // text loses this tolerance unless the check is strict. In the strict check gradients and
        // thin objects do not prevent a merge either.
        EXPECT_EQ(merger.IsMergeAllowed(cell, TCS_Right, true, c.IsStrict), c.IsAllowed)
            << c.Kind << ", " << c.Part.Bottom;
        // There is no split on the left, so nothing can forbid the merge there.
        EXPECT_TRUE(merger.IsMergeAllowed(cell, TCS_Left, true, c.IsStrict));
    }
}

TEST(TableStructure, AllowsModelsByTheParameters) {
    const Kst::CPtr<CTableAnalysisParams> params = new CTableAnalysisParams;
    EXPECT_EQ(GetEnabledTableStructureModels(params.Ptr()), AllTableStructureModels);
    params->SetDisabledModels(1u << TSM_SPLERGE);
    EXPECT_EQ(GetEnabledTableStructureModels(params.Ptr()), AllTableStructureModels & ~(1u << TSM_SPLERGE));
    // The parameters are not reset between the steps, so each new setting has to prevail over the
    // earlier ones: single line over the disabled models, and separators over single line.
    params->SetSingleLine(true);
    EXPECT_EQ(GetEnabledTableStructureModels(params.Ptr()), 1u << TSM_SingleLineModel);
    params->SetSplitOnlyBySeparators(true);
    EXPECT_EQ(GetEnabledTableStructureModels(params.Ptr()), 1u << TSM_ExplicitSeparatorsModel);
    const CTaskOptionsHost host(u"Tq.TaskOptionsHost", {{u"EnableOnlySPLERGEModel", u"true"}});
    // The option comes before all parameters and even brings back the model that was disabled
    // above.
    EXPECT_EQ(GetEnabledTableStructureModels(params.Ptr()), 1u << TSM_SPLERGE);
}

TEST(TableGridStructure, KeepsSplitsSorted) {
    const CTableMaker maker({0, 0, 100, 100});
    const Kst::CPtr<CSplitPoint> at20 = maker.MakeSplitPoint(true, 20);
    const Kst::CPtr<CSplitPoint> at50 = maker.MakeSplitPoint(true, 50);
    CTableGridStructure grid(nullptr, nullptr, nullptr, nullptr, {}, {at20, nullptr, at50, at50});
    // The null entry is skipped, while the two splits at the same position are both kept.
    EXPECT_EQ(grid.GetVertSplits().Size(), 3);
    const CTableSplitPoint* const added = grid.AddVertSplit(maker.MakeSplitPoint(true, 20).Ptr());
    // A split at an occupied position goes behind the one already there: 20, 20, 50, 50.
    EXPECT_EQ(grid.GetVertSplits().Find(added), 1);
    // With four splits the last valid index is 3.
    EXPECT_TRUE(Support::IsInternalError([&] { grid.RemoveVertSplit(4); }));
    // The cast chooses the overload for a split point, as there is another one that takes over a
    // table split.
    EXPECT_TRUE(Support::IsInternalError([&] { grid.AddVertSplit(static_cast<CSplitPoint*>(nullptr)); }));
    // The constructor does not sort; its list must already be in order.
    EXPECT_TRUE(Support::IsInternalError([&] {
        CTableGridStructure(nullptr, nullptr, nullptr, nullptr, {}, {at50, at20});
    }));
}

TEST(TableTools, ChecksLinesByHeightAndRecognition) {
    const struct {
        int Height;
        int KernelHeight; // 0: unknown
        int Quality;
        int SecondQuality;
        bool IsCompatible; // with a line height of 20
    } cases[] = {
        {9, 0, 945, 512, false},
        {10, 0, 945, 512, true},
        {320, 0, 945, 512, true},
        {321, 0, 945, 512, false},
        {300, 6, 945, 512, false},
        {300, 7, 945, 512, true},
        {300, 200, 945, 512, true},
        {300, 201, 945, 512, false},
        {20, 0, 944, 512, false},
        {20, 0, 945, 513, false},
    };
    for (const auto& c : cases) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment({0, 0, 50, c.Height});
        word->SetQuality(c.Quality);
        word->SetSecondQuality(c.SecondQuality);
        if (c.KernelHeight != 0)
            word->SetKernelLines(0, c.KernelHeight);
        const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
        // Heights from 10 to 320 fit a line height of 20, which is half of it up to sixteen times.
        // A known kernel height decides instead: 300 would fit by itself but fails with a kernel
        // of 6 or 201. The quality has to be at least 945 and the second quality at most 512.
        EXPECT_EQ(IsLineFragmentOfCompatibleHeight(*line, 20), c.IsCompatible) << c.Height << ", " << c.KernelHeight;
        line->AddWordFragment(Kst::CPtr<CWordFragment>(new CWordFragment({60, 0, 90, c.Height})).Ptr());
        // The added word keeps its default qualities. With it the line passes in each case, even
        // where the first word has 944 or 513.
        EXPECT_TRUE(PassesLineFragmentRecognitionCheck(*line));
    }
}

TEST(TableTools, MeasuresSplitPoints) {
    const CSplitPoint splitPoint(true,
        {{{0, 0, 1, 10}, SPK_BlackSeparator}, {{0, 5, 1, 20}, SPK_DottedSeparator},
            {{0, 30, 1, 40}, SPK_BlackSeparator}, {{0, 40, 1, 99}, SPK_WhiteGap}});
    // Overlapping parts count once: 0 to 20 and 30 to 40 make 30, though the single lengths add up
    // to 35.
    EXPECT_EQ(GetSplitPointLengthByKinds(splitPoint, ExplicitKinds), 30);
    EXPECT_EQ(GetSplitPointLengthByKinds(splitPoint, SPK_BlackSeparator), 20);
    // From 15 to 35 this finds 15 to 20 and 30 to 35.
    EXPECT_EQ(GetSplitPointLengthByKindsInInterval(splitPoint, ExplicitKinds, {15, 35}), 10);

    const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 300, 200}).Make({100, 200}, {100});
    int kindsLength = 0;
    int length = 0;
    SumSplitPointLengths(table->GetGrid().GetVertSplits(), SPK_WhiteGap, kindsLength, length);
    EXPECT_EQ(kindsLength, 0);
    // Two vertical splits of 200 each; the outer borders are not in this list.
    EXPECT_EQ(length, 400);

    int longCount = 0;
    int count = 0;
    const auto measure = [&](const CSRect& rect, bool isHorizontal, int threshold, bool withBorders) {
        GetSplitPointsLengthsInRect(*table, SPK_BlackSeparator, rect, isHorizontal, threshold, withBorders, kindsLength,
            length, longCount, count);
    };
    // The results are overwritten and not added to, as length falls from 400 to 40. A stretch
    // counts as long only when it exceeds the threshold, so 40 does with 39.
    measure({100, 50, 200, 90}, false, 39, false); // the right edge is outside
    EXPECT_EQ(kindsLength, 40);
    EXPECT_EQ(length, 40);
    EXPECT_EQ(longCount, 1);
    EXPECT_EQ(count, 1);
    // The top border and the split at 100 count, 300 each, but the bottom border lies on the
    // excluded edge. Neither is longer than the threshold of 300.
    measure({0, 0, 300, 200}, true, 300, true);
    EXPECT_EQ(kindsLength, 600);
    EXPECT_EQ(longCount, 0);
    EXPECT_EQ(count, 2);
    // A rectangle without width holds no split, even with a threshold of 0.
    measure({50, 50, 50, 90}, false, 0, true);
    EXPECT_EQ(count, 0);
}
