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

// White space that ends in a line of the incut takes the whole line in, unless the line goes on beyond the white space.
TEST(IncutBuilder, TakesInWholeLines) {
    for (const bool isLineGoingOn : {false, true}) {
        Support::CPageMaker page(1600, 1600);
        page.AddColumn(100, 400, 800, 4);
        Kst::CRect lastWord;
        for (int i = 0; i < 5; i++)
            lastWord = page.AddLine(1100, 460 + 50 * i, u"harbour");
        if (isLineGoingOn)
            page.AddLine(100, 660, u"boats and bridges");
        const Kst::CPtr<Scrivo::IPageObjects> pageObjects = page.Build();
        const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1600));
        const CIncutsSearch search{*area, CSRect(0, 0, 1600, 1600), *pageObjects->GetExtractedObjects(), nullptr, 20,
            100, INT_MAX, 2, 0, 1u << IS_WhiteSeparator};
        CIncutCandidate candidate;
        candidate.Side = IS_Right;
        candidate.Rect = CSRect(900, 380, 1000, (lastWord.Top + lastWord.Bottom) / 2);
        CTextColumnIncut incut;
        ASSERT_TRUE(CIncutBuilder(search).Build(candidate, IS_WhiteSeparator, incut));
        EXPECT_EQ(incut.GetRect().Bottom, isLineGoingOn ? candidate.Rect.Bottom : lastWord.Bottom);
    }
}
