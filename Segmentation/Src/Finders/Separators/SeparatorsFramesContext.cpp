/*
 * Answers the questions of the frame searches about words near separators. Nearly all of them come
 * down to HasWords on a strip beside a row or between a separator and an edge of the area.
 * Distances derive from the text height, and they are zero if it is unknown.
 */
#include "Finders/Separators/SeparatorsFramesContext.h"
#include <algorithm>
#include <climits>
#include <WordFragment.h>

namespace Folian {

namespace {

// Callers add distances to coordinates, which may leave the range of a short: 40000 becomes 32767
// instead of wrapping round.
int toPagePosition(int position) {
    return std::clamp<int>(position, SHRT_MIN, SHRT_MAX);
}

}

// A height of 40 gives a far distance of 30 and a near one of 3; -1 gives 0 for both. FarDistance
// and nearDistance read the member TextHeight, so it must stay declared before them.
CSeparatorsFramesContext::CSeparatorsFramesContext(const CSRect& areaRect, const CWordFragments& words, int textHeight)
    : AreaRect(areaRect),
      TextHeight(std::max(textHeight, 0)),
      FarDistance((3 * TextHeight + 2) / 4),
      words(words),
      nearDistance((TextHeight + 8) / 16) {
}

bool CSeparatorsFramesContext::HasWords(int left, int top, int right, int bottom) const {
    const CSRect rect(toPagePosition(left), toPagePosition(top), toPagePosition(right), toPagePosition(bottom));
    if (rect.IsEmpty())
        return false;
    // Words of the worst quality do not count as text.
    auto found = words.FindInRect(rect);
    return std::ranges::any_of(
        found, [](const CWordFragment* word) { return word->GetQuality() > CQuality::WorstQuality; });
}

// For a text height of 40 and row 500 the strips are 470 to 497 and 503 to 530. With an unknown
// height both are empty and the answer is no.
bool CSeparatorsFramesContext::DoesTextRunAcrossRow(int left, int right, int row) const {
    return HasWords(left, row - FarDistance, right, row - nearDistance) &&
        HasWords(left, row + nearDistance, right, row + FarDistance);
}

// A separator that begins at the top edge or above it leaves an empty strip and so reaches the
// top.
bool CSeparatorsFramesContext::DoesReachTop(const CSeparatorVariant& separator) const {
    return !HasWords(separator.GetLeft(), AreaRect.Top, separator.GetRight(), separator.GetTop());
}

bool CSeparatorsFramesContext::DoesReachBottom(const CSeparatorVariant& separator) const {
    return !HasWords(separator.GetLeft(), separator.GetBottom(), separator.GetRight(), AreaRect.Bottom);
}

bool CSeparatorsFramesContext::DoesReachLeft(const CSeparatorVariant& separator) const {
    return !HasWords(AreaRect.Left, separator.GetTop(), separator.GetLeft(), separator.GetBottom());
}

bool CSeparatorsFramesContext::DoesReachRight(const CSeparatorVariant& separator) const {
    return !HasWords(separator.GetRight(), separator.GetTop(), AreaRect.Right, separator.GetBottom());
}

int CSeparatorsFramesContext::GetEndTolerance(
    const CSeparatorVariant& a, const CSeparatorVariant& b, int maxTolerance) {
    // Heights of 100 and 60 allow at most 15, however large the maximum is.
    return std::min(maxTolerance, std::min(a.GetHeight(), b.GetHeight()) / 4);
}

}
