#include "Finders/Tables/Structures/SingleLineTableStructuresGenerator.h"

#include "Finders/Tables/Structures/TableColumnCuts.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Whether the text between two cuts is one line, or none.
bool isSingleTextLine(const CTableStructuresGeneratorsCommonParams& params, const CShortInterval& row) {
    if (row.IsEmpty())
        return true;
    Kst::CFastArray<CLineFragment*, 64> lines;
    GetObjectsInHorzStrip(params.Lines->GetMap(), row.Begin, row.End, lines);
    RemoveIf(lines, [&](const CLineFragment* line) {
        return line->GetLeft() < params.Rect.Left || line->GetRight() > params.Rect.Right ||
            line->GetTop() < row.Begin || line->GetBottom() > row.End ||
            !IsLineFragmentOfCompatibleHeight(*line, params.LineHeight);
    });
    SortRectObjectsByTop(lines);
    CSRect text;
    for (const CLineFragment* line : lines) {
        if (!text.IsEmpty() && !OverlapVertically(text, line->GetRect()))
            return false;
        text.UnionRect(line->GetRect());
    }
    SortRectObjectsByLeft(lines);
    for (int i = 0; i < lines.Size(); i++) {
        const CSRect& rect = lines[i]->GetRect();
        for (int j = i + 1; j < lines.Size() && lines[j]->GetLeft() < rect.Right; j++) {
            if (OverlapHorizontally(rect, lines[j]->GetRect()) && !OverlapVertically(rect, lines[j]->GetRect()))
                return false;
        }
    }
    return true;
}

}

bool CSingleLineTableStructuresGenerator::AreSingleLineRows(const CTableStructuresGeneratorsCommonParams& params,
    const CSplitPoints& horzSplitPoints, const CTableSplitPointsFilter::CBorders& borders, int firstRow) {
    const auto isSingleLine = [&params](const CShortInterval& row) {
        const auto isShade = [&row](const CTableBand& band) {
            return std::min<int>(band.End, row.End) - std::max<int>(band.Begin, row.Begin) > row.Length() / 2 + 1;
        };
        return std::ranges::any_of(params.RowBands, isShade) || isSingleTextLine(params, row);
    };
    int top = firstRow > 0       ? horzSplitPoints[firstRow - 1]->GetPosition()
        : borders.Top != nullptr ? borders.Top->GetPosition()
                                 : params.Rect.Top;
    for (int i = firstRow; i < horzSplitPoints.Size(); i++) {
        if (IsShortHorzSplitPoint(*horzSplitPoints[i], params.Rect))
            continue;
        if (!isSingleLine({top, horzSplitPoints[i]->GetPosition()}))
            return false;
        top = horzSplitPoints[i]->GetPosition();
    }
    return isSingleLine({top, borders.Bottom != nullptr ? borders.Bottom->GetPosition() : params.Rect.Bottom});
}

void CSingleLineTableStructuresGenerator::Generate(CTableStructures& structures) const {
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    FindTableHeaders(params, cuts.Rows, cuts.Columns, headers);
    for (const CTableHeaderStructureHypothesis& header : headers)
        generateWithHeader(*header.Structure, structures);
    generateWithoutHeader(structures);
}

void CSingleLineTableStructuresGenerator::generateWithHeader(
    const CTableHeaderStructure& header, CTableStructures& structures) const {
    CSplitPoints rows;
    for (int i = 0; i < cuts.Rows.Size(); i++) {
        if (i < header.GetDepth() || !IsShortHorzSplitPoint(*cuts.Rows[i], params.Rect))
            rows.Add(cuts.Rows[i]);
    }
    const CSplitPoints columns = SelectColumnCutsOfHeader(cuts.Columns, header);
    addStructure(header, rows, columns, structures);
    if (columns.Size() < cuts.Columns.Size())
        addStructure(header, rows, cuts.Columns, structures);
}

void CSingleLineTableStructuresGenerator::generateWithoutHeader(CTableStructures& structures) const {
    CSplitPoints rows = cuts.Rows;
    RemoveIf(rows, [this](const Kst::CPtr<CSplitPoint>& row) { return IsShortHorzSplitPoint(*row, params.Rect); });
    if (rows.IsEmpty() || !AreSingleLineRows(params, rows, cuts.Borders, 0))
        return;
    const bool isCjkPage = IsCjkLanguageKind(params.PageObjects->GetPageInfo()->GetLanguageKind());
    Kst::CArray<CSplitPoints> hypotheses;
    hypotheses.Add(SelectUsualColumnCuts(cuts.Columns, params.Rect));
    hypotheses.Add(SelectDrawnColumnCuts(cuts.Columns, isCjkPage));
    hypotheses.Add(SelectStrongColumnCuts(cuts.Columns, params.Rect, params.LineHeight, true));
    if (params.AggressiveDetection) {
        hypotheses.Add(selectCutsBesideText());
        if (isCjkPage && params.LineHeight > 0)
            hypotheses.Add(selectWideCuts());
    }
    RemoveIf(hypotheses, [](const CSplitPoints& columns) { return columns.IsEmpty(); });
    for (int i = 0; i < hypotheses.Size(); i++) {
        // They often select the same cuts.
        if (i == 0 || !std::ranges::equal(hypotheses[i], hypotheses[i - 1]))
            addStructure(CTableHeaderStructure(), rows, hypotheses[i], structures);
    }
}

// Selects the cuts between columns that no line of the table runs over.
CSplitPoints CSingleLineTableStructuresGenerator::selectCutsBesideText() const {
    CSplitPoints columns = cuts.Columns;
    RemoveIf(columns, [this](const Kst::CPtr<CSplitPoint>& column) {
        auto lines = params.Lines->FindInRect<CLineFragment>(column->GetRect());
        const CSRect& band = column->GetCommonBand();
        return std::ranges::any_of(
            lines, [&band](const CLineFragment* line) { return OverlapHorizontally(line->GetRect(), band); });
    });
    return columns;
}

CSplitPoints CSingleLineTableStructuresGenerator::selectWideCuts() const {
    CSplitPoints columns = cuts.Columns;
    RemoveIf(columns, [this](const Kst::CPtr<CSplitPoint>& column) {
        return column->GetCommonBand().Width() < 3 * params.LineHeight / 2;
    });
    return columns;
}

void CSingleLineTableStructuresGenerator::addStructure(const CTableHeaderStructure& header, const CSplitPoints& rows,
    const CSplitPoints& columns, CTableStructures& structures) const {
    const Kst::CPtr<CTableStructure> structure =
        MakeSingleLineTableStructure(params, TSM_SingleLineModel, cuts.Borders, header, rows, columns);
    if (structure != nullptr)
        structures.Add(structure);
}

}
