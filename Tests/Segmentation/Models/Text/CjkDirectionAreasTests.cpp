/*
 * Checks how text areas of known direction are joined into larger ones, and which separators are
 * added to them. The tests describe an area by a rectangle and the evidence for its direction.
 * Helpers turn these into real areas with regions, run the merge in place and turn the result back
 * into plain values that can be compared as a whole. Rectangles are half-open: a bottom of 100 and
 * a top of 100 do not overlap.
 */
#include "Models/Text/CjkDirectionAreas.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RectTools.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

struct CTestArea {
    CSRect Rect;
    TTextDirectionEvidence Evidence;

    bool operator==(const CTestArea&) const = default;
};

CCjkDirectionAreas makeAreas(const std::vector<CTestArea>& testAreas) {
    CCjkDirectionAreas areas;
    for (const CTestArea& area : testAreas)
        areas.Add({area.Rect, CreateRegion(area.Rect), area.Evidence});
    return areas;
}

// Also checks that the region and the rectangle of a merged area agree. The region has to fill the
// gap between its parts, not just unite them.
std::vector<CTestArea> merge(const std::vector<CTestArea>& testAreas) {
    CCjkDirectionAreas areas = makeAreas(testAreas);
    MergeCjkDirectionAreas(areas);
    std::vector<CTestArea> result;
    for (const CCjkDirectionArea& area : areas) {
        EXPECT_TRUE(area.Region->IsRectangular());
        EXPECT_EQ(CSRect(area.Region->GetBoundingRect()), area.Rect);
        result.push_back({area.Rect, area.Evidence});
    }
    return result;
}

}

TEST(CjkDirectionAreas, AreasOfOneDirectionMerge) {
    const CSRect left(0, 0, 100, 100);
    const CSRect right(300, 0, 400, 100);
    const CSRect both(0, 0, 400, 100);
    // The areas are 200 pixels apart, so distance alone does not stop a merge. Missing evidence
    // takes on the direction of the other area, while mixed evidence weakens a pure direction to a
    // "mostly" one.
    const struct {
        TTextDirectionEvidence First, Second, Merged;
    } cases[] = {
        {TDE_None, TDE_Horizontal, TDE_Horizontal},
        {TDE_Vertical, TDE_None, TDE_Vertical},
        {TDE_Vertical, TDE_Vertical, TDE_Vertical},
        {TDE_Horizontal, TDE_MostlyHorizontal, TDE_MostlyHorizontal},
        {TDE_Horizontal, TDE_Balanced, TDE_MostlyHorizontal},
        {TDE_Balanced, TDE_Vertical, TDE_MostlyVertical},
        {TDE_MostlyVertical, TDE_Vertical, TDE_MostlyVertical},
    };
    for (const auto& test : cases)
        EXPECT_EQ(merge({{left, test.First}, {right, test.Second}}), std::vector<CTestArea>({{both, test.Merged}}));
    // Opposite directions stay apart, even if one is only predominant. Two areas also stay apart
    // when neither of them shows a direction to agree on.
    for (const auto& [first, second] : {std::pair(TDE_Horizontal, TDE_Vertical), {TDE_MostlyVertical, TDE_Horizontal},
             {TDE_None, TDE_Balanced}, {TDE_None, TDE_None}})
        EXPECT_EQ(merge({{left, first}, {right, second}}).size(), 2u) << first << second;
}

TEST(CjkDirectionAreas, TextOfTheOtherDirectionKeepsThemApart) {
    const CTestArea left{{0, 0, 100, 100}, TDE_Vertical};
    const CTestArea right{{300, 0, 400, 100}, TDE_Vertical};
    // Reaches one pixel row, 99, into the common rectangle {0, 0, 400, 100}, which is enough to
    // prevent the merge. The area below starts at row 100 and does not.
    const CTestArea between{{150, 99, 250, 200}, TDE_Horizontal};
    const CTestArea below{{150, 100, 250, 200}, TDE_Horizontal};
    const CTestArea neutral{{150, 50, 250, 150}, TDE_Balanced};
    EXPECT_EQ(merge({left, right, between}).size(), 3u);
    EXPECT_EQ(merge({left, right, below}), std::vector<CTestArea>({{{0, 0, 400, 100}, TDE_Vertical}, below}));
    // The common rectangle grows with what it takes in, and may meet other text only then.
    EXPECT_EQ(merge({left, right, neutral}), std::vector<CTestArea>({{{0, 0, 400, 150}, TDE_MostlyVertical}}));
    // The horizontal area starts at 140, clear of the vertical pair but within the 0 to 150 rows
    // that the pair would cover together with the neutral area. Only one merge is left for the
    // four areas.
    EXPECT_EQ(merge({neutral, {{150, 140, 250, 200}, TDE_Horizontal}, left, right}).size(), 3u);
}

TEST(CjkDirectionAreas, SeparatorsBelongToTheAreaAlongWhichTheyRun) {
    // A rule needs three quarters of its length within the area: 150 of 200 pixels are enough, 150
    // of 202 are not. Across its run it may not stick out at all.
    const struct {
        CSRect Rule;
        bool IsVertical;
        bool IsAttached;
    } cases[] = {
        {{200, 100, 400, 104}, false, true},
        {{150, 100, 350, 104}, false, true}, // three quarters of it
        {{148, 100, 350, 104}, false, false},
        {{200, 96, 400, 104}, false, false}, // sticks out across
        {{200, 500, 400, 504}, false, false},
        {{200, 200, 204, 400}, true, true},
        {{200, 450, 204, 650}, true, false},
    };
    const Kst::CPtr<Image::IRegion> page = CreateRegion({0, 0, 1000, 1000});
    for (const auto& test : cases) {
        Support::CPageMaker maker(1000, 1000);
        test.IsVertical ? maker.AddVertRule(test.Rule.Left, test.Rule.Top, test.Rule.Bottom, test.Rule.Width())
                        : maker.AddHorzRule(test.Rule.Left, test.Rule.Top, test.Rule.Right, test.Rule.Height());
        const Kst::CPtr<Scrivo::IPageObjects> pageObjects = maker.Build();
        // The region has a hole where the rules run, so that it shows what was joined to it.
        CCjkDirectionAreas areas =
            makeAreas({{{200, 100, 600, 500}, TDE_Vertical}, {{700, 0, 900, 900}, TDE_Horizontal}});
        AttachSeparatorsToCjkAreas(*pageObjects->GetExtractedObjects(), *page, areas);
        // The rule that starts at 150 widens the rectangle to {150, 100, 600, 500} when it is
        // attached.
        const CSRect expected =
            test.IsAttached ? UniteRects({200, 100, 600, 500}, test.Rule) : CSRect(200, 100, 600, 500);
        EXPECT_EQ(CSRect(areas[0].Region->GetBoundingRect()), expected) << &test - cases;
        EXPECT_EQ(CSRect(areas[1].Region->GetBoundingRect()), CSRect(700, 0, 900, 900));
    }
}
