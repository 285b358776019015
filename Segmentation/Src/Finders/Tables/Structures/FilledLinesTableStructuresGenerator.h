#pragma once

#include "Finders/Tables/Structures/FilledLinesRowsClassifier.h"

namespace Folian {

// Proposes structures of tables whose rows have several lines of text: one line with text in all columns, and others that
// go on with single cells.
class CFilledLinesTableStructuresGenerator {
public:
    explicit CFilledLinesTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params);

    void Generate(CTableStructures& structures) const;

private:
    using CLines = CFilledLinesRowsClassifier::CLines;

    const CTableStructuresGeneratorsCommonParams params;
    const CFilteredTableCuts cuts;
    Kst::CPtr<CTableHeaderStructure> header; // of no rows when there is none

    void generateForLines(TFilledLinesMode mode, const CLines& lines, CTableStructures& structures) const;
    bool areAllFirstCellsFilled(const CSplitPoints& columns, const CLines& lines) const;
    Kst::CPtr<CTableStructure> createStructure(
        const CSplitPoints& columns, const CLines& lines, bool areFilledLinesFirst) const;
    bool canDrop(const CSplitPoint& row) const;
    void mergeCaption(int row, CTableStructure& structure) const;
};

}
