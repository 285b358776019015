#pragma once

#include "Objects/Tables/TableColumnInfo.h"
#include "Objects/Tables/TableSplitLine.h"
#include <Array.h>
#include <DebugInfoLogger.h>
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

// Finds the places of an area where tables may be.
class CTableHypothesesFinder : private CDebugInfoLogger {
public:
    CTableHypothesesFinder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects);
    ~CTableHypothesesFinder() override;

    static void CreateStaticCache();
    static void DestroyStaticCache();

    ITableHypothesesFinderParams& GetParams();
    void SetParams(const ITableHypothesesFinderParams& newParams); // keeps a clone

    void AddTableColumns(const Kst::CArray<CTableColumnInfo>& columns);
    void FindHypotheses(Kst::CArray<CTableSplitLine>& hypotheses);

    // The columns of aligned lines, of which tables are made.
    static void BuildTableColumns(IExtractedObjects* extractedObjects, TLanguageKind languageKind,
        const CLineFragments& lines, bool allowWidePairs, bool isDigitalPage, Kst::CArray<CTableColumnInfo>& columns);
    static void BuildAreaTableColumns(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        bool allowWidePairs, Kst::CArray<CTableColumnInfo>& columns);

private:
    Kst::CPtr<ITableHypothesesFinderParams> params;
};

}
