/*
 * Checks that the cutter lets the border of a document follow its text in steps where foreign
 * words stand right behind it. Twenty touching rows of words are marked as inside or outside, put
 * into a context by hand and cut on one side. The same scene is run for both sides, mirrored for
 * the left one, so both must give the same shape.
 */
#include "Finders/Shadows/ShadowSideCutter.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

// The text ends at x 600 above and at x 500 below; foreign objects stand close behind it.
TEST(ShadowSideCutter, FollowsTheTextBetweenForeignObjects) {
    for (const bool isLeft : {false, true}) {
        // Reflects x at the middle of the page and swaps left and right, so that the rect stays
        // valid: 100 to 600 becomes 400 to 900.
        const auto mirror = [&](int left, int top, int right, int bottom) {
            return isLeft ? CSRect(1000 - right, top, 1000 - left, bottom) : CSRect(left, top, right, bottom);
        };
        Support::CShadowScene scene;
        CShadowFinderResult result;
        result.Rect = CSRect(0, 0, 1000, 1400);
        const auto addWord = [&](const CSRect& rect, TShadowObjectStatus status) {
            result.Statuses.Add(scene.AddWord(rect), status);
        };
        for (int top = 100; top < 500; top += 20) {
            const int right = top < 300 ? 600 : 500;
            addWord(mirror(100, top, right, top + 20), SOS_Inside);
            addWord(mirror(right, top, 900, top + 20), SOS_Outside);
        }
        CShadowSearchContext context;
        context.TextHeight = 20;
        context.WordRegionRects = &scene.ContextObjects.WordRegionRects;
        context.WordFragments = new CWordFragments;
        for (CWordFragment* const word : scene.AreaObjects.Words)
            context.WordFragments->AddObject(word);
        context.BlackSeparators = new CBlackSeparators;
        context.DottedSeparators = new CDottedSeparators;
        context.InvertedZones = new CInvertedZones;

        const CShadowSideCutter cutter(*scene.Area, context, result, 300);
        const Kst::CPtr<Image::IRegion> region = cutter.Cut(isLeft, CSRect(0, 0, 1000, 1400));
        Kst::CArray<CSRect> rects;
        GetRegionRects(*region, rects);
        // A step is at most four text heights wide, so the border takes two for the 100 pixels.
        ASSERT_EQ(rects.Size(), 3);
        EXPECT_EQ(rects[0].Top, 100);
        // On the side that is not cut, the region reaches the edge of the page; above and below it
        // ends with the text, at 100 and 500.
        EXPECT_EQ(rects[0], mirror(0, 100, 600, rects[0].Bottom));
        EXPECT_EQ(rects[2], mirror(0, rects[2].Top, 500, 500));
        // The rect between the two is the step halfway. It may take up at most one text height, so
        // the border has to change close to y 300.
        EXPECT_LE(rects[2].Top - rects[0].Bottom, 20);
    }
}
