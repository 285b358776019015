/*
 * Checks how a search context is made from the objects of a scene: which word fragments it holds,
 * and which areas are known to lie inside or outside the document. The tests cover the base
 * context, the one made from scores and removed objects, the one around the text kernel and the
 * one between noise separators. Areas are compared as ordered lists, so a change in the order in
 * which the creator adds them breaks the tests too.
 */
#include "Finders/Shadows/ShadowSearchContextCreator.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using Support::GetRects;
using Support::ToVector;
using CRects = std::vector<CSRect>;

TEST(ShadowSearchContextCreator, CutsLargeObjectsAtTheBordersOfAreas) {
    // The analysed area ends at x 600.
    const struct {
        // With a text height of 20, a word of 200 pixels, ten text heights, is cut and one of 199
        // is not. The part inside must also be larger than 20 x 20 pixels: from 580 to 600 it is
        // not, from 579 it is.
        const char* name;
        CSRect word;
        CRects pieces;
    } cases[] = {
        {"long, over the border", {500, 100, 700, 120}, {{500, 100, 600, 120}, {600, 100, 700, 120}}},
        {"too short", {500, 100, 699, 120}, {{500, 100, 699, 120}}},
        {"hardly inside", {580, 100, 790, 120}, {{580, 100, 790, 120}}}, // 20 x 20 pixels
        {"a little more inside", {579, 100, 790, 120}, {{579, 100, 600, 120}, {600, 100, 790, 120}}},
        {"quite inside", {300, 100, 600, 120}, {{300, 100, 600, 120}}},
    };
    for (const auto& c : cases) {
        Support::CShadowScene scene;
        scene.Area = CreateRegion(Kst::CRect(0, 0, 600, 1400));
        scene.AddWord(c.word, 700)->SetInverted(true);
        const auto context = scene.CreateCreator().CreateBaseSearchContext();
        EXPECT_EQ(GetRects(*context->WordFragments), c.pieces) << c.name;
        // A piece has to take over the quality and the inversion of the word it was cut from, not
        // the defaults of a new fragment.
        EXPECT_EQ((*context->WordFragments)[0]->GetQuality(), 700) << c.name;
        EXPECT_TRUE((*context->WordFragments)[0]->IsInverted()) << c.name;
    }
}

TEST(ShadowSearchContextCreator, TakesSureObjectsInAndRemovedOnesOut) {
    Support::CShadowScene scene;
    const CWordFragment* const sure = scene.AddWord({100, 100, 200, 120});
    const CWordFragment* const unsure = scene.AddWord({100, 200, 200, 220});
    scene.ContextObjects.TextKernel->Objects = {sure, unsure};
    scene.ContextObjects.Bullets.Add(scene.AddWord({50, 100, 60, 110}));
    CShadowObjectScores scores;
    // Scores are entered under the address of a rect, not its value, so they must be given the
    // rect of the very object that the scene holds. 900 just reaches the limit passed below, and
    // 899 just misses it.
    scores.Add(&sure->GetRect(), 900);
    scores.Add(&unsure->GetRect(), 899);
    scores.Add(&scene.ContextObjects.Bullets[0]->GetRect(), 1024);

    const CSRect page(0, 0, 1000, 1400);
    const CShadowDocumentBorderHypothesis left(30, 30, page, {}, true);
    const CShadowDocumentBorderHypothesis bottom(1350, 1350, page, {}, false);
    CAnotherPageTextKernel anotherPage;
    anotherPage.Rect = CSRect(900, 300, 990, 500);
    // Holds pointers to the locals above, which therefore have to outlive the call that reads
    // them.
    CShadowRemovedObjects removed;
    removed.LeftBorder = &left;
    removed.BottomBorder = &bottom;
    removed.AnotherPageTextKernel = &anotherPage;
    removed.NoiseSeparators.Add(scene.AddSeparator({5, 0, 9, 1000}));

    const auto context = scene.CreateCreator().CreateSearchContext(scores, 900, removed);
    EXPECT_EQ(ToVector(context->InnerAreas), (CRects{{100, 100, 200, 120}, {50, 100, 60, 110}}));
    // The borders become strips up to the edge of the page, at x 30 and y 1350. The separator
    // counts with its own rect, but the text of the other page is stretched from 300 to 500 to the
    // full height.
    EXPECT_EQ(ToVector(context->OuterAreas),
        (CRects{{0, 0, 30, 1400}, {0, 1350, 1000, 1400}, {5, 0, 9, 1000}, {900, 0, 990, 1400}}));
}

TEST(ShadowSearchContextCreator, LeavesTheTextKernelWithItsBoxes) {
    Support::CShadowScene scene;
    scene.ContextObjects.TextKernel->Rect = CSRect(200, 200, 800, 1000);
    for (const CSRect& rect : {CSRect(700, 900, 850, 1100), CSRect(300, 300, 400, 400), CSRect(800, 100, 900, 500)}) {
        CSeparatorsBox box;
        box.Rect = rect;
        scene.ContextObjects.SeparatorsBoxes.Add(box);
    }
    // Filled only after the array of boxes is complete, because adding a box may move the others
    // and change the addresses that serve as keys. Equal scores leave only the position to tell
    // the boxes apart.
    CShadowObjectScores scores;
    for (const CSeparatorsBox& box : scene.ContextObjects.SeparatorsBoxes)
        scores.Add(&box.Rect, 500);
    scene.AddSeparator({100, 600, 300, 603});
    scene.AddSeparator({300, 700, 400, 703});
    const auto context = scene.CreateCreator().CreateKernelSearchContext(scores, 922);
    // The first box overlaps the kernel and widens it to 850 and 1100, which is where the outer
    // strips begin. The second lies within it and becomes an inner area. The third only touches it
    // at x 800 and changes nothing, or the upper strip would end at 100.
    EXPECT_EQ(ToVector(context->InnerAreas), (CRects{{300, 300, 400, 400}}));
    // Of the separators, only the one that crosses the left border of the kernel at x 200 is
    // listed; the one within the kernel is not.
    EXPECT_EQ(ToVector(context->OuterAreas),
        (CRects{
            {100, 600, 300, 603}, {0, 0, 1000, 200}, {0, 1100, 1000, 1400}, {0, 0, 200, 1400}, {850, 0, 1000, 1400}}));
}

TEST(ShadowSearchContextCreator, FindsTheDocumentBetweenNoiseSeparators) {
    Support::CShadowScene scene;
    EXPECT_EQ(scene.CreateCreator().CreateNoiseSeparatorsSearchContext(), nullptr);
    scene.ContextObjects.NoiseSeparators = {scene.AddSeparator({20, 0, 25, 1400}), scene.AddSeparator({30, 0, 33, 700}),
        scene.AddSeparator({0, 699, 1000, 701})}; // just in the middle: below
    const auto context = scene.CreateCreator().CreateNoiseSeparatorsSearchContext();
    // The two separators on the left are joined to one from 20 to 33, so the document begins at
    // 33, behind the inner one. The areas of sides without separators stay in the list as empty
    // rects.
    EXPECT_EQ(ToVector(context->InnerAreas), (CRects{{33, 0, 1000, 699}}));
    EXPECT_EQ(ToVector(context->OuterAreas), (CRects{{20, 0, 33, 1400}, {}, {}, {0, 699, 1000, 701}}));
}
