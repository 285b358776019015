#pragma once

namespace Folian {

class CTableStructure;

// Whether the rows of a table without rules only cut a text into its lines, as where notes stand in the margin beside it. In
// a running text the first word of a line has no room at the end of the line above.
bool AreRowsOfRunningText(const CTableStructure& table);

}
