#include "Finders/Charts/Bars/OptimalBarsFinder.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <Support/PageMaker.h>

using namespace Folian;

// Bars of 60 pixels. The gaps between them suggest other widths too.
TEST(OptimalBarsFinder, PairsTheSidesOfBars) {
    Support::CPageMaker maker;
    for (int i = 0; i < 6; i++) {
        const int left = 200 + 160 * i;
        const int top = 600 - 60 * (i % 4);
        maker.AddBlackRect({left + 4, top, left + 56, 798});
        maker.Options.VertGradientSeparators.Add({left, top, left + 2, 800});
        maker.Options.VertGradientSeparators.Add({left + 58, top, left + 60, 800});
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CBarChartCandidate candidate{{200, 400, 1060, 800}, {true, false, 800}};
    Kst::CArray<CBarsHypothesis> hypotheses;
    ASSERT_TRUE(COptimalBarsFinder(page->GetExtractedObjects(), true).Find(candidate, hypotheses));
    const auto hypothesis = std::find_if(hypotheses.begin(), hypotheses.end(),
        [](const CBarsHypothesis& other) { return std::abs(other.BarWidth - 60) <= 8; });
    ASSERT_NE(hypothesis, hypotheses.end());
    ASSERT_EQ(hypothesis->Bars.Size(), 6);
    for (const CSRect& bar : hypothesis->Bars)
        EXPECT_EQ(bar.Width(), 60);
}
