/*
 * Checks that a running title grows from its own rectangle over its lines, sorts them, and gives
 * them out after Complete.
 */
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Support;

TEST(RunningTitleDocumentModelObject, GrowsOverItsLines) {
    CLineMaker maker;
    const auto title = CRunningTitleDocumentModelObject::Create(maker.Page.Ptr());
    title->SetRect({0, 0, 100, 30});
    title->AddLine(maker.MakeLine({10, 40, 60, 50}).Ptr());
    title->AddLine(maker.MakeLine({10, 5, 120, 20}).Ptr());
    EXPECT_TRUE(IsInternalError([&] { title->GetLines(); }));
    title->Complete();
    EXPECT_EQ(title->GetRect(), CSRect(0, 0, 120, 50));
    EXPECT_EQ(title->GetLines().First()->GetTop(), 5);

    maker.IsInverted = true;
    title->AddLine(maker.MakeLine({10, 60, 60, 70}).Ptr());
    // AddLine takes a line of the other inversion; it is Complete that refuses the mixture.
    EXPECT_TRUE(IsInternalError([&] { title->Complete(); }));
}
