/*
 * Draws pages with a main column, with or without a narrow strip of cut lines at the edge of the
 * scan, and checks what is reported as text of another page. Every test hands its maker to
 * findAnotherPage, which extracts the page's own kernel first and then searches beside it. The
 * result is an object even when nothing is found: its Rect is then empty and its Quality
 * undefined.
 */
#include "Finders/Shadows/AnotherPageTextKernelExtractor.h"
#include "Finders/Shadows/ShadowTextKernelExtractor.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CPtrOwner<CAnotherPageTextKernel> findAnotherPage(const Support::CPageMaker& maker) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    IExtractedObjects& objects = *page->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(objects.GetPageRect());
    Kst::CPtr<CLineFragments> horizontalLines, verticalLines;
    // This call has to come first: it fills both line lists, and the second extractor takes them
    // together with the kernel and its text height.
    const auto ownKernel = CShadowTextKernelExtractor(*area, 0, false, objects, *page->GetPageInfo())
                               .Extract(horizontalLines, verticalLines);
    return CAnotherPageTextKernelExtractor(
        {*ownKernel, *area, 0, false, false, ownKernel->TextHeight, *horizontalLines, *verticalLines}, objects,
        *page->GetPageInfo())
        .Extract();
}

}

TEST(AnotherPageTextKernelExtractor, FindsCutLinesAtTheEdgeOfTheScan) {
    for (const bool isLeft : {true, false}) {
        Support::CPageMaker maker;
        maker.AddColumn(isLeft ? 400 : 100, 200, isLeft ? 1500 : 1200, 14);
        Kst::CRect strip;
        for (int i = 0; i < 14; i++)
            strip.UnionRect(maker.AddLine(isLeft ? 12 : 1520, 250 + i * maker.GetLineStep(), u"nnd"));
        const auto found = findAnotherPage(maker);
        EXPECT_EQ(found->IsLeft, isLeft);
        EXPECT_GT(found->Quality, 512);
        EXPECT_TRUE(found->HasConfidentText);
        EXPECT_TRUE(found->Rect.IncludesRect(CSRect(strip)));
        // One text height of slack is allowed, so a rectangle that spreads into the column fails.
        EXPECT_LE(found->Rect.Width(), strip.Width() + found->TextHeight);
    }
}

TEST(AnotherPageTextKernelExtractor, FindsNothingBesideOneColumn) {
    Support::CPageMaker maker;
    maker.AddColumn(400, 200, 1400, 14);
    const auto found = findAnotherPage(maker);
    EXPECT_TRUE(found->Rect.IsEmpty());
    EXPECT_FALSE(found->Quality.IsDefined());
}

// The text is 37 pixels high, and its kernels reach 5 pixels beyond it on both sides.
TEST(AnotherPageTextKernelExtractor, IsSurerTheWiderTheGapAndTheNearerTheEdge) {
    // Left scales the quality. A strip at 30 has its kernel at 25, which leaves 86 of the 111
    // pixels in three heights: 982 becomes 760, and 1024 becomes 793. At 116 the kernel begins at
    // 111 and nothing is left.
    const struct {
        int Left;
        int Gap;
        int FoldLength;
        int Quality;
    } cases[] = {
        {0, 120, 0, 0}, // as wide as three heights
        {0, 150, 0, 290}, {0, 200, 0, 982}, // nearly five
        {30, 200, 0, 760}, {116, 200, 0, 0}, // a strip that begins three heights inside is a column
        {0, 60, 700, 1024}, {0, 60, 262, 512}, {30, 60, 700, 793}, // a fold along at least 3/4 of a narrow gap
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        Kst::CRect strip;
        for (int i = 0; i < 14; i++)
            strip.UnionRect(maker.AddLine(test.Left, 250 + i * maker.GetLineStep(), u"nnd"));
        maker.AddColumn(strip.Right + test.Gap, 200, 1500, 14);
        if (test.FoldLength > 0)
            maker.AddVertRule(strip.Right + test.Gap / 2, 200, 200 + test.FoldLength, 4);
        const auto found = findAnotherPage(maker);
        // An empty result has no defined quality to read, so it counts as 0. The pointer
        // difference prints the index of the failing case.
        EXPECT_EQ(found->Rect.IsEmpty() ? 0 : found->Quality.GetValue(), test.Quality) << &test - cases;
    }
}
