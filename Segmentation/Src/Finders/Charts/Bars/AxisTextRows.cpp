#include "Finders/Charts/Bars/AxisTextRows.h"

#include <algorithm>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

int getGap(const CShortInterval& a, const CShortInterval& b) {
    return CalculateGap(a.Begin, a.End, b.Begin, b.End);
}

bool isRegularTriple(const CShortInterval& a, const CShortInterval& b, const CShortInterval& c) {
    return std::abs(getGap(a, b) - getGap(b, c)) < (a.Length() + b.Length()) / 6;
}

}

// Finds for each row how few groups there can be up to it when it begins one, and when it goes on with one.
void GroupTextRows(const Kst::CArray<CShortInterval>& rows, int resolution, Kst::CArray<CShortInterval>& groups) {
    constexpr int Impossible = 1 << 20;
    const int count = rows.Size();
    if (count == 0)
        return;
    const int maxDifference = ConvertPointsToPixels(1, resolution);
    const auto isSimilarToNext = [&](int i) {
        return std::abs(rows[i].Length() - rows[i + 1].Length()) < maxDifference;
    };
    Kst::CFastArray<int, 64> beginning;
    Kst::CFastArray<int, 64> continuing;
    beginning.Add(1);
    continuing.Add(Impossible);
    for (int i = 0; i + 1 < count; i++) {
        int best = Impossible;
        if (isSimilarToNext(i)) {
            best = beginning[i];
            if (continuing[i] < Impossible && isRegularTriple(rows[i - 1], rows[i], rows[i + 1]))
                best = std::min(best, continuing[i]);
        }
        beginning.Add(std::min(beginning[i], continuing[i]) + 1);
        continuing.Add(best);
    }

    int rest = std::min(beginning.Last(), continuing.Last());
    CShortInterval group = rows.Last();
    int size = 1;
    for (int i = count - 2; i >= 0; i--) {
        bool isJoined = continuing[i + 1] == rest;
        if (isJoined && beginning[i + 1] == rest) {
            isJoined = size > 1 ? isRegularTriple(rows[i], rows[i + 1], rows[i + 2])
                                : getGap(rows[i - 1], rows[i]) > getGap(rows[i], rows[i + 1]);
        }
        if (isJoined) {
            group = UniteIntervals(group, rows[i]);
            size++;
        } else {
            groups.Add(group);
            group = rows[i];
            size = 1;
            rest--;
        }
    }
    groups.Add(group);
}

}
