/*
 * Finds words that form a thin strip along a side of the page. Cheap tests and two tables of
 * earlier answers come first; a new word is then compared on each side with the outer tenth of the
 * page and with the zone next to it, by counting the rows or columns it uses in both. The tables
 * are keyed by address, so the words have to stay alive as long as the object is used.
 */
#include "Models/ComplexPictures/MarginTexts.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinMarginQuality = 512;

using CRects = Kst::CArray<Kst::CRect>;

// Tells for each row or column of the zone how many rectangles it crosses.
Kst::CArray<int> countRects(const CRects& rects, const CSRect& zone, bool isVertical) {
    Kst::CArray<int> counts;
    // Each rectangle adds 1 where it begins and takes 1 away where it ends, and running sums turn
    // this into counts. A rectangle over rows 1 and 2 of a zone of 5 gives 0, 1, 1, 0, 0. The
    // extra entry takes the ends that fall on the far edge and is dropped afterwards.
    counts.SetSize((isVertical ? zone.Height() : zone.Width()) + 1);
    for (const Kst::CRect& rect : rects) {
        const CSRect common = IntersectRects(CSRect(rect), zone);
        if (common.IsEmpty())
            continue;
        counts[isVertical ? common.Top - zone.Top : common.Left - zone.Left]++;
        counts[isVertical ? common.Bottom - zone.Top : common.Right - zone.Left]--;
    }
    for (int i = 1; i < counts.Size(); i++)
        counts[i] += counts[i - 1];
    counts.DeleteLast();
    return counts;
}

// Rates how much the word belongs to the margin: it runs along the margin, in thin and long pieces that do not go on
// inside the page.
CQuality rateMargin(
    const Image::IRegion& word, const CRects& wordRects, const CSRect& margin, const CSRect& inside, bool isVertical) {
    const Kst::CArray<int> marginCounts = countRects(wordRects, margin, isVertical);
    const Kst::CArray<int> insideCounts = countRects(wordRects, inside, isVertical);
    const auto isUsed = [](int count) { return count > 0; };
    const auto usedInMargin = std::ranges::count_if(marginCounts, isUsed);
    const auto usedInside = std::ranges::count_if(insideCounts, isUsed);
    // This also turns away a word that is not in the margin at all, where both numbers are 0. Past
    // this point more margin rows are used than inside ones, so at least one is used in the margin
    // alone, and `length` below cannot be zero.
    if (2 * usedInside >= usedInMargin)
        return CQuality::WorstQuality;

    long long length = 0;
    long long area = 0;
    for (int i = 0; i < marginCounts.Size(); i++) {
        if (marginCounts[i] <= 0 || insideCounts[i] > 0)
            continue;
        length++;
        area += word.GetPixelCountInRect(isVertical
                ? Kst::CRect(margin.Left, margin.Top + i, margin.Right, margin.Top + i + 1)
                : Kst::CRect(margin.Left + i, margin.Top, margin.Left + i + 1, margin.Bottom));
    }
    Kst::Check(length > 0 && area >= length);
    // The length is compared with the mean thickness. A strip 140 long with 2800 pixels is 20
    // thick, so the ratio is 7 and the quality 4 * 1024 / 7, about 585, which is enough by itself;
    // a ratio of 6 gives 439 and is not.
    const int lengthToThickness = static_cast<int>(std::clamp(length / (area / length), 3LL, 10LL));
    return DivideRounded((lengthToThickness - 3) * 1024, 7);
}

}

bool CMarginTexts::IsMarginText(const CWordFragment& word) {
    if (page.PageObjects.IsSourceImageSynthetic() || !word.HasFreeShape() || word.IsXPicture())
        return false;
    const CSRect pageRect = page.Objects.GetPageRect();
    const int marginWidth = (pageRect.Width() + 5) / 10;
    const int marginHeight = (pageRect.Height() + 5) / 10;
    const CSRect inner(pageRect.Left + marginWidth, pageRect.Top + marginHeight, pageRect.Right - marginWidth,
        pageRect.Bottom - marginHeight);
    // A word that stays clear of the margins is answered here and not stored.
    if (inner.IsEmpty() || inner.IncludesRect(word.GetRect()) || otherWords.Has(&word))
        return false;
    if (marginTexts.Has(&word))
        return true;
    const bool isMarginText = isAtMargin(word, marginWidth, marginHeight);
    (isMarginText ? marginTexts : otherWords).Add(&word);
    return isMarginText;
}

bool CMarginTexts::isAtMargin(const CWordFragment& word, int marginWidth, int marginHeight) const {
    const CSRect rect = page.Objects.GetPageRect();
    const auto columns = [&rect](int from, int to) { return CSRect(from, rect.Top, to, rect.Bottom); };
    const auto rows = [&rect](int from, int to) { return CSRect(rect.Left, from, rect.Right, to); };
    const struct {
        CSRect Margin;
        CSRect Inside; // twice as wide
        bool IsVertical;
    } sides[] = {
        {columns(rect.Left, rect.Left + marginWidth), columns(rect.Left + marginWidth, rect.Left + 3 * marginWidth),
            true},
        {rows(rect.Top, rect.Top + marginHeight), rows(rect.Top + marginHeight, rect.Top + 3 * marginHeight), false},
        {columns(rect.Right - marginWidth, rect.Right), columns(rect.Right - 3 * marginWidth, rect.Right - marginWidth),
            true},
        {rows(rect.Bottom - marginHeight, rect.Bottom),
            rows(rect.Bottom - 3 * marginHeight, rect.Bottom - marginHeight), false},
    };
    CRects wordRects;
    word.GetOwnRegion()->GetRects(wordRects);
    CQuality quality = CQuality::WorstQuality;
    for (const auto& side : sides) {
        // The sides are combined, so a word that runs round a corner can pass with two sides that
        // would each be too weak.
        quality = quality | rateMargin(*word.GetOwnRegion(), wordRects, side.Margin, side.Inside, side.IsVertical);
        if (quality >= MinMarginQuality)
            return true;
    }
    return false;
}

}
