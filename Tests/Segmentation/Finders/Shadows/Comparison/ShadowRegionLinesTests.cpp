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

TEST(ShadowRegionLines, JoinsTheWordsOfTheRegion) {
    Support::CShadowPair pair({0, 0, 1000, 1400}, {0, 0, 1000, 1400});
    pair.AddWord({20, 100, 60, 120}, 392);
    pair.AddWord({70, 100, 110, 120}, 392);
    pair.AddWord({120, 100, 160, 120}, 391); // too unsure
    pair.AddWord({20, 200, 60, 220});
    pair.AddWord({70, 200, 110, 220});
    pair.AddSeparator({64, 190, 66, 230}); // keeps two words apart
    pair.AddWord({500, 100, 540, 120}); // outside
    EXPECT_EQ(collectLines(pair, {0, 0, 300, 1400}),
        (std::vector<CSRect>{{20, 100, 110, 120}, {20, 200, 60, 220}, {70, 200, 110, 220}}));
    EXPECT_EQ(CollectShadowRegionLines(*pair.Page, *CreateRegion(Kst::CRect(0, 1000, 300, 1400))), nullptr);
}
