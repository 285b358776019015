#pragma once

#include "Finders/Tables/Headers/TableHeaderTools.h"
#include "Objects/Tables/TableHeaderCell.h"
#include <Map.h>

namespace Folian {

// Rates single cells of a header. Answers are remembered, since many hypotheses have the same cells.
class CTableHeaderCellPenaltiesCalculator {
public:
    using CCells = Kst::CArray<CTableHeaderCell>;

    // Both must outlive the calculator.
    CTableHeaderCellPenaltiesCalculator(const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words)
        : params(params), words(words) {}

    CQuality GetTextQuality(const CTableHeaderCell& cell); // whether it has text
    CQuality GetLowerBoundaryQuality(const CTableHeaderCell& cell); // whether it ends where it does
    CQuality GetSpanQuality(const CTableHeaderCell& cell); // whether it is one cell
    CQuality GetStubHeadQuality(const CTableHeaderCell& cell); // whether it heads the column of labels
    // Whether the text stands above that of the cells below, the first of which lie directly under it.
    CQuality GetChildrenQuality(const CTableHeaderCell& cell, const CCells& children);

private:
    using CRate = CQuality (CTableHeaderCellPenaltiesCalculator::*)(const CTableHeaderCell&) const;
    enum TAspect { A_Text, A_LowerBoundary, A_Span, A_StubHead, AspectsCount };
    struct CQualities {
        CQuality Values[AspectsCount];
    };
    struct CChildrenQuality {
        CSRect Rect;
        Kst::CArray<CGridRange> Children;
        CQuality Quality;
    };

    const CTableHeaderAnalysisCommonParams& params;
    const CTableWordsGrid& words;
    Kst::CMap<CSRect, CQualities> qualities;
    Kst::CMap<CSRect, Kst::CArray<CChildrenQuality>> childrenQualities;

    CQuality getQuality(const CTableHeaderCell& cell, TAspect aspect, CRate rate);
    CQuality rateText(const CTableHeaderCell& cell) const;
    CQuality rateLowerBoundary(const CTableHeaderCell& cell) const;
    CQuality rateSeparationBelow(const CTableHeaderCell& cell) const;
    CQuality rateSpan(const CTableHeaderCell& cell) const;
    CQuality rateStubHead(const CTableHeaderCell& cell) const;
    CQuality rateChildren(const CTableHeaderCell& cell, const CCells& children) const;
};

}
