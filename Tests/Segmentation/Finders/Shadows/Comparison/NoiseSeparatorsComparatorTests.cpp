#include "Finders/Shadows/Comparison/ShadowComparators.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(NoiseSeparatorsComparator, TakesSeparatorsAtTheBorderOfTheFrameForNoise) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(1000, 1400).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(500, 0, 1000, 1400));
    const struct {
        CSRect Rect;
        bool IsDoublePagePart;
        int Quality;
    } cases[] = {
        {{2, 100, 5, 900}, false, 1024}, // the text is 200 pixels high: noise up to 2, document from 363
        {{3, 100, 5, 900}, false, 1021},
        {{362, 100, 370, 900}, false, 2},
        {{363, 100, 370, 900}, false, 0},
        {{700, 100, 997, 900}, false, 1021}, // on the other side
        {{100, 3, 900, 500}, false, 1021}, // a horizontal one
        {{100, 900, 900, 1397}, false, 1021},
        {{502, 100, 505, 900}, true, 1024}, // the frame begins in the middle of the page
        {{502, 100, 505, 900}, false, 0},
    };
    for (const auto& [rect, isDoublePagePart, quality] : cases) {
        const CBlackSeparator separator(rect, rect.Height() > rect.Width());
        EXPECT_EQ(
            CalculateNoiseSeparatorBorderQuality(separator, *page, *area, isDoublePagePart, 200).GetValue(), quality)
            << rect.Left << " " << rect.Top;
    }
}
