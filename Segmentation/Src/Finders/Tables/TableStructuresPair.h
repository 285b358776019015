#pragma once

#include "Finders/Tables/TableCellLinesExtractor.h"
#include "Finders/Tables/TableCellPicturesExtractor.h"
#include "Finders/Tables/TableQualityCalculator.h"
#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"
#include <Comparators.h>

namespace Folian {

// What the comparators of table structures know besides the pair. One comparison of many structures shares the extractors,
// which remember their answers.
class CTableStructuresComparisonContext {
public:
    explicit CTableStructuresComparisonContext(const CTableStructuresGeneratorsCommonParams& params);

    const CTableStructuresGeneratorsCommonParams& GetParams() const { return params; }

    // Both need a line height. The first finds horizontal text only, the second also vertical text in tall cells.
    CTableCellLinesExtractor& GetHorzLinesExtractor() const { return horzLinesExtractor; }
    CTableCellLinesExtractor& GetLinesExtractor() const { return linesExtractor; }
    CTableCellPicturesExtractor& GetPicturesExtractor() const { return picturesExtractor; }

    // The lines of a cell as they are measured on pages of this kind.
    const CTableCellLinesInfo& GetLinesInfo(const CTableCell& cell) const;

    // These are undefined until they are set. The same structure competes with many.
    CQuality& GetRememberedQuality(const CTableStructure& structure, TTableStructureQualityCriterion criterion) const {
        return getRatedStructure(structure).Qualities[criterion];
    }
    CQuality& GetRememberedCellsGeometry(const CTableStructure& structure) const {
        return getRatedStructure(structure).CellsGeometry;
    }

private:
    const CTableStructuresGeneratorsCommonParams params;
    const bool isDigitalPage;
    mutable CTableCellLinesExtractor horzLinesExtractor;
    mutable CTableCellLinesExtractor linesExtractor;
    mutable CTableCellPicturesExtractor picturesExtractor;

    struct CRatedStructure {
        Kst::CPtr<const CTableStructure> Structure;
        CQuality Qualities[TSC_CellsCount + 1];
        CQuality CellsGeometry;
    };
    mutable Kst::CArray<CRatedStructure> ratedStructures;

    CRatedStructure& getRatedStructure(const CTableStructure& structure) const;
};

// Two hypotheses about one table. What several comparators measure is computed once.
class CTableStructuresPair {
public:
    // A cell that the cuts of the other structure run through, over more than half of its length.
    struct CCutCell {
        const CTableCell* Cell;
        Kst::CArray<const CTableSplitPoint*> HorzSplits;
        Kst::CArray<const CTableSplitPoint*> VertSplits;
    };
    // The cuts from one that both have to the next, both included. Two cuts are a strip that is not divided further.
    struct CStrip {
        Kst::CArray<const CTableSplitPoint*> FirstSplits;
        Kst::CArray<const CTableSplitPoint*> SecondSplits;
    };

    CTableStructuresPair(const CTableStructure* first, const CTableStructure* second); // both must be there

    const CTableStructure& GetFirst() const { return *first; }
    const CTableStructure& GetSecond() const { return *second; }
    CTableStructuresPair GetSwapped() const;

    const Kst::CArray<CCutCell>& GetCutCellsOfFirst() const;
    const Kst::CArray<CCutCell>& GetCutCellsOfSecond() const;

    bool HaveSameSplitPoints(bool areVertical) const;
    void GetStrips(bool areHorizontal, Kst::CArray<CStrip>& strips) const; // the borders of the table count as cuts

private:
    // The cut cells of both structures, in the order in which the pair was made. Computed when first asked for, and
    // shared with the swapped pair.
    struct CCutCells : Kst::CFastObject {
        bool AreComputed = false;
        Kst::CArray<CCutCell> Cells[2];
    };

    Kst::CPtr<const CTableStructure> first;
    Kst::CPtr<const CTableStructure> second;
    bool isSwapped = false;
    Kst::CPtr<CCutCells> cutCells;

    const Kst::CArray<CCutCell>& getCutCells(bool ofFirst) const;
};

using CTableStructuresComparison = CComparison<CTableStructuresComparisonContext, CTableStructuresPair>;
using CTableStructuresComparatorRow = CComparatorRow<CTableStructuresComparisonContext, CTableStructuresPair>;

}
