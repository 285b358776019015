#pragma once

#include "Finders/TextColumns/Context.h"
#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class CTextColumnDocumentModelObject;
class CTextColumnIncut;
class IPageRecognizer;

// Finds the text columns of an area, best first:
//
//     analyzer.Analyze();
//     while (analyzer.GetBestRemainingQuality() > CQuality::WorstQuality) {
//         CTextColumnAnalyzer::CGeneratedColumn column;
//         if (analyzer.GenerateNextColumn(column))
//             ...
//     }
class CTextColumnAnalyzer : private CDebugInfoLogger {
public:
    struct CGeneratedColumn {
        Kst::CPtr<CTextColumnDocumentModelObject> Column;
        Kst::CArray<CTextColumnIncut> Incuts;
    };

    CTextColumnAnalyzer(const Image::IRegion* area, CRxycPage* rxycPage, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, bool isRotatedImage, bool isVerticallyMirroredImage, bool isAccurate);
    ~CTextColumnAnalyzer() override;

    // All options are off at first and set before `Analyze`.
    TextColumnAnalysis::CContext& GetContext() { return context; }
    void SetKeepOnlyBestColumn(bool value);
    void SetTablesOfContentsAllowed(bool value);
    void SetTablesAllowed(bool value);
    void SetPicturesAllowed(bool value);
    void SetKnownChartsAllowed(bool value);
    void SetUnknownChartsAllowed(bool value);

    void Analyze();
    CQuality GetBestRemainingQuality() const; // `WorstQuality`: no column is left
    bool GenerateNextColumn(CGeneratedColumn& column); // false: none in this pass, there may be more

private:
    TextColumnAnalysis::CContext context;
};

}
