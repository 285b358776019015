#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"
#include <BitSet.h>

namespace Folian {

// What is taken for a filled line: one with text in all columns (of many columns one may be empty), in all but one, or
// one like the fullest line, which opens or closes a row of several lines.
enum TFilledLinesMode { FLM_Full, FLM_NearlyFull, FLM_FirstLines, FLM_LastLines };
constexpr TFilledLinesMode FilledLinesModes[] = {FLM_Full, FLM_NearlyFull, FLM_FirstLines, FLM_LastLines};

// Tells the lines of a table body apart: which are filled, and which are captions of the filled ones below, with text in
// the first column only.
class CFilledLinesRowsClassifier {
public:
    struct CLines {
        Kst::CDynamicBitSet Filled;
        Kst::CDynamicBitSet Captions;
        Kst::CDynamicBitSet IgnoredColumns; // cuts that text runs over
    };

    // All must outlive the classifier. Line i ends at the cut i; the first ones are the header.
    CFilledLinesRowsClassifier(
        const CTableStructuresGeneratorsCommonParams& params, const CFilteredTableCuts& cuts, int headerRowsCount);

    CLines Classify(TFilledLinesMode mode) const;

private:
    using CCells = Kst::CArray<Kst::CDynamicBitSet>; // the filled columns of each line of the body

    const CTableStructuresGeneratorsCommonParams& params;
    const CFilteredTableCuts& cuts;
    const int headerRowsCount;
    Kst::CArray<int> lineEdges; // of the body
    Kst::CFastArray<CWordFragment*, 64> words; // of the whole table

    int findLine(const CSRect& rect) const;
    void getColumnEdges(const Kst::CDynamicBitSet& ignoredColumns, Kst::CArray<int>& edges) const;
    CCells findFilledCells(const Kst::CArray<int>& columnEdges) const;

    void findLines(TFilledLinesMode mode, CLines& lines) const;
    void findFullLines(TFilledLinesMode mode, const Kst::CArray<int>& columnEdges, CLines& lines) const;
    void addIndentedCaptions(const CCells& cells, const Kst::CArray<int>& columnEdges, CLines& lines) const;
    bool removeCaptionsWithoutGap(Kst::CDynamicBitSet& captions) const;
    void findLinesLikeFullest(TFilledLinesMode mode, const Kst::CArray<int>& columnEdges, CLines& lines) const;
    bool ignoreCrossedColumns(CLines& lines) const;
    Kst::CDynamicBitSet findCrossedLines(const CSplitPoint& column) const;
};

}
