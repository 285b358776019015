#pragma once

#include <RleData.h>

#include <algorithm>
#include <cstdint>

namespace Image {

// Run rows are combined by their boundaries: the starts and ends of the runs, one ascending list, in which each boundary
// flips between white and black. The terminator's first half ends the list.

constexpr short RowEndX = RleRowEnd.Start;

// Which pixels remain: bit 1 those of the first operand alone, bit 2 those of the second alone, bit 3 the common ones.
enum TSetRule { SR_Intersect = 0b1000, SR_Unite = 0b1110, SR_Subtract = 0b0010, SR_Xor = 0b0110 };

constexpr bool KeepsFirst(TSetRule rule) {
    return (rule >> 1 & 1) != 0;
}
constexpr bool KeepsSecond(TSetRule rule) {
    return (rule >> 2 & 1) != 0;
}
constexpr bool KeepsCommon(TSetRule rule) {
    return (rule >> 3 & 1) != 0;
}

inline bool IsRowEnd(const CRleRun* run) {
    return run->Start == RowEndX;
}

// Combines two rows of any length. `out` needs room for the runs of both and the terminator, which is not written; the
// answer is the end of the runs.
template <TSetRule Rule> CRleRun* CombineRows(const CRleRun* first, const CRleRun* second, CRleRun* out) {
    const short* a = &first->Start;
    const short* b = &second->Start;
    short* result = &out->Start;
    int state = 0;
    int isBlack = 0;
    for (;;) {
        const short x = std::min(*a, *b);
        if (x == RowEndX)
            break;
        const int isInA = *a == x;
        const int isInB = *b == x;
        a += isInA;
        b += isInB;
        state ^= isInA | isInB << 1;
        const int isNowBlack = Rule >> state & 1;
        *result = x;
        result += isNowBlack ^ isBlack;
        isBlack = isNowBlack;
    }
    if (isBlack)
        *result++ = RowEndX; // a run that reaches the last column
    return reinterpret_cast<CRleRun*>(result);
}

// Combines a row with a single run: what lies beside it is copied as a whole.
template <TSetRule Rule>
CRleRun* CombineRowWithRun(const CRleRun* row, int runCount, const CRleRun& run, CRleRun* out) {
    const short* const begin = &row->Start;
    const short* const end = begin + 2 * runCount;
    short* result = &out->Start;

    const short* next = std::lower_bound(begin, end, run.Start);
    if (KeepsFirst(Rule))
        result = std::copy(begin, next, result);
    bool isInRow = (next - begin) % 2 != 0;
    const bool isBlackBefore = KeepsFirst(Rule) && isInRow;
    if (next != end && *next == run.Start)
        isInRow = !isInRow, next++;
    if ((isInRow ? KeepsCommon(Rule) : KeepsSecond(Rule)) != isBlackBefore)
        *result++ = run.Start;

    const short* const inner = next;
    next = std::lower_bound(next, end, run.End);
    if (KeepsCommon(Rule) != KeepsSecond(Rule))
        result = std::copy(inner, next, result);
    isInRow = (next - begin) % 2 != 0;
    const bool isBlackInside = isInRow ? KeepsCommon(Rule) : KeepsSecond(Rule);
    if (next != end && *next == run.End)
        isInRow = !isInRow, next++;
    if ((KeepsFirst(Rule) && isInRow) != isBlackInside)
        *result++ = run.End;

    if (KeepsFirst(Rule))
        result = std::copy(next, end, result);
    return reinterpret_cast<CRleRun*>(result);
}

// Adds what is left of [start, end) within [min, max) to a row whose runs come by ascending starts. The answer is the
// new end of the row.
inline CRleRun* AppendRun(const CRleRun* row, CRleRun* rowEnd, std::int64_t start, std::int64_t end, int min, int max) {
    const short from = static_cast<short>(std::clamp<std::int64_t>(start, min, max));
    const short to = static_cast<short>(std::clamp<std::int64_t>(end, min, max));
    if (from >= to)
        return rowEnd;
    if (rowEnd != row && from <= rowEnd[-1].End)
        rowEnd[-1].End = std::max(rowEnd[-1].End, to);
    else
        *rowEnd++ = {from, to};
    return rowEnd;
}

// The number of pixels that both rows have.
inline int CalculateCommonLength(const CRleRun* first, const CRleRun* second) {
    int length = 0;
    while (!IsRowEnd(first) && !IsRowEnd(second)) {
        length += std::max(0, std::min(first->End, second->End) - std::max(first->Start, second->Start));
        const bool isFirstDone = first->End < second->End;
        first += isFirstDone;
        second += !isFirstDone;
    }
    return length;
}

inline bool HaveCommonPixel(const CRleRun* first, const CRleRun* second) {
    while (!IsRowEnd(first) && !IsRowEnd(second)) {
        if (first->End <= second->Start)
            first++;
        else if (second->End <= first->Start)
            second++;
        else
            return true;
    }
    return false;
}

}
