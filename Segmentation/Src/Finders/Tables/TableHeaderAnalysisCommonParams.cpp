#include "Finders/Tables/TableHeaderAnalysisCommonParams.h"

namespace Folian {

CTableHeaderAnalysisCommonParams::CTableHeaderAnalysisCommonParams(const CSRect& rect,
    IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints, CLineFragments* lines, int lineHeight, int wordHeight,
    bool isDigitalPage, int analysisLevel, TWantedHeaders wantedHeaders)
    : Rect(rect),
      ExtractedObjects(extractedObjects),
      PageInfo(pageInfo),
      HorzSplitPoints(horzSplitPoints),
      VertSplitPoints(vertSplitPoints),
      Lines(lines),
      LineHeight(lineHeight),
      WordHeight(wordHeight),
      IsDigitalPage(isDigitalPage),
      AnalysisLevel(analysisLevel),
      WantedHeaders(wantedHeaders) {
    Kst::Check(extractedObjects != nullptr && pageInfo != nullptr && lines != nullptr && lineHeight >= 1);
    SortSplitPointsByPosition(HorzSplitPoints);
    SortSplitPointsByPosition(VertSplitPoints);
}

bool CTableHeaderAnalysisCommonParams::IsEqual(const CTableHeaderAnalysisCommonParams& other) const {
    return Rect == other.Rect && ExtractedObjects == other.ExtractedObjects && PageInfo == other.PageInfo &&
        Lines == other.Lines && LineHeight == other.LineHeight && AnalysisLevel == other.AnalysisLevel &&
        WantedHeaders == other.WantedHeaders && AreSplitPointArraysEqual(HorzSplitPoints, other.HorzSplitPoints) &&
        AreSplitPointArraysEqual(VertSplitPoints, other.VertSplitPoints);
}

}
