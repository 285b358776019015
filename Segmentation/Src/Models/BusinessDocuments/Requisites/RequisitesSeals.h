#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"

namespace Folian {

// Seals and signatures on the probability images of the page. Those that overlap are one.
CSealObjects FindRequisitesSeals(const CRequisitesArea& area);

void RemoveSealsBelow(int limit, CSealObjects& seals);

// Text inside a seal that was read badly.
void RemoveLinesCoveredBySeals(const CSealObjects& seals, CRequisitesArea::CLineRefs& lines);

}
