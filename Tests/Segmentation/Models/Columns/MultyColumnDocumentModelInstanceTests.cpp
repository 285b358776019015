#include "Models/Columns/MultyColumnDocumentModelInstance.h"

#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/ColumnMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class CMultyColumnInstance : public testing::Test {
protected:
    const Support::CColumnMaker maker;
    CColumnSet columnSet;

    Kst::CPtr<CDocumentModelInstance> makePart(const CSRect& rect) const {
        return new Support::CTestInstance(Support::MakeContext(maker.Page.Ptr()), 1024, DM_SingleColumnModel, rect);
    }
    void addColumn(const CSRect& firstLine, int linesCount) {
        const auto column = maker.MakeColumn({maker.MakeParagraph(firstLine, linesCount)});
        column->SetRegion(CreateRegion(column->GetRect()).Ptr());
        columnSet.Columns.Add(column);
    }
    void addIncut(const CSRect& rect) {
        CIncutEntry entry;
        entry.Incut.SetRect(rect);
        entry.Instance = makePart(rect);
        columnSet.Incuts.Add(entry);
    }
    Kst::CPtr<CMultyColumnDocumentModelInstance> makeInstance() const {
        const CDocumentModelContext context = Support::MakeContext(maker.Page.Ptr());
        return new CMultyColumnDocumentModelInstance(context, columnSet, 1024, PA_Left);
    }
};

}

TEST_F(CMultyColumnInstance, WeighsColumnsByTheirLines) {
    addColumn({10, 50, 60, 60}, 6); // kernels of 10, 5 between them
    addColumn({70, 50, 120, 70}, 2); // kernels of 20, 10 between them
    const auto instance = makeInstance();
    EXPECT_EQ(instance->GetKernelHeight(), 13); // (6 * 10 + 2 * 20) / 8 = 12.5
    EXPECT_EQ(instance->GetInterlineDistance(), 6); // (5 * 5 + 1 * 10) / 6 = 5.8
}

TEST_F(CMultyColumnInstance, ReadsFromTopToBottomAndColumnByColumn) {
    addColumn({10, 50, 60, 60}, 3);
    addColumn({70, 50, 120, 60}, 3);
    const CSRect belowBoth(10, 100, 120, 110);
    const CSRect besideText(125, 60, 135, 70);
    const CSRect aboveRight(70, 40, 120, 45);
    const CSRect aboveLeft(10, 30, 60, 45);
    const CSRect title(10, 10, 120, 20);
    const CSRect footer(10, 150, 120, 160);
    for (const CSRect& rect : {belowBoth, besideText, aboveRight, aboveLeft})
        addIncut(rect);
    columnSet.UpperPart = makePart(title);
    columnSet.LowerPart = makePart(footer);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    const auto instance = makeInstance();
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    std::vector<CSRect> rects;
    for (const auto& block : blocks)
        rects.push_back(block->GetRect());
    const std::vector<CSRect> expected = {title, aboveLeft, aboveRight, columnSet.Columns[0]->GetRect(),
        columnSet.Columns[1]->GetRect(), belowBoth, besideText, footer};
    EXPECT_EQ(rects, expected);
    EXPECT_TRUE(instance->GetRegion().ContainsRect(footer));
    EXPECT_FALSE(instance->GetRegion().IntersectsRect({61, 50, 69, 90}));
}
