#pragma once

#include "Objects/Tables/TableStructure.h"
#include <Array.h>

namespace Folian::TablesExtractor {

// A place that was analysed as a table, and what speaks for it.
struct CFoundTable {
    Kst::CPtr<CTableStructure> Structure;
    unsigned Kind = 0; // of TTableHypothesisKind; tables made of this one keep it
    CQuality Quality = CQuality::UndefinedQuality; // that it is a table
    CQuality FinalQuality = CQuality::UndefinedQuality; // the same, lower when text sticks out
    CQuality EmptyRowsPenalty = CQuality::UndefinedQuality;
    CQuality EmptyColumnsPenalty = CQuality::UndefinedQuality;

    const CSRect& GetRect() const { return Structure->GetRect(); }
};

using CFoundTables = Kst::CArray<CFoundTable>;

}
