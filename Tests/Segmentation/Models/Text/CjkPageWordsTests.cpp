/*
 * Checks two steps that come before the search for vertical text: deciding whether the words of a
 * page give reason to look for it, and collecting the words of both directions that lie in the
 * analysed area. The first is fed with hand-made word fragments, the second with a built page.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Text/CjkPageWords.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

TEST(CjkPageWords, LittleVerticalTextIsEnough) {
    struct CTestWord {
        CSRect Rect;
        bool IsVertical;
    };
    // The vertical word is 10 by 10 pixels, which sets the limits at a length of 1280 and an area
    // of 25,600. Text is rejected only when the rows pass both. A row of 1290 by 10 and a block of
    // 100 by 127 give exactly 25,600 and are accepted, one more pixel row gives 25,700. The block
    // is higher than wide and adds area but no length.
    const struct {
        std::vector<CTestWord> Words;
        bool IsFound;
    } cases[] = {
        {{{{100, 100, 110, 110}, true}}, true}, {{{{100, 100, 110, 109}, true}}, false}, // not higher than wide
        // Rows are 128 times as long, or cover 256 times as much.
        {{{{100, 100, 110, 110}, true}, {{0, 200, 1280, 210}, false}, {{0, 300, 100, 500}, false}}, true},
        {{{{100, 100, 110, 110}, true}, {{0, 200, 1290, 210}, false}, {{0, 300, 100, 427}, false}}, true},
        {{{{100, 100, 110, 110}, true}, {{0, 200, 1290, 210}, false}, {{0, 300, 100, 428}, false}}, false},
        {{{{500, 500, 510, 520}, true}}, false}, // protected
        {{{{500, 500, 511, 530}, true}}, true}, {{{{1595, 500, 1605, 530}, true}}, false}, // not in the area
    };
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    for (const auto& test : cases) {
        CWordFragments words;
        for (const CTestWord& word : test.Words) {
            words.AddObject(new CWordFragment(word.Rect));
            words[words.Size() - 1]->SetVertical(word.IsVertical);
        }
        // The rectangle passed here is the protected one. A word that sticks out of it by a single
        // pixel column still counts.
        EXPECT_EQ(CCjkPageWords(context).HasVerticalText(words, {{500, 500, 510, 600}}), test.IsFound) << &test - cases;
    }
}

TEST(CjkPageWords, WordsOfBothDirectionsLieInTheArea) {
    Support::CPageMaker maker;
    maker.AddLine(100, 200, u"left middle right");
    maker.AddVertWord(900, 300, u"日本語");
    maker.AddVertWord(900, 1000, u"日本語");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const Kst::CRect& middle = maker.Description.Words[1].Rect;
    // The left edge cuts the middle word and the lower edge at 900 leaves out the second vertical
    // word. Just the right word and the first vertical one remain, as a cut word is not taken.
    context.SetAnalysedArea(CreateRegion({middle.Left + 5, 0, 1600, 900}).Ptr());
    const CCjkPageWords pageWords(context);
    const Kst::CPtr<CWordFragments> words = pageWords.BuildWords(*pageWords.CreateRxycPage({}));
    ASSERT_EQ(words->Size(), 2);
    EXPECT_EQ((*words)[0]->GetRect(), CSRect(maker.Description.Words[2].Rect));
    EXPECT_EQ((*words)[1]->GetRect(), CSRect(maker.Description.Words[3].Rect));
    EXPECT_TRUE((*words)[1]->IsVertical());
}
