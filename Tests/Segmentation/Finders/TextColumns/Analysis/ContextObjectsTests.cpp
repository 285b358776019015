/*
 * Checks what the analysis context prepares from a page: the list of separator boxes, and the
 * image of the area with its converter and histogram.
 */
#include "AnalysisContext.h"
#include <gtest/gtest.h>
#include <Images.h>

using namespace Folian;
using namespace Folian::TextColumnAnalysis;

TEST(ContextObjects, BoxesInBoxesAreLeftOut) {
    Support::CPageMaker maker(1000, 1000);
    maker.AddGrid({100, 900}, {100, 400});
    maker.AddGrid({200, 400}, {200, 300});
    maker.AddGrid({100, 900}, {500, 900});
    const Support::CAnalysisContext context(maker);
    const Kst::CArray<CSeparatorsBox>& boxes = context.Context.GetObjects().GetSeparatorsBoxes();
    // Stops the test here, as the next line reads both elements.
    ASSERT_EQ(boxes.Size(), 2);
    EXPECT_GT(boxes[0].Rect.Top, boxes[1].Rect.Bottom) << "the larger one comes first";
}

TEST(ContextObjects, AreaImageHasALimitedResolution) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(100, 0, 700, 300));
    // The area is 600 x 300 pixels. At 300 it is reduced by 256 / 300 to 512 x 256; at 200 it
    // keeps its size.
    for (const auto& [resolution, width, height] : {std::tuple(300, 512, 256), {200, 600, 300}}) {
        Support::CPageMaker maker(1000, 1000, resolution);
        maker.AddBlackRect({400, 100, 700, 200});
        const Support::CAnalysisContext context(maker, area.Ptr());
        CContextObjects& objects = context.Context.GetObjects();
        const Kst::CPtr<Image::IImageInfo> info = objects.GetAreaImage().GetImageInfo();
        EXPECT_EQ(info->GetWidth(), width);
        EXPECT_EQ(info->GetHeight(), height);
        Kst::CRect rect(100, 0, 700, 300);
        objects.GetAreaImageConverter().ConvertRect(rect);
        EXPECT_EQ(rect, Kst::CRect(0, 0, width, height));
        // The histogram keeps the 300 rows of the area at both resolutions, even where the image
        // has only 256.
        EXPECT_EQ(objects.GetTableHistogram().Size(), 300);
    }
}
