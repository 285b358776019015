#include "Models/Columns/MultyColumn/KnownColumnSets.h"

#include "TestArea.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(KnownColumnSets, ComparesTheTextOfColumns) {
    Support::CPageMaker maker;
    const CSRect left(maker.AddColumn(100, 100, 700, 10));
    const CSRect right(maker.AddColumn(800, 100, 1500, 10));
    Support::CTestArea page(maker);
    page.Area.Measures = {20, 10, 10};
    const auto makeColumns = [](std::initializer_list<CSRect> rects) {
        CRegions columns;
        for (const CSRect& rect : rects)
            columns.Add(CreateRegion(rect));
        return columns;
    };
    CKnownColumnSets knownSets(page.Area);
    knownSets.Add(makeColumns({left, right}));

    CSRect withMargin = right;
    withMargin.InflateRect(10, 10);
    CSRect withoutLastLines = right;
    withoutLastLines.Bottom -= 40;
    CSRect farMargin = right;
    farMargin.Left -= 90; // more than a tenth of the whole
    EXPECT_TRUE(knownSets.Has(makeColumns({left, right})));
    EXPECT_TRUE(knownSets.Has(makeColumns({left, withMargin})));
    EXPECT_FALSE(knownSets.Has(makeColumns({left, withoutLastLines})));
    EXPECT_FALSE(knownSets.Has(makeColumns({left, farMargin})));
    EXPECT_FALSE(knownSets.Has(makeColumns({left})));
    EXPECT_FALSE(knownSets.Has(makeColumns({right, left})));
}
