#pragma once

#include "Models/Columns/MultyColumn/NestedAnalysis.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Text/TextColumnIncut.h"
#include <Region.h>

namespace Folian {

using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

struct CReadColumn {
    Kst::CPtr<CTextColumnDocumentModelObject> Column; // or null
    Kst::CArray<CTextColumnIncut> Incuts; // of the column
    CQuality Quality = CQuality::WorstQuality; // of the column together with its incuts
};

// Reads regions as text columns, each once.
class CColumnReader {
public:
    CColumnReader(const CColumnsArea& area, const CNestedAnalysis& nestedAnalysis)
        : area(area), nestedAnalysis(nestedAnalysis) {}
    CColumnReader(const CColumnReader&) = delete;
    CColumnReader& operator=(const CColumnReader&) = delete;

    // Looks for incuts first and keeps those that the column is better with. The obstacles are objects beside the columns,
    // which may reach into the region from its edges.
    CReadColumn Read(const Image::IRegion& region, const CRegions& obstacles);
    // Leaves the incuts to the analysis of the column. The quality stays unknown.
    CReadColumn ReadPlainly(const Image::IRegion& region);

private:
    using CIncuts = Kst::CArray<CTextColumnIncut>;
    using CIntervals = Kst::CArray<CShortInterval>;

    struct CRatedIncut {
        CTextColumnIncut Incut;
        CQuality Quality;
    };
    // A reading with incuts that were given.
    struct CReading {
        Kst::CPtr<CTextColumnDocumentModelObject> Column;
        Kst::CArray<CRatedIncut> GivenIncuts;
        CIncuts OtherIncuts; // that the analysis added
        CQuality Quality = CQuality::WorstQuality;
    };
    struct CTask;
    struct CKnownColumn {
        Kst::CPtr<const Image::IRegion> Region;
        CIntervals LeftObstacles;
        CIntervals RightObstacles;
        bool IsPlain;
        CReadColumn Result;
    };

    const CColumnsArea& area;
    const CNestedAnalysis& nestedAnalysis;
    Kst::CArray<CKnownColumn> knownColumns;

    const CReadColumn* findKnown(const CTask& task, bool isPlain) const;
    void remember(const CTask& task, bool isPlain, const CReadColumn& result);
    static void findObstacles(
        const Image::IRegion& region, const CRegions& obstacles, CIntervals& left, CIntervals& right);

    void findIncuts(CTask& task, CIncuts& incuts) const;
    Kst::CPtr<CTextColumnDocumentModelObject> analyse(const CTask& task, CIncuts& incuts) const;
    CReading readWith(CTask& task, const CIncuts& givenIncuts) const;

    void dropWeakIncuts(CTask& task, CReading& reading) const;
    bool tryWithoutWeakestIncut(CTask& task, CReading& reading) const;
    static bool isNeeded(const CTextColumnIncut& incut, const CReading& with, const CReading& without);

    CQuality calculateQuality(
        const Image::IRegion& region, CTextColumnDocumentModelObject& column, const CIncuts& incuts) const;
    CQuality calculateIncutQuality(const CTextColumnDocumentModelObject& column, const CTextColumnIncut& incut) const;
};

}
