#pragma once

#include "Finders/Tables/Extraction/FoundTablesAnalyzer.h"
#include "Objects/Tables/TableSplitLine.h"

namespace Folian {

class CTableDocumentModelObject;
class CWhiteSeparator;

// Finds the tables of an area: analyses the places where tables may be, and keeps the best of those that overlap. It is
// made for one extraction.
class CTablesExtractor {
public:
    CTablesExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        unsigned options, bool isTextExtraction);
    ~CTablesExtractor();

    // Between these two calls, the tables of a thread's pages are remembered.
    static void CreateCache();
    static void DestroyCache();

    // All that were found on the page since then, with at least this quality. The best come first, and they may overlap.
    static void GetRememberedTables(Scrivo::IPageObjects& pageObjects, CQuality minQuality,
        Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables);

    void SetSeparatorTablesOnly(bool value) { modes.SeparatorTablesOnly = value; }
    void SetSecondaryThresholds(bool value) { modes.SecondaryThresholds = value; }
    void SetAggressiveDetection(bool value) { modes.AggressiveDetection = value; }
    void AddWhiteSeparators(const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators);

    void Extract(Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables);

private:
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    TablesExtractor::CExtractionModes modes;
    Kst::CArray<Kst::CPtr<CWhiteSeparator>> whiteSeparators;

    void findTables(TablesExtractor::CFoundTables& tables) const;
    void findHypotheses(Kst::CArray<CTableSplitLine>& hypotheses) const;
};

}
