#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures of tables whose body is a grid of short words, mostly numbers, below a header and beside a column
// of labels. Its columns are looked for in the body alone, where the header does not hide them.
class CDigitBodyTableStructuresGenerator {
public:
    explicit CDigitBodyTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params)
        : params(params) {}

    void Generate(CTableStructures& structures) const;

private:
    // All cuts of one direction with those of the borders, and which of them begin and end the body. -1: the edge does.
    struct CVariant {
        CSplitPoints SplitPoints;
        int First = -1;
        int Last = -1;
    };

    const CTableStructuresGeneratorsCommonParams params;

    void findRowVariants(const CSplitPoints& splitPoints, Kst::CArray<CVariant>& variants) const;
    bool findBodyRows(CVariant& variant) const;
    CVariant findColumnVariant(const CSplitPoints& splitPoints) const;
    bool areBandsOfShortWords(const CVariant& variant, bool areRows) const;

    CSRect getBodyRect(const CVariant& rows, const CVariant& columns) const;
    Kst::CPtr<CTableStructure> createStructure(const CVariant& rows, const CVariant& columns) const;
    void addBodyColumns(const CSRect& bodyRect, CVariant& columns) const;
    void findBodyColumns(const CSRect& bodyRect, CSplitPoints& splitPoints) const;
    bool crossesText(const CSRect& rect, const CLineFragments& lines) const;
    bool isBodyOfShortWords(const CLineFragments& lines, const CSRect& bodyRect, const CSplitPoints& rows,
        const CSplitPoints& columns) const;
};

}
