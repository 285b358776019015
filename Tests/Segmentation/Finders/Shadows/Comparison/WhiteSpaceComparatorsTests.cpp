#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);

}

TEST(WhiteFrameComparator, PrefersTheWiderFrame) {
    const struct {
        CSRect FirstRegion;
        int Score;
    } cases[] = {{{90, 90, 910, 1310}, 25}, {{60, 60, 940, 1340}, 100}, {{90, 90, 903, 1310}, 7}};
    for (const auto& [firstRegion, score] : cases) {
        const CSRect document(100, 100, 900, 1300);
        Support::CShadowPair pair(document, document);
        pair.First.FinderResult->Region = CreateRegion(firstRegion);
        EXPECT_EQ(pair.Compare(CompareByWhiteFrame), score) << firstRegion.Left;
    }
}

// A dark strip along a side of the page and a white band between it and the document, which the first one cuts off.
TEST(WhiteIsolationComparator, FindsTheBandBesideTheDocument) {
    const struct {
        CSRect First;
        CSRect Noise;
        int Side;
    } cases[] = {
        {{250, 0, 1000, 1400}, {0, 0, 50, 1400}, 0},
        {{0, 250, 1000, 1400}, {0, 0, 1000, 50}, 1},
        {{0, 0, 750, 1400}, {950, 0, 1000, 1400}, 2},
        {{0, 0, 1000, 1150}, {0, 1350, 1000, 1400}, 3},
    };
    for (const auto& [first, noise, side] : cases) {
        Support::CShadowPair pair(first, WholePage);
        pair.AddSeparator(noise);
        std::array<double, 4> expected{};
        expected[side] = 1;
        EXPECT_EQ(pair.Compare(CompareByWhiteIsolation), expected) << side;
    }
}

TEST(WhiteIsolationComparator, RatesTheBand) {
    const struct {
        const char* Name;
        std::function<void(Support::CShadowPair&)> Change;
        double Isolation;
    } cases[] = {
        {"nothing beyond", [](Support::CShadowPair&) {}, 0},
        {"narrow",
            [](Support::CShadowPair& pair) {
                pair.AddSeparator({0, 0, 150, 1400});
            },
            0.5},
        {"far from the document",
            [](Support::CShadowPair& pair) {
                pair.AddSeparator({0, 0, 50, 1400});
                pair.AddSeparator({212, 0, 250, 1400});
            },
            0.434},
        {"text beyond",
            [](Support::CShadowPair& pair) {
                pair.AddWord({0, 600, 149, 898});
            },
            0.258},
        {"unread text beyond",
            [](Support::CShadowPair& pair) {
                pair.AddWord({0, 600, 149, 898}, 511);
            },
            0.506},
    };
    for (const auto& [name, change, isolation] : cases) {
        Support::CShadowPair pair({250, 0, 1000, 1400}, WholePage);
        change(pair);
        EXPECT_NEAR(pair.Compare(CompareByWhiteIsolation)[0], isolation, 0.01) << name;
    }
}
