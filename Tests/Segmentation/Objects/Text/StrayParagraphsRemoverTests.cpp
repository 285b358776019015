/*
 * Puts a doubtful line next to regular text in a column, has stray paragraphs removed and looks
 * whether the line is still there. The outcome depends on where the line lies relative to the
 * text, on its size, on how it reads and on the language of the page. Removal comes before
 * Finalize, and the objects are read after it.
 */
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;
using namespace Support;

namespace {

// A line of one poorly read word. Its kernel takes the whole height of the rectangle, so the
// heights given in the tests are kernel heights too.
Kst::CPtr<CParagraphDocumentModelObject> makeLineOfMarks(const CLineMaker& maker, const CSRect& rect) {
    const Kst::CPtr<CWordFragment> mark = maker.MakeWord(rect);
    mark->SetSecondQuality(CQuality::BestQuality);
    mark->SetQuality(200);
    const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(maker.Page.Ptr());
    line->SetBaseLines(rect.Top, rect.Bottom);
    line->AddFragment(mark.Ptr());
    line->Calculate(maker.PageInfo.Ptr(), false, false);
    return CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_None);
}

// Whether a line stays in a column with three regular lines between x 100 and 300, y 100 and 180.
bool doesStay(
    const CLineMaker& maker, CParagraphDocumentModelObject* paragraph, int languageKind = 0, bool keepSmall = false) {
    const Kst::CPtr<CParagraphDocumentModelObject> text = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
    text->SetAlignment(PA_Justified);
    text->SetKind(PK_Regular);
    for (const int top : {100, 130, 160})
        text->AddLine(maker.MakeLine({100, top, 300, top + 20}).Ptr());
    text->Calculate(TLanguageKind{});

    const Kst::CPtr<CTextColumnDocumentModelObject> column = CTextColumnDocumentModelObject::Create(maker.Page.Ptr());
    column->AddObject(text.Ptr());
    column->AddObject(paragraph);
    // The language kind reaches the remover through the page information; the text itself is
    // calculated for kind 0.
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo = new CTestPageInfo(languageKind);
    column->RemoveStrayParagraphs(*maker.Page->GetExtractedObjects(), *pageInfo, keepSmall);
    column->Finalize();
    // Two objects mean that the text and the line are both left. Before Finalize, GetObjects would
    // raise an internal error.
    return column->GetObjects().Size() == 2;
}

}

TEST(StrayParagraphsRemover, DropsMarksApartFromText) {
    const CLineMaker maker;
    const struct {
        CSRect Rect;
        bool Stays;
    } cases[] = {
        {{100, 380, 300, 400}, true}, // ten kernels below
        {{100, 381, 300, 401}, false}, // a little more
        {{300, 130, 400, 150}, false}, // beside the text
        {{250, 130, 500, 150}, true}, // partly
        {{100, 60, 340, 80}, true}, // at the top, out by two kernels
        {{100, 60, 341, 80}, false}, // by more
        {{59, 60, 300, 80}, false}, // on the other side
        {{100, 190, 300, 200}, false}, // small: 10 pixels, the mean is 18
    };
    // The text has a kernel of 20 and ends at 180, so a top of 380 is 200 below it. A right edge
    // of 340 is 40 outside, while 341 and a left edge of 59 are 41 outside. The mean for the small
    // line is (3 x 20 + 10) / 4, rounded to 18. The message gives the index of the failing row.
    for (const auto& test : cases)
        EXPECT_EQ(doesStay(maker, makeLineOfMarks(maker, test.Rect).Ptr()), test.Stays) << &test - cases;
}

// Code begins at x 100, but most of its lines are indented.
TEST(StrayParagraphsRemover, KeepsTheLastBraceOfCode) {
    const CLineMaker maker;
    // At 100 the brace stands below the start of the first line, although the indented lines begin
    // at 200. At 60 it ends at 70, before any of the code begins.
    for (const int left : {100, 60}) {
        const Kst::CPtr<CParagraphDocumentModelObject> code = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
        code->SetAlignment(PA_Left);
        code->SetKind(PK_Regular);
        for (const CSRect& line : {CSRect(100, 100, 300, 120), CSRect(200, 130, 400, 150), CSRect(200, 160, 400, 180)})
            code->AddLine(maker.MakeLine(line).Ptr());
        code->Calculate(TLanguageKind{});
        const Kst::CPtr<CTextColumnDocumentModelObject> column =
            CTextColumnDocumentModelObject::Create(maker.Page.Ptr());
        column->AddObject(code.Ptr());
        column->AddObject(makeLineOfMarks(maker, {left, 190, left + 10, 210}).Ptr());
        column->RemoveStrayParagraphs(*maker.Page->GetExtractedObjects(), *maker.PageInfo, false);
        column->Finalize();
        EXPECT_EQ(column->GetObjects().Size(), left == 100 ? 2 : 1);
    }
}

TEST(StrayParagraphsRemover, KeepsWhatReadsAsText) {
    const CLineMaker maker;
    // These lines lie to the right of the text's edge at 300, where a line of marks is dropped, so
    // what can keep them is how they read.
    const auto makeText = [&](std::initializer_list<CSRect> words) {
        return CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine(words, 130, 150).Ptr(), PA_None);
    };
    EXPECT_TRUE(doesStay(maker, makeText({{310, 130, 400, 150}}).Ptr()));
    EXPECT_FALSE(doesStay(maker, makeText({{310, 130, 330, 150}}).Ptr())); // a square is no line
    EXPECT_FALSE(doesStay(maker, makeText({{310, 130, 390, 150}, {340, 130, 410, 150}}).Ptr())); // on each other
    // The words share the columns from 340 to 390. That costs the line its place for language kind
    // 0, but not for kind 7.
    EXPECT_TRUE(doesStay(maker, makeText({{310, 130, 390, 150}, {340, 130, 410, 150}}).Ptr(), 7));
}

// The mean kernel of the column is 18, the white between its lines 10.
TEST(StrayParagraphsRemover, KeepsSmallCjkLinesNearText) {
    const CLineMaker maker;
    // It begins 18 below the text, just as far as the mean kernel is high; a top of 199 is one
    // pixel too far. Both language kind 4 and keepSmall are needed to hold it, and its width of 30
    // counts too, since 11 is not enough.
    const auto near = makeLineOfMarks(maker, {100, 198, 130, 208});
    EXPECT_TRUE(doesStay(maker, near.Ptr(), 4, true));
    EXPECT_FALSE(doesStay(maker, near.Ptr(), 4, false));
    EXPECT_FALSE(doesStay(maker, near.Ptr(), 0, true));
    EXPECT_FALSE(doesStay(maker, makeLineOfMarks(maker, {100, 199, 130, 209}).Ptr(), 4, true));
    EXPECT_FALSE(doesStay(maker, makeLineOfMarks(maker, {100, 198, 111, 208}).Ptr(), 4, true)); // narrow
}
