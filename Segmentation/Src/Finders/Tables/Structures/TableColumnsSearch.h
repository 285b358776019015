#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableColumnInfo.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <SeparatorVariant.h>

namespace Folian {

// What the steps of the search for vertical cuts of a table share.
struct CTableColumnsSearch {
    const CSRect& Rect;
    const IExtractedObjects& ExtractedObjects;
    const CLineFragments& Lines;
    const Kst::CArray<CSeparatorVariant>& Separators;
    const Kst::CArray<CTableColumnInfo>& Columns;
    int MinGap; // the least white between two columns, in pixels
    int MinNarrowGap; // the same between the words of digital pages
    bool IsDigitalPage;
    bool IsCjkPage;
    bool UseWordFragments;
    bool MergePeaksByColumns;

    int GetValleyWidth() const { return IsDigitalPage ? MinNarrowGap : MinGap; }
};

// Joins the cuts of a list, sorted by left edge, that touch or lie closer than the distance, as far as none is better than
// the quality. If asked so, only those with rows in common.
void MergeTableColumnCuts(CSplitPoints& splitPoints, int distance, bool mustShareRows, CQuality maxQuality);

}
