/*
 * Checks that a column loses quality when its lines run across a cut of the page. The drawn page
 * has two columns with white between them, and its coverage is kept as one block. Made paragraphs
 * are then scored against that coverage with CalculateRxycPageQuality.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include "Support/ColumnMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Refuses each division, so that the coverage stays a single block, which the test asserts before
// it scores anything.
class CKeepsPageWhole : public CRxycBlockDivisionRule {
public:
    bool IsDivisionAllowed(const CRxycBlock&) const override { return false; }
};

}

// The page is cut at x 760 to 840.
TEST(TextColumnPageCuts, LinesAcrossACutContradictIt) {
    Support::CPageMaker pageMaker;
    pageMaker.AddColumn(100, 100, 760, 15);
    pageMaker.AddColumn(840, 100, 1500, 15);
    const auto rxycPage = Support::CreateRxycPage(pageMaker);
    const CKeepsPageWhole rule;
    const auto coverage = rxycPage->CreateWholeCoverage(CQuality::WorstQuality, &rule);
    ASSERT_EQ(coverage->GetBlocks().Size(), 1);

    struct CCase {
        CSRect FirstLine;
        int LinesCount;
        int Quality;
    };
    const Support::CColumnMaker maker;
    const CTextColumnQualityCalculator calculator(pageMaker.Build().Ptr(), false);
    // Lines that end at 760 stay on one side of the cut. Each line of 20 pixels that runs on to
    // 1500 costs 128, so 4 leave 512 and 8 leave nothing. Five lines with letters of 100 pixels
    // cost 269 instead of 640.
    for (const CCase& i :
        {CCase{{100, 110, 760, 130}, 10, 1024}, {{100, 110, 1500, 130}, 1, 896}, {{100, 110, 1500, 130}, 4, 512},
            {{100, 110, 1500, 130}, 8, 0}, {{100, 110, 1500, 210}, 5, 755}}) { // letters too large for such columns
        const auto column = maker.MakeColumn({maker.MakeParagraph(i.FirstLine, i.LinesCount)});
        EXPECT_EQ(calculator.CalculateRxycPageQuality(*coverage, *column), i.Quality)
            << i.FirstLine.Right << " " << i.LinesCount;
    }
}
