#pragma once

#include "Finders/RunningTitles/HorzRunningTitleHypothesis.h"
#include "Objects/Tables/TableSplitLine.h"
#include <ExtractedObjects.h>
#include <PageInfo.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

// What the steps of the search for headers and footers share.
struct CTitlesSearchData {
    Kst::CPtr<const Image::IRegion> Area;
    CSRect AreaRect;
    Kst::CPtr<IExtractedObjects> ExtractedObjects;
    Kst::CPtr<Scrivo::IPageInfo> PageInfo;
    Kst::CPtr<const CLineFragments> Lines; // of the area
    bool IsCjk = false;
    bool IsDigitalPage = false;
    bool HasTextLayer = false;

    CWhiteSeparators WhiteSeparators;
    // Without those that frame a single line.
    Kst::CArray<CTableSplitLine> TableHypotheses;
    Kst::CArray<CSRect> SeparatorsBoxes;

    CLinesSet UsedLines; // those that belong to a hypothesis
};

using CHorzRunningTitleHypotheses = Kst::CArray<Kst::CPtr<CHorzRunningTitleHypothesis>>;

// Kernels of one text do not differ so much.
bool AreHeightsTooDifferent(int a, int b);

// What lies between two rectangles that have rows or, if not, columns in common.
CSRect GetRectBetween(const CSRect& a, const CSRect& b);

// How much of the rectangle the other one covers that covers most of it, and which one that is: -1 for none.
struct CCoveredShare {
    CQuality Share = CQuality::WorstQuality;
    int Index = -1;
};
CCoveredShare CalculateCoveredShare(const CSRect& rect, const Kst::CArray<CSRect>& others);

}
