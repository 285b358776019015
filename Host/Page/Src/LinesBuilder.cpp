/*
 * Joins words into lines, one group for each direction and inversion. Pairs of words that pass the
 * tests of gap, row and size become links; the links are taken from the smallest gap on, and a
 * word gives away each of its sides once. Obstacles of vertical text are transposed, so that left
 * and right run along the text there too. The chains have to be built before lines are created,
 * since the lines are read off the indices that building leaves in the words.
 */
#include "LinesBuilder.h"
#include "TextMeasures.h"
#include "Transposition.h"
#include <LineFragment.h>
#include <RectangularAreasMap.h>

#include <algorithm>
#include <climits>
#include <tuple>

namespace Folian {

namespace {

// Larger body to smaller one.
constexpr int MaxSizesRatioNumerator = 5;
constexpr int MaxSizesRatioDenominator = 2;

// Next and Previous are places in the array of the chains builder, not in the caller's list as
// Index is; -1 means that this side is still free.
struct CWordInLine {
    CWordFragment* Word;
    CTextBox Box;
    int Index; // in the caller's list
    bool IsText;
    int Next = -1;
    int Previous = -1;

    // Twice the coordinates of the centre.
    int CentreX() const { return Box.Left + Box.Right; }
    int CentreY() const { return Box.Top + Box.Bottom; }
};

// Whether the object is a drawing that nobody read as a word, nor as a mark.
bool isDrawing(const CWordFragment& word) {
    // All three have to hold: one quality above the worst, or a kernel height that is not
    // negative, is enough to make the object text.
    return word.GetQuality() <= CQuality::WorstQuality && word.GetSecondQuality() <= CQuality::WorstQuality &&
        word.GetKernelHeight() < 0;
}

// Two words that may follow each other.
struct CLink {
    // Never negative: words that overlap get 0 and rank with those that touch, so that the
    // distance of the centres decides between them.
    int Gap;
    // Across the text, and doubled like the centres themselves.
    int CentresDistance;
    int Left; // index of the word
    int Right;
};

// What stands between words, seen along the text.
class CObstacles {
public:
    CObstacles(const CAreas& areas, bool isVertical) : areas(areas), isVertical(isVertical) {
        if (areas.Size() <= MaxSimpleCount)
            return;
        // The map is given the addresses of the elements, so the array gets its full size before
        // the first is added and need not move them.
        rects.SetBufferSize(areas.Size());
        for (const CRectangularArea* area : areas) {
            rects.Add(CRectangularArea(getRect(*area)));
            map.AddObject(&rects.Last());
        }
    }

    // Whether one lies between the centres and covers at least half of the rows that the words share.
    bool StandsBetween(const CWordInLine& left, const CWordInLine& right) const {
        if (areas.Size() <= MaxSimpleCount) {
            return std::ranges::any_of(
                areas, [&](const CRectangularArea* area) { return blocks(*area, getRect(*area), left, right); });
        }
        CAreasList found;
        // The doubled centres are halved here, the right one rounded up: 25 becomes 13, so that an
        // area that begins at 12 is not lost. What is found is only a candidate and still goes
        // through the exact test.
        map.FindAreasInRect(
            {left.CentreX() / 2, getCommonTop(left, right), (right.CentreX() + 1) / 2, getCommonBottom(left, right)},
            found);
        return std::ranges::any_of(found, [&](const CRectangularArea* area) {
            // The rectangles were added in the order of the areas, so the place in the array leads
            // back to the original object. Its address is needed, since the copy would never equal
            // one of the words.
            const int index = static_cast<int>(static_cast<const CRectangularArea*>(area) - rects.begin());
            return blocks(*areas[index], area->GetRect(), left, right);
        });
    }

private:
    static constexpr int MaxSimpleCount = 16; // up to here a map costs more than it saves

    const CAreas& areas;
    const bool isVertical;
    Kst::CArray<CRectangularArea> rects;
    CRectangularAreasMapBody map;

    CSRect getRect(const CRectangularArea& area) const {
        return isVertical ? Transpose(area.GetRect()) : area.GetRect();
    }

    static int getCommonTop(const CWordInLine& a, const CWordInLine& b) { return std::max(a.Box.Top, b.Box.Top); }
    static int getCommonBottom(const CWordInLine& a, const CWordInLine& b) {
        return std::min(a.Box.Bottom, b.Box.Bottom);
    }

    static bool blocks(
        const CRectangularArea& area, const CSRect& rect, const CWordInLine& left, const CWordInLine& right) {
        // Measured from centre to centre, not from edge to edge, so an area that lies over the
        // inner half of a word counts as well.
        if (2 * rect.Left >= right.CentreX() || 2 * rect.Right <= left.CentreX())
            return false;
        const int top = getCommonTop(left, right);
        const int bottom = getCommonBottom(left, right);
        const int covered = std::min<int>(bottom, rect.Bottom) - std::max<int>(top, rect.Top);
        // With shared rows from 100 to 120, an area from 108 down to 130 covers 12 of 20 and
        // blocks, while one that begins at 112 covers 8 and does not. Words that share no row give
        // a negative height, which the second test alone could let through. The words themselves
        // may be among the obstacles and must not block their own link.
        return covered > 0 && 2 * covered >= bottom - top && &area != left.Word && &area != right.Word;
    }
};

// Handles words of one direction and inversion.
class CChainsBuilder {
public:
    CChainsBuilder(
        const Kst::CArray<CWordInLine>& words, int textHeight, const Kst::rational& maxGap, int maxDrawingHeight)
        : words(words),
          textHeight(textHeight),
          maxDrawingHeight(maxDrawingHeight),
          gapNumerator(maxGap.Numerator()),
          gapDenominator(maxGap.Denominator()) {
        // Halving both keeps the ratio roughly and leaves room for the products in
        // isGapInsideLine. The denominator stops at 1 and so cannot become zero.
        while (std::max(gapNumerator, gapDenominator) > INT_MAX) {
            gapNumerator /= 2;
            gapDenominator = std::max(gapDenominator / 2, 1LL);
        }
    }

    // Links words that are the nearest to each other first. Every word has at most one on each side.
    void Build(const CObstacles& obstacles) {
        Kst::CArray<CLink> links;
        findLinks(links);
        // The indices come last so that equal distances are always resolved in the same way, as
        // std::sort keeps no order among equals.
        std::sort(links.begin(), links.end(), [](const CLink& a, const CLink& b) {
            return std::tie(a.Gap, a.CentresDistance, a.Left, a.Right) <
                std::tie(b.Gap, b.CentresDistance, b.Left, b.Right);
        });
        // With gaps of 5 between A and B and 30 between B and C, and B 40 wide, the link from A to
        // C has a gap of 75. It comes last and is refused, since A already has a next word.
        for (const CLink& link : links) {
            CWordInLine& left = words[link.Left];
            CWordInLine& right = words[link.Right];
            // The obstacles, which may need a search in the map, are asked only while both sides
            // are still free.
            if (left.Next >= 0 || right.Previous >= 0 || obstacles.StandsBetween(left, right))
                continue;
            left.Next = link.Right;
            right.Previous = link.Left;
        }
    }

    // Needs the links that Build has set; before that each word would make a line of its own. A
    // chain begins at a word without a previous one, so each word gets into exactly one line.
    void CreateLines(Kst::CArray<std::pair<int, Kst::CPtr<CLineFragment>>>& lines) const {
        for (const CWordInLine& first : words) {
            if (first.Previous >= 0)
                continue;
            const Kst::CPtr<CLineFragment> line = new CLineFragment;
            line->SetVertical(first.Word->IsVertical());
            line->SetInverted(first.Word->IsInverted());
            CWords lineWords;
            int lowestIndex = first.Index;
            // This ends because every link leads to a word whose centre lies farther to the right,
            // so a chain cannot close into a circle.
            for (const CWordInLine* word = &first;; word = &words[word->Next]) {
                lineWords.Add(word->Word);
                lowestIndex = std::min(lowestIndex, word->Index);
                if (word->Next < 0)
                    break;
            }
            line->AddWordFragments(lineWords);
            lines.Add({lowestIndex, line});
        }
    }

private:
    // A copy, so the links are not written to the caller's group.
    Kst::CArray<CWordInLine> words;
    const int textHeight;
    const int maxDrawingHeight;
    long long gapNumerator;
    long long gapDenominator;

    void findLinks(Kst::CArray<CLink>& links) const {
        // Words of one row overlap across the text.
        Kst::CArray<int> order;
        for (int i = 0; i < words.Size(); i++)
            order.Add(i);
        std::sort(order.begin(), order.end(),
            [this](int a, int b) { return std::pair(getTop(words[a]), a) < std::pair(getTop(words[b]), b); });
        for (int i = 0; i < order.Size(); i++) {
            const CWordInLine& upper = words[order[i]];
            const int bottom = std::max(upper.Box.Bottom, upper.Box.BodyBottom);
            // The words are sorted by their tops, so the first one that begins at or below the
            // bottom ends the search: all later ones begin no higher.
            for (int j = i + 1; j < order.Size() && getTop(words[order[j]]) < bottom; j++) {
                const CWordInLine& lower = words[order[j]];
                // Words with equal centres get no link, since neither comes before the other.
                if (upper.CentreX() < lower.CentreX())
                    addLink(order[i], order[j], links);
                else if (lower.CentreX() < upper.CentreX())
                    addLink(order[j], order[i], links);
            }
        }
    }

    static int getTop(const CWordInLine& word) { return std::min(word.Box.Top, word.Box.BodyTop); }

    void addLink(int leftIndex, int rightIndex, Kst::CArray<CLink>& links) const {
        const CWordInLine& left = words[leftIndex];
        const CWordInLine& right = words[rightIndex];
        const int gap = right.Box.Left - left.Box.Right;
        if (left.IsText != right.IsText ||
            (!left.IsText && std::max(left.Box.Height(), right.Box.Height()) > maxDrawingHeight) ||
            !isGapInsideLine(left.Box, right.Box, gap) || !AreInOneRow(left.Box, right.Box, textHeight) ||
            !areOfOneSize(left.Box, right.Box))
            return;
        links.Add({std::max(gap, 0), std::abs(left.CentreY() - right.CentreY()), leftIndex, rightIndex});
    }

    // Tall words may stand wider apart, but small print does not reach over a gap of its size in the text around it. What
    // counts is the height of the font, of which most words have four fifths.
    bool isGapInsideLine(const CTextBox& left, const CTextBox& right, int gap) const {
        // An overlap of more than half of the narrower word is refused: for widths of 40 and 60 a
        // gap of -20 passes and -21 does not.
        if (2 * gap < -std::min(left.Width(), right.Width()))
            return false;
        const int height = std::max(left.Height(), right.Height());
        // The factors 5 here and 8 below turn four fifths into the height of the font without
        // fractions. With a text height of 20, words 10 high and a largest gap of 3/2, the reach
        // is 5 * 30 = 150, and 16 * gap <= 450 allows gaps up to 28.
        const long long reach = 5 * std::max(2 * height, std::min(2 * textHeight, 3 * height));
        // A gap of up to half the text height passes whatever the largest gap is.
        return 2 * gap <= textHeight || 8 * gap * gapDenominator <= gapNumerator * reach;
    }

    bool areOfOneSize(const CTextBox& a, const CTextBox& b) const {
        // Small boxes are exempt from the comparison of bodies.
        if (IsSmall(a, textHeight) || IsSmall(b, textHeight))
            return true;
        const auto [smaller, larger] = std::minmax({a.BodyHeight(), b.BodyHeight()});
        // Bodies of 10 and 25 still go together, 10 and 26 do not.
        return MaxSizesRatioDenominator * larger <= MaxSizesRatioNumerator * smaller;
    }
};

// The places of the words in the list, without those of repeated ones.
void getDifferentWords(const CWords& words, Kst::CArray<int>& indices) {
    // Sorting by address and then by place puts the earliest place of each word first, and only
    // that one is kept: A, B, A gives 0 and 1. The second sort restores the order of the list, so
    // that the result does not depend on addresses. A null word fails the check.
    Kst::CArray<std::pair<const CWordFragment*, int>> sorted;
    for (int i = 0; i < words.Size(); i++) {
        Kst::Check(words[i] != nullptr);
        sorted.Add({words[i], i});
    }
    std::sort(sorted.begin(), sorted.end());
    for (int i = 0; i < sorted.Size(); i++) {
        if (i == 0 || sorted[i].first != sorted[i - 1].first)
            indices.Add(sorted[i].second);
    }
    std::sort(indices.begin(), indices.end());
}

int measureGroupHeight(const Kst::CArray<CWordInLine>& group) {
    CWords words;
    Kst::CArray<CHeightAndWidth> sizes;
    for (const CWordInLine& word : group) {
        words.Add(word.Word);
        sizes.Add({word.Box.Height(), word.Box.Width()});
    }
    const int height = MeasureTextHeight(words);
    // A negative height means that none was measured; the sizes of the boxes then have to do.
    return height >= 0 ? height : CalculateTypicalHeight(sizes);
}

}

Kst::CPtr<CLineFragments> BuildTextLines(
    const CWords& words, const CAreas& obstacles, int textHeight, const Kst::rational& maxGap, int maxDrawingHeight) {
    Kst::CArray<int> indices;
    getDifferentWords(words, indices);

    const Kst::CPtr<CLineFragments> result = new CLineFragments;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<std::pair<int, Kst::CPtr<CLineFragment>>> lines;
        for (const bool isInverted : {false, true}) {
            Kst::CArray<CWordInLine> group;
            for (const int index : indices) {
                CWordFragment* const word = words[index];
                if (word->IsVertical() == isVertical && word->IsInverted() == isInverted)
                    group.Add({word, CTextBox(*word), index, !isDrawing(*word)});
            }
            if (group.IsEmpty())
                continue;
            // Without a given text height each group is measured by itself, so inverted words may
            // get another height than the rest.
            CChainsBuilder builder(
                group, textHeight >= 0 ? textHeight : measureGroupHeight(group), maxGap, maxDrawingHeight);
            builder.Build(CObstacles(obstacles, isVertical));
            builder.CreateLines(lines);
        }
        // Lines of both inversions are sorted together, from top to bottom and then from left to
        // right, with vertical ones transposed first. The lowest index differs from line to line
        // and settles ties. All horizontal lines come before the vertical ones.
        std::sort(lines.begin(), lines.end(), [isVertical](const auto& a, const auto& b) {
            const CSRect first = isVertical ? Transpose(a.second->GetRect()) : a.second->GetRect();
            const CSRect second = isVertical ? Transpose(b.second->GetRect()) : b.second->GetRect();
            return std::tie(first.Top, first.Left, a.first) < std::tie(second.Top, second.Left, b.first);
        });
        for (const auto& [index, line] : lines)
            result->AddObject(line.Ptr());
    }
    return result;
}

}
