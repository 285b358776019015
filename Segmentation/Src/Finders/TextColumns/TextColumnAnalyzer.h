#pragma once

#include "Finders/TextColumns/Context.h"
#include "Objects/Text/TextColumnIncut.h"
#include <Array.h>
#include <Quality.h>

namespace Folian {

class CDocumentModelObject;
class CTextColumnDocumentModelObject;
struct CExtractedLines;

// Finds the text columns that an area can be read as, best first. The area is cut into strips from top to bottom, and
// each strip is one kind of thing: text, a table, a picture ...
//
//     CTextColumnAnalyzer analyzer(area, rxycPage, pageObjects, recognizer, isRotated, isMirrored, isAccurate);
//     analyzer.SetTablesAllowed(true);
//     analyzer.Analyze();
//     while (analyzer.GetBestRemainingQuality() > CQuality::WorstQuality) {
//         CTextColumnAnalyzer::CGeneratedColumn column;
//         if (analyzer.GenerateNextColumn(column))
//             ...
//     }
//
// An area whose parts stand side by side is no column.
class CTextColumnAnalyzer {
public:
    struct CGeneratedColumn {
        Kst::CPtr<CTextColumnDocumentModelObject> Column;
        Kst::CArray<CTextColumnIncut> Incuts; // those of the area that lie beside the column's text
    };

    CTextColumnAnalyzer(const Image::IRegion* area, CRxycPage* rxycPage, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, bool isRotatedImage, bool isVerticallyMirroredImage, bool isAccurate);
    ~CTextColumnAnalyzer();

    // All of these are set before `Analyze`. The options are off at first.
    TextColumnAnalysis::CContext& GetContext() { return context; }
    void SetKeepOnlyBestColumn(bool value);
    void SetTablesOfContentsAllowed(bool value);
    void SetTablesAllowed(bool value);
    void SetPicturesAllowed(bool value);
    void SetKnownChartsAllowed(bool value);
    void SetUnknownChartsAllowed(bool value);
    void SetMinQuality(CQuality value); // columns below it are left out
    // What cuts into the area from its edges, and further rows in which something does.
    void SetIncuts(const Kst::CArray<CTextColumnIncut>& value);
    void SetLeftIncutIntervals(const Kst::CArray<CShortInterval>& value);
    void SetRightIncutIntervals(const Kst::CArray<CShortInterval>& value);
    void SetInitialLines(const CExtractedLines& lines); // of the area, when they are known already

    void Analyze();
    CQuality GetBestRemainingQuality() const; // `WorstQuality`: no column is left
    bool GenerateNextColumn(CGeneratedColumn& column); // one step; false: none in this step, there may be more
    bool GenerateColumns(int maxSteps, CGeneratedColumn& column); // up to the next column; false: none

private:
    struct CSearch;

    const Kst::CPtr<const Image::IRegion> area;
    TextColumnAnalysis::CContext context;
    unsigned allowedKinds; // of `TArcAnalyzerType`
    bool isOnlyBestKept = false;
    CQuality minQuality = CQuality::WorstQuality;
    Kst::CArray<CTextColumnIncut> incuts;
    Kst::CArray<CShortInterval> leftIncutIntervals;
    Kst::CArray<CShortInterval> rightIncutIntervals;

    enum TState { S_New, S_Searching, S_Sorting, S_HandingOut, S_Finished };
    TState state = S_New;
    Kst::CPtrOwner<CSearch> search;
    Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>> columns; // found and not handed out yet

    void setKindsAllowed(unsigned kinds, bool value);
    void findNextColumn();
    Kst::CPtr<CTextColumnDocumentModelObject> createColumn(
        const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects, CQuality maxQuality);
    void sortColumns();
};

}
