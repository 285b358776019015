#pragma once

#include "Finders/Tables/Extraction/FoundTablesAnalyzer.h"
#include "Objects/Tables/TableCell.h"

namespace Folian::TablesExtractor {

// Lets the sides of a table that is to grow or shrink rest where they belong: on a rule, or where the page is whitest.
class CTableSides {
public:
    explicit CTableSides(const CFoundTablesAnalyzer& analyzer);

    int GetMargin() const { return margin; } // how far a side may lie from its place

    void Settle(CSRect& rect, TTableCellSide side) const;

    // What lies beside the side, inside the area; may be empty.
    CSRect GetStrip(const CSRect& rect, TTableCellSide side) const;
    // The place of the rules in the strip that lie farthest out, or -1.
    int FindBorder(const CSRect& strip, TTableCellSide side) const;
    // How much text there is at each x or y of the strip.
    void CalculateCoverage(const CSRect& strip, bool alongX, Kst::CArray<int>& coverage) const;

private:
    const CSRect areaRect;
    const IExtractedObjects& extractedObjects;
    const int margin;
    const int minWordSize;
    const CQuality maxSpeckQuality;

    bool isSpeck(const CWordFragment& word) const;
};

short& GetRectSideForChange(CSRect& rect, TTableCellSide side);

}
