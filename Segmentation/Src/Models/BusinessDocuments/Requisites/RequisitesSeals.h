#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"

namespace Folian {

// Seals and signatures on the probability images of the page. Those that overlap are one.
CRequisitesArea::CSeals FindRequisitesSeals(const CRequisitesArea& area);

void RemoveSealsBelow(int limit, CRequisitesArea::CSeals& seals);

// Text inside a seal that was read badly.
void RemoveLinesCoveredBySeals(const CRequisitesArea::CSeals& seals, CRequisitesArea::CLineRefs& lines);

}
