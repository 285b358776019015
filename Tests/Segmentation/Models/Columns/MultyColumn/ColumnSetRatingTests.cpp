/*
 * Checks the ratings that decide whether a set of columns is believable. RateColumnsMatch compares
 * the columns with each other and with the parts above and below, RateSideBySideTables and
 * RatePageStructure look for tables torn apart and for content that nobody claims, and
 * CreateMultyColumnInstance weighs all this into a final quality. The fixture sets the text
 * measures and the coverage by hand instead of preparing the area, so the expected numbers follow
 * from the coordinates. Where ratings are joined by "|", the doubts multiply: a | b is 1 - (1 -
 * a)(1 - b).
 */
#include "Models/Columns/MultyColumn/ColumnSetRating.h"

#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include "TestArea.h"
#include <functional>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class ColumnSetRating : public testing::Test {
protected:
    const Support::CColumnMaker maker;
    // Made from the page of maker, as area is from context, so these three members must keep their
    // order.
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(maker.Page.Ptr());
    CColumnsArea area{context};
    CColumnSet columnSet;

    // Lines in these tests are 20 high and a word gap is 10, which the tolerances below are
    // multiples of.
    void SetUp() override { area.Measures = {20, 10, 10}; }

    // Two justified columns of ten lines.
    void addColumns() {
        // The columns run from 100 to 500 and from 540 to 940, with 40 pixels between them.
        for (const int left : {100, 540}) {
            const auto column = maker.MakeColumn({maker.MakeParagraph({left, 100, left + 400, 120}, 10, PA_Justified)});
            // Region and quality are set by hand because the instance made from these columns
            // weighs them by area and quality.
            column->SetRegion(CreateRegion(column->GetRect()).Ptr());
            column->SetQuality(CQuality::BestQuality);
            columnSet.Columns.Add(column);
        }
    }
    Kst::CPtr<CDocumentModelInstance> makePart(const CSRect& rect, int quality = 1024) const {
        return new Support::CTestInstance(context, quality, DM_SingleColumnModel, rect);
    }

    // Beside a justified column of ten lines, 400 wide.
    int rateSecondColumn(const CSRect& firstLine, int linesCount, TParagraphAlignment alignment) const {
        // Hides the member of the same name, so the columns of the fixture stay untouched.
        CColumnSet columnSet;
        columnSet.Columns.Add(maker.MakeColumn({maker.MakeParagraph({100, 100, 500, 120}, 10, PA_Justified)}));
        columnSet.Columns.Add(maker.MakeColumn({maker.MakeParagraph(firstLine, linesCount, alignment)}));
        // Filled in by the rating; the tests here look at the returned quality alone.
        TParagraphAlignment predominantAlignment = PA_None;
        return RateColumnsMatch(area, columnSet, predominantAlignment).GetValue();
    }

    Kst::CPtr<CTextColumnDocumentModelObject> makeTableColumn(
        const CSRect& rect, const std::vector<int>& columns, const std::vector<int>& rows) const {
        const Kst::CPtr<CTableDocumentModelObject> table = CTableDocumentModelObject::Create(
            Support::CTableMaker(rect).Make(columns, rows).Ptr(), 1024, true, maker.Page.Ptr());
        // Done before the table goes into a column, so that the ratings find its info calculated.
        table->CalculateTableInfo();
        return maker.MakeColumn({table.Ptr()});
    }
};

}

TEST_F(ColumnSetRating, LikesColumnsOfOneShape) {
    // Left alignment gives 2/3 | 1/2 = 5/6, and 1024 * 5 / 6 is 853. The gap of 5 lies 27 of 35
    // steps above -22, which makes 789. In the last row 1/3 | 1/2 is 2/3, and 7/8 of that is 597.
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
    // One inner separator at 200 makes two columns, 100 and 300 wide, and three inner lines make
    // four rows.
    const auto left = makeTableColumn({100, 100, 500, 300}, {200}, {150, 200, 250});
    const auto rate = [&](const std::vector<int>& columns, const std::vector<int>& rows) {
        // The right table is a temporary that lives until the whole expression is evaluated, so
        // the reference to it stays valid during the rating.
        return RateSideBySideTables(area, *left, *makeTableColumn({540, 100, 940, 300}, columns, rows)).GetValue();
    };
    EXPECT_EQ(rate({700, 800}, {150, 200, 250}), 0); // the same rows but other columns
    // 640 is 100 to the right of 540, just as 200 is of 100: the same columns repeated, so equal
    // rows are no reason for doubt.
    EXPECT_EQ(rate({640}, {150, 200, 250}), 1024); // a second table of the same kind
    EXPECT_EQ(rate({700, 800}, {120, 175, 225}), 1024); // other rows
}

// A part above the columns is as wide as they are, within two to four word gaps, or small.
TEST_F(ColumnSetRating, WantsWidePartsOverTheColumns) {
    // The columns span 100 to 940. A part from 80 to 960 juts out by 20, two word gaps, and costs
    // nothing; 30 on one side costs half and 40, four word gaps, all. The last part is merely 70
    // wide and is forgiven half.
    addColumns();
    for (const auto& [part, quality] : {std::pair(CSRect(80, 20, 960, 60), 1024), {CSRect(70, 20, 960, 60), 512},
             {CSRect(80, 20, 970, 60), 512}, {CSRect(60, 20, 960, 60), 0}, {CSRect(50, 20, 120, 40), 512}}) {
        // Lower parts get the same rectangles, although these lie above the columns, so the
        // verdict does not hang on their height. The place is emptied afterwards, or the next
        // round would rate two parts at once.
        for (Kst::CPtr<CDocumentModelInstance>* place : {&columnSet.UpperPart, &columnSet.LowerPart}) {
            *place = makePart(part);
            TParagraphAlignment alignment = PA_None;
            EXPECT_EQ(RateColumnsMatch(area, columnSet, alignment), quality) << part.Left << " " << part.Right;
            *place = nullptr;
        }
    }
}

// The part has a tenth of the columns' area, and counts four or eight times when it is weak.
TEST_F(ColumnSetRating, CountsWeakPartsMoreAndLikesClearAlignment) {
    addColumns();
    area.Coverage = context.GetRxycPage()->CreateCoverage(*context.GetAnalysedArea(), 960, nullptr);
    // Clear alignment adds | 341 from a quality of 256 on: 256 becomes 512, but 255 stays. The
    // part covers 800 * 29, a tenth of two columns of 400 * 290. At 512 it counts once: (10 * 1024
    // + 512) / 11 is 977, and | 341 makes 993. At 500 it counts four times, (10240 + 2000) / 14 =
    // 874, giving 924; at 459 eight times, (10240 + 3672) / 18 = 773, giving 856.
    const struct {
        int Quality; // what was known before
        int PartQuality; // 0: there is none
        int Result;
    } cases[] = {
        {255, 0, 255},
        {256, 0, 512},
        {512, 0, 683}, // justified columns: | 341
        {1024, 512, 993},
        {1024, 500, 924},
        {1024, 459, 856},
    };
    for (const auto& i : cases) {
        columnSet.UpperPart = i.PartQuality > 0 ? makePart({100, 20, 900, 49}, i.PartQuality) : nullptr;
        const auto instance = CreateMultyColumnInstance(area, columnSet, i.Quality);
        // Stops the test here, since the next line would use a null pointer.
        ASSERT_NE(instance, nullptr);
        EXPECT_EQ(instance->GetRawQuality(), i.Result) << i.Quality << " " << i.PartQuality;
    }
}

// Text and boxes that neither columns nor parts have.
TEST(PageStructureRating, LooksForWhatIsLeftOver) {
    // One stray word costs about two thirds of the quality and three full lines cost all of it,
    // unless a lower part claims them. An unclaimed box leaves two fifths.
    const struct {
        const char* What;
        std::function<void(Support::CPageMaker&)> Draw;
        bool HasLowerPart;
        int Quality;
    } cases[] = {
        {"nothing", [](auto&) {}, false, 1024},
        {"a word", [](auto& maker) { maker.AddLine(100, 600, u"harbour"); }, false, 335},
        {"lines", [](auto& maker) { maker.AddColumn(100, 600, 900, 3); }, false, 0},
        {"lines of a part", [](auto& maker) { maker.AddColumn(100, 600, 900, 3); }, true, 1024},
        {"a box",
            [](auto& maker) {
                maker.AddGrid({100, 900}, {600, 800});
            },
            false, 409},
    };
    for (const auto& i : cases) {
        Support::CPageMaker pageMaker;
        i.Draw(pageMaker);
        Support::CTestArea page(pageMaker);
        page.Area.Measures = {20, 10, 10};
        page.Area.Coverage = page.Context.GetRxycPage()->CreateCoverage(*page.Context.GetAnalysedArea(), 960, nullptr);
        // Has a page of its own. The columns therefore leave no text on the page being rated,
        // which holds just what Draw put there.
        const Support::CColumnMaker maker;
        CColumnSet columnSet;
        for (const int left : {100, 540}) {
            columnSet.Columns.Add(
                maker.MakeColumn({maker.MakeParagraph({left, 100, left + 400, 120}, 10, PA_Justified)}));
        }
        if (i.HasLowerPart) {
            // A copy, so the narrower area of the part does not change the context of the page. It
            // reaches from y 580 to 900 and so takes in the lines that start at 600.
            CDocumentModelContext context = page.Context;
            context.SetAnalysedArea(CreateRegion(CSRect(0, 580, 1600, 900)).Ptr());
            columnSet.LowerPart = new Support::CTestInstance(context, 1024);
        }
        EXPECT_EQ(RatePageStructure(page.Area, columnSet), i.Quality) << i.What;
    }
}

// A table in an incut that has the columns of the table above it, and stands near it, is a piece of it.
TEST_F(ColumnSetRating, DoubtsTablesThatGoOnInIncuts) {
    area.Coverage = context.GetRxycPage()->CreateCoverage(*context.GetAnalysedArea(), 960, nullptr);
    columnSet.Columns.Add(makeTableColumn({100, 100, 500, 300}, {200, 300}, {150, 200, 250}));
    // Its rows differ from those of the first table, so the two do not look like one table going
    // on sideways and cannot disturb the ratings below.
    columnSet.Columns.Add(makeTableColumn({700, 100, 1100, 300}, {800}, {180, 260}));
    const auto rate = [&](const CSRect& rect, const std::vector<int>& columns) {
        const auto column = makeTableColumn(rect, columns, {rect.Top + 50});
        column->SetRegion(CreateRegion(rect).Ptr());
        CDocumentModelContext incutContext = context;
        incutContext.SetAnalysedArea(CreateRegion(rect).Ptr());
        CIncutEntry entry;
        entry.Incut.SetRect(rect);
        entry.Instance = new CSingleColumnDocumentModelInstance(incutContext, column.Ptr(), {}, 1024);
        // Replaces the incut of the call before, so the calls do not influence each other.
        columnSet.Incuts = {entry};
        return RatePageStructure(area, columnSet).GetValue();
    };
    // The table above ends at 300. An incut that touches it with the same columns is a sure
    // continuation; 60 pixels away it is doubted less, and 500 away not at all. Other columns
    // soften the doubt but do not remove it while the tables touch.
    EXPECT_EQ(rate({100, 300, 500, 400}, {200, 300}), 0);
    EXPECT_EQ(rate({100, 360, 500, 460}, {200, 300}), 410); // farther away
    EXPECT_EQ(rate({100, 300, 500, 400}, {150, 400}), 234); // other columns
    EXPECT_EQ(rate({100, 800, 500, 900}, {200, 300}), 1024);
}
