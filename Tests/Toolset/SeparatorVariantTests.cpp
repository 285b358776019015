/*
 * Tests a variant that points to a separator of one of several kinds: its queries, its comparison
 * by pointer, the collecting of variants from a page and the test for parallel lines that lie
 * apart. The collecting functions append to a list that the caller passes in, so the list is
 * emptied between independent checks. Variants refer to separators held elsewhere, which therefore
 * have to outlive them.
 */
#include <SeparatorVariant.h>

#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <vector>

#include "Support/Exceptions.h"
#include "Support/PageMaker.h"

using namespace Folian;

TEST(SeparatorVariant, TellsWhatItsSeparatorIs) {
    const CBlackSeparator black(CSRect(-3, 10, 0, 50), true, CQuality(700));
    const CWhiteSeparator white(CSRect(-3, 10, 0, 50), true, CQuality(300));
    const CSeparatorVariant variant = &black;
    EXPECT_EQ(variant.GetKind(), SK_Black);
    EXPECT_EQ(variant.GetBlackSeparator(), &black);
    EXPECT_TRUE(variant.IsVertical());
    EXPECT_EQ(variant.GetQuality(), CQuality(700));
    // (-3 + 0) / 2 is -1.5, which gives -1 here; rounding down would give -2.
    EXPECT_EQ(variant.GetCenterX(), -1); // towards zero
    EXPECT_EQ(variant.GetCenterY(), 30);
    EXPECT_EQ(variant.GetWidth(), 3);
    EXPECT_EQ(variant.GetHeight(), 40);
    EXPECT_EQ(CSeparatorVariant(&white).GetQuality(), CQuality(300));

    // A getter of another kind, a query of an empty variant and a null separator each raise an
    // internal error instead of giving a result.
    EXPECT_TRUE(Support::IsInternalError([&] { variant.GetWhiteSeparator(); }));
    EXPECT_TRUE(Support::IsInternalError([] { CSeparatorVariant().GetQuality(); }));
    EXPECT_TRUE(Support::IsInternalError([] { CSeparatorVariant().GetBlackSeparator(); }));
    EXPECT_TRUE(Support::IsInternalError([] { CSeparatorVariant(static_cast<const CBlackSeparator*>(nullptr)); }));
}

TEST(SeparatorVariant, IsFoundByIdentity) {
    const CSRect rect(0, 0, 100, 2);
    const CBlackSeparator separator(rect, false);
    // Equal to the first in rectangle and direction, so the address is what tells them apart.
    const CBlackSeparator twin(rect, false);
    const Kst::CArray<CSeparatorVariant> variants = {CSeparatorVariant(), &separator};
    EXPECT_TRUE(ContainsSeparatorVariant(variants, &separator));
    // An empty variant is found as well, since the list has an empty entry.
    EXPECT_TRUE(ContainsSeparatorVariant(variants, CSeparatorVariant()));
    EXPECT_FALSE(ContainsSeparatorVariant(variants, &twin));
}

TEST(SeparatorVariant, CollectsSeparatorsOfPage) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 700, 12);
    maker.AddColumn(900, 100, 1500, 12);
    maker.AddHorzRule(100, 800, 1500);
    maker.AddVertRule(50, 100, 700);
    maker.Options.HorzGradientSeparators.Add(CSRect(100, 900, 1500, 903));
    maker.Options.VertGradientSeparators.Add(CSRect(1550, 100, 1553, 700));
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    const CSRect pageRect = objects.GetPageRect();
    // Without a vertical white separator on the page, the SK_White expected below could not
    // appear, whatever the collecting does.
    ASSERT_FALSE(objects.GetVertWhiteSeparators().IsEmpty());

    // Folds neighbours of the same kind into one entry, so the result shows the order of the
    // groups and not how many separators each has. A kind that came back after another one would
    // appear twice.
    const auto getKinds = [](const Kst::CArray<CSeparatorVariant>& variants, bool isVertical) {
        std::vector<int> kinds;
        for (const CSeparatorVariant& variant : variants) {
            EXPECT_EQ(variant.IsVertical(), isVertical);
            if (kinds.empty() || kinds.back() != variant.GetKind())
                kinds.push_back(variant.GetKind());
        }
        return kinds;
    };
    Kst::CArray<CSeparatorVariant> variants;
    CollectSeparatorVariants(objects, pageRect, false, true, true, true, true, variants);
    EXPECT_EQ(getKinds(variants, false), (std::vector<int>{SK_Black, SK_Gradient}));
    variants.DeleteAll();
    CollectSeparatorVariantsOfSecondSet(objects, pageRect, true, false, true, true, variants);
    EXPECT_EQ(getKinds(variants, true), (std::vector<int>{SK_Black, SK_Gradient, SK_White}));
    variants.DeleteAll();
    // The listed kinds choose what is collected but not its order: white is named first, yet black
    // comes first. SK_None adds nothing.
    CollectSeparatorVariantsOfSecondSet(objects, pageRect, {SK_White, SK_None, SK_Black}, variants);
    EXPECT_EQ(getKinds(variants, true), (std::vector<int>{SK_Black, SK_White}));

    // What is in the list stays there, and a separator that only touches the rectangle is not found.
    const int count = variants.Size();
    CollectSeparatorVariantsOfFirstSet(objects, CSRect(100, 903, 1500, 1000), true, true, true, variants);
    EXPECT_EQ(variants.Size(), count);
    // The gradient covers rows 900 to 902, as its bottom of 903 is exclusive. A rectangle from row
    // 902 shares one row with it, one from 903 shares none.
    CollectSeparatorVariantsOfFirstSet(objects, CSRect(100, 902, 1500, 1000), false, false, true, variants);
    EXPECT_EQ(variants.Size(), count + 1);
}

TEST(SeparatorVariant, TellsParallelLinesApart) {
    const CSRect line(100, 50, 300, 52);
    const auto areApart = [&](const CSRect& other, int tolerance, int distance) {
        const bool result = AreRectsParallelAndApart(line, other, false, tolerance, distance);
        // The same turned by a quarter.
        const auto turn = [](const CSRect& rect) { return CSRect(rect.Top, rect.Left, rect.Bottom, rect.Right); };
        // Swapping X and Y in both rectangles and flipping the direction must leave the answer as
        // it was.
        EXPECT_EQ(AreRectsParallelAndApart(turn(line), turn(other), true, tolerance, distance), result);
        return result;
    };
    // The lines are 20 apart, counted from row 50 to row 70 and not across the 18 white rows
    // between them. The distance has to exceed the limit: 20 > 19 passes, 20 > 20 does not. Starts
    // and ends differ by 4, which is below the tolerance of 5.
    EXPECT_TRUE(areApart(CSRect(104, 70, 296, 72), 5, 19));
    EXPECT_FALSE(areApart(CSRect(104, 70, 296, 72), 5, 20)); // too near
    EXPECT_FALSE(areApart(CSRect(105, 70, 300, 72), 5, 19)); // the starts differ too much
    EXPECT_FALSE(areApart(CSRect(100, 70, 305, 72), 5, 19)); // the ends do
    // A line is 0 away from itself, so it takes a negative limit to pass. Its ends differ by 0,
    // which must still be less than the tolerance: 1 will do, 0 will not.
    EXPECT_TRUE(areApart(line, 1, -1));
    EXPECT_FALSE(areApart(line, 0, -1));

    const CBlackSeparator horizontal(line, false);
    const CBlackSeparator vertical(line, true);
    // The rectangles are equal and would pass with these limits, so the refusal comes from the
    // different directions.
    EXPECT_FALSE(AreSeparatorsParallelAndApart(&horizontal, &vertical, 5, -1));
    EXPECT_TRUE(AreSeparatorsParallelAndApart(&horizontal, &horizontal, 5, -1));
}
