#pragma once

#include "Objects/Tables/SplitPoint.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageInfo.h>

namespace Folian {

enum TWantedHeaders { WH_Best, WH_All, WH_AllWithPenalties };

// What the search for the header of a table has to know.
class CTableHeaderAnalysisCommonParams {
public:
    CSRect Rect;
    Kst::CPtr<IExtractedObjects> ExtractedObjects;
    Kst::CPtr<Scrivo::IPageInfo> PageInfo;
    Kst::CArray<Kst::CPtr<CSplitPoint>> HorzSplitPoints; // between the rows, sorted by position
    Kst::CArray<Kst::CPtr<CSplitPoint>> VertSplitPoints;
    Kst::CPtr<CLineFragments> Lines;
    int LineHeight; // pixels, at least 1
    int WordHeight; // -1 when unknown
    bool IsDigitalPage;
    int AnalysisLevel;
    TWantedHeaders WantedHeaders;

    // The split points come in any order.
    CTableHeaderAnalysisCommonParams(const CSRect& rect, IExtractedObjects* extractedObjects,
        Scrivo::IPageInfo* pageInfo, const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints,
        const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints, CLineFragments* lines, int lineHeight,
        int wordHeight, bool isDigitalPage, int analysisLevel, TWantedHeaders wantedHeaders);

    int GetResolution() const { return ExtractedObjects->GetResolution(); }
    // Whether the search gives the same. The word height and the kind of page do not matter to it.
    bool IsEqual(const CTableHeaderAnalysisCommonParams& other) const;
};

}
