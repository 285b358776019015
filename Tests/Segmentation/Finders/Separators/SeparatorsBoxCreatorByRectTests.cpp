/*
 * Checks whether the rules near a given rectangle are enough to make it a box. buildPage draws
 * rules along chosen sides, and the creator looks for them within a distance and compares the
 * covered share of the perimeter with a minimum. Further tests deal with sides on the page border,
 * with rules that run far beyond the rectangle and with values that the setters reject.
 */
#include "Finders/Separators/SeparatorsBoxCreatorByRect.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The values are bits, so a set of sides is one int, such as Top | Bottom.
enum TSide { Left = 1, Top = 2, Right = 4, Bottom = 8 };

// A square with rules along some of its sides, 4 pixels away from them.
Kst::CPtr<Scrivo::IPageObjects> buildPage(int sides, const CSRect& rect) {
    Support::CPageMaker maker;
    // A rule is 3 pixels thick, so one that starts 7 pixels before the side ends 4 pixels before
    // it.
    if ((sides & Left) != 0)
        maker.AddVertRule(rect.Left - 7, rect.Top, rect.Bottom);
    if ((sides & Top) != 0)
        maker.AddHorzRule(rect.Left, rect.Top - 7, rect.Right);
    if ((sides & Right) != 0)
        maker.AddVertRule(rect.Right + 4, rect.Top, rect.Bottom);
    if ((sides & Bottom) != 0)
        maker.AddHorzRule(rect.Left, rect.Bottom + 4, rect.Right);
    return maker.Build();
}

constexpr CSRect Square(400, 300, 900, 800);

}

TEST(SeparatorsBoxCreatorByRect, SeparatorsMustCoverEnoughOfThePerimeter) {
    // Square is 500 by 500, so a side is a quarter of the perimeter. Three sides cover 3/4, which
    // meets a minimum of 3/4 but not 8/10; two cover 1/2, which meets 1/2 but not 6/10. The rules
    // lie 4 pixels off, and the search distance has to be larger than that: 5 finds them and 4
    // does not.
    const struct {
        int Sides;
        Kst::rational MinCoverage;
        int Distance;
        bool IsFramed;
    } cases[] = {
        {Left | Top | Right | Bottom, {1, 1}, 20, true}, {Left | Top | Right, {6, 10}, 20, true},
        {Left | Top | Right, {3, 4}, 20, true}, {Left | Top | Right, {8, 10}, 20, false},
        {Top | Bottom, {6, 10}, 20, false}, {Top | Bottom, {1, 2}, 5, true},
        {Top | Bottom, {1, 2}, 4, false}, // too far from the sides
    };
    for (const auto& test : cases) {
        CSeparatorsBoxCreatorByRect creator(buildPage(test.Sides, Square).Ptr(), test.Distance);
        creator.SetMinPerimeterCoverage(test.MinCoverage);
        CSeparatorsBox box;
        EXPECT_EQ(creator.CreateBox(Square, box), test.IsFramed) << &test - cases;
        // The rectangle is set even when CreateBox returns false.
        EXPECT_EQ(box.Rect, Square);
        if (test.IsFramed) {
            EXPECT_EQ(!box.GetLeftSide().Separators.IsEmpty(), (test.Sides & Left) != 0);
            EXPECT_EQ(!box.GetBottomSide().Separators.IsEmpty(), (test.Sides & Bottom) != 0);
        }
    }
}

TEST(SeparatorsBoxCreatorByRect, SidesOnTheBorderOfThePageCountWhenAllowed) {
    const CSRect rect(0, 300, 500, 800);
    // The left side lies at x = 0 and has no rule, so the rules cover 3/4 of the perimeter while
    // the minimum is 1. Once a border side is allowed, it makes up the missing quarter.
    CSeparatorsBoxCreatorByRect creator(buildPage(Top | Right | Bottom, rect).Ptr(), 20);
    creator.SetMinPerimeterCoverage(1);
    CSeparatorsBox box;
    EXPECT_FALSE(creator.CreateBox(rect, box));
    creator.SetMaxBorderSides(1);
    EXPECT_TRUE(creator.CreateBox(rect, box));
}

TEST(SeparatorsBoxCreatorByRect, LongSeparatorsBelongElsewhere) {
    Support::CPageMaker maker;
    // Both outer rules are 4 pixels from Square but reach 200 pixels past its left and right
    // sides, far more than the search distance of 20.
    maker.AddHorzRule(200, 293, 1100);
    maker.AddHorzRule(200, 804, 1100);
    maker.AddHorzRule(400, 550, 900); // inside
    CSeparatorsBoxCreatorByRect creator(maker.Build().Ptr(), 20);
    creator.SetMinPerimeterCoverage({1, 2});
    CSeparatorsBox box;
    EXPECT_FALSE(creator.CreateBox(Square, box));
    // With -1 the length of the rules beyond the square no longer matters.
    creator.SetAlongSearchDistance(-1);
    EXPECT_TRUE(creator.CreateBox(Square, box));
    // The rule at 550 crosses the inside and is counted neither for the top nor for the bottom.
    EXPECT_EQ(box.GetTopSide().Separators.Size() + box.GetBottomSide().Separators.Size(), 2);

    creator.SetSeparatorKinds(false, true, true);
    EXPECT_FALSE(creator.CreateBox(Square, box));
    // A share above 1 and more than four border sides are refused with an internal error.
    EXPECT_TRUE(Support::IsInternalError([&] { creator.SetMinPerimeterCoverage({11, 10}); }));
    EXPECT_TRUE(Support::IsInternalError([&] { creator.SetMaxBorderSides(5); }));
}
