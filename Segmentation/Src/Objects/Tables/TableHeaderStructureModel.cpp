/*
 * Turns header models, and sets of them, into readable names. The set version walks the bits and
 * asks the single version for each name, so both depend on the order of the enumeration.
 */
#include "Objects/Tables/TableHeaderStructureModel.h"

#include <Errors.h>

namespace Folian {

Kst::CUnicodeString GetTableHeaderStructureModelName(TTableHeaderStructureModel model) {
    // The order must follow the enumeration, shifted by one because THM_UnModeled is -1 and takes
    // index 0.
    static constexpr const char16_t* names[] = {u"UnModeled", u"Empty", u"Explicit", u"Dendritic",
        u"WithRowOfColumnNumbers", u"WithFullWidthUpperCell", u"VexlorModel"};
    Kst::Check(model >= THM_UnModeled && model < TableHeaderStructureModelsCount);
    return names[model + 1];
}

// THM_UnModeled has no bit and cannot appear here. The set 5 has bits 0 and 2 and gives "Empty,
// Dendritic"; an empty set gives an empty string.
Kst::CUnicodeString GetTableHeaderStructureModelNames(unsigned models) {
    Kst::CUnicodeString names;
    for (int i = 0; i < TableHeaderStructureModelsCount; i++) {
        if ((models & 1u << i) == 0)
            continue;
        if (!names.IsEmpty())
            names += u", ";
        names += GetTableHeaderStructureModelName(static_cast<TTableHeaderStructureModel>(i));
    }
    return names;
}

}
