#pragma once

#include "Finders/TextColumns/Analysis/ColumnSplitPoint.h"
#include <RectangularAreasMap.h>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

class CContext;

// Finds where the area of an analysis may be cut from side to side: in the white rows between its lines and rules, above
// the text of dark bands and at the edges of framed boxes.
//
//     CSplitPointsFinder(context).FindSplitPoints(splitPoints);
class CSplitPointsFinder {
public:
    explicit CSplitPointsFinder(const CContext& context);
    ~CSplitPointsFinder();

    // Finds the cuts from top to bottom, with their qualities; the array must be empty. The first and the last one are
    // edges of the area. There are none when the area has no text that could be cut.
    void FindSplitPoints(Kst::CPointerArray<CSplitPoint>& splitPoints);

private:
    struct CCandidate {
        CShortInterval Interval;
        bool IsAreaBound;

        int GetMiddle() const { return (Interval.Begin + Interval.End) / 2; }
    };
    using CCandidates = Kst::CArray<CCandidate>;

    const CContext& context;
    const CSRect areaRect;
    CRectangularAreasMapBody obstacles; // what no cut may run through

    void findObstacles();
    bool isSeparatorIgnored(const CSeparatorVariant& separator) const;
    bool isInArea(const CSRect& rect) const;

    CCandidates findCandidates() const;
    void addGapCandidates(const CSRect& partRect, CCandidates& candidates) const;
    void addInvertedZoneCandidates(const Image::IRegion& part, CCandidates& candidates) const;
    void addSeparatorsBoxCandidates(const Image::IRegion& part, CCandidates& candidates) const;
    void mergeCloseCandidates(CCandidates& candidates) const;
    bool canMerge(const CCandidate& upper, const CCandidate& lower) const;

    Kst::CPtrOwner<CSplitPoint> createSplitPoint(const CCandidate& candidate) const;
    void findNearestLines(CSplitPoint& splitPoint) const;
    void collectVerticalSeparators(CSplitPoint& splitPoint) const;
    void collectAlongSeparators(CSplitPoint& splitPoint) const;
    void collectObjects(CSplitPoint& splitPoint) const;
    void rateSplitPoints(Kst::CPointerArray<CSplitPoint>& splitPoints) const;
};

}
