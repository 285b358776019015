/*
 * Gives each kind of separator frame its rectangle, inner rows and list of rules, which the base
 * class then checks and keeps. The order of the rules in that list is a contract, because the
 * getters of the kinds pick them by position. A frame does not change after construction, so
 * callers have to test whether rules fit together before they build one.
 */
#include "Finders/Separators/SeparatorsFrame.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

// The overlap of both: rows 100 to 500 and 120 to 480 give 120 to 480. Rules without common rows
// give an end that is not after the beginning.
CShortInterval getCommonRows(const CSeparatorVariant& a, const CSeparatorVariant& b) {
    return {std::max(a.GetTop(), b.GetTop()), std::min(a.GetBottom(), b.GetBottom())};
}

}

CSeparatorsFrame::CSeparatorsFrame(TSeparatorsFrameType type, const CSRect& rect, const CShortInterval& innerRows,
    const Kst::CFastArray<CSeparatorVariant, 4>& separators)
    : CRectangularArea(rect), type(type), innerRows(innerRows), separators(separators) {
    // Sides without common rows fail here, so the searches must make sure of an overlap first.
    Kst::Check(!rect.IsEmpty() && !innerRows.IsEmpty());
    for (const CSeparatorVariant& separator : separators)
        Kst::Check(!separator.IsEmpty());
}

// Makes sense only for kinds that list their left and right rule first; in a zigzag these would be
// the upper and the middle one.
CSRect CSeparatorsFrame::getRectBetweenSides() const {
    return {separators[0].GetCenterX(), innerRows.Begin, separators[1].GetCenterX(), innerRows.End};
}

CSimpleSeparatorsFrame::CSimpleSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right)
    : CSeparatorsFrame(SFT_Simple,
          CSRect(left.GetLeft(), getCommonRows(left, right).Begin, right.GetRight(), getCommonRows(left, right).End),
          getCommonRows(left, right), {left, right}) {
}

CExtendedSeparatorsFrame::CExtendedSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right,
    const CSeparatorVariant& upper, const CSeparatorVariant& lower)
    : CSeparatorsFrame(SFT_Extended, CSRect(left.GetLeft(), upper.GetTop(), right.GetRight(), lower.GetBottom()),
          getCommonRows(left, right), {left, right, upper, lower}) {
}

CShiftedSeparatorsFrame::CShiftedSeparatorsFrame(const CSeparatorVariant& left, const CSeparatorVariant& right,
    const CSeparatorVariant& upper, const CSeparatorVariant& lower)
    : CSeparatorsFrame(SFT_Shifted,
          CSRect(left.GetLeft(), std::min(left.GetTop(), right.GetTop()), right.GetRight(),
              std::max(left.GetBottom(), right.GetBottom())),
          getCommonRows(left, right), {left, right}),
      isLeftUpper(upper == left) {
    // The base class gets only two rules, so upper and lower must be these same two, one each.
    Kst::Check(upper != lower && (upper == left || upper == right) && (lower == left || lower == right));
}

CZigzagSeparatorsFrame::CZigzagSeparatorsFrame(
    const CSeparatorVariant& upper, const CSeparatorVariant& middle, const CSeparatorVariant& lower)
    : CSeparatorsFrame(SFT_Zigzag, UniteRects(UniteRects(upper.GetRect(), middle.GetRect()), lower.GetRect()),
          CShortInterval(middle.GetTop(), middle.GetBottom()), {upper, middle, lower}) {
}

CCornerSeparatorsFrame::CCornerSeparatorsFrame(TCornerPosition position, const CSeparatorVariant& vertical,
    const CSeparatorVariant& horizontal, const CSRect& rect)
    : CSeparatorsFrame(SFT_Corner, rect, CShortInterval(rect.Top, rect.Bottom), {vertical, horizontal}),
      position(position) {
}

}
