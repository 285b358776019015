#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <DebugInfoLogger.h>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <SeparatorVariant.h>

namespace Folian {

// Finds where a table may be cut between its rows: at rules, and in the white between the lines of text.
class CHorzTableSplitPointsExtractor : private CDebugInfoLogger {
public:
    // The row height is in pixels. Digital pages have exact separators.
    CHorzTableSplitPointsExtractor(const CSRect& rect, IExtractedObjects* extractedObjects, CLineFragments* lines,
        const Kst::CArray<CSeparatorVariant>& separators, int minRowHeight, int analysisLevel, bool isDigitalPage);

    bool OnlyExplicitSplitPoints = false;
    bool ExtendFlatObjects = false; // flat marks count as text of a full row
    bool SkipInvertedZones = false;

    // The white between the rows is where this map says so.
    void SetProbabilityImage(CProbabilityImage* rows) { rowProbabilityImage = rows; }

    // Appends the drawn split points, then the white ones, each by position.
    void Extract(CSplitPoints& splitPoints);

private:
    const CSRect rect;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<CLineFragments> lines;
    const Kst::CArray<CSeparatorVariant> separators;
    const int minRowHeight;
    const int analysisLevel;
    const bool isDigitalPage;
    Kst::CPtr<CProbabilityImage> rowProbabilityImage; // or null
};

}
