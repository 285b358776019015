#pragma once

#include "Models/KeyValue/KeyValueBlockBounds.h"

namespace Folian {

class CKeyValueTablesMaker;

// The parts of a form, both by top.
struct CKeyValueAreas {
    CRects Tables; // where keys and values stand side by side
    CRects Blocks; // headings and running text
    bool HaveKeysColons = false; // the keys end with colons
};

// Divides a form into tables of keys and values and the text between them. From top to bottom it looks for text that runs
// across the gap; what is left between two such texts is a table. Then both are corrected by what they hold.
class CKeyValueAreasFinder {
public:
    explicit CKeyValueAreasFinder(const CKeyValuePage& page);

    CKeyValueAreas Find(CKeyValueTablesMaker& tablesMaker);

private:
    const CKeyValuePage& page;
    const CKeyValueBlockBounds blockBounds;
    CKeyValueAreas areas;

    void findAreas();
    CSRect getZonesRect(int& zone) const;
    int findCrossedRow(int from) const;
    void addRowsBetween(int from, int to);
    bool isTable(const CSRect& rows) const;
    void mergeCloseBlocks();
    void fitBlocks();
};

}
