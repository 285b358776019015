/*
 * Checks how readings made of pictures compare with readings that hold a table. Two helpers build
 * the rivals, a page with one picture and a table without inner splits, and the tests move the
 * picture around a table that stays in place. The first test passes the picture page first and the
 * second the table page, so a negative vote speaks for the table in one and for the picture in the
 * other.
 */
#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Comparison/ComplexPicturesComparator.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CPtr<CDocumentModelInstance> makePage(const Support::CReadingsMaker& readings, const CSRect& pictureRect) {
    CComplexPicturesDocumentModelInstance::CContent content;
    content.Pictures.Add(
        CPictureDocumentModelObject::Create(CreateRegion(pictureRect).Ptr(), readings.Context.GetPageObjects(), true));
    // Needs the picture just added, so it must run before content is moved into the instance.
    content.Pictures.Last()->UpdateRect();
    return new CComplexPicturesDocumentModelInstance(readings.Context, std::move(content), 1024);
}

// The structure gets its quality and grid before the table object is created from it, and the
// table info is calculated last.
Kst::CPtr<CTableDocumentModelObject> makeTable(const Support::CReadingsMaker& readings, const CSRect& rect) {
    const Kst::CPtr<CTableStructure> structure = Support::CTableMaker(rect).Make({}, {});
    structure->SetQuality(1024);
    structure->UpdateGrid();
    const Kst::CPtr<CTableDocumentModelObject> table =
        CTableDocumentModelObject::Create(structure.Ptr(), 1024, true, readings.Context.GetPageObjects());
    table->CalculateTableInfo();
    return table;
}

}

TEST(ComplexPicturesComparator, TablesBesideThePicturesAreLost) {
    const Support::CReadingsMaker readings;
    const Kst::CPtr<CDocumentModelInstance> tablePage =
        readings.MakeColumn({makeTable(readings, {100, 100, 900, 500})});
    const auto compare = [&](const CSRect& picture) {
        return readings.Compare(CompareComplexPicturesWithTables, *makePage(readings, picture), *tablePage);
    };
    EXPECT_EQ(compare({100, 600, 900, 900}), -32);
    // This picture lies wholly inside the table, while the one before began at 600, below the
    // table's end at 500.
    EXPECT_EQ(compare({300, 200, 500, 400}), 0); // the table has a part of the picture
    EXPECT_EQ(readings.Compare(CompareComplexPicturesWithTables, *tablePage, *tablePage), 0);
}

// Shares its suite name with other tests of this comparator. They must all use TEST, as gtest does
// not let TEST and TEST_F mix in one suite.
TEST(BrokenTablesComparator, PicturesThatCutTables) {
    const Support::CReadingsMaker readings;
    const Kst::CPtr<CDocumentModelInstance> tablePage =
        readings.MakeColumn({makeTable(readings, {100, 100, 900, 500})});
    const auto compare = [&](const CSRect& picture) {
        return readings.Compare(CompareByBrokenTables, *tablePage, *makePage(readings, picture));
    };
    EXPECT_EQ(compare({100, 600, 900, 900}), 0);
    EXPECT_EQ(compare({50, 50, 950, 550}), 0); // covers it
    // The picture runs from 200 to 700 and so crosses the table's lower border at 500, leaving
    // parts of the table on both sides.
    EXPECT_EQ(compare({300, 200, 500, 700}), -15); // a perfect picture over a table without lines
}
