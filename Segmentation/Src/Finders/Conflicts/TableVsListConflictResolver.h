#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>

namespace Kst {
class CUnicodeString;
}

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

class CEnumerationParser;
class CTableCell;
class CTableDocumentModelObject;
class CTableSplitPoint;
class CTableStructure;
class IPageRecognizer;

// Tells lists from tables. A list has a column of markers, such as "1." or bullets, each with a wide cell of text beside
// it that begins where the others do.
class CTableVsListConflictResolver {
public:
    // The page information and the recognizer must be there.
    CTableVsListConflictResolver(int resolution, Scrivo::IPageInfo* pageInfo, IPageRecognizer* recognizer);
    ~CTableVsListConflictResolver();

    // The info of the table must be calculated.
    bool IsListNotTable(const CTableDocumentModelObject& table) const;

private:
    // The cells at both sides of a cut, row by row.
    struct CColumnPair {
        Kst::CArray<const CTableCell*> MarkerCells;
        Kst::CArray<const CTableCell*> TextCells;
    };

    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const bool isDigitalPage;
    Kst::CArray<const CEnumerationParser*> parsers;

    static CColumnPair collectColumnPair(const CTableStructure& structure, const CTableSplitPoint& split);
    bool ratePair(
        const CColumnPair& pair, const Scrivo::IPageObjects& page, CQuality minQuality, CQuality& quality) const;
    CQuality rateAlignment(const Kst::CArray<const CTableCell*>& textCells) const;
    CQuality rateMarkers(const Kst::CArray<const CTableCell*>& markerCells, const Scrivo::IPageObjects& page) const;
    Kst::CUnicodeString readCell(const CTableCell& cell, const Scrivo::IPageObjects& page) const;
    Kst::CUnicodeString recognizeCell(const CTableCell& cell, const Scrivo::IPageObjects& page) const;
};

}
