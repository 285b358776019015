#pragma once

#include "Finders/Charts/Bars/BarChartCandidates.h"

namespace Folian {

// Finds outlined bars: of all ways to pair the separators that stand on the base line, the one with the most bars of a
// likely width.
class COptimalBarsFinder {
public:
    COptimalBarsFinder(const IExtractedObjects* objects, bool isDigitalPage);

    // Appends a hypothesis for each width that gives at least three bars.
    bool Find(const CBarChartCandidate& candidate, Kst::CArray<CBarsHypothesis>& hypotheses) const;

private:
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    const Kst::CPtr<const IExtractedObjects> objects;
    const bool isDigitalPage;
    const int resolution;

    void collectSeparatorsAtBase(const CSRect& rect, const CBarsBase& base, CSeparators& separators) const;
    void findBarWidths(
        const CSeparators& separators, const CBarChartCandidate& candidate, Kst::CArray<int>& widths) const;
    void findEdges(
        const CSeparators& separators, const CBarChartCandidate& candidate, Kst::CArray<CSRect>& edges) const;
    void pairEdges(const Kst::CArray<CSRect>& edges, int width, bool isVertical, Kst::CArray<CSRect>& bars) const;
    bool hasClosingCap(const CSRect& bar, const CBarsBase& base) const;
};

}
