/*
 * Checks when the end of a separator touches a word, judged by the word's ink and not by its
 * bounding rectangle. isTouching makes a separator and a word from plain rectangles and asks
 * IsSeparatorEndTouchingWord. Each case runs as given and with x and y swapped, and both runs must
 * agree.
 */
#include "Finders/Separators/SeparatorTools.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

bool isTouching(const CSRect& separatorRect, bool isVertical, const Kst::CArray<Kst::CRect>& ink, bool isMirrored) {
    const auto transpose = [isMirrored](const Kst::CRect& rect) {
        return isMirrored ? Kst::CRect(rect.Top, rect.Left, rect.Bottom, rect.Right) : rect;
    };
    // The direction flips together with the rectangle: an upright rule, once mirrored, has to be
    // passed as a horizontal one.
    const Kst::CPtr<CBlackSeparator> separator =
        new CBlackSeparator(CSRect(transpose(separatorRect)), isVertical != isMirrored);
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(ink);
    if (isMirrored)
        region->Transpose();
    // Taken after the region was transposed, so that the word's rectangle and its ink agree.
    const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(region->GetBoundingRect()));
    word->SetOwnRegion(region.Ptr());
    return IsSeparatorEndTouchingWord(*separator, *word);
}

}

TEST(SeparatorTools, WordTouchesTheEndOfARuleOnlyWithItsInk) {
    const CSRect rule(50, 100, 54, 300);
    // Right and bottom edges are exclusive: ink with its bottom at 100 meets a rule that starts at
    // 100, and a bottom of 99 leaves a free row. Ink on both sides leaves columns 50 to 54 clear,
    // although the word's rectangle covers them.
    const struct {
        const char* name;
        Kst::CArray<Kst::CRect> ink;
        bool isTouching;
    } cases[] = {
        {"runs into the upper end", {{40, 80, 60, 100}}, true},
        {"runs into the lower end", {{40, 300, 60, 320}}, true},
        {"one row off the upper end", {{40, 80, 60, 99}}, false},
        {"one row off the lower end", {{40, 301, 60, 320}}, false},
        {"beside the rule", {{54, 150, 70, 170}}, false},
        {"across the middle", {{40, 150, 70, 170}}, false},
        {"the ink passes the end on both sides", {{40, 80, 50, 110}, {54, 80, 70, 110}}, false},
        {"a later run meets the end", {{40, 80, 45, 100}, {53, 80, 70, 100}}, true},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(isTouching(rule, true, test.ink, false), test.isTouching) << test.name;
        EXPECT_EQ(isTouching(rule, true, test.ink, true), test.isTouching) << test.name << ", lying";
    }
}
