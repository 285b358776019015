#pragma once

#include "Objects/Tables/TableStructure.h"
#include <PageObjectsSource.h>
#include <PageRecognizer.h>

namespace Folian {

// What the analysis of a table region found out before any structure is proposed. Each generator of structures keeps a
// copy and appends its proposals, whose quality is still undefined:
//
//     CDashedTableStructuresGenerator(params).Generate(structures);
struct CTableStructuresGeneratorsCommonParams {
    CSRect Rect;
    Kst::CPtr<CLineFragments> Lines; // built for table analysis
    int LineHeight = -1; // mean of the lines that are surely text, in pixels; -1 when unknown
    int WordHeight = -1; // median kernel height of their words; -1 when unknown
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    Kst::CPtr<IPageRecognizer> Recognizer; // or null
    unsigned Options = 0; // of the analysis: all bits on CJK pages
    bool HasTextureAreas = false;
    bool AggressiveDetection = false;
    int AnalysisLevel = 1; // 0: pairs of structures are compared; 1, 2: they are ranked
    Kst::CArray<Kst::CPtr<CSplitPoint>> HorzSplitPoints;
    Kst::CArray<Kst::CPtr<CSplitPoint>> VertSplitPoints;
    Kst::CArray<CTableBand> RowBands; // shaded rows and columns, which are not cut
    Kst::CArray<CTableBand> ColumnBands;

    bool IsDigitalPage() const;
    int GetResolution() const;
};

}
