#pragma once

#include "Models/KeyValue/KeyValueRects.h"

namespace Folian {

// Tells how far a text that runs across the gap between keys and values reaches: a heading or a text between two tables.
//
// From a row of it the search walks up or down, to the first line that looks like a key with its value. Whether this line
// still belongs to the text is told by the white on both of its sides.
class CKeyValueBlockBounds {
public:
    explicit CKeyValueBlockBounds(const CKeyValuePage& page);

    // The rows around the given one, in the columns of the area. They stay below `top` and above `bottom`.
    CSRect FindBlock(int row, int top, int bottom) const;

private:
    static constexpr int Unknown = -1;

    const CKeyValuePage& page;
    const int point;
    const int lookBack; // how many rows decide about the one that is looked at
    const int lookAhead;

    int findTop(int rule, int start, int limit) const;
    int findBottom(int rule, int start, int limit) const;
    int chooseTop(int stop, int start, int headerRow) const;
    int chooseBottom(int stop, int limit, int headerRow) const;
    bool isStop(const CSRect& rows, bool shouldHaveValue) const;
    bool looksLikeKeyValueRows(const CSRect& rows, bool shouldHaveValue) const;
    bool hasText(int left, int right, const CSRect& rows) const;
    bool areKeysFarFromValues(const CSRect& rows) const;
};

}
