#include "Finders/Tables/Structures/TableWordGaps.h"

#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MinWordSpaces = 4;

bool isSameLine(const CSRect& a, const CSRect& b) {
    return 2 * GetCommonHeight(a, b) > std::min(a.Height(), b.Height());
}

// The widest that is no exception. Typewriter letters stand wider apart than others. Zero: there are too few words.
int findWideWordSpace(const CLineFragments& lines) {
    Kst::CArray<int> spaces;
    for (const CLineFragment* line : lines) {
        const CWordFragment* last = nullptr;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (last != nullptr)
                spaces.Add(word->GetLeft() - last->GetRight());
            last = word.Ptr();
        }
    }
    spaces.QuickSort();
    return spaces.Size() < MinWordSpaces ? 0 : spaces[9 * spaces.Size() / 10];
}

class CWordGapCheck {
public:
    CWordGapCheck(const CTableStructure& structure, const CTableSplitPoint& cut, int wordSpace)
        : structure(structure),
          wordSpace(wordSpace),
          position(cut.GetPosition()),
          tolerance(structure.GetTextHeight() / 4) {}

    bool IsInWordGaps() const {
        int partedCount = 0;
        int maxSpace = 0;
        for (const CLineFragment* line : structure.GetLines()) {
            if (line->IsVertical() || line->GetLeft() < position - tolerance)
                continue;
            const CLineFragment* const left = findTextAtLeft(*line);
            if (left == nullptr || hasOtherCut(left->GetRight(), line->GetLeft()))
                continue;
            maxSpace = std::max(maxSpace, line->GetLeft() - left->GetRight());
            partedCount++;
        }
        // A single word may be in typewriter letters when the other columns are not.
        if (5 * maxSpace > 6 * wordSpace && (partedCount > 1 || maxSpace > structure.GetTextHeight()))
            return false;
        return partedCount > 0 && (hasTextAcross() || hasOnlyEndsAtRight(partedCount));
    }

private:
    const CTableStructure& structure;
    const int wordSpace;
    const int position;
    const int tolerance;

    // Null when there is none, or when it stands at the same side of the cut.
    const CLineFragment* findTextAtLeft(const CLineFragment& line) const {
        const CLineFragment* nearest = nullptr;
        for (const CLineFragment* other : structure.GetLines()) {
            if (other->GetLeft() < line.GetLeft() && isSameLine(other->GetRect(), line.GetRect()) &&
                (nearest == nullptr || other->GetRight() > nearest->GetRight()))
                nearest = other;
        }
        return nearest != nullptr && nearest->GetRight() <= position + tolerance ? nearest : nullptr;
    }

    bool hasOtherCut(int from, int to) const {
        const Kst::CPointerArray<CTableSplitPoint>& splits = structure.GetGrid().GetVertSplits();
        return std::ranges::any_of(splits, [&](const CTableSplitPoint* split) {
            return from <= split->GetPosition() && split->GetPosition() < to && split->GetPosition() != position;
        });
    }

    // Whether the column at the right holds nothing but the ends of some lines of the left one.
    bool hasOnlyEndsAtRight(int partedCount) const {
        int leftCount = 0;
        int rightCount = 0;
        for (const CLineFragment* line : structure.GetLines()) {
            const int middle = (line->GetLeft() + line->GetRight()) / 2;
            const auto [from, to] = std::minmax(middle, position);
            if (hasOtherCut(from, to))
                continue;
            (middle < position ? leftCount : rightCount)++;
        }
        return rightCount == partedCount && 2 * rightCount <= leftCount;
    }

    // A title runs over all cuts, so it tells nothing of a single one.
    bool hasTextAcross() const {
        const Kst::CPointerArray<CTableSplitPoint>& splits = structure.GetGrid().GetVertSplits();
        return std::ranges::any_of(structure.GetLines(), [&](const CLineFragment* line) {
            const auto isAcross = [&](int cut) {
                return line->GetLeft() < cut - tolerance && cut + tolerance < line->GetRight();
            };
            return isAcross(position) && !line->IsVertical() &&
                !std::ranges::all_of(
                    splits, [&](const CTableSplitPoint* split) { return isAcross(split->GetPosition()); });
        });
    }
};

}

Kst::CArray<const CSplitPoint*> FindCutsInWordGaps(const CTableStructure& structure) {
    Kst::CArray<const CSplitPoint*> cuts;
    const int wordSpace = structure.GetColumnsCount() > 2 ? findWideWordSpace(structure.GetLines()) : 0;
    if (wordSpace == 0)
        return cuts;
    for (const CTableSplitPoint* split : structure.GetGrid().GetVertSplits()) {
        if ((split->GetSplitPoint().GetPartKinds() & ExplicitKinds) == 0 &&
            CWordGapCheck(structure, *split, wordSpace).IsInWordGaps())
            cuts.Add(&split->GetSplitPoint());
    }
    return cuts;
}

}
