#pragma once

#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <Map.h>
#include <PageInfo.h>

namespace Folian {

// Builds the text lines of a cell from its words alone, since the lines of the page may run across the borders of cells.
// Only the main direction of writing is kept. Answers are remembered and shared: callers don't change them.
class CTableCellLinesExtractor {
public:
    // The text height is in pixels; lines can be asked for only when it is above 0.
    CTableCellLinesExtractor(
        IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo, int textHeight, bool allowVerticalText);

    const CLineFragments& GetCellLines(const CSRect& rect);

private:
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const int textHeight;
    const bool allowVerticalText; // in cells that are taller than wide
    Kst::CMap<CSRect, Kst::CPtr<CLineFragments>> cache;

    void collectWords(const CSRect& rect, Kst::CArray<CWordFragment*>& words) const;
    bool isRulePiece(const CWordFragment& word) const;
    Kst::CPtr<CLineFragments> buildLines(const CSRect& rect) const;
    bool isMainDirectionVertical(const Kst::CArray<CLineFragment*>& lines) const;
};

}
