/*
 * Checks that free texts lying inside other texts are removed, while the order of the rest is
 * kept. Containment is judged by the region of the outer text and not by its bounding rectangle.
 */
#include "Models/Text/FreeTexts.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

TEST(FreeTexts, RemovesTextsInsideOthers) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(200, 200).Build();
    const auto makeText = [&page](const CSRect& rect, const std::vector<Kst::CRect>& region = {}) {
        CAdditionalTextBlock block = Support::MakeBlock(rect, {rect});
        const Kst::CPtr<Image::IRegion> ownRegion = CreateRegion();
        for (const Kst::CRect& part : region)
            ownRegion->UniteRect(part);
        if (!region.empty())
            block.SetRegion(ownRegion.Ptr());
        return CUnconstrainedText::CreateFromAdditionalTextBlock(block, false, page.Ptr());
    };
    const auto plain = makeText({0, 0, 50, 50});
    // An angle without its lower right quarter. The text at 70 to 110 lies in the lower arm and
    // goes, the one at 120 to 150 lies only in the bounding rectangle and stays.
    const auto angle = makeText({60, 0, 160, 100}, {{60, 0, 160, 50}, {60, 50, 110, 100}});
    const auto inAngle = makeText({70, 60, 110, 70});
    const auto besideAngle = makeText({120, 60, 150, 70});
    // The last text equals the plain one. Of two equal texts the earlier is kept, so they do not
    // remove each other.
    CFreeTexts texts = {makeText({10, 10, 50, 20}), plain, angle, inAngle, besideAngle, makeText({0, 0, 50, 50})};
    RemoveEnclosedTexts(texts);
    ASSERT_EQ(texts.Size(), 3);
    EXPECT_EQ(texts[0], plain);
    EXPECT_EQ(texts[1], angle);
    EXPECT_EQ(texts[2], besideAngle);
}
