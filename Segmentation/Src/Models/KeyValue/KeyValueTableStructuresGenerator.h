#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableStructure.h"
#include <BitSet.h>
#include <PageObjectsSource.h>
#include <Rational.h>

namespace Folian {

// A part of a form that is to become a table of two columns, the keys in the left one.
struct CKeyValueTableArea {
    CSRect Rect;
    Kst::CPtr<CLineFragments> Lines; // for table analysis
    int LineHeight = -1;
    Kst::CPtr<CSplitPoint> Left; // may be null, as the right border
    Kst::CPtr<CSplitPoint> Right;
    Kst::CPtr<CSplitPoint> KeyValueSplit;
    CSplitPoints HorzSplitPoints; // where rows may be divided
};

// Divides such a table into rows of one key and its value each, by the text of the keys.
class CKeyValueTableStructuresGenerator {
public:
    CKeyValueTableStructuresGenerator(Scrivo::IPageObjects* pageObjects, const CKeyValueTableArea& area);
    ~CKeyValueTableStructuresGenerator();

    // When the table begins with a value without a key, its rows may be divided otherwise: the alternative comes last.
    Kst::CArray<Kst::CPtr<CTableStructure>> Generate(bool withAlternative) const;

private:
    // Lines of the key column that overlap vertically.
    struct CKeyRun {
        int Top;
        int Bottom;
        int KernelHeight; // 0: no kernel
        bool HasValue;
    };
    using CRows = Kst::CArray<CSRect>;
    using CStructures = Kst::CArray<Kst::CPtr<CTableStructure>>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const int resolution;
    const CSRect rect;
    const Kst::CPtr<CLineFragments> lines;
    const int lineHeight;
    const Kst::rational maxGapInKey; // between two of its lines
    const Kst::CPtr<CSplitPoint> leftBorder;
    const Kst::CPtr<CSplitPoint> rightBorder;
    const Kst::CPtr<CSplitPoint> keyValueSplit;
    CSplitPoints rowSplits; // by position, without the borders
    Kst::CPtr<CSplitPoint> topBorder;
    Kst::CPtr<CSplitPoint> bottomBorder;

    CSRect getKeysRect(int top, int bottom) const;
    CSRect getValuesRect(int top, int bottom) const;
    Kst::CArray<const CLineFragment*> getLinesMostlyInside(const CSRect& area) const;
    CSRect getTextRect(const CSRect& area) const;
    bool isExplicit(const CSplitPoint& split) const;
    int findExplicitSplit(int from, int to) const;

    bool hasHeaderRow() const;
    Kst::CArray<CKeyRun> findKeyRuns(const CSRect& body) const;
    Kst::CArray<const CLineFragment*> getLinesOfValue(int top, int bottom) const;
    bool belongTogether(const CKeyRun& run, const CKeyRun& next) const;
    CRows findKeyRows(const CSRect& body) const;
    void splitRowByColons(const CSRect& row, CRows& entries) const;

    Kst::CPtr<CTableStructure> createStructure(int headerRowsCount, const Kst::CDynamicBitSet& splits) const;
    Kst::CPtr<CTableStructure> createStructureForRows(int headerRowsCount, const CRows& rows) const;
    Kst::CPtr<CTableStructure> createExplicitStructure(int headerRowsCount, int bodyTop, const CRows& rows) const;
    Kst::CPtr<CTableStructure> createStructureOfWidestGaps(int headerRowsCount, const CRows& rows) const;
};

}
