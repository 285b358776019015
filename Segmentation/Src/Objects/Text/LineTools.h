#pragma once

#include <algorithm>
#include <LineFragment.h>

namespace Scrivo {
class IPageObjects;
}

// Questions about the lines of tables, keys and headings. Arrays hold plain pointers or references.
namespace Folian {

// Those in Hebrew and Arabic do, but not on a page that was mirrored to read them.
bool DoLinesBeginAtRight(const Scrivo::IPageObjects& page);

// Whether the lines stand side by side in one row of text.
bool HaveOverlappingKernels(const CLineFragment& a, const CLineFragment& b);

// The index behind the last line of the row of text that begins with line `first`. The lines are sorted by top, then
// left.
template <class TLine> int FindTextRowEnd(const Kst::CArray<TLine>& lines, int first) {
    int end = first + 1;
    while (end < lines.Size() && HaveOverlappingKernels(*lines[end], *lines[first]))
        end++;
    return end;
}

// The one of `count` lines, at least one, that ends farthest right; the first of equals.
template <class TLine> const TLine& GetRightmostLine(const Kst::CArray<TLine>& lines, int first, int count) {
    Kst::Check(first >= 0 && count >= 1 && count <= lines.Size() - first);
    return *std::max_element(lines.begin() + first, lines.begin() + first + count,
        [](const TLine& a, const TLine& b) { return a->GetRight() < b->GetRight(); });
}

// A colon may be a word of its own or two dots.
bool LineEndsWithColon(const CLineFragment& line);
bool HasColonInRange(const CLineFragment& line, int from, int to);

// A rough thickness of the strokes, in whole pixels: at least 1, -1 without black pixels. `PrintBoldness.h` measures
// finer.
template <class TLine> int CalculateLinesBoldness(const Kst::CArray<TLine>& lines) {
    long long blackPixels = 0;
    long long strokesLength = 0;
    for (const TLine& line : lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (const CRasterObjectInfo* const info = word->GetRasterInfo()) {
                blackPixels += info->BlackPixels;
                strokesLength += info->RowRuns + info->ColumnRuns;
            }
        }
    }
    if (blackPixels == 0)
        return -1;
    Kst::Check(strokesLength > 0);
    return static_cast<int>(std::max(blackPixels / strokesLength, 1LL));
}

// Whether a surely recognized object, a word for instance, lies on the given one.
template <class TObject>
bool HasConfidentObjectInRect(const CRectangularArea& object, const Kst::CArray<TObject>& objects) {
    static constexpr CQuality MaxDoubtfulQuality = 511;
    const CSRect& rect = object.GetRect();
    return !rect.IsEmpty() && std::ranges::any_of(objects, [&rect](const TObject& other) {
        return !other->GetRect().IsEmpty() && other->GetRect().Intersects(rect) &&
            other->GetQuality() > MaxDoubtfulQuality;
    });
}

}
