#include "Finders/TextColumns/TextBesideTable.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

using namespace Folian;

TEST(TextBesideTable, GoesOnUntilOtherTextComesNear) {
    Support::CPageMaker maker{1600, 1200};
    const CSRect table(100, 400, 700, 490);
    maker.AddLine(100, 420, u"Header");
    const Kst::CRect above = maker.AddLine(1100, 360, u"Contents");
    maker.AddLine(1100, 420, u"Properties");
    const Kst::CRect below = maker.AddLine(1100, 480, u"Methods");
    maker.AddColumn(100, below.Bottom + 30, 1500, 4);
    const auto find = [&table](const Kst::CPtr<Scrivo::IPageObjects>& page, int minGap) {
        return FindTextBesideTable(
            *CreateRegion(Kst::CRect(0, 0, 1600, 1200)), *page->GetExtractedObjects(), table, minGap);
    };
    EXPECT_EQ(find(maker.Build(), 40), CSRect(900, above.Top, 1600, below.Bottom));
    EXPECT_TRUE(find(maker.Build(), 401).IsEmpty());
}
