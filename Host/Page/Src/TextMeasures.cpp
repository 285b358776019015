#include "TextMeasures.h"
#include "Transposition.h"
#include <RectangularAreasMap.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr int MaxLineGap = 4; // text heights
constexpr int MaxWordGap = 2; // text heights

// Words of one direction, from top to bottom.
void getTextBoxes(const CWords& words, bool isVertical, Kst::CArray<CTextBox>& boxes) {
    for (const CWordFragment* word : words) {
        if (word->IsVertical() == isVertical)
            boxes.Add(CTextBox(*word));
    }
    std::stable_sort(boxes.begin(), boxes.end(), [](const CTextBox& a, const CTextBox& b) { return a.Top < b.Top; });
}

// The value below which `part` / `whole` of the values lie; -1 without values.
int findValueAt(Kst::CArray<int>& values, int part, int whole) {
    if (values.IsEmpty())
        return -1;
    const int index = part * (values.Size() - 1) / whole;
    std::nth_element(values.begin(), values.begin() + index, values.end());
    return values[index];
}

// The height below which `part` / `whole` of the widths lie; -1 without any.
int findHeightAt(const Kst::CArray<CHeightAndWidth>& sizes, int part, int whole) {
    if (sizes.IsEmpty())
        return -1;
    const auto [lowest, highest] = std::ranges::minmax(sizes, {}, &CHeightAndWidth::Height);
    Kst::CArray<long long> widths; // of each height, which takes less time than to sort
    widths.SetSize(highest.Height - lowest.Height + 1);
    long long total = 0;
    for (const CHeightAndWidth& size : sizes) {
        widths[size.Height - lowest.Height] += size.Width;
        total += size.Width;
    }
    int height = lowest.Height;
    long long sum = widths[0];
    while (height < highest.Height && whole * sum < part * total)
        sum += widths[++height - lowest.Height];
    return std::max(height, 1);
}

// Adds the gaps below words, each with the width that the words above and below share: lines of text count for more
// than the labels of a chart.
void addLineGaps(const Kst::CArray<CTextBox>& boxes, int textHeight, Kst::CArray<CHeightAndWidth>& gaps) {
    for (const CTextBox& box : boxes) {
        const CTextBox* below = std::lower_bound(boxes.begin(), boxes.end(), box.Bottom,
            [](const CTextBox& other, int bottom) { return other.Top < bottom; });
        for (; below != boxes.end() && below->Top - box.Bottom <= MaxLineGap * textHeight; below++) {
            const int width = std::min(box.Right, below->Right) - std::max(box.Left, below->Left);
            if (width <= 0)
                continue;
            gaps.Add({below->Top - box.Bottom, width});
            break;
        }
    }
}

// Adds for each word the gap to the nearest one right of it in its row.
void addWordGaps(const Kst::CArray<CTextBox>& boxes, const CRectangularAreasMapBody& separators, int textHeight,
    Kst::CArray<int>& gaps) {
    Kst::CArray<const CTextBox*> nextBoxes;
    nextBoxes.SetSize(boxes.Size());
    const auto offerNext = [&](int index, const CTextBox& next) {
        if (nextBoxes[index] == nullptr || next.Left < nextBoxes[index]->Left)
            nextBoxes[index] = &next;
    };
    for (int i = 0; i < boxes.Size(); i++) {
        for (int j = i + 1; j < boxes.Size() && boxes[j].Top < boxes[i].Bottom; j++) {
            const int order = boxes[i].Left + boxes[i].Right - boxes[j].Left - boxes[j].Right;
            if (order == 0 || !AreInOneRow(boxes[i], boxes[j], textHeight))
                continue;
            if (order < 0)
                offerNext(i, boxes[j]);
            else
                offerNext(j, boxes[i]);
        }
    }
    CAreasList found;
    for (int i = 0; i < boxes.Size(); i++) {
        const CTextBox& box = boxes[i];
        const CTextBox* const next = nextBoxes[i];
        if (next == nullptr || next->Left <= box.Right || next->Left - box.Right > MaxWordGap * textHeight)
            continue;
        found.DeleteAll();
        separators.FindAreasInRect(
            {box.Right, std::max(box.Top, next->Top), next->Left, std::min(box.Bottom, next->Bottom)}, found);
        if (found.IsEmpty())
            gaps.Add(next->Left - box.Right);
    }
}

}

CTextBox::CTextBox(const CWordFragment& word) {
    const CSRect rect = word.IsVertical() ? Transpose(word.GetRect()) : word.GetRect();
    Left = rect.Left;
    Top = rect.Top;
    Right = rect.Right;
    Bottom = rect.Bottom;
    HasKernel = word.GetKernelHeight() > 0;
    BodyTop = HasKernel ? word.GetUpperLine() : Top;
    BodyBottom = HasKernel ? word.GetBaseLine() : Bottom;
}

bool AreInOneRow(const CTextBox& a, const CTextBox& b, int textHeight) {
    const bool areBodiesCompared = a.HasKernel && b.HasKernel && !IsSmall(a, textHeight) && !IsSmall(b, textHeight);
    const int common = areBodiesCompared ? std::min(a.BodyBottom, b.BodyBottom) - std::max(a.BodyTop, b.BodyTop)
                                         : std::min(a.Bottom, b.Bottom) - std::max(a.Top, b.Top);
    const int lower = areBodiesCompared ? std::min(a.BodyHeight(), b.BodyHeight()) : std::min(a.Height(), b.Height());
    return common > 0 && 2 * common >= lower;
}

void GetUsableWords(const CWords& words, CWords& usableWords) {
    for (CWordFragment* word : words) {
        if (word->GetQuality() >= MinTextQuality)
            usableWords.Add(word);
    }
    if (!usableWords.IsEmpty())
        return;
    for (CWordFragment* word : words) {
        if (word->GetQuality() > CQuality::WorstQuality && !word->IsXPicture())
            usableWords.Add(word);
    }
}

int CalculateTypicalHeight(const Kst::CArray<CHeightAndWidth>& words) {
    return findHeightAt(words, 1, 2);
}

int MeasureTextHeight(const CWords& words) {
    CWords usableWords;
    GetUsableWords(words, usableWords);
    Kst::CArray<CHeightAndWidth> sizes;
    for (const CWordFragment* word : usableWords) {
        const CTextBox box(*word);
        sizes.Add({box.Height(), box.Width()});
    }
    return CalculateTypicalHeight(sizes);
}

int MeasureVerticalTextHeight(const CWords& words) {
    CWords usableWords;
    GetUsableWords(words, usableWords);
    Kst::CArray<CHeightAndWidth> sizes;
    for (const CWordFragment* word : usableWords)
        sizes.Add({word->GetRect().Width(), word->GetRect().Height()});
    return CalculateTypicalHeight(sizes);
}

int MeasureLineGap(const CWords& words, int textHeight) {
    Kst::Check(textHeight >= 1);
    CWords usableWords;
    GetUsableWords(words, usableWords);
    Kst::CArray<CHeightAndWidth> gaps;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<CTextBox> boxes;
        getTextBoxes(usableWords, isVertical, boxes);
        addLineGaps(boxes, textHeight, gaps);
    }
    return findHeightAt(gaps, 2, 3);
}

int MeasureWordGap(const CWords& words, const CAreas& separators, int textHeight) {
    Kst::Check(textHeight >= 1);
    CWords usableWords;
    GetUsableWords(words, usableWords);
    Kst::CArray<int> gaps;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<CTextBox> boxes;
        getTextBoxes(usableWords, isVertical, boxes);
        if (boxes.IsEmpty())
            continue;
        Kst::CRect textRect;
        for (const CTextBox& box : boxes)
            textRect.UnionRect({box.Left, box.Top, box.Right, box.Bottom});
        Kst::CArray<CRectangularArea> areas;
        for (const CRectangularArea* separator : separators) {
            const CSRect rect = isVertical ? Transpose(separator->GetRect()) : separator->GetRect();
            if (textRect.Intersects(rect))
                areas.Add(CRectangularArea(rect));
        }
        CRectangularAreasMapBody map(areas.Size());
        for (const CRectangularArea& area : areas)
            map.AddObject(&area);
        addWordGaps(boxes, map, textHeight, gaps);
    }
    const int gap = findValueAt(gaps, 9, 10);
    return gap < 0 ? -1 : std::max(std::clamp(3 * gap / 2, 3 * textHeight / 4, 5 * textHeight / 4), 1);
}

}
