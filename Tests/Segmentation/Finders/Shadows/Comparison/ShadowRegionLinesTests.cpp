#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

std::vector<CSRect> collectLines(const Support::CShadowPair& pair, const CSRect& area) {
    std::vector<CSRect> rects;
    const Kst::CPtr<CLineFragments> lines = CollectShadowRegionLines(*pair.Page, *CreateRegion(area));
    for (int i = 0; lines != nullptr && i < lines->Size(); i++)
        rects.push_back((*lines)[i]->GetRect());
    return rects;
}

}

TEST(ShadowRegionLines, JoinsTheVerticalWordsOfTheRegion) {
    Support::CShadowPair pair({0, 0, 1000, 1400}, {0, 0, 1000, 1400});
    pair.AddWord({100, 120, 120, 161}, 392);
    pair.AddWord({100, 170, 120, 211}, 392);
    pair.AddWord({100, 220, 120, 261}, 391); // too unsure
    pair.AddWord({200, 120, 220, 161});
    pair.AddWord({200, 170, 220, 211});
    pair.AddSeparator({190, 164, 230, 166}); // keeps two words apart
    pair.AddWord({20, 500, 60, 520}); // of a horizontal line
    pair.AddWord({500, 100, 520, 141}); // outside
    EXPECT_EQ(collectLines(pair, {0, 0, 300, 1400}),
        (std::vector<CSRect>{{100, 120, 120, 211}, {200, 120, 220, 161}, {200, 170, 220, 211}}));
    EXPECT_EQ(CollectShadowRegionLines(*pair.Page, *CreateRegion(Kst::CRect(0, 1000, 300, 1400))), nullptr);
}
