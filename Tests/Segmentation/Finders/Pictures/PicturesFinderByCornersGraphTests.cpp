#include "Finders/Pictures/PicturesFinderByCornersGraph.h"
#include "Support/PageMaker.h"
#include "Support/Rules.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

using Support::CRects;
using Support::JoinRects;
using Support::MakeFrame;

CRects findPictures(const CRects& rules, int maxEndsDistance = 4) {
    const Support::CRules separators(rules);
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(1000, 1000, 72).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1000, 1000));
    Kst::CArray<CSRect> pictures;
    CPicturesFinderByCornersGraph(*page, *area, maxEndsDistance, separators.Vertical, separators.Horizontal)
        .FindPictures(pictures);
    return CRects(pictures.begin(), pictures.end());
}

}

TEST(PicturesFinderByCornersGraph, FindsFramesByTheirCorners) {
    const CSRect first(100, 100, 400, 300);
    const CSRect second(500, 600, 900, 900);
    const CRects corner{{100, 100, 400, 102}, {100, 100, 102, 300}};
    CRects openSide = MakeFrame(first);
    openSide.pop_back();
    const struct {
        const char* Name;
        CRects Rules;
        CRects Pictures;
    } cases[] = {
        {"one frame", MakeFrame(first), {first}},
        {"two frames", JoinRects(MakeFrame(first), MakeFrame(second)), {first, second}},
        {"an open side", openSide, {first}},
        {"one corner", corner, {}},
        {"only horizontal rules", {{100, 100, 400, 102}, {100, 298, 400, 300}}, {}},
        // The nearest corner in the row of the large frame's top belongs to a small one and is a top left one.
        {"a corner of another type between two", JoinRects(MakeFrame(first), {{200, 100, 202, 180}}), {first}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(findPictures(test.Rules), test.Pictures) << test.Name;
}

TEST(PicturesFinderByCornersGraph, EndsAreNeverFurtherApartThanThirtyPoints) {
    // At 72 dots per inch a point is a pixel. The top rule ends before both sides.
    const auto findWithGap = [](int gap) {
        return findPictures({{100 + gap, 100, 700 - gap, 102}, {98, 100, 100, 500}, {700, 100, 702, 500}}, 200).size();
    };
    EXPECT_EQ(findWithGap(29), 1U);
    EXPECT_EQ(findWithGap(32), 0U);
}
