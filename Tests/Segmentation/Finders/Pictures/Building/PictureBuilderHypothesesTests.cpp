/*
 * Checks how a picture hypothesis, a set of rectangles, takes in material next to it. The first
 * test follows which sides wait to be tried after a part is replaced. The other two ask the
 * context whether a hypothesis can grow to the right: now, not now or never. The table of
 * obstacles and boxes then carries out the growth where it is possible and compares the resulting
 * parts, while the last test covers tiles of a document image.
 */
#include "Finders/Pictures/Building/PictureBuilderHypotheses.h"
#include "Support/FakeDocumentImage.h"
#include <gtest/gtest.h>
#include <TextLayer.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

// Lists the numbers set in PendingSides in rising order; -1 from the search ends the loop.
std::vector<int> getPendingSides(const CPictureBuilderHypothesis& hypothesis) {
    std::vector<int> sides;
    for (int i = hypothesis.PendingSides.FindFirst(); i != -1; i = hypothesis.PendingSides.FindNext(i))
        sides.push_back(i);
    return sides;
}

}

// Each part has four sides, numbered in a row, so three parts give 12 and part 2 owns 8 to 11.
// Widening it from 50 to 60 moves the right edge and lengthens two others. Only side 8 stays as it
// was, and it is not marked again.
TEST(PictureBuilderHypotheses, ChangedSidesMayGrowAgain) {
    CPictureBuilderHypothesis hypothesis({{0, 0, 10, 10}, {20, 0, 30, 10}, {40, 0, 50, 10}});
    EXPECT_EQ(getPendingSides(hypothesis).size(), 12u);
    hypothesis.PendingSides.DeleteAll();
    hypothesis.ReplacePart(2, {40, 0, 60, 10});
    EXPECT_EQ(getPendingSides(hypothesis), std::vector<int>({9, 10, 11}));
    EXPECT_EQ(hypothesis.Rect, CSRect(0, 0, 60, 10));
}

// A picture of 100 x 100 pixels grows to the right; lines are 10 high.
TEST(PictureBuilderHypotheses, GrowAmongObstaclesAndBoxes) {
    const CSRect part(100, 100, 200, 200);
    const struct {
        CSRect Material;
        CSRect Obstacle;
        CSRect Box;
        // The answer expected of CheckGrowth. Parts below is compared only when this is
        // PG_Possible, so the other cases leave it empty.
        TPictureGrowth Growth;
        std::vector<CSRect> Parts;
    } cases[] = {
        {{210, 120, 250, 160}, {}, {}, PG_Possible, {{100, 100, 250, 200}}},
        {{210, 300, 250, 340}, {}, {}, PG_NotNow, {}}, // not beside it
        {{520, 120, 560, 160}, {}, {}, PG_Possible, {{100, 100, 560, 200}}}, // 8 times its size
        {{521, 120, 561, 160}, {}, {}, PG_NotNow, {}}, {{210, 120, 214, 124}, {}, {}, PG_Never, {}}, // a speck
        {{210, 120, 214, 124}, {}, {90, 90, 300, 300}, PG_Possible, {{100, 100, 214, 200}}},
        {{210, 120, 250, 160}, {}, {90, 90, 205, 205}, PG_Never, {}},
        {{210, 120, 250, 160}, {202, 100, 208, 200}, {}, PG_Never, {}}, // between them
        {{210, 120, 250, 160}, {220, 180, 240, 190}, {}, PG_Possible, {{100, 100, 220, 200}, {100, 100, 250, 180}}},
        {{210, 120, 250, 160}, {220, 100, 240, 110}, {}, PG_Possible, {{100, 100, 220, 200}, {100, 110, 250, 200}}},
        {{210, 100, 250, 125}, {220, 129, 240, 139}, {}, PG_Never, {}}, // too narrow a way
    };
    // In the fourth case the gap is 520 - 200 = 320, eight times the material's width of 40; one
    // pixel more and the answer is not now. An obstacle at rows 180 to 190 lets the full height
    // grow only to column 220, and rows 100 to 180 go on to 250. In the last case 29 rows are free
    // above the obstacle, where the material lies, and the 61 below do not reach it.
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        const CRectangularArea obstacle(test.Obstacle);
        const Kst::CArray<CSRect> boxes = test.Box.IsEmpty() ? Kst::CArray<CSRect>() : Kst::CArray<CSRect>{test.Box};
        const CPictureBuilderHypothesesContext context(boxes, {&obstacle}, 10);
        CPictureBuilderHypothesis hypothesis({part});
        const CRectangularArea area(test.Material);
        const CPictureMaterial material = {&area, nullptr};
        // A wrong answer ends the test here, before Grow is called for a growth that was not found
        // possible.
        ASSERT_EQ(context.CheckGrowth(hypothesis, material, PS_Right), test.Growth);
        if (test.Growth == PG_Possible) {
            EXPECT_TRUE(context.Grow(hypothesis, material, PS_Right));
            EXPECT_EQ(std::vector<CSRect>(hypothesis.Parts.begin(), hypothesis.Parts.end()), test.Parts);
        }
    }
}

TEST(PictureBuilderHypotheses, PicturesOfTheDocumentGrowByTheirTilesAlone) {
    const Kst::CPtr<Support::CFakeDocumentImage> image = new Support::CFakeDocumentImage;
    const CPictureBuilderHypothesesContext context({}, {}, 10);
    CPictureBuilderHypothesis drawing({{100, 100, 200, 200}});
    // Copied before the image is added, so the two differ only in XPictures and the drawing stays
    // without an image.
    CPictureBuilderHypothesis picture = drawing;
    picture.XPictures.Add(image.Ptr());
    const struct {
        CSRect Tile;
        TPictureGrowth Growth;
    } cases[] = {
        {{200, 100, 250, 200}, PG_Possible},
        {{199, 102, 250, 198}, PG_Possible},
        {{198, 100, 250, 200}, PG_NotNow},
        {{201, 100, 250, 200}, PG_NotNow}, // does not touch
        {{200, 103, 250, 200}, PG_NotNow},
    };
    // The tile may overlap the picture by one pixel but not by two, and may not leave a gap of
    // one. Its top and bottom may be off by 2, as with 102 and 198, but a top that is off by 3 is
    // refused for now.
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        CWordFragment word(test.Tile);
        EXPECT_EQ(context.CheckGrowth(picture, {&word, &word}, PS_Right), PG_Never); // not yet a tile
        // The info has to be set before an item can be added through GetXObjectInfo. The word is
        // new in each round, so the check above it always sees a word without one.
        word.SetXObjectInfo(new CXObjectInfo);
        word.GetXObjectInfo()->AddItem(new CXRasterImageObjectInfo(image.Ptr()));
        EXPECT_EQ(context.CheckGrowth(picture, {&word, &word}, PS_Right), test.Growth);
        EXPECT_EQ(context.CheckGrowth(drawing, {&word, &word}, PS_Right), PG_Never);
    }
}
