#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

class CFoundTableBlock;
class CTextColumnDocumentModelObject;

// Speaks for the reading whose tables the other one cuts into pieces or does not find. A cut that passes cleanly
// through a table speaks against it.
int CompareByBrokenTables(const CInstancesComparison& comparison);

// How much the columns of text that another reading found cut a table. Negative when it rather is these columns.
int RateTableCutByColumns(const CInstancesComparisonContext& context, const CFoundTableBlock& table,
    const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& columns);

// The same for the areas of a page that were read one by one.
int RateTableCutByAreas(const CInstancesComparisonContext& context, const CFoundTableBlock& table,
    const Image::IRegion& pageArea, const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& areas);

}
