#pragma once

#include "Finders/Tables/Extraction/FoundTable.h"
#include <functional>
#include <PageObjectsSource.h>

namespace Folian::TablesExtractor {

// Cuts a table in which two tables stand one above the other: where its width changes, where the columns are interrupted,
// where the rows are far apart, or at a caption.
class CTableVerticalSplitter {
public:
    // All must outlive the splitter. The table lies in the area.
    CTableVerticalSplitter(const Image::IRegion& area, const CTableStructure& table,
        const IExtractedObjects& extractedObjects, bool isDigitalPage);

    // False when the table is one. The parts may be narrower than the table.
    bool Split(CSRect& upper, CSRect& lower) const;

private:
    using CRow = Kst::CArray<const CTableCell*>;

    const Image::IRegion& area;
    const CTableStructure& table;
    const Kst::CPointerArray<CTableSplitPoint>& splits; // between the rows
    const IExtractedObjects& extractedObjects;
    const bool isDigitalPage;
    const int textHeight; // or -1
    const int rowHeight; // of the low rows

    CSRect getPartRect(int cut, bool isUpper) const;

    // Rows between which the table may be cut; empty for none.
    CShortInterval findGap() const;
    CShortInterval findGapByWidth(int minJump, bool fromTop) const;
    CShortInterval findGapByMissingColumns() const;
    CShortInterval findGapByDistance() const;
    CShortInterval findGapByCaption() const;

    CShortInterval getGapAtSplit(int index, const CShortInterval& extent, bool fromTop, bool isLeft) const;
    bool isDividedExplicitly(const CShortInterval& gap, int margin) const;
    bool isHeaderCut(int index) const;
    bool isBorderClearOfText(const CTableSplitPoint* border) const;
    bool isDenseRow(const CRow& row, int maxGap) const;
    bool isCaptionRow(const CRow& row, int maxGap) const;
    bool isTextLineRow(const CRow& row, int rowsGap) const;
    bool isSingleTextCell(const CRow& row) const;

    int getPosition(int index) const; // also of the edges, at -1 and behind the last split
    int calculateRowHeight() const;
    CShortInterval getRowExtent(const CRow& row) const;
    CShortInterval getSplitExtent(const CTableSplitPoint* split) const;
    bool hasTextInside(const CTableCell& cell) const;
    int getTextBottom(const CRow& row, int defaultBottom) const;
    int getTextTop(const CRow& row, int defaultTop) const;
    bool isBorderExplicit(const CTableCell& cell, TTableCellSide side, const Kst::rational& share) const;
    int countExplicitBorders(const CRow& row) const;
    int getGapToRightNeighbours(const CTableCell& cell) const; // -1 without text there
};

// Appends the table of a place, if there is a good one.
using CAddTable = std::function<void(const CSRect& rect, unsigned kind, CFoundTables& tables)>;

// Appends both parts of a table that is two. False when it is one, or a part is no table by itself.
bool AddTableParts(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects, const CFoundTable& table,
    const CAddTable& addTable, CFoundTables& tables);

}
