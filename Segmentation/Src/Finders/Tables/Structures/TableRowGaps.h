#pragma once

#include <ExtractedObjects.h>
#include <LineFragment.h>

namespace Folian {

// Finds the white rows between the rows of text in a table. Two profiles tell them: how much text there is on each row of
// pixels, and how near each row of pixels is to the middle of text. A gap is a deep valley of one of them.
class CTableRowGapsFinder {
public:
    // The row height is in pixels, at least 1.
    CTableRowGapsFinder(const CSRect& rect, const IExtractedObjects& extractedObjects, const CLineFragments& lines,
        int minRowHeight, bool shouldExtendFlatObjects);

    // Gaps that are so high that a faint row must stand in them are cut in two, if there are many gaps.
    void Find(bool shouldSplitTallGaps, int explicitCutsCount, Kst::CArray<CShortInterval>& gaps) const;

private:
    const CSRect rect;
    const int minRowHeight;
    const bool shouldExtendFlatObjects;
    Kst::CArray<int> coverage;
    Kst::CArray<int> tents;

    void addInk(CSRect ink);
    void splitTallGaps(Kst::CArray<CShortInterval>& gaps) const;
    bool trySplitTallGap(const CShortInterval& gap, int minHeight, CShortInterval& upper, CShortInterval& lower) const;
};

}
