/*
 * Pins down the helpers of the shadow finders one by one: uncovered parts of rects, weight of
 * text, counts of black pixels, collecting of objects, isolation and dark ground. Helpers that
 * look at ink get a page drawn with `CPageMaker`, the others get rects, words or lines made
 * directly. The tests share no state, and most inputs sit right at a limit or are small enough to
 * be checked by hand.
 */
#include "Finders/Shadows/ShadowCommonStructures.h"
#include "Finders/Shadows/ShadowTools.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <RasterInfo.h>

#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

CShadowHypothesis createHypothesis(const CSRect& rect) {
    // Only the rect of the result is filled in; everything else keeps its default.
    CShadowHypothesis hypothesis;
    hypothesis.FinderResult.Reset(new CShadowFinderResult);
    hypothesis.FinderResult->Rect = rect;
    return hypothesis;
}

}

TEST(ShadowTools, ListsWhatADocumentHasBeyondAnother) {
    const CSRect first(100, 100, 500, 700);
    const struct {
        CSRect second;
        // One strip for each side on which the second rect goes beyond the first, in the order
        // bottom, top, left, right. The strips run over the full width or height of the second
        // rect, so they overlap at the corners: in the last case, 90 to 100 by 80 to 100 is in
        // both the upper and the left one.
        std::vector<CSRect> parts;
    } cases[] = {
        {{120, 100, 500, 650}, {}},
        {{105, 100, 505, 700}, {{500, 100, 505, 700}}},
        {{90, 80, 510, 720}, {{90, 700, 510, 720}, {90, 80, 510, 100}, {90, 80, 100, 720}, {500, 80, 510, 720}}},
    };
    for (const auto& c : cases) {
        Kst::CArray<CSRect> parts;
        GetUncoveredRectParts(createHypothesis(first), createHypothesis(c.second), parts);
        EXPECT_EQ(std::vector<CSRect>(parts.begin(), parts.end()), c.parts);
    }
}

TEST(ShadowTools, WeighsTextByItsLengthInLineHeights) {
    const auto weigh = [](const CSRect& lineRect, const CSRect& rect) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(lineRect);
        // With the best quality, which is checked below, the weight depends on the length alone. A
        // line of 200 x 20 weighs 10; cut at x 150 it keeps 50 pixels, and 2.5 is rounded up to 3.
        word->SetQuality(1024);
        word->SetSecondQuality(0);
        const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
        EXPECT_EQ(line->GetTextQuality(), CQuality::BestQuality);
        return CalculateTextWeightInRect(rect, {line.Ptr()});
    };
    EXPECT_EQ(weigh({0, 0, 200, 20}, {0, 0, 500, 500}), 10);
    EXPECT_EQ(weigh({0, 0, 200, 20}, {150, 0, 500, 500}), 3); // 2.5
    EXPECT_EQ(weigh({0, 0, 10, 50}, {0, 0, 500, 500}), 0); // higher than it is long
}

TEST(ShadowTools, CountsTheBlackPixelsOfThePage) {
    Support::CPageMaker maker(400, 300);
    maker.AddBlackRect({100, 100, 150, 120});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    // The overlap is 100 to 120 by 110 to 120, or 20 x 10 pixels. In the next call it is 140 to
    // 150 by 100 to 120, and the rect goes far beyond the page of 400 x 300.
    EXPECT_EQ(CountPageBlackPixelsInRect({90, 110, 120, 200}, objects), 200);
    EXPECT_EQ(CountPageBlackPixelsInRect({140, 0, 900, 900}, objects), 200); // beyond the page too
}

TEST(ShadowTools, TakesObjectsThatStickOutByATenth) {
    Support::CPageMaker maker(800, 600);
    const Kst::CRect word = maker.AddLine(200, 200, u"nnnnnnnn");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const int tenth = word.Width() / 10;
    // Moves the left border of the rect into the word by `cut` pixels; the other sides leave
    // plenty of room. What may stick out is a tenth of the word's width, but no more than
    // `maxTolerance`, which is why 6 pixels are too many in the last check.
    const auto isFound = [&](int cut, int maxTolerance) {
        Kst::CArray<const CWordFragment*> words;
        Kst::CArray<const CInvertedZone*> zones;
        CollectWordsAndInvertedZonesInsideRect(
            *page->GetExtractedObjects(), maxTolerance, CSRect(word.Left + cut, 0, 800, 600), words, zones);
        return words.Size() == 1;
    };
    EXPECT_TRUE(isFound(tenth, 100));
    EXPECT_FALSE(isFound(tenth + 1, 100));
    EXPECT_TRUE(isFound(5, 5));
    EXPECT_FALSE(isFound(6, 5));
}

TEST(ShadowTools, FindsAllInkOnce) {
    Support::CPageMaker maker(800, 600);
    maker.AddLine(100, 100, u"some words");
    maker.AddBlackRect({100, 200, 500, 400});
    maker.AddBlackRect({600, 300, 625, 330});
    maker.AddBlackRect({700, 300, 704, 304});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    Kst::CArray<const CRasterComponent*> components;
    CollectRasterComponentsInsideRect(objects, 0, objects.GetPageRect(), components);
    // The drawing mixes text with a large, a middling and a tiny block. A component that is missed
    // makes the sum too small, and one that is collected twice makes it too large.
    EXPECT_EQ(SumBlackPixelsOfComponents(components), CountPageBlackPixelsInRect(objects.GetPageRect(), objects));
}

TEST(ShadowTools, RatesIsolationByTheSmallestMargin) {
    Support::CPageMaker maker(400, 300);
    maker.AddBlackRect({206, 100, 210, 200}); // 6 pixels right of the rectangle
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    const auto rate = [&](int low, int high) {
        // The nearest ink is 6 pixels away, on the right; the other sides are free. The quality
        // rises evenly over the given range: from 2 to 10, a margin of 6 is halfway and gives 512.
        // At the lower end it is the worst, at the upper end the best.
        return CalculateRectIsolationQuality(
            {150, 100, 200, 200}, *objects.GetRunLengthImage(), *objects.GetTransposedImage(), 1, 40, {low, high});
    };
    EXPECT_EQ(rate(2, 10), 512);
    EXPECT_EQ(rate(6, 10), CQuality::WorstQuality);
    EXPECT_EQ(rate(2, 6), CQuality::BestQuality);
}

TEST(ShadowTools, KeepsTheFirstOfEqualObjects) {
    const Kst::CPtr<CWordFragment> a = new CWordFragment(CSRect(0, 0, 1, 1));
    const Kst::CPtr<CWordFragment> b = new CWordFragment(CSRect(0, 0, 1, 1));
    // Both words have the same rect, so two can only remain if the objects are told apart by
    // identity. The duplicates stand next to each other as well as apart.
    Kst::CArray<CWordFragment*> objects{a.Ptr(), b.Ptr(), a.Ptr(), a.Ptr(), b.Ptr()};
    RemoveDuplicateObjects(objects);
    ASSERT_EQ(objects.Size(), 2);
    EXPECT_EQ(objects[1], b.Ptr());
}

TEST(ShadowTools, KnowsTextOnDarkGround) {
    const CSRect bullet(200, 200, 210, 210);
    const struct {
        CSRect Ground;
        // The light gap beside the bullet, which runs from 200 to 210, is 3, 7 and 15 pixels wide
        // in the first three cases. Only the last of these is too wide for the ground to count.
        CSRect Spot; // light, around the bullet
        bool IsDark;
    } cases[] = {
        {{100, 100, 300, 300}, {197, 187, 213, 230}, true}, {{100, 100, 300, 300}, {193, 180, 217, 230}, true},
        {{100, 100, 300, 300}, {185, 180, 225, 230}, false}, {{100, 212, 300, 300}, {}, false}, // below it
        {{212, 100, 300, 300}, {}, false}, // beside it
    };
    for (const auto& c : cases) {
        Support::CPageMaker maker(400, 400);
        const CSRect& ground = c.Ground;
        const CSRect& spot = c.Spot;
        // The ground is drawn as four blocks that leave the spot white. If the spot is empty,
        // `max` keeps the first block without height, and the last one covers the whole ground:
        // from 212 to 300 in the case below the bullet.
        maker.AddBlackRect({ground.Left, ground.Top, ground.Right, std::max(spot.Top, ground.Top)});
        maker.AddBlackRect({ground.Left, spot.Top, spot.Left, spot.Bottom});
        maker.AddBlackRect({spot.Right, spot.Top, ground.Right, spot.Bottom});
        maker.AddBlackRect({ground.Left, std::max(spot.Bottom, ground.Top), ground.Right, ground.Bottom});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        // The word is not drawn on the page, so the result depends only on the ink around its
        // rect.
        const CWordFragment word(bullet);
        EXPECT_EQ(IsOnDarkGround(word, *page->GetExtractedObjects()), c.IsDark) << c.Spot.Left;
    }
}
