/*
 * Checks free text made from a text block: how it counts lines, how it grows over handwriting, and
 * how it moves from a part of a page to the whole. It starts as the rectangle of the block, and
 * with an added object its region follows the true shape of both.
 */
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Support;

TEST(UnconstrainedText, EstimatesLines) {
    const Kst::CPtr<Scrivo::IPageObjects> page = CPageMaker(200, 200, 300).Build();
    const struct {
        CSRect Rect;
        std::initializer_list<CSRect> Lines;
        bool IsVertical;
        int LinesCount;
        int LineGap;
    } cases[] = {
        {{0, 10, 90, 30}, {{0, 10, 90, 30}}, false, 1, -1},
        {{0, 10, 90, 70}, {{0, 10, 90, 30}, {0, 50, 90, 70}}, false, 2, 21},
        {{10, 0, 70, 90}, {{10, 0, 30, 90}, {50, 0, 70, 90}}, true, 2, 21},
        {{0, 10, 90, 50}, {{0, -5, 90, 25}, {0, 30, 90, 60}}, false, 1, -1}, // they stick out of the block
    };
    for (const auto& test : cases) {
        const auto text = CUnconstrainedText::CreateFromAdditionalTextBlock(
            MakeBlock(test.Rect, test.Lines, test.IsVertical), false, page.Ptr());
        EXPECT_EQ(text->GetLinesCount(), test.LinesCount);
        // The gap is 21 where the white is 20, measured along x for vertical lines, and -1 for a
        // single line. In the last row the lines reach from -5 to 60, beyond the block from 10 to
        // 50, and the two count as one.
        EXPECT_EQ(text->GetLineGap(), test.LineGap);
        EXPECT_EQ(text->GetMargin(), 6);
    }
    // The same rectangles as in the second row; the one difference is that the block comes from
    // text extraction, which is refused.
    EXPECT_TRUE(IsInternalError([&] {
        CUnconstrainedText::CreateFromAdditionalTextBlock(
            MakeBlock({0, 10, 90, 70}, {{0, 10, 90, 30}, {0, 50, 90, 70}}, false, true), false, page.Ptr());
    }));
}

TEST(UnconstrainedText, GrowsOverHandwriting) {
    const Kst::CPtr<Scrivo::IPageObjects> page = CPageMaker(200, 200).Build();
    const auto text = CUnconstrainedText::CreateFromAdditionalTextBlock(
        MakeBlock({0, 10, 90, 30}, {{0, 10, 90, 30}}), false, page.Ptr());
    // As long as the text is a plain rectangle, it has no region of its own.
    EXPECT_EQ(text->GetOwnRegion(), nullptr);
    text->AddObject(new CHandwrittenMarkDocumentModelObject(
        CreateRegion({80, 20, 120, 50}).Ptr(), CQuality::BestQuality, CQuality::BestQuality, page.Ptr()));
    EXPECT_EQ(text->GetRect(), CSRect(0, 10, 120, 50));
    // Text and mark share 10 by 10 pixels, which count once: 1800 + 1200 - 100 = 2900. The
    // surrounding rectangle would have 120 x 40 = 4800.
    EXPECT_EQ(GetObjectRegion(*text)->GetArea(), 90 * 20 + 40 * 30 - 10 * 10);
}

TEST(UnconstrainedText, MovesFromPartToPage) {
    const Kst::CPtr<Scrivo::IPageObjects> page = CPageMaker(200, 200).Build();
    // The part begins at x 50 and y 60 of the page, and its own coordinates start at 0.
    const Kst::CPtr<Scrivo::IPageObjects> part =
        page->CreateTurnedCopy(*CreateRegion({50, 60, 150, 160}), 0, 0, false, false, false);
    const auto text = CUnconstrainedText::CreateFromAdditionalTextBlock(
        MakeBlock({0, 10, 90, 30}, {{0, 10, 90, 30}}), false, part.Ptr());
    text->ConvertCoordinates(*part, *page);
    // The move adds 50 to x and 60 to y, so 0, 10 becomes 50, 70, and the size stays 90 by 20.
    EXPECT_EQ(text->GetRect(), CSRect(50, 70, 140, 90));
}
