/*
 * Tests the parts of the column quality one by one, each through its own method of the calculator:
 * overlaps, gaps between and within lines, pictures next to text, the region that columns cover,
 * and framed boxes. Columns and lines are made by hand at exact distances, so the expected numbers
 * show where a penalty begins and how it grows. One calculator on an empty page serves nearly all
 * tests; only the test of gaps in lines builds a second page.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <SeparatorsBox.h>
#include <vector>

using namespace Folian;

namespace {

class TextColumnQualityCalculator : public testing::Test {
protected:
    const Support::CColumnMaker maker; // 300 dpi
    // Has to stay below maker, as members are initialized in the order of their declaration and
    // this one uses maker.Page.
    const CTextColumnQualityCalculator calculator{maker.Page.Ptr(), false};

    // Two words on each line, with the gap between them.
    CLineObjects makeLines(const std::vector<int>& gaps) const {
        CLineObjects lines;
        for (const int gap : gaps) {
            // The size grows with each added line, so the lines stand 30 pixels apart, whatever
            // their gaps.
            const int top = 30 * lines.Size();
            lines.Add(maker.MakeLine({{0, top, 100, top + 20}, {100 + gap, top, 200 + gap, top + 20}}, top, top + 20));
        }
        return lines;
    }
};

}

TEST_F(TextColumnQualityCalculator, DefaultTextIsOfEightPoints) {
    // Eight points at 300 dpi are 8 * 300 / 72 = 33 pixels. At 5 dpi they are about half a pixel,
    // and the height is still 1 and not 0.
    EXPECT_EQ(CTextColumnQualityCalculator::GetDefaultKernelHeight(300), 33);
    EXPECT_EQ(CTextColumnQualityCalculator::GetDefaultKernelHeight(5), 1);
}

TEST_F(TextColumnQualityCalculator, ObjectsMayOverlapByHalfOfTheLowerOne) {
    // The lower picture is 20 high, so 9 is just under its half and free, 15 is three quarters and
    // costs half of the quality, and 20 puts it wholly inside the upper one.
    for (const auto& [overlap, quality] : {std::pair(0, 1024), {9, 1024}, {15, 512}, {20, 85}}) {
        const auto column = maker.MakeColumn(
            {maker.MakePicture({0, 0, 100, 100}), maker.MakePicture({0, 100 - overlap, 100, 120 - overlap})});
        EXPECT_EQ(calculator.CalculateObjectsOverlapQuality(*column), quality) << overlap;
    }
}

TEST_F(TextColumnQualityCalculator, ObjectsStandNotFarFromEachOther) {
    struct CCase {
        TParagraphKind LowerKind;
        int Gap; // with 10 pixels between the lines
        int Quality;
    };
    // A whole block may stand farther away: a regular paragraph is down to 768 at a gap of 75, a
    // whole block only at 100.
    for (const CCase& i : {CCase{PK_Regular, 40, 1024}, {PK_Regular, 50, 896}, {PK_Regular, 75, 768},
             {PK_WholeBlock, 40, 1024}, {PK_WholeBlock, 75, 838}, {PK_WholeBlock, 100, 768}}) {
        const auto column = maker.MakeColumn({maker.MakeParagraph({100, 100, 300, 120}, 2),
            maker.MakeParagraph({100, 150 + i.Gap, 300, 170 + i.Gap}, 2, PA_Left, i.LowerKind)});
        EXPECT_EQ(calculator.CalculateInterlineGapsQuality(*column), i.Quality) << i.LowerKind << " " << i.Gap;
    }
}

TEST_F(TextColumnQualityCalculator, PicturesReachIntoTheRowsOfTheText) {
    // A picture that only touches the text loses 64, and each pixel of overlap wins back 4, so 16
    // pixels, most of a line of 20, make up for it.
    for (const auto& [overlap, quality] : {std::pair(0, 960), {8, 992}, {16, 1024}}) {
        const auto column = maker.MakeColumn(
            {maker.MakePicture({0, 0, 100, 100}), maker.MakeParagraph({100, 100 - overlap, 300, 120 - overlap}, 2)});
        EXPECT_EQ(calculator.CalculatePicturesAdjacencyQuality(*column), quality) << overlap;
    }
}

TEST_F(TextColumnQualityCalculator, WideGapsInSuccessiveLinesSpeakOfTwoColumns) {
    const auto column = maker.MakeColumn({maker.MakePicture({0, 0, 1200, 300})});
    // One gap of 400 costs 13. Two with a narrow line between them cost 26, but two in successive
    // lines cost 77. In the same way seven separated gaps of 1200 score better than two successive
    // ones.
    const std::pair<std::vector<int>, int> cases[] = {
        {{}, 1024},
        {{133, 133}, 1024}, // 32 points
        {{400}, 1011},
        {{400, 50, 400}, 998},
        {{400, 400}, 947},
        {{1200, 1200}, 729},
        {{1200, 50, 1200, 50, 1200, 50, 1200, 50, 1200, 50, 1200, 50, 1200}, 768},
    };
    for (const auto& [gaps, quality] : cases)
        EXPECT_EQ(calculator.CalculateLinesGapsQuality(makeLines(gaps), *column), quality) << gaps.size();

    Support::CPageMaker pageMaker(200, 200);
    pageMaker.Description.LanguageKind = 12;
    const auto tallPage = pageMaker.Build();
    // The same two lines score 729 on the usual page. With this LanguageKind the result is that
    // value combined with 896.
    EXPECT_EQ(
        CTextColumnQualityCalculator(tallPage.Ptr(), false).CalculateLinesGapsQuality(makeLines({1200, 1200}), *column),
        CQuality(729) | 896);
}

TEST_F(TextColumnQualityCalculator, ColumnsCoverTheirObjectsAndMarksAndTheGivenLines) {
    const auto column =
        maker.MakeColumn({maker.MakeParagraph({500, 0, 600, 20}, 1), maker.MakePicture({0, 200, 100, 300}),
            Support::CColumnMaker::CObject(new CHandwrittenMarkDocumentModelObject(
                CreateRegion({0, 400, 50, 450}).Ptr(), 1024, 1024, maker.Page.Ptr()))});
    // The paragraph at x 500 to 600 is missing from the expected region: of the column only the
    // picture and the mark count, and text comes in through the given lines. A point at 300 dpi is
    // about 4 pixels, so the line from 100 to 300 becomes 96 to 304.
    const auto region = calculator.CreateColumnsRegion({maker.MakeLine({100, 100, 300, 120})}, {column});
    const auto expected = CreateRegionFromRects(
        Kst::CArray<CSRect>{{96, 96, 304, 124}, {0, 200, 100, 300}, {0, 400, 50, 450}}); // a point around the line
    EXPECT_TRUE(region->Equals(*expected));
}

TEST_F(TextColumnQualityCalculator, FramedBoxesBelongToTheColumns) {
    struct CCase {
        int ColumnsWidth;
        int AreaWidth;
        int Quality;
    };
    Kst::CArray<CSeparatorsBox> boxes;
    boxes.Add(CSeparatorsBox());
    boxes.First().Rect = {0, 0, 800, 100};
    // The box is 800 wide. Columns that cover 100 of it are enough for 1024, none leave 409, and
    // 50 lie halfway at 717. A narrow area also softens the loss: with 64 pixels of the box in it
    // the loss is full, with 34 it is half, and with 4 there is none.
    for (const CCase& i :
        {CCase{100, 800, 1024}, {50, 800, 717}, {0, 800, 409}, {0, 64, 409}, {0, 34, 717}, {0, 4, 1024}}) {
        EXPECT_EQ(calculator.CalculateSeparatorsBoxesQuality(
                      *CreateRegion({0, 0, i.AreaWidth, 100}), *CreateRegion({0, 0, i.ColumnsWidth, 100}), 20, boxes),
            i.Quality)
            << i.ColumnsWidth << " " << i.AreaWidth;
    }
}
