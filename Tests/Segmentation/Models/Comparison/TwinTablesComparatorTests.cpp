#include "Models/Comparison/TwinTablesComparator.h"
#include "Models/SpecialPages/TwinTablesModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

TEST(TwinTablesComparator, OneGoodTableInPlaceOfTwo) {
    const Support::CReadingsMaker readings;
    Scrivo::IPageObjects* const page = readings.Objects.Page.Ptr();
    const auto makeStructure = [](const CSRect& rect, CQuality quality = 1024) {
        const Kst::CPtr<CTableStructure> structure = Support::CTableMaker(rect).Make({}, {});
        structure->SetQuality(quality);
        structure->UpdateGrid();
        return structure;
    };
    const auto makeTable = [&](const CSRect& rect, CQuality quality = 1024) {
        const Kst::CPtr<CTableDocumentModelObject> table =
            CTableDocumentModelObject::Create(makeStructure(rect, quality).Ptr(), quality, true, page);
        table->CalculateTableInfo();
        return table;
    };
    const Kst::CPtr<CTwinTablesDocumentModelObject> twins = CTwinTablesDocumentModelObject::Create(
        makeStructure({100, 100, 500, 500}).Ptr(), makeStructure({500, 100, 900, 500}).Ptr(), page);
    twins->Calculate();
    const Kst::CPtr<CDocumentModelInstance> twinPage =
        new CTwinTablesModelInstance(readings.Context, twins.Ptr(), {}, {}, 900);
    const auto compare = [&](std::initializer_list<Support::CColumnMaker::CObject> objects) {
        return readings.Compare(CompareOneTableWithTwinTables, *readings.MakeColumn(objects), *twinPage);
    };
    EXPECT_EQ(compare({makeTable({100, 100, 900, 500})}), 32);
    EXPECT_EQ(compare({makeTable({100, 100, 900, 500}, 768)}), 16);
    EXPECT_EQ(compare({makeTable({100, 100, 900, 400})}), 16);
    EXPECT_EQ(compare({makeTable({100, 100, 900, 150})}), -32); // an eighth
    EXPECT_EQ(compare({makeTable({100, 100, 900, 300}), makeTable({100, 300, 900, 500})}), -32);
    EXPECT_EQ(compare({readings.Objects.MakeParagraph({100, 100, 900, 120}, 5)}), -32);
}
