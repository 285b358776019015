#pragma once

#include "FoundLayout/FoundTableBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Objects/Tables/TableStructure.h"

// What the comparators of forms ask about tables of keys and values.
namespace Folian {

using CTableStructures = Kst::CArray<const CTableStructure*>;

// The found tables of a layout.
class CFoundTables {
public:
    explicit CFoundTables(const CInstance& instance);

    bool IsEmpty() const { return tables.IsEmpty(); }
    int Size() const { return tables.Size(); }
    const CFoundTableBlock& operator[](int index) const { return *tables[index]; }
    const CFoundTableBlock* const* begin() const { return tables.begin(); }
    const CFoundTableBlock* const* end() const { return tables.end(); }

    bool HaveTwoPlainColumns() const; // all of them, and no cell is merged
    // What the other instance reads as anything but text has no say.
    bool IsAnyCoveredBy(const CInstance& other) const;
    void RemoveCoveredBy(const CInstance& other);

private:
    CLeafBlocks blocks; // keeps the tables
    Kst::CArray<const CFoundTableBlock*> tables;
};

bool IsTwoPlainColumnsTable(const CFoundTableBlock& table);
int CountExplicitBorders(const CFoundTableBlock& table);

// Whether the other instance has something else than text there.
bool IsCoveredByOther(const CSRect& rect, const CLeafBlocks& otherBlocks);

// The tables of all forms in the instance.
CTableStructures GetKeyValueTables(const CInstance& instance);

// The only split between columns, or null; and the cells on its left.
const CTableSplitPoint* FindKeyValueSplit(const CTableStructure& table);

// A key cell of a found table stands at the left edge.
inline bool IsKeyCell(const CFoundTableCell& cell) {
    return cell.GetLeftSplitIndex() == -1;
}

}
