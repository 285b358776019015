/*
 * Checks how CArcsComparer votes between two strips that begin at the same cut and end at
 * different ones. The tests list cuts from top to bottom, compare() turns them into split points,
 * and a positive vote prefers the strip that ends at the first of the two given cuts. The analysis
 * context supplies the page, the boxes on it and the area.
 */
#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ArcsComparer.h"
#include <gtest/gtest.h>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

struct CCut {
    int Top;
    int Height;
    int Quality;
    int RuleLength = 0; // along the cut, of 1000 pixels
};

int compare(const Support::CAnalysisContext& context, const std::vector<CCut>& cuts, int a, int b) {
    Kst::CPointerArray<CSplitPoint> splitPoints;
    // Sized at once, since split points keep pointers to the elements and a reallocation would
    // leave them dangling.
    std::vector<CBlackSeparator> rules(cuts.size());
    for (const CCut& cut : cuts) {
        CSplitPoint* const splitPoint = new CSplitPoint;
        splitPoint->Interval = {cut.Top, cut.Top + cut.Height};
        splitPoint->Rect = {0, cut.Top, 1000, cut.Top + cut.Height};
        splitPoint->Quality = cut.Quality;
        // Until the Add below, the size is the index of this cut.
        CBlackSeparator& rule = rules[splitPoints.Size()];
        rule.SetRect({0, cut.Top, cut.RuleLength, cut.Top + 1});
        if (cut.RuleLength > 0)
            splitPoint->AlongSeparators.Add(&rule);
        splitPoints.Add(splitPoint);
    }
    const CArcsComparer comparer(context.Context, splitPoints);
    EXPECT_EQ(comparer.Compare(0, b, a), -comparer.Compare(0, a, b));
    return comparer.Compare(0, a, b);
}

}

TEST(ArcsComparer, PrefersClearCuts) {
    // Votes fit the ratio to the smaller value: 500 against 400 gives 25, 400 against 800 gives
    // -100, a height of 30 against 20 gives 50.
    const struct {
        const char* What;
        std::vector<CCut> Cuts; // after the first one
        int Preference;
    } cases[] = {
        {"equal", {{100, 20, 400}, {200, 20, 400}}, 0},
        {"quality", {{100, 20, 500}, {200, 20, 400}}, 25},
        {"twice the quality", {{100, 20, 400}, {200, 20, 800}}, -100},
        {"height", {{100, 30, 400}, {200, 20, 400}}, 50},
        {"height, but a rule along half of the lower one", {{100, 30, 400}, {200, 20, 400, 500}}, 25},
        {"a good cut inside the longer strip", {{100, 20, 768}, {200, 20, 768}}, 50},
        {"as in both", {{50, 20, 768}, {100, 20, 768}, {200, 20, 768}}, 0},
    };
    const Support::CAnalysisContext context{Support::CPageMaker(1000, 1000)};
    for (const auto& i : cases) {
        std::vector<CCut> cuts = {{0, 20, 1024}};
        cuts.insert(cuts.end(), i.Cuts.begin(), i.Cuts.end());
        // The last two cuts are the candidates, so cuts before them lie inside both strips.
        const int last = static_cast<int>(cuts.size()) - 1;
        EXPECT_EQ(compare(context, cuts, last - 1, last), i.Preference) << i.What;
    }
}

TEST(ArcsComparer, KeepsTallBoxesApart) {
    Support::CPageMaker maker(1000, 1400);
    maker.AddGrid({100, 900}, {50, 400});
    maker.AddGrid({100, 900}, {450, 800});
    maker.AddGrid({100, 900}, {850, 1200});
    const Support::CAnalysisContext context(maker);
    ASSERT_EQ(context.Context.GetObjects().GetSeparatorsBoxes().Size(), 3);
    // Strips from the top down to cuts 1, 2 and 3 hold one, two and three boxes, and a further box
    // costs 50.
    const std::vector<CCut> cuts = {{0, 20, 1024}, {415, 20, 500}, {815, 20, 500}, {1250, 20, 500}};
    EXPECT_EQ(compare(context, cuts, 1, 2), 50);
    EXPECT_EQ(compare(context, cuts, 2, 3), 50);
    EXPECT_EQ(compare(context, cuts, 1, 3), 100);
}

// The area is wide above row 300 and narrow below.
TEST(ArcsComparer, CutsWhereTheAreaChanges) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1000, 1000));
    area->SubtractRect({100, 300, 1000, 1000});
    const Support::CAnalysisContext context(Support::CPageMaker(1000, 1000), area.Ptr());
    // The cut from 290 to 310 spans the change at row 300; the one at 690 lies within the narrow
    // part.
    const std::vector<CCut> cuts = {{0, 0, 1024}, {290, 20, 500}, {690, 20, 500}};
    EXPECT_EQ(compare(context, cuts, 1, 2), 100);
}

}
