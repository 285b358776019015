/*
 * Decides which of two structures of one table is better by letting many single criteria vote and
 * a classifier weigh the votes. The same rows are registered as features and handed out to
 * callers, so one list serves both uses. IsFirstBetter calculates the votes for the classifier's
 * set of features, turns the quality of one answer into a signed preference, and falls back on the
 * structures' own qualities when that comes to zero. The context lives as long as the comparator,
 * so what it remembers about a structure carries over from one comparison to the next.
 */
#include "Finders/Tables/TableStructuresComparator.h"

#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/StructuresScoring.h"
#include <FeaturesTable.h>

namespace Folian {

namespace {

// Each row has the name of a feature, a second name or null, and the function that votes. A
// criterion with several modes takes a row for each mode used, as CompareByEmptyRows does with
// ERM_EmptyCellsRatio, ERM_EmptyRow and ERM_SingleNonEmptyCell. Models refer to names as they are
// spelt, so a corrected spelling would cut a row off from them. Nor does one name follow from the
// other by a rule: DiffByEmptyRow goes with ByEmptyRowsPenalty(EmptyRow). The second name is null
// in just those rows that vote by CompareByStructureQuality.
constexpr CTableStructuresComparatorRow Comparators[] = {
    {u"DiffByTableSimplicity_AllCellsHaveText", u"ByTableSimplicityPenalty(AllCellsHaveText)",
        Vote<CompareByTableSimplicity, TSP_AllCellsHaveText>},
    {u"DiffByCellsGeometry", u"ByCellsGeometryPenalty", Vote<CompareByCellsGeometry>},
    {u"DiffByCellsWordSpaceQuality", nullptr, Vote<CompareByStructureQuality, TSC_CellsWordSpace>},
    {u"DiffByEmptyCellsRatio", u"ByEmptyRowsPenalty(EmptyCellsRatio)", Vote<CompareByEmptyRows, ERM_EmptyCellsRatio>},
    {u"DiffByEmptyRow", u"ByEmptyRowsPenalty(EmptyRow)", Vote<CompareByEmptyRows, ERM_EmptyRow>},
    {u"DiffByExceededVertSplitsProhibitedByHeader", u"ByExceededVertSplitsProhibitedByHeaderPenalty",
        Vote<CompareByExceededVertSplitsProhibitedByHeader>},
    {u"DiffByExplicitSeparatorInsideCells", u"ByExplicitSeparatorInsideCellsPenalty",
        Vote<CompareByExplicitSeparatorInsideCells>},
    {u"DiffByExplicitStubSplittedParentCells", u"ByStubPenalty(SplittedParentHeaderCells)",
        Vote<CompareByStub, SCM_ExplicitStubSplittedParentCells>},
    {u"DiffByFalseBlackSeparatorAsDash", u"ByFalseBlackSeparatorAsDashPenalty",
        Vote<CompareByFalseBlackSeparatorAsDash>},
    {u"DiffByFalseHorzSplitDivisionProportion", u"ByFalseHorzSplitDivisionProportionPenalty",
        Vote<CompareByFalseHorzSplitDivisionProportion>},
    {u"DiffByHeader_Boldness", u"ByHeaderPenalty(Boldness)", Vote<CompareByHeader, SHM_Boldness>},
    {u"DiffByHeader_ParentCells", u"ByHeaderPenalty(ParentCells)", Vote<CompareByHeader, SHM_ParentCells>},
    {u"DiffByHeader_SplittedCells", u"ByHeaderPenalty(SplittedCells)", Vote<CompareByHeader, SHM_SplittedCells>},
    {u"DiffByHorzSplits", u"ByHorzSplitsPenalty", Vote<CompareByHorzSplits>},
    {u"DiffByInCellsInterlineQuality", nullptr, Vote<CompareByStructureQuality, TSC_InCellsInterline>},
    {u"DiffByInterCellsInterlineQuality", nullptr, Vote<CompareByStructureQuality, TSC_InterCellsInterline>},
    {u"DiffByInterCellsLargeInterlineQuality", nullptr, Vote<CompareByStructureQuality, TSC_InterCellsLargeInterlines>},
    {u"DiffByLargeFalseBottomHeader", u"ByLargeFalseBottomHeaderPenalty", Vote<CompareByLargeFalseBottomHeader>},
    {u"DiffByLostWhiteSplitPoint", u"ByLostWhiteSplitPointPenalty", Vote<CompareByLostWhiteSplitPoint>},
    {u"DiffByMissedHorzSplitsNonSeparatedBoldSubHeaders", u"ByMissedHorzSplitsPenalty(NonSeparatedBoldSubHeaders)",
        Vote<CompareByMissedHorzSplits, MHS_NonSeparatedBoldSubHeaders>},
    {u"DiffByMissedHorzSplitsTextNonOverlappingHorizontally",
        u"ByMissedHorzSplitsPenalty(TextNonOverlappingHorizontally )", // with the space: models know it so
        Vote<CompareByMissedHorzSplits, MHS_TextNonOverlappingHorizontally>},
    {u"DiffByMissedHorzSplitsTextSeparatedFromEmptyArea", u"ByMissedHorzSplitsPenalty(TextSeparatedFromEmptyArea)",
        Vote<CompareByMissedHorzSplits, MHS_TextSeparatedFromEmptyArea>},
    {u"DiffByPoorlyPrintedExplicitSplitPoints", u"ByPoorlyPrintedExplicitSplitPointsPenalty",
        Vote<CompareByPoorlyPrintedExplicitSplitPoints>},
    {u"DiffByTableSimplicity_PureExplicitTable", u"ByTableSimplicityPenalty(PureExplicitTable)",
        Vote<CompareByTableSimplicity, TSP_PureExplicitTable>},
    {u"DiffByRareRowsAndColumnsQuality", nullptr, Vote<CompareByStructureQuality, TSC_RareRowsAndColumns>},
    {u"DiffByRightWhiteBordersForNonExplicitTableQuality", nullptr,
        Vote<CompareByStructureQuality, TSC_RightWhiteBordersForNonExplicitTable>},
    {u"DiffBySingleHieroglyphInCell", u"BySingleHieroglyphInCellPenalty", Vote<CompareBySingleHieroglyphInCell>},
    {u"DiffBySingleNonEmptyCellInRow", u"ByEmptyRowsPenalty(SingleNonEmptyCell)",
        Vote<CompareByEmptyRows, ERM_SingleNonEmptyCell>},
    {u"DiffBySplitBySplitInterlineQuality", nullptr, Vote<CompareByStructureQuality, TSC_SplitBySplitInterline>},
    {u"DiffBySplitPointsThickness", u"BySplitPointsThicknessPenalty", Vote<CompareBySplitPointsThickness>},
    {u"DiffBySplittedEmptyStubCaption", u"BySplittedEmptyStubCaptionPenalty", Vote<CompareBySplittedEmptyStubCaption>},
    {u"DiffBySplittedFullWidthUpperCell", u"BySplittedFullWidthUpperCellPenalty",
        Vote<CompareBySplittedFullWidthUpperCell>},
    {u"DiffBySplittedSparseStubHeader", u"BySplittedSparseStubHeaderPenalty", Vote<CompareBySplittedSparseStubHeader>},
    {u"DiffBySplittedStripsWithMultilineCell", u"BySplittedStripsWithMultilineCellPenalty",
        Vote<CompareBySplittedStripsWithMultilineCell>},
    {u"DiffBySplittingSeparatorsContainerCell", u"BySplittingSeparatorsContainerCellPenalty",
        Vote<CompareBySplittingSeparatorsContainerCell>},
    {u"DiffByStrangeTextFormatting", u"ByStrangeTextFormattingPenalty", Vote<CompareByStrangeTextFormatting>},
    {u"DiffByStub_EmptyCellsCountInsideFirstColumn", u"ByStubPenalty(EmptyCellsCountInsideFirstColumn)",
        Vote<CompareByStub, SCM_EmptyCellsCountInsideFirstColumn>},
    {u"DiffByStub_HorzTextCutInsideLeftVexlorHeader", u"ByStubPenalty(HorzTextCutInsideLeftVexlorHeader)",
        Vote<CompareByStub, SCM_HorzTextCutInsideLeftVexlorHeader>},
    {u"DiffByStub_SplittedParentCells", u"ByStubPenalty(SplittedParentCells)",
        Vote<CompareByStub, SCM_SplittedParentCells>},
    {u"DiffByTableSimplicity_RegularStructure", u"ByTableSimplicityPenalty(RegularStructure)",
        Vote<CompareByTableSimplicity, TSP_RegularStructure>},
    {u"DiffByTextCoveringQuality", nullptr, Vote<CompareByStructureQuality, TSC_TextCovering>},
    {u"DiffByTextCrossings", u"ByTextCrossingsPenalty", Vote<CompareByTextCrossings>},
    {u"DiffByTextGeometry", u"ByTextGeometryPenalty", Vote<CompareByTextGeometry>},
    {u"DiffByULikeAlmostEmptyCells", u"ByULikeEmptyCellsPenalty(PossibleSmallObjects)",
        Vote<CompareByULikeEmptyCells, UEC_PossibleSmallObjects>},
    {u"DiffByULikeEmptyCells", u"ByULikeEmptyCellsPenalty(PureEmptiness)",
        Vote<CompareByULikeEmptyCells, UEC_PureEmptiness>},
    {u"DiffByUnsplittedDigitColumns", u"ByUnsplittedDigitColumnsPenalty", Vote<CompareByUnsplittedDigitColumns>},
    {u"DiffByUnsplittedDigitPDFColumns", u"ByUnsplittedDigitPDFColumnsPenalty",
        Vote<CompareByUnsplittedDigitPDFColumns>},
    {u"DiffByVertSplits_SeparatedCurrencySymbol", u"ByVertSplitsPenalty(SeparatedCurrencySymbol)",
        Vote<CompareByVertSplits, VSM_SeparatedCurrencySymbol>},
    {u"DiffByVertSplits_TextCut", u"ByVertSplitsPenalty(TextCut)", Vote<CompareByVertSplits, VSM_TextCut>},
    {u"DiffByVertSplits_TextDivision", u"ByVertSplitsPenalty(TextDivision)",
        Vote<CompareByVertSplits, VSM_TextDivision>},
    {u"DiffByVertSplits_Votes", u"ByVertSplitsPenalty(Votes)", Vote<CompareByVertSplits, VSM_Votes>},
    {u"DiffByVertSplits_WhiteSplitsInsideExplicitRegularBody",
        u"ByVertSplitsPenalty(WhiteSplitsInsideExplicitRegularBody)",
        Vote<CompareByVertSplits, VSM_WhiteSplitsInsideExplicitRegularBody>},
    {u"DiffByVertWhiteGapsInFirstColumn", u"ByVertWhiteGapsPenalty(InsideFirstColumn)",
        Vote<CompareByVertWhiteGaps, VWG_FirstColumn>},
    {u"DiffByVertWhiteGapsOutsideFirstColumn", u"ByVertWhiteGapsPenalty(InsideNotFirstColumn)",
        Vote<CompareByVertWhiteGaps, VWG_OtherColumns>},
    {u"DiffByWhiteBordersForExplicitTablesQuality", nullptr,
        Vote<CompareByStructureQuality, TSC_WhiteBordersForExplicitTable>},
    {u"DiffByVertSplits_WideVertSplitLoss", u"ByVertSplitsPenalty(WideVertSplitLoss)",
        Vote<CompareByVertSplits, VSM_WideVertSplitLoss>},
    {u"DiffIntercellWhiteBordersForExplicitTableQuality", nullptr,
        Vote<CompareByStructureQuality, TSC_IntercellWhiteBordersForExplicitTable>},
};

// Nothing below uses this object by name: constructing it is what ties the rows to the name of the
// table. Its value type and object type are those that IsFirstBetter gives to CalculateFeatures,
// so a change here has to be made there too.
const CFeaturesTable<char, CTableStructuresComparison> features(
    u"TableStructuresPair", std::span<const CTableStructuresComparatorRow>(Comparators));

}

// The span points to the array itself, which lasts as long as the program, so a caller may keep
// it. Null second names are passed on as they are, and a caller has to expect them.
std::span<const CTableStructuresComparatorRow> GetTableStructuresComparators() {
    return Comparators;
}

// The classifier is looked up once and kept for all comparisons. The context is built before it,
// in the order of declaration, and already reads PageObjects and checks Lines, so both have to be
// set in the params by then.
CTableStructuresComparator::CTableStructuresComparator(const CTableStructuresGeneratorsCommonParams& params)
    : context(params),
      classifier(CClassifiersManager::GetObject().GetClassifier(u"Folian.Tables", u"Tables.TableStructuresPairs")) {
}

CTableStructuresComparator::~CTableStructuresComparator() = default;

// The answer depends on the order within the pair, since the votes and the target are both about
// its first structure. Though const, a call may add to what the context remembers.
bool CTableStructuresComparator::IsFirstBetter(const CTableStructuresPair& pair) const {
    // The description of the classifier says which features are wanted, so a new row in the table
    // has no say here until a model asks for it. All votes see the same pair and context, and so
    // share the cut cells and ratings kept there.
    const CObjectFeatures votes =
        CalculateFeatures<char>(classifier->GetDescription().FeaturesSet, CTableStructuresComparison{context, pair});
    // The target is found by the enum value written as text, so the classifier has to label its
    // answers with these values. Only the quality of this one answer is read.
    const CQuality quality =
        classifier->GetTargetQuality(votes, classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(PCT_FirstBetter)));
    // Moves the middle of the scale to zero, so that the sign tells the winner. A scaled quality
    // of 120 gives 20 and the first wins, 80 gives -20 and the second wins. The cast drops the
    // fraction, so anything from 100 to just below 101 gives 0 and counts as undecided.
    const int preference = static_cast<int>(quality.Scale(200)) - 100;
    // The structures' own qualities are read only when the votes are undecided. The comparison is
    // strict, so with equal qualities the answer is false and the second is preferred.
    return preference != 0 ? preference > 0 : pair.GetFirst().GetQualityRef() > pair.GetSecond().GetQualityRef();
}

}
