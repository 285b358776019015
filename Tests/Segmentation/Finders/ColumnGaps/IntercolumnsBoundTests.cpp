/*
 * Checks the bound itself: its quality, its movable ends and the regions it gives to the columns
 * beside it. A bound is made from a corridor region and then has to be built with limits and the
 * things around it before regions can be taken from it; the helper build does this. The ends may
 * be moved before building as well as after it.
 */
#include "Finders/ColumnGaps/IntercolumnsBound.h"
#include "Support/Exceptions.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <RegionTools.h>
#include <WordFragment.h>

namespace {

using namespace Folian;

// What stands along a corridor.
struct CSurroundings {
    // An initializer_list does not own its elements, so a CSurroundings must not outlive the
    // braces it was written with.
    std::initializer_list<CSRect> Words;
    std::initializer_list<CWhiteSeparator> WhiteSeparators;
    std::initializer_list<CSRect> Rules;
};

void build(const CSurroundings& surroundings, const CShortInterval& limits, CIntercolumnsBound& bound) {
    // The bound refers to them; their memory goes with the test.
    static Kst::CArray<Kst::CPtr<CRectangularObject>> objects;
    Kst::CArray<CWordFragment*> words;
    for (const CSRect& rect : surroundings.Words) {
        words.Add(new CWordFragment(rect));
        words.Last()->SetQuality(1024);
        // The array of objects owns them, while the plain pointers below are just for the call to
        // Build.
        objects.Add(words.Last());
    }
    Kst::CArray<CWhiteSeparator*> whiteSeparators;
    for (const CWhiteSeparator& separator : surroundings.WhiteSeparators) {
        whiteSeparators.Add(new CWhiteSeparator(separator));
        objects.Add(whiteSeparators.Last());
    }
    Kst::CArray<CSeparatorVariant> rules;
    for (const CSRect& rect : surroundings.Rules) {
        CBlackSeparator* const rule = new CBlackSeparator(rect, false, 1024);
        objects.Add(rule);
        rules.Add(rule);
    }
    bound.Build(limits, words, whiteSeparators, rules);
}

// Of a corridor from x 100 to 120 and y 0 to 200.
int getQuality(const CSurroundings& surroundings, bool isFromSeparator = false) {
    // The corridor is 20 wide and 200 high; the shares of rows in the expected values refer to
    // this height.
    CIntercolumnsBound bound(*CreateRegion(Kst::CRect(100, 0, 120, 200)), isFromSeparator);
    build(surroundings, {0, 1000}, bound);
    return bound.GetQuality().GetValue();
}

CWhiteSeparator white(const CSRect& rect, int quality = 1024) {
    return CWhiteSeparator(rect, true, quality);
}

TEST(IntercolumnsBound, IsRatedByWhatCrossesIt) {
    const CSRect word(50, 20, 110, 40);
    // One pixel inside the corridor, which ends at 120, is enough to count as crossing.
    const CSRect otherWord(119, 60, 200, 80);
    const CSRect rule(0, 100, 500, 103);
    const struct {
        CSurroundings Surroundings;
        // 1024 is the best. Each crossing word takes a quarter: 768, then 576. A white separator
        // gives back part of what is missing, by its share of the rows and its quality: over half
        // the rows 768 becomes 896, at quality 512 it becomes 832, and a second one over the other
        // half leads from 896 to 960. A crossing rule halves the quality, and white does not make
        // up for that.
        int Quality;
    } cases[] = {
        {{}, 1024},
        {{{word}, {}, {}}, 768},
        {{{word, otherWord}, {}, {}}, 576},
        {{{{50, 20, 100, 40}, {120, 20, 200, 40}}, {}, {}}, 1024}, // beside it
        {{{word}, {white({105, 0, 110, 100})}, {}}, 896},
        {{{word}, {white({105, 0, 110, 100}, 512)}, {}}, 832},
        {{{word}, {white({105, -50, 110, 300})}, {}}, 1024},
        // Of white separators in the same rows only those count that cover more.
        {{{word}, {white({105, 0, 110, 100}), white({112, 50, 115, 100})}, {}}, 896},
        {{{word}, {white({105, 0, 110, 50}), white({112, 0, 115, 100})}, {}}, 896},
        {{{word}, {white({105, 0, 110, 100}), white({105, 100, 110, 200})}, {}}, 960},
        {{{}, {}, {rule}}, 512},
        {{{}, {white({105, 0, 110, 200})}, {rule}}, 512},
    };
    for (const auto& [surroundings, quality] : cases)
        EXPECT_EQ(getQuality(surroundings), quality) << &surroundings - &cases[0].Surroundings;
    // For a corridor that comes from a separator the crossing rule costs twice as much: 256 in
    // place of 512.
    EXPECT_EQ(getQuality({{}, {}, {rule}}, true), 256);
}

TEST(IntercolumnsBound, MovesItsEnds) {
    const Kst::CPtr<Image::IRegion> corridor = CreateRegion(Kst::CRect(100, 50, 110, 60));
    corridor->UniteRect({130, 50, 140, 60}); // two rules side by side
    corridor->UniteRect({100, 60, 110, 200});
    CIntercolumnsBound bound(*corridor, true);
    // The top may go above the corridor's own first row, which is 50.
    bound.SetTop(20);
    bound.SetBottom(150);
    // The top has to stay above the bottom, and a bottom once moved up to 150 cannot go down
    // again.
    EXPECT_TRUE(Support::IsInternalError([&] { bound.SetTop(150); }));
    EXPECT_TRUE(Support::IsInternalError([&] { bound.SetBottom(151); }));
    build({}, {105, 1000}, bound);
    EXPECT_EQ(bound.GetTop(), 20);
    EXPECT_EQ(bound.GetBottom(), 150);
    // The lower limit 105 cuts off the corridor's left edge at 100; the right end comes from the
    // second rule.
    EXPECT_EQ(bound.GetInterval(), CShortInterval(105, 140));
    // Rows 20 to 50 lie above the corridor and have their own width of 113; the 10 rows with two
    // rules and the 90 below them have 103.
    EXPECT_EQ(bound.CreateRegionLeftOf(0, 20, 150)->GetArea(), 113 * 30 + 103 * 10 + 103 * 90);
    bound.SetTop(60);
    // Rows outside the present ends cannot be asked for, even if they were inside before.
    EXPECT_TRUE(Support::IsInternalError([&] { bound.CreateRegionLeftOf(0, 59, 150); }));
    EXPECT_EQ(bound.CreateRegionLeftOf(0, 60, 150)->GetArea(), 103 * 90);
}

TEST(IntercolumnsBound, ColumnsTakeTheWhiteBesideThem) {
    CIntercolumnsBound left(*CreateRegion(Kst::CRect(100, 0, 130, 100)), false);
    const Kst::CPtr<Image::IRegion> bentCorridor = CreateRegion(Kst::CRect(400, 0, 430, 50));
    bentCorridor->UniteRect({430, 50, 460, 100});
    CIntercolumnsBound right(*bentCorridor, false);
    EXPECT_TRUE(Support::IsInternalError([&] { left.CreateRegionRightOf(500, 0, 100); })) << "not built";
    build({}, {0, 1000}, left);
    build({}, {0, 1000}, right);
    // A column takes a third of the white beside it. The left corridor is 100 to 130, so the
    // column begins at 120; the right one begins at 400 and, from row 50 on, at 430, so the column
    // ends at 410 and then at 440. The bend makes two rectangles.
    const Kst::CPtr<Image::IRegion> column = CIntercolumnsBound::CreateRegionBetween(left, right, 10, 90);
    Kst::CArray<Kst::CRect> rects;
    column->GetRects(rects);
    EXPECT_EQ(rects.Size(), 2);
    EXPECT_EQ(rects[0], Kst::CRect(120, 10, 410, 50));
    EXPECT_EQ(rects[1], Kst::CRect(120, 50, 440, 90));
    EXPECT_EQ(right.CreateRegionRightOf(500, 0, 50)->GetBoundingRect(), Kst::CRect(420, 0, 500, 50));
    // In the lower rows the region would begin at 450, which is also its end. One band without
    // width makes the whole region empty, though the upper rows have room from 420.
    EXPECT_TRUE(right.CreateRegionRightOf(450, 0, 100)->IsEmpty()) << "no width in the lower rows";
}

}
