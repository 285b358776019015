/*
 * Checks the measures a paragraph draws from its lines: edges, first line indent, kernel height,
 * white between lines and quality. Lines may be added in any order, and Calculate then sorts and
 * measures them. A line added afterwards makes the results stale, and asking for the lines raises
 * an internal error. A drop capital has a similar step, Finalize, before it is handed to the
 * paragraph.
 */
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Support;

namespace {

constexpr TLanguageKind European{0};

Kst::CPtr<CParagraphDocumentModelObject> makeParagraph(const CLineMaker& maker, TParagraphAlignment alignment,
    std::initializer_list<CSRect> lines, TLanguageKind languageKind = European) {
    const Kst::CPtr<CParagraphDocumentModelObject> paragraph = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
    // The direction goes first, since AddLine refuses a line of another direction.
    paragraph->SetVertical(maker.IsVertical);
    paragraph->SetAlignment(alignment);
    for (const CSRect& line : lines)
        paragraph->AddLine(maker.MakeLine(line).Ptr());
    paragraph->Calculate(languageKind);
    return paragraph;
}

}

TEST(ParagraphDocumentModelObject, MeasuresLinesInTheirOrder) {
    const CLineMaker maker;
    const auto paragraph = makeParagraph(
        maker, PA_Left, {{100, 60, 300, 80}, {102, 0, 310, 20}, {104, 100, 200, 120}, {100, 30, 304, 52}});
    EXPECT_EQ(paragraph->GetLines().First()->GetTop(), 0);
    EXPECT_EQ(paragraph->GetRect(), CSRect(100, 0, 310, 120));
    // From the top down the kernels are 20, 22, 20 and 20 high.
    EXPECT_EQ(paragraph->GetKernelHeight(), 20);
    EXPECT_EQ(paragraph->GetInterlineDistance(), 10); // of 10, 8 and 20
    EXPECT_EQ(paragraph->GetMedianLeft(), 100); // without the first line
    EXPECT_EQ(paragraph->GetMedianRight(), 304); // without the last line
    EXPECT_EQ(paragraph->GetMedianCentre(), 202);
    // The first line begins at 102, only 2 to the right of the median. That is less than a kernel,
    // so it is no indent.
    EXPECT_EQ(paragraph->GetFirstLineIndent(), 0);
    EXPECT_EQ(paragraph->GetQuality(), CQuality::BestQuality);

    paragraph->AddLine(maker.MakeLine({100, 140, 300, 160}).Ptr());
    EXPECT_TRUE(IsInternalError([&] { paragraph->GetLines(); }));
}

TEST(ParagraphDocumentModelObject, FindsIndentOfFirstLine) {
    const CLineMaker maker;
    const struct {
        TParagraphAlignment Alignment;
        int FirstLeft;
        int Indent;
    } cases[] = {
        {PA_Left, 121, 21},
        {PA_Left, 120, 0}, // not more than the kernel height
        {PA_Justified, 79, -21},
        {PA_Centre, 121, 0},
    };
    for (const auto& test : cases) {
        const auto paragraph = makeParagraph(
            maker, test.Alignment, {{test.FirstLeft, 0, 300, 20}, {100, 30, 300, 50}, {100, 60, 300, 80}});
        // The other lines begin at 100 and the kernel is 20, so 121 and 79 are just far enough
        // out, by 21 on either side. Centred text gets no indent from the same shift.
        EXPECT_EQ(paragraph->GetFirstLineIndent(), test.Indent) << test.FirstLeft;
    }
}

TEST(ParagraphDocumentModelObject, TakesEdgesOfRectWhenLinesDisagree) {
    const CLineMaker maker;
    const auto paragraph = makeParagraph(maker, PA_Left, {{0, 0, 100, 20}, {200, 30, 300, 50}});
    // Taken from the second line the left edge would be 200, and from the first line the right
    // edge would be 100, so they would be the wrong way round. The rectangle from 0 to 300 is used
    // instead, and the centre follows from it.
    EXPECT_EQ(paragraph->GetMedianLeft(), 0);
    EXPECT_EQ(paragraph->GetMedianRight(), 300);
    EXPECT_EQ(paragraph->GetMedianCentre(), 150);
    EXPECT_EQ(paragraph->GetFirstLineIndent(), 0);
}

TEST(ParagraphDocumentModelObject, GrowsOverDropCapital) {
    const CLineMaker maker;
    const Kst::CPtr<CDropCapDocumentModelObject> dropCap = CDropCapDocumentModelObject::Create(maker.Page.Ptr());
    dropCap->AddFragment(maker.MakeWord({50, 0, 90, 60}).Ptr());
    // Between AddFragment and Finalize the fragments cannot be read.
    EXPECT_TRUE(IsInternalError([&] { dropCap->GetFragments(); }));
    dropCap->Finalize();
    EXPECT_EQ(dropCap->GetFragments().Size(), 1);

    const auto paragraph = makeParagraph(maker, PA_Left, {{100, 0, 300, 20}, {100, 30, 300, 50}});
    paragraph->SetDropCap(dropCap.Ptr());
    // The paragraph was first measured without the capital, so it is calculated anew to take it
    // in. Its rectangle grows left to 50 and down to 60, while the rectangle of the lines stays
    // the same.
    paragraph->Calculate(European);
    EXPECT_EQ(paragraph->GetRect(), CSRect(50, 0, 300, 60));
    EXPECT_EQ(paragraph->GetLinesRect(), CSRect(100, 0, 300, 50));
}

// Where an expected quality is a fraction of 1024, it is written out in pixels of the layout: 160
// of 300 gives 546. In the centred case both lines have their middle at 175, so what counts is the
// width of 50 above one of 350.
TEST(ParagraphDocumentModelObject, LosesQualityByUnlikeLines) {
    const CLineMaker maker;
    // Side by side, 160 apart: half of 20 to 320 and a little more.
    EXPECT_EQ(makeParagraph(maker, PA_None, {{0, 0, 100, 20}, {260, 30, 360, 50}})->GetQuality(),
        CQuality(1024 * 160 / 300) | 170);
    // One kernel of 30 among others of 20: it may be up to 25, and is none of them from 40 on.
    const std::initializer_list<CSRect> lines = {{0, 0, 100, 20}, {0, 30, 100, 60}, {0, 70, 100, 90}};
    // 30 is 10 short of 40 on the way of 15 from 25 to 40, which leaves 10 / 15 of 1024, or 682.
    EXPECT_EQ(makeParagraph(maker, PA_None, lines)->GetQuality(), CQuality(1024 * 10 / 15) | 682);
    // For language kind 9 the same uneven kernels cost nothing.
    EXPECT_EQ(makeParagraph(maker, PA_None, lines, TLanguageKind{9})->GetQuality(), CQuality::BestQuality);
    // The second of two lines stands out by far.
    EXPECT_EQ(makeParagraph(maker, PA_Right, {{0, 0, 100, 20}, {0, 30, 300, 50}})->GetQuality(), CQuality(512) | 682);
    // Short lines above the last one of a centred text.
    EXPECT_EQ(makeParagraph(maker, PA_Centre, {{150, 0, 150 + 50, 20}, {0, 30, 350, 50}})->GetQuality(),
        CQuality(1024 * (50 + 175) / (175 + 116)) | 170);
}

TEST(ParagraphDocumentModelObject, CopyKeepsEdges) {
    const CLineMaker maker;
    const auto paragraph = makeParagraph(maker, PA_Left, {{100, 0, 300, 20}, {100, 30, 300, 50}});
    // The lines alone would give 100, 300 and an indent of 0. Other values show that the copy
    // takes them over and does not measure them again.
    paragraph->SetEdges(90, 310, 200);
    paragraph->SetFirstLineIndent(7);
    const auto copy = CParagraphDocumentModelObject::Copy(*paragraph, European, PK_WholeBlock);
    EXPECT_EQ(copy->GetMedianLeft(), 90);
    EXPECT_EQ(copy->GetMedianRight(), 310);
    EXPECT_EQ(copy->GetFirstLineIndent(), 7);
    EXPECT_EQ(copy->GetKind(), PK_WholeBlock);
    EXPECT_EQ(copy->GetLines().Size(), 2);

    const auto empty = makeParagraph(maker, PA_Left, {});
    EXPECT_EQ(empty->GetQuality(), CQuality::BestQuality);
    // Without lines there are no edges, which is told by -1; the copy is made all the same.
    EXPECT_EQ(CParagraphDocumentModelObject::Copy(*empty, European, PK_Regular)->GetMedianLeft(), -1);
}

TEST(ParagraphDocumentModelObject, TakesOnlyLinesOfItsDirection) {
    CLineMaker maker;
    const auto paragraph = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
    maker.IsVertical = true;
    const auto line = maker.MakeLine({0, 0, 20, 100});
    // A new paragraph is horizontal until SetVertical says otherwise.
    EXPECT_TRUE(IsInternalError([&] { paragraph->AddLine(line.Ptr()); }));
    // CreateFromLine takes the direction from the line, and the caller need not call Calculate.
    // The kernel of a vertical line is measured across it, from x 0 to 20. With one line there is
    // no white, hence -1.
    const auto single = CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_Left);
    EXPECT_TRUE(single->IsVertical());
    EXPECT_EQ(single->GetKernelHeight(), 20);
    EXPECT_EQ(single->GetInterlineDistance(), -1);
}
