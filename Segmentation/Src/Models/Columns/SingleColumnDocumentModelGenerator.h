#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Models/Columns/SingleColumnDocumentModelGeneratorBase.h"
#include "Objects/Tables/TableDocumentModelObject.h"

namespace Folian {

class CChart;
class CHandwrittenMarkDocumentModelObject;

// Reads an area as one text column. There are up to three readings: a plain column, one with whatever cuts into it, and
// one with those incuts only that leave enough room for text.
class CSingleColumnDocumentModelGenerator : public CSingleColumnDocumentModelGeneratorBase {
public:
    CSingleColumnDocumentModelGenerator();
    ~CSingleColumnDocumentModelGenerator() override;

    bool IsEqual(const CDocumentModelGenerator& other) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    enum TReading { R_Plain, R_WithAllIncuts, R_WithNarrowIncuts, R_None };
    struct CIncutLimits;
    using CKnownTable = CTableDocumentModelObject::CTableInfo;

    static const CIncutLimits WideLimits;
    static const CIncutLimits NarrowLimits;

    TReading nextReading = R_Plain;
    // Of the plain column: no incut breaks them up.
    CExtractedLines lines;
    Kst::CArray<CKnownTable> knownTables;
    Kst::CArray<Kst::CPtr<CChart>> charts;
    Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> handwrittenMarks;

    bool findColumnArea();
    void cutOffGarbage(const Kst::CArray<CRxycBlock*>& garbageBlocks, const CSRect& textRect);

    Kst::CPtr<CTextColumnDocumentModelObject> extractColumn(CExtractedLines* knownLines, CIncuts& incuts) const;
    Kst::CPtr<CTextColumnDocumentModelObject> readPlainColumn();
    Kst::CPtr<CTextColumnDocumentModelObject> readColumnWithIncuts(CIncuts& incuts);
    CIncuts findIncuts(const CIncutLimits& limits, int columnWidth);
    bool isPartOfOther(const CTextColumnIncut& incut) const;
    static bool isPartOfChart(const CTextColumnIncut& incut, const CChart& chart);
    static bool isOutsideNarrowLimits(const CTextColumnIncut& incut, int columnWidth);
};

}
