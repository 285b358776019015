#pragma once

#include "Finders/Tables/TablesQualityEstimator.h"
#include "Models/KeyValue/KeyValuePage.h"
#include "Objects/Tables/SplitPointTools.h"

namespace Folian {

// Makes tables of the parts of a form that hold keys and values.
class CKeyValueTablesMaker {
public:
    using CTables = Kst::CArray<Kst::CPtr<CTableStructure>>;

    explicit CKeyValueTablesMaker(const CKeyValuePage& page);

    // Makes a table of each area that can be divided into keys and values and lies in the analysed area. The blocks are
    // the text around the areas.
    CTables MakeTables(const Kst::CArray<CSRect>& areas, const Kst::CArray<CSRect>& blocks);
    // Null when the area cannot be divided into keys and values.
    Kst::CPtr<CTableStructure> MakeTable(const CSRect& area, bool withAlternative);

private:
    const CKeyValuePage& page;
    CTablesQualityEstimator estimator;

    bool hasIncutBeside(const CSRect& area, bool isLeft) const;
    bool canUseMargin(const CSRect& margin) const;
    Kst::CPtr<CSplitPoint> createLeftBorder(const CSRect& area) const;
    Kst::CPtr<CSplitPoint> createRightBorder(const CSRect& area) const;
    Kst::CPtr<CSplitPoint> createVertSplit(const CSRect& column) const;
    void addSeparators(const CSRect& column, Kst::CArray<CSplitPointPart>& parts) const;
    CSRect findWhiteColumn(const CSRect& column) const;
    CSplitPoints findHorzSplits(const CSRect& tableRect) const;
    Kst::CPtr<CTableStructure> chooseBest(const CSRect& tableRect, const CTables& candidates);
};

}
