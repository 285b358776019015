#include "Models/CompoundPage/PageSimpleSplit.h"

#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

namespace Folian::CompoundPageDocumentModelGenerator {

TEST(PageSimpleSplit, FindsWhatIsFreeOfItsStrip) {
    const struct {
        std::vector<CShortInterval> Objects;
        CShortInterval Free;
        int FreeWidth;
    } cases[] = {
        {{}, {400, 600}, 200},
        {{{300, 420}}, {420, 600}, 180},
        {{{300, 420}, {590, 700}}, {420, 590}, 170},
        {{{300, 500}, {500, 700}}, {}, 0},
        {{{300, 700}}, {400, 600}, 0}, // crosses
        {{{410, 415}}, {415, 600}, 185}, // small and near the end
        {{{410, 415}, {430, 435}}, {435, 600}, 165}, // too near each other for a group of one
        {{{495, 505}}, {400, 600}, 200}, // in the middle
        {{{585, 590}}, {400, 585}, 185},
    };
    for (const bool isVertical : {false, true}) {
        for (const auto& test : cases) {
            CPageArea area(CreateRegion(CSRect(0, 0, 1000, 1000)).Ptr(), 300);
            area.SetLineSpacing(40);
            for (const CShortInterval& extent : test.Objects) {
                const CSRect rect = isVertical ? CSRect(extent.Begin, 100, extent.End, 120)
                                               : CSRect(100, extent.Begin, 120, extent.End);
                area.AddObject(Kst::CPtrOwner<CPageAreaObject>(
                    new CPageAreaRectangularObject(CPageAreaClip(area.GetRegion()), new CRectangularObject(rect))));
            }
            const CPageSimpleSplit split(area, {400, 600}, isVertical);
            EXPECT_EQ(split.GetFreeInterval(), test.Free);
            EXPECT_EQ(split.GetFreeWidth(false), test.FreeWidth);

            // 3/2 points are 6 pixels.
            Kst::CArray<Kst::CPtr<const Image::IRegion>> parts;
            split.GetPartsRegions(area, 300, parts);
            ASSERT_EQ(parts.Size(), 2);
            const CShortInterval gap = test.Free.IsEmpty() ? CShortInterval(400, 600) : test.Free;
            const Kst::CRect first = parts[0]->GetBoundingRect();
            const Kst::CRect second = parts[1]->GetBoundingRect();
            EXPECT_EQ(isVertical ? first.Right : first.Bottom, gap.Begin + 6);
            EXPECT_EQ(isVertical ? second.Left : second.Top, gap.End - 6);
        }
    }
}

}
