#include "Finders/Tables/Structures/TableSparseColumns.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MinTexts = 2;
constexpr int MinRows = 4;
constexpr int MinGapHeights = 3; // how far behind another text, in text heights

class CSparseColumnSearch {
public:
    CSparseColumnSearch(const CTableStructure& structure, int left, int right)
        : textHeight(structure.GetTextHeight()), top(structure.GetTop()), bottom(structure.GetBottom()) {
        for (const CLineFragment* line : structure.GetLines()) {
            if (line->IsVertical() || line->GetLeft() < left - textHeight / 4 ||
                line->GetRight() > right + textHeight / 4)
                continue;
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
                words.Add(word->GetRect());
                if (word->IsInverted())
                    signs.Add(word->GetRect());
            }
        }
        for (Kst::CArray<CSRect>* list : {&words, &signs})
            list->QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    }

    void Find(Kst::CArray<Kst::CPtr<CSplitPoint>>& cuts) const {
        const int knownCount = cuts.Size();
        int textsEnd = INT_MIN; // of all that begin further left
        for (const CSRect& word : words) {
            const bool isBehindCut = !cuts.IsEmpty() && word.Left - cuts.Last()->GetRect().Right < textHeight;
            if (textsEnd != INT_MIN && textsEnd < word.Left && !isBehindCut && isColumnBegin(word.Left))
                cuts.Add(MakeWhiteSplitPoint(true, {textsEnd, top, word.Left, bottom}));
            textsEnd = std::max<int>(textsEnd, word.Right);
        }
        if (cuts.Size() == knownCount)
            findBeforeSigns(cuts);
    }

private:
    const int textHeight;
    const int top;
    const int bottom;
    Kst::CArray<CSRect> words;
    Kst::CArray<CSRect> signs; // the words in light print on dark ground

    // They may stand as close behind the texts as words do, but alone at one place.
    void findBeforeSigns(Kst::CArray<Kst::CPtr<CSplitPoint>>& cuts) const {
        if (signs.IsEmpty())
            return;
        const int begin = signs.First().Left;
        int textsEnd = INT_MIN;
        int countBehind = 0;
        for (const CSRect& word : words) {
            if (word.Left < begin)
                textsEnd = std::max<int>(textsEnd, word.Right);
            else
                countBehind++;
        }
        const bool areAligned = std::ranges::all_of(signs, [&](const CSRect& sign) {
            const int textAtLeft = findTextAtLeft(sign);
            return textAtLeft > begin || (textAtLeft != INT_MIN && sign.Left - begin <= textHeight / 8);
        });
        if (textsEnd != INT_MIN && textsEnd < begin && countBehind == signs.Size() && areAligned)
            cuts.Add(MakeWhiteSplitPoint(true, {textsEnd, top, begin, bottom}));
    }

    bool isColumnBegin(int position) const {
        int textsCount = 0;
        int rowsCount = 0;
        for (const CSRect& word : words) {
            const int textAtLeft = findTextAtLeft(word);
            if (word.Left < position) {
                rowsCount += textAtLeft == INT_MIN;
            } else if (textAtLeft < position) {
                if (word.Left - position > textHeight / 8 || textAtLeft == INT_MIN ||
                    word.Left - textAtLeft < MinGapHeights * textHeight)
                    return false;
                textsCount++;
            }
        }
        return textsCount >= MinTexts && rowsCount >= MinRows;
    }

    // The right side of the nearest one, INT_MIN when there is none.
    int findTextAtLeft(const CSRect& word) const {
        int end = INT_MIN;
        for (const CSRect& other : words) {
            if (other.Left >= word.Left)
                break;
            if (2 * GetCommonHeight(other, word) > std::min(other.Height(), word.Height()))
                end = std::max<int>(end, other.Right);
        }
        return end;
    }
};

}

Kst::CArray<Kst::CPtr<CSplitPoint>> FindSparseColumnCuts(const CTableStructure& structure) {
    Kst::CArray<Kst::CPtr<CSplitPoint>> cuts;
    int left = structure.GetLeft();
    const auto findIn = [&](int right) {
        CSparseColumnSearch(structure, left, right).Find(cuts);
        left = right;
    };
    for (const CTableSplitPoint* split : structure.GetGrid().GetVertSplits())
        findIn(split->GetPosition());
    findIn(structure.GetRight());
    return cuts;
}

}
