#pragma once

namespace Folian {

class CTableStructure;

// Whether rows of the table are lines of a running text: one with notes in its margin, or columns above a table.
bool AreRowsOfRunningText(const CTableStructure& table);

}
