#pragma once

#include "Finders/PageCuts/RxycCoverage.h"
#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Framework/IncutEntry.h"

namespace Folian {

class CTextColumnDocumentModelObject;
class CTextColumnQualityCalculator;

// What the generators have in common that read an area as one text column: they differ in how they find the column and
// its incuts. Each incut is analysed as a page of its own.
class CSingleColumnDocumentModelGeneratorBase : public CDocumentModelGenerator {
protected:
    using CIncuts = Kst::CArray<CTextColumnIncut>;
    using CIncutEntries = Kst::CArray<CIncutEntry>;

    // Set while the generator prepares.
    Kst::CPtrOwner<CRxycCoverage> coverage; // the blocks of text
    Kst::CPtr<Image::IRegion> columnArea; // where the column is looked for
    Kst::CPtr<Image::IRegion> coverageArea; // the part of the analysed area that the blocks take

    // The column read together with its incuts. Those that make no sense by themselves are dropped. A clear alignment may
    // count in favour of the column.
    Kst::CPtr<CDocumentModelInstance> CreateInstance(
        CTextColumnDocumentModelObject* column, const CIncuts& incuts, bool isAlignmentBonusUsed) const;

    // Whether nothing that stands in the analysed area sticks out of it.
    bool IsContentInsideAnalysedArea() const;

    // How far the incuts of one side go down along the column.
    static int CalculateSideIncutsHeight(const CIncuts& incuts);

private:
    Kst::CPtr<CDocumentModelInstance> createIncutInstance(const CTextColumnIncut& incut) const;
    Kst::CPtr<Image::IRegion> createIncutRegion(const CTextColumnIncut& incut) const;

    CQuality calculateColumnQuality(CTextColumnDocumentModelObject& column, const CIncuts& incuts) const;
    CQuality calculateTextCoverageQuality(const CTextColumnQualityCalculator& calculator,
        CTextColumnDocumentModelObject& column, const CIncuts& incuts) const;
};

}
