/*
 * Measures how much text and noise CShadowNoiseProfilesBuilder counts at a single column or row. A
 * test puts words, separators or zones around one inner area; GetWeights then builds fresh
 * profiles, checks that their sum is text plus noise, and returns the pair for one position.
 * Quality, size, status and place relative to the inner area decide on which side an object
 * counts, and how much.
 */
#include "Finders/Shadows/ShadowNoiseProfiles.h"
#include "Segmentation/Finders/Shadows/ShadowSearchMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect Inner(300, 400, 700, 1000);

class CProfiles : public Support::CShadowSearch {
public:
    // The rectangle starts at 0, 0, so a position in the profiles is also a page coordinate.
    CProfiles() : CShadowSearch({0, 0, 1000, 1400}) { Context.InnerAreas.Add(Inner); }

    // Of text and of noise at a place.
    std::pair<int, int> GetWeights(int position, bool isByRows = false) const {
        CShadowNoiseProfiles profiles;
        CShadowNoiseProfilesBuilder(*Page, Context, Result).Build(isByRows, isByRows, Result.Rect, profiles);
        EXPECT_EQ(profiles.Sum[position], profiles.Text[position] + profiles.Noise[position]);
        return {profiles.Text[position], profiles.Noise[position]};
    }
};

using CWeights = std::pair<int, int>;

}

// Text weighs by the width of the word and its quality, plus 1: 10 pixels at 1024 give 11, at 671
// they give 6.55, rounded to 7, plus 1, which is 8. Noise weighs by height, 20 here. An undecided
// word turns from noise to text at 671, and 10 by 10 pixels are still a speck while 10 by 11 are
// not. Of the word from 390 to 420 the part from 400 counts, again 20.
TEST(ShadowNoiseProfiles, SortWordsByStatusQualityAndSize) {
    const struct {
        CSRect Word;
        int Quality;
        TShadowObjectStatus Status;
        CWeights Weights;
    } cases[] = {
        {{100, 500, 110, 520}, 1024, SOS_Undecided, {11, 0}},
        {{100, 500, 110, 520}, 671, SOS_Undecided, {8, 0}},
        {{100, 500, 110, 520}, 670, SOS_Undecided, {0, 20}},
        {{100, 500, 110, 511}, 1024, SOS_Undecided, {11, 0}},
        {{100, 500, 110, 510}, 1024, SOS_Undecided, {0, 10}}, // a speck
        {{100, 500, 110, 520}, 0, SOS_Inside, {1, 0}},
        {{100, 500, 110, 520}, 1024, SOS_Outside, {0, 20}},
        {{100, 390, 110, 420}, 0, SOS_Outside, {0, 20}}, // only what is level with the inner areas
        {{100, 100, 110, 400}, 0, SOS_Outside, {0, 0}},
    };
    for (const auto& [word, quality, status, weights] : cases) {
        CProfiles profiles;
        profiles.PutWord(word, quality, status);
        // Column 109 is the last one of the word and 110 the first behind it, as right edges are
        // exclusive.
        EXPECT_EQ(profiles.GetWeights(109), weights) << word.Top << " " << word.Bottom << " " << quality;
        EXPECT_EQ(profiles.GetWeights(110), CWeights());
    }
}

TEST(ShadowNoiseProfiles, CountNoiseBesideTheInnerAreasOnly) {
    CProfiles across;
    across.PutWord({290, 500, 710, 520}, 0);
    EXPECT_EQ(across.GetWeights(299), CWeights(0, 20));
    EXPECT_EQ(across.GetWeights(300), CWeights());
    EXPECT_EQ(across.GetWeights(700), CWeights(0, 20));
    CProfiles inside;
    inside.PutWord({400, 500, 410, 520}, 0);
    EXPECT_EQ(inside.GetWeights(405), CWeights());

    // Parts of a vertical word are no noise.
    CProfiles vertical;
    // The second word would give 20 of noise by itself, but it lies within the vertical one, which
    // alone counts: 10 wide, plus 1.
    vertical.PutWord({100, 500, 110, 600}, 1024)->SetVertical(true);
    vertical.PutWord({100, 520, 110, 540}, 0);
    EXPECT_EQ(vertical.GetWeights(105), CWeights(11, 0));
}

TEST(ShadowNoiseProfiles, WeighSeparatorsAndInvertedZones) {
    const auto getWeights = [](auto put, int position, bool isByRows = false) {
        CProfiles profiles;
        put(profiles);
        return profiles.GetWeights(position, isByRows);
    };
    const auto putBlack = [](const CSRect& rect, TShadowObjectStatus status) {
        // Captured by copy, because the parameter status is gone by the time the inner lambda
        // runs.
        return [=](CProfiles& profiles) { profiles.PutBlackSeparator(rect, status); };
    };
    EXPECT_EQ(getWeights(putBlack({100, 500, 103, 600}, SOS_Inside), 101), CWeights(100, 0));
    EXPECT_EQ(getWeights(putBlack({100, 500, 103, 600}, SOS_Undecided), 101), CWeights(0, 100));
    EXPECT_EQ(getWeights(putBlack({100, 500, 200, 503}, SOS_Undecided), 101), CWeights(0, 3));
    EXPECT_EQ(getWeights(putBlack({100, 100, 103, 200}, SOS_Undecided), 101), CWeights());
    EXPECT_EQ(getWeights(putBlack({400, 100, 403, 200}, SOS_Undecided), 150, true), CWeights(0, 3));
    // By rows this line counts with its thickness of 5, although 100 of its pixels lie in the row.
    EXPECT_EQ(getWeights(putBlack({400, 100, 500, 105}, SOS_Undecided), 102, true), CWeights(0, 5));

    const auto putDotted = [](const CSRect& rect, TShadowObjectStatus status) {
        return [=](CProfiles& profiles) { profiles.PutDottedSeparator(rect, status); };
    };
    // Undecided dotted lines are text if longer than 300 and thinner than 10 pixels; those known
    // to be inside need neither.
    EXPECT_EQ(getWeights(putDotted({100, 500, 109, 801}, SOS_Undecided), 101), CWeights(301, 0));
    EXPECT_EQ(getWeights(putDotted({100, 500, 109, 800}, SOS_Undecided), 101), CWeights(0, 300)); // one inch
    EXPECT_EQ(getWeights(putDotted({100, 500, 110, 801}, SOS_Undecided), 101), CWeights(0, 301)); // thick
    EXPECT_EQ(getWeights(putDotted({100, 500, 110, 600}, SOS_Inside), 101), CWeights(100, 0));

    const auto putZone = [](TShadowObjectStatus status) {
        return [=](CProfiles& profiles) { profiles.PutInvertedZone({100, 500, 150, 600}, status); };
    };
    // A zone counts as noise once it is outside; an undecided one, unlike a word, adds nothing.
    EXPECT_EQ(getWeights(putZone(SOS_Outside), 101), CWeights(0, 100));
    EXPECT_EQ(getWeights(putZone(SOS_Undecided), 101), CWeights());
}
