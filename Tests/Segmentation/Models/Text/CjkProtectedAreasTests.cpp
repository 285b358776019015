/*
 * Checks when a found table is really vertical text cut by its borders, and which boxes are formed
 * by separators. Words are placed across a row border of a made-up table, and the number of
 * crossed columns, the kind of separators and the analysis flags decide the answer.
 */
#include "Models/Text/CjkProtectedAreas.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Vertical words over the border between the first and the second row of as many columns.
Kst::CPtr<Scrivo::IPageObjects> makePage(int crossedColumnsCount) {
    Support::CPageMaker maker;
    for (int i = 0; i < crossedColumnsCount; i++)
        maker.AddVertWord(130 + 100 * i, 140, u"一二三四");
    return maker.Build();
}

bool isVerticalText(Support::CTableMaker& maker, int crossedColumnsCount, unsigned flags = 0) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage(crossedColumnsCount);
    return IsTableOfVerticalText(
        *maker.Make({200, 300, 400, 500, 600}, {200, 300}), Support::MakeContext(page.Ptr(), 0, flags));
}

}

TEST(CjkProtectedAreas, TableThatCutsWordsIsVerticalText) {
    Support::CTableMaker maker({100, 100, 700, 400});
    EXPECT_FALSE(isVerticalText(maker, 3));
    // The maker keeps its settings, so the checks below depend on their order. From here on the
    // separators are white gaps, which may just as well be the space between columns of
    // characters. Each word crosses the border at 200 and touches two cells: three words make six.
    maker.Kind = SPK_WhiteGap;
    EXPECT_FALSE(isVerticalText(maker, 2)); // four cells
    EXPECT_TRUE(isVerticalText(maker, 3));
    EXPECT_FALSE(isVerticalText(maker, 3, AF_TextExtractionAnalysis));
    EXPECT_TRUE(isVerticalText(maker, 3, AF_TextExtractionAnalysis | AF_ProhibitTables));
    maker.TextHeight = 100; // too little of the words lies in each row
    EXPECT_FALSE(isVerticalText(maker, 3));
}

TEST(CjkProtectedAreas, BoxesHaveSeparatorsAround) {
    Support::CPageMaker maker;
    maker.AddGrid({200, 600}, {300, 800});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CArray<CSRect> boxes = FindCjkSeparatorsBoxes(Support::MakeContext(page.Ptr()));
    ASSERT_EQ(boxes.Size(), 1);
    // The far edges lie 3 pixels past 600 and 800, so the box takes in the closing rules too.
    EXPECT_EQ(boxes.First(), CSRect(200, 300, 603, 803));
}
