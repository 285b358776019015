#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"
#include <optional>
#include <Separators.h>

namespace Folian {

using CRequisitesRules = Kst::CArray<const CBlackSeparator*>;

// The horizontal rules among the text, by bottom. Underlines are left out, lines to sign on stay.
CRequisitesRules FindRequisitesRules(const CRequisitesArea& area);

// Where the requisites end: the middle of the widest white gap when it begins under a seal.
std::optional<int> FindRequisitesEnd(
    const CRequisitesArea& area, const CRequisitesRules& rules, const CRequisitesArea::CSeals& seals);

}
