/*
 * Checks that a caption measures the lines of its paragraphs together, from top to bottom,
 * whatever order the paragraphs come in.
 */
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Support;

TEST(Caption, MeasuresLinesOfAllParagraphs) {
    const CLineMaker maker;
    const auto makeParagraph = [&](const CSRect& rect) {
        return CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine(rect).Ptr(), PA_Left);
    };
    // The tops 100, 40, 70 and 10 are out of order on purpose. Sorted, the lines leave 20, 16 and
    // 18 between them.
    CCaption caption(Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>{makeParagraph({0, 100, 90, 116}),
        makeParagraph({10, 40, 80, 54}), makeParagraph({0, 70, 90, 82}), makeParagraph({0, 10, 100, 20})});
    EXPECT_EQ(caption.GetRect(), CSRect(0, 10, 100, 116));
    EXPECT_EQ(caption.GetLines().First()->GetTop(), 10);
    // With an even count, the upper of the two middle heights is taken.
    EXPECT_EQ(caption.GetKernelHeight(), 14); // of 10, 12, 14 and 16
    EXPECT_EQ(caption.GetInterlineDistance(), 18); // of 16, 18 and 20
    EXPECT_EQ(caption.GetQuality(), CQuality::BestQuality);
    caption.SetQuality(300);
    EXPECT_EQ(CCaption(caption).GetQuality(), 300);

    const CCaption oneLine(makeParagraph({0, 0, 10, 10}).Ptr());
    EXPECT_EQ(oneLine.GetKernelHeight(), 10);
    // One line has no neighbour, so the distance is -1 and not 0.
    EXPECT_EQ(oneLine.GetInterlineDistance(), -1);
    EXPECT_TRUE(IsInternalError([] { CCaption(Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>()); }));
}
