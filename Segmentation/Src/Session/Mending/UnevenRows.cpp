/*
 * Decides whether the cells of a table without rules fail to line up along its rows.
 * CCellTextsFinder measures three heights for each cell text, sorts the texts by row and then from
 * left to right, and yields the differences between neighbours. AreRowsUneven then looks for one
 * offset that nearly all pairs share at one of these heights. If there is none, the rows are
 * uneven.
 */
#include "Session/Mending/UnevenRows.h"

#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <array>
#include <cstdlib>
#include <Histogram.h>
#include <Rational.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MinPairsCount = 3;
const Kst::rational MaxLevelPart(4, 5); // of the pairs
const Kst::rational MaxShift(3, 10); // word heights

using CHeights = Kst::CFastArray<int, 64>;

// Where the first line of a text stands, the last one and the middle, or how far those of two texts are apart.
using CLevels = std::array<int, 3>;

struct CCellText {
    int Row;
    int Left;
    CLevels Levels;
};

class CCellTextsFinder {
public:
    CCellTextsFinder(const CFoundTableBlock& table, const CWordFragments& pageWords) {
        for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
            const CGridRange position = table.GetCellGridPosition(*cell);
            // A cell that spans several rows has no single row in which it could be compared.
            if (position.FirstRow == position.LastRow && !cell->GetRect().IsEmpty())
                addText(position.FirstRow, cell->GetRect(), pageWords);
        }
        // MeasureShifts compares only entries next to each other, so it relies on this order.
        std::stable_sort(texts.begin(), texts.end(),
            [](const CCellText& a, const CCellText& b) { return a.Row != b.Row ? a.Row < b.Row : a.Left < b.Left; });
    }

    // Between those that follow each other in a row.
    Kst::CArray<CLevels> MeasureShifts() const {
        // Cells without read words have no entry, so the texts on both sides of such a cell form a
        // pair. A positive shift means that the right one stands lower.
        Kst::CArray<CLevels> shifts;
        for (int i = 1; i < texts.Size(); i++) {
            if (texts[i].Row != texts[i - 1].Row)
                continue;
            CLevels shift;
            for (int level = 0; level < std::ssize(shift); level++)
                shift[level] = texts[i].Levels[level] - texts[i - 1].Levels[level];
            shifts.Add(shift);
        }
        return shifts;
    }

    int GetWordHeight() { return wordHeights.IsEmpty() ? 0 : CalculateMedian(wordHeights); }

private:
    Kst::CArray<CCellText> texts;
    CHeights wordHeights;

    void addText(int row, const CSRect& rect, const CWordFragments& pageWords) {
        auto words = pageWords.FindInRect(rect);
        const CWordFragment* first = nullptr;
        const CWordFragment* last = nullptr;
        const auto getMiddle = [](const CWordFragment& word) {
            return (word.GetRect().Top + word.GetRect().Bottom) / 2;
        };
        for (const CWordFragment* word : words) {
            if (!IsReadText(*word))
                continue;
            wordHeights.Add(word->GetRect().Height());
            // The middles are compared, as the tops and bottoms of words in one line differ with
            // their letters.
            if (first == nullptr || getMiddle(*word) < getMiddle(*first))
                first = word;
            if (last == nullptr || getMiddle(*word) > getMiddle(*last))
                last = word;
        }
        if (first == nullptr)
            return;
        CHeights firstLine;
        CHeights lastLine;
        for (const CWordFragment* word : words) {
            // A word belongs to the first line if its middle lies above the bottom of the topmost
            // word. In a text of one line, the first and last line are usually made of the same
            // words.
            if (IsReadText(*word) && getMiddle(*word) < first->GetRect().Bottom)
                firstLine.Add(word->GetRect().Bottom);
            if (IsReadText(*word) && getMiddle(*word) > last->GetRect().Top)
                lastLine.Add(word->GetRect().Bottom);
        }
        // The medians keep a single word that reaches lower from moving the line. The third level
        // is the middle of the cell's rectangle, not of its words.
        texts.Add(
            {row, rect.Left, {CalculateMedian(firstLine), CalculateMedian(lastLine), (rect.Top + rect.Bottom) / 2}});
    }
};

}

bool AreRowsUneven(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    if (HasRules(table))
        return false;
    CCellTextsFinder finder(table, pageWords);
    const Kst::CArray<CLevels> shifts = finder.MeasureShifts();
    if (shifts.Size() < MinPairsCount)
        return false;
    // With words 20 high, texts may differ by 6 and still count as level.
    const int maxShift = (MaxShift * finder.GetWordHeight()).Round();
    const auto isLevel = [maxShift](const CLevels& shift) {
        // One level is enough: cells may be aligned at their first lines, their last lines or
        // their middles.
        return std::ranges::any_of(shift, [maxShift](int part) { return std::abs(part) <= maxShift; });
    };
    // Rounded down, so of 10 pairs at least 9 must agree for the rows to be even, and of 3 pairs
    // all 3.
    const int maxLevelCount = (MaxLevelPart * shifts.Size()).Floor();
    // Each pair is tried as the usual offset, since columns may differ steadily, for instance by
    // 10 in every row. Pairs that are level count towards any offset.
    return std::ranges::all_of(shifts, [&](const CLevels& usual) {
        for (int level = 0; level < std::ssize(usual); level++) {
            const auto count = std::ranges::count_if(shifts, [&](const CLevels& shift) {
                return isLevel(shift) || std::abs(shift[level] - usual[level]) <= maxShift;
            });
            if (count > maxLevelCount)
                return false;
        }
        return true;
    });
}

}
