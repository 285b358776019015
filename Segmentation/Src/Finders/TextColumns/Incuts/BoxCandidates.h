#pragma once

#include "Finders/TextColumns/Incuts/IncutsSearch.h"
#include <SeparatorsBox.h>

namespace Folian {

class CRxycPage;
class CSplitPoint;

// The framed blocks of text that are only a part of the column.
void CollectColumnBoxes(CRxycPage& page, const Image::IRegion& column, Kst::CArray<CSeparatorsBox>& boxes);

// Candidates that the structure of the page offers: framed boxes, with the headings that stand above or below them, and
// vertical cuts.
CIncutCandidates FindBoxCandidates(const CIncutsSearch& search, const Kst::CArray<CSeparatorsBox>& boxes);
CIncutCandidates FindSplitCandidates(const CIncutsSearch& search, const Kst::CArray<Kst::CPtr<CSplitPoint>>& pageCuts);

// Light text on dark at one side of the column.
void FindInvertedZoneIncuts(
    const CIncutsSearch& search, const Kst::CArray<CSeparatorsBox>& boxes, Kst::CArray<CTextColumnIncut>& incuts);

// Drops candidates between limits that leave nothing, and those that a horizontal separator crosses.
void FilterCandidates(const CIncutsSearch& search, CIncutCandidates& candidates);

}
