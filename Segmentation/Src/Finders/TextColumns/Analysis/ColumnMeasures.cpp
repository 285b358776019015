#include "Finders/TextColumns/Analysis/ColumnMeasures.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/ObjectParts.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <Rational.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr unsigned AllAlignments =
    1u << PA_None | 1u << PA_Left | 1u << PA_Right | 1u << PA_Justified | 1u << PA_Centre;
constexpr CQuality MinUsualQuality = 768; // of a table whose cells and bounds are not empty

int toPercent(CQuality quality) {
    return static_cast<int>(quality.Scale(100));
}
int toFault(CQuality quality) {
    return toPercent(1024 - quality.GetValue());
}

int getKernelHeight(const CMeasuredColumn& column) {
    return column.Context.GetObjects().GetMedianKernelHeight();
}

template <class TTest> int countParagraphs(const CMeasuredColumn& column, TTest test) {
    int count = 0;
    ForEachObject<CParagraphDocumentModelObject>(
        column, MOT_Paragraph, [&](const CParagraphDocumentModelObject& paragraph) { count += test(paragraph); });
    return count;
}

// Counts the paragraphs of one line that pass the test.
template <class TTest> int countSingleLines(const CMeasuredColumn& column, TTest test) {
    return countParagraphs(column, [&test](const CParagraphDocumentModelObject& paragraph) {
        return paragraph.GetLines().Size() == 1 && test(paragraph.GetLines().First()->GetRect());
    });
}

int countCrossedParagraphs(const CMeasuredColumn& column, bool isVertical) {
    const IExtractedObjects& extractedObjects = *column.Context.PageObjects->GetExtractedObjects();
    return countParagraphs(column, [&](const CParagraphDocumentModelObject& paragraph) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(
            extractedObjects, paragraph.GetRect(), isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
        return !separators.IsEmpty();
    });
}

CLineObjects getTextLines(const CMeasuredColumn& column, unsigned alignments) {
    CLineObjects lines;
    Kst::CArray<CTableOfContentsDocumentModelObject::CEntry> entries;
    column.Column->CollectTextLines(lines, entries, alignments);
    return lines;
}

// A mean quality of what the action adds.
template <class T, class TAction>
int combineQualities(const CMeasuredColumn& column, TDocumentModelObjectType type, TAction getPiece) {
    Kst::CArray<CQualityPerPiece> pieces;
    ForEachObject<T>(column, type, [&](const T& object) { pieces.Add(getPiece(object)); });
    return toPercent(CQuality::CombineQualities(pieces));
}

int combineChartQualities(const CMeasuredColumn& column, bool isKnown) {
    return combineQualities<CChartDocumentModelObject>(
        column, MOT_Chart, [isKnown](const CChartDocumentModelObject& chart) -> CQualityPerPiece {
            const bool isCounted = (chart.GetChart().GetType() != CT_Unknown) == isKnown;
            return {chart.GetQuality(), isCounted ? chart.GetChart().GetRect().Height() : 0};
        });
}

// Answers how much of the height counts for an object of this quality: nothing of a half good one.
std::int64_t getGoodHeight(CQuality quality, const CSRect& rect) {
    return RisingQuality(quality.GetValue(), {512, 1024}).Scale(rect.Height());
}

template <class T> int getGoodShare(const CMeasuredColumn& column, TDocumentModelObjectType type) {
    std::int64_t height = 0;
    ForEachObject<T>(
        column, type, [&height](const T& object) { height += getGoodHeight(object.GetQuality(), object.GetRect()); });
    return Kst::MulDiv(static_cast<int>(height), 100, column.GetHeight());
}

template <class TAction> void forEachCaption(const CDocumentModelObject& object, int positionsCount, TAction action) {
    const auto* const captioned = Kst::TryCast<const ICaptionedDocumentModelObject>(&object);
    for (int position = 0; captioned != nullptr && position < positionsCount; position++) {
        if (captioned->HasCaption(position))
            action(captioned->GetCaption(position));
    }
}

int countPoorTables(const CMeasuredColumn& column, TTableStructureQualityCriterion criterion) {
    const CTableQualityCalculatorParams params = CreateTableQualityCalculatorParams(column.Context);
    int count = 0;
    ForEachObject<CTableDocumentModelObject>(column, MOT_Table, [&](const CTableDocumentModelObject& table) {
        const CTableQualityCalculator calculator(*table.GetTableInfo().Structure, params);
        count += calculator.CalculateStructureQuality(1u << criterion) < MinUsualQuality;
    });
    return count;
}

}

int CountLinesWithWideGaps(const CMeasuredColumn& column) {
    const int maxGap = 3 * getKernelHeight(column);
    return countParagraphs(column, [maxGap](const CParagraphDocumentModelObject& paragraph) {
        const auto& lines = paragraph.GetLines();
        return std::ranges::count_if(
            lines, [maxGap](const Kst::CPtr<CLineDocumentModelObject>& line) { return line->GetMaxGap() > maxGap; });
    });
}

int CountNarrowParagraphs(const CMeasuredColumn& column) {
    const int minWidth = 5 * getKernelHeight(column);
    return countSingleLines(column, [minWidth](const CSRect& line) { return line.Width() < minWidth; });
}

int CountOutdentedParagraphs(const CMeasuredColumn& column) {
    const int maxDistance = 2 * getKernelHeight(column);
    const CTextColumnDocumentModelObject& text = *column.Column;
    return countSingleLines(column, [&text, maxDistance](const CSRect& line) {
        return std::min({text.GetAverageLeft() - line.Left, text.GetAverageRight() - line.Right,
                   text.GetAverageCentre() - (line.Left + line.Right) / 2}) > maxDistance;
    });
}

int CountUnalignedParagraphs(const CMeasuredColumn& column) {
    return countParagraphs(
        column, [](const CParagraphDocumentModelObject& paragraph) { return paragraph.GetAlignment() == PA_None; });
}

int CountParagraphsCrossedByHorzSeparators(const CMeasuredColumn& column) {
    return countCrossedParagraphs(column, false);
}
int CountParagraphsCrossedByVertSeparators(const CMeasuredColumn& column) {
    return countCrossedParagraphs(column, true);
}

int IsJustified(const CMeasuredColumn& column) {
    return column.Column->GetPredominantAlignment() == PA_Justified;
}

int GetWideGapsNextToTablesOfContents(const CMeasuredColumn& column) {
    const auto& objects = column.Column->GetObjects();
    int maxGap = 0;
    for (int i = 0; i + 1 < objects.Size(); i++) {
        for (const auto& [table, text] : {std::pair(i, i + 1), std::pair(i + 1, i)}) {
            if (objects[table]->GetType() == MOT_TableOfContents && objects[text]->GetType() == MOT_Paragraph) {
                maxGap = std::max(
                    maxGap, Kst::ClassCast<const CParagraphDocumentModelObject>(objects[text]).GetTypicalGap());
            }
        }
    }
    const int kernelHeight = getKernelHeight(column);
    return toPercent(RisingQuality(maxGap, {5 * kernelHeight, 10 * kernelHeight}));
}

int GetInterlineGapsFault(const CMeasuredColumn& column) {
    const CTextColumnQualityCalculator calculator(column.Context.PageObjects.Ptr(), column.Context.IsRotatedImage);
    return toFault(calculator.CalculateInterlineGapsQuality(*column.Column));
}

int GetLinesGapsFault(const CMeasuredColumn& column) {
    const TLanguageKind languageKind = column.Context.PageObjects->GetPageInfo()->GetLanguageKind();
    const CTextColumnQualityCalculator calculator(column.Context.PageObjects.Ptr(), column.Context.IsRotatedImage);
    return toFault(calculator.CalculateLinesGapsQuality(
        getTextLines(column, HasPhraseSpaces(languageKind) ? AllAlignments & ~(1u << PA_Justified) : AllAlignments),
        *column.Column));
}

int GetPicturesAdjacencyFault(const CMeasuredColumn& column) {
    const CTextColumnQualityCalculator calculator(column.Context.PageObjects.Ptr(), column.Context.IsRotatedImage);
    return toFault(calculator.CalculatePicturesAdjacencyQuality(*column.Column));
}

int GetSeparatorsFault(const CMeasuredColumn& column) {
    const CTextColumnQualityCalculator calculator(column.Context.PageObjects.Ptr(), column.Context.IsRotatedImage);
    return toFault(calculator.CalculateColumnSeparatorsQuality(getTextLines(column, AllAlignments), *column.Column));
}

int GetLostTextFault(const CMeasuredColumn& column) {
    const CTextColumnQualityCalculator calculator(column.Context.PageObjects.Ptr(), column.Context.IsRotatedImage);
    const Kst::CPtr<Image::IRegion> columnRegion =
        calculator.CreateColumnsRegion(getTextLines(column, AllAlignments), {column.Column});
    return toFault(
        calculator.CalculateLostTextQuality(column.Context.GetRegion(), *columnRegion, getKernelHeight(column), false));
}

int GetGoodParagraphsShare(const CMeasuredColumn& column) {
    return getGoodShare<CParagraphDocumentModelObject>(column, MOT_Paragraph);
}
int GetGoodPicturesShare(const CMeasuredColumn& column) {
    return getGoodShare<CPictureDocumentModelObject>(column, MOT_Picture);
}
int GetGoodScreenshotsShare(const CMeasuredColumn& column) {
    return getGoodShare<CScreenshotDocumentModelObject>(column, MOT_Screenshot);
}

int GetGoodCaptionsShare(const CMeasuredColumn& column) {
    std::int64_t height = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.Column->GetObjects()) {
        forEachCaption(*object, 2,
            [&height](const CCaption& caption) { height += getGoodHeight(caption.GetQuality(), caption.GetRect()); });
    }
    return Kst::MulDiv(static_cast<int>(height), 100, column.GetHeight());
}

int GetPicturesQuality(const CMeasuredColumn& column) {
    return combineQualities<CPictureDocumentModelObject>(
        column, MOT_Picture, [](const CPictureDocumentModelObject& picture) -> CQualityPerPiece {
            return {picture.GetQuality(), picture.GetPictureRect().Rect.Height()};
        });
}

int GetScreenshotsQuality(const CMeasuredColumn& column) {
    return combineQualities<CScreenshotDocumentModelObject>(
        column, MOT_Screenshot, [](const CScreenshotDocumentModelObject& screenshot) -> CQualityPerPiece {
            return {screenshot.GetQuality(), screenshot.GetScreenshotRect().Height()};
        });
}

int GetKnownChartsQuality(const CMeasuredColumn& column) {
    return combineChartQualities(column, true);
}
int GetUnknownChartsQuality(const CMeasuredColumn& column) {
    return combineChartQualities(column, false);
}

int GetTablesOfContentsQuality(const CMeasuredColumn& column) {
    return combineQualities<CTableOfContentsDocumentModelObject>(
        column, MOT_TableOfContents, [](const CTableOfContentsDocumentModelObject& table) -> CQualityPerPiece {
            return {table.GetQuality(), table.GetContentRect().Height()};
        });
}

int GetAgglomeratesQuality(const CMeasuredColumn& column) {
    return combineQualities<CIndependentCellsAgglomerate>(
        column, MOT_IndependentCellsAgglomerate, [](const CIndependentCellsAgglomerate& cells) -> CQualityPerPiece {
            return {cells.GetQuality(), cells.GetTableStructure().GetRect().Height()};
        });
}

int GetTablesQuality(const CMeasuredColumn& column) {
    return combineQualities<CTableDocumentModelObject>(
        column, MOT_Table, [](const CTableDocumentModelObject& table) -> CQualityPerPiece {
            const CTableStructure& structure = *table.GetTableInfo().Structure;
            return {structure.GetQualityRef(), structure.GetRect().Height()};
        });
}

int GetTablesBordersQuality(const CMeasuredColumn& column) {
    CQuality quality = CQuality::BestQuality;
    for (const auto criterion : {TSC_WhiteBordersForExplicitTable, TSC_RightWhiteBordersForNonExplicitTable,
             TSC_IntercellWhiteBordersForExplicitTable})
        quality = quality * CombineTablesQualities(column, true, 1u << criterion);
    return toPercent(quality);
}

int CountChartsCaptionsLines(const CMeasuredColumn& column) {
    int count = 0;
    ForEachObject<CChartDocumentModelObject>(column, MOT_Chart, [&count](const CChartDocumentModelObject& chart) {
        forEachCaption(chart, ICaptionedDocumentModelObject::CaptionPositionsCount,
            [&count](const CCaption& caption) { count += caption.GetLines().Size(); });
    });
    return count;
}

int HasListLikeTable(const CMeasuredColumn& column) {
    Scrivo::IPageObjects& pageObjects = *column.Context.PageObjects;
    const CTableVsListConflictResolver resolver(
        pageObjects.GetExtractedObjects()->GetResolution(), pageObjects.GetPageInfo(), column.Context.Recognizer.Ptr());
    const auto& objects = column.Column->GetObjects();
    return std::ranges::any_of(objects, [&resolver](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetType() == MOT_Table &&
            resolver.IsListNotTable(Kst::ClassCast<const CTableDocumentModelObject>(object));
    });
}

int CountTablesWithEmptyCells(const CMeasuredColumn& column) {
    return countPoorTables(column, TSC_EmptyCells);
}
int CountTablesWithEmptyBounds(const CMeasuredColumn& column) {
    return countPoorTables(column, TSC_EmptyBounds);
}

int CountCaptionLinesInTableColumns(const CMeasuredColumn& column) {
    int count = 0;
    ForEachObject<CTableDocumentModelObject>(column, MOT_Table, [&count](const CTableDocumentModelObject& table) {
        const auto& splits = table.GetTableInfo().Structure->GetGrid().GetVertSplits();
        forEachCaption(table, 2, [&](const CCaption& caption) {
            const CSRect& rect = caption.GetRect();
            for (int i = 1; i < splits.Size(); i++) {
                if (splits[i - 1]->GetPosition() <= rect.Left && rect.Right <= splits[i]->GetPosition())
                    count += caption.GetLines().Size();
            }
        });
    });
    return count;
}

CTableQualityCalculatorParams CreateTableQualityCalculatorParams(const CContext& context) {
    CTableQualityCalculatorParams params;
    params.SetPage(context.PageObjects.Ptr());
    params.Lines = &context.GetObjects().GetLinesForTableAnalysis();
    params.SecondaryThresholds = true;
    params.AggressiveDetection = context.AggressiveDetection;
    params.AnalysisOptions = 0;
    return params;
}

// Answers the mean quality of the tables, each of which is rated by its own lines.
CQuality CombineTablesQualities(const CMeasuredColumn& column, bool isByStructure, unsigned criteria) {
    Kst::CArray<CQualityPerPiece> pieces;
    CTableQualityCalculatorParams params;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.Column->GetObjects()) {
        const CTableStructure* const structure = GetObjectTableStructure(*object);
        if (structure == nullptr)
            continue;
        if (pieces.IsEmpty())
            params = CreateTableQualityCalculatorParams(column.Context);
        params.Lines = &structure->GetLines();
        const CTableQualityCalculator calculator(*structure, params);
        pieces.Add({isByStructure ? calculator.CalculateStructureQuality(criteria)
                                  : calculator.CalculateTableQuality(criteria),
            structure->GetRect().Height()});
    }
    return CQuality::CombineQualities(pieces);
}

}
