#include "Models/Columns/MultyColumn/ColumnSetRating.h"

#include "AreaMaker.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class ColumnSetRating : public testing::Test {
protected:
    const Support::CColumnMaker maker;
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(maker.Page.Ptr());
    CColumnsArea area{context};
    CColumnSet columnSet;

    void SetUp() override { area.Measures = {20, 10, 10}; }

    // Beside a justified column of ten lines, 400 wide.
    int rateSecondColumn(const CSRect& firstLine, int linesCount, TParagraphAlignment alignment) const {
        CColumnSet columnSet;
        columnSet.Columns.Add(maker.MakeColumn({maker.MakeParagraph({100, 100, 500, 120}, 10, PA_Justified)}));
        columnSet.Columns.Add(maker.MakeColumn({maker.MakeParagraph(firstLine, linesCount, alignment)}));
        TParagraphAlignment predominantAlignment = PA_None;
        return RateColumnsMatch(area, columnSet, predominantAlignment).GetValue();
    }

    Kst::CPtr<CTextColumnDocumentModelObject> makeTableColumn(
        const CSRect& rect, const std::vector<int>& columns, const std::vector<int>& rows) const {
        const Kst::CPtr<CTableDocumentModelObject> table = CTableDocumentModelObject::Create(
            Support::CTableMaker(rect).Make(columns, rows).Ptr(), 1024, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        return maker.MakeColumn({table.Ptr()});
    }
};

}

TEST_F(ColumnSetRating, LikesColumnsOfOneShape) {
    const struct {
        CSRect FirstLine;
        int LinesCount;
        TParagraphAlignment Alignment;
        int Quality;
    } cases[] = {
        {{540, 100, 940, 120}, 10, PA_Justified, 1024}, {{540, 100, 940, 120}, 10, PA_Left, 853}, // 2/3 | 1/2
        {{540, 100, 1040, 120}, 10, PA_Justified, 565}, // a width of 4/5: (25 / 62) | 1/4
        {{505, 100, 905, 120}, 10, PA_Justified, 789}, // a gap of 5 between -22 and 13
        {{540, 100, 940, 120}, 4, PA_Justified,
            597}, // it ends too early: 7/8, and has 4 lines beside others: 1/3 | 1/2
    };
    for (const auto& test : cases)
        EXPECT_EQ(rateSecondColumn(test.FirstLine, test.LinesCount, test.Alignment), test.Quality) << &test - cases;
}

TEST_F(ColumnSetRating, DoubtsTablesThatGoOnInTheNextColumn) {
    const auto left = makeTableColumn({100, 100, 500, 300}, {200}, {150, 200, 250});
    const auto rate = [&](const std::vector<int>& columns, const std::vector<int>& rows) {
        return RateSideBySideTables(area, *left, *makeTableColumn({540, 100, 940, 300}, columns, rows)).GetValue();
    };
    EXPECT_EQ(rate({700, 800}, {150, 200, 250}), 0); // the same rows but other columns
    EXPECT_EQ(rate({640}, {150, 200, 250}), 1024); // a second table of the same kind
    EXPECT_EQ(rate({700, 800}, {120, 175, 225}), 1024); // other rows
}
