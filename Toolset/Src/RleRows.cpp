#include "RleRows.h"

#include <algorithm>

namespace Folian {

using Image::CRleRun;
using Image::RleRowEnd;

namespace {

const CRleRun* getNextRow(const CRleRun* row) {
    while (!IsRleRowEnd(*row))
        row++;
    return row + 1;
}

// One row, black where `isBlack(black in a, black in b)` says so.
template <class TIsBlack>
CRleRun* combineRows(const CRleRun* a, const CRleRun* b, CRleRun* out, const TIsBlack& isBlack) {
    CRleRowEdges edgesA(a);
    CRleRowEdges edgesB(b);
    bool isInRun = false;
    while (!edgesA.IsAtEnd() || !edgesB.IsAtEnd()) {
        const int x = std::min(edgesA.GetX(), edgesB.GetX());
        edgesA.Pass(x);
        edgesB.Pass(x);
        if (isBlack(edgesA.IsInRun(), edgesB.IsInRun()) == isInRun)
            continue;
        if (isInRun)
            (out++)->End = static_cast<short>(x);
        else
            out->Start = static_cast<short>(x);
        isInRun = !isInRun;
    }
    *out++ = RleRowEnd;
    return out;
}

// Calls `action(start, end)` for what each run has in the columns [from, to). Answers the next row.
template <class TAction> const CRleRun* forEachRunInRange(const CRleRun* row, int from, int to, const TAction& action) {
    for (; !IsRleRowEnd(*row); row++) {
        const int start = std::max<int>(row->Start, from);
        const int end = std::min<int>(row->End, to);
        if (start < end)
            action(start, end);
    }
    return row + 1;
}

}

int CalculateRunRowLength(const CRleRun* row) {
    int length = 0;
    for (; !IsRleRowEnd(*row); row++)
        length += row->End - row->Start;
    return length;
}

CRleRun* CopyRleRows(const CRleRun* rows, CRleRun* out, int rowCount) {
    const CRleRun* end = rows;
    for (int i = 0; i < rowCount; i++)
        end = getNextRow(end);
    return std::copy(rows, end, out);
}

CRleRun* IntersectRleRows(const CRleRun* a, const CRleRun* b, CRleRun* out) {
    return combineRows(a, b, out, [](bool isInA, bool isInB) { return isInA && isInB; });
}

CRleRun* UniteRleRows(const CRleRun* a, const CRleRun* b, CRleRun* out) {
    return combineRows(a, b, out, [](bool isInA, bool isInB) { return isInA || isInB; });
}

CRleRun* XorRleRows(const CRleRun* a, const CRleRun* b, CRleRun* out) {
    return combineRows(a, b, out, [](bool isInA, bool isInB) { return isInA != isInB; });
}

CRleRun* CropRleRows(const CRleRun* rows, int from, int to, CRleRun* out, int shift, int rowCount) {
    for (int i = 0; i < rowCount; i++) {
        rows = forEachRunInRange(rows, from, to, [&](int start, int end) {
            *out++ = {static_cast<short>(start + shift), static_cast<short>(end + shift)};
        });
        *out++ = RleRowEnd;
    }
    return out;
}

void CalculateRleRowsProfile(const CRleRun* rows, Kst::CArray<CRleRowProfile>& profile, int width, int rowCount) {
    profile.DeleteAll();
    profile.SetBufferSize(rowCount);
    for (int i = 0; i < rowCount; i++) {
        CRleRowProfile row{width, width, 0, 0};
        if (!IsRleRowEnd(*rows))
            row.LeftMargin = rows->Start;
        for (; !IsRleRowEnd(*rows); rows++) {
            row.RightMargin = width - rows->End;
            row.RunCount++;
            row.BlackLength += rows->End - rows->Start;
        }
        rows++;
        profile.Add(row);
    }

    if (rowCount < 3)
        return;
    int previous = 0;
    for (int i = 0; i < rowCount; i++) {
        const int count = profile[i].RunCount;
        const int next = i + 1 < rowCount ? profile[i + 1].RunCount : 0;
        const auto [fewer, more] = std::minmax(previous, next);
        if (count < fewer)
            profile[i].RunCount = fewer;
        else if (count > more)
            profile[i].RunCount = more;
        previous = count;
    }
}

void SumRunsInRange(const CRleRun* rows, int from, int to, int& runCount, int& blackLength, int rowCount) {
    int count = 0;
    int sum = 0;
    for (int i = 0; i < rowCount; i++) {
        if (i > 0)
            rows = getNextRow(rows);
        for (rows = SkipRunsBefore(rows, from); !IsRleRowEnd(*rows) && rows->Start < to; rows++) {
            const int length = std::min<int>(rows->End, to) - std::max<int>(rows->Start, from);
            count += length > 0;
            sum += std::max(length, 0);
        }
    }
    runCount = count;
    blackLength = sum;
}

int SumBlackInRange(const CRleRun* rows, int rowCount, int from, int to) {
    int runCount = 0;
    int blackLength = 0;
    SumRunsInRange(rows, from, to, runCount, blackLength, rowCount);
    return blackLength;
}

Kst::CPtr<const Image::CRLEImageData> CropRleImageData(const Image::CRLEImageData& image, const Kst::CRect& rect) {
    Kst::Check(rect.Left <= rect.Right && rect.Top <= rect.Bottom);
    Kst::Check(Kst::CRect(0, 0, image.Width, image.Height).IncludesRect(rect));
    if (rect.IsEmpty())
        return nullptr;

    const int capacity = std::min(GetLargestRleRowSize(rect.Width()) * rect.Height(), image.Capacity);
    const Kst::CPtr<Image::CRLEImageData> result = Image::CRLEImageData::Create(capacity, rect.Height(), rect.Width());
    const CRleRun* rows = image.GetData();
    for (int y = 0; y < rect.Top; y++)
        rows = getNextRow(rows);
    CropRleRows(rows, rect.Left, rect.Right, result->GetData(), -rect.Left, rect.Height());
    return result;
}

}
