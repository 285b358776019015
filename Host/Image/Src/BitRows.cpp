/*
 * Turns run-length rows into rows of 64-bit words, combines whole rows with logical operations and
 * turns the result back into runs. The constructor paints the bands into `words`. The two
 * combining methods then change those words in place, and AddTo or AddColumnsTo reads them out
 * through copyRuns. Bit 0 of a word is its leftmost pixel, and the bits past `width` in a row's
 * last word stay zero, which copyRuns relies on.
 */
#include "BitRows.h"

#include <algorithm>
#include <bit>

namespace Image {

CBitRows::CBitRows(const CRowsView& bands, const Kst::CRect& rect, int addedRowCount)
    : left(rect.Left), width(rect.Width()), rowCount(rect.Height() + addedRowCount), wordCount(countWords(width)) {
    // `wordCount` is computed from `width` in the initializer list, so `width` must stay declared
    // before it.
    words.SetSize(rowCount * wordCount);
    std::fill(words.begin(), words.end(), 0);
    for (int band = 0; band < bands.Count; band++) {
        TWord* const first = getRow(bands.Bands[band].Top - rect.Top);
        for (const CRleRun* run = bands.GetRow(band); !IsRowEnd(run); run++)
            setBits(first, run->Start - left, run->End - left);
        // The rows of a band are alike, so its runs are painted once and the words copied to the
        // rest.
        for (int row = bands.Bands[band].Top + 1; row < bands.Bands[band].Bottom; row++)
            std::copy_n(first, wordCount, getRow(row - rect.Top));
    }
}

// Sets the pixels [begin, end), which must not be empty. With begin 3 and end 70, word 0 gets bits
// 3 to 63 and word 1 gets bits 0 to 5.
void CBitRows::setBits(TWord* row, int begin, int end) {
    constexpr TWord AllBits = ~TWord(0);
    const int firstWord = begin / WordSize;
    const int lastWord = (end - 1) / WordSize;
    const TWord firstBits = AllBits << begin % WordSize;
    // Counting from `end - 1` keeps the shift within 0 to 63, also when `end` is a multiple of 64.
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
    // Runs from the last word to the first, so that the row above is read before it is changed
    // itself.
    for (TWord* word = words.end(); word-- > begin + step;)
        *word |= *(word - step);
}

void CBitRows::IntersectWithRowsAbove(int distance) {
    TWord* const begin = words.GetPtr();
    // Limited to the rows there are, because the fill below clears this many words.
    const std::ptrdiff_t step = static_cast<std::ptrdiff_t>(std::min(distance, rowCount)) * wordCount;
    for (TWord* word = words.end(); word-- > begin + step;)
        *word &= *(word - step);
    std::fill(begin, begin + step, 0);
}

// Copies the runs of a row. One begins or ends wherever a pixel differs from the one before it.
CRleRun* CBitRows::copyRuns(const TWord* row, int left, int width, CRleRun* out) {
    bool isInRun = false;
    TWord lastBit = 0;
    for (int i = 0; i < countWords(width); i++) {
        const TWord word = row[i];
        // A bit of `changes` is set where a pixel differs from its left neighbour, with `lastBit`
        // carrying the neighbour over from the previous word. Pixels 1 to 3 give binary 01110 ^
        // 11100 = 10010, so the run is [1, 4). Each round clears the lowest set bit.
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
    // A run up to the right edge is still open only if the width fills the last word. Otherwise
    // the zero bit after it has closed it.
    if (isInRun)
        (out++)->End = static_cast<short>(left + width);
    return out;
}

void CBitRows::AddTo(CRowsBuilder& rows, int top, int minTop, int maxBottom) const {
    const int last = std::min(rowCount, maxBottom - top);
    for (int row = std::max(minTop - top, 0); row < last; row++) {
        // Runs need a gap between them, so a row of 5 pixels has at most 5 / 2 + 1 = 3.
        CRleRun* const buffer = rows.GetRowBuffer(width / 2 + 1);
        rows.AddRow(top + row, top + row + 1, copyRuns(getRow(row), left, width, buffer));
    }
}

// Exchanges the quarters beside the diagonal, then those of each quarter, down to single bits.
void CBitRows::transposeSquare(TWord* rows) {
    TWord mask = ~TWord(0) >> WordSize / 2;
    for (int side = WordSize / 2; side > 0; side /= 2, mask ^= mask << side) {
        // Steps over the rows whose `side` bit is set, as they are handled as `row + side`. With
        // side 16, row 15 is followed by (15 + 17) & ~16 = 32.
        for (int row = 0; row < WordSize; row = (row + side + 1) & ~side) {
            const TWord changes = (rows[row] >> side ^ rows[row + side]) & mask;
            rows[row] ^= changes << side;
            rows[row + side] ^= changes;
        }
    }
}

void CBitRows::AddColumnsTo(CRowsBuilder& rows, int top) const {
    const int columnWordCount = countWords(rowCount);
    CScratchArray<TWord, 1> columns; // of one word of each row
    columns.SetSize(WordSize * columnWordCount);
    for (int word = 0; word < wordCount; word++) {
        for (int i = 0; i < columnWordCount; i++) {
            // Starts as zeros, so that rows past the last one give no pixels in the columns.
            TWord square[WordSize] = {};
            for (int row = i * WordSize; row < std::min((i + 1) * WordSize, rowCount); row++)
                square[row % WordSize] = getRow(row)[word];
            transposeSquare(square);
            for (int column = 0; column < WordSize; column++)
                columns[column * columnWordCount + i] = square[column];
        }
        const int firstColumn = word * WordSize;
        for (int column = firstColumn; column < std::min(firstColumn + WordSize, width); column++) {
            CRleRun* const buffer = rows.GetRowBuffer(rowCount / 2 + 1);
            const TWord* const pixels = columns.GetPtr() + (column - firstColumn) * columnWordCount;
            rows.AddRow(left + column, left + column + 1, copyRuns(pixels, top, rowCount, buffer));
        }
    }
}

}
