/*
 * Checks how a pair of tables side by side is rated as twins and how a caption joins them. Tables
 * are made from short descriptions, passed to Create together with a page, and can be read only
 * after Calculate. Setting a caption makes the results invalid until the next Calculate.
 */
#include "Objects/Tables/TwinTablesDocumentModelObject.h"

#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <gtest/gtest.h>
#include <Segmentation/Objects/Text/LineMaker.h>
#include <Support/Exceptions.h>
#include <Support/TableMaker.h>

using namespace Folian;
using Support::CLineMaker;
using Support::CTableMaker;

namespace {

// Describes one table of a pair. The defaults give a right-hand table that matches leftTwin, so a
// case lists the fields only up to the last one it changes. The order of the fields matters,
// because the cases fill them by position.
struct CTwin {
    CSRect Rect = {200, 0, 300, 100};
    std::vector<int> Columns = {230, 260};
    int HeaderRows = 1;
    int TextHeight = 20;
    CSRect MergedRect = {}; // in the header
};

Kst::CPtr<CTableStructure> makeTable(const CTwin& twin) {
    CTableMaker maker(twin.Rect);
    maker.TextHeight = twin.TextHeight;
    const Kst::CPtr<CTableStructure> table = maker.Make(twin.Columns, {30, 60});
    // The header is a number of rows counted from the top; the merged cell comes after it, and the
    // grid is updated last so that it takes in the merge.
    table->SetHeader(THM_Explicit, 0, twin.HeaderRows, 0, 0);
    if (!twin.MergedRect.IsEmpty())
        table->GetCellsForChange().MergeCells(twin.MergedRect);
    table->UpdateGrid();
    // With both tables at their best, a lower result comes from the comparison and not from the
    // tables themselves.
    table->SetQuality(CQuality::BestQuality);
    return table;
}

const CTwin leftTwin = {{0, 0, 100, 100}, {30, 60}};

}

TEST(TwinTablesDocumentModelObject, IsWorthMoreTheBetterItsTablesMatch) {
    const CLineMaker maker;
    // The deductions multiply: a different number of columns halves 1024, a second header row
    // halves it too, and both together leave 256. On the ramp from 5 to 21 an offset of 13 gives
    // (21 - 13) / 16, which is one half. In the last case only one text height is known; 13 still
    // gives one half, so the ramp is that of the known height 20, as the one from 4 to 18 would
    // leave about a third.
    const struct {
        CTwin First;
        CTwin Second;
        int Quality;
    } cases[] = {
        {leftTwin, {}, 1024},
        {leftTwin, {{200, 5, 300, 100}}, 1024}, // a quarter of the row height
        {leftTwin, {{200, 13, 300, 100}}, 512}, // ramp from 5 to 21
        {leftTwin, {{200, 21, 300, 100}}, 0},
        {leftTwin, {{200, 0, 300, 113}}, 512},
        {leftTwin, {{200, 0, 320, 100}}, 1024},
        {leftTwin, {{200, 0, 361, 100}}, 0},
        {leftTwin, {{200, 0, 300, 100}, {250}}, 512},
        {leftTwin, {{200, 0, 300, 100}, {230, 260}, 2}, 512},
        {leftTwin, {{200, 0, 300, 100}, {250}, 2}, 256},
        // Only one header has a cell over two rows.
        {leftTwin, {{200, 0, 300, 100}, {230, 260}, 1, 20, {200, 0, 230, 60}}, 0},
        {{{0, 0, 100, 100}, {30, 60}, 1, 20, {0, 0, 30, 60}},
            {{200, 0, 300, 100}, {230, 260}, 1, 20, {200, 0, 230, 60}}, 1024},
        // Nothing but header rows: one more than there are cuts between them.
        {{{0, 0, 100, 100}, {30, 60}, 3}, {{200, 0, 300, 100}, {230, 260}, 3}, 1024},
        // Without known text heights the rows are taken for 100 / 6 + 1 = 17 high: ramp from 4 to 18.
        {{{0, 0, 100, 100}, {30, 60}, 1, -1}, {{200, 4, 300, 100}, {230, 260}, 1, -1}, 1024},
        {{{0, 0, 100, 100}, {30, 60}, 1, -1}, {{200, 11, 300, 100}, {230, 260}, 1, -1}, 512},
        {{{0, 0, 100, 100}, {30, 60}, 1, -1}, {{200, 13, 300, 100}, {230, 260}, 1, 20}, 512},
    };
    for (const auto& c : cases) {
        const auto tables = CTwinTablesDocumentModelObject::Create(
            makeTable(c.First).Ptr(), makeTable(c.Second).Ptr(), maker.Page.Ptr());
        tables->Calculate();
        EXPECT_EQ(tables->GetQuality().GetValue(), c.Quality)
            << c.Second.Rect.Top << ", " << c.Second.Rect.Right << ", " << c.Second.HeaderRows;
    }
}

TEST(TwinTablesDocumentModelObject, MustBeCalculatedAgainWithACaption) {
    const CLineMaker maker;
    const auto tables = CTwinTablesDocumentModelObject::Create(
        makeTable({{0, 50, 100, 150}, {30, 60}}).Ptr(), makeTable({{200, 50, 300, 150}}).Ptr(), maker.Page.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { tables->GetFirstTable(); }));
    tables->Calculate();
    EXPECT_EQ(tables->GetFirstTable().GetLeft(), 0);
    EXPECT_EQ(tables->GetSecondTable().GetLeft(), 200);

    const auto line = maker.MakeLine(CSRect(50, 20, 90, 40));
    auto* const caption = new CCaption(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_Left).Ptr());
    caption->SetQuality(CQuality::WorstQuality);
    tables->SetCaption(caption, 1);
    EXPECT_TRUE(Support::IsInternalError([&] { tables->GetFirstTable(); }));
    tables->Calculate();
    // The tables span 0 to 300 and 50 to 150, and the caption moves the top up to 20.
    EXPECT_TRUE(tables->GetRect() == CSRect(0, 20, 300, 150));
    // A caption of the worst quality costs a quarter of 1024.
    EXPECT_EQ(tables->GetQuality(), 768);
}
