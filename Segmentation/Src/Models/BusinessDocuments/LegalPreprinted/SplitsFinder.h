#pragma once

#include "Models/BusinessDocuments/LegalPreprinted/LegalPreprintedContext.h"
#include "Objects/Tables/SplitPointTools.h"

namespace Folian::LegalPreprintedDocumentModelGenerator {

// Finds where a numbered page may be cut: between rows of text, to part its header and footer, and along rules or white
// gaps, to part the numbers from the text. The cuts are rated.
class CSplitsFinder {
public:
    explicit CSplitsFinder(const CContext& context) : context(context) {}

    bool UseSeparators = true; // vertical rules

    // Both append: white gaps from top to bottom; rules, then white gaps from left to right.
    void FindHorizontalSplits(const CSRect& rect, CSplitPoints& splits) const;
    void FindVerticalSplits(const CSRect& band, CSplitPoints& splits) const;

private:
    const CContext context;

    Kst::CArray<CSRect> collectWordRects(const CSRect& rect) const;
    CSplitPoints findSeparatorSplits(const CSRect& band) const;
    void mergeCloseSplits(CSplitPoints& splits) const;
    Kst::CArray<int> buildCoverageProfile(const CSRect& band, const Kst::CArray<CSRect>& rects, bool isVertical) const;
    void findWhiteSplits(
        const CSRect& band, const Kst::CArray<CSRect>& rects, bool isVertical, CSplitPoints& splits) const;
    void rateSplit(CSplitPoint& split) const;
};

}
