#include "Finders/Tables/Extraction/TableSides.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

// The bottom of a table comes to rest on the rule below its last row, or else in the white. A line drawn through the tails
// of the letters only underlines the text, unless it goes on beside it.
TEST(TableSides, RestOnRulesButNotOnUnderlines) {
    constexpr int BaseLine = 500;
    const struct {
        int RuleTop; // 0: none
        int Bottom;
        int LengthInTexts = 1;
    } cases[] = {{0, 519}, {BaseLine + 12, BaseLine + 14}, {BaseLine + 4, 519}, {BaseLine + 4, BaseLine + 6, 3}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect text = maker.AddLine(200, BaseLine, u"going by quay");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        if (test.RuleTop != 0)
            const_cast<CBlackSeparators&>(page->GetExtractedObjects()->GetHorzBlackSeparators())
                .AddObject(new CBlackSeparator(
                    CSRect(text.Left, test.RuleTop, text.Left + test.LengthInTexts * text.Width(), test.RuleTop + 2),
                    false, CQuality::BestQuality));
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
        const CFoundTablesAnalyzer analyzer(*area, page.Ptr(), nullptr, {});
        CSRect table(180, 300, 800, text.Bottom);
        CTableSides(analyzer).Settle(table, TCS_Bottom);
        EXPECT_EQ(table.Bottom, test.Bottom) << test.RuleTop << " " << test.LengthInTexts;
    }
}
