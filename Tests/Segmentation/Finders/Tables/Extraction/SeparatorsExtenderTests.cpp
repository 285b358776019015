/*
 * Checks where the extender puts a new left side for a table whose rules reach out beyond it. The
 * rules go straight into the extracted objects of the page before the analyzer is made. The
 * outcome is read from the rectangles that the analyzer has on record as analysed, not from the
 * list of new tables.
 */
#include "Finders/Tables/Extraction/SeparatorsExtender.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

// Rules run through a table and end at the left of it. The new side lies where most of them end.
TEST(SeparatorsExtender, GoesToWhereMostRulesEnd) {
    // Ends 170 to 173 outnumber 150, 152 and 153 by four to three, which gives 169. With only 170
    // and 171 against those three, the side goes to 150.
    const struct {
        std::vector<int> Ends;
        int Side; // -1: none
    } cases[] = {{{150, 170, 152, 171, 153, 172, 173}, 169}, {{150, 170, 152, 171, 153}, 150}, {{150, 170}, -1},
        {{150}, -1}, {{197, 198}, -1}};
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(600, 400, 72).Build();
        auto& rules = const_cast<CBlackSeparators&>(page->GetExtractedObjects()->GetHorzBlackSeparators());
        int top = 120;
        for (const int end : test.Ends) {
            rules.AddObject(new CBlackSeparator(CSRect(end, top, 380, top + 1), false, CQuality::BestQuality));
            top += 20;
        }
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 600, 400));
        const Kst::CPtr<IPageRecognizer> recognizer = new Support::CFakeRecognizer;
        CFoundTablesAnalyzer analyzer(*area, page.Ptr(), recognizer.Ptr(), {});
        CFoundTable table;
        table.Structure = Support::CTableMaker({200, 100, 400, 300}).Make({300}, {200});
        CFoundTables newTables;
        CSeparatorsExtender(analyzer).ExtendHorizontally(table, newTables);
        int side = -1;
        // The search does not stop at a match, so the rightmost matching x counts.
        for (int x = 0; x < 200; x++) {
            if (analyzer.IsAnalysed({x, 98, 400, 301}, 0, 2))
                side = x;
        }
        EXPECT_EQ(side, test.Side) << test.Ends.size();
    }
}
