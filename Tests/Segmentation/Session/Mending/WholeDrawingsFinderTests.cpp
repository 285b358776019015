#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Session/Mending/WholeDrawingsFinder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

const CSRect UpperBox(600, 400, 900, 480);
const CSRect LowerBox(600, 620, 900, 700);
const CSRect Diagram(600, 400, 900, 700);

// Two boxes and an arrow from one to the other.
void addDiagram(Support::CPageMaker& maker, bool hasNames, bool areNamesRead) {
    for (const CSRect& box : {UpperBox, LowerBox}) {
        maker.AddGrid({box.Left, box.Right - 3}, {box.Top, box.Bottom - 3});
        if (hasNames)
            maker.AddLine(box.Left + 20, box.Bottom - 25, u"Heading");
        if (!areNamesRead)
            maker.Description.Words.resize(0);
    }
    maker.AddVertRule(750, UpperBox.Bottom, LowerBox.Top);
}

CFoundBlocks complete(const Support::CPageMaker& maker, CFoundBlocks blocks) {
    CWholeDrawingsFinder(maker.Build().Ptr()).Complete(blocks);
    return blocks;
}

Kst::CPtr<CFoundBlock> createPicture(const CSRect& rect) {
    return new CFoundPictureBlock(CreateRegion(rect).Ptr(), CFoundPictureBlock::PictureKind);
}

}

TEST(WholeDrawingsFinder, JoinsThePartsOfADiagram) {
    const Kst::CPtr<CFoundBlock> chart = new CFoundChartBlock(nullptr, CreateRegion(LowerBox).Ptr());
    const Kst::CPtr<CFoundBlock> text = new CFoundTextBlock(CreateRegion(CSRect(100, 100, 1400, 410)).Ptr());
    const CSRect elsewhere(100, 900, 400, 1000);
    const struct {
        CFoundBlocks Blocks;
        int WholeIndex;
        int LeftCount;
    } cases[] = {
        {{}, 0, 1},
        {{text}, 1, 2}, // which reaches a little below its last line
        {{createPicture(UpperBox)}, 0, 1},
        {{createPicture(elsewhere), createPicture(LowerBox), createPicture(UpperBox)}, 1, 2},
        {{createPicture(UpperBox), chart}, 0, 1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        addDiagram(maker, true, false);
        maker.AddColumn(100, 100, 1400, 5);
        const CFoundBlocks blocks = complete(maker, test.Blocks);
        ASSERT_EQ(blocks.Size(), test.LeftCount) << &test - cases;
        EXPECT_EQ(blocks[test.WholeIndex]->GetRect(), Diagram) << &test - cases;
    }
    EXPECT_EQ(chart->GetRect(), Diagram);
}

TEST(WholeDrawingsFinder, LeavesFormsAndOtherObjectsAlone) {
    const struct {
        bool HasNames;
        bool AreNamesRead;
        bool IsOccupied;
    } cases[] = {{true, true, false}, {false, false, false}, {true, false, true}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        addDiagram(maker, test.HasNames, test.AreNamesRead);
        maker.AddColumn(100, 100, 1400, 5);
        CFoundBlocks blocks;
        if (test.IsOccupied)
            blocks.Add(new CFoundPictureBlock(CreateRegion(LowerBox).Ptr(), CFoundPictureBlock::ScreenshotKind));
        EXPECT_EQ(complete(maker, blocks).Size(), test.IsOccupied) << &test - cases;
    }
}

// It was found with the heading above. Other charts have labels around them.
TEST(WholeDrawingsFinder, LeavesTheTextAboveAFlowChartOut) {
    const CSRect withHeading(300, 300, 900, 700);
    const Kst::CPtr<CChart> charts[] = {new CFlowChart, new CGraphicChart};
    for (const Kst::CPtr<CChart>& chart : charts) {
        Support::CPageMaker maker;
        addDiagram(maker, true, false);
        maker.AddLine(320, 350, u"Heading of the diagram");
        const CFoundBlocks blocks =
            complete(maker, {new CFoundChartBlock(chart.Ptr(), CreateRegion(withHeading).Ptr())});
        ASSERT_EQ(blocks.Size(), 1);
        EXPECT_EQ(blocks[0]->GetRect(), chart->GetType() == CT_Flow ? Diagram : withHeading);
    }
}
