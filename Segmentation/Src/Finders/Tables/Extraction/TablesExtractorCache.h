#pragma once

#include "Finders/Tables/Extraction/FoundTablesAnalyzer.h"
#include <Region.h>

namespace Folian::TablesExtractor {

// The tables that were found in areas of pages. They also answer for a part of an area whose border cuts none of them.
class CTablesExtractorCache {
public:
    struct CTable {
        Kst::CPtr<CTableStructure> Structure;
        CQuality Quality;
    };
    using CTables = Kst::CArray<CTable>;

    bool Find(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects, const CExtractionModes& modes,
        CTables& tables) const;
    void Add(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects, const CExtractionModes& modes,
        const CTables& tables);

    // Appends the tables of all areas of the page.
    void GetAllTables(const Scrivo::IPageObjects& pageObjects, CTables& tables) const;

    // After a long search the other thresholds no longer ask for one of their own.
    void SetHeavy() { isHeavy = true; }

private:
    struct CEntry {
        Kst::CPtr<const Image::IRegion> Area;
        Kst::CPtr<Scrivo::IPageObjects> PageObjects;
        CExtractionModes Modes;
        CTables Tables;
    };

    Kst::CPointerArray<CEntry> entries;
    bool isHeavy = false;

    bool canAnswer(const CEntry& entry, const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects,
        const CExtractionModes& modes) const;
};

}
