#include "Models/Comparison/TitlesInColumnRating.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>

using namespace Folian;

namespace {

class TitlesInColumn : public testing::Test {
protected:
    using CObject = Support::CColumnMaker::CObject;

    Support::CColumnMaker maker;

    // Each title is one line of letters as high as its rectangle.
    int rate(std::initializer_list<CSRect> titleRects, std::initializer_list<CObject> objects) const {
        CRunningTitles::CTitles titles;
        for (const CSRect& rect : titleRects) {
            const auto title = CRunningTitleDocumentModelObject::Create(maker.Page.Ptr());
            title->AddLine(maker.MakeLine(rect).Ptr());
            title->Complete();
            titles.Add(title);
        }
        return RateTitlesInColumn(titles, *maker.MakeColumn(objects), *maker.Page->GetExtractedObjects());
    }
    CObject makeTable(const Kst::CPtr<CTableStructure>& structure) const {
        const auto table = CTableDocumentModelObject::Create(structure.Ptr(), 900, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        return table;
    }
};

}

TEST_F(TitlesInColumn, LettersAsHighAsThoseOfTheColumn) {
    // The title stands on a picture, above five lines of 20 pixels.
    const CObject picture = maker.MakePicture({100, 100, 900, 200});
    const CObject text = maker.MakeParagraph({100, 300, 900, 320}, 5);
    const struct {
        int Width;
        int Height;
        int Votes;
    } cases[] = {
        {401, 20, -4}, {400, 20, -2}, // half of the column
        {401, 21, -4}, {401, 22, -2}, // an eighth higher
        {400, 22, -1}, {401, 24, -2}, {401, 25, 0}, // a quarter higher
    };
    for (const auto& test : cases)
        EXPECT_EQ(rate({CSRect(100, 120, 100 + test.Width, 120 + test.Height)}, {picture, text}), test.Votes)
            << test.Width << " " << test.Height;

    // Titles that surround all of the column tell nothing.
    EXPECT_EQ(rate({{110, 110, 890, 130}, {110, 410, 890, 430}}, {picture, text}), 0);
    EXPECT_LT(rate({{111, 110, 890, 130}, {111, 410, 890, 430}}, {picture, text}), 0);
}

TEST_F(TitlesInColumn, LinesThatStandApart) {
    // Ten lines of 20 pixels follow, 10 pixels apart.
    const CObject text = maker.MakeParagraph({100, 200, 900, 220}, 10);
    const CSRect title(100, 90, 400, 130);
    const struct {
        CSRect FirstLine;
        int Votes;
    } cases[] = {
        {{100, 100, 300, 120}, 4}, // 80 pixels above the others
        {{100, 100, 199, 120}, 9}, // less than an eighth of the column wide
        {{100, 100, 300, 130}, 5}, // nearer, but of higher letters
    };
    for (const auto& test : cases)
        EXPECT_EQ(rate({title}, {maker.MakeParagraph(test.FirstLine, 1), text}), test.Votes) << &test - cases;

    const CObject firstLine = maker.MakeParagraph({100, 100, 300, 120}, 1);
    const auto rateWithRule = [&](int y) {
        Support::CPageMaker page;
        page.AddHorzRule(100, y, 900);
        maker.Page = page.Build();
        return rate({title}, {firstLine, text});
    };
    EXPECT_EQ(rateWithRule(160), 4 + 6);
    EXPECT_EQ(rateWithRule(600), 4); // below all text
}

TEST_F(TitlesInColumn, LinesInADrawnTable) {
    // Beside a picture, so that only the drawn cuts count: those between the rows, over more than two line heights.
    const CObject picture = maker.MakePicture({910, 100, 1000, 700});
    const auto rateInTable = [&](int drawnCount, int count) {
        const Support::CTableMaker table({100, 100, 900, 700});
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        for (int i = 0; i < count; i++)
            rows.Add(table.MakePartialSplitPoint(false, 200 + 50 * i, 100, i < drawnCount ? 141 : 140));
        return rate({{200, 110, 400, 130}}, {makeTable(table.MakeFromSplits({}, rows)), picture});
    };
    EXPECT_EQ(rateInTable(1, 1), -6);
    EXPECT_EQ(rateInTable(2, 6), 0);
    EXPECT_EQ(rateInTable(3, 6), -3);
    EXPECT_EQ(rateInTable(4, 8), -5);
    EXPECT_EQ(rateInTable(5, 8), -6);
}

TEST_F(TitlesInColumn, CellsWithNothingBehindThem) {
    const struct {
        std::vector<int> Columns;
        bool HasBorders;
        std::vector<CSRect> Texts;
        int Votes;
    } cases[] = {
        {{500}, true, {{110, 110, 200, 130}, {110, 210, 200, 230}}, 0},
        {{500}, true, {{110, 110, 200, 130}, {510, 210, 600, 230}}, 2},
        {{}, true, {{110, 110, 200, 130}, {110, 210, 200, 230}}, 3}, // over the whole width
        {{}, false, {{110, 110, 200, 130}, {110, 210, 200, 230}}, 5},
    };
    for (const auto& test : cases) {
        Support::CTableMaker table({100, 100, 900, 300});
        table.HasBorders = test.HasBorders;
        for (const CSRect& text : test.Texts)
            table.AddText(text);
        EXPECT_EQ(rate({{90, 110, 200, 130}}, {makeTable(table.Make(test.Columns, {200}))}), test.Votes)
            << &test - cases;
    }
}

TEST_F(TitlesInColumn, TextOfAChart) {
    const Kst::CPtr<CBarChart> chart = new CBarChart({true, false, 390});
    chart->SetRect({100, 100, 900, 400});
    chart->SetQuality(1024);
    chart->AddBars({{220, 250, 280, 390}, {520, 300, 580, 390}});
    CChartAxes axes;
    CChartAxis axis;
    axis.IsVertical = false;
    axis.Rect = {200, 390, 800, 392};
    axis.Labels.AddWord(maker.MakeWord({220, 395, 280, 415}).Ptr());
    axis.Title.AddWord(maker.MakeWord({400, 420, 600, 440}).Ptr());
    axes.SetAxis(3, axis);
    chart->SetAxes(axes);
    const auto object = CChartDocumentModelObject::Create(chart.Ptr(), maker.Page.Ptr());
    object->UpdateRect();
    EXPECT_EQ(rate({{220, 110, 280, 130}}, {object}), -1);
    EXPECT_EQ(rate({{220, 395, 280, 415}}, {object}), -3);
    EXPECT_EQ(rate({{400, 420, 600, 440}}, {object}), -2);
    EXPECT_EQ(rate({{220, 395, 600, 440}}, {object}), -4);
}
