#pragma once

#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <Quality.h>

namespace Folian {

class CDocumentModelContext;
class CLineFragments;

// Text in one margin, which a vertical white gap keeps apart from the main text.
struct CMarginSide {
    int GapStart = -1; // the edge at the margin text
    int GapEnd = -1; // the edge at the main text
    Kst::CPtr<CTextColumnDocumentModelObject> Column; // null when there is no such text
    CQuality Quality = CQuality::WorstQuality; // without that of the column

    int GetGapMiddle() const { return (GapStart + GapEnd) / 2; }
    CQuality GetTotalQuality() const { return Quality * Column->GetQuality(); }
};

// Looks in the outer thirds of the analysed area for a column of white behind which there is some text, and lets
// `CMarginSideEvaluator` tell whether that is margin text.
class CMarginSidesFinder {
public:
    explicit CMarginSidesFinder(const CDocumentModelContext& context) : context(context) {}

    void FindSides(CMarginSide& left, CMarginSide& right) const;

private:
    const CDocumentModelContext& context;

    Kst::CPtr<CLineFragments> buildLines() const;
    Kst::CArray<int> buildColumnProfile(const CLineFragments& lines, const CSRect& textRect) const;

    CQuality calculateGapQuality(int x) const;
    CQuality calculateCrossingWordsQuality(const Image::IRegion& strip) const;
    CQuality calculateCrossingSeparatorsQuality(const Image::IRegion& strip) const;
    int measureWhiteCorridor(int x, int halfWidth) const;
};

}
