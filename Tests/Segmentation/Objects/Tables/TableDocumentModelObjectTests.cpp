/*
 * Checks the page objects that wrap a table structure. A table object has to calculate its table
 * info before the info can be read, and setting a caption makes that info invalid again. The
 * object's own rectangle covers the captions as well, while the info keeps the rectangle of the
 * structure. The agglomerate of cells is tested for cloning.
 */
#include "Objects/Tables/TableDocumentModelObject.h"

#include "Objects/Tables/IndependentCellsAgglomerate.h"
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

CCaption* makeCaption(const CLineMaker& maker, const CSRect& rect) {
    const auto line = maker.MakeLine(rect);
    return new CCaption(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_Left).Ptr());
}

}

TEST(TableDocumentModelObject, GrowsOverItsCaptions) {
    const CLineMaker maker;
    const Kst::CPtr<CTableStructure> structure = CTableMaker({0, 50, 100, 100}).Make({}, {});
    const auto table = CTableDocumentModelObject::Create(structure.Ptr(), 700, true, maker.Page.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { table->GetTableInfo(); }));
    table->CalculateTableInfo();
    EXPECT_TRUE(table->GetRect() == structure->GetRect());
    EXPECT_EQ(table->GetQuality(), 700);

    EXPECT_FALSE(table->HasCaption(0));
    EXPECT_TRUE(Support::IsInternalError([&] { table->GetCaption(0); }));
    table->SetCaption(makeCaption(maker, {10, 5, 90, 20}), 0);
    CCaption* const caption = makeCaption(maker, {10, 10, 90, 30});
    table->SetCaption(caption, 0);
    // Setting the caption that is already there must not destroy it. The test has just a bare
    // pointer, so the table has to keep it alive.
    table->SetCaption(caption, 0);
    EXPECT_EQ(&table->GetCaption(0), caption);
    EXPECT_TRUE(Support::IsInternalError([&] { table->GetTableInfo(); }));
    table->CalculateTableInfo();
    // The top comes from the second caption at 10 and not from the replaced one at 5. The caption
    // is narrower than the table, so the other sides stay as they were.
    EXPECT_TRUE(table->GetRect() == CSRect(0, 10, 100, 100));
    EXPECT_TRUE(table->GetTableInfo().Rect == structure->GetRect());

    CTableDocumentModelObject empty(maker.Page.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { empty.CalculateTableInfo(); }));
    EXPECT_TRUE(Support::IsInternalError([&] { empty.AddHandwrittenMarkRegion(nullptr); }));
}

TEST(IndependentCellsAgglomerate, ClonesWithItsStructure) {
    const CLineMaker maker;
    const Kst::CPtr<CTableStructure> structure = CTableMaker({0, 50, 100, 100}).Make({50}, {});
    const Kst::CPtr<CIndependentCellsAgglomerate> source =
        new CIndependentCellsAgglomerate(structure.Ptr(), 600, maker.Page.Ptr());
    const Kst::CPtr<CIndependentCellsAgglomerate> clone = source->Clone();
    EXPECT_TRUE(clone->GetRect() == structure->GetRect());
    // The clone is a new object but shares the structure, so a change to that structure shows in
    // both.
    EXPECT_EQ(&clone->GetTableStructure(), structure.Ptr());
    EXPECT_EQ(clone->GetQuality(), 600);
    EXPECT_NE(clone.Ptr(), source.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { CIndependentCellsAgglomerate(nullptr, 600, maker.Page.Ptr()); }));
}
