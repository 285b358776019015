/*
 * Tests on separators that look at their actual pixels or components rather than at their
 * rectangles alone. The touch test turns horizontal separators upright, so that one comparison of
 * neighbouring rows serves both directions. The dash test works on the lengths of the components
 * along the rule.
 */
#include "Finders/Separators/SeparatorTools.h"
#include <algorithm>
#include <Errors.h>
#include <RectTools.h>
#include <Region.h>
#include <RleRows.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Answers the region as if the separator were vertical.
Kst::CPtr<const Image::IRegion> getUprightRegion(const CRegionObject& object, bool isVertical) {
    const Kst::CPtr<Image::IRegion> region = object.GetRegion();
    if (isVertical)
        return region;
    // Transposing changes the region in place, so it is done on a copy and the object keeps its
    // own.
    const Kst::CPtr<Image::IRegion> transposed = region->Copy();
    transposed->Transpose();
    return transposed;
}

}

// Holds all runs of the first row against the first run of the other, which therefore must not be
// empty. Ends are exclusive: runs 3 to 5 and 5 to 8 do not meet.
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
    // The bounds make sure that the row just outside the rule exists in the word. For a rule in
    // rows 100 to 199, row 99 of the word is compared with row 100 of the rule, and below, row 200
    // with row 199.
    if (inkRect.Top < ruleRect.Top && ruleRect.Top <= inkRect.Bottom &&
        HasIntersectingInterval(ink->GetRowRuns(ruleRect.Top - 1), rule->GetRowRuns(ruleRect.Top)))
        return true;
    return inkRect.Top <= ruleRect.Bottom && ruleRect.Bottom < inkRect.Bottom &&
        HasIntersectingInterval(ink->GetRowRuns(ruleRect.Bottom), rule->GetRowRuns(ruleRect.Bottom - 1));
}

bool IsDashedRule(const CBlackSeparator& rule, int dashLength, int tolerance, int maxDifference) {
    if (rule.GetRasterInfo() == nullptr || rule.GetRasterInfo()->GetComponents().Size() < 4)
        return false;
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& dashes = rule.GetRasterInfo()->GetComponents();
    const auto getLength = [&rule](const Kst::CPtr<CRasterComponent>& dash) {
        return GetSizeAlong(dash->GetRect(), rule.IsVertical());
    };
    // A dash length of -1 means that none is known; the count is then 0 and only the spread of
    // lengths decides.
    const auto usualCount = std::ranges::count_if(dashes, [&](const Kst::CPtr<CRasterComponent>& dash) {
        return dashLength != -1 && std::abs(getLength(dash) - dashLength) < tolerance;
    });
    const auto [shortest, longest] = std::minmax_element(dashes.begin(), dashes.end(),
        [&getLength](const auto& a, const auto& b) { return getLength(a) < getLength(b); });
    // More than 80 percent must have the usual length: 9 of 10 dashes are enough, 4 of 5 are not.
    return 10 * usualCount > 8 * dashes.Size() || getLength(*longest) - getLength(*shortest) < maxDifference;
}

}
