#include "Finders/Pictures/PicturesFinderByCornersGraph.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<CSRect>;

CRects findPictures(const CRects& rules, int maxEndsDistance = 4) {
    Kst::CArray<Kst::CPtr<CBlackSeparator>> separators;
    Kst::CArray<CSeparatorVariant> variants[2]; // horizontal and vertical ones
    for (const CSRect& rect : rules) {
        const bool isVertical = rect.Height() > rect.Width();
        separators.Add(new CBlackSeparator(rect, isVertical));
        variants[isVertical].Add(separators.Last().Ptr());
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(1000, 1000, 72).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1000, 1000));
    Kst::CArray<CSRect> pictures;
    CPicturesFinderByCornersGraph(*page, *area, maxEndsDistance, variants[1], variants[0]).FindPictures(pictures);
    return CRects(pictures.begin(), pictures.end());
}

CRects frame(const CSRect& rect) {
    return {{rect.Left, rect.Top, rect.Right, rect.Top + 2}, {rect.Left, rect.Bottom - 2, rect.Right, rect.Bottom},
        {rect.Left, rect.Top, rect.Left + 2, rect.Bottom}, {rect.Right - 2, rect.Top, rect.Right, rect.Bottom}};
}

CRects join(CRects rects, const CRects& more) {
    rects.insert(rects.end(), more.begin(), more.end());
    return rects;
}

}

TEST(PicturesFinderByCornersGraph, FindsFramesByTheirCorners) {
    const CSRect first(100, 100, 400, 300);
    const CSRect second(500, 600, 900, 900);
    const CRects corner{{100, 100, 400, 102}, {100, 100, 102, 300}};
    CRects openSide = frame(first);
    openSide.pop_back();
    const struct {
        const char* Name;
        CRects Rules;
        CRects Pictures;
    } cases[] = {
        {"one frame", frame(first), {first}},
        {"two frames", join(frame(first), frame(second)), {first, second}},
        {"an open side", openSide, {first}},
        {"one corner", corner, {}},
        {"only horizontal rules", {{100, 100, 400, 102}, {100, 298, 400, 300}}, {}},
        // The nearest corner in the row of the large frame's top belongs to a small one and is a top left one.
        {"a corner of another type between two", join(frame(first), {{200, 100, 202, 180}}), {first}},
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
