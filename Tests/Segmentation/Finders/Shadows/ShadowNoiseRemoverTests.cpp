/*
 * Lets CShadowNoiseRemover shrink a rectangle that starts as the whole page and checks where its
 * edges come to rest. Objects are put in the margins around the inner area; a margin that is
 * dropped entirely leaves the edge at that area.
 */
#include "Finders/Shadows/ShadowNoiseRemover.h"
#include "Segmentation/Finders/Shadows/ShadowSearchMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect Inner(300, 400, 700, 1000);

class CNoisyPage : public Support::CShadowSearch {
public:
    CNoisyPage() : CShadowSearch({0, 0, 1000, 1400}) { Context.InnerAreas.Add(Inner); }

    CSRect RemoveNoise() {
        CShadowNoiseRemover(*Page).RemoveNoise(Context, Result);
        return Result.Rect;
    }
};

}

TEST(ShadowNoiseRemover, DropsEmptyMargins) {
    EXPECT_EQ(CNoisyPage().RemoveNoise(), Inner);
}

TEST(ShadowNoiseRemover, CutsBetweenNoiseAndText) {
    CNoisyPage page;
    page.PutWord({50, 500, 80, 800}, 0);
    page.PutWord({200, 500, 260, 520}, 1024);
    page.PutWord({750, 500, 800, 520}, 1024);
    page.PutWord({900, 500, 930, 800}, 0);
    // The edges stop right at the text, at 200 and 800; above and below there is nothing to keep.
    EXPECT_EQ(page.RemoveNoise(), CSRect(200, 400, 800, 1000));
}

// A pixel of text counts as much as eight of noise.
TEST(ShadowNoiseRemover, CutsTextOffWithMuchNoise) {
    // The text sums to 59 columns of 61, or 3599, and eight times that is 28792. Noise of 50
    // columns makes 28750 at height 575, which is less, and 28800 at 576, which is more.
    for (const auto& [noiseHeight, left] : {std::pair(575, 50), std::pair(576, 300)}) {
        CNoisyPage page;
        page.PutWord({50, 500, 110, 520}, 1024); // 61 in each column; the first one does not count
        page.PutWord({150, 400, 200, 400 + noiseHeight}, 0);
        EXPECT_EQ(page.RemoveNoise().Left, left) << noiseHeight;
    }
}

// Columns with a good fifth as much noise as text are noise.
TEST(ShadowNoiseRemover, DropsColumnsOfTextAmongNoise) {
    // Against 61 of text in a column, 13 of noise are 21 percent and 14 are 23; the limit lies
    // between.
    for (const auto& [noiseHeight, left] : {std::pair(13, 50), std::pair(14, 300)}) {
        CNoisyPage page;
        page.PutWord({50, 500, 110, 520}, 1024);
        page.PutWord({50, 600, 110, 600 + noiseHeight}, 0);
        EXPECT_EQ(page.RemoveNoise().Left, left) << noiseHeight;
    }
}

TEST(ShadowNoiseRemover, DropsRowsWithNoiseInTheColumnsOfText) {
    // A shift of 20 moves the noise into the gaps between the words, a shift of 0 puts it right
    // below them.
    for (const auto& [shift, top] : {std::pair(20, 200), std::pair(0, 400)}) {
        CNoisyPage page;
        for (int left = 300; left < 700; left += 40) {
            page.PutWord({left, 200, left + 20, 225}, 1024);
            page.PutWord({left + shift, 225, left + shift + 20, 250}, 0);
        }
        EXPECT_EQ(page.RemoveNoise().Top, top) << shift;
    }
}
