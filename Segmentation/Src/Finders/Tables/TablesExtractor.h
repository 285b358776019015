#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CTableDocumentModelObject;
class CWhiteSeparator;
class IPageRecognizer;

// Finds the tables of an area.
class CTablesExtractor : private CDebugInfoLogger {
public:
    CTablesExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        unsigned options, bool isTextExtraction);
    ~CTablesExtractor() override;

    static void CreateCache();
    static void DestroyCache();

    void SetSeparatorTablesOnly(bool value);
    void SetSecondaryThresholds(bool value);
    void SetAggressiveDetection(bool value);
    void AddWhiteSeparators(const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators);

    void Extract(Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables);
};

}
