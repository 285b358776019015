#pragma once

#include <Array.h>
#include <Quality.h>
#include <Rect.h>
#include <RectTools.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

// The ramps of `QualityRamps.h` for areas, which may be too large for them.
CQuality RateFall(long long value, long long good, long long bad);
CQuality RateRise(long long value, long long bad, long long good);

// How far the word stands by itself in its line: pixels shared with others, and how many of the others count as text.
// Words that overlap by less than the margin stand side by side.
template <class TIsCounted>
CQuality RateWordOverlaps(const CWordFragment& word, const Kst::CArray<const CWordFragment*>& words, int margin,
    const TIsCounted& isCounted) {
    const CSRect& rect = word.GetRect();
    CQuality quality = CQuality::BestQuality;
    int count = 0;
    for (const CWordFragment* other : words) {
        const CSRect& otherRect = other->GetRect();
        if (other == &word || rect.Left + margin >= otherRect.Right || otherRect.Left >= rect.Right - margin ||
            rect.Top >= otherRect.Bottom || otherRect.Top >= rect.Bottom)
            continue;
        count += isCounted(*other);
        const CSRect common = IntersectRects(rect, otherRect);
        quality = quality * RateFall(common.Area(), 0, rect.Area() / 4);
    }
    return quality * CQuality(2 - std::min(count, 2), 2);
}

}
