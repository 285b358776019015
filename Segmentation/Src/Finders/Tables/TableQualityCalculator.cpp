/*
 * Rates a table structure by multiplying the results of separate rating functions. The constructor
 * fixes the structure, the parameters and a word height, and each calculation builds what it needs
 * from these three, so the calls can come in any order. Criteria of the whole table are picked
 * from the list below by the bits of the caller's set; those of rows and columns go to another
 * calculator.
 */
#include "Finders/Tables/TableQualityCalculator.h"

#include "Finders/Tables/Quality/TableCriteria.h"
#include "Finders/Tables/Quality/TableStructureQualityCalculator.h"
#include "Finders/Tables/TableAnalyzer.h"
#include <algorithm>

namespace Folian {

namespace {

// Ties a criterion to its name and its function, so that the product and the search for a name
// share one list. A criterion without an entry would be left out of the product silently.
struct CCriterion {
    TTableQualityCriterion Criterion;
    const char16_t* Name;
    CQuality (*Rate)(const CTableMeasures&);
};

// In the order in which they are multiplied, which tells for the last digits.
constexpr CCriterion Criteria[] = {
    {TQC_CellsGeometry, u"CellsGeometry", RateCellsGeometry},
    {TQC_PicturesIntersection, u"PicturesIntersection", RatePicturesIntersection},
    {TQC_StickingOutText, u"StickingOutText", RateStickingOutText},
    {TQC_CellsTextStickingOutOfTable, u"CellsTextStickingOutOfTable", RateCellsTextStickingOutOfTable},
    {TQC_NonUniformCellsText, u"NonUniformCellsText", RateNonUniformCellsText},
    {TQC_FreeSeparators, u"FreeSeparators", RateFreeSeparators},
    {TQC_StickingOutSeparators, u"StickingOutSeparators", RateStickingOutSeparators},
    {TQC_TransparentHorzSplits, u"TransparentHorzSplits", RateTransparentHorzSplits},
    {TQC_TransparentVertSplits, u"TransparentVertSplits", RateTransparentVertSplits},
    {TQC_InvertedZonesIntersection, u"InvertedZonesIntersection", RateInvertedZonesIntersection},
    {TQC_InputFields, u"InputFields", RateInputFields},
    {TQC_BottomFullWidthCellWithGarbage, u"BottomFullWidthCellWithGarbage", RateBottomFullWidthCellWithGarbage},
    {TQC_Drawing, u"Drawing", RateDrawing},
    {TQC_LeftColumnWithWhiteBorders, u"LeftColumnWithWhiteBorders", RateLeftColumnWithWhiteBorders},
    {TQC_RightColumnWithWhiteBorders, u"RightColumnWithWhiteBorders", RateRightColumnWithWhiteBorders},
    {TQC_TopFullWidthCellWithText, u"TopFullWidthCellWithText", RateTopFullWidthCellWithText},
    {TQC_EmptyInternalColumn, u"EmptyInternalColumn", RateEmptyInternalColumn},
    {TQC_TopEmptyRect, u"TopEmptyRect", RateTopEmptyRect},
    {TQC_TopRowWithWhiteBorders, u"TopRowWithWhiteBorders", RateTopRowWithWhiteBorders},
    {TQC_BottomRowWithWhiteBorders, u"BottomRowWithWhiteBorders", RateBottomRowWithWhiteBorders},
    {TQC_TopRowWithLotsOfText, u"TopRowWithLotsOfText", RateTopRowWithLotsOfText},
};

// Lets the check run within the initialiser list, before the parameters are copied and the words
// measured.
const CTableQualityCalculatorParams& checkComplete(const CTableQualityCalculatorParams& params) {
    Kst::Check(params.IsComplete());
    return params;
}

}

// The word height is measured once and for digital pages only; the others get the constant for an
// unmeasured one.
CTableQualityCalculator::CTableQualityCalculator(
    const CTableStructure& structure, const CTableQualityCalculatorParams& params)
    : structure(structure),
      params(checkComplete(params)),
      wordHeight(params.IsDigitalPage
              ? CTableAnalyzer::CalculateMedianWordHeight(structure.GetLines(), structure.GetRect())
              : UnmeasuredWordHeight) {
}

CTableQualityCalculator::~CTableQualityCalculator() = default;

// An empty set gives `BestQuality`. The set 32 has only bit 5, so of all functions only
// RateFreeSeparators is called.
CQuality CTableQualityCalculator::CalculateTableQuality(unsigned criteria) const {
    const CTableMeasures measures(structure, params, wordHeight);
    CQuality quality = CQuality::BestQuality;
    for (const CCriterion& criterion : Criteria) {
        // Once the product has sunk to the worst quality, the remaining functions are spared.
        if ((criteria >> criterion.Criterion & 1) != 0 && quality != CQuality::WorstQuality)
            quality = quality * criterion.Rate(measures);
    }
    return quality;
}

CQuality CTableQualityCalculator::CalculateStructureQuality(unsigned criteria) const {
    // The callback is told the quality of single criteria; only the product matters here, so it
    // does nothing.
    return CTableStructureQualityCalculator(structure, params, wordHeight)
        .CalculateProduct(criteria, [](TTableStructureQualityCriterion, CQuality) {});
}

void CTableQualityCalculator::CalculateEmptyRowsAndColumnsPenalties(CQuality& rows, CQuality& columns) const {
    const CTableMeasures measures(structure, params, wordHeight);
    rows = RateEmptyBands(measures, true);
    columns = RateEmptyBands(measures, false);
}

const char16_t* CTableQualityCalculator::GetCriterionName(TTableQualityCriterion criterion) {
    // Searched by value, as the list is not in the order of the enumeration: PicturesIntersection
    // is 2 but stands at index 1.
    const CCriterion* const known = std::find_if(std::begin(Criteria), std::end(Criteria),
        [criterion](const CCriterion& other) { return other.Criterion == criterion; });
    Kst::Check(known != std::end(Criteria));
    return known->Name;
}

}
