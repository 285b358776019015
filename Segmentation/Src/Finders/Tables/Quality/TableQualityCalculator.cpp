/*
 * Rates a table by multiplying the qualities that its criteria give, in two separate sets: one for
 * the table among the objects of its page, one for its rows and columns. The constructor checks
 * the params and measures the median word height once. The rating methods then build their
 * measures afresh from these, so nothing cached in the measures outlasts a call. A bit mask from
 * the caller selects the criteria.
 */
#include "Finders/Tables/TableQualityCalculator.h"

#include "Finders/Tables/Quality/TableCriteria.h"
#include "Finders/Tables/Quality/TableStructureQualityCalculator.h"
#include "Finders/Tables/TableAnalyzer.h"

namespace Folian {

namespace {

// Ties a bit of the mask to the function that rates it. A criterion missing from the table below
// is skipped silently, even if its bit is set.
struct CCriterion {
    TTableQualityCriterion Criterion;
    CQuality (*Rate)(const CTableMeasures&);
};

// In the order in which they are multiplied, which tells for the last digits.
constexpr CCriterion Criteria[] = {
    {TQC_CellsGeometry, RateCellsGeometry},
    {TQC_PicturesIntersection, RatePicturesIntersection},
    {TQC_StickingOutText, RateStickingOutText},
    {TQC_CellsTextStickingOutOfTable, RateCellsTextStickingOutOfTable},
    {TQC_NonUniformCellsText, RateNonUniformCellsText},
    {TQC_FreeSeparators, RateFreeSeparators},
    {TQC_StickingOutSeparators, RateStickingOutSeparators},
    {TQC_TransparentHorzSplits, RateTransparentHorzSplits},
    {TQC_TransparentVertSplits, RateTransparentVertSplits},
    {TQC_InvertedZonesIntersection, RateInvertedZonesIntersection},
    {TQC_InputFields, RateInputFields},
    {TQC_BottomFullWidthCellWithGarbage, RateBottomFullWidthCellWithGarbage},
    {TQC_Drawing, RateDrawing},
    {TQC_LeftColumnWithWhiteBorders, RateLeftColumnWithWhiteBorders},
    {TQC_RightColumnWithWhiteBorders, RateRightColumnWithWhiteBorders},
    {TQC_TopFullWidthCellWithText, RateTopFullWidthCellWithText},
    {TQC_EmptyInternalColumn, RateEmptyInternalColumn},
    {TQC_TopEmptyRect, RateTopEmptyRect},
    {TQC_TopRowWithWhiteBorders, RateTopRowWithWhiteBorders},
    {TQC_BottomRowWithWhiteBorders, RateBottomRowWithWhiteBorders},
    {TQC_TopRowWithLotsOfText, RateTopRowWithLotsOfText},
};

// Hands the params back so that the check can stand in the initializer list.
const CTableQualityCalculatorParams& checkComplete(const CTableQualityCalculatorParams& params) {
    Kst::Check(params.IsComplete());
    return params;
}

}

CTableQualityCalculator::CTableQualityCalculator(
    const CTableStructure& structure, const CTableQualityCalculatorParams& params)
    : structure(structure),
      params(checkComplete(params)),
      wordHeight(CTableAnalyzer::CalculateMedianWordHeight(structure.GetLines(), structure.GetRect())) {
}

CTableQualityCalculator::~CTableQualityCalculator() = default;

CQuality CTableQualityCalculator::CalculateTableQuality(unsigned criteria) const {
    const CTableMeasures measures(structure, params, wordHeight);
    CQuality quality = CQuality::BestQuality;
    for (const CCriterion& criterion : Criteria) {
        // The value of the criterion is its bit number: a mask of 5 selects the values 0 and 2. An
        // empty mask leaves the best quality.
        if ((criteria >> criterion.Criterion & 1) != 0)
            quality = quality * criterion.Rate(measures);
    }
    return quality;
}

CQuality CTableQualityCalculator::CalculateStructureQuality(unsigned criteria) const {
    const CTableStructureQualityCalculator calculator(structure, params, wordHeight);
    CQuality quality = CQuality::BestQuality;
    // The counter serves as both bit number and criterion, so the enumeration must run from 0
    // without gaps.
    for (int criterion = 0; criterion < TableStructureCriteriaCount; criterion++) {
        if ((criteria >> criterion & 1) != 0)
            quality = quality * calculator.CalculateQuality(static_cast<TTableStructureQualityCriterion>(criterion));
    }
    return quality;
}

// Takes no mask: both penalties are computed, with `true` for the rows and `false` for the
// columns.
void CTableQualityCalculator::CalculateEmptyRowsAndColumnsPenalties(CQuality& rows, CQuality& columns) const {
    const CTableMeasures measures(structure, params, wordHeight);
    rows = RateEmptyBands(measures, true);
    columns = RateEmptyBands(measures, false);
}

}
