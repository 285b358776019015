/*
 * Draws small artificial pages and checks the blocks that a CRxycPage makes from them. The first
 * test reads the root block of a limited area, the second the blocks of the whole coverage, where
 * light text on a dark ground must get a block of its own. Both compare with the rectangles that
 * the page maker returned for the text.
 */
#include "Separators/RxycBlock.h"
#include "Separators/RxycCoverage.h"
#include "Separators/RxycPage.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

Kst::CPtr<CRxycPage> createPage(const Support::CPageMaker& maker, const Kst::CRect& area = {0, 0, 1600, 1200}) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    return new CRxycPage(CreateRegion(area).Ptr(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
}

}

TEST(RxycPage, RootBlockHoldsTheTextOfTheArea) {
    Support::CPageMaker maker;
    const Kst::CRect column = maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(900, 100, 1500, 8);
    // The area ends at 800, so the column from 900 to 1500 must leave no trace in the root block.
    const Kst::CPtr<CRxycPage> page = createPage(maker, {0, 0, 800, 1200});
    const CRxycBlock& root = page->GetRootBlock();
    EXPECT_EQ(root.GetRect(), CSRect(column));
    EXPECT_EQ(root.GetContentRect(), CSRect(column));
    EXPECT_FALSE(root.GetWordFragments().IsEmpty());
    EXPECT_GT(root.GetTextHeight(), maker.TextSize);
    EXPECT_GT(root.GetLineGap(), 0);
    EXPECT_GT(root.GetWordGap(), 0);
}

TEST(RxycPage, InvertedZonesComeOutOfTheBlockAroundThem) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 900, 4);
    maker.AddDarkArea({300, 320, 700, 420});
    const Kst::CRect title = maker.AddLine(320, 380, u"Light letters");
    maker.AddColumn(100, 440, 900, 4);
    const Kst::CPtr<CRxycPage> page = createPage(maker);
    const Kst::CPtrOwner<CRxycCoverage> coverage = page->CreateWholeCoverage(CQuality::WorstQuality, nullptr);
    // The block of the zone has to come first, since the loop below measures all the blocks
    // against it and lets no other one touch the title.
    const CRxycBlock& zoneBlock = *coverage->GetBlocks().First();
    EXPECT_EQ(zoneBlock.GetRect(), CSRect(title));
    EXPECT_EQ(zoneBlock.GetWordFragments().Size(), 2);
    for (const CRxycBlock* block : coverage->GetBlocks()) {
        EXPECT_EQ(block->HasFlag(RBF_Inverted), block == &zoneBlock);
        EXPECT_TRUE(block == &zoneBlock || !block->GetRegion()->IntersectsRect(title));
    }
}
