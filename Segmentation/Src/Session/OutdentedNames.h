#pragma once

namespace Folian {

class CFoundTableBlock;

// Gives the names of groups, as the letters of an index, a column of their own, when they end before all entries below
// them begin. The cells of the table must be known.
void PartOutdentedNames(CFoundTableBlock& table);

}
