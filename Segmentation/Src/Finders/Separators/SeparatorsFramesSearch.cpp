// Frames are figures of a few rules that part the text of an area. The upper end of a figure is the top of the area, the
// lower one its bottom; only simple frames stand free.
//
//     simple     extended    shifted     zigzag      corner
//                   |         |            |            |
//     |    |     |  |  |      |    |       |  |      ---+
//     |    |     |  |  |      |    |          |  |
//                   |              |             |
//
// Of several rules that would do, the search takes the longest or the outermost ones, and every rule only once.

#include "Finders/Separators/SeparatorsFramesSearch.h"
#include "Finders/Separators/SeparatorsFramesContext.h"
#include <algorithm>
#include <cstdlib>

namespace Folian {

namespace {

// Text heights.
constexpr int MaxCornerGap = 4;
// With a text height of 40 the sides of a shifted frame must share at least 320 rows.
constexpr int MinShiftedOverlap = 8;

// With a text height of 40 the far distance is 30, so the sides must be at least 240 apart.
constexpr int MinShiftedDistance = 8; // far distances

using CContext = CSeparatorsFramesContext;
using CSeparators = Kst::CArray<CSeparatorVariant>;

// Sorts in ascending order by a getter of the separator. Callers that want the largest value first
// walk the result from its end.
template <class TMeasure> void sortSeparators(CSeparators& separators, const TMeasure& measure) {
    separators.QuickSort(
        [&measure](const CSeparatorVariant& a, const CSeparatorVariant& b) { return (a.*measure)() < (b.*measure)(); });
}

// Returns copies in the order of the input, so callers may sort and delete them while the lists of
// the context stay as they are.
template <class TCondition> CSeparators filterSeparators(const CSeparators& separators, const TCondition& condition) {
    CSeparators result;
    for (const CSeparatorVariant& separator : separators) {
        if (condition(separator))
            result.Add(separator);
    }
    return result;
}

// The member function passed in chooses the side of the area that must be reachable without
// crossing words.
CSeparators getReaching(const CContext& context, const CSeparators& separators,
    bool (CContext::*doesReach)(const CSeparatorVariant&) const) {
    return filterSeparators(
        separators, [&](const CSeparatorVariant& separator) { return (context.*doesReach)(separator); });
}

// True if the gap between the columns is smaller than the distance. Columns 100 to 104 and 130 to
// 134 have a gap of 26 and are near for a distance of 30, but not for 26. Overlapping columns are
// near even for a distance of 0.
bool areNearHorizontally(const CSeparatorVariant& a, const CSeparatorVariant& b, int distance) {
    return a.GetLeft() - distance < b.GetRight() && b.GetLeft() < a.GetRight() + distance;
}

// Simple and extended frames

CSimpleSeparatorsFrame createSimpleFrame(const CSeparatorVariant& a, const CSeparatorVariant& b) {
    // Sides are ordered by their middles, so callers may pass them either way round.
    return b.GetCenterX() < a.GetCenterX() ? CSimpleSeparatorsFrame(b, a) : CSimpleSeparatorsFrame(a, b);
}

// Whether there is text above or below the frame, but none that runs across its ends.
bool doesFrameDivideText(const CContext& context, const CSRect& rect) {
    // The rectangle of a simple frame covers only the rows its sides share, so the text is tested
    // at the lower one of the two tops and at the higher one of the two bottoms.
    return !context.DoesTextRunAcrossRow(rect.Left, rect.Right, rect.Top) &&
        !context.DoesTextRunAcrossRow(rect.Left, rect.Right, rect.Bottom) &&
        (context.HasWords(rect.Left, context.AreaRect.Top, rect.Right, rect.Top) ||
            context.HasWords(rect.Left, rect.Bottom, rect.Right, context.AreaRect.Bottom));
}

// Finds the other side of a frame whose left side is the first separator; 0: none.
int findOtherSide(const CContext& context, const CSeparators& separators) {
    // The separators must be sorted by their left edge. Going from the end tries the rightmost
    // partner first and so gives the widest frame. Index 0 is the side itself, which leaves 0 free
    // to mean none.
    for (int i = separators.Size() - 1; i > 0; i--) {
        if (AreSidesOfFrame(context, separators[0], separators[i], WideEndTolerance) &&
            doesFrameDivideText(context, createSimpleFrame(separators[0], separators[i]).GetRect()))
            return i;
    }
    return 0;
}

// Finds a line that extends the frame. The upper extension comes from the top of the area and ends beside the sides,
// the lower one begins there. The search begins with the longest ones. An empty variant: none.
CSeparatorVariant findExtension(const CContext& context, const CSimpleSeparatorsFrame& frame, bool isUpper) {
    const CSeparatorVariant& left = frame.GetLeftSeparator();
    const CSeparatorVariant& right = frame.GetRightSeparator();
    const int tolerance = CContext::GetEndTolerance(left, right, WideEndTolerance * context.TextHeight);
    const auto extendsSide = [&](const CSeparatorVariant& extension, const CSeparatorVariant& side) {
        // For a side from 200 to 600 and a tolerance of 20, the upper extension must begin at 180
        // or higher and end between 180 and 580.
        if (isUpper)
            return extension.GetTop() <= side.GetTop() - tolerance &&
                extension.GetBottom() >= side.GetTop() - tolerance &&
                extension.GetBottom() <= side.GetBottom() - tolerance;
        // For the same side the lower extension must begin between 220 and 620 and end at 620 or
        // further down.
        return extension.GetTop() >= side.GetTop() + tolerance && extension.GetTop() <= side.GetBottom() + tolerance &&
            extension.GetBottom() >= side.GetBottom() + tolerance;
    };
    // An extension has to fit both sides at once and may not stick out beyond their outer edges.
    // Its way to the edge of the area must be free of words.
    CSeparators extensions = filterSeparators(context.VertSeparators, [&](const CSeparatorVariant& separator) {
        return separator != left && separator != right && separator.GetLeft() >= left.GetLeft() &&
            separator.GetRight() <= right.GetRight() && extendsSide(separator, left) && extendsSide(separator, right) &&
            (isUpper ? context.DoesReachTop(separator) : context.DoesReachBottom(separator));
    });
    if (isUpper) {
        sortSeparators(extensions, &CSeparatorVariant::GetTop);
        for (const CSeparatorVariant& extension : extensions) {
            // Words in the gap between the extension and the inner rows would break the line. If
            // the extension already ends within the inner rows, the rectangle is upside down and
            // thus has no words.
            if (!context.HasWords(
                    extension.GetLeft(), extension.GetBottom(), extension.GetRight(), frame.GetInnerRows().Begin))
                return extension;
        }
        return {};
    }
    sortSeparators(extensions, &CSeparatorVariant::GetBottom);
    // Sorted by the bottom, the last one reaches furthest down, so the walk goes backwards.
    for (int i = extensions.Size() - 1; i >= 0; i--) {
        const CSeparatorVariant& extension = extensions[i];
        if (!context.HasWords(extension.GetLeft(), frame.GetInnerRows().End, extension.GetRight(), extension.GetTop()))
            return extension;
    }
    return {};
}

// Shifted frames

bool areShiftedSides(const CContext& context, const CSeparatorVariant& upper, const CSeparatorVariant& lower) {
    // The rules must be far apart. Two that are nearly in line are a matter for the zigzag search.
    if (upper == lower || areNearHorizontally(upper, lower, MinShiftedDistance * context.FarDistance))
        return false;
    // The same measure that lets the ends of a simple frame differ is here the least by which they
    // must differ.
    const int shift = CContext::GetEndTolerance(upper, lower, WideEndTolerance * context.TextHeight);
    const int overlap = std::min(upper.GetBottom(), lower.GetBottom()) - std::max(upper.GetTop(), lower.GetTop());
    // The upper rule must both begin and end higher, so one that merely spans the other does not
    // pass. The overlap must also be four times the width of the thinner rule: widths of 5 and 8
    // ask for 20 rows, even when the text height is unknown. This keeps the inner rows from being
    // empty when the frame is built.
    return upper.GetTop() <= lower.GetTop() - shift && upper.GetBottom() <= lower.GetBottom() - shift &&
        overlap >= std::max(MinShiftedOverlap * context.TextHeight, 4 * std::min(upper.GetWidth(), lower.GetWidth()));
}

// Zigzag frames

bool areOneBelowOther(const CContext& context, const CSeparatorVariant& upper, const CSeparatorVariant& lower) {
    // The allowed sideways gap is never more than the width of the thinner rule, so the two ends
    // of a zigzag are nearly in line.
    const int distance = std::min(WideEndTolerance * context.TextHeight, std::min(upper.GetWidth(), lower.GetWidth()));
    // Accepts the two in either order. If the upper one in fact lies below the lower one,
    // isMiddleOfZigzag rejects every middle, because it would have to begin below the place where
    // it must end.
    return upper != lower && (upper.GetTop() >= lower.GetBottom() || lower.GetTop() >= upper.GetBottom()) &&
        areNearHorizontally(upper, lower, distance);
}

bool isMiddleOfZigzag(const CContext& context, const CSeparatorVariant& middle, const CSeparatorVariant& upper,
    const CSeparatorVariant& lower) {
    const int tolerance = CContext::GetEndTolerance(upper, lower, WideEndTolerance * context.TextHeight);
    const int top = middle.GetTop();
    const int bottom = middle.GetBottom();
    // The middle begins beside the upper rule and ends beside the lower one. With an upper rule
    // from 0 to 300, a lower one from 400 to 800 and a tolerance of 20, its top must lie between
    // 20 and 320 and its bottom between 380 and 780.
    if (middle == upper || middle == lower || top < upper.GetTop() + tolerance || top > upper.GetBottom() + tolerance ||
        bottom < upper.GetBottom() + tolerance || bottom < lower.GetTop() - tolerance ||
        bottom > lower.GetBottom() - tolerance || top > lower.GetTop() - tolerance)
        return false;
    // Looks only at the columns that the middle and this end cover together. Unlike in
    // DoesTextRunAcrossRow, the strips begin right at the row, without the near distance.
    const auto doesTextRunThroughBend = [&](const CSeparatorVariant& end, int row) {
        const int left = std::min(middle.GetLeft(), end.GetLeft());
        const int right = std::max(middle.GetRight(), end.GetRight());
        return context.HasWords(left, row - context.FarDistance, right, row) &&
            context.HasWords(left, row, right, row + context.FarDistance);
    };
    return !doesTextRunThroughBend(upper, top) && !doesTextRunThroughBend(lower, bottom);
}

// Finds the middle part of a zigzag: the leftmost or the rightmost rule, whichever makes the larger jog. An empty
// variant: none.
CSeparatorVariant findMiddleOfZigzag(
    const CContext& context, const CSeparatorVariant& upper, const CSeparatorVariant& lower) {
    CSeparators middles = filterSeparators(context.VertSeparators,
        [&](const CSeparatorVariant& separator) { return isMiddleOfZigzag(context, separator, upper, lower); });
    if (middles.IsEmpty())
        return {};
    // The first and the last one are then the outermost candidates, and only these two are
    // compared.
    sortSeparators(middles, &CSeparatorVariant::GetLeft);
    // The jog is the way sideways from the upper rule to the middle and on to the lower one. For
    // ends at 100 and 104, a middle at 60 gives 40 + 44 = 84 and one at 150 gives 50 + 46 = 96, so
    // the right one wins. In a tie the leftmost does.
    const auto getJog = [&](const CSeparatorVariant& middle) {
        return std::abs(middle.GetCenterX() - upper.GetCenterX()) + std::abs(middle.GetCenterX() - lower.GetCenterX());
    };
    return getJog(middles.Last()) > getJog(middles.First()) ? middles.Last() : middles.First();
}

// Corner frames

bool isLeftCorner(TCornerPosition position) {
    return position == CP_TopLeft || position == CP_BottomLeft;
}

bool isTopCorner(TCornerPosition position) {
    return position == CP_TopLeft || position == CP_TopRight;
}

// Whether the rules meet in a corner: what sticks out beyond the joint is less than half of each.
bool doMeetInCorner(const CContext& context, const CSeparatorVariant& vertical, const CSeparatorVariant& horizontal,
    TCornerPosition position) {
    Kst::Check(vertical.IsVertical() && !horizontal.IsVertical());
    // With an unknown text height this is 0, and the rules must touch.
    const int maxGap = MaxCornerGap * context.TextHeight;
    // Positive for a real gap, negative by the size of the overlap. A vertical rule from 100 to
    // 400 and a horizontal one from 410 to 414 give 410 - 400 = 10.
    const int vertGap =
        std::max(vertical.GetTop(), horizontal.GetTop()) - std::min(vertical.GetBottom(), horizontal.GetBottom());
    const int horzGap =
        std::max(vertical.GetLeft(), horizontal.GetLeft()) - std::min(vertical.GetRight(), horizontal.GetRight());
    // At a left corner the horizontal rule comes from the left and should end at the vertical one.
    // If it runs from 0 to 300 and the vertical rule has its middle at 280, then 20 stick out. A
    // rule that stops short gives a negative value, which only the gap test limits.
    const int horzExcess = isLeftCorner(position) ? horizontal.GetRight() - vertical.GetCenterX()
                                                  : vertical.GetCenterX() - horizontal.GetLeft();
    const int vertExcess = isTopCorner(position) ? vertical.GetBottom() - horizontal.GetCenterY()
                                                 : horizontal.GetCenterY() - vertical.GetTop();
    // The excess is doubled to compare it with half the length without rounding. Exactly half
    // still passes.
    return vertGap <= maxGap && horzGap <= maxGap && 2 * horzExcess <= horizontal.GetWidth() &&
        2 * vertExcess <= vertical.GetHeight();
}

CSRect getCornerRect(
    const CSRect& areaRect, const CSRect& vertical, const CSRect& horizontal, TCornerPosition position) {
    // Starts from the whole area and moves two edges up to the rules, which stay outside. In an
    // area that begins at 0, 0, a vertical rule from column 300 and a horizontal one from row 200
    // leave columns 0 to 300 and rows 0 to 200 as the top left corner.
    CSRect rect = areaRect;
    if (isLeftCorner(position))
        rect.Right = vertical.Left;
    else
        rect.Left = vertical.Right;
    if (isTopCorner(position))
        rect.Bottom = horizontal.Top;
    else
        rect.Top = horizontal.Bottom;
    return rect;
}

bool hasWordsBetween(const CContext& context, const CSRect& vertical, const CSRect& horizontal) {
    // The four strips are the possible gaps below, above, left and right of the joint. Those on a
    // side where there is no gap come out reversed and so have no words, which is why the position
    // is not needed here.
    return context.HasWords(vertical.Left, vertical.Bottom, vertical.Right, horizontal.Top) ||
        context.HasWords(vertical.Left, horizontal.Bottom, vertical.Right, vertical.Top) ||
        context.HasWords(horizontal.Right, horizontal.Top, vertical.Left, horizontal.Bottom) ||
        context.HasWords(vertical.Right, horizontal.Top, horizontal.Left, horizontal.Bottom);
}

void findCornerFrame(const CContext& context, const CSeparators& verticals, const CSeparators& horizontals,
    TCornerPosition position, Kst::CPointerArray<CSeparatorsFrame>& frames) {
    // Adds at most one frame for the position. The first pair that passes wins, so the order of
    // both lists decides, with the verticals counting first.
    for (const CSeparatorVariant& vertical : verticals) {
        for (const CSeparatorVariant& horizontal : horizontals) {
            if (!doMeetInCorner(context, vertical, horizontal, position))
                continue;
            const CSRect rect = getCornerRect(context.AreaRect, vertical.GetRect(), horizontal.GetRect(), position);
            const auto overlapsRect = [&rect](
                                          const CSeparatorsFrame* frame) { return frame->GetRect().Intersects(rect); };
            // A corner without words separates nothing. This test also skips an empty rectangle,
            // which the constructor of the frame would not accept. Corners found earlier keep
            // their place against overlapping ones.
            if (!context.HasWords(rect.Left, rect.Top, rect.Right, rect.Bottom) ||
                std::ranges::any_of(frames, overlapsRect) ||
                hasWordsBetween(context, vertical.GetRect(), horizontal.GetRect()))
                continue;
            frames.Add(new CCornerSeparatorsFrame(position, vertical, horizontal, rect));
            return;
        }
    }
}

}

bool AreSidesOfFrame(
    const CSeparatorsFramesContext& context, const CSeparatorVariant& a, const CSeparatorVariant& b, int endTolerance) {
    // A rule is no partner for itself, and two strokes that lie close together do not enclose
    // text.
    if (a == b || areNearHorizontally(a, b, context.FarDistance))
        return false;
    // The tolerance is given in text heights and cut to a quarter of the shorter side. With an
    // unknown text height both ends must match exactly.
    const int tolerance = CContext::GetEndTolerance(a, b, endTolerance * context.TextHeight);
    return std::abs(a.GetTop() - b.GetTop()) <= tolerance && std::abs(a.GetBottom() - b.GetBottom()) <= tolerance;
}

void FindSimpleFrames(const CSeparatorsFramesContext& context, Kst::CArray<CSimpleSeparatorsFrame>& frames) {
    // Works on a copy, because used rules are taken out as the search goes on. Sorting by the left
    // edge is what findOtherSide relies on.
    CSeparators separators = context.VertSeparators;
    sortSeparators(separators, &CSeparatorVariant::GetLeft);
    while (!separators.IsEmpty()) {
        // Copied, not referenced, since the deletions below move the elements of the array.
        const CSeparatorVariant side = separators.First();
        const int otherIndex = findOtherSide(context, separators);
        if (otherIndex != 0) {
            const CSeparatorVariant otherSide = separators[otherIndex];
            frames.Add(createSimpleFrame(side, otherSide));
            separators.DeleteAt(otherIndex);
            // No other frame is made of rules that would go with these two.
            for (int i = separators.Size() - 1; i > 0; i--) {
                // For example, a third rule of the same height between the two sides goes here and
                // cannot start a frame of its own. Index 0 is spared, as the side is deleted
                // below.
                if (AreSidesOfFrame(context, separators[i], side, WideEndTolerance) ||
                    AreSidesOfFrame(context, separators[i], otherSide, WideEndTolerance))
                    separators.DeleteAt(i);
            }
        }
        // The side goes whether or not it found a partner, so each round shortens the list and the
        // loop ends.
        separators.DeleteAt(0);
    }
}

void FindExtendedFrames(const CSeparatorsFramesContext& context,
    const Kst::CArray<CSimpleSeparatorsFrame>& simpleFrames, Kst::CPointerArray<CSeparatorsFrame>& frames) {
    for (const CSimpleSeparatorsFrame& frame : simpleFrames) {
        // Both extensions are required. A pair of sides with only one of them gives no extended
        // frame but may still end up as a simple one.
        const CSeparatorVariant upper = findExtension(context, frame, true);
        const CSeparatorVariant lower = findExtension(context, frame, false);
        if (!upper.IsEmpty() && !lower.IsEmpty())
            frames.Add(new CExtendedSeparatorsFrame(frame.GetLeftSeparator(), frame.GetRightSeparator(), upper, lower));
    }
}

void FindShiftedFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames) {
    // A rule with no words above or below it is in both lists; areShiftedSides keeps it from being
    // paired with itself.
    const CSeparators uppers = getReaching(context, context.VertSeparators, &CContext::DoesReachTop);
    CSeparators lowers = getReaching(context, context.VertSeparators, &CContext::DoesReachBottom);
    for (int i = uppers.Size() - 1; i >= 0; i--) {
        const CSeparatorVariant& upper = uppers[i];
        for (int j = lowers.Size() - 1; j >= 0; j--) {
            const CSeparatorVariant& lower = lowers[j];
            if (!areShiftedSides(context, upper, lower))
                continue;
            const bool isUpperLeft = upper.GetCenterX() < lower.GetCenterX();
            // Built on the stack first to get the rectangle and the inner rows for the tests
            // below. Only a frame that passes is copied to the heap.
            const CShiftedSeparatorsFrame frame(isUpperLeft ? upper : lower, isUpperLeft ? lower : upper, upper, lower);
            const CSRect& rect = frame.GetRect();
            // The inner rows begin at the top of the lower rule and end at the bottom of the upper
            // one. Text that runs across the full width at either row shows that the rules do not
            // divide it there.
            if (context.DoesTextRunAcrossRow(rect.Left, rect.Right, frame.GetInnerRows().Begin) ||
                context.DoesTextRunAcrossRow(rect.Left, rect.Right, frame.GetInnerRows().End))
                continue;
            frames.Add(new CShiftedSeparatorsFrame(frame));
            // Keeps the lower rule from being used for another upper one. The reference to it is
            // not valid for this element any longer, so nothing may read it before the break.
            lowers.DeleteAt(j);
            break;
        }
    }
}

void FindZigzagFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames) {
    const CSeparators uppers = getReaching(context, context.VertSeparators, &CContext::DoesReachTop);
    CSeparators lowers = getReaching(context, context.VertSeparators, &CContext::DoesReachBottom);
    for (int i = uppers.Size() - 1; i >= 0; i--) {
        for (int j = lowers.Size() - 1; j >= 0; j--) {
            if (!areOneBelowOther(context, uppers[i], lowers[j]))
                continue;
            // The middle may be any vertical separator, whether or not it reaches an edge of the
            // area. Without one the next lower rule is tried.
            const CSeparatorVariant middle = findMiddleOfZigzag(context, uppers[i], lowers[j]);
            if (middle.IsEmpty())
                continue;
            frames.Add(new CZigzagSeparatorsFrame(uppers[i], middle, lowers[j]));
            lowers.DeleteAt(j);
            break;
        }
    }
}

void FindCornerFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames) {
    CSeparators tops = getReaching(context, context.VertSeparators, &CContext::DoesReachTop);
    CSeparators bottoms = getReaching(context, context.VertSeparators, &CContext::DoesReachBottom);
    CSeparators lefts = getReaching(context, context.HorzSeparators, &CContext::DoesReachLeft);
    CSeparators rights = getReaching(context, context.HorzSeparators, &CContext::DoesReachRight);
    if (tops.IsEmpty() || bottoms.IsEmpty() || lefts.IsEmpty() || rights.IsEmpty())
        return;
    // findCornerFrame takes the first pair that fits, so these sorts decide which one that is:
    // verticals are tried from left to right and horizontals from top to bottom.
    sortSeparators(tops, &CSeparatorVariant::GetLeft);
    sortSeparators(bottoms, &CSeparatorVariant::GetLeft);
    sortSeparators(lefts, &CSeparatorVariant::GetTop);
    sortSeparators(rights, &CSeparatorVariant::GetTop);
    // The order of the calls is a ranking, since a later corner that overlaps an earlier one is
    // passed over.
    findCornerFrame(context, tops, lefts, CP_TopLeft, frames);
    findCornerFrame(context, tops, rights, CP_TopRight, frames);
    findCornerFrame(context, bottoms, lefts, CP_BottomLeft, frames);
    findCornerFrame(context, bottoms, rights, CP_BottomRight, frames);
}

}
