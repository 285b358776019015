/*
 * Feeds rules to CSeparatorsBoxesBuilder and compares the boxes that come out, and in some tests
 * the lines joined from the rules. The order is the same throughout: create the builder for an
 * area, set its parameters if the defaults do not fit, add the separators, then call BuildBoxes.
 * The tests cover corners and gaps, boxes with an open side, boxes that compete for rules,
 * obstacles between pieces and separators that lie partly outside the area.
 */
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>

#include <climits>
#include <vector>

using namespace Folian;

namespace {

// One point is one pixel, so rules meet when they are at most 9 pixels apart.
constexpr int Resolution = 72;

using CRects = std::vector<CSRect>;

CRects getRects(const Kst::CArray<CSeparatorsBox>& boxes) {
    CRects rects;
    for (const CSeparatorsBox& box : boxes)
        rects.push_back(box.Rect);
    return rects;
}

// Long rules are horizontal, high ones vertical.
class CRules {
public:
    // The comparison is strict, so a rule as high as it is wide counts as horizontal.
    CRules(const CRects& rects) {
        for (const CSRect& rect : rects)
            rules.Add(new CBlackSeparator(rect, rect.Height() > rect.Width()));
    }

    // The builder gets plain pointers while the references stay here. A side can hand the same
    // pointer back, so this object has to live until the boxes have been read.
    void AddTo(CSeparatorsBoxesBuilder& builder) const {
        for (const Kst::CPtr<CBlackSeparator>& rule : rules)
            builder.AddBlackSeparator(rule.Ptr());
    }
    const CBlackSeparator* operator[](int index) const { return rules[index].Ptr(); }

private:
    Kst::CArray<Kst::CPtr<CBlackSeparator>> rules;
};

Kst::CPtr<Image::IRegion> getPage() {
    return CreateRegion(Kst::CRect(0, 0, 2000, 2000));
}

// Runs set on the parameters before a rule is added, so that they hold for the rules from the
// first one on. The null argument means that the joined lines are not wanted.
template <class Setting> CRects buildBoxes(const CRects& rules, const Setting& set) {
    CSeparatorsBoxesBuilder builder(getPage().Ptr(), Resolution, {}, {});
    set(builder.GetParams());
    const CRules separators(rules);
    separators.AddTo(builder);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    return getRects(boxes);
}

// The order is top, bottom, left, right. Tests pick and remove sides by index, so it must stay.
const CRects Frame{{100, 100, 500, 102}, {100, 300, 500, 302}, {100, 100, 102, 302}, {498, 100, 500, 302}};

CRects addTo(CRects rects, const CRects& more) {
    rects.insert(rects.end(), more.begin(), more.end());
    return rects;
}

}

// In the corner cases the left rule ends at x = 100. A top rule from 109 is 9 pixels away and
// closes the corner, and one from 110 is not near enough. Being 8 pixels off to the right and 8
// down at once also leaves the corner open.
TEST(SeparatorsBoxesBuilder, FindsFramesOfRulesThatMeetAtTheirEnds) {
    // Pieces of one side are held to a tighter limit than corners: gaps of 8 pixels are bridged,
    // and a gap of 9 breaks the side. A rule that runs through the frame spoils it however thin it
    // is, but one that ends at 109, 9 pixels past the left edge, does not. The narrow frame is 7
    // pixels wide, one less than the default minimum width of 8.
    const struct {
        const char* name;
        CRects rules;
        CRects boxes;
    } cases[] = {
        {"frame", Frame, {{100, 100, 500, 302}}},
        {"corner nearly closed",
            {{109, 100, 500, 102}, {100, 300, 500, 302}, {98, 100, 100, 302}, {498, 100, 500, 302}},
            {{98, 100, 500, 302}}},
        {"corner open", {{110, 100, 500, 102}, {100, 300, 500, 302}, {98, 100, 100, 302}, {498, 100, 500, 302}}, {}},
        {"corner open across", {{108, 108, 500, 110}, {100, 300, 500, 302}, {98, 100, 100, 302}, {498, 100, 500, 302}},
            {}},
        {"rules that cross far from their ends",
            {{50, 100, 550, 102}, {50, 300, 550, 302}, {100, 50, 102, 350}, {498, 50, 500, 350}}, {}},
        {"two cells", addTo(Frame, {{300, 120, 302, 280}}), {{100, 100, 500, 302}}},
        {"side of three pieces",
            {{100, 100, 200, 102}, {208, 101, 300, 103}, {308, 100, 500, 102}, {100, 300, 500, 302},
                {100, 100, 102, 302}, {498, 100, 500, 302}},
            {{100, 100, 500, 302}}},
        {"side with a wide gap",
            {{100, 100, 200, 102}, {209, 100, 500, 102}, {100, 300, 500, 302}, {100, 100, 102, 302},
                {498, 100, 500, 302}},
            {}},
        {"a rule runs through", addTo(Frame, {{50, 200, 550, 230}}), {}},
        {"a thin rule runs through", addTo(Frame, {{50, 200, 550, 202}}), {}},
        {"a rule runs in by less than the distance", addTo(Frame, {{50, 200, 109, 202}}), {{100, 100, 500, 302}}},
        {"too narrow", {{100, 100, 107, 101}, {100, 300, 107, 301}, {100, 100, 101, 301}, {106, 100, 107, 301}}, {}},
        {"three sides", {Frame.begin(), Frame.begin() + 3}, {}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(buildBoxes(test.rules, [](ISeparatorsBoxesBuildingParams&) {}), test.boxes) << test.name;
}

TEST(SeparatorsBoxesBuilder, SeparatorsMayJoinAtAnyDistance) {
    // The top side has a gap of 100 pixels, from 200 to 300, which a distance of 101 just bridges.
    // INT_MAX checks that the largest possible value works as a distance too.
    const CRects rules{
        {100, 100, 200, 102}, {300, 100, 500, 102}, {100, 300, 500, 302}, {100, 100, 102, 302}, {498, 100, 500, 302}};
    for (const int distance : {101, INT_MAX}) {
        const auto setDistance = [distance](ISeparatorsBoxesBuildingParams& params) {
            params.SetSeparatorsDistance(distance);
        };
        EXPECT_EQ(buildBoxes(rules, setDistance), (CRects{{100, 100, 500, 302}})) << distance;
    }
}

TEST(SeparatorsBoxesBuilder, OpenBoxGetsSideOfRulesThatRunAlongIt) {
    // The right rule covers only rows 150 to 250, about 50 pixels from either corner, so it cannot
    // close the frame by its ends. It is still taken as the right side, because open boxes are
    // allowed.
    const CRules rules({{100, 100, 500, 102}, {100, 300, 500, 302}, {100, 100, 102, 302}, {499, 150, 501, 250}});
    CSeparatorsBoxesBuilder builder(getPage().Ptr(), Resolution, {}, {});
    builder.GetParams().SetOpenBoxesAllowed(true);
    rules.AddTo(builder);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    ASSERT_EQ(getRects(boxes), (CRects{{100, 100, 500, 302}}));
    // The side starts at the rule's left edge, 499, but takes its right edge and its rows from the
    // box, not from the rule.
    EXPECT_EQ(boxes[0].GetRightSide().Rect, CSRect(499, 100, 500, 302));
    ASSERT_EQ(boxes[0].GetRightSide().Separators.Size(), 1);
    EXPECT_EQ(boxes[0].GetRightSide().Separators[0].GetBlackSeparator(), rules[3]);
}

TEST(SeparatorsBoxesBuilder, AnySideOfAnOpenBoxMayBeMissing) {
    // The three rules that are left still span the whole rectangle. Without the top one, for
    // example, the left and right rules start at 100 and give the upper edge.
    for (int missingSide = 0; missingSide < 4; missingSide++) {
        CRects rules = Frame;
        rules.erase(rules.begin() + missingSide);
        EXPECT_EQ(buildBoxes(rules, [](ISeparatorsBoxesBuildingParams& params) { params.SetOpenBoxesAllowed(true); }),
            (CRects{{100, 100, 500, 302}}))
            << missingSide;
    }
}

TEST(SeparatorsBoxesBuilder, RulesThatTouchHaveNoSideBetweenThem) {
    // The first rule ends at 102, where the second begins, so no rows are left for a box, although
    // the third rule joins both on the left.
    const CRects rules{{100, 100, 500, 102}, {100, 102, 500, 104}, {98, 100, 100, 104}};
    EXPECT_EQ(buildBoxes(rules,
                  [](ISeparatorsBoxesBuildingParams& params) {
                      params.SetOpenBoxesAllowed(true);
                      params.SetSeparatorsDistance(0);
                  }),
        CRects());
}

TEST(SeparatorsBoxesBuilder, ConflictingBoxesGoUnlessTheyAreKept) {
    const CRects farFrame{{600, 100, 800, 102}, {600, 300, 800, 302}, {600, 100, 602, 302}, {798, 100, 800, 302}};
    const CRects innerFrame{{150, 150, 400, 152}, {150, 250, 400, 252}, {150, 150, 152, 252}, {398, 150, 400, 252}};
    // This cell has no left rule. Its top and bottom start at 505, 5 pixels from the right side of
    // Frame, which can therefore serve both boxes.
    const CRects nextCell{{505, 104, 700, 106}, {505, 296, 700, 298}, {698, 104, 700, 298}};
    // Two open boxes with a short rule between them.
    const CRects openCells = addTo(nextCell, {Frame[0], Frame[1], Frame[2], {501, 150, 503, 250}});
    // Of two boxes that conflict, the better one stays: the outer frame wins over the inner one,
    // and the closed frame over the open cell that borrows its side. In the last case the rule
    // from 501 to 503 lies between two open boxes with an equal claim, so both go.
    const struct {
        const char* name;
        CRects rules;
        CRects boxes;
        // The number of boxes when conflicting ones are kept. It shows that a box missing from the
        // list above was found first and then dropped.
        int allBoxesCount;
    } cases[] = {
        {"apart", addTo(farFrame, Frame), {{100, 100, 500, 302}, {600, 100, 800, 302}}, 2},
        {"one inside the other", addTo(innerFrame, Frame), {{100, 100, 500, 302}}, 2},
        {"a second rule above the frame", addTo(Frame, {{100, 92, 500, 94}}), {{100, 100, 500, 302}}, 2},
        {"a common side", addTo(nextCell, Frame), {{100, 100, 500, 302}}, 2},
        {"a common rule", openCells, {}, 2},
    };
    for (const auto& test : cases) {
        const auto setParams = [](ISeparatorsBoxesBuildingParams& params) {
            params.SetOpenBoxesAllowed(true);
            params.SetCrossedBoxesKept(true);
        };
        EXPECT_EQ(buildBoxes(test.rules, setParams), test.boxes) << test.name;
        const CRects allBoxes = buildBoxes(test.rules, [&](ISeparatorsBoxesBuildingParams& params) {
            setParams(params);
            params.SetConflictingBoxesKept(true);
        });
        EXPECT_EQ(static_cast<int>(allBoxes.size()), test.allBoxesCount) << test.name;
    }
}

TEST(SeparatorsBoxesBuilder, PiecesAreNotJoinedAcrossObstacles) {
    // Both pairs have a gap of 5 pixels, small enough to join. The obstacles stand inside the
    // gaps, one at x 201 to 203 and the other at y 302 to 304.
    const CRules rules({{100, 100, 200, 102}, {205, 100, 300, 102}, {100, 200, 102, 300}, {100, 305, 102, 400}});
    const CRectangularArea horzObstacle({201, 90, 203, 110});
    const CRectangularArea vertObstacle({90, 302, 110, 304});
    // Counts the lines left after joining. They are reported even though these rules form no
    // frame.
    const auto countLines = [&](const CSeparatorsBoxesBuilder::CObstacles& vertObstacles,
                                const CSeparatorsBoxesBuilder::CObstacles& horzObstacles) {
        CSeparatorsBoxesBuilder builder(getPage().Ptr(), Resolution, vertObstacles, horzObstacles);
        builder.GetParams().SetOpenBoxesAllowed(true);
        rules.AddTo(builder);
        Kst::CArray<CSeparatorsBox> boxes;
        Kst::CPointerArray<CSeparatorsBoxSide> lines;
        builder.BuildBoxes(boxes, &lines);
        return lines.Size();
    };
    // Two pairs give two lines, and an obstacle in a gap adds one by keeping its pair apart. In
    // the last call the lists are swapped: an obstacle acts only on the direction whose list it is
    // in, so both pairs join again.
    EXPECT_EQ(countLines({}, {}), 2);
    EXPECT_EQ(countLines({}, {&horzObstacle}), 3);
    EXPECT_EQ(countLines({&vertObstacle}, {&horzObstacle}), 4);
    EXPECT_EQ(countLines({&horzObstacle}, {&vertObstacle}), 2);
}

TEST(SeparatorsBoxesBuilder, TakesSeparatorsThatLieHalfInTheArea) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 100, 100));
    // Half is enough: the rule from 80 to 120 has 20 of its 40 columns inside the area, while the
    // one from 80 to 121 has 20 of 41 and is left out. A rectangle without width or height is not
    // taken even inside the area.
    const struct {
        CSRect rect;
        bool isTaken;
    } cases[] = {
        {{80, 10, 120, 12}, true},
        {{80, 10, 121, 12}, false},
        {{200, 10, 240, 12}, false},
        {{50, 10, 50, 10}, false}, // without pixels
        {{50, 10, 90, 10}, false},
    };
    for (const auto& test : cases) {
        CSeparatorsBoxesBuilder builder(area.Ptr(), Resolution, {}, {});
        const Kst::CPtr<CBlackSeparator> separator = new CBlackSeparator(test.rect, false);
        builder.AddSeparatorVariant(separator.Ptr());
        Kst::CArray<CSeparatorsBox> boxes;
        Kst::CPointerArray<CSeparatorsBoxSide> lines;
        builder.BuildBoxes(boxes, &lines);
        // The flag is compared as a number: one line if the separator was taken, none otherwise.
        EXPECT_EQ(lines.Size(), test.isTaken) << test.rect.Left << ' ' << test.rect.Right;
    }
}
