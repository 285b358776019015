#include "Finders/Tables/Quality/AgglomerateQuality.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect tableRect(100, 100, 900, 500);

int rate(Support::CTableMaker& maker, const std::vector<int>& columns, const std::vector<int>& rows,
    const std::vector<CSRect>& nestedRects = {}) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CTableStructure> table = maker.Make(columns, rows);
    CTableQualityCalculatorParams params;
    params.SetPage(page.Ptr());
    params.Lines = &table->GetLines();
    CSeparatorsBox box;
    box.Rect = tableRect;
    Kst::CArray<CSeparatorsBox> boxes = {box};
    for (const CSRect& rect : nestedRects) {
        boxes.Add(box);
        boxes.Last().Rect = rect;
    }
    return CalculateAgglomerateQuality(*table, box, boxes, params).ToInt();
}

}

TEST(AgglomerateQuality, NeedsFramedCellsWithoutBoxesInside) {
    Support::CTableMaker maker(tableRect);
    EXPECT_EQ(rate(maker, {500}, {300}), 1024);
    EXPECT_EQ(rate(maker, {}, {300}), 0); // one column
    EXPECT_EQ(rate(maker, {500}, {300}, {{200, 200, 400, 400}}), 512); // an eighth of the area
    EXPECT_EQ(rate(maker, {500}, {300}, {{200, 200, 400, 400}, {500, 200, 700, 400}}), 0);
    maker.HasBorders = false;
    EXPECT_EQ(rate(maker, {500}, {300}), 0);
}

// Lines of a height of 10 fill the first cell; the second one begins at its top or further down.
TEST(AgglomerateQuality, SeesTextThatGoesOnInTheNextCell) {
    const auto rateFlow = [](int linesCount, int secondTop) {
        Support::CTableMaker maker(tableRect);
        maker.TextHeight = 10;
        for (int i = 0; i < linesCount; i++)
            maker.AddText({110, 485 - 20 * i, 495, 495 - 20 * i});
        maker.AddText({505, secondTop, 890, secondTop + 10});
        return rate(maker, {500}, {});
    };
    EXPECT_EQ(rateFlow(15, 105), 0);
    EXPECT_EQ(rateFlow(10, 105), 512);
    EXPECT_EQ(rateFlow(5, 105), 1024);
    EXPECT_EQ(rateFlow(15, 155), 1024);
}
