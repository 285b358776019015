/*
 * Declares a finder bound at construction to one chart candidate, from which it reads bars into a
 * single hypothesis. Its inputs are const fields; the frame is the one field that can change, and
 * findFrame the one private step that may set it. FindBars is const, so the frame has to be
 * settled before it runs.
 */
#pragma once

#include "Finders/Charts/Bars/BarChartCandidates.h"

namespace Folian {

// Reads the separators of a candidate as bars: thick ones are filled bars, thin ones the outlines of others.
class CBarsBySeparatorsFinder {
public:
    CBarsBySeparatorsFinder(const IExtractedObjects* objects, const CBarChartCandidate& candidate,
        const CSRect& areaRect, int textHeight, bool isDigitalPage);

    bool FindBars(CBarsHypothesis& result) const;

private:
    using CRects = Kst::CArray<CSRect>;
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    // Fields are initialised in the order they stand here, whatever order the constructor lists,
    // so one computed from another must stay below it.
    const Kst::CPtr<const IExtractedObjects> objects;
    const CBarChartCandidate candidate;
    const bool isVertical;
    const CSRect areaRect;
    const int textHeight;
    const bool isDigitalPage;
    const int resolution;
    const int minThickness;
    // This is why findFrame is not const like the other methods.
    CSeparatorsBox frame; // empty without one

    void findFrame();
    bool findFrameSide(const CSRect& strip, bool isSideVertical, CSeparatorsBoxSide& side) const;
    bool isOnFrame(const CSeparatorVariant& separator) const;
    void collectSeparators(bool isBlack, CSeparators& separators) const;
    bool takeFilledBars(CSeparators& blackSeparators, CRects& filledBars, int& thickness) const;
    int estimateStep(const CRects& separators) const;
    void buildBars(
        const CRects& separators, const CRects& filledBars, int width, bool isFillEnough, CRects& bars) const;
    bool findPair(const CRects& separators, int index, int width, const CRects& bars, CSRect& bar) const;
    bool isClosed(const CSRect& bar) const;
    bool hasCap(const CSRect& bar, int edge) const;
    bool chooseReading(CRects separators, const CRects& filledBars, int thickness, CBarsHypothesis& result) const;
    int compareReadings(const CRects& first, const CRects& second) const;
    void measureFill(const CRects& bars, long long& black, long long& white) const;
};

}
