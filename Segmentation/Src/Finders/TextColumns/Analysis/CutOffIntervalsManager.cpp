/*
 * Keeps the settled rows of an area together with the kinds of analyzer they are settled for.
 * AddCutOffInterval appends an entry, and IsCutOff looks for one that names the kind and whose
 * rows lie to the strip's as its mode demands.
 */
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include <algorithm>
#include <IntervalTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

bool doesMatch(const CShortInterval& interval, const CShortInterval& settled, TCutOffMode mode) {
    if (settled.IsEmpty() || GetCommonLength(interval, settled) == 0)
        return false;
    // With rows 10 to 50 settled, 20 to 60 match by COM_Overlap alone, while 20 to 40 match by
    // COM_Inside too.
    switch (mode) {
    case COM_Equal:
        return interval == settled;
    case COM_Inside:
        return settled.Begin <= interval.Begin && interval.End <= settled.End;
    case COM_Overlap:
        return true;
    }
    Kst::GenerateInternalError(std::source_location::current());
}

}

void CCutOffIntervalsManager::AddCutOffInterval(const CShortInterval& interval, TCutOffMode mode, unsigned kinds) {
    entries.Add({interval, mode, kinds});
}

bool CCutOffIntervalsManager::IsCutOff(const CShortInterval& interval, TArcAnalyzerType kind) const {
    if (interval.IsEmpty())
        return false;
    return std::ranges::any_of(entries, [&](const CEntry& entry) {
        // Kinds has one bit for each kind: a value of 5 covers kinds 0 and 2.
        return (entry.Kinds >> kind & 1) != 0 && doesMatch(interval, entry.Interval, entry.Mode);
    });
}

}
