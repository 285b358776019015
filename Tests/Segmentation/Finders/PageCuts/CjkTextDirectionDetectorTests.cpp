#include "Finders/PageCuts/CjkTextDirectionDetector.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

TEST(CjkTextDirectionDetector, LongWordsVoteForTheirDirection) {
    struct CTestWord {
        CSRect Rect;
        bool IsVertical;
    };
    const CTestWord horzWord{{100, 100, 140, 110}, false}; // 4 votes
    const CTestWord vertWord{{200, 100, 210, 130}, true}; // 3 votes
    const struct {
        std::vector<CTestWord> Words;
        TTextDirectionEvidence Evidence;
    } cases[] = {
        {{}, TDE_None}, {{horzWord}, TDE_Horizontal}, {{vertWord}, TDE_Vertical},
        {{horzWord, vertWord}, TDE_MostlyHorizontal},
        {{horzWord, vertWord, {{220, 100, 230, 110}, true}}, TDE_Balanced},
        {{horzWord, vertWord, {{220, 100, 230, 120}, true}}, TDE_MostlyVertical},
        {{horzWord, vertWord, {{220, 100, 230, 119}, true}}, TDE_Balanced},
        {{{{100, 100, 140, 110}, true}}, TDE_None}, // wider than high
        {{horzWord, {{490, 100, 530, 200}, true}}, TDE_Horizontal}, // a quarter of it lies in the region
        {{horzWord, {{490, 100, 510, 200}, true}}, TDE_MostlyHorizontal}, // half
        {{horzWord, {{500, 100, 510, 200}, true}}, TDE_Horizontal},
        {{horzWord, {{300, 100, 310, 200}, true}}, TDE_Horizontal}, // in a protected rectangle
    };
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 500, 500});
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragments> words = new CWordFragments;
        for (const CTestWord& word : test.Words) {
            words->AddObject(new CWordFragment(word.Rect));
            (*words)[words->Size() - 1]->SetVertical(word.IsVertical);
        }
        EXPECT_EQ(CCjkTextDirectionDetector(region.Ptr(), words.Ptr(), {{300, 90, 320, 200}}).Detect(), test.Evidence)
            << &test - cases;
    }
}
