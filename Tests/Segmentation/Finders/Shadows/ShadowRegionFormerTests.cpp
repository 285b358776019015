#include "Finders/Shadows/ShadowRegionFormer.h"
#include "Segmentation/Finders/Shadows/ShadowSearchMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect Document(200, 200, 800, 1200);

class CDocument : public Support::CShadowSearch {
public:
    CDocument() : CShadowSearch(Document) {}

    CShadowRegionFormer CreateFormer() const { return CShadowRegionFormer(*Area, *Page, Context, Result); }
};

}

// A cut costs the pixels of the document that it loses and the foreign ones that it keeps. Undecided ones that it keeps
// count for it, twice.
TEST(ShadowRegionFormer, MovesTheBordersToTheCheapestCuts) {
    const struct {
        CSRect Word;
        TShadowObjectStatus Status;
        bool HasForeignWord;
        int TightLeft;
        int WideLeft;
    } cases[] = {
        {{250, 500, 300, 520}, SOS_Inside, false, 200, 180},
        {{150, 500, 300, 520}, SOS_Inside, false, 150, 130},
        {{150, 500, 300, 520}, SOS_Outside, false, 200, 199},
        {{150, 500, 300, 520}, SOS_Inside, true, 179, 179},
        {{150, 500, 300, 549}, SOS_Undecided, true, 179, 179},
        {{150, 500, 300, 551}, SOS_Undecided, true, 150, 149},
    };
    for (const auto& [word, status, hasForeignWord, tightLeft, wideLeft] : cases) {
        CDocument document;
        document.PutWord(word, 1024, status);
        if (hasForeignWord)
            document.PutWord({100, 600, 180, 700}, 0, SOS_Outside);
        CSRect tightRect;
        CSRect wideRect;
        ASSERT_TRUE(document.CreateFormer().FindRects(tightRect, wideRect));
        EXPECT_EQ(tightRect, CSRect(tightLeft, 200, 800, 1200)) << word.Left << " " << word.Bottom;
        EXPECT_EQ(wideRect.Left, wideLeft) << word.Left << " " << word.Bottom;
        EXPECT_EQ(wideRect.Right, 820);
    }
}

// Together they have more pixels than an int can count.
TEST(ShadowRegionFormer, CountsThousandsOfWordsThatLieOnEachOther) {
    CDocument document;
    for (int i = 0; i < 4000; i++)
        document.PutWord({150, 200, 800, 1200}, 1024, SOS_Inside);
    CSRect tightRect;
    CSRect wideRect;
    ASSERT_TRUE(document.CreateFormer().FindRects(tightRect, wideRect));
    EXPECT_EQ(tightRect, CSRect(150, 200, 800, 1200));
}

// Only a side where text meets foreign words is not cut straight.
TEST(ShadowRegionFormer, FollowsTheTextWhereForeignWordsReachIntoIt) {
    const struct {
        CSRect LeftWord;
        CSRect RightWord;
        bool IsStraight;
    } cases[] = {
        {{100, 300, 260, 313}, {}, true}, // 60 x 13 pixels of it are in the text
        {{100, 300, 260, 314}, {}, false}, {{139, 300, 260, 500}, {}, false},
        {{141, 300, 260, 500}, {}, true}, // the greater part lies in the document
        {{100, 300, 260, 500}, {740, 300, 900, 500}, true}, // on both sides
    };
    for (const auto& [leftWord, rightWord, isStraight] : cases) {
        CDocument document;
        for (int top = 200; top < 1200; top += 50)
            document.AddLine({200, top, 800, top + 25});
        for (const CSRect& word : {leftWord, rightWord}) {
            if (!word.IsEmpty())
                document.PutWord(word, 0, SOS_Outside);
        }
        for (CWordFragment* const word : document.AreaObjects.Words) {
            if (!document.Result.Statuses.Has(word)) {
                document.Context.WordFragments->AddObject(word);
                document.Result.Statuses.Set(word, SOS_Inside);
            }
        }
        EXPECT_EQ(document.CreateFormer().FormRegion(Document, Document)->Equals(*CreateRegion(Document)), isStraight)
            << leftWord.Left << " " << leftWord.Bottom;
    }
}
