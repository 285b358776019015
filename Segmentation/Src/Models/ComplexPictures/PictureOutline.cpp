/*
 * Fills hollows in one side of a picture by working on its outline, an array with one x for each
 * row. FillOutlineBays walks down the rows, notes where the outline turns inward, and has
 * FindBayFillings propose rectangles at the first row where it comes out again. The largest one
 * that the callback does not block is appended, and it may become the border for the rest of the
 * same bay. A bay still open at the last row is left as it is.
 */
#include "Models/ComplexPictures/PictureOutline.h"

#include <algorithm>

namespace Folian {

namespace {

// What lies deeper in the picture: larger x on its left side, smaller ones on its right side. There equal places do not
// count as being as deep.
struct CDepth {
    const bool IsLeftSide;

    bool IsDeeper(int a, int b) const { return IsLeftSide ? a > b : a < b; }
    bool IsAsDeep(int a, int b) const { return IsLeftSide ? a >= b : a < b; }
};

Kst::CArray<int> buildOutline(
    const CSRect& pictureRect, bool isLeftSide, int top, const Kst::CArray<Kst::CRect>& pictureRects) {
    Kst::CArray<int> outline;
    outline.SetSize(pictureRect.Height());
    // A row without any rectangle keeps the opposite side of the picture, the deepest place there
    // is. Rows index the array, so the rectangles must lie within the picture's height from `top`
    // on.
    std::fill(outline.begin(), outline.end(), isLeftSide ? pictureRect.Right : pictureRect.Left);
    for (const Kst::CRect& rect : pictureRects) {
        for (int y = rect.Top; y < rect.Bottom; y++) {
            int& x = outline[y - top];
            x = isLeftSide ? std::min(x, rect.Left) : std::max(x, rect.Right);
        }
    }
    return outline;
}

}

// Finds the rectangles that fill a bay. Both of its flanks are climbed in turns, always the deeper one, and each step
// makes a level to fill up to.
void FindBayFillings(
    const Kst::CArray<int>& outline, int start, int deepest, bool isLeftSide, Kst::CArray<Kst::CRect>& fillings) {
    const CDepth depth{isLeftSide};
    const int count = outline.Size();
    const int bottom = outline[deepest];
    Kst::Check(bottom != outline[start] && depth.IsAsDeep(bottom, outline[start]));
    int upper = deepest - 1;
    while (upper > start && outline[upper] == bottom)
        upper--;
    int lower = deepest + 1;
    while (lower < count - 1 && outline[lower] == bottom)
        lower++;
    Kst::Check(lower < count && depth.IsAsDeep(bottom, outline[lower]));

    const auto add = [&](int level, int from, int to) {
        const Kst::CRect rect(isLeftSide ? level : bottom, from, isLeftSide ? bottom : level, to);
        Kst::Check(!rect.IsEmpty());
        fillings.Add(rect);
    };
    // -1 means no level yet. For the left outline 10, 20, 30, 20, 10 with `start` 0 and `deepest`
    // 2, the upper flank gives x 10 to 30 for rows 0 to 3, then the lower one the same for rows 0
    // to 4, ends exclusive.
    int upperLevel = -1;
    int lowerLevel = -1;
    bool isLowerDone = false;
    while (upper > start || !isLowerDone) {
        bool isLevel = false;
        while (upper > start && (isLowerDone || !depth.IsDeeper(outline[lower], outline[upper])) &&
            outline[upper] != outline[upper - 1]) {
            Kst::Check(depth.IsAsDeep(bottom, outline[upper]) && depth.IsAsDeep(outline[upper], outline[upper - 1]));
            isLevel = depth.IsAsDeep(bottom, outline[upper - 1]);
            // Once the lower flank has ended, rows farther out than its last level make no level,
            // as a filling there would stick out past that flank.
            if (isLowerDone && lowerLevel != -1 && depth.IsAsDeep(lowerLevel, outline[upper]))
                isLevel = outline[upper] == lowerLevel;
            upper--;
        }
        if (isLevel) {
            upperLevel = outline[upper];
            add(upperLevel, upper, lower);
        }
        if (!isLowerDone) {
            isLevel = false;
            while (lower < count && (upper <= start || !depth.IsDeeper(outline[upper], outline[lower])) &&
                depth.IsAsDeep(outline[lower - 1], outline[lower])) {
                Kst::Check(depth.IsAsDeep(bottom, outline[lower]));
                // The last row climbed decides. With an upper level of 10, a climb that ends at 20
                // or 10 gives a filling, but one that ends at 5 gives none.
                isLevel = upper > start || upperLevel == -1 || !depth.IsAsDeep(upperLevel, outline[lower]) ||
                    outline[lower] == upperLevel;
                lower++;
            }
            if (isLevel) {
                lowerLevel = outline[lower - 1];
                add(lowerLevel, upper, lower - 1);
            }
        }
        // Both climbs can stop at rows of equal depth. Without passing over them here, the outer
        // loop would not get on.
        while (upper > start && outline[upper] == outline[upper - 1])
            upper--;
        while (!isLowerDone && lower < count && outline[lower] == outline[lower - 1])
            lower++;
        // Equal rows must be skipped before this, because on the left side they would count as
        // turning inward and end the flank too early.
        isLowerDone = lower == count || depth.IsAsDeep(outline[lower], outline[lower - 1]);
    }
}

void FillOutlineBays(const CSRect& pictureRect, bool isLeftSide,
    const std::function<bool(const Kst::CRect&)>& isBlocked, Kst::CArray<Kst::CRect>& pictureRects) {
    if (pictureRects.IsEmpty())
        return;
    const CDepth depth{isLeftSide};
    const int top = pictureRects.First().Top;
    Kst::CArray<int> outline = buildOutline(pictureRect, isLeftSide, top, pictureRects);
    int start = -1; // of the bay, -1 outside
    for (int i = 1; i < outline.Size(); i++) {
        const int previous = outline[i - 1];
        if (start == -1) {
            if (depth.IsDeeper(outline[i], previous))
                start = i - 1;
            continue;
        }
        if (outline[i] == previous || depth.IsDeeper(outline[i], previous))
            continue;
        Kst::CArray<Kst::CRect> fillings;
        FindBayFillings(outline, start, i - 1, isLeftSide, fillings);
        // Goes from the largest proposal to the smallest. Each is moved from outline rows to page
        // rows just before it is tested.
        while (!fillings.IsEmpty()) {
            fillings.Last().Top += top;
            fillings.Last().Bottom += top;
            if (!isBlocked(fillings.Last()))
                break;
            fillings.DeleteLast();
        }
        if (fillings.IsEmpty()) {
            start = -1;
            continue;
        }
        // Behind the filling the bay may go on, now with the filling as its border.
        const Kst::CRect filling = fillings.Last();
        pictureRects.Add(filling);
        const int first = filling.Top - top;
        i = filling.Bottom - top;
        // If just rows 0 to 3 of 10, 20, 30, 20, 10 could be filled, rows 1 and 2 become 10. Row 3
        // is still deeper, so the bay stays open and row 4 leads to a new proposal from 10 to 20.
        if (i < outline.Size() && depth.IsDeeper(outline[i], outline[std::max(start, first - 1)]))
            std::fill(outline.begin() + std::max(start + 1, first), outline.begin() + i,
                isLeftSide ? filling.Left : filling.Right);
        else
            start = -1;
    }
}

}
