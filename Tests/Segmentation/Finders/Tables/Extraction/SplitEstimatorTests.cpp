#include "Finders/Tables/Extraction/SplitEstimator.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

// What a band at the right of three rows, 60 pixels high each, says with words of these tops in it.
CEdgeCandidate estimate(const std::vector<int>& tops) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    Support::CTableMaker maker({100, 100, 500, 280});
    maker.Kind = SPK_WhiteGap;
    maker.HasBorders = false;
    const Kst::CPtr<CTableStructure> table = maker.MakeFromSplits({},
        {new CSplitPoint(false, CSRect(100, 145, 500, 175), SPK_WhiteGap),
            new CSplitPoint(false, CSRect(100, 205, 500, 235), SPK_WhiteGap)});
    Kst::CArray<Kst::CPtr<CWordFragment>> words;
    Kst::CArray<const CWordFragment*> wordPtrs;
    for (const int top : tops) {
        words.Add(new CWordFragment(CSRect(550, top, 700, top + 20)));
        words.Last()->SetQuality(CQuality::BestQuality);
        wordPtrs.Add(words.Last().Ptr());
    }
    CEdgeCandidate result;
    EstimateBand(*page->GetExtractedObjects(), *table, CSRect(500, 100, 800, 280), wordPtrs, false, false, result);
    return result;
}

}

TEST(SplitEstimator, RatesRowsThatGoOn) {
    const CEdgeCandidate inRows = estimate({115, 180, 245});
    EXPECT_GT(inRows.Score, 0);
    const CEdgeCandidate onCuts = estimate({150, 210});
    EXPECT_LT(onCuts.Score, 0);
    // Without text there is room, but nothing that the cuts would part.
    EXPECT_LT(estimate({}).Score, inRows.Score);
}
