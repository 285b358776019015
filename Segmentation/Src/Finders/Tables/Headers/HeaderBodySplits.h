#pragma once

#include "Finders/Tables/Headers/TableHeaderTools.h"

namespace Folian {

// A candidate with the penalty that it has against better ones.
struct CPenalizedIndex {
    int Index;
    int Penalty;
};

// Judges where the header of a table ends: at which of its horizontal split points.
class CHeaderBodySplitsComparator {
public:
    explicit CHeaderBodySplitsComparator(const CTableHeaderAnalysisCommonParams& params);

    // -100 to 100, above 0 when the first one is better. They are two different ones.
    int Compare(int first, int second) const;

private:
    const CTableHeaderAnalysisCommonParams& params;
    int usualThickness = 0;

    const CSplitPoint& getSplitPoint(int index) const { return *params.HorzSplitPoints[index]; }
    int countRulesBetween(int first, int second) const;
    int compareDrawnLengths(int first, int second) const;
    int compareThicknesses(int first, int second) const;
    int calculateCutTextPenalty(int index) const;
    int calculateEndingSeparatorsBonus(int index) const;
};

// The quick analysis gives only the best one.
void GenerateHeaderBodySplits(const CTableHeaderAnalysisCommonParams& params, Kst::CArray<CPenalizedIndex>& splits);

// Puts candidates into their order; compare(a, b) is above 0 when a is better. Of equal ones the first wins.
template <class TCompare>
void RankCandidates(
    const Kst::CArray<int>& candidates, bool isOnlyBest, TCompare compare, Kst::CArray<CPenalizedIndex>& ranked) {
    ranked.DeleteAll();
    if (isOnlyBest) {
        int best = candidates.First();
        for (int i = 1; i < candidates.Size(); i++) {
            if (compare(candidates[i], best) > 0)
                best = candidates[i];
        }
        ranked.Add({best, 0});
        return;
    }
    for (const int candidate : candidates) {
        int position = ranked.Size();
        while (position > 0 && compare(candidate, ranked[position - 1].Index) > 0)
            position--;
        ranked.InsertAt({candidate, 0}, position);
    }
    for (int i = 1; i < ranked.Size(); i++)
        ranked[i].Penalty = ranked[i - 1].Penalty + compare(ranked[i - 1].Index, ranked[i].Index);
}

}
