#include "AreaMaker.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/CompoundPage/PageAreaSplitterByComplexPicture.h"
#include "Segmentation/Models/Columns/MultyColumn/TestArea.h"
#include <gtest/gtest.h>
#include <PageKind.h>

using namespace Folian;
using namespace CompoundPageDocumentModelGenerator;

// The area has a million pixels and letters of 20.
TEST(PageAreaSplitterByComplexPicture, PartsLargePicturesOfADigitalPage) {
    Support::CPageMaker page(1000, 1000);
    page.Options.InfoKind = PIK_Digital;
    page.AddLine(100, 900, u"some words stand here");
    for (auto& word : page.Description.Words)
        word.Confidence = 100; // pictures are parted from sure text only
    const auto builtPage = page.Build();
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(builtPage.Ptr());
    const auto coverage = context.GetRxycPage()->CreateWholeCoverage(CQuality::WorstQuality, nullptr);
    const struct {
        int PictureSize;
        int CutDepth; // of a line at the left side of the picture
        bool IsSplit;
    } cases[] = {{324, 0, true}, {323, 0, false}, {400, 12, true}, {400, 13, false}, {1000, 0, false}};
    for (const auto& test : cases) {
        Support::CAreaMaker maker(page);
        const int left = test.PictureSize < 1000 ? 300 : 0;
        maker.AddWord(CSRect(left, left, left + test.PictureSize, left + test.PictureSize));
        if (test.CutDepth > 0)
            maker.AddLine(CSRect(200, 400, left + test.CutDepth, 420));
        EXPECT_EQ(CPageAreaSplitterByComplexPicture(context, *coverage).Split(maker.Area), test.IsSplit)
            << &test - cases;
        if (test.IsSplit) { // the picture comes first
            EXPECT_EQ(maker.Area.GetFirstChild()->GetRegion().GetArea(), test.PictureSize * test.PictureSize);
        }
    }
}
