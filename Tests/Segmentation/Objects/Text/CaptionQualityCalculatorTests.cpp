/*
 * Checks how a caption is rated by its width, by the gaps between its words and by horizontal
 * rules that run between its lines. The calculator takes the rules from the extracted objects of a
 * page, while the captions come from a line maker with a blank page of its own, so the two meet
 * only through their coordinates.
 */
#include "Objects/Text/Caption.h"
#include "Objects/Text/CaptionQualityCalculator.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <Separators.h>

using namespace Folian;
using namespace Support;

namespace {

CCaption makeCaption(const CLineMaker& maker, std::initializer_list<CSRect> lines) {
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
    for (const CSRect& line : lines)
        paragraphs.Add(CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine(line).Ptr(), PA_Left));
    return CCaption(paragraphs);
}

}

TEST(CaptionQualityCalculator, WantsWidthAndNoGaps) {
    const CLineMaker maker;
    const TextColumnAnalysis::CCaptionQualityCalculator calculator(maker.Page->GetExtractedObjects(), 10);
    // Width rises from worth nothing at 10 to full worth at 40, so 25 gives (25 - 10) / 30, one
    // half.
    EXPECT_EQ(calculator.CalculateQuality(makeCaption(maker, {{0, 0, 40, 10}})), CQuality::BestQuality);
    EXPECT_EQ(calculator.CalculateQuality(makeCaption(maker, {{0, 0, 25, 10}})), 512);
    EXPECT_EQ(calculator.CalculateQuality(makeCaption(maker, {{0, 0, 10, 10}})), CQuality::WorstQuality);

    // The line is 140 wide, so the lost half comes from the gap alone.
    const auto line = maker.MakeLine({{0, 0, 50, 10}, {90, 0, 140, 10}}, 0, 10); // 40 between the words
    const auto paragraph = CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_Left);
    EXPECT_EQ(calculator.CalculateQuality(CCaption(paragraph.Ptr())), 512);
}

TEST(CaptionQualityCalculator, WantsNoRuleThroughTheMiddle) {
    CPageMaker pageMaker(400, 400);
    pageMaker.AddHorzRule(50, 100, 350);
    const Kst::CPtr<Scrivo::IPageObjects> page = pageMaker.Build();
    const CBlackSeparators& rules = page->GetExtractedObjects()->GetHorzBlackSeparators();
    // Without a rule on the page, the cases that expect the best quality would pass for no reason.
    ASSERT_EQ(rules.Size(), 1);
    const TextColumnAnalysis::CCaptionQualityCalculator calculator(page->GetExtractedObjects(), 10);

    // The rule lies at height 100 from 50 to 350. In the first case it runs in the white between
    // the lines, 95 to 105.
    const CLineMaker maker;
    const struct {
        int Left;
        int Right;
        int Top;
        bool IsBest;
    } cases[] = {
        {50, 350, 80, false}, {50, 350, 98, true}, // at the upper edge
        {300, 400, 80, true}, // along half of the caption
    };
    for (const auto& test : cases) {
        const CCaption caption = makeCaption(maker,
            {{test.Left, test.Top, test.Right, test.Top + 15}, {test.Left, test.Top + 25, test.Right, test.Top + 40}});
        EXPECT_EQ(calculator.CalculateQuality(caption) == CQuality::BestQuality, test.IsBest) << test.Top;
    }
    // A single line spans the same height, so there is no white between lines for the rule to run
    // through.
    EXPECT_EQ(calculator.CalculateQuality(makeCaption(maker, {{50, 80, 350, 120}})), CQuality::BestQuality);
}
