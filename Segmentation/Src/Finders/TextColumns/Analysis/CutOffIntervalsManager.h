#pragma once

#include "Finders/TextColumns/Context.h"
#include <Array.h>
#include <Rect.h>

namespace Folian::TextColumnAnalysis {

// How the rows of a strip must lie to those that are settled.
enum TCutOffMode : int { COM_Equal, COM_Inside, COM_Overlap };

// Remembers the rows of an area whose content is settled. Strips there need no further explanation.
class CCutOffIntervalsManager {
public:
    void AddCutOffInterval(const CShortInterval& interval, TCutOffMode mode, unsigned kinds);
    bool IsCutOff(const CShortInterval& interval, TArcAnalyzerType kind) const;

private:
    struct CEntry {
        CShortInterval Interval;
        TCutOffMode Mode;
        unsigned Kinds;
    };
    Kst::CArray<CEntry> entries;
};

}
