#include "Models/Columns/MultyColumn/CrossingRules.h"

#include "Objects/Tables/TableDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include "TestArea.h"
#include <gtest/gtest.h>

using namespace Folian;

TEST(CrossingRules, BelongToTablesOfTheirLength) {
    const Support::CColumnMaker columnMaker;
    const Kst::CPtr<CTableDocumentModelObject> table = CTableDocumentModelObject::Create(
        Support::CTableMaker({200, 500, 950, 700}).Make({500}, {600}).Ptr(), 1024, true, columnMaker.Page.Ptr());
    table->CalculateTableInfo();
    const CTextColumns columns{columnMaker.MakeColumn({table.Ptr()})};
    const struct {
        CSRect Region;
        CSRect Rule;
        bool IsCrossing;
    } cases[] = {
        {{100, 80, 1500, 450}, {205, 390, 945, 393}, true},
        {{100, 80, 1500, 380}, {205, 390, 945, 393}, false}, // not in the region
        {{100, 80, 1500, 450}, {212, 390, 945, 393}, false}, // 10 shorter
        {{100, 80, 1500, 450}, {205, 250, 945, 253}, false}, // 240 away
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddHorzRule(test.Rule.Left, test.Rule.Top, test.Rule.Right);
        Support::CTestArea page(maker);
        page.Area.Measures = {20, 10, 10};
        EXPECT_EQ(HasRuleThroughColumns(page.Area, *CreateRegion(test.Region), columns), test.IsCrossing)
            << &test - cases;
    }
}
