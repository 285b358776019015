#pragma once

#include <DebugInfoLogger.h>

namespace Folian {

class CTableStructure;

namespace TablesExtractor {

// Tells how well a table goes on in a larger one that holds it.
class CContinuationBonusCalculator : private CDebugInfoLogger {
public:
    CContinuationBonusCalculator(const CTableStructure& large, const CTableStructure& small, int resolution);

    int CalculateVerticalBonus() const; // from -64 to 64
};

}

}
