#include "Finders/PageCuts/RxycSplitterByComplexObjects.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <vector>

using namespace Folian;

namespace {

class RxycSplitterByComplexObjectsTest : public testing::Test {
protected:
    Support::CBlockMaker maker{{0, 0, 1000, 1000}};
    Kst::CPtr<CLineFragments> lines = new CLineFragments;

    void addLine(const CSRect& rect, bool isVertical = false) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        line->SetRect(rect);
        line->SetVertical(isVertical);
        lines->AddObject(line.Ptr());
    }
    // The rectangles of the blocks of objects.
    std::vector<CSRect> split(const Kst::CArray<CSRect>& objects, bool areExtended) {
        CRxycSplitterByComplexObjects splitter(maker.Block, objects, true, lines.Ptr());
        splitter.ExtendObjects = areExtended;
        CRxycSplitResult result;
        if (!splitter.Split(result))
            return {};
        std::vector<CSRect> rects;
        long long area = 0;
        for (const CRxycBlock* block : result.NewBlocks) {
            area += block->GetRegion()->GetArea();
            EXPECT_EQ(block->HasFlag(RBF_Final), block != result.NewBlocks.Last());
            if (block != result.NewBlocks.Last())
                rects.push_back(block->GetRect());
        }
        EXPECT_EQ(area, maker.Block.GetRect().Area()); // who applies the cut takes out what was cut out before
        return rects;
    }
};

}

TEST_F(RxycSplitterByComplexObjectsTest, ObjectsThatOverlapStayTogether) {
    maker.Block.SetRegionRects({{0, 0, 100, 100}});
    // The first sticks out of the block, the second lies on what is cut out.
    EXPECT_TRUE(split({{900, 900, 1001, 950}, {50, 50, 200, 200}}, false).empty());
    // The last one joins the first two.
    EXPECT_EQ(split({{200, 0, 300, 100}, {200, 300, 300, 400}, {500, 500, 600, 600}, {250, 50, 350, 350}}, false),
        std::vector<CSRect>({{200, 0, 350, 400}, {500, 500, 600, 600}}));
}

TEST_F(RxycSplitterByComplexObjectsTest, WordsGoWithTheirBlock) {
    const CWordFragment* const inObject = maker.AddWord({310, 310, 350, 330});
    const CWordFragment* const text = maker.AddWord({10, 10, 100, 30});
    CRxycSplitResult result;
    ASSERT_TRUE(CRxycSplitterByComplexObjects(maker.Block, {{300, 300, 400, 400}}, true, nullptr).Split(result));
    ASSERT_EQ(result.NewBlocks.Size(), 2);
    ASSERT_EQ(result.NewBlocks.First()->GetWordFragments().Size(), 1);
    EXPECT_EQ(result.NewBlocks.First()->GetWordFragments()[0], inObject);
    ASSERT_EQ(result.NewBlocks.Last()->GetWordFragments().Size(), 1);
    EXPECT_EQ(result.NewBlocks.Last()->GetWordFragments()[0], text);
}

TEST_F(RxycSplitterByComplexObjectsTest, ObjectsGrowOverCaptionsAndMargins) {
    const CSRect object(300, 300, 600, 600);
    const CSRect caption(300, 620, 600, 640);
    const struct {
        const char* Name;
        std::vector<CSRect> Lines;
        std::vector<CSRect> VerticalLines;
        Kst::CArray<CSRect> Others;
        CSRect Grown;
    } cases[] = {
        {"free", {}, {}, {}, {0, 0, 1000, 1000}},
        {"captions, text below", {{310, 270, 590, 290}, caption, {0, 700, 1000, 720}}, {}, {}, {0, 0, 1000, 640}},
        {"wider line", {{299, 620, 600, 640}}, {}, {}, {0, 0, 1000, 600}},
        {"wider line before a caption", {{299, 605, 600, 615}, caption}, {}, {}, {0, 0, 1000, 600}},
        {"vertical line beside the caption", {caption}, {{590, 610, 650, 660}}, {}, {0, 0, 1000, 600}},
        {"other object", {caption}, {}, {{350, 630, 400, 800}}, {0, 0, 1000, 600}},
        {"text at the sides", {{0, 400, 200, 420}, {700, 400, 900, 420}}, {}, {}, {300, 0, 600, 1000}},
    };
    for (const auto& test : cases) {
        lines = new CLineFragments;
        for (const CSRect& line : test.Lines)
            addLine(line);
        for (const CSRect& line : test.VerticalLines)
            addLine(line, true);
        Kst::CArray<CSRect> objects = {object};
        objects.Append(test.Others);
        const std::vector<CSRect> grown = split(objects, true);
        ASSERT_FALSE(grown.empty()) << test.Name;
        EXPECT_EQ(grown.front(), test.Grown) << test.Name;
    }
}

TEST_F(RxycSplitterByComplexObjectsTest, MarginsReachToTheNextObject) {
    EXPECT_EQ(split({{100, 100, 200, 200}, {100, 300, 200, 400}, {500, 150, 600, 350}}, true),
        std::vector<CSRect>({{0, 0, 500, 300}, {0, 300, 500, 1000}, {500, 0, 1000, 1000}}));
}
