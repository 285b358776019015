#include "Finders/Charts/Bars/BarsRestorer.h"

#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <Support/PageMaker.h>

using namespace Folian;

// Three lines one bar apart make two bars. One is closed by two lines, of which the farther one counts.
TEST(BarsRestorer, CutsARectangleAlongItsDividers) {
    Support::CPageMaker maker;
    for (const int left : {100, 120, 140})
        maker.Options.VertGradientSeparators.Add({left, 300, left + 2, 500});
    maker.Options.HorzGradientSeparators.Add({100, 320, 122, 324});
    maker.Options.HorzGradientSeparators.Add({100, 400, 122, 404});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CBarsRestorer restorer(page->GetExtractedObjects());
    const CBarsBase base{true, false, 500};
    Kst::CArray<CSRect> bars;
    ASSERT_TRUE(restorer.RestoreFromRect({95, 300, 150, 500}, 20, base, {0, 0, 900, 900}, bars));
    ASSERT_EQ(bars.Size(), 2);
    EXPECT_EQ(bars[0], CSRect(101, 322, 121, 500));
    EXPECT_EQ(bars[1], CSRect(121, 489, 141, 500)); // without a cap half a width high
    EXPECT_FALSE(restorer.RestoreFromRect({95, 300, 114, 500}, 20, base, {0, 0, 900, 900}, bars)); // too narrow
}
