#pragma once

#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <Quality.h>

namespace Folian {

class CTableStructure;

// What may speak against a table. A set of criteria is a word with bit i for value i.
enum TTableQualityCriterion {
    TQC_CellsGeometry,
    TQC_StickingOutText,
    TQC_PicturesIntersection,
    TQC_CellsTextStickingOutOfTable,
    TQC_NonUniformCellsText,
    TQC_FreeSeparators,
    TQC_StickingOutSeparators,
    TQC_TransparentVertSplits,
    TQC_TransparentHorzSplits,
    TQC_InvertedZonesIntersection,
    TQC_InputFields,
    TQC_BottomFullWidthCellWithGarbage,
    TQC_Drawing,
    TQC_BottomRowWithWhiteBorders,
    TQC_TopFullWidthCellWithText,
    TQC_LeftColumnWithWhiteBorders,
    TQC_RightColumnWithWhiteBorders,
    TQC_EmptyInternalColumn,
    TQC_TopEmptyRect,
    TQC_TopRowWithWhiteBorders,
    TQC_TopRowWithLotsOfText
};

// What may speak against the rows and columns of a table.
enum TTableStructureQualityCriterion {
    TSC_Grid,
    TSC_RareRowsAndColumns,
    TSC_EmptyBounds,
    TSC_CellsText,
    TSC_TooWideText,
    TSC_TextCovering,
    TSC_CellsWordSpace,
    TSC_EmptyCells,
    TSC_InCellsInterline,
    TSC_InterCellsInterline,
    TSC_InterCellsLargeInterlines,
    TSC_SplitBySplitInterline,
    TSC_WhiteBordersForExplicitTable,
    TSC_RightWhiteBordersForNonExplicitTable,
    TSC_IntercellWhiteBordersForExplicitTable,
    TSC_ColumnsOfBullets,
    TSC_CellsCount
};

struct CTableQualityCalculatorParams {
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    Kst::CPtr<CLineFragments> Lines; // the lines for table analysis, or those of the rated structure
    bool SecondaryThresholds = false;
    bool AggressiveDetection = false;
    unsigned AnalysisOptions = ~0u; // the options of the table analysis: none, or all on CJK pages
    bool IsDigitalPage = false;
    bool IsSourceImagePhoto = false;
    bool HasTextLayer = false;
    bool IsAgglomerate = false;
    int LanguageKind = -1;
    bool IsTextExtraction = false;

    // Fills in the page and what follows from it.
    void SetPage(Scrivo::IPageObjects* pageObjects);

    bool IsComplete() const { return PageObjects != nullptr && Lines != nullptr; }
    IExtractedObjects* GetExtractedObjects() const; // the page must be there
};

// The structure must outlive the calculator.
class CTableQualityCalculator {
public:
    CTableQualityCalculator(const CTableStructure& structure, const CTableQualityCalculatorParams& params);
    ~CTableQualityCalculator();

    // The product over a set of TTableQualityCriterion.
    CQuality CalculateTableQuality(unsigned criteria) const;
    // The product over a set of TTableStructureQualityCriterion.
    CQuality CalculateStructureQuality(unsigned criteria) const;
    void CalculateEmptyRowsAndColumnsPenalties(CQuality& rows, CQuality& columns) const; // `BestQuality`: none is empty

    static const char16_t* GetCriterionName(TTableQualityCriterion criterion); // "CellsGeometry" ...

private:
    const CTableStructure& structure;
    const CTableQualityCalculatorParams params;
    const int wordHeight; // -1 when unknown
};

}
