#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesColumns.h"

namespace Folian {

// The rows of text in a column, without what lies inside a seal.
int CountRequisitesRows(const CRequisitesArea& area, const CRequisitesArea::CLineRefs& lines,
    const CRequisitesRules& rules, const CRequisitesArea::CSeals& seals);

// Has each column rows or seals beside the split point, and is there a seal at all?
bool AreColumnsSealed(
    const CSplitPoint& split, const CRequisitesArea::CSeals& seals, int leftRowsCount, int rightRowsCount);

// Whether the columns look like the details of two parties: few short lines, both from the same height on, no list.
CQuality CalculateRequisitesColumnsQuality(
    const CRequisitesArea& area, const CRequisitesContent& content, const CRequisitesArea::CSeals& seals);

}
