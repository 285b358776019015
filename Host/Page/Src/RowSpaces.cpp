#include "RowSpaces.h"

#include <algorithm>
#include <climits>

namespace Folian {

namespace {

constexpr int MinSpacesCount = 10;
constexpr int UsualShare = 40; // of the height, in percent
constexpr int MaxSpacesOfRow = 6; // on either side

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

}

CRowSpaces::CRowSpaces(const Kst::CArray<CSRect>& texts, int textHeight, int minWidth)
    : texts(texts), minWidth(minWidth), usualShare(UsualShare) {
    findSpaces(textHeight);
    for (std::vector<const CSpace*>* lists : {&before, &after, &nearest, &nearestAfter})
        lists->assign(texts.Size(), nullptr);
    std::vector<int> shares;
    for (const CSpace& space : spaces) {
        const int width = space.Rect.Width();
        if (2 * space.Rect.Height() >= std::min(texts[space.Left].Height(), texts[space.Right].Height())) {
            keepNarrower(space, nearest[space.Right]);
            keepNarrower(space, nearestAfter[space.Left]);
        }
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

void CRowSpaces::keepWider(const CSpace& space, const CSpace*& widest) {
    if (widest == nullptr || space.Rect.Width() > widest->Rect.Width())
        widest = &space;
}

void CRowSpaces::keepNarrower(const CSpace& space, const CSpace*& narrowest) {
    if (narrowest == nullptr || space.Rect.Width() < narrowest->Rect.Width())
        narrowest = &space;
}

// Whether the space is no more than half wider than the other one.
bool CRowSpaces::isSimilar(const CSpace& space, const CSpace* other, bool isWithoutOther) {
    return other != nullptr ? 2 * space.Rect.Width() < 3 * other->Rect.Width() : isWithoutOther;
}

int CRowSpaces::getHeight(const CSpace& space) const {
    return std::max({texts[space.Left].Height(), texts[space.Right].Height(), 1});
}

bool CRowSpaces::IsWiderThanSpaces(const CSpace& space) const {
    return !isSimilar(space, before[space.Left]) && !isSimilar(space, after[space.Right]) &&
        200 * space.Rect.Width() >= 3 * usualShare * getHeight(space);
}

int CRowSpaces::GetUsualWidth(int text) const {
    const CSpace& space = *nearest[text];
    std::vector<int> widths;
    const auto collect = [&](const std::vector<const CSpace*>& beside, int CSpace::*side) {
        const CSpace* other = beside[space.*side];
        for (int i = 0; i < MaxSpacesOfRow && other != nullptr && other->Rect.Width() < 5 * minWidth; i++) {
            widths.push_back(other->Rect.Width());
            other = beside[other->*side];
        }
    };
    collect(nearest, &CSpace::Left);
    collect(nearestAfter, &CSpace::Right);
    if (widths.empty())
        return usualShare * getHeight(space) / 100;
    const auto middle = widths.begin() + widths.size() / 2;
    std::nth_element(widths.begin(), middle, widths.end());
    return *middle;
}

void CRowSpaces::findSpaces(int textHeight) {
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

}
