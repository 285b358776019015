/*
 * Checks the region that is formed around given parts within a base region while keeping clear of
 * obstacles. Rectangles are turned into regions, a former is built from base, line height, parts
 * and obstacles, and FormRegion is called with a margin. The first test compares exact results for
 * chosen layouts; the second runs random layouts and checks just the rules that hold whatever the
 * shape. Those rules are that the result stays in the base, holds the parts as far as the base
 * allows, and overlaps an obstacle only where a part does.
 */
#include "Objects/RegionFormer.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <random>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<Kst::CRect>;

// Unites the rectangles into one region, whereas makeRegions gives each rectangle a region of its
// own.
Kst::CPtr<Image::IRegion> makeRegion(const CRects& rects) {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const Kst::CRect& rect : rects)
        region->UniteRect(rect);
    return region;
}

CRegionFormer::CRegions makeRegions(const CRects& rects) {
    CRegionFormer::CRegions regions;
    for (const Kst::CRect& rect : rects)
        regions.Add(CreateRegion(rect));
    return regions;
}

CRects getRects(const Image::IRegion& region) {
    Kst::CArray<Kst::CRect> rects;
    region.GetRects(rects);
    return CRects(rects.begin(), rects.end());
}

struct CFormerCase {
    const char* Name;
    CRects Base;
    CRects Parts;
    CRects Obstacles;
    int LineHeight;
    int Margin;
    CRects Result;
};

}

TEST(RegionFormer, FormsTheRegionOfItsParts) {
    const CRects page = {{0, 0, 100, 100}};
    const CRects steps = {{20, 20, 40, 30}, {20, 30, 60, 40}};
    // In the first case the steps span 20 to 60 and 20 to 40, and a margin of 2 gives 18 to 62 and
    // 18 to 42 with the corner filled. In the last case a margin of 30 moves the left edge from
    // 32740 to 32710, while the right edge stays at the end of the base, 32767. The obstacle there
    // reaches to 32741, yet rows 12 to 18 keep the part from 32740, because content goes before
    // obstacles.
    const CFormerCase cases[] = {
        {"nothing near", page, steps, {{70, 0, 80, 100}}, 0, 2, {{18, 18, 62, 42}}},
        {"no parts", page, {}, {}, 0, 0, {}},
        {"the base region is smaller", {{0, 0, 50, 100}}, steps, {}, 0, 0, {{20, 20, 40, 30}, {20, 30, 50, 40}}},
        {"an obstacle in the corner", page, steps, {{45, 20, 60, 30}}, 0, 0, {{20, 20, 40, 30}, {20, 30, 60, 40}}},
        {"an obstacle that leaves room", page, steps, {{50, 15, 90, 28}}, 0, 2, {{18, 18, 42, 29}, {18, 29, 62, 42}}},
        {"an obstacle over a part", page, {{20, 20, 40, 40}}, {{30, 10, 50, 30}}, 0, 0, {{20, 20, 40, 40}}},
        {"a dent that is filled", page, {{20, 20, 60, 30}, {20, 30, 40, 40}, {20, 40, 60, 50}}, {{58, 10, 99, 25}}, 10,
            0, {{20, 20, 60, 50}}},
        {"a dent that stays", page, {{20, 20, 60, 30}, {20, 30, 40, 40}, {20, 40, 60, 50}}, {{50, 32, 60, 38}}, 0, 0,
            {{20, 20, 60, 31}, {20, 31, 40, 40}, {20, 40, 60, 50}}},
        {"a dent beside narrow parts", {{4, 10, 260, 191}}, {{40, 54, 48, 61}, {40, 66, 58, 79}}, {{33, 62, 42, 66}},
            18, 0, {{40, 54, 58, 62}, {42, 62, 58, 66}, {40, 66, 58, 79}}},
        {"no part in the base region", {{0, 0, 181, 22}}, {{88, 126, 106, 137}}, {}, 0, 0, {}},
        {"a base region of one row", {{0, 5, 100, 6}}, {{10, 5, 20, 6}, {30, 5, 40, 6}}, {{22, 0, 28, 10}}, 0, 0,
            {{10, 5, 22, 6}, {28, 5, 40, 6}}},
        {"a base region of one column", {{5, 0, 6, 100}}, {{0, 10, 9, 20}}, {}, 0, 0, {{5, 10, 6, 20}}},
        {"at the end of the coordinates", {{32700, 0, 32767, 100}}, {{32740, 10, 32767, 20}}, {{32700, 12, 32741, 18}},
            0, 30, {{32710, 0, 32767, 12}, {32740, 12, 32767, 18}, {32710, 18, 32767, 50}}},
    };
    for (const CFormerCase& data : cases) {
        const CRegionFormer::CRegions parts = makeRegions(data.Parts);
        const CRegionFormer::CRegions obstacles = makeRegions(data.Obstacles);
        const CRegionFormer former(makeRegion(data.Base).Ptr(), 300, data.LineHeight, parts, obstacles);
        const Kst::CPtr<Image::IRegion> region = former.FormRegion(data.Margin);
        // The expected rectangles pass through a region too, so both lists are divided in the same
        // way and a different but equal division does not fail.
        EXPECT_EQ(getRects(*region), getRects(*makeRegion(data.Result))) << data.Name;
    }
    // An empty base region is refused by the constructor, before a region is asked for.
    EXPECT_TRUE(Support::IsInternalError([] { CRegionFormer(CreateRegion().Ptr(), 300, 0, {}, {}); }));
}

TEST(RegionFormer, HoldsTheContentAndNothingOfOthers) {
    // The fixed seed and the plain remainders repeat the same layouts in every run, so the round
    // number in a failure message is enough to find the layout again.
    std::mt19937 random(7);
    const auto makeRandomRects = [&random](int count, int maxSize) {
        CRects rects;
        for (int i = 0; i < count; i++) {
            const int left = static_cast<int>(random() % 90);
            const int top = static_cast<int>(random() % 90);
            // Elements of a braced list are evaluated from left to right, which fixes the order of
            // the two draws. The added 1 keeps the rectangles from being empty.
            rects.push_back({left, top, left + 1 + static_cast<int>(random() % maxSize),
                top + 1 + static_cast<int>(random() % maxSize)});
        }
        return rects;
    };
    for (int i = 0; i < 3000; i++) {
        const CRects partRects = makeRandomRects(1 + i % 7, 30);
        const CRects obstacleRects = makeRandomRects(i % 9, 25);
        const CRegionFormer::CRegions parts = makeRegions(partRects);
        const CRegionFormer::CRegions obstacles = makeRegions(obstacleRects);
        const Kst::CPtr<Image::IRegion> base = makeRegion(makeRandomRects(1 + i % 4, 99));
        // The remainders vary independently: line heights 0, 4 and 8, margins 0 to 4, and both
        // values of the last argument.
        const Kst::CPtr<Image::IRegion> region =
            CRegionFormer(base.Ptr(), 300, i % 3 * 4, parts, obstacles).FormRegion(i % 5, i % 2 == 0);

        const Kst::CPtr<Image::IRegion> content = IntersectRegions(*makeRegion(partRects), *base);
        EXPECT_TRUE(base->ContainsRegion(*region)) << i;
        EXPECT_TRUE(region->ContainsRegion(*content)) << i;
        // An obstacle may lie over a part, so the overlap need not be empty, but it must be within
        // the content.
        const Kst::CPtr<Image::IRegion> foreign = IntersectRegions(*region, *makeRegion(obstacleRects));
        EXPECT_TRUE(content->ContainsRegion(*foreign)) << i;
    }
}
