#pragma once

#include "PixelBands.h"

#include <cstdint>

namespace Image {

// Rows of pixels as bits. Where rows have many runs, as those of a dithered photo, whole words of pixels are combined
// faster than runs.
class CBitRows {
public:
    // The pixels of the bands, which lie in the rectangle; white rows follow below them.
    CBitRows(const CRowsView& bands, const Kst::CRect& rect, int addedRowCount);

    static bool IsFaster(std::int64_t runCount, int width, int rowCount) {
        return runCount > static_cast<std::int64_t>(countWords(width)) * rowCount;
    }

    // Combines each row with the one so far above it, as both are now. Above the first row all is white.
    void UniteWithRowsAbove(int distance);
    void IntersectWithRowsAbove(int distance);

    // The first row becomes row `top`. Only rows [minTop, maxBottom) are added.
    void AddTo(CRowsBuilder& rows, int top, int minTop, int maxBottom) const;
    // Adds the columns as rows. The first row becomes column `top`.
    void AddColumnsTo(CRowsBuilder& rows, int top) const;

private:
    using TWord = std::uint64_t;
    static constexpr int WordSize = 64;

    const int left;
    const int width;
    const int rowCount;
    const int wordCount; // of a row
    CScratchArray<TWord, 1> words;

    static int countWords(int width) { return (width + WordSize - 1) / WordSize; }
    TWord* getRow(int row) { return words.GetPtr() + static_cast<std::ptrdiff_t>(row) * wordCount; }
    const TWord* getRow(int row) const { return words.GetPtr() + static_cast<std::ptrdiff_t>(row) * wordCount; }
    static void setBits(TWord* row, int begin, int end);
    static CRleRun* copyRuns(const TWord* row, int left, int width, CRleRun* out);
    static void transposeSquare(TWord* rows);
};

}
