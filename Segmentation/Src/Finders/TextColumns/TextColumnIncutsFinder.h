#pragma once

#include "Objects/Text/TextColumnIncut.h"
#include <Array.h>
#include <climits>
#include <Rational.h>
#include <SeparatorsBox.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class CSplitPoint;
class IPageRecognizer;
struct CExtractedLines;

// Finds what cuts into a text column from its edges: framed boxes, pictures, drop capitals, text behind a rule.
//
//     CTextColumnIncutsFinder finder(
//         column, pageObjects, recognizer, hasTextLayer, isDigitalPage, isImageMirrored, page);
//     finder.SetMinWidth(columnWidth / 12);
//     finder.FindIncuts(lines, incuts);
//
// Each source of `TIncutSource` is a pass of its own. The incuts of all passes are merged, and none overlaps another.
class CTextColumnIncutsFinder {
public:
    static constexpr unsigned AllPasses = 0xFFF;

    // The recognizer and the option are for the search for drop capitals. Pictures of the source document are only
    // incuts when `useRasterImages` is set; `cutsAtObjects` takes their own rectangle and cuts other objects away.
    CTextColumnIncutsFinder(const Image::IRegion* column, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, bool useRasterImages, bool cutsAtObjects, bool recognitionOption,
        CRxycPage& rxycPage);
    ~CTextColumnIncutsFinder();

    // How far incuts reach into the column.
    void SetMinWidth(int value) { minWidth = value; }
    void SetMaxWidth(int value) { maxWidth = value; }
    // How high the text beside an incut must be, in line heights.
    void SetSizeFactor(const Kst::rational& value) { sizeFactor = value; }
    // How wide an incut must be for the thing that it was found by.
    void SetWidthRatio(const Kst::rational& value) { widthRatio = value; }

    // Bit i allows the pass of source i. The four kinds of separators are only used together.
    unsigned GetOptions() const { return options; }
    void SetOptions(unsigned value) { options = value; }

    // Both functions append to the incuts. The lines come back sorted.
    void FindIncuts(CExtractedLines& lines, Kst::CArray<CTextColumnIncut>& incuts);
    // Without lines there is no telling on which side an incut lies, and the passes that look at free fragments must
    // not be allowed.
    void FindIncutsWithLineHeight(int lineHeight, Kst::CArray<CTextColumnIncut>& incuts);

private:
    const Kst::CPtr<const Image::IRegion> column;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const bool cutsAtObjects;
    const bool recognitionOption;
    int minWidth = 0;
    int maxWidth = INT_MAX;
    Kst::rational sizeFactor;
    Kst::rational widthRatio;
    unsigned options = AllPasses;
    Kst::CArray<CSeparatorsBox> separatorsBoxes;
    Kst::CArray<Kst::CPtr<CSplitPoint>> cuts;

    // The lines may be null.
    void findIncuts(const CExtractedLines* lines, int lineHeight, Kst::CArray<CTextColumnIncut>& incuts) const;
    void findDropCaps(const CExtractedLines& lines, Kst::CArray<CTextColumnIncut>& incuts) const;
};

}
