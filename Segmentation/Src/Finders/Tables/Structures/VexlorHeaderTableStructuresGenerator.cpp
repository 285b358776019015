#include "Finders/Tables/Structures/VexlorHeaderTableStructuresGenerator.h"

#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"
#include "Finders/Tables/Headers/VexlorHeaderWhiteSplitPointsCreator.h"
#include "Finders/Tables/Structures/ExplicitSeparatorsTableStructuresGenerator.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinBodyColumnQuality = 307;
constexpr CQuality MinDottedQuality = 768;
constexpr CQuality MinGradientQuality = 716;

CSplitPoint* getSplitPoint(const CTableSplitPoint* split) {
    return split == nullptr ? nullptr : &split->GetSplitPoint();
}

// The cuts from the border of the header on.
CSplitPoints selectBodySplitPoints(const CSplitPoints& splitPoints, const CSplitPoint* headerBorder) {
    CSplitPoints result;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        const int end = splitPoint->IsVertical() ? splitPoint->GetRight() : splitPoint->GetBottom();
        if (headerBorder == nullptr || headerBorder->GetPosition() <= end)
            result.Add(splitPoint);
    }
    return result;
}

// Whether the cut is an edge between shades that runs through several words, and so none of columns.
bool runsThroughWords(const CSplitPoint& splitPoint, const CWordFragments& allWords) {
    return std::ranges::any_of(splitPoint.GetParts(), [&allWords](const CSplitPointPart& part) {
        if (part.Kind != SPK_GradientSeparator)
            return false;
        const int middle = (part.Rect.Left + part.Rect.Right) / 2;
        Kst::CFastArray<const CWordFragment*, 16> words;
        allWords.GetObjectsIntersectingRect({middle, part.Rect.Top, middle + 1, part.Rect.Bottom}, words);
        return words.Size() > 1;
    });
}

}

void CVexlorHeaderTableStructuresGenerator::Generate(CTableStructures& structures) const {
    if (params.AnalysisLevel == 0 || (!hasTopHeader && !hasLeftHeader))
        return;
    const CFilteredTableCuts cuts = FilterTableCuts(params);
    const Kst::CPtr<CSplitPoint> topHeaderBorder = hasTopHeader ? findHeaderBorder(true, cuts) : nullptr;
    const Kst::CPtr<CSplitPoint> leftHeaderBorder = hasLeftHeader ? findHeaderBorder(false, cuts) : nullptr;
    if ((topHeaderBorder != nullptr) != hasTopHeader || (leftHeaderBorder != nullptr) != hasLeftHeader)
        return;
    const CSplitPoints rows = selectBodySplitPoints(params.HorzSplitPoints, topHeaderBorder.Ptr());
    const CSplitPoints columns = selectBodySplitPoints(params.VertSplitPoints, leftHeaderBorder.Ptr());
    if (rows.IsEmpty() || columns.IsEmpty())
        return;

    CSRect bodyRect = params.Rect;
    if (hasTopHeader)
        bodyRect.Top = static_cast<short>(topHeaderBorder->GetPosition());
    if (hasLeftHeader)
        bodyRect.Left = static_cast<short>(leftHeaderBorder->GetPosition());
    CSplitPoints clearRows = rows;
    RemoveIf(clearRows, [this](const Kst::CPtr<CSplitPoint>& row) { return isCrossedByText(*row); });
    CTableStructures bodies;
    generateBodies(bodyRect, clearRows, columns, bodies);
    if (clearRows.Size() < rows.Size())
        generateBodies(bodyRect, rows, columns, bodies);
    for (const Kst::CPtr<CTableStructure>& body : bodies) {
        if (const Kst::CPtr<CTableStructure> structure = makeStructure(*body, cuts.Borders))
            structures.Add(structure);
    }
}

Kst::CPtr<CSplitPoint> CVexlorHeaderTableStructuresGenerator::findHeaderBorder(
    bool isTop, const CFilteredTableCuts& cuts) const {
    const CVexlorHeaderArea area{isTop, params.Rect, params.LineHeight, *params.Lines, cuts.Rows, cuts.Columns};
    const int index = FindVexlorHeaderBorder(area, FindVexlorHeaderParts(area));
    return index == -1 ? nullptr : area.GetBorderSplitPoints()[index];
}

void CVexlorHeaderTableStructuresGenerator::generateBodies(
    const CSRect& rect, const CSplitPoints& rows, const CSplitPoints& columns, CTableStructures& bodies) const {
    const CWordFragments& words = params.PageObjects->GetExtractedObjects()->GetWordFragments();
    CTableStructuresGeneratorsCommonParams bodyParams = params;
    bodyParams.Rect = rect;
    bodyParams.HasTextureAreas = false;
    bodyParams.HorzSplitPoints = rows;
    bodyParams.VertSplitPoints = columns;
    RemoveIf(bodyParams.VertSplitPoints, [&words](const Kst::CPtr<CSplitPoint>& column) {
        return column->GetQuality() < MinBodyColumnQuality || runsThroughWords(*column, words);
    });
    CExplicitSeparatorsTableStructuresGenerator(bodyParams, false).Generate(bodies);
}

// Puts the headers around the body.
Kst::CPtr<CTableStructure> CVexlorHeaderTableStructuresGenerator::makeStructure(
    const CTableStructure& body, const CBorders& tableBorders) const {
    const CTableGridStructure& bodyGrid = body.GetGrid();
    CSplitPoint* const topHeaderBorder = hasTopHeader ? getSplitPoint(bodyGrid.GetTopBorder()) : nullptr;
    CSplitPoint* const leftHeaderBorder = hasLeftHeader ? getSplitPoint(bodyGrid.GetLeftBorder()) : nullptr;
    if (IsDrawn(topHeaderBorder) != hasTopHeader || IsDrawn(leftHeaderBorder) != hasLeftHeader)
        return nullptr;
    CSplitPoints bodyRows, bodyColumns;
    GetSplitPointsOfTableSplitPoints(bodyGrid.GetHorzSplits(), bodyRows);
    GetSplitPointsOfTableSplitPoints(bodyGrid.GetVertSplits(), bodyColumns);
    CSRect topHeaderRect = params.Rect;
    CSRect leftHeaderRect = params.Rect;
    if (hasTopHeader)
        topHeaderRect.Bottom = leftHeaderRect.Top = static_cast<short>(topHeaderBorder->GetPosition());
    if (hasLeftHeader)
        leftHeaderRect.Right = static_cast<short>(leftHeaderBorder->GetPosition());

    // Each list serves the search while it grows.
    const CTableSplitPointsFilter filter = MakeSplitPointsFilter(params);
    CSplitPoints allColumns, columns;
    if (hasLeftHeader &&
        !addHeaderSplitPoints({false, leftHeaderRect, params.LineHeight, *params.Lines, bodyRows, allColumns},
            tableBorders.Left.Ptr(), leftHeaderBorder, allColumns))
        return nullptr;
    allColumns.Append(bodyColumns);
    filter.FilterVertSplitPoints(allColumns, columns);
    CSplitPoints allRows, rows;
    if (hasTopHeader &&
        !addHeaderSplitPoints({true, topHeaderRect, params.LineHeight, *params.Lines, allRows, columns},
            tableBorders.Top.Ptr(), topHeaderBorder, allRows))
        return nullptr;
    allRows.Append(bodyRows);
    filter.FilterHorzSplitPoints(allRows, rows);

    const Kst::CPtr<CTableHeaderStructure> topHeader =
        hasTopHeader ? findHeader(true, topHeaderRect, *topHeaderBorder, rows, columns) : nullptr;
    if (hasTopHeader && topHeader == nullptr)
        return nullptr;
    const Kst::CPtr<CTableHeaderStructure> leftHeader =
        hasLeftHeader ? findHeader(false, leftHeaderRect, *leftHeaderBorder, bodyRows, columns) : nullptr;
    if (hasLeftHeader && leftHeader == nullptr)
        return nullptr;

    CBorders borders{getSplitPoint(bodyGrid.GetLeftBorder()), getSplitPoint(bodyGrid.GetTopBorder()),
        getSplitPoint(bodyGrid.GetRightBorder()), getSplitPoint(bodyGrid.GetBottomBorder())};
    if (hasLeftHeader)
        borders.Left = tableBorders.Left;
    if (hasTopHeader)
        borders.Top = tableBorders.Top;
    const Kst::CPtr<CTableStructure> structure = MakeTableStructure(params,
        hasLeftHeader ? TSM_TableWithVexlorTopAndLeftHeader : TSM_TableWithVexlorHeader, borders, rows, columns);
    structure->SetHeader(
        THM_VexlorModel, hasLeftHeader ? leftHeader->GetDepth() : 0, hasTopHeader ? topHeader->GetDepth() : 0, 0, 0);
    if (hasTopHeader)
        CTableCellsMergerByExistingStructure(*topHeader, *structure).Merge();
    if (hasLeftHeader)
        CTableCellsMergerByExistingStructure(*leftHeader, *structure).Merge();
    CTableCellsMergerByExistingStructure(body.GetCells(), *structure).Merge();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    return structure;
}

// The drawn cuts between the edge of the table and the body, the border of the header and the white cuts between them.
// False without any white ones. The area refers to the list.
bool CVexlorHeaderTableStructuresGenerator::addHeaderSplitPoints(const CVexlorHeaderArea& area,
    const CSplitPoint* tableBorder, CSplitPoint* headerBorder, CSplitPoints& splitPoints) const {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : area.IsTop ? params.HorzSplitPoints : params.VertSplitPoints) {
        if (canDivideHeader(area, *splitPoint, tableBorder, *headerBorder))
            splitPoints.Add(splitPoint);
    }
    splitPoints.Add(headerBorder);
    SortSplitPointsByPosition(splitPoints);
    CSplitPoints whiteSplitPoints;
    CVexlorHeaderWhiteSplitPointsCreator(area, *params.PageObjects->GetExtractedObjects()).Create(whiteSplitPoints);
    splitPoints.Append(whiteSplitPoints);
    return !whiteSplitPoints.IsEmpty();
}

bool CVexlorHeaderTableStructuresGenerator::canDivideHeader(const CVexlorHeaderArea& area,
    const CSplitPoint& splitPoint, const CSplitPoint* tableBorder, const CSplitPoint& headerBorder) const {
    const CShortInterval depth = area.GetDepth(splitPoint.GetRect());
    const unsigned kinds = splitPoint.GetPartKinds();
    if (kinds == SPK_WhiteGap || depth.End > area.GetDepth(headerBorder.GetRect()).Begin ||
        (tableBorder != nullptr && depth.Begin < area.GetDepth(tableBorder->GetRect()).End) ||
        (kinds == SPK_DottedSeparator && splitPoint.GetQuality() < MinDottedQuality) ||
        (kinds == SPK_GradientSeparator && splitPoint.GetQuality() < MinGradientQuality))
        return false;
    return area.IsTop ? !isCrossedByText(splitPoint) : splitPoint.GetPosition() > params.Rect.Left;
}

Kst::CPtr<CTableHeaderStructure> CVexlorHeaderTableStructuresGenerator::findHeader(bool isTop, const CSRect& rect,
    const CSplitPoint& headerBorder, const CSplitPoints& rows, const CSplitPoints& columns) const {
    if (params.LineHeight < 1 || rows.IsEmpty())
        return nullptr;
    CSplitPoints headerRows = rows;
    CSplitPoints headerColumns = columns;
    if (isTop)
        RemoveIf(headerRows, [&](const auto& row) { return row->GetBottom() > headerBorder.GetBottom(); });
    else
        RemoveIf(headerColumns, [&](const auto& column) { return column->GetRight() > headerBorder.GetRight(); });
    const CTableHeaderAnalysisCommonParams headerParams(rect, params.PageObjects->GetExtractedObjects(),
        params.PageObjects->GetPageInfo(), headerRows, headerColumns, params.Lines.Ptr(), params.LineHeight,
        params.WordHeight, params.IsDigitalPage(), params.AnalysisLevel, WH_Best);
    CTableHeaderStructuresGenerator generator(headerParams);
    generator.Models = 1u << THM_VexlorModel;
    Kst::CArray<CTableHeaderStructureHypothesis> hypotheses;
    if (isTop)
        generator.Generate(hypotheses);
    else
        generator.GenerateLeftHeader(hypotheses);
    return hypotheses.IsEmpty() ? nullptr : hypotheses.First().Structure;
}

bool CVexlorHeaderTableStructuresGenerator::isCrossedByText(const CSplitPoint& splitPoint) const {
    return IsExplicitHorzSplitPointCrossedByText(*params.Lines, *params.PageObjects->GetExtractedObjects(), splitPoint);
}

}
