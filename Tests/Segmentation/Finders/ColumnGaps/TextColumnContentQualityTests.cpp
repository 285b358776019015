/*
 * Scores whole columns with CalculateColumnQuality, one property at a time: common edges,
 * overlaps, the order of paragraph kinds, and the quality of the objects themselves. The columns
 * are put together from made paragraphs, pictures and tables, not found on a page. The fixture's
 * calculate takes either a list of objects, from which it makes a column first, or a finished
 * column that a test has changed.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class TextColumnContentQuality : public testing::Test {
protected:
    const Support::CColumnMaker maker;

    CQuality calculate(std::initializer_list<Support::CColumnMaker::CObject> objects) const {
        return calculate(*maker.MakeColumn(objects));
    }
    CQuality calculate(const CTextColumnDocumentModelObject& column) const {
        return CTextColumnQualityCalculator(maker.Page.Ptr(), false).CalculateColumnQuality(column);
    }
};

}

TEST_F(TextColumnContentQuality, RegularTextIsTheBest) {
    // A column without objects gets the worst quality, not a neutral one.
    EXPECT_EQ(calculate({}), CQuality::WorstQuality);
    EXPECT_EQ(calculate({maker.MakeParagraph({100, 100, 500, 120}, 3), maker.MakeParagraph({100, 200, 500, 220}, 3)}),
        CQuality::BestQuality);
}

// Two paragraphs of two lines, 400 pixels wide and with letters of 20.
TEST_F(TextColumnContentQuality, ParagraphsHaveCommonEdges) {
    struct CCase {
        TParagraphAlignment Alignment;
        int Shift;
        int Quality;
    };
    // The width stays 400, so a shift moves the left edge, the right edge and the centre alike.
    // Two letter heights, 40 pixels, are free and 50 cost everything, so 45 leaves half, 512.
    // Justified text is held to both edges, and half of a half is 256. PA_None has no edge to
    // keep.
    for (const CCase& i : {CCase{PA_Left, 40, 1024}, {PA_Left, 45, 512}, {PA_Left, 50, 0}, {PA_Right, 45, 512},
             {PA_Justified, 45, 256}, {PA_Centre, 45, 512}, {PA_None, 45, 1024}}) {
        EXPECT_EQ(calculate({maker.MakeParagraph({100, 100, 500, 120}, 2, i.Alignment),
                      maker.MakeParagraph({100 + i.Shift, 160, 500 + i.Shift, 180}, 2, i.Alignment)}),
            i.Quality)
            << i.Alignment << " " << i.Shift;
    }
}

// The thin picture only marks the column's left edge, together with the paragraph.
TEST_F(TextColumnContentQuality, ParagraphsKeepToTheEdgesOfTheColumn) {
    // The paragraph begins 200 pixels inside the column. A second line cuts the loss to about
    // half, from 1024 - 877 = 147 to 1024 - 955 = 69, and an indent of 60 costs nothing.
    EXPECT_EQ(calculate({maker.MakePicture({100, 0, 500, 10}), maker.MakeParagraph({300, 50, 500, 70}, 1)}), 877);
    EXPECT_EQ(calculate({maker.MakePicture({100, 0, 500, 10}), maker.MakeParagraph({300, 50, 500, 70}, 2)}), 955);
    EXPECT_EQ(calculate({maker.MakePicture({100, 0, 500, 10}), maker.MakeParagraph({160, 50, 500, 70}, 2)}), 1024);
}

TEST_F(TextColumnContentQuality, EdgesAreFreeWhereSomethingCutsIn) {
    const auto column =
        maker.MakeColumn({maker.MakeParagraph({100, 100, 500, 120}, 2), maker.MakeParagraph({300, 160, 500, 180}, 2)});
    EXPECT_LT(calculate(*column), 100);
    // The rows 160 to 200 meet both lines of the lower paragraph, which excuses its left edge at
    // 300 instead of 100.
    column->AddLeftIncutInterval({160, 200});
    column->Finalize();
    EXPECT_EQ(calculate(*column), CQuality::BestQuality);
}

TEST_F(TextColumnContentQuality, ParagraphsDoNotLieInEachOther) {
    // The upper paragraph ends at 180. An overlap of 20 puts the first line of the lower one
    // exactly on its last line and is still free, while 40 leaves a quarter and 60 nothing.
    for (const auto& [overlap, quality] : {std::pair(20, 1024), {40, 256}, {60, 0}}) {
        EXPECT_EQ(calculate({maker.MakeParagraph({100, 100, 500, 120}, 3),
                      maker.MakeParagraph({100, 180 - overlap, 500, 200 - overlap}, 3)}),
            quality)
            << overlap;
    }
}

TEST_F(TextColumnContentQuality, KindsOfParagraphsFollowEachOther) {
    struct CCase {
        TParagraphKind Upper;
        TParagraphKind Lower;
        int Gap;
        // Moves the lower paragraph to the right. After PK_OwnLayout 120 pixels are free and after
        // PK_LeftOver they cost 17, although between two left-aligned paragraphs of the default
        // kind 50 already cost everything.
        int Shift;
        int Quality;
    };
    const CCase cases[] = {
        {PK_WholeBlock, PK_Regular, 30, 0, 1024},
        {PK_WholeBlock, PK_Regular, 8, 0, 819},
        {PK_WholeBlock, PK_Regular, 70, 0, 768},
        {PK_Regular, PK_WholeBlock, 30, 0, 591}, // a whole block at the end
        {PK_Regular, PK_WholeBlock, 8, 0, 354},
        {PK_LeftOver, PK_OwnLayout, 30, 0, 768},
        {PK_OwnLayout, PK_Regular, 30, 120, 1024},
        {PK_LeftOver, PK_Regular, 30, 120, 1007},
    };
    for (const CCase& i : cases) {
        // The upper paragraph has lines at 100 to 120 and 130 to 150, so Gap counts from its
        // bottom. A gap of 8 is narrower than the 10 between its lines: it takes a fifth below a
        // whole block, 1024 to 819, and two fifths above one, 591 to 354.
        const int top = 150 + i.Gap;
        EXPECT_EQ(calculate({maker.MakeParagraph({100, 100, 500, 120}, 2, PA_Left, i.Upper),
                      maker.MakeParagraph({100 + i.Shift, top, 500 + i.Shift, top + 20}, 2, PA_Left, i.Lower)}),
            i.Quality)
            << i.Upper << " " << i.Lower << " " << i.Gap;
    }
}

TEST_F(TextColumnContentQuality, ObjectsCountByTheirHeight) {
    const auto makeTable = [this](const CSRect& rect, int quality) {
        const auto structure = Support::CTableMaker(rect).Make({}, {});
        const auto table = CTableDocumentModelObject::Create(structure.Ptr(), quality, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        return table;
    };
    EXPECT_EQ(calculate({makeTable({0, 0, 400, 100}, 800)}), 800);
    EXPECT_EQ(calculate({makeTable({0, 0, 400, 100}, 100)}), 512); // at least
    // The mean is geometric and weighted by height, with the picture counting as 1024: equal
    // heights give the root of 512 * 1024, which is 724. With a picture three times as high as the
    // table, the table's factor of one half counts only by a quarter, 1024 * 0.5^(1/4) = 861.
    EXPECT_EQ(calculate({makeTable({0, 0, 400, 100}, 512), maker.MakePicture({0, 200, 400, 300})}), 724);
    EXPECT_EQ(calculate({makeTable({0, 0, 400, 100}, 512), maker.MakePicture({0, 200, 400, 500})}), 861);
}
