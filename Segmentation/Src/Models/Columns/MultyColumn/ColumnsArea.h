#pragma once

#include "Finders/ColumnGaps/PageTextMeasures.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Models/Framework/DocumentModelContext.h"
#include <Array.h>
#include <SeparatorVariant.h>

namespace Folian {

class CRxycBlock;
class CWordFragment;
class IExtractedObjects;

constexpr int MinColumnsCount = 2;
constexpr int MaxColumnsCount = 8;

// What all ways to find columns know of the area that they search. `Prepare` fills it, and from then on only the coverage
// changes: its blocks become smaller.
class CColumnsArea {
public:
    // The context must outlive the area.
    explicit CColumnsArea(const CDocumentModelContext& context);
    ~CColumnsArea();

    const CDocumentModelContext& Context;
    Scrivo::IPageObjects& PageObjects;
    IExtractedObjects& ExtractedObjects;
    const int Resolution;
    const bool IsDigitalPage;

    // Looks at the area. False when there is no room for two columns.
    bool Prepare();
    void FindColumnCounts(); // takes long, and only who searches needs them

    Kst::CPtrOwner<CRxycCoverage> Coverage; // without the blocks that are no text
    Kst::CArray<CRxycBlock*> GarbageBlocks;
    CPageTextMeasures Measures;
    CSRect TextRect; // which the columns share
    Kst::CPtr<Image::IRegion> TextRegion; // the analysed area inside of it
    Kst::CArray<CSeparatorVariant> Separators; // vertical ones that may divide columns
    // Horizontal separators of equal length one below the other, and what they frame. No column boundary runs through.
    Kst::CArray<CSeparatorVariant> FrameSeparators;
    Kst::CArray<CSRect> FrameRects;
    Kst::CArray<CSRect> IncutRects; // of what was seen at once to stand between the text
    unsigned ColumnCounts = 0; // that are worth trying, as a set

private:
    unsigned excludedColumnCounts = 0;

    void collectSeparators();
    void collectWhiteSeparators();
    bool isCrossedByHorzSeparator(const CSRect& rect) const;
    bool isCrossingWord(const CSRect& rect) const;
    void addUnderlines();
    void findFrames();
    void findIncuts();
};

// Measures the confident text of the blocks. What they don't tell follows from the resolution.
CPageTextMeasures CalculatePageTextMeasures(const Kst::CArray<CRxycBlock*>& blocks, int resolution, bool isDigitalPage);

// The width of the narrowest column that holds text.
int GetMinColumnWidth(const CPageTextMeasures& measures);

}
