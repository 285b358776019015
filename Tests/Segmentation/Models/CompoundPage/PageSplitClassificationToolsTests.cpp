#include "Models/CompoundPage/PageSplitClassificationTools.h"

#include "AreaMaker.h"

#include <ExtractedObjects.h>
#include <gtest/gtest.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr unsigned AllKinds = 1u << SK_Black | 1u << SK_Dotted | 1u << SK_Gradient | 1u << SK_White;

}

TEST(PageSplitClassificationTools, CountsWhatASplitCuts) {
    Support::CAreaMaker maker;
    maker.AddBox({100, 100, 400, 400});
    maker.AddBox({300, 500, 600, 600});
    const struct {
        CShortInterval Strip;
        bool IsVertical;
        int Count;
    } cases[] = {
        {{200, 220}, true, 1},
        {{320, 380}, true, 2},
        {{380, 420}, true, 1}, // the first one only reaches into it
        {{200, 220}, false, 1},
        {{420, 480}, false, 0},
    };
    for (const auto& test : cases) {
        const CPageSimpleSplit split(maker.Area, test.Strip, test.IsVertical);
        EXPECT_EQ(CountCrossedObjects(maker.Area, PAOT_SeparatorsBox, split), test.Count) << &test - cases;
    }

    CSeparatorsBox frame;
    frame.Rect = {50, 50, 500, 550};
    const CPageSplitByBoxInternal split(frame, CreateRegion(frame.Rect).Ptr());
    EXPECT_EQ(CountCrossedObjects(maker.Area, PAOT_SeparatorsBox, split), 1);
}

TEST(PageSplitClassificationTools, MeasuresSeparatorsAlongASplit) {
    Support::CAreaMaker maker;
    maker.AddSeparator<CBlackSeparator>({500, 100, 504, 400});
    maker.AddSeparator<CWhiteSeparator>({510, 300, 520, 600});
    maker.AddSeparator<CBlackSeparator>({300, 110, 304, 419}); // aligned with the first one
    maker.AddSeparator<CDottedSeparator>({350, 110, 354, 420});
    maker.AddSeparator<CBlackSeparator>({450, 200, 550, 204}); // crosses
    const CPageSimpleSplit split(maker.Area, {490, 530}, true);
    const CSRect content(0, 0, 1000, 500);
    EXPECT_DOUBLE_EQ(CalculateParallelSeparatorsShare(split, content, AllKinds), 0.8);
    EXPECT_DOUBLE_EQ(CalculateParallelSeparatorsShare(split, CSRect(), AllKinds), 0.5);
    EXPECT_DOUBLE_EQ(CalculateExplicitSeparatorsShare(split, content), 0.3 / 0.5);
    EXPECT_EQ(CountSeparatorCrossings(split, true), 1);
    EXPECT_EQ(CountAlignedParallelSeparators(maker.Area, split), 1);
}

TEST(PageSplitClassificationTools, FindsGroupsOfSeparatorsThatASplitTearsApart) {
    Support::CAreaMaker maker;
    maker.AddBox({100, 100, 400, 400});
    maker.AddSeparator<CGradientSeparator>({250, 100, 254, 400});
    maker.AddSeparator<CBlackSeparator>({600, 600, 800, 604}); // crosses nothing
    for (const bool withGradient : {false, true}) {
        Kst::CPointerArray<CSeparatorsConglomeratesSet> groups;
        BuildSeparatorsConglomerates(maker.Area, withGradient, false, groups);
        ASSERT_EQ(groups.Size(), 1);
        EXPECT_EQ(groups[0]->GetVerticalCount(), withGradient ? 3 : 2);
        EXPECT_TRUE(IsSplitInsideConglomerate(20, CPageSimpleSplit(maker.Area, {200, 300}, true), *groups[0]));
        EXPECT_FALSE(IsSplitInsideConglomerate(20, CPageSimpleSplit(maker.Area, {390, 420}, true), *groups[0]));
    }
    EXPECT_FALSE(DoesConglomerateStickOutOfBox(20, {100, 100, 200, 200}, {100, 100, 200, 180}));
    EXPECT_TRUE(DoesConglomerateStickOutOfBox(20, {100, 100, 200, 201}, {100, 100, 200, 180}));
    EXPECT_FALSE(DoesConglomerateStickOutOfBox(20, {100, 100, 200, 200}, {200, 100, 300, 200}));
}

TEST(PageSplitClassificationTools, FindsLeadersBetweenTexts) {
    // The text behind the leader may be 6 text heights away, but must stand beside it.
    const struct {
        int TextLeft;
        int TextTop;
        int Count;
    } cases[] = {{400, 100, 1}, {519, 100, 1}, {520, 100, 0}, {400, 103, 1}, {400, 104, 0}};
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        maker.AddLine({0, 90, 200, 110});
        maker.AddLine({test.TextLeft, test.TextTop, 560, test.TextTop + 20});
        const CSeparatorVariants separators{maker.AddSeparator<CDottedSeparator>({200, 100, 400, 104}),
            maker.AddSeparator<CBlackSeparator>({200, 100, 400, 104})};
        EXPECT_EQ(CountLeaders(maker.Area, separators), test.Count) << &test - cases;
    }
}

TEST(PageSplitClassificationTools, CountsLinesPartedFromTheirUnderlines) {
    Support::CAreaMaker maker;
    maker.AddLine({100, 100, 300, 120});
    maker.AddSeparator<CBlackSeparator>({100, 124, 300, 126});
    maker.AddSeparator<CBlackSeparator>({100, 128, 300, 130}); // belongs to the same line
    const CUnderlineExpert expert(maker.Context.GetPageObjects()->GetExtractedObjects());
    EXPECT_EQ(CountBrokenUnderlines(maker.Area, expert, CPageSimpleSplit(maker.Area, {121, 160}, false)), 1);
    EXPECT_EQ(CountBrokenUnderlines(maker.Area, expert, CPageSimpleSplit(maker.Area, {301, 340}, true)), 0);
}

}
