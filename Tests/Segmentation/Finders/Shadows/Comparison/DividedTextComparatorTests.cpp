#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

TEST(DividedTextComparator, CountsTheLineHeightsThatAreCutOff) {
    const struct {
        CSRect Line;
        int Score;
    } cases[] = {
        {{100, 500, 500, 520}, 50}, // 5 line heights; 10 are decisive
        {{0, 500, 500, 520}, 100},
        {{179, 500, 500, 520}, 10}, // never less than one
        {{180, 500, 500, 520}, 0}, // one text height does not count
        {{100, 500, 221, 520}, 50},
        {{100, 500, 220, 520}, 0}, // the line is lost, not divided
        {{300, 60, 320, 500}, 20}, // a vertical one
        {{300, 500, 700, 520}, 0},
    };
    for (const auto& [line, score] : cases) {
        Support::CShadowPair pair({0, 0, 1000, 1400}, {200, 100, 1000, 1400});
        pair.AddLine(line);
        EXPECT_EQ(pair.Compare(CompareByDividedText), score) << line.Left << " " << line.Top;
    }
}

TEST(DividedTextComparator, TrustsSureTextOutsideOfPictures) {
    Support::CShadowPair pair({0, 0, 1000, 1400}, {200, 100, 1000, 1400});
    pair.AddLine({100, 500, 500, 520});
    pair.ContextObjects.PictureLikeObjects.Add({CSRect(400, 400, 900, 900), 0, 512});
    EXPECT_EQ(pair.Compare(CompareByDividedText), 30);

    Support::CShadowPair badPair({0, 0, 1000, 1400}, {200, 100, 1000, 1400});
    badPair.AddLine({100, 500, 500, 520}, 600);
    EXPECT_EQ(badPair.Compare(CompareByDividedText), 0);
}

// The kernel is made of the words that were read well.
TEST(DividedTextComparator, LooksAtTheSureWordsOfALine) {
    Support::CShadowPair pair({0, 0, 1000, 1400}, {200, 100, 1000, 1400});
    CLineFragment* const line = pair.AddLine({250, 500, 700, 520});
    line->AddWordFragment(pair.AddWord({100, 500, 240, 520}, 900));
    ASSERT_GE(line->GetTextQuality().GetValue(), 716);
    EXPECT_EQ(pair.Compare(CompareByDividedText), 0);
}
