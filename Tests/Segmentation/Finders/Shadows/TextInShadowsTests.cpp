#include "Finders/Shadows/ShadowExpert.h"
#include "Finders/Shadows/TextInShadows.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(TextInShadows, BelongsToTheDocumentUnlessItIsOfTheFacingPage) {
    const CSRect documentRect(300, 100, 1000, 900);
    CShadowOnDocument document;
    document.Region = CreateRegion(documentRect);
    document.Sheet = CreateRegion(Kst::CRect(0, 0, 1400, 1200));
    document.FacingTextRect = {0, 500, 200, 700};
    const struct {
        int Left;
        int BaseLine;
        bool IsLight;
        bool IsKept;
        CSRect Panel = {};
    } cases[] = {
        {1100, 400, true, true}, {1100, 400, true, true, {1050, 300, 1300, 700}}, {1100, 400, false, false},
        {500, 1100, true, true}, {210, 600, true, true}, {190, 600, true, false},
        {190, 300, true, false}, // above the strip that was found
        {1410, 400, true, false}, // off the sheet
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(320, 150, 980, 10);
        maker.AddDarkArea(test.Panel);
        const CSRect word(maker.AddLine(test.Left, test.BaseLine, u"word"));
        maker.Description.Words.back().IsInverted = test.IsLight;
        CSRect expected = documentRect;
        if (test.IsKept) {
            expected.UnionRect(word);
            expected.UnionRect(test.Panel);
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        EXPECT_TRUE(
            CreateRegionWithText(*page->GetExtractedObjects(), document)->Equals(*CreateRegion(Kst::CRect(expected))))
            << &test - cases;
    }
}
