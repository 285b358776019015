#pragma once

#include "Finders/Tables/Structures/TableColumnsSearch.h"

namespace Folian {

// Finds vertical cuts where at least three white rectangles between text lie one below the other. Cheaper than profiles
// for tables of very many lines. Appends from left to right.
void FindWhiteRectColumns(const CTableColumnsSearch& search, CSplitPoints& splitPoints);

}
