#include "Finders/Tables/Hypotheses/AlignedTexts.h"
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"

#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr int MinRowsCount = 2;
const CQuality MinMarkQuality = 512;
const Kst::rational MinSpaceRatio(8, 5); // of a gap to the usual space
// In line heights:
constexpr int MaxColumnsDistance = 24;
constexpr int MaxRowsDistance = 6;
constexpr int MaxGap = 8;
constexpr int MaxMarkWidth = 2;
constexpr int MaxMenuDistance = 5;
const Kst::rational MaxSideDistance(3, 2); // of texts in one row
const Kst::rational MinSureWhite(3, 2); // around the rows

// Rows one below the other that white runs through.
struct CBlock {
    CSRect Rect;
    int GapLeft;
    int GapRight;
    int MaxWhite = 0; // between two rows
};

// Looks for a few rows that stand closer to each other than to other text, and that one gap parts from top to bottom.
class CPartedRowsSearch {
public:
    explicit CPartedRowsSearch(CTableHypothesesSearch& search) : search(search), lineHeight(search.LineHeight) {
        findMinGap();
        for (const CLineFragment* line : search.Lines) {
            const int height = line->GetRect().Height();
            if (!line->IsVertical() && height >= DivideRounded(lineHeight, 3) &&
                height <= MaxAlignedTextHeight * lineHeight)
                addTexts(*line);
        }
        texts.QuickSort(
            [](const CSRect& a, const CSRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
    }

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        for (const CSRect& text : texts) {
            const CSRect next = findNext(text);
            if (next.IsEmpty() || next.Left - text.Right < minGap)
                continue;
            const auto isKnown = [&](const CBlock& block) {
                return block.Rect.IncludesRect(text) && block.Rect.IncludesRect(next) && text.Right <= block.GapLeft &&
                    next.Left >= block.GapRight;
            };
            if (std::ranges::none_of(grown, isKnown))
                grow({UniteRects(text, next), text.Right, next.Left});
        }
        for (const CSRect& table : tables) {
            if (search.IsFull())
                break;
            const CSRect rect = IntersectRects(table, search.Fitter.GetAreaRect());
            if (!rect.IsEmpty())
                search.Add(search.Fitter.WidenByWords(rect, lineHeight / 2), THK_PartedRows, hypotheses);
        }
    }

private:
    CTableHypothesesSearch& search;
    const int lineHeight;
    int minGap = 0;
    Kst::CArray<CSRect> texts; // by top
    Kst::CArray<CBlock> grown;
    Kst::CArray<CSRect> tables;

    static void getWords(const CLineFragment& line, Kst::CArray<const CWordFragment*>& words) {
        for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
            words.Add(word.Ptr());
        words.QuickSort([](const CWordFragment* a, const CWordFragment* b) { return a->GetLeft() < b->GetLeft(); });
    }

    void findMinGap() {
        Kst::CArray<int> spaces;
        for (const CLineFragment* line : search.Lines) {
            Kst::CFastArray<const CWordFragment*, 32> words;
            getWords(*line, words);
            for (int i = 1; i < words.Size(); i++) {
                const int space = words[i]->GetLeft() - words[i - 1]->GetRect().Right;
                if (space > 0)
                    spaces.Add(space);
            }
        }
        minGap = lineHeight / 2;
        if (spaces.IsEmpty())
            return;
        std::nth_element(spaces.begin(), spaces.begin() + spaces.Size() / 2, spaces.end());
        minGap = std::max(minGap, (spaces[spaces.Size() / 2] * MinSpaceRatio).Round());
    }

    // Of which the gaps are wide. Bullets belong to no text.
    void addTexts(const CLineFragment& line) {
        Kst::CFastArray<const CWordFragment*, 32> words;
        getWords(line, words);
        CSRect text;
        for (const CWordFragment* word : words) {
            const CSRect& rect = word->GetRect();
            if (text.IsEmpty() && word->GetSecondQuality() >= MinMarkQuality && words.Size() > 1)
                continue;
            if (!text.IsEmpty() && rect.Left - text.Right >= minGap) {
                texts.Add(text);
                text = CSRect();
            }
            text.UnionRect(rect);
        }
        if (!text.IsEmpty())
            texts.Add(text);
    }

    template <class TFunction> void forEachText(int top, int bottom, const TFunction& function) const {
        ForEachTextBetween(texts, top, bottom, lineHeight, function);
    }

    // On the same line; empty: none.
    CSRect findNext(const CSRect& text) const {
        CSRect next;
        forEachText(text.Top, text.Bottom, [&](const CSRect& other) {
            if (other.Left >= text.Right && other.Left - text.Right <= MaxColumnsDistance * lineHeight &&
                2 * GetCommonHeight(text, other) >= std::min(text.Height(), other.Height()) &&
                (next.IsEmpty() || other.Left < next.Left))
                next = other;
        });
        return next;
    }

    // False when the text closes the gap.
    bool addText(const CSRect& text, CBlock& block) const {
        if (text.Left < block.GapLeft || text.Right - block.GapLeft < block.GapRight - text.Left)
            block.GapLeft = std::max<int>(block.GapLeft, text.Right);
        else
            block.GapRight = std::min<int>(block.GapRight, text.Left);
        block.Rect.UnionRect(text);
        return block.GapRight - block.GapLeft >= minGap;
    }

    // All that stands in its rows. False when that closes the gap.
    bool fillRows(CBlock& block) const {
        const int distance = (MaxSideDistance * lineHeight).Round();
        for (CSRect previous; previous != block.Rect;) {
            previous = block.Rect;
            bool isOpen = true;
            forEachText(previous.Top + lineHeight / 4, previous.Bottom - lineHeight / 4, [&](const CSRect& other) {
                if (isOpen && !block.Rect.IncludesRect(other) && other.Left < previous.Right + distance &&
                    other.Right > previous.Left - distance)
                    isOpen = addText(other, block);
            });
            if (!isOpen)
                return false;
        }
        return true;
    }

    // The nearest one above or below; empty: none.
    CSRect findNearest(const CSRect& rect, bool isBelow, int& white) const {
        const int distance = MaxRowsDistance * lineHeight;
        CSRect nearest;
        white = distance;
        const int top = isBelow ? rect.Bottom - lineHeight / 4 : rect.Top - distance;
        const int bottom = isBelow ? rect.Bottom + distance : rect.Top + lineHeight / 4;
        forEachText(top, bottom, [&](const CSRect& text) {
            if (text.Left >= rect.Right || text.Right <= rect.Left || rect.IncludesRect(text) ||
                (isBelow ? text.Top < top : text.Bottom > bottom))
                return;
            const int textWhite = std::max(isBelow ? text.Top - rect.Bottom : rect.Top - text.Bottom, 0);
            if (nearest.IsEmpty() || textWhite < white) {
                nearest = text;
                white = textWhite;
            }
        });
        return nearest;
    }

    bool isApart(int white, const CBlock& block) const {
        return white >= std::min((MinSureWhite * lineHeight).Round(), 6 * block.MaxWhite / 5 + lineHeight / 8);
    }

    bool hasTextBeside(const CSRect& text, const CBlock& block) const {
        bool hasText = false;
        forEachText(text.Top, text.Bottom, [&](const CSRect& other) {
            hasText = hasText ||
                (other.Left >= block.GapRight && other.Right <= block.Rect.Right &&
                    2 * GetCommonHeight(text, other) >= std::min(text.Height(), other.Height()));
        });
        return hasText;
    }

    // Titles stand alone in their rows.
    bool haveTextsBeside(const CBlock& block) const {
        int rowsCount = 0;
        int namesCount = 0; // of one line or several
        int aloneCount = 0;
        int bottom = SHRT_MIN;
        bool isAlone = false;
        forEachText(block.Rect.Top, block.Rect.Bottom, [&](const CSRect& text) {
            if (text.Right > block.GapLeft || !block.Rect.IncludesRect(text))
                return;
            const bool hasText = hasTextBeside(text, block);
            if (text.Top - bottom > lineHeight / 2) {
                namesCount++;
                aloneCount += isAlone;
                isAlone = true;
            }
            rowsCount += hasText && text.Top >= bottom - lineHeight / 4;
            isAlone = isAlone && !hasText;
            bottom = std::max<int>(bottom, text.Bottom);
        });
        aloneCount += isAlone;
        return rowsCount >= MinRowsCount && 3 * aloneCount < namesCount;
    }

    // Above the rows may stand a title.
    bool haveFirstTexts(const CBlock& block) const {
        int bottom = block.Rect.Top;
        bool hasNames = false;
        bool hasTexts = false;
        forEachText(block.Rect.Top, block.Rect.Bottom, [&](const CSRect& text) {
            if (text.Top - bottom > lineHeight / 2 || !block.Rect.IncludesRect(text))
                return;
            bottom = std::max<int>(bottom, text.Bottom);
            (text.Right <= block.GapLeft ? hasNames : hasTexts) = true;
        });
        return hasNames && hasTexts;
    }

    bool isTable(const CBlock& block) const {
        return block.GapRight - block.GapLeft <= MaxGap * lineHeight && haveTextsBeside(block) &&
            haveFirstTexts(block) && !isMenu(block.Rect) && areColumns(block.Rect) && !isList(block);
    }

    // It marks the current one of its texts, which may stand farther on in its rows.
    bool isMenu(CSRect rect) const {
        for (CSRect previous; previous != rect;) {
            previous = rect;
            forEachText(rect.Top, rect.Bottom, [&](const CSRect& text) {
                if (text.Left < previous.Right + MaxMenuDistance * lineHeight &&
                    text.Right > previous.Left - MaxMenuDistance * lineHeight && previous.Top <= text.Top &&
                    text.Bottom <= previous.Bottom)
                    rect.UnionRect(text);
            });
        }
        auto words = search.ExtractedObjects.GetWordFragments().FindInRect(rect);
        int top = SHRT_MAX;
        int bottom = SHRT_MIN;
        for (const CWordFragment* word : words) {
            if (word->IsInverted()) {
                top = std::min<int>(top, word->GetRect().Top);
                bottom = std::max<int>(bottom, word->GetRect().Bottom);
            }
        }
        return std::ranges::any_of(words, [&](const CWordFragment* word) {
            const CSRect& other = word->GetRect();
            return !word->IsInverted() && other.Top < bottom - other.Height() / 2 &&
                other.Bottom > top + other.Height() / 2;
        });
    }

    // Of short marks that mostly end with a dot or bracket.
    bool isList(const CBlock& block) const {
        if (block.GapLeft - block.Rect.Left > MaxMarkWidth * lineHeight)
            return false;
        int count = 0;
        int letterCount = 0;
        forEachText(block.Rect.Top, block.Rect.Bottom, [&](const CSRect& text) {
            if (text.Right > block.GapLeft || !block.Rect.IncludesRect(text))
                return;
            count++;
            letterCount += EndsWithLetter(text, search.ExtractedObjects, lineHeight);
        });
        return letterCount < count;
    }

    void grow(CBlock block) {
        if (!fillRows(block))
            return;
        bool isClosed[2] = {false, false};
        for (;;) {
            int whites[2];
            CSRect nearest[2];
            for (const int side : {0, 1}) {
                nearest[side] = findNearest(block.Rect, side != 0, whites[side]);
                if (nearest[side].IsEmpty())
                    isClosed[side] = true;
            }
            if (isApart(whites[0], block) && isApart(whites[1], block) && isTable(block))
                tables.Add(block.Rect);
            if (isClosed[0] && isClosed[1])
                break;
            const int side = isClosed[0] || (!isClosed[1] && whites[1] <= whites[0]);
            CBlock longer = block;
            if (!addText(nearest[side], longer) || !fillRows(longer)) {
                isClosed[side] = true;
                continue;
            }
            longer.MaxWhite = std::max(longer.MaxWhite, whites[side]);
            block = longer;
        }
        grown.Add(block);
    }

    // Texts that begin and end elsewhere in the other rows stand there by chance.
    bool areColumns(const CSRect& rect) const {
        int gapsCount = 0;
        int crossedCount = 0;
        forEachText(rect.Top, rect.Bottom, [&](const CSRect& text) {
            if (!rect.IncludesRect(text))
                return;
            const CSRect next = findNext(text);
            if (next.IsEmpty() || !rect.IncludesRect(next))
                return;
            int left = text.Right;
            int right = next.Left;
            bool isCrossed = false;
            forEachText(rect.Top, rect.Bottom, [&](const CSRect& other) {
                if (!rect.IncludesRect(other) || isCrossed)
                    return;
                if (other.Left < left || other.Right - left < right - other.Left)
                    left = std::max<int>(left, other.Right);
                else
                    right = std::min<int>(right, other.Left);
                isCrossed = right - left < minGap;
            });
            gapsCount++;
            crossedCount += isCrossed;
        });
        return 4 * crossedCount < gapsCount;
    }
};

}

void FindTablesByPartedRows(CTableHypothesesSearch& search, Kst::CArray<CTableSplitLine>& hypotheses) {
    if (search.LineHeight != -1)
        CPartedRowsSearch(search).Find(hypotheses);
}

}
