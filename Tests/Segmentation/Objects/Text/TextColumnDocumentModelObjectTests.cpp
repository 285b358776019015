/*
 * Checks what a column of paragraphs and pictures finds out about itself: order, rectangle,
 * average edges, predominant alignment and lines of text. Objects and incut intervals are added
 * first, then Finalize sorts and measures, and GetObjects raises an internal error before that.
 * MakeParagraph gets the rectangle of the first line; further lines follow, each 30 lower.
 */
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// A new fixture is made for each test, so the column starts empty. maker comes first because the
// column is created on its page.
class TextColumnDocumentModelObject : public testing::Test {
protected:
    const Support::CColumnMaker maker;
    const Kst::CPtr<CTextColumnDocumentModelObject> column = CTextColumnDocumentModelObject::Create(maker.Page.Ptr());
};

}

TEST_F(TextColumnDocumentModelObject, MeasuresItsText) {
    column->AddObject(maker.MakeParagraph({104, 200, 300, 220}, 1, PA_Right).Ptr());
    column->AddObject(maker.MakeParagraph({100, 100, 300, 120}, 3, PA_Justified).Ptr());
    column->AddObject(maker.MakePicture({90, 300, 320, 400}).Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { column->GetObjects(); }));
    column->Finalize();
    EXPECT_EQ(column->GetRect(), CSRect(90, 100, 320, 400));
    EXPECT_EQ(column->GetObjects().First()->GetTop(), 100);
    EXPECT_EQ(column->GetKernelHeight(), 20);
    EXPECT_EQ(column->GetInterlineDistance(), 10);
    // The paragraph weighs as much as its three lines, the picture as one.
    EXPECT_EQ(column->GetAverageLeft(), 98); // (3 x 100 + 90) / 4
    // (3 x 300 + 320) / 4.
    EXPECT_EQ(column->GetAverageRight(), 305); // without the paragraph of one line
    EXPECT_EQ(column->GetRegularParagraphsCount(), 2);
    EXPECT_EQ(column->GetRegularLinesCount(), 4);
    EXPECT_EQ(column->GetPredominantAlignment(), PA_Justified);
}

TEST_F(TextColumnDocumentModelObject, EdgesCountOnlyWhereNothingCutsIn) {
    column->AddObject(maker.MakeParagraph({160, 100, 300, 120}, 2).Ptr()); // from 100 to 150
    column->AddObject(maker.MakeParagraph({100, 160, 300, 180}, 2).Ptr());
    column->AddLeftIncutInterval({90, 101});
    column->Finalize();
    // The interval reaches one pixel into the upper paragraph, from 100 to 101, so its left edge
    // of 160 does not count. With it the average would be (2 x 160 + 2 x 100) / 4 = 130.
    EXPECT_EQ(column->GetAverageLeft(), 100);
    // This one reaches into the lower paragraph, from 160 to 161, so no paragraph is left to
    // average.
    column->AddLeftIncutInterval({150, 161});
    column->Finalize();
    EXPECT_EQ(column->GetAverageLeft(), 100); // of the column's rectangle
}

TEST_F(TextColumnDocumentModelObject, PredominantAlignmentGoesByLines) {
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    EXPECT_EQ(SelectPredominantAlignment(objects), PA_None);
    objects.Add(maker.MakePicture({0, 0, 50, 50}).Ptr());
    // A picture has no alignment of its own, but a column that is not empty gets PA_Justified as
    // the default.
    EXPECT_EQ(SelectPredominantAlignment(objects), PA_Justified);
    objects.Add(maker.MakeParagraph({100, 0, 300, 20}, 2, PA_Right).Ptr());
    objects.Add(maker.MakeParagraph({100, 100, 300, 120}, 2, PA_Left).Ptr());
    EXPECT_EQ(SelectPredominantAlignment(objects), PA_Left); // the lower of equals
    objects.Add(maker.MakeParagraph({100, 200, 300, 220}, 9, PA_Right, PK_LeftOver).Ptr());
    // Left and right have two regular lines each, and the nine left-over lines tip the balance.
    EXPECT_EQ(SelectPredominantAlignment(objects), PA_Right); // which only decides between equals
    objects.Add(maker.MakeParagraph({100, 600, 300, 620}, 1, PA_Left).Ptr());
    // Now it is three regular lines against two, so the nine left-over ones have no say.
    EXPECT_EQ(SelectPredominantAlignment(objects), PA_Left);
}

TEST_F(TextColumnDocumentModelObject, CollectsLinesByAlignment) {
    const Kst::CPtr<CPictureDocumentModelObject> picture = maker.MakePicture({100, 0, 300, 90});
    picture->SetCaption(new CCaption(maker.MakeParagraph({100, 95, 300, 115}, 1, PA_Centre).Ptr()), 1);
    column->AddObject(maker.MakeParagraph({100, 200, 300, 220}, 2, PA_Left).Ptr());
    column->AddObject(maker.MakeParagraph({100, 300, 300, 320}, 2, PA_Right).Ptr());
    column->AddObject(picture.Ptr());
    CLineObjects lines;
    Kst::CArray<CTableOfContentsDocumentModelObject::CEntry> entries;
    // The last argument is a set of bits, one for each alignment wanted.
    column->CollectTextLines(lines, entries, 1u << PA_Left | 1u << PA_Centre);
    // Two lines aligned left and one of the picture's caption; those aligned right are not asked
    // for. The caption comes first by its place, though the picture was added last.
    ASSERT_EQ(lines.Size(), 3);
    EXPECT_EQ(lines.First()->GetTop(), 95);
}
