#include "WhiteSeparatorsFinder.h"
#include <RectangularAreasMap.h>

#include <algorithm>
#include <climits>
#include <tuple>
#include <vector>

namespace Folian {

namespace {

constexpr int MaxRowsDistance = 6; // text heights
constexpr int MaxGapsToWideOnes = 3;
constexpr int MinAlignedWords = 3;
// Text heights, for the best quality. Narrower bands may be word spaces that happen to stand one below the other.
constexpr int FullLength = 12;
const Kst::rational FullWidth(3, 2);
constexpr int MaxMarkWidth = 2; // text heights, of a mark or number before a line and of the gap behind it
constexpr int MinMarkMargin = 6; // text heights of white on its other side
constexpr int MaxNumberGap = 12; // text heights between the number of a line in small type and its indented text

// The rows of a rectangle in which a neighbour hides what stands behind it. Of separate parts it keeps the largest:
// it only serves to stop looking early.
class CHiddenRows {
public:
    explicit CHiddenRows(const CSRect& rect) : rect(rect), top(rect.Bottom), bottom(rect.Bottom) {}

    void Add(const CSRect& neighbour) {
        if (neighbour.Top <= bottom && neighbour.Bottom >= top) {
            top = std::min(top, neighbour.Top);
            bottom = std::max(bottom, neighbour.Bottom);
        } else if (neighbour.Height() > bottom - top) {
            top = neighbour.Top;
            bottom = neighbour.Bottom;
        }
    }

    bool AreAll() const { return top <= rect.Top && bottom >= rect.Bottom; }

private:
    const CSRect& rect;
    short top;
    short bottom;
};

// Texts by the rows of the page that they stand in. The texts keep their order.
class CTextRows {
public:
    CTextRows(const Kst::CArray<CSRect>& texts, int rowHeight) : textsCount(texts.Size()), rowHeight(rowHeight) {
        int bottom = SHRT_MIN;
        for (const CSRect& text : texts) {
            top = std::min<int>(top, text.Top);
            bottom = std::max<int>(bottom, text.Bottom);
        }
        rows.resize(textsCount == 0 ? 0 : getRow(bottom) + 1);
        for (int i = 0; i < textsCount; i++) {
            for (int row = getRow(texts[i].Top); row <= getRow(texts[i].Bottom); row++)
                rows[row].push_back(i);
        }
    }

    // The first text from the index on that may stand beside the given one, or the number of texts.
    int FindBeside(const CSRect& text, int index) const {
        int first = textsCount;
        for (int row = getRow(text.Top); row <= getRow(text.Bottom); row++) {
            const auto place = std::lower_bound(rows[row].begin(), rows[row].end(), index);
            if (place != rows[row].end())
                first = std::min(first, *place);
        }
        return first;
    }

private:
    const int textsCount;
    const int rowHeight;
    int top = SHRT_MAX;
    std::vector<std::vector<int>> rows;

    int getRow(int y) const { return (y - top) / rowHeight; }
};

// The white between neighbours in the rows of a page, and what is usual between words.
class CRowSpaces {
public:
    struct CSpace {
        int Left; // the texts beside it
        int Right;
        CSRect Rect;
    };

    // The texts come by left, then top. Narrower white than the given width may part words.
    CRowSpaces(const Kst::CArray<CSRect>& texts, int textHeight, int minWidth) : texts(texts), minWidth(minWidth) {
        findSpaces(textHeight);
        before.assign(texts.Size(), nullptr);
        after.assign(texts.Size(), nullptr);
        std::vector<int> shares;
        for (const CSpace& space : spaces) {
            const int width = space.Rect.Width();
            if (width >= 2 * minWidth)
                continue;
            keepWider(space, before[space.Right]);
            keepWider(space, after[space.Left]);
            if (width < minWidth)
                shares.push_back(100 * width / getHeight(space));
        }
        if (static_cast<int>(shares.size()) >= MinSpacesCount) {
            const auto middle = shares.begin() + shares.size() / 2;
            std::nth_element(shares.begin(), middle, shares.end());
            usualShare = *middle;
        }
    }

    const std::vector<CSpace>& GetSpaces() const { return spaces; }

    // Than those of its own row, and than is usual for letters of this height.
    bool IsWiderThanSpaces(const CSpace& space) const {
        return !isSimilar(space, before[space.Left]) && !isSimilar(space, after[space.Right]) &&
            200 * space.Rect.Width() >= 3 * usualShare * getHeight(space);
    }

    // Words of listings stand far apart, but all of them. So do the numbers in the columns of a dense table.
    template <class TIsName> bool IsInListing(const CSpace& space, const TIsName& isName) const {
        int count = 0;
        bool hasName = isName(texts[space.Left]) || isName(texts[space.Right]);
        const auto countSimilar = [&](const std::vector<const CSpace*>& beside, int CSpace::*text) {
            for (const CSpace* other = beside[space.*text]; count < MinSimilarCount && isSimilar(space, other);
                 other = beside[other->*text]) {
                count++;
                hasName = hasName || isName(texts[other->*text]);
            }
        };
        countSimilar(before, &CSpace::Left);
        countSimilar(after, &CSpace::Right);
        return hasName && count >= MinSimilarCount && space.Rect.Width() < 2 * minWidth;
    }

private:
    static constexpr int MinSpacesCount = 10;
    static constexpr int MinSimilarCount = 2;
    static constexpr int UsualShare = 40; // of the height, in percent

    const Kst::CArray<CSRect>& texts;
    const int minWidth;
    std::vector<CSpace> spaces;
    std::vector<const CSpace*> before; // the widest beside each text, without that between columns
    std::vector<const CSpace*> after;
    int usualShare = UsualShare;

    static void keepWider(const CSpace& space, const CSpace*& widest) {
        if (widest == nullptr || space.Rect.Width() > widest->Rect.Width())
            widest = &space;
    }
    // No more than half wider.
    static bool isSimilar(const CSpace& space, const CSpace* other) {
        return other != nullptr && 2 * space.Rect.Width() < 3 * other->Rect.Width();
    }

    int getHeight(const CSpace& space) const {
        return std::max({texts[space.Left].Height(), texts[space.Right].Height(), 1});
    }

    void findSpaces(int textHeight) {
        const CTextRows rows(texts, textHeight);
        for (int i = 0; i < texts.Size(); i++) {
            const CSRect& left = texts[i];
            CHiddenRows hiddenRows(left);
            const CSRect* const firstBehind = std::lower_bound(texts.begin(), texts.end(), left.Right,
                [](const CSRect& rect, short position) { return rect.Left < position; });
            int next = static_cast<int>(firstBehind - texts.begin());
            while (!hiddenRows.AreAll() && (next = rows.FindBeside(left, next)) < texts.Size()) {
                const CSRect& right = texts[next++];
                if (left.Top >= right.Bottom || right.Top >= left.Bottom)
                    continue;
                hiddenRows.Add(right);
                spaces.push_back({i, next - 1,
                    {left.Right, std::max(left.Top, right.Top), right.Left, std::min(left.Bottom, right.Bottom)}});
            }
        }
    }
};

}

// Text and obstacles by place.
class CWhiteSeparatorsFinder::CSurroundings {
public:
    CSurroundings(const Kst::CArray<CSRect>& textRects, const Kst::CArray<CSRect>& obstacles)
        : map(textRects.Size() + obstacles.Size()) {
        areas.SetBufferSize(textRects.Size() + obstacles.Size());
        for (const Kst::CArray<CSRect>* rects : {&textRects, &obstacles}) {
            for (const CSRect& rect : *rects) {
                areas.Add(CRectangularArea(rect));
                map.AddObject(&areas.Last());
            }
        }
    }

    void FindIn(const CSRect& rect, CAreasList& found) const {
        found.DeleteAll();
        map.FindAreasInRect(rect, found);
    }

    bool IsFree(const CSRect& rect) const {
        Kst::CFastArray<const CRectangularArea*, 16> found;
        FindIn(rect, found);
        return found.IsEmpty();
    }

private:
    Kst::CArray<CRectangularArea> areas;
    CRectangularAreasMapBody map;
};

CWhiteSeparatorsFinder::CWhiteSeparatorsFinder(int textHeight, bool isScannedPage, const Kst::rational& minLength)
    : textHeight(textHeight),
      minWidth(std::max(isScannedPage ? 3 * textHeight / 4 : textHeight / 2, 2)),
      minLength((minLength * textHeight).Ceil()) {
    Kst::Check(textHeight >= 1);
}

void CWhiteSeparatorsFinder::SetNames(const Kst::CArray<CSRect>& rects) {
    names.clear();
    for (const CSRect& rect : rects)
        names.insert({rect.Left, rect.Top});
}

void CWhiteSeparatorsFinder::Find(
    const Kst::CArray<CSRect>& textRects, const Kst::CArray<CSRect>& obstacles, Kst::CArray<CWhiteBand>& result) const {
    const CSurroundings surroundings(textRects, obstacles);
    Kst::CArray<CGap> gaps;
    findRowGaps(textRects, surroundings, gaps);
    Kst::CArray<CSRect> bands;
    for (const bool withNarrowGaps : {false, true})
        joinGaps(gaps, withNarrowGaps, surroundings, bands);
    dropCoveredBands(bands);

    std::sort(bands.begin(), bands.end(), [](const CSRect& a, const CSRect& b) {
        return std::tie(a.Left, a.Top, a.Right, a.Bottom) < std::tie(b.Left, b.Top, b.Right, b.Bottom);
    });
    for (const CSRect& band : bands)
        result.Add({band, calculateQuality(band)});
}

// White between neighbours in one row. Narrow for their height is also that between the words of a heading, so only one
// that is wider than the spaces of its row may be more, and the one behind the first word of a line or before the last.
void CWhiteSeparatorsFinder::findRowGaps(
    const Kst::CArray<CSRect>& textRects, const CSurroundings& surroundings, Kst::CArray<CGap>& gaps) const {
    Kst::CArray<CSRect> sorted = textRects;
    std::sort(sorted.begin(), sorted.end(),
        [](const CSRect& a, const CSRect& b) { return std::tie(a.Left, a.Top) < std::tie(b.Left, b.Top); });
    const CRowSpaces spaces(sorted, textHeight, minWidth);
    const auto isFree = [&surroundings](const CSRect& beside) { return surroundings.IsFree(beside); };
    for (const CRowSpaces::CSpace& space : spaces.GetSpaces()) {
        const CSRect& left = sorted[space.Left];
        const CSRect& right = sorted[space.Right];
        const CSRect& gap = space.Rect;
        const int lowerHeight = std::min(left.Height(), right.Height());
        const bool isWide = gap.Width() >= minWidth && 4 * gap.Width() >= 3 * lowerHeight;
        const bool isInListing = spaces.IsInListing(space, [this](const CSRect& text) { return isName(text); });
        const bool areInOneRow = 4 * gap.Height() >= lowerHeight;
        const bool isApart =
            areInOneRow && !isInListing && (isWide || (2 * gap.Width() >= minWidth && spaces.IsWiderThanSpaces(space)));
        const bool canPartColumns = isWide || isApart ||
            (2 * gap.Width() >= minWidth &&
                (isFree({left.Left - minWidth, left.Top, left.Left, left.Bottom}) ||
                    isFree({right.Right, right.Top, std::min(right.Right + minWidth, SHRT_MAX), right.Bottom})));
        if (canPartColumns && surroundings.IsFree(gap))
            gaps.Add({gap, left.Left, isWide, isApart, isInListing, isGapOfMark(left, right, surroundings)});
    }
    std::sort(gaps.begin(), gaps.end(), [](const CGap& a, const CGap& b) {
        return std::tie(a.Rect.Top, a.Rect.Left, a.Rect.Right, a.Rect.Bottom) <
            std::tie(b.Rect.Top, b.Rect.Left, b.Rect.Right, b.Rect.Bottom);
    });
}

// Marks and numbers at the edge of a text belong to its lines, though they stand in a column: bullets, numbers of lines.
bool CWhiteSeparatorsFinder::isGapOfMark(
    const CSRect& left, const CSRect& right, const CSurroundings& surroundings) const {
    const int maxWidth = MaxMarkWidth * textHeight;
    const int margin = MinMarkMargin * textHeight;
    const int gap = right.Left - left.Right;
    const bool isSmall = 5 * left.Height() <= 3 * right.Height();
    if (!isName(left) && left.Width() <= maxWidth && gap <= (isSmall ? MaxNumberGap * textHeight : maxWidth) &&
        surroundings.IsFree({left.Left - margin, left.Top, left.Left, left.Bottom}))
        return true;
    return !isName(right) && right.Width() <= maxWidth && gap <= maxWidth &&
        !surroundings.IsFree({left.Left - maxWidth, left.Top, left.Left, left.Bottom}) &&
        surroundings.IsFree({right.Right, right.Top, std::min(right.Right + margin, SHRT_MAX), right.Bottom});
}

// A short word may stand in a column of longer ones, but marks alone are none. The longest word of a column may come as
// near to the next one as to a word of its own line; the other rows show that a column begins there. So does a column of
// different words that end at one place. Two rows are enough when both texts begin at one place far behind the words.
void CWhiteSeparatorsFinder::joinGaps(const Kst::CArray<CGap>& gaps, bool withNarrowGaps,
    const CSurroundings& surroundings, Kst::CArray<CSRect>& bands) const {
    struct CBand {
        CSRect Rect;
        int GapsCount;
        int WideCount;
        int ApartCount;
        int ListingsCount;
        bool IsAligned; // the texts behind it
        int MarksCount;
        int MinLeft;
        CShortInterval WordLefts;
    };
    Kst::CArray<CBand> openBands;
    const auto close = [&](const CBand& band) {
        const bool isRightAligned = band.GapsCount >= MinAlignedWords &&
            band.Rect.Left - band.MinLeft <= getTolerance() && band.WordLefts.Length() >= textHeight;
        const bool isPair = band.GapsCount == 2 && band.ApartCount == 2 && band.MarksCount == 0 && band.IsAligned &&
            3 * band.Rect.Height() >= 2 * minLength;
        if ((band.Rect.Height() >= minLength || isPair) && (band.WideCount < band.GapsCount) == withNarrowGaps &&
            (!withNarrowGaps || (isRightAligned && band.ApartCount > 0) ||
                band.GapsCount <= MaxGapsToWideOnes * band.ApartCount) &&
            3 * band.MarksCount <= 2 * band.GapsCount && 3 * band.ListingsCount <= 2 * band.GapsCount)
            bands.Add(band.Rect);
    };
    for (const auto& [gap, wordLeft, isWide, isApart, isInListing, isOfMark] : gaps) {
        if (!isWide && !withNarrowGaps)
            continue;
        bool isBandOfItsOwn = true;
        int remaining = 0;
        const int openCount = openBands.Size();
        for (int i = 0; i < openCount; i++) {
            CBand& band = openBands[i];
            const int right = band.Rect.Right;
            if (gap.Top - band.Rect.Bottom > MaxRowsDistance * textHeight) {
                close(band);
                continue;
            }
            if (withNarrowGaps ? alignGap(gap, surroundings, band.Rect) : joinGap(gap, surroundings, band.Rect)) {
                band.GapsCount++;
                band.IsAligned = band.IsAligned && std::abs(gap.Right - right) <= getTolerance();
                band.WideCount += isWide;
                band.ApartCount += isApart;
                band.ListingsCount += isInListing;
                band.MarksCount += isOfMark;
                band.MinLeft = std::min<int>(band.MinLeft, gap.Left);
                band.WordLefts = {std::min(band.WordLefts.Begin, wordLeft), std::max(band.WordLefts.End, wordLeft)};
                if (2 * band.Rect.Width() >= gap.Width())
                    isBandOfItsOwn = false;
            }
            openBands[remaining++] = band;
        }
        openBands.SetSize(remaining);
        if (isBandOfItsOwn)
            openBands.Add({gap, 1, isWide, isApart, isInListing, true, isOfMark, gap.Left, {wordLeft, wordLeft}});
    }
    for (const CBand& band : openBands)
        close(band);
}

// Continues the band with the gap where both are white and the rows between them are free.
bool CWhiteSeparatorsFinder::joinGap(const CSRect& gap, const CSurroundings& surroundings, CSRect& band) const {
    CSRect between = {std::max(band.Left, gap.Left), band.Bottom, std::min(band.Right, gap.Right), gap.Top};
    if (between.Width() < minWidth)
        return false;
    if (between.Top < between.Bottom) {
        Kst::CFastArray<const CRectangularArea*, 16> found;
        surroundings.FindIn(between, found);
        const CSRect shared = between;
        for (const CRectangularArea* area : found) {
            if (area->GetRect().Left <= shared.Left)
                between.Left = std::max(between.Left, area->GetRect().Right);
            if (area->GetRect().Right >= shared.Right)
                between.Right = std::min(between.Right, area->GetRect().Left);
        }
        if (between.Right - between.Left < minWidth || !surroundings.IsFree(between))
            return false;
    }
    band = {between.Left, band.Top, between.Right, std::max(band.Bottom, gap.Bottom)};
    return true;
}

// The same where the texts behind the gaps begin at one place, so that little white is enough.
bool CWhiteSeparatorsFinder::alignGap(const CSRect& gap, const CSurroundings& surroundings, CSRect& band) const {
    const CSRect joined = {
        std::max(band.Left, gap.Left), band.Top, std::min(band.Right, gap.Right), std::max(band.Bottom, gap.Bottom)};
    if (std::abs(gap.Right - band.Right) > getTolerance() || 2 * joined.Width() < minWidth ||
        !surroundings.IsFree(joined))
        return false;
    band = joined;
    return true;
}

// Of two bands that are largely the same the larger one stays; a longer one beside it, which shows more rows of a column.
void CWhiteSeparatorsFinder::dropCoveredBands(Kst::CArray<CSRect>& bands) {
    std::stable_sort(bands.begin(), bands.end(), [](const CSRect& a, const CSRect& b) { return a.Area() > b.Area(); });
    int keptCount = 0;
    for (const CSRect& band : bands) {
        const bool isCovered = std::any_of(bands.begin(), bands.begin() + keptCount, [&band](const CSRect& larger) {
            CSRect common = band;
            common.IntersectRect(larger);
            return 2 * common.Area() >= band.Area() && 8 * band.Height() <= 9 * larger.Height();
        });
        if (!isCovered)
            bands[keptCount++] = band;
    }
    bands.SetSize(keptCount);
}

CQuality CWhiteSeparatorsFinder::calculateQuality(const CSRect& band) const {
    const int fullLength = FullLength * textHeight;
    const int byLength = 1024 * std::min(band.Height(), fullLength) / fullLength;
    const int fullWidth = (FullWidth * textHeight).Ceil();
    return byLength * std::min(band.Width(), fullWidth) / fullWidth;
}

}
