/*
 * Turns the verdicts of a comparator on pairs into one penalty for each instance.
 * CalculatePenalties sorts by insertion, best first, then sums the verdicts between neighbours.
 * Both passes ask through CCachedComparator, and since insertion has already compared whatever
 * ends up adjacent, the second pass finds its answers there.
 */
#include "Models/Comparison/PenaltyFeatures.h"
#include <algorithm>

namespace Folian {

namespace {

constexpr int MaxVerdict = 100;

// Asks the comparator once for each pair and knows the answer to the reverse question from then on.
class CCachedComparator {
public:
    CCachedComparator(
        const CModelInstancesComparator& comparator, const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances)
        : comparator(comparator), instances(instances) {
        verdicts.SetSize(instances.Size() * instances.Size());
        for (int& verdict : verdicts)
            verdict = Unknown;
    }

    int Compare(int first, int second) {
        int& verdict = getVerdict(first, second);
        if (verdict == Unknown) {
            const CDocumentModelInstancesPair pair(instances[first].Ptr(), instances[second].Ptr());
            verdict = std::clamp(comparator.Compare(pair), -MaxVerdict, MaxVerdict);
            getVerdict(second, first) = -verdict;
        }
        return verdict;
    }

private:
    // Lies just outside the clamped range, so no real verdict can be taken for it.
    static constexpr int Unknown = MaxVerdict + 1;

    const CModelInstancesComparator& comparator;
    const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances;
    Kst::CArray<int> verdicts; // a row for each first instance

    int& getVerdict(int first, int second) { return verdicts[first * instances.Size() + second]; }
};

}

Kst::CArray<int> CalculatePenalties(
    const CModelInstancesComparator& comparator, const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances) {
    CCachedComparator cachedComparator(comparator, instances);
    Kst::CArray<int> order;
    for (int i = 0; i < instances.Size(); i++) {
        int position = i;
        // A positive verdict moves the instance forward; a tie stops it, which keeps equals in
        // their given order.
        while (position > 0 && cachedComparator.Compare(i, order[position - 1]) > 0)
            position--;
        order.InsertAt(i, position);
    }

    Kst::CArray<int> penalties;
    penalties.SetSize(instances.Size());
    for (int i = 1; i < order.Size(); i++) {
        const int verdict = cachedComparator.Compare(order[i - 1], order[i]);
        // Holds even for a comparator that is not transitive, because only neighbours are asked
        // about.
        Kst::Check(verdict >= 0);
        // Verdicts of 30 and 20 between three neighbours give 0, 30 and 50.
        penalties[order[i]] = penalties[order[i - 1]] + verdict;
    }
    return penalties;
}

}
