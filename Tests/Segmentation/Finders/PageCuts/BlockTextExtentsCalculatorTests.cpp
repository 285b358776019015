#include "Finders/PageCuts/BlockTextExtentsCalculator.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include <gtest/gtest.h>

namespace Folian {

TEST(BlockTextExtentsCalculator, SeparatesDirections) {
    Support::CBlockMaker maker({100, 100, 900, 900});
    maker.AddWord({200, 200, 300, 230});
    maker.AddWord({500, 210, 600, 240}); // inside a protected rectangle
    maker.AddWord({150, 300, 901, 330}); // sticks out
    maker.AddWord({700, 300, 730, 600})->SetVertical(true);
    const auto calculate = [&maker](const Kst::CArray<CSRect>& protectedRects, CSRect& horzExtent, CSRect& vertExtent) {
        CBlockTextExtentsCalculator(maker.Block, &maker.Block.GetWordFragments(), protectedRects)
            .Calculate(horzExtent, vertExtent);
    };

    CSRect horzExtent;
    CSRect vertExtent;
    calculate({}, horzExtent, vertExtent);
    EXPECT_EQ(horzExtent, CSRect(200, 200, 600, 240));
    EXPECT_EQ(vertExtent, CSRect(700, 300, 730, 600));
    calculate({{490, 205, 620, 250}, {500, 0, 600, 300}}, horzExtent, vertExtent);
    EXPECT_EQ(horzExtent, CSRect(200, 200, 620, 250));
    EXPECT_EQ(vertExtent, CSRect(700, 300, 730, 600));
}

}
