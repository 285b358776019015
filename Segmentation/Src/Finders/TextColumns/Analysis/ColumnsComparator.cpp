#include "Finders/TextColumns/Analysis/ColumnsComparator.h"
#include "Finders/TextColumns/Analysis/ColumnMeasures.h"
#include "Finders/TextColumns/Analysis/ObjectComparators.h"
#include "Finders/TextColumns/Analysis/TableComparators.h"
#include <FeaturesTable.h>
#include <RectTools.h>
#include <UnicodeStr.h>

namespace Folian::TextColumnAnalysis {

namespace {

int compareByQuality(const CColumnsComparison& comparison) {
    const int difference =
        comparison.Pair.First.Column->GetQuality().ToInt() - comparison.Pair.Second.Column->GetQuality().ToInt();
    return Round(difference / 8.0);
}

template <auto score> constexpr auto Score = Vote<CompareByScore, score>;
template <auto measure> constexpr auto Merit = Vote<CompareByMerit, measure>;
template <auto measure> constexpr auto Fault = Vote<CompareByFault, measure>;

int scoreNoTallCells(const CColumnsPair& pair) {
    return -ScoreTallCells(pair);
}

constexpr CColumnsComparatorRow Comparators[] = {
    {u"DiffByConflictsResolver_Chart", nullptr, Score<ScoreWonConflictsOf<MOT_Chart>>},
    {u"DiffByConflictsResolver_IndependentCellsAgglomerates", nullptr,
        Score<ScoreWonConflictsOf<MOT_IndependentCellsAgglomerate>>},
    {u"DiffByConflictsResolver_Picture", nullptr, Score<ScoreWonConflictsOf<MOT_Picture>>},
    {u"DiffByConflictsResolver_Screenshot", nullptr, Score<ScoreWonConflictsOf<MOT_Screenshot>>},
    {u"DiffByConflictsResolver_Table", nullptr, Score<ScoreWonConflictsOf<MOT_Table>>},
    {u"DiffByConflictsResolver_TableOfContents", nullptr, Score<ScoreWonConflictsOf<MOT_TableOfContents>>},

    {u"DiffByIntegralFeatures_AgglomeratesQuality", nullptr, Merit<GetAgglomeratesQuality>},
    {u"DiffByIntegralFeatures_CaptionAsTrueTablePart", nullptr, Fault<CountCaptionLinesInTableColumns>},
    {u"DiffByIntegralFeatures_ChartsCaptionsTotalLinesCount", nullptr, Fault<CountChartsCaptionsLines>},
    {u"DiffByIntegralFeatures_ChartsQuality", nullptr, Merit<GetKnownChartsQuality>},
    {u"DiffByIntegralFeatures_HasListLikeTable", nullptr, Fault<HasListLikeTable>},
    {u"DiffByIntegralFeatures_HasParagraphWithWideGapNextToTOC", nullptr, Fault<GetWideGapsNextToTablesOfContents>},
    {u"DiffByIntegralFeatures_LeftAndRightAlignment", nullptr, Fault<IsJustified>},
    {u"DiffByIntegralFeatures_LinesWithBadAlignment", nullptr, Fault<CountOutdentedParagraphs>},
    {u"DiffByIntegralFeatures_LinesWithBigWordSpace", nullptr, Fault<CountLinesWithWideGaps>},
    {u"DiffByIntegralFeatures_LostText", nullptr, Fault<GetLostTextFault>},
    {u"DiffByIntegralFeatures_NarrowLines", nullptr, Fault<CountNarrowParagraphs>},
    {u"DiffByIntegralFeatures_ParagraphsIntersectedByHorzSeparators", nullptr,
        Fault<CountParagraphsCrossedByHorzSeparators>},
    {u"DiffByIntegralFeatures_ParagraphsIntersectedByVertSeparators", nullptr,
        Fault<CountParagraphsCrossedByVertSeparators>},
    {u"DiffByIntegralFeatures_ParagraphsWithBadAlignment", nullptr, Fault<CountUnalignedParagraphs>},
    {u"DiffByIntegralFeatures_PicturesQuality", nullptr, Merit<GetPicturesQuality>},
    {u"DiffByIntegralFeatures_RareParagraphs", nullptr, Fault<GetInterlineGapsFault>},
    {u"DiffByIntegralFeatures_ScreenshotsQuality", nullptr, Merit<GetScreenshotsQuality>},
    {u"DiffByIntegralFeatures_Separators", nullptr, Fault<GetSeparatorsFault>},
    {u"DiffByIntegralFeatures_SpacedLines", nullptr, Fault<GetLinesGapsFault>},
    {u"DiffByIntegralFeatures_TableOfContentsQuality", nullptr, Merit<GetTablesOfContentsQuality>},
    {u"DiffByIntegralFeatures_TablesBordersQuality", nullptr, Merit<GetTablesBordersQuality>},
    {u"DiffByIntegralFeatures_TablesCellsCountQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_CellsCount>>},
    {u"DiffByIntegralFeatures_TablesCellsTextQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_CellsText>>},
    {u"DiffByIntegralFeatures_TablesCellsTextStickingOutOfTableQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_CellsTextStickingOutOfTable>>},
    {u"DiffByIntegralFeatures_TablesCellsWordSpaceQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_CellsWordSpace>>},
    {u"DiffByIntegralFeatures_TablesColumnsOfBulletsQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_ColumnsOfBullets>>},
    {u"DiffByIntegralFeatures_TablesEmptyBoundsQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_EmptyBounds>>},
    {u"DiffByIntegralFeatures_TablesEmptyCellsQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_EmptyCells>>},
    {u"DiffByIntegralFeatures_TablesGeometryQuality", nullptr, Merit<GetTablesQualityBy<TQC_CellsGeometry>>},
    {u"DiffByIntegralFeatures_TablesGridQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_Grid>>},
    {u"DiffByIntegralFeatures_TablesInCellInterlineQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_InCellsInterline>>},
    {u"DiffByIntegralFeatures_TablesInterCellsInterlineQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_InterCellsInterline>>},
    {u"DiffByIntegralFeatures_TablesInvertedZonesIntersectionQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_InvertedZonesIntersection>>},
    {u"DiffByIntegralFeatures_TablesNonUniformCellsTextQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_NonUniformCellsText>>},
    {u"DiffByIntegralFeatures_TablesPicturesIntersectionQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_PicturesIntersection>>},
    {u"DiffByIntegralFeatures_TablesQuality", nullptr, Merit<GetTablesQuality>},
    {u"DiffByIntegralFeatures_TablesRareRowsAndColumnsQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_RareRowsAndColumns>>},
    {u"DiffByIntegralFeatures_TablesSplitBySplitInterlineQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_SplitBySplitInterline>>},
    {u"DiffByIntegralFeatures_TablesStickingOutTextQuality", nullptr, Merit<GetTablesQualityBy<TQC_StickingOutText>>},
    {u"DiffByIntegralFeatures_TablesTextCoveringQuality", nullptr,
        Merit<GetTableStructuresQualityBy<TSC_TextCovering>>},
    {u"DiffByIntegralFeatures_TablesTooWideTextQuality", nullptr, Merit<GetTableStructuresQualityBy<TSC_TooWideText>>},
    {u"DiffByIntegralFeatures_TablesTransparentHorzSplitsQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_TransparentHorzSplits>>},
    {u"DiffByIntegralFeatures_TablesTransparentVertSplitsQuality", nullptr,
        Merit<GetTablesQualityBy<TQC_TransparentVertSplits>>},
    {u"DiffByIntegralFeatures_TablesWithEmptyBounds", nullptr, Fault<CountTablesWithEmptyBounds>},
    {u"DiffByIntegralFeatures_TablesWithEmptyCells", nullptr, Fault<CountTablesWithEmptyCells>},
    {u"DiffByIntegralFeatures_TooCloseObjects", nullptr, Fault<GetPicturesAdjacencyFault>},
    {u"DiffByIntegralFeatures_UnknownChartsQuality", nullptr, Merit<GetUnknownChartsQuality>},

    {u"DiffByLostCaptions_Quality", nullptr, Merit<GetGoodCaptionsShare>},
    {u"DiffByLostCharts_Quality", nullptr, Score<ScoreLostCharts>},
    {u"DiffByLostIndependentCellsAgglomerates_Quality", nullptr, Score<ScoreLostAgglomerates>},
    {u"DiffByLostParagraphs_Quality", nullptr, Merit<GetGoodParagraphsShare>},
    {u"DiffByLostPictures_Quality", nullptr, Merit<GetGoodPicturesShare>},
    {u"DiffByLostScreenshots_Quality", nullptr, Merit<GetGoodScreenshotsShare>},
    {u"DiffByLostTablesOfContents_Quality", nullptr, Score<ScoreLostTablesOfContents>},
    {u"DiffByLostTables_Quality", nullptr, Score<ScoreLostTables>},

    {u"DiffByMergedTables_CrossedCells", nullptr, Score<ScoreMergedTablesByCrossedCells>},
    {u"DiffByMergedTables_HeaderBoldness", nullptr, Score<ScoreMergedTablesByHeaders>},
    {u"DiffByMergedTables_MissedVertSplitPoints", nullptr, Score<ScoreMergedTablesByMissedColumns>},
    {u"DiffByMergedTables_VertDistance", nullptr, Score<ScoreMergedTablesByDistance>},
    {u"DiffByMergedTables_VertSplitsInconsistency", nullptr, Score<ScoreMergedTablesByDifferentColumns>},
    {u"DiffByOverbuiltCharts_MergedParagraph", nullptr, Score<ScoreOverbuiltChartsByParagraphs>},
    {u"DiffByOverbuiltCharts_SeparatorsBox", nullptr, Score<ScoreOverbuiltChartsByBoxes>},
    {u"DiffByOverbuiltTables_BlackToWhiteContinuation", nullptr, Score<ScoreOverbuiltTablesByWhiteContinuation>},
    {u"DiffByOverbuiltTables_EmptyRow", nullptr, Score<ScoreOverbuiltTablesByEmptyRows>},
    {u"DiffByOverbuiltTables_ExplicitBorders", nullptr, Score<ScoreOverbuiltTablesByBorders>},
    {u"DiffByQuality", nullptr, Vote<compareByQuality>},
    {u"DiffByTableHeaderFromBodySplit", nullptr, Score<ScoreSplitHeaders>},
    {u"DiffByTallAgglomerateCells", nullptr, Score<scoreNoTallCells>},
    {u"DiffByUnderbuiltCharts_LostXLabel", nullptr, Score<ScoreUnderbuiltChartsByTitles>},
    {u"DiffByUnderbuiltCharts_LostXTicks", nullptr, Score<ScoreUnderbuiltChartsByTicks>},
    {u"DiffByUnderbuiltTables_ContinuationBonus", nullptr, Score<ScoreUnderbuiltTablesByContinuation>},
    {u"DiffByUnderbuiltTables_ExplicitBorders", nullptr, Score<ScoreUnderbuiltTablesByBorders>},
};

const CFeaturesTable<char, CColumnsComparison> features(
    u"TextColumnsPair", std::span<const CColumnsComparatorRow>(Comparators));

}

CColumnsComparator::CColumnsComparator(const CContext& context)
    : context(context),
      classifier(CClassifiersManager::GetObject().GetClassifier(
          u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.ColumnsPairs")) {
}

CColumnsComparator::~CColumnsComparator() = default;

// Whether the first column is better. The classifier is asked from both sides.
bool CColumnsComparator::IsFirstBetter(const CColumnsPair& pair) const {
    const CQuality quality = CQuality::CombineQualities(
        getQuality(pair, PCT_FirstBetter), 1, getQuality({pair.Second, pair.First}, PCT_SecondBetter), 1);
    const int preference = static_cast<int>(quality.Scale(200)) - 100;
    return preference != 0 ? preference > 0 : pair.First.Column->GetQuality() > pair.Second.Column->GetQuality();
}

CQuality CColumnsComparator::getQuality(const CColumnsPair& pair, TPairClassificationTarget target) const {
    const CObjectFeatures values =
        CalculateFeatures<char>(classifier->GetDescription().FeaturesSet, CColumnsComparison{context, pair});
    return classifier->GetTargetQuality(values, classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(target)));
}

}
