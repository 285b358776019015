#pragma once

#include "Objects/Tables/TableColumnInfo.h"
#include "Objects/Tables/TableSplitLine.h"
#include <Array.h>
#include <Object.h>
#include <PageInfo.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragments;
class IExtractedObjects;
class ITableHypothesesFinderParams;
class CWhiteSeparator;

// Finds the places of an area where tables may be: where rules form grids or stacks, where columns of aligned lines stand
// side by side, and where white runs between them. It is made for one search.
class CTableHypothesesFinder {
public:
    CTableHypothesesFinder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects);
    ~CTableHypothesesFinder();

    static void CreateStaticCache();
    static void DestroyStaticCache();

    ITableHypothesesFinderParams& GetParams();
    void SetParams(const ITableHypothesesFinderParams& newParams); // keeps a clone

    void AddWhiteSeparators(const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators); // beside those of the page
    void AddTableColumns(const Kst::CArray<CTableColumnInfo>& columns);
    void SetLines(CLineFragments* newLines); // spares building them of the words
    void FindHypotheses(Kst::CArray<CTableSplitLine>& hypotheses);

    // Averages the lines that tell their height; -1 when there are none.
    static int CalculateAverageLineHeight(TLanguageKind languageKind, const CLineFragments& lines);
    // The columns of aligned lines, of which tables are made, by their left edges.
    static void BuildTableColumns(IExtractedObjects* extractedObjects, TLanguageKind languageKind,
        const CLineFragments& lines, bool allowWidePairs, bool isDigitalPage, Kst::CArray<CTableColumnInfo>& columns);
    static void BuildAreaTableColumns(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        bool allowWidePairs, Kst::CArray<CTableColumnInfo>& columns);

private:
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CPtr<ITableHypothesesFinderParams> params;
    Kst::CArray<Kst::CPtr<CWhiteSeparator>> whiteSeparators;
    Kst::CArray<CTableColumnInfo> tableColumns;
    bool hasTableColumns = false; // though there may be none
    Kst::CPtr<CLineFragments> lines; // or null

    void removePictures(int lineHeight, Kst::CArray<CTableSplitLine>& hypotheses) const;
};

}
