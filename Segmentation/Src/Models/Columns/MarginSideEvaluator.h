#pragma once

#include "Models/Columns/MarginSidesFinder.h"
#include <ObjectsExtraction.h>

namespace Folian {

// Tells whether the text beyond a gap is margin text. Its lines are no pieces of lines that the gap cuts, there is main
// text beside them and not much more of them than of that, and they make a good column.
class CMarginSideEvaluator {
public:
    // The lines are those of the whole area. They and the context must outlive the evaluator.
    CMarginSideEvaluator(const CDocumentModelContext& context, const CLineFragments& lines)
        : context(context), lines(lines) {}

    // The gap must be set. Column and quality follow when the side is accepted.
    void Evaluate(CQuality gapQuality, bool isLeft, CMarginSide& side) const;

private:
    using CLines = Kst::CArray<const CLineFragment*>;

    const CDocumentModelContext& context;
    const CLineFragments& lines;

    CQuality calculateSideQuality(const CMarginSide& side, bool isLeft) const;
    CLines collectEdgeLines(const CSRect& rect, bool isGapOnRight) const;
    const CLineFragment* findNeighbourLine(const CLineFragment& line, int distance, bool isTowardsRight) const;
    CQuality calculateLineQuality(const CLineFragment& line, bool isTowardsRight) const;
    CQuality calculateSameLineQuality(const CLineFragment& first, const CLineFragment& second) const;
    CWords collectWordsInRows(const CSRect& rect) const;

    void acceptColumn(const Image::IRegion& region, CQuality quality, CMarginSide& side) const;
    Kst::CPtr<CTextColumnDocumentModelObject> extractColumn(const Image::IRegion& region) const;
    CQuality calculateColumnQuality(
        const Image::IRegion& region, const Kst::CPtr<CTextColumnDocumentModelObject>& column) const;
    CQuality calculateCoverageQuality(const Image::IRegion& region, const CTextColumnDocumentModelObject& column) const;
};

}
