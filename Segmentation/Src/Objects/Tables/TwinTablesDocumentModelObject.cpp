/*
 * Joins two tables and their captions into one object and rates how well the tables belong
 * together. Calculate sets the rectangle around them all and a quality that is the product of
 * those of the captions, the tables and their match. The match compares edges, widths, numbers of
 * columns and top headers, and measures the first two against a typical height taken from the
 * tables. A changed caption makes the result stale, and the tables cannot be read until Calculate
 * has run again.
 */
#include "Objects/Tables/TwinTablesDocumentModelObject.h"

#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <cstdlib>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality DifferentColumnsQuality = 512;
const CQuality DifferentHeadersQuality = 512;

// Weakens the quality of captions, so that they lower that of the object by a quarter at most.
CQuality weakenCaptionsQuality(CQuality quality) {
    // Only a quarter of the loss gets through: 1024 stays 1024, 512 becomes 896 and 0 becomes 768.
    return 768 + quality.GetValue() - 3 * quality.GetValue() / 4;
}

// How much of the rules inside the top header is interrupted by cells that span several rows.
int calculateHeaderRulesWidth(const CTableStructure& structure) {
    const Kst::CPointerArray<CTableSplitPoint>& rowSplits = structure.GetGrid().GetHorzSplits();
    // A table that is all header has one row more than splits.
    const int count = std::min(structure.GetTopHeaderRowsCount(), rowSplits.Size());
    int width = 0;
    for (int i = 0; i < count; i++) {
        // A cell counts once for each split that it crosses, so one 50 wide that spans three
        // header rows adds 100.
        for (const CTableCell* cell : rowSplits[i]->GetSegments().CellsAcross)
            width += cell->GetRect().Width();
    }
    return width;
}

CQuality calculateHeadersQuality(const CTableStructure& first, const CTableStructure& second) {
    // Headers with different numbers of rows are not compared any further. The fixed quality
    // weakens the match but does not rule it out.
    if (first.GetTopHeaderRowsCount() != second.GetTopHeaderRowsCount())
        return DifferentHeadersQuality;
    const int firstWidth = calculateHeaderRulesWidth(first);
    const int secondWidth = calculateHeaderRulesWidth(second);
    const int width = firstWidth + secondWidth;
    return FallingQuality(std::abs(firstWidth - secondWidth), {width / 8, width});
}

}

CTwinTablesDocumentModelObject::CTwinTablesDocumentModelObject(
    CTableStructure* first, CTableStructure* second, Scrivo::IPageObjects* pageObjects)
    : CCaptionedDocumentModelObject(MOT_TwinTables, pageObjects), firstTable(first), secondTable(second) {
}

CTwinTablesDocumentModelObject::~CTwinTablesDocumentModelObject() = default;

Kst::CPtr<CTwinTablesDocumentModelObject> CTwinTablesDocumentModelObject::Create(
    CTableStructure* first, CTableStructure* second, Scrivo::IPageObjects* pageObjects) {
    return new CTwinTablesDocumentModelObject(first, second, pageObjects);
}

void CTwinTablesDocumentModelObject::Calculate() {
    // Starts from the rectangles of the tables and not from the object's own, so a repeated call
    // does not keep the room of an earlier caption.
    SetRect(uniteWithCaptions(UniteRects(firstTable->GetRect(), secondTable->GetRect())));

    const CQuality tablesQuality =
        CQuality::CombineGeometricQualities(firstTable->GetQualityRef(), 1, secondTable->GetQualityRef(), 1);
    quality = weakenCaptionsQuality(getCaptionsQuality()) * (tablesQuality * calculateTwinQuality());
    // Opens the two table getters, which check this flag; onCaptionChanged closes them again.
    isCalculated = true;
}

const CTableStructure& CTwinTablesDocumentModelObject::GetFirstTable() const {
    Kst::Check(isCalculated);
    return *firstTable;
}

const CTableStructure& CTwinTablesDocumentModelObject::GetSecondTable() const {
    Kst::Check(isCalculated);
    return *secondTable;
}

// How well the two tables match.
CQuality CTwinTablesDocumentModelObject::calculateTwinQuality() const {
    const CSRect& first = firstTable->GetRect();
    const CSRect& second = secondTable->GetRect();
    const int height = calculateRowHeight();
    // With a height of 20, tops that differ by up to 5 pixels cost nothing, and from 21 on the
    // quality is the lowest. The added 1 keeps the upper bound above the lower one even for a
    // height of 0. Widths get more room, from 20 to 61.
    const CQuality topQuality = FallingQuality(std::abs(first.Top - second.Top), {height / 4, height + 1});
    const CQuality bottomQuality = FallingQuality(std::abs(first.Bottom - second.Bottom), {height / 4, height + 1});
    const CQuality widthQuality = FallingQuality(std::abs(first.Width() - second.Width()), {height, 3 * height + 1});
    const CQuality columnsQuality = firstTable->GetColumnsCount() == secondTable->GetColumnsCount()
        ? CQuality::BestQuality
        : DifferentColumnsQuality;
    return bottomQuality * topQuality * widthQuality * columnsQuality *
        calculateHeadersQuality(*firstTable, *secondTable);
}

int CTwinTablesDocumentModelObject::calculateRowHeight() const {
    const int firstHeight = firstTable->GetTextHeight();
    const int secondHeight = secondTable->GetTextHeight();
    if (firstHeight != -1 && secondHeight != -1)
        return (firstHeight + secondHeight) / 2;
    // The unknown height is -1 and so below the known one, which the maximum therefore picks.
    if (firstHeight != -1 || secondHeight != -1)
        return std::max(firstHeight, secondHeight);
    // Without a text height, the taller table is divided by the rows of both. Tables 200 high with
    // five rows each give 200 / 10 + 1 = 21, about half of a row, and the added 1 keeps the result
    // above 0.
    return std::max(firstTable->GetRect().Height(), secondTable->GetRect().Height()) /
        (firstTable->GetRowsCount() + secondTable->GetRowsCount()) +
        1;
}

}
