#include "BitRows.h"

#include <algorithm>
#include <bit>

namespace Image {

CBitRows::CBitRows(const CRowsView& bands, const Kst::CRect& rect, int addedRowCount)
    : left(rect.Left), width(rect.Width()), rowCount(rect.Height() + addedRowCount), wordCount(countWords(width)) {
    words.SetSize(rowCount * wordCount);
    std::fill(words.begin(), words.end(), 0);
    for (int band = 0; band < bands.Count; band++) {
        TWord* const first = getRow(bands.Bands[band].Top - rect.Top);
        for (const CRleRun* run = bands.GetRow(band); !IsRowEnd(run); run++)
            setBits(first, run->Start - left, run->End - left);
        for (int row = bands.Bands[band].Top + 1; row < bands.Bands[band].Bottom; row++)
            std::copy_n(first, wordCount, getRow(row - rect.Top));
    }
}

void CBitRows::setBits(TWord* row, int begin, int end) {
    constexpr TWord AllBits = ~TWord(0);
    const int firstWord = begin / WordSize;
    const int lastWord = (end - 1) / WordSize;
    const TWord firstBits = AllBits << begin % WordSize;
    const TWord lastBits = AllBits >> (WordSize - 1 - (end - 1) % WordSize);
    if (firstWord == lastWord) {
        row[firstWord] |= firstBits & lastBits;
        return;
    }
    row[firstWord] |= firstBits;
    std::fill(row + firstWord + 1, row + lastWord, AllBits);
    row[lastWord] |= lastBits;
}

void CBitRows::UniteWithRowsAbove(int distance) {
    TWord* const begin = words.GetPtr();
    const std::ptrdiff_t step = static_cast<std::ptrdiff_t>(distance) * wordCount;
    for (TWord* word = words.end(); word-- > begin + step;)
        *word |= *(word - step);
}

void CBitRows::IntersectWithRowsAbove(int distance) {
    TWord* const begin = words.GetPtr();
    const std::ptrdiff_t step = static_cast<std::ptrdiff_t>(std::min(distance, rowCount)) * wordCount;
    for (TWord* word = words.end(); word-- > begin + step;)
        *word &= *(word - step);
    std::fill(begin, begin + step, 0);
}

// Copies the runs of a row. One begins or ends wherever a pixel differs from the one before it.
CRleRun* CBitRows::copyRuns(const TWord* row, CRleRun* out) const {
    bool isInRun = false;
    TWord lastBit = 0;
    for (int i = 0; i < wordCount; i++) {
        const TWord word = row[i];
        for (TWord changes = word ^ (word << 1 | lastBit); changes != 0; changes &= changes - 1) {
            const auto x = static_cast<short>(left + i * WordSize + std::countr_zero(changes));
            if (isInRun)
                (out++)->End = x;
            else
                out->Start = x;
            isInRun = !isInRun;
        }
        lastBit = word >> (WordSize - 1);
    }
    if (isInRun)
        (out++)->End = static_cast<short>(left + width);
    return out;
}

void CBitRows::AddTo(CRowsBuilder& rows, int top, int minTop, int maxBottom) const {
    const int last = std::min(rowCount, maxBottom - top);
    for (int row = std::max(minTop - top, 0); row < last; row++) {
        CRleRun* const buffer = rows.GetRowBuffer(width / 2 + 1);
        rows.AddRow(top + row, top + row + 1, copyRuns(getRow(row), buffer));
    }
}

}
