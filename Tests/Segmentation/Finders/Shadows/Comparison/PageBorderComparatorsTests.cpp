/*
 * Checks two comparators that judge where a document ends at the side: one by the text of the
 * facing page, the other by a visible edge of the paper. In both fixtures the first document cuts
 * something off and the second is the whole page, so a positive score favours the cut. The facing
 * page tests vary the width of the cut and then add objects that may join the two pages. The paper
 * edge tests run each case at the right side and again mirrored at the left.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);

// The first document has cut off so much of the text of the facing page, which is 100 pixels wide.
class CFacingPagePair : public Support::CShadowPair {
public:
    explicit CFacingPagePair(int cutWidth, int languageKind = 5)
        : CShadowPair({cutWidth, 0, 1000, 1400}, WholePage, buildPage(languageKind)) {
        // The base class has already created the kernel, so it only needs to be filled in.
        CAnotherPageTextKernel& kernel = *ContextObjects.AnotherPageTextKernel;
        kernel.Rect = CSRect(0, 100, 100, 1300);
        kernel.IsLeft = true;
        kernel.Quality = 1024;
    }

    int Compare() const { return CShadowPair::Compare(CompareByAnotherPage); }

private:
    static Kst::CPtr<Scrivo::IPageObjects> buildPage(int languageKind) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.Description.LanguageKind = languageKind;
        return maker.Build();
    }
};

// The first document ends at x 900, the second one at the side of the page.
int compareByBorder(int start, int end, const CShortInterval& seen, int documentEnd = 900) {
    Support::CShadowPair pair({0, 0, documentEnd, 1400}, WholePage);
    pair.ContextObjects.RightBorder.Reset(new CShadowDocumentBorderHypothesis(start, end, WholePage, {seen}, true));
    const int score = pair.Compare(CompareByExplicitPageBorder);

    // The same turned round.
    pair.SetDocument(pair.First, {1000 - documentEnd, 0, 1000, 1400});
    // The right border has to go, or it would still have a say when the left one is tested.
    pair.ContextObjects.RightBorder.Reset();
    pair.ContextObjects.LeftBorder.Reset(
        new CShadowDocumentBorderHypothesis(1000 - start, 1000 - end, WholePage, {seen}, true));
    EXPECT_EQ(pair.Compare(CompareByExplicitPageBorder), score);
    return score;
}

}

TEST(AnotherPageComparator, PrefersTheHypothesisThatCutsTheFacingPage) {
    const struct {
        int CutWidth;
        int LanguageKind;
        int Score;
    } cases[] = {{35, 5, 0}, {55, 5, 50}, {75, 5, 100}, {200, 5, 100}, {200, 0, 53}};
    // The score rises evenly between 35 and 75 percent of the facing text: a cut of 55 pixels
    // gives (55 - 35) / 40, which is 50.
    for (const auto& [cutWidth, languageKind, score] : cases)
        EXPECT_EQ(CFacingPagePair(cutWidth, languageKind).Compare(), score) << cutWidth;
}

TEST(AnotherPageComparator, DoubtsAFacingPageThatHangsTogetherWithThisOne) {
    const struct {
        const char* Name;
        std::function<void(CFacingPagePair&)> Change;
        int Score;
    } cases[] = {
        {"picture across",
            [](CFacingPagePair& pair) {
                // The picture reaches 50 pixels into the facing text and far into this page; its
                // quality of 512 takes away half of the score.
                pair.ContextObjects.PictureLikeObjects.Add({{50, 300, 400, 600}, 0, 512});
            },
            50},
        {"picture on the facing page",
            [](CFacingPagePair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({{0, 300, 120, 600}, 0, 512});
            },
            100},
        {"picture of both pages",
            [](CFacingPagePair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({WholePage, 0, 512});
            },
            100},
        {"picture beside",
            [](CFacingPagePair& pair) {
                // Only 20 pixels of the picture lie on the facing text, too few to join the pages.
                pair.ContextObjects.PictureLikeObjects.Add({{80, 300, 400, 600}, 0, 512});
            },
            100},
        {"rules in the gutter",
            [](CFacingPagePair& pair) {
                // The rules lie between the facing text, which ends at 100, and the cut at 200, so
                // only the second document keeps them.
                for (int i = 0; i < 10; i++)
                    pair.AddSeparator({110, 100 + 20 * i, 140, 102 + 20 * i});
            },
            50},
        {"line across",
            [](CFacingPagePair& pair) {
                // What the quality lacks is what remains of the score: (1024 - 896) / 1024 is 12.5
                // percent, rounded to 13. A quality of 818 has no effect at all.
                pair.AddLine({50, 300, 400, 320}, 896);
            },
            13},
        {"doubtful line across",
            [](CFacingPagePair& pair) {
                pair.AddLine({50, 300, 400, 320}, 818);
            },
            100},
        {"line of the facing page",
            [](CFacingPagePair& pair) {
                pair.AddLine({0, 300, 120, 320});
            },
            100},
    };
    for (const auto& [name, change, score] : cases) {
        // Changes stay in a pair, so each case needs its own.
        CFacingPagePair pair(200);
        change(pair);
        EXPECT_EQ(pair.Compare(), score) << name;
    }
}

TEST(ExplicitPageBorderComparator, PrefersTheHypothesisThatEndsAtTheEdgeOfThePaper) {
    EXPECT_EQ(compareByBorder(900, 900, {0, 1400}), 50);
    EXPECT_EQ(compareByBorder(900, 900, {0, 700}), 25); // half of the edge is seen
    // The documents differ by the strip from 900 to 1000, and paper up to 950 fills half of it.
    EXPECT_EQ(compareByBorder(950, 950, {0, 1400}), 25); // half of the strip lies beyond it
    EXPECT_EQ(compareByBorder(900, 1000, {0, 1400}), 25); // aslant
    // At 72 dots per inch a pixel is a point, so the strip from 997 to 1000 is just wide enough to
    // count; 2 points are not.
    EXPECT_EQ(compareByBorder(900, 900, {0, 1400}, 997), 25); // 3 points
    EXPECT_EQ(compareByBorder(900, 900, {0, 1400}, 998), 0);
}
