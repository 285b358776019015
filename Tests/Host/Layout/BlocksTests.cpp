/*
 * Checks the blocks of a page layout: what a new one holds, which children and values it takes,
 * and how text settings and table cells behave. Blocks are made by name or with the builder,
 * changed through their interfaces and read back, and a refused call has to raise an internal
 * error. For tables the order of calls matters: separators come first, and the cells are made from
 * them.
 */
#include "LayoutBuilder.h"

#include <gtest/gtest.h>
#include <PageInfo.h>
#include <Support/Exceptions.h>

using namespace Scrivo;

namespace {

TEST(Blocks, EachNameMakesItsKindOfBlock) {
    const std::pair<const char16_t*, TBlockType> names[] = {{u"Scrivo.ContainerBlock", BT_Container},
        {u"Scrivo.TextBlock", BT_Text}, {u"Scrivo.TableBlock", BT_Table},
        {u"Scrivo.RasterPictureBlock", BT_RasterPicture}, {u"Scrivo.VectorPictureBlock", BT_VectorPicture},
        {u"Scrivo.SeparatorBlock", BT_Separator}, {u"Scrivo.SeparatorsBoxBlock", BT_SeparatorsBox},
        {u"Scrivo.CheckmarkBlock", BT_Checkmark}};
    for (const auto& [name, type] : names) {
        const auto block = Kst::CreateObject<IBlock>(name);
        EXPECT_EQ(block->GetType(), type);
        // Until it is set, the mode is -1, and the region is an existing but empty object, not
        // null.
        EXPECT_EQ(block->GetMode(), -1);
        EXPECT_TRUE(block->GetRegion()->IsEmpty());
        EXPECT_EQ(Kst::TryCast<IPropertySet>(block) != nullptr, type == BT_Table);
    }
}

TEST(Blocks, OnlyContainersAndSeparatorsBoxesTakeChildren) {
    const auto child = MakeText({0, 0, 5, 5});
    const auto box = Kst::CreateObject<IBlock>(u"Scrivo.SeparatorsBoxBlock");
    const auto first = Kst::CreateObject<IBlock>(u"Scrivo.SeparatorBlock");
    // The type of a child is not restricted to separators here: the box takes a text block as
    // well.
    box->AppendChild(child.Ptr());
    box->InsertChild(first.Ptr(), 0);
    ASSERT_EQ(box->GetChildCount(), 2);
    EXPECT_EQ(box->GetChild(0), first.Ptr());
    EXPECT_EQ(box->GetChild(1), child.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { box->InsertChild(child.Ptr(), 3); }));
    EXPECT_TRUE(Support::IsInternalError([&] { box->AppendChild(nullptr); }));
    EXPECT_TRUE(Support::IsInternalError([&] { first->AppendChild(child.Ptr()); }));
}

// The accepted range differs from value to value: -1 is a valid inversion, which AnalyzeText sets
// in a later test, but not a valid text direction.
TEST(Blocks, ValuesOutsideTheListedOnesAreRefused) {
    const auto text = MakeText({0, 0, 5, 5});
    EXPECT_TRUE(Support::IsInternalError([&] { text->SetMode(3); }));
    EXPECT_TRUE(Support::IsInternalError([&] { text->SetInversion(2); }));
    EXPECT_TRUE(Support::IsInternalError([&] { text->SetRegion(nullptr); }));
    EXPECT_TRUE(Support::IsInternalError([&] { text->GetTextOrientation()->GetOrientation()->SetRotation(4); }));
    EXPECT_TRUE(Support::IsInternalError([&] { text->GetTextOrientation()->SetTextDirection(-1); }));
}

TEST(TextOrientation, AClonedOneIsEqualUntilAnyOfTheThreeValuesChanges) {
    const auto orientation = Kst::CreateObject<ITextOrientation>(u"Scrivo.TextOrientation");
    // The three values start out different from 0, so that setting any of them to 0 is a real
    // change.
    orientation->GetOrientation()->SetRotation(RT_Clockwise);
    orientation->GetOrientation()->SetMirroring(1);
    orientation->SetTextDirection(1);
    void (*const changes[])(ITextOrientation&) = {[](ITextOrientation& o) { o.GetOrientation()->SetRotation(0); },
        [](ITextOrientation& o) { o.GetOrientation()->SetMirroring(0); },
        [](ITextOrientation& o) { o.SetTextDirection(0); }};
    for (const auto change : changes) {
        const Kst::CPtr<ITextOrientation> clone = orientation->Clone();
        EXPECT_TRUE(clone->IsEqual(orientation.Ptr()));
        // The clone must own its nested orientation. If it shared that object, a new rotation
        // would reach the original too and the two would still compare equal.
        change(*clone);
        EXPECT_FALSE(clone->IsEqual(orientation.Ptr()));
    }
    EXPECT_FALSE(orientation->IsEqual(nullptr));
}

TEST(TextBlock, TakesOverHowItsTextIsRead) {
    const auto text = MakeText({0, 0, 50, 50});
    const auto pageInfo = Kst::CreateObject<IPageInfo>(u"Scrivo.PageInfo");
    const auto params = Kst::CreateObject<ITextBlockAnalysisParams>(u"Scrivo.TextBlockAnalysisParams");
    const auto source = Kst::CreateObject<IHandwritingSource>(u"Scrivo.HandwritingSource");
    const auto orientation = Kst::CreateObject<ITextOrientation>(u"Scrivo.TextOrientation");
    params->SetAnalysisMode(2);
    params->SetDetectInversion(true);
    source->SetFlags(IHandwritingSource::HandwritingWanted);
    orientation->GetOrientation()->SetRotation(RT_UpsideDown);

    text->AnalyzeText(pageInfo.Ptr(), params.Ptr(), source.Ptr(), orientation.Ptr(), 1);
    source->SetFlags(0); // the block has copies
    EXPECT_EQ(text->GetAnalysisParams()->GetAnalysisMode(), 2);
    EXPECT_TRUE(text->GetAnalysisParams()->GetDetectInversion());
    EXPECT_EQ(text->GetHandwritingSource()->GetFlags(), 0x2000u);
    EXPECT_EQ(text->GetTextOrientation()->GetOrientation()->GetRotation(), RT_UpsideDown);
    EXPECT_EQ(text->GetInversion(), 1);

    // A null source or orientation does not keep the earlier setting but puts the default back: no
    // flags and an undefined rotation.
    text->AnalyzeText(pageInfo.Ptr(), params.Ptr(), nullptr, nullptr, -1);
    EXPECT_EQ(text->GetHandwritingSource()->GetFlags(), 0u);
    EXPECT_EQ(text->GetTextOrientation()->GetOrientation()->GetRotation(), RT_Undefined);
    EXPECT_EQ(text->GetInversion(), -1);
}

// Also checks that the cell and the block inside it cover the same region. The place must lie in
// the grid, because GetCell gives null outside it and the pointer is used unchecked.
Kst::CRect getRect(ITableBlock& table, int column, int row) {
    const ITableCell* const cell = table.GetCell(column, row);
    EXPECT_TRUE(cell->GetRegion()->Equals(*cell->GetContent()->GetRegion()));
    return cell->GetRegion()->GetBoundingRect();
}

TEST(TableBlock, CellsLieBetweenTheSeparatorsAndFollowTheTable) {
    const auto table = MakeTable({10, 20, 100, 80}, {40, 70}, {50});
    // The arguments are first column, column count, first row and row count. Two separators and
    // one make 3 by 2 places; joining two of them leaves 6 - 1 = 5 cells, numbered row by row, so
    // index 2 is the first cell of the second row.
    table->SetCellSpan(1, 2, 0, 1);
    ASSERT_EQ(table->GetCellCount(), 5);
    EXPECT_TRUE(getRect(*table, 0, 0) == (Kst::CRect{10, 20, 40, 50}));
    EXPECT_TRUE(getRect(*table, 2, 0) == (Kst::CRect{40, 20, 100, 50}));
    EXPECT_TRUE(getRect(*table, 1, 1) == (Kst::CRect{40, 50, 70, 80}));
    EXPECT_EQ(table->GetCell(1, 0), table->GetCell(2, 0));
    EXPECT_EQ(table->GetCellAt(2), table->GetCell(0, 1));
    EXPECT_EQ(table->GetCell(3, 0), nullptr);
    EXPECT_EQ(table->GetCell(0, -1), nullptr);

    // Separators keep their positions and just the outer edges follow the new region: the joined
    // cell still starts at 40 but now ends at 200.
    table->SetRegion(MakeRegion({0, 0, 200, 90}).Ptr());
    EXPECT_TRUE(getRect(*table, 2, 0) == (Kst::CRect{40, 0, 200, 50}));
    EXPECT_TRUE(getRect(*table, 0, 1) == (Kst::CRect{0, 50, 40, 90}));
}

TEST(TableBlock, RefusesWhatWouldTearTheGrid) {
    const auto table = MakeTable({0, 0, 100, 100}, {30, 60}, {50});
    // Separators must be added in ascending order, and 59 lies before the last one at 60.
    EXPECT_TRUE(Support::IsInternalError([&] { table->AddColumnSeparator(59); }));
    table->AddColumnSeparator(60); // an equal position gives an empty column
    // Four columns and two rows make 8 places, and this span turns four of them into one cell,
    // which leaves 5. From here on the grid is fixed, so the row separator at 90 is refused
    // although its position is in order.
    table->SetCellSpan(0, 2, 0, 2);
    EXPECT_TRUE(Support::IsInternalError([&] { table->AddRowSeparator(90); }));
    // Would cut through the joined cell at column 1. The next two fail because columns 2 to 4 go
    // past the last column, 3, and because a span needs at least one column.
    EXPECT_TRUE(Support::IsInternalError([&] { table->SetCellSpan(1, 2, 1, 1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { table->SetCellSpan(2, 3, 0, 1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { table->SetCellSpan(2, 0, 0, 1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { table->GetCellAt(5); }));
    // The refused calls have left the cells as they were.
    EXPECT_EQ(table->GetCellCount(), 5);
}

TEST(TableBlock, TextSettingsReachCellsMadeBeforeAndAfter) {
    const auto pageInfo = Kst::CreateObject<IPageInfo>(u"Scrivo.PageInfo");
    const auto params = Kst::CreateObject<ITextBlockAnalysisParams>(u"Scrivo.TextBlockAnalysisParams");
    params->SetAnalysisMode(2);
    // Cells are made on first demand, here by GetCellCount. The table must hand the settings to
    // cells that exist and also remember them for cells made later.
    for (const bool areCellsMadeBefore : {false, true}) {
        const auto table = MakeTable({0, 0, 100, 100}, {50}, {});
        if (areCellsMadeBefore)
            table->GetCellCount();
        table->AnalyzeText(pageInfo.Ptr(), params.Ptr(), nullptr, nullptr, 0);
        for (int i = 0; i < 2; i++) {
            const auto text = Kst::InterfaceCast<ITextBlock>(table->GetCellAt(i)->GetContent());
            EXPECT_EQ(text->GetAnalysisParams()->GetAnalysisMode(), 2);
            EXPECT_EQ(text->GetInversion(), 0);
        }
    }
}

}
