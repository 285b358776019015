#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Object.h>
#include <SeparatorsBox.h>

namespace Folian {

class CScreenshotDocumentModelObject;
class CScreenshotsArea;
class CWordFragment;

// The drawn strokes around screenshots: leader lines, arrows and balloons that may tie a text to a spot inside.
class CCalloutConnectors {
public:
    using CAreas = Kst::CArray<const CRectangularArea*>;
    using CScreenshots = Kst::CArray<Kst::CPtr<CScreenshotDocumentModelObject>>;

    // The boxes are frames of windows, so that their sides are no such strokes.
    CCalloutConnectors(
        const CScreenshotsArea& area, const Kst::CArray<CSeparatorsBox>& boxes, const CScreenshots& screenshots);

    // The strokes that touch the screenshot, and all that hang together with them.
    void CollectConnected(const CSRect& screenshot, CAreas& group) const;

    // Does a large mark stand across the edge of a screenshot? Then strokes around it mean nothing.
    bool HasLargeObjectLeavingScreenshot() const;

    // The light label in the balloon at the far end of the stroke, as a new word, or null.
    Kst::CPtr<CWordFragment> FindLabel(const CSRect& connector, const CSRect& screenshot) const;

private:
    const CScreenshotsArea& area;
    Kst::CHashTable<const CRectangularArea*> boxSeparators;
    const CScreenshots& screenshots;

    void collectCandidates(const CSRect& rect, CAreas& candidates) const;
    void addWords(const CSRect& rect, CAreas& candidates) const;
    bool isStroke(const CWordFragment& word) const;
    void addSeparators(const Kst::CArray<CSeparatorVariant>& separators, CAreas& candidates) const;
};

// Does b reach out of a by at least so many pixels, both sides taken together?
bool SticksOut(const CSRect& a, const CSRect& b, int distance);

}
