#include "Finders/Tables/Quality/TableStructureQualityCalculator.h"

#include "Finders/Tables/Quality/TableStructureCriteria.h"
#include <iterator>

namespace Folian {

namespace {

struct CCriterion {
    const char16_t* Name;
    CQuality (*Rate)(const CTableStructureMeasures&);
};

// In the order of TTableStructureQualityCriterion.
constexpr CCriterion Criteria[] = {
    {u"Grid", RateGrid},
    {u"RareRowsAndColumns", RateRareRowsAndColumns},
    {u"EmptyBounds", RateEmptyBounds},
    {u"CellsText", RateCellsText},
    {u"TooWideText", RateTooWideText},
    {u"TextCovering", RateTextCovering},
    {u"CellsWordSpace", RateCellsWordSpace},
    {u"EmptyCells", RateEmptyCells},
    {u"InCellsInterline", RateInCellsInterline},
    {u"InterCellsInterline", RateInterCellsInterline},
    {u"InterCellsLargeInterlines", RateInterCellsLargeInterlines},
    {u"SplitBySplitInterline", RateSplitBySplitInterline},
    {u"WhiteBordersForExplicitTable", RateWhiteBordersForExplicitTable},
    {u"RightWhiteBordersForNonExplicitTable", RateRightWhiteBordersForNonExplicitTable},
    {u"IntercellWhiteBordersForExplicitTable", RateIntercellWhiteBordersForExplicitTable},
    {u"ColumnsOfBullets", RateColumnsOfBullets},
    {u"CellsCount", RateCellsCount},
};
static_assert(std::size(Criteria) == TableStructureCriteriaCount);

const CCriterion& getCriterion(TTableStructureQualityCriterion criterion) {
    Kst::Check(criterion >= 0 && criterion < TableStructureCriteriaCount);
    return Criteria[criterion];
}

}

CQuality CTableStructureQualityCalculator::CalculateQuality(TTableStructureQualityCriterion criterion) const {
    return getCriterion(criterion).Rate(measures);
}

const char16_t* CTableStructureQualityCalculator::GetCriterionName(TTableStructureQualityCriterion criterion) {
    return getCriterion(criterion).Name;
}

}
