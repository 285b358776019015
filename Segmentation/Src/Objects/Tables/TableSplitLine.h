#pragma once

#include <Rect.h>

namespace Folian {

// How a place for a table was found.
enum TTableHypothesisKind : unsigned {
    THK_Grid,
    THK_InnerCrossing,
    THK_RuleStack,
    THK_LooseRules,
    THK_WhiteSeparators,
    THK_TextColumns,
    THK_WhiteRects
};

// A place where a table may be.
struct CTableSplitLine {
    CSRect Rect;
    TTableHypothesisKind Kind = THK_Grid;
    int Id = 0; // from an instance counter
};

}
