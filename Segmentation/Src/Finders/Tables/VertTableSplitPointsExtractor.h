#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableColumnInfo.h"
#include <DebugInfoLogger.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian {

// Finds where a table may be cut between its columns.
class CVertTableSplitPointsExtractor : private CDebugInfoLogger {
public:
    // Both heights are -1 when unknown. The columns are those of `CTableHypothesesFinder`.
    CVertTableSplitPointsExtractor(const CSRect& rect, Scrivo::IPageObjects* pageObjects, CLineFragments* lines,
        const Kst::CArray<CSeparatorVariant>& separators, int lineHeight, int wordHeight,
        const Kst::CArray<CTableColumnInfo>& columns);

    bool OnlyExplicitSplitPoints = false;
    bool UseWordFragments = false; // measure words instead of whole lines
    bool MergePeaksByColumns = true;
    bool SkipInvertedZones = false;

    // The white between the columns is where this map says so.
    void SetProbabilityImage(CProbabilityImage* columns) { columnProbabilityImage = columns; }

    void Extract(CSplitPoints& splitPoints); // replaces the content; by position

private:
    const CSRect rect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<CLineFragments> lines;
    const Kst::CArray<CSeparatorVariant> separators;
    const int lineHeight;
    const int wordHeight;
    const Kst::CArray<CTableColumnInfo> columns;
    Kst::CPtr<CProbabilityImage> columnProbabilityImage; // or null
};

}
