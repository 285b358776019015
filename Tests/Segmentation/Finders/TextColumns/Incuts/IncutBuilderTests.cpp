#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/Incuts/IncutBuilder.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <climits>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

// With much on both sides a box has no side of its own: the noise behind it tells one, up to the edge of the column.
TEST(IncutBuilder, WidensBoxesOverNoise) {
    Support::CPageMaker page(1600, 1600);
    page.AddColumn(100, 400, 800, 10);
    page.AddPicture({1140, 420, 1500, 840});
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects = page.Build();
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1600));
    const Kst::CPtr<CRxycPage> rxycPage =
        new CRxycPage(area.Ptr(), pageObjects->GetExtractedObjects(), pageObjects->GetPageInfo(), {}, true);
    CExtractedLines lines;
    CTextColumnExtractor::ExtractInitialLines(
        area.Ptr(), pageObjects.Ptr(), rxycPage.Ptr(), false, false, false, lines);
    SortExtractedLines(lines);

    const CIncutsSearch search{*area, CSRect(0, 0, 1600, 1600), extractedObjects, &lines, 20, 100, INT_MAX, 2, 0,
        1u << IS_SeparatorBox | 1u << IS_NoiseCluster};
    CIncutCandidate candidate;
    candidate.Rect = CSRect(880, 390, 1100, 870);
    candidate.IsBar = true;
    candidate.IsBox = true;
    CTextColumnIncut incut;
    ASSERT_TRUE(CIncutBuilder(search).Build(candidate, IS_SeparatorBox, incut));
    EXPECT_EQ(incut.GetRect(), CSRect(880, 390, 1600, 870));
    EXPECT_TRUE(incut.IsRight());
    EXPECT_TRUE(incut.IsFromSeparatorBox());
}
