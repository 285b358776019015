/*
 * Draws frames on a page of 1000 x 1000 pixels and checks how many separator boxes are found.
 * `findBoxes` goes the whole way from the drawing to the result: it builds the page, collects its
 * black and dotted separators and runs the finder on them.
 */
#include "Finders/Shadows/ShadowSeparatorsBoxesFinder.h"
#include "Finders/Shadows/ShadowTools.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

std::vector<CSRect> findBoxes(const Support::CPageMaker& maker) {
    // Has to live until the finder is done, since the separators collected below are plain
    // pointers to objects of the page. The rects are copied out before it goes.
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(objects.GetPageRect());
    Kst::CArray<CBlackSeparator*> blackSeparators;
    Kst::CArray<CDottedSeparator*> dottedSeparators;
    CollectBlackSeparatorsInRegion(objects, *area, blackSeparators);
    CollectDottedSeparatorsInRegion(objects, *area, dottedSeparators);
    Kst::CArray<CSeparatorsBox> boxes;
    CShadowSeparatorsBoxesFinder(*area, *page, blackSeparators, dottedSeparators, 20).Find(boxes);
    std::vector<CSRect> rects;
    for (const CSeparatorsBox& box : boxes)
        rects.push_back(box.Rect);
    return rects;
}

}

TEST(ShadowSeparatorsBoxesFinder, LeavesOutBoxesThatMayBeTheWholeScan) {
    const struct {
        int Inset;
        int BoxesCount;
    } cases[] = {{20, 0}, {40, 1}}; // 92 and 85 hundredths of the page
    for (const auto& c : cases) {
        Support::CPageMaker maker(1000, 1000);
        // Two positions each way give a single frame. An inset of 20 leaves 960 x 960 pixels, an
        // inset of 40 leaves 920 x 920, so the limit for the share of the page lies between the
        // two.
        maker.AddGrid({c.Inset, 1000 - c.Inset}, {c.Inset, 1000 - c.Inset});
        EXPECT_EQ(findBoxes(maker).size(), c.BoxesCount) << c.Inset;
    }
}

// Rules frame it, and something large stands in the frame.
TEST(ShadowSeparatorsBoxesFinder, FindsABoxOnceThatTwoThingsTell) {
    Support::CPageMaker maker(1000, 1000);
    maker.AddGrid({200, 800}, {200, 800});
    maker.AddBlackRect({210, 210, 790, 790});
    EXPECT_EQ(findBoxes(maker).size(), 1);
}
