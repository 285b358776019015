/*
 * Rates how well a single table of one instance can replace the twin tables of the other one. For
 * each pair of twin tables, rateAgainstTwinTables passes the tables of the opposite instance to
 * rateTables and adds up the votes. CompareOneTableWithTwinTables hands this rating to
 * CompareRates.
 */
#include "Models/Comparison/TwinTablesComparator.h"

#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/SpecialPages/TwinTablesModelInstance.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxVotes = 32;
constexpr int MinCommonPart = 8; // one of so many of the twin tables' area

// A drawn table may have been found as a group of framed cells, too.
struct CTable {
    CSRect Rect;
    CQuality Quality;
};

// Both kinds go into one list, so rateTables treats them alike.
Kst::CArray<CTable> collectTables(const CInstance& instance) {
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance.GetObjects(objects);
    Kst::CArray<const CTableDocumentModelObject*> tableObjects;
    CollectModelObjects(objects, MOT_Table, tableObjects);
    Kst::CArray<const CIndependentCellsAgglomerate*> agglomerates;
    CollectModelObjects(objects, MOT_IndependentCellsAgglomerate, agglomerates);
    Kst::CArray<CTable> tables;
    for (const CTableDocumentModelObject* table : tableObjects)
        tables.Add({table->GetRect(), table->GetQuality()});
    for (const CIndependentCellsAgglomerate* agglomerate : agglomerates)
        tables.Add({agglomerate->GetRect(), agglomerate->GetQuality()});
    return tables;
}

// Rates a single good table in place of the two.
int rateTables(const Kst::CArray<CTable>& tables, const CSRect& twinRect) {
    const CTable* found = nullptr;
    for (const CTable& table : tables) {
        // Ignores tables that cover an eighth of the twin area or less: with an area of 800, the
        // common part must exceed 100.
        if (IntersectRects(table.Rect, twinRect).Area() <= twinRect.Area() / MinCommonPart)
            continue;
        // A second table of that size means that there is no single one in place of the two.
        if (found != nullptr)
            return -MaxVotes;
        found = &table;
    }
    if (found == nullptr)
        return -MaxVotes;
    const CQuality coverage(IntersectRects(found->Rect, twinRect).Area(), twinRect.Area());
    // Shifts the scale to run from -32 to 32: full quality and a coverage of 3/4 give 48 - 32 =
    // 16, and a product of one half gives 0.
    return ToVotes(found->Quality * coverage, 2 * MaxVotes) - MaxVotes;
}

int rateAgainstTwinTables(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    Kst::CArray<const CTwinTablesModelInstance*> twinInstances;
    CollectModelInstances(other, twinInstances);
    // Without twin tables there is nothing to replace, and a lack of tables must not count against
    // the instance.
    if (twinInstances.IsEmpty())
        return 0;
    const Kst::CArray<CTable> tables = collectTables(instance);
    int votes = 0;
    for (const CTwinTablesModelInstance* twinInstance : twinInstances)
        votes += rateTables(tables, twinInstance->GetTwinTables().GetRect());
    return votes;
}

}

int CompareOneTableWithTwinTables(const CInstancesComparison& comparison) {
    return CompareRates<rateAgainstTwinTables>(comparison);
}

}
