/*
 * Draws a single spot on a small page and checks whether the extractor takes it for a punched
 * hole, and how it rates it. The spot is also entered as a word `o` with a confidence of 10, so
 * that it counts as a doubtful letter. The first test varies place, size and shape; the second
 * keeps the place and varies length, ink and text height to pin down the quality.
 */
#include "Finders/Shadows/ShadowPunchHypothesesExtractor.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(ShadowPunchHypothesesExtractor, FindsRoundSpotsBesideTheText) {
    const CSRect kernel(300, 0, 800, 600);
    const struct {
        const char* name;
        bool isRound;
        CSRect spot;
        bool isFound;
    } cases[] = {
        {"hole", true, {60, 200, 120, 260}, true},
        {"as small as a letter", true, {60, 200, 92, 232}, false},
        {"much larger than text", true, {60, 200, 200, 340}, false},
        {"long", true, {60, 200, 140, 255}, false},
        {"square", false, {60, 200, 120, 260}, false},
        {"in the text", true, {400, 200, 460, 260}, false},
    };
    for (const auto& c : cases) {
        Support::CPageMaker maker(800, 600);
        const CSRect& spot = c.spot;
        if (c.isRound)
            Support::AddDisc(maker, spot);
        else
            maker.AddBlackRect(spot);
        maker.Description.Words.push_back({spot, u"o", 10});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 800, 600));
        Kst::CPointerArray<CShadowPunchHypothesis> holes;
        CShadowPunchHypothesesExtractor(*area, *page->GetExtractedObjects(), kernel, 30).Extract(holes);
        // `isFound` turns into 1 or 0 here, so a hit must give exactly one hypothesis. At a text
        // height of 30, the hole of 60 pixels is two text heights wide and is taken, while 32 and
        // 140 pixels are refused.
        ASSERT_EQ(holes.Size(), c.isFound) << c.name;
        for (const CShadowPunchHypothesis* const hole : holes)
            EXPECT_EQ(hole->Rect, spot);
    }
}

TEST(ShadowPunchHypothesesExtractor, RatesSizeShapeAndInk) {
    const struct {
        int Width;
        int BlackPixels;
        int TextHeight;
        int Quality; // 0: none found
    } cases[] = {
        {40, 1200, 30, 801}, // a little small against the text
        {40, 1200, 11, 698}, // a little large
        {50, 1500, 26, 640}, // a little long
        {40, 1000, 26, 757}, // a disc has 1257 pixels
        {40, 1500, 26, 783},
        {40, 880, 26, 513},
        {40, 879, 26, 0},
    };
    for (const auto& test : cases) {
        const CSRect spot(60, 200, 60 + test.Width, 240);
        Support::CPageMaker maker(800, 600);
        Support::AddDisc(maker, spot);
        maker.Description.Words.push_back({spot, u"o", 10});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const IExtractedObjects& objects = *page->GetExtractedObjects();
        ASSERT_EQ(objects.GetWordFragments().Size(), 1);
        // The count of the drawn disc is overwritten so that the ink varies while the outline
        // stays. It has to happen before `Extract` reads it. Seven tenths of the 1257 pixels are
        // 879.9, so 880 still passes and 879 does not.
        const_cast<CRasterObjectInfo*>(objects.GetWordFragments()[0]->GetRasterInfo())->BlackPixels = test.BlackPixels;
        Kst::CPointerArray<CShadowPunchHypothesis> holes;
        CShadowPunchHypothesesExtractor(*CreateRegion(objects.GetPageRect()), objects, {}, test.TextHeight)
            .Extract(holes);
        EXPECT_EQ(holes.IsEmpty() ? 0 : holes[0]->Quality.GetValue(), test.Quality) << &test - cases;
    }
}
