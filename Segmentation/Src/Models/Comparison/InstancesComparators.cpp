#include "Models/Comparison/InstancesComparators.h"

#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Comparison/ChartsComparator.h"
#include "Models/Comparison/ComplexPicturesComparator.h"
#include "Models/Comparison/ContentsComparators.h"
#include "Models/Comparison/DoublePageComparator.h"
#include "Models/Comparison/FoundPicturesComparators.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/LetterSealsComparator.h"
#include "Models/Comparison/LineNumbersComparators.h"
#include "Models/Comparison/LostContentComparators.h"
#include "Models/Comparison/MarginTextComparator.h"
#include "Models/Comparison/PictureComparators.h"
#include "Models/Comparison/QualityComparator.h"
#include "Models/Comparison/RunningTitlesComparators.h"
#include "Models/Comparison/ScreenshotComparators.h"
#include "Models/Comparison/ShadowComparator.h"
#include "Models/Comparison/TextBlockComparators.h"
#include "Models/Comparison/TextColumnsComparator.h"
#include "Models/Comparison/TwinTablesComparator.h"
#include "Models/Comparison/WhiteGapComparators.h"
#include <FeaturesTable.h>

namespace Folian {

namespace {

int compareByPictureClassifier(const CInstancesComparison& comparison) {
    return Vote<CompareByFalsePictures>(comparison) + Vote<CompareByKeptPictures>(comparison);
}

constexpr CInstancesComparatorRow Comparators[] = {
    {u"DiffByBoxesInsideKeyValue", u"ByBoxesInsideKeyValuePenalty", Vote<CompareByBoxesInsideKeyValue>},
    {u"DiffByBrokenTables", u"ByBrokenTablesPenalty", Vote<CompareByBrokenTables>},
    {u"DiffByBusinessLetterWithIncut", u"OfBusinessLetterWithIncutPenalty", Vote<CompareBusinessLetterWithIncut>},
    {u"DiffByBusinessLetterWithTableOfContents", u"OfBusinessLetterWithTableOfContentsPenalty",
        Vote<CompareBusinessLetterWithTableOfContents>},
    {u"DiffByByFalseScreenshotOnSeparatorsBoxWithText", u"ByFalseScreenshotOnSeparatorsBoxWithTextPenalty",
        Vote<CompareByFalseScreenshotOnSeparatorsBoxWithText>},
    {u"DiffByCVheaders", u"ByCVHeadersPenalty", Vote<CompareByCVHeaders>},
    {u"DiffByCellsAgglomeratesLoss", u"ByCellsAgglomeratesLossPenalty", Vote<CompareByCellsAgglomeratesLoss>},
    {u"DiffByCharts", u"ByChartsPenalty", Vote<CompareByCharts>},
    {u"DiffByColonInKey", u"ByColonsInKeyPenalty", Vote<CompareByColonsInKey>},
    {u"DiffByColumnVsTOC", u"ColumnVsTOCPenalty", Vote<CompareColumnWithTableOfContents>},
    {u"DiffByComplexPicturesVsTables", u"ComplexPicturesVsTablesPenalty", Vote<CompareComplexPicturesWithTables>},
    {u"DiffByDoublePage", u"ByDoublePagePenalty", Vote<CompareByDoublePage>},
    {u"DiffByEmptyContext", u"ByEmptyContextPenalty", Vote<CompareByEmptyContext>},
    {u"DiffByEmptyFirstKeyInKeyValueTable", u"ByEmptyFirstKeyInKeyValueTablePenalty",
        Vote<CompareByEmptyFirstKeyInKeyValueTable>},
    {u"DiffByExtensionsInKeyValue", u"ByExtensionsInKeyValueTablePenalty", Vote<CompareByExtensionsInKeyValueTable>},
    {u"DiffByFalseMarginOnKeyValue", u"ByFalseMarginOnKeyValuePenalty", Vote<CompareByFalseMarginOnKeyValue>},
    {u"DiffByFalseNumberingColumnOnTable", nullptr, Vote<CompareByFalseNumberingColumnOnTable>},
    {u"DiffByInvertedPicturePart", u"ByInvertedPicturePartPenalty", Vote<CompareByInvertedPicturePart>},
    {u"DiffByKeyValue", nullptr, Vote<CompareByKeyValue>},
    {u"DiffByKeyWidth", u"ByKeyValueColumnsWidthPenalty", Vote<CompareByKeyValueColumnsWidth>},
    {u"DiffByLargeWhiteGapInsidePicture", u"ByLargeWhiteGapInsidePicturePenalty",
        Vote<CompareByLargeWhiteGapInsidePicture>},
    {u"DiffByLargeWhiteGapInsideTableCell", u"ByLargeWhiteGapInsideHeaderCellPenalty",
        Vote<CompareByLargeWhiteGapInsideHeaderCell>},
    {u"DiffByLeaseHeaderLoss", u"ByLeaseHeaderLossPenalty", Vote<CompareByLeaseHeaderLoss>},
    {u"DiffByLineNumbersColumnHorzSplit", u"ByLineNumbersColumnPenalty(HorzSplit)",
        Vote<CompareByLineNumbersColumn, LNF_HorzSplit>},
    {u"DiffByLineNumbersColumnMergeWithText", u"ByLineNumbersColumnPenalty(MergeWithText)",
        Vote<CompareByLineNumbersColumn, LNF_MergeWithText>},
    {u"DiffByLostKeyValueTables", u"ByLostKeyValueTablesPenalty", Vote<CompareByLostKeyValueTables>},
    {u"DiffByLostText", u"ByLostTextPenalty", Vote<CompareByLostText>},
    {u"DiffByLostValueParts", u"ByLostValuePartsPenalty", Vote<CompareByLostValueParts>},
    {u"DiffByMarginText", u"ByMarginTextPenalty", Vote<CompareByMarginText>},
    {u"DiffByMarginTextWithTableOfContents", u"OfMarginTextWithTableOfContentsPenalty",
        Vote<CompareMarginTextWithTableOfContents>},
    {u"DiffByMergedKeyAndValue", u"ByMergedKeyAndValuePenalty", Vote<CompareByMergedKeyAndValue>},
    {u"DiffByMergedKeys", u"ByMergedKeysPenalty", Vote<CompareByMergedKeys>},
    {u"DiffByMergedRunningTitles", u"ByMergedRunningTitlesPenalty", Vote<CompareByMergedRunningTitles>},
    {u"DiffByMoreThanOneEmptyKey", u"ByMoreThanOneEmptyKeyPenalty", Vote<CompareByMoreThanOneEmptyKey>},
    {u"DiffByOutstandingExplicitSeparatorsFromKeyValue", u"ByOutstandingExplicitSeparatorsFromKeyValuePenalty",
        Vote<CompareByOutstandingExplicitSeparatorsFromKeyValue>},
    {u"DiffByPartiallyFoundKeyValueTable", u"ByPartiallyFoundKeyValueTablePenalty",
        Vote<CompareByPartiallyFoundKeyValueTable>},
    {u"DiffByPictureClassifier", nullptr, Vote<compareByPictureClassifier>},
    {nullptr, u"ByPictureClassifierNegativePenalty", Vote<CompareByFalsePictures>},
    {nullptr, u"ByPictureClassifierPositivePenalty", Vote<CompareByKeptPictures>},
    {u"DiffByPictureModels", u"ByPictureModelsPenalty", Vote<CompareByPictureModels>},
    {u"DiffByPictures", u"ByPicturesPenalty", Vote<CompareByPictures>},
    {u"DiffByQuality", nullptr, Vote<CompareByQuality>},
    {u"DiffByRTSplittedByKeyValue", u"ByRTSplittedByKeyValuePenalty", Vote<CompareByRTSplittedByKeyValue>},
    {u"DiffByRunningTitles", u"ByRunningTitlesPenalty", Vote<CompareByRunningTitles>},
    {u"DiffByScreenshots", u"ByScreenshotsPenalty", Vote<CompareByScreenshots>},
    {u"DiffByShadow", u"ByShadowPenalty", Vote<CompareByShadow>},
    {u"DiffByStrangePictureElongation", u"ByStrangePictureElongationPenalty", Vote<CompareByStrangePictureElongation>},
    {u"DiffByTableHeaderSplittedIntoTextBlocks", u"ByTableHeaderSplittedIntoTextBlocksPenalty",
        Vote<CompareByTableHeaderSplittedIntoTextBlocks>},
    {nullptr, u"ByTablesReadAsKeysPenalty", Vote<CompareByTablesReadAsKeys>},
    {u"DiffByTextBlockAsTablePart", u"ByTextBlockAsTablePartPenalty", Vote<CompareByTextBlockAsTablePart>},
    {u"DiffByTextBlockCrossedByWhiteSeparator", u"ByTextBlockCrossedByWhiteSeparatorPenalty",
        Vote<CompareByTextBlockCrossedByWhiteSeparator>},
    {u"DiffByTextBlocksWithDifferentColorText", u"ByTextBlocksWithDifferentColorTextPenalty",
        Vote<CompareByTextBlocksWithDifferentColorText>},
    {u"DiffByTextColumns", u"ByTextColumnsPenalty", Vote<CompareByTextColumns>},
    {u"DiffByTwoKeyValuesAndHeaderBetweenInsideSingleTable", u"ByTwoKeyValuesAndHeaderBetweenInsideSingleTablePenalty",
        Vote<CompareByTwoKeyValuesAndHeaderBetweenInsideSingleTable>},
    {u"DiffByValueTextAlignment", u"ByValueTextAlignmentPenalty", Vote<CompareByValueTextAlignment>},
    {u"DiffByVertSeparatorsInKey", u"ByVertSeparatorsInKeyPenalty", Vote<CompareByVertSeparatorsInKey>},
    {u"DiffByWhiteGapsInKeyValue", u"ByWhiteGapsInKeyValuePenalty", Vote<CompareByWhiteGapsInKeyValue>},
    {u"DiffByWhiteSeparatorsInKey", u"ByWhiteSeparatorsInKeyPenalty", Vote<CompareByWhiteSeparatorsInKey>},
    {u"DiffByXInfo", u"ByXInfoPenalty", Vote<CompareByXInfo>},
    {u"EmptyPageVsOneLineColumn", u"EmptyPageVsOneLineColumnPenalty", Vote<CompareEmptyPageVsOneLineColumn>},
    {u"OneTableVsTwinTables", u"OneTableVsTwinTablesPenalty", Vote<CompareOneTableWithTwinTables>},
};

const CFeaturesTable<char, CInstancesComparison> features(
    u"DocumentModelInstancesPair", std::span<const CInstancesComparatorRow>(Comparators));

}

std::span<const CInstancesComparatorRow> GetInstancesComparators() {
    return Comparators;
}

}
