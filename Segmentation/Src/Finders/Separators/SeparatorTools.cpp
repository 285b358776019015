#include "Finders/Separators/SeparatorTools.h"
#include <Errors.h>
#include <RectTools.h>
#include <Region.h>
#include <RleRows.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// As if the separator were vertical.
Kst::CPtr<const Image::IRegion> getUprightRegion(const CRegionObject& object, bool isVertical) {
    const Kst::CPtr<Image::IRegion> region = object.GetRegion();
    if (isVertical)
        return region;
    const Kst::CPtr<Image::IRegion> transposed = region->Copy();
    transposed->Transpose();
    return transposed;
}

}

bool HasIntersectingInterval(const Image::CRleRun* row, const Image::CRleRun* otherRow) {
    Kst::Check(row != nullptr && otherRow != nullptr && !IsRleRowEnd(*otherRow));
    for (; !IsRleRowEnd(*row); row++) {
        if (row->Start < otherRow->End && otherRow->Start < row->End)
            return true;
    }
    return false;
}

bool IsSeparatorEndTouchingWord(const CBlackSeparator& separator, const CWordFragment& word) {
    const bool isVertical = separator.IsVertical();
    if (isVertical ? !OverlapHorizontally(separator.GetRect(), word.GetRect())
                   : !OverlapVertically(separator.GetRect(), word.GetRect()))
        return false;

    const Kst::CPtr<const Image::IRegion> rule = getUprightRegion(separator, isVertical);
    const Kst::CPtr<const Image::IRegion> ink = getUprightRegion(word, isVertical);
    const Kst::CRect ruleRect = rule->GetBoundingRect();
    const Kst::CRect inkRect = ink->GetBoundingRect();
    if (inkRect.Top < ruleRect.Top && ruleRect.Top <= inkRect.Bottom &&
        HasIntersectingInterval(ink->GetRowRuns(ruleRect.Top - 1), rule->GetRowRuns(ruleRect.Top)))
        return true;
    return inkRect.Top <= ruleRect.Bottom && ruleRect.Bottom < inkRect.Bottom &&
        HasIntersectingInterval(ink->GetRowRuns(ruleRect.Bottom), rule->GetRowRuns(ruleRect.Bottom - 1));
}

}
