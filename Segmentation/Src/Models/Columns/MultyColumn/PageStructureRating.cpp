// How well columns explain the page that they were found on.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Models/Columns/MultyColumn/ColumnSetRating.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <Region.h>

namespace Folian {

namespace {

// The price of a cut without a counterpart in the other table, and also the lowest factor that a
// compared pair can give.
constexpr CQuality LoneCutFactor = 960;

using CTables = Kst::CArray<const CTableStructure*>;
using CTableBlocks = Kst::CArray<Kst::CPtr<const CFoundBlock>>;

// The lines of a column, collected once because several of the ratings need them. The column
// itself belongs to the column set, which must outlive this.
struct CColumnLines {
    const CTextColumnDocumentModelObject* Column;
    CLineObjects Lines;
};

Kst::CArray<CColumnLines> collectLines(const CColumnSet& columnSet) {
    Kst::CArray<CColumnLines> columns;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columnSet.Columns)
        columns.Add({column.Ptr(), column->GetTextLines()});
    return columns;
}

CQuality rateText(const CTextColumnQualityCalculator& calculator, const Kst::CArray<CColumnLines>& columns,
    const Kst::CArray<CIncutEntry>& incuts) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CColumnLines& column : columns) {
        // A column whose rectangle meets an incut is not measured, so gaps that the incut leaves
        // between the lines do not lower the rating.
        const bool hasIncut = std::ranges::any_of(incuts,
            [&column](const CIncutEntry& entry) { return column.Column->GetRect().Intersects(entry.Incut.GetRect()); });
        const CQuality quality = hasIncut ? CQuality::BestQuality
                                          : calculator.CalculateInterlineGapsQuality(*column.Column) *
                calculator.CalculateLinesGapsQuality(column.Lines, *column.Column);
        // Columns weigh the same, however many lines they have.
        pieces.Add({quality, 1});
    }
    return CQuality::CombineGeometricQualities(pieces);
}

// Rates the incuts that touch the column and multiplies the results. An incut that reaches out of
// the column is rated together with the areas of those inside it, one that is inside without them.
CQuality rateIncutsInColumn(const CTextColumnQualityCalculator& calculator,
    const CTextColumnDocumentModelObject& column, const Kst::CArray<CIncutEntry>& incuts) {
    const CSRect columnRect =
        column.GetRegion() == nullptr ? column.GetRect() : CSRect(column.GetRegion()->GetBoundingRect());
    const auto isInside = [&columnRect](const CIncutEntry& entry) {
        return columnRect.IncludesRect(CSRect(entry.Instance->GetAnalysedArea()->GetBoundingRect()));
    };
    // Collected before the rating, since an incut can come before the inner ones in the list.
    Kst::CArray<const Image::IRegion*> innerAreas;
    for (const CIncutEntry& entry : incuts) {
        if (isInside(entry))
            innerAreas.Add(entry.Instance->GetAnalysedArea());
    }
    CQuality quality = CQuality::BestQuality;
    for (const CIncutEntry& entry : incuts) {
        const Image::IRegion& incutArea = *entry.Instance->GetAnalysedArea();
        if (!incutArea.IntersectsRect(column.GetRect()))
            continue;
        quality = quality *
            calculator.CalculateIncutQuality(column, incutArea, entry.Incut.IsSingleObject(),
                isInside(entry) ? Kst::CArray<const Image::IRegion*>() : innerAreas);
    }
    return quality;
}

// Tables in incuts that only continue a table of a column

struct CCut {
    CShortInterval Extent; // across the cut
    int Position;

    explicit CCut(const CSplitPoint& cut)
        : Extent(CSplitPoint::GetExtentAcross(cut.IsVertical(), cut.GetRect())), Position(cut.GetPosition()) {}
};

// The cuts that both tables would share, when one of them stands above the other, or else beside it.
Kst::CArray<CCut> getCuts(const CFoundTableBlock& block, bool areStacked) {
    // Tables one above the other share the borders of their columns, which are vertical cuts;
    // tables side by side share those of their rows.
    Kst::CArray<CCut> cuts;
    const int count = areStacked ? block.GetVertSplitsCount() : block.GetHorzSplitsCount();
    for (int i = 0; i < count; i++)
        cuts.Add(CCut(areStacked ? *block.GetVertSplit(i) : *block.GetHorzSplit(i)));
    return cuts;
}

Kst::CArray<CCut> getCuts(const CTableStructure& table, bool areStacked) {
    Kst::CArray<CCut> cuts;
    const CTableGridStructure& grid = table.GetGrid();
    for (const CTableSplitPoint* cut : areStacked ? grid.GetVertSplits() : grid.GetHorzSplits())
        cuts.Add(CCut(cut->GetSplitPoint()));
    return cuts;
}

// Compares the outer edges first, then walks through both lists of cuts at once, which must be in
// ascending order. Take block cuts at 100 to 110 and 200 to 210, and table cuts at 102 to 112, 150
// to 160 and 205 to 215. The first two form a pair, the one at 150 costs LoneCutFactor, and the
// last two form a pair again.
CQuality rateCutsMatch(const CFoundTableBlock& block, const CTableStructure& table,
    const CQualityRange<long long>& range, bool areStacked) {
    const CShortInterval blockExtent = CSplitPoint::GetExtentAcross(areStacked, block.GetRect());
    const CShortInterval tableExtent = CSplitPoint::GetExtentAcross(areStacked, table.GetRect());
    CQuality quality = FallingQuality(std::abs(blockExtent.Begin - tableExtent.Begin), range) *
        FallingQuality(std::abs(blockExtent.End - tableExtent.End), range);
    // Edges that do not fit at all settle the matter before any cuts are collected.
    if (quality == CQuality::WorstQuality)
        return quality;

    const Kst::CArray<CCut> blockCuts = getCuts(block, areStacked);
    const Kst::CArray<CCut> tableCuts = getCuts(table, areStacked);
    const auto addPair = [&](const CCut& a, const CCut& b) {
        // Thanks to the lower bound, a badly matching pair costs no more than a lone cut.
        quality = quality * std::max(LoneCutFactor, FallingQuality(std::abs(a.Position - b.Position), range));
    };
    int i = 0;
    int j = 0;
    while (i < blockCuts.Size() && j < tableCuts.Size()) {
        const CCut& a = blockCuts[i];
        const CCut& b = tableCuts[j];
        // Extents that just touch count as overlapping.
        if (a.Extent.Begin <= b.Extent.End && b.Extent.Begin <= a.Extent.End) {
            addPair(a, b);
            i++;
            j++;
        } else if (b.Extent.End < a.Extent.Begin) {
            // The cut of the block lies between this cut of the table and the next without
            // touching either, so the two are compared by distance. Just the table moves on, and
            // the same block cut is then held against the next one. The branch below does the same
            // with the roles exchanged.
            if (j + 1 < tableCuts.Size() && a.Extent.End < tableCuts[j + 1].Extent.Begin)
                addPair(a, b);
            else
                quality = quality * LoneCutFactor;
            j++;
        } else {
            if (i + 1 < blockCuts.Size() && b.Extent.End < blockCuts[i + 1].Extent.Begin)
                addPair(a, b);
            else
                quality = quality * LoneCutFactor;
            i++;
        }
    }
    // One list is used up by now, so this counts what is left of the other.
    for (int rest = blockCuts.Size() - i + tableCuts.Size() - j; rest > 0; rest--)
        quality = quality * LoneCutFactor;
    return quality;
}

// Tries both arrangements, keeps the better one and lowers it by the distance between the tables.
// The range for edges and cuts grows with the text: at 300 dpi, 16 points are about 67 pixels, so
// a text height of 30 gives 30 to 120 and one of 10 gives 10 to 67.
CQuality rateTableContinuation(const CColumnsArea& area, const CFoundTableBlock& block, const CTableStructure& table) {
    const int textHeight = area.Measures.TextHeight;
    const CQualityRange<long long> range{
        textHeight, std::max(4 * textHeight, ConvertPointsToPixels(16, area.Resolution))};
    const CQuality stackedQuality = rateCutsMatch(block, table, range, true);
    const CQuality besideQuality = rateCutsMatch(block, table, range, false);
    // On a tie the tables count as stacked.
    const bool areStacked = besideQuality <= stackedQuality;
    const CQuality quality = std::max(stackedQuality, besideQuality);
    if (quality == CQuality::WorstQuality)
        return quality;

    // The reach is three average rows or four average columns of both tables together. A block
    // with 9 horizontal splits has 10 rows; with a table of 10 rows and a common height of 600
    // this makes 3 * 600 / (9 + 10 + 1) = 90.
    const CSRect& blockRect = block.GetRect();
    const CSRect& tableRect = table.GetRect();
    // A few rows or columns of usual size.
    const int reach = areStacked
        ? 3 * (tableRect.Height() + blockRect.Height()) / (block.GetHorzSplitsCount() + table.GetRowsCount() + 1)
        : 4 * (tableRect.Width() + blockRect.Width()) / (block.GetVertSplitsCount() + table.GetColumnsCount() + 1);
    // The smaller value belongs to the edges that face each other: for a table at rows 100 to 400
    // and a block at 430 to 600, the candidates are 500 and 30. A slight overlap counts as a
    // distance too.
    const int distance = areStacked
        ? std::min(std::abs(tableRect.Top - blockRect.Bottom), std::abs(blockRect.Top - tableRect.Bottom))
        : std::min(std::abs(tableRect.Left - blockRect.Right), std::abs(blockRect.Left - tableRect.Right));
    return FallingQuality(distance, {0, reach}) * quality;
}

// A quick test of rectangles that spares most work on the tables inside an incut. The incut must
// span the table in one direction, within the tolerance, and be close to it in the other. Without
// tables no incut is near.
bool isIncutNearTable(const CColumnsArea& area, const CSRect& rect, const CTables& tables) {
    const int tolerance = std::min(3 * area.Measures.TextHeight, ConvertPointsToPixels(8, area.Resolution));
    return std::ranges::any_of(tables, [&](const CTableStructure* table) {
        const CSRect& tableRect = table->GetRect();
        // The same multiples as the reach in rateTableContinuation, here from the table alone: 900
        // wide with 6 columns gives 600. A table must have at least one row and one column.
        const int columnsWidth = 4 * tableRect.Width() / table->GetColumnsCount();
        const int rowsHeight = 3 * tableRect.Height() / table->GetRowsCount();
        const bool isBeside = rect.Top - tolerance <= tableRect.Top && tableRect.Bottom <= rect.Bottom + tolerance &&
            tableRect.Left < rect.Right + columnsWidth && rect.Left - columnsWidth < tableRect.Right;
        const bool isStacked = rect.Left - tolerance <= tableRect.Left && tableRect.Right <= rect.Right + tolerance &&
            tableRect.Top < rect.Bottom + rowsHeight && rect.Top - rowsHeight < tableRect.Bottom;
        return isBeside || isStacked;
    });
}

// The pointers collected here belong to the tables in the columns. An incut far from all of them
// leaves the rating unchanged.
CQuality rateTablesInIncuts(const CColumnsArea& area, const CColumnSet& columnSet) {
    CTables tables;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columnSet.Columns) {
        for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects()) {
            if (object->GetType() == MOT_Table)
                tables.Add(Kst::ClassCast<const CTableDocumentModelObject>(object).GetTableInfo().Structure.Ptr());
        }
    }
    CQuality quality = CQuality::BestQuality;
    for (const CIncutEntry& entry : columnSet.Incuts) {
        if (!isIncutNearTable(area, entry.Incut.GetRect(), tables))
            continue;
        CTableBlocks blocks;
        entry.Instance->GetFoundLayout().GetLeafBlocks(blocks);
        // The best match among all pairs of a table block in the incut and a table in the columns.
        CQuality continuation = CQuality::WorstQuality;
        for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
            const auto* const tableBlock = Kst::TryCast<const CFoundTableBlock>(block);
            if (tableBlock == nullptr)
                continue;
            for (const CTableStructure* table : tables)
                continuation = std::max(continuation, rateTableContinuation(area, *tableBlock, *table));
        }
        // Turns the match around: the better an incut continues a table, the lower the factor,
        // down to 0 for a perfect continuation.
        quality = quality * (CQuality::BestQuality.GetValue() - continuation.GetValue());
    }
    return quality;
}

// What no column, incut or part takes.
Kst::CPtr<Image::IRegion> createFreeArea(const CColumnsArea& area, const CColumnSet& columnSet) {
    // Works on a copy, as the analysed area belongs to the context. The columns stay in the
    // result; the caller hands them to the calculator separately. Incuts are taken out by
    // rectangle, parts by their analysed area.
    Kst::CPtr<Image::IRegion> region = area.Context.GetAnalysedArea()->Copy();
    for (const CIncutEntry& entry : columnSet.Incuts)
        region->SubtractRect(entry.Incut.GetRect());
    for (const Kst::CPtr<CDocumentModelInstance>& part : {columnSet.UpperPart, columnSet.LowerPart}) {
        if (part != nullptr)
            region->SubtractRegion(*part->GetAnalysedArea());
    }
    return region;
}

}

// The rating is a product of separate ones, so their order does not affect which of them count,
// just how early the work can stop.
CQuality RatePageStructure(const CColumnsArea& area, const CColumnSet& columnSet) {
    const CTextColumnQualityCalculator calculator(&area.PageObjects, area.Context.HasAnalysisFlag(AF_RotatedImage));
    const Kst::CArray<CColumnLines> columns = collectLines(columnSet);
    CQuality quality = CQuality::BestQuality;
    // The later ones take longer: hopeless columns are not looked at any further.
    const auto lower = [&quality](const auto& calculate) {
        if (quality > CQuality::WorstQuality)
            quality = calculate() * quality;
    };
    for (const CColumnLines& column : columns)
        lower([&] { return calculator.CalculateRxycPageQuality(*area.Coverage, *column.Column); });
    // Separators are judged by the worst column alone, while the block rating above multiplies
    // over the columns.
    lower([&] {
        CQuality worst = CQuality::BestQuality;
        for (const CColumnLines& column : columns)
            worst = std::min(worst, calculator.CalculateColumnSeparatorsQuality(column.Lines, *column.Column));
        return worst;
    });
    lower([&] { return rateText(calculator, columns, columnSet.Incuts); });
    // An incut that touches two columns is rated in both.
    for (const CColumnLines& column : columns)
        lower([&] { return rateIncutsInColumn(calculator, *column.Column, columnSet.Incuts); });
    lower([&] { return rateTablesInIncuts(area, columnSet); });
    lower([&] {
        CLineObjects lines;
        for (const CColumnLines& column : columns)
            lines.Append(column.Lines);
        // Built from the lines of all columns together, so that separators and lost text are
        // judged against the whole set.
        const Kst::CPtr<const Image::IRegion> columnsRegion = calculator.CreateColumnsRegion(lines, columnSet.Columns);
        const Kst::CPtr<const Image::IRegion> freeArea = createFreeArea(area, columnSet);
        Kst::CArray<CSeparatorsBox> boxes;
        area.Context.GetRxycPage()->GetSeparatorsBoxes(*freeArea, SBK_Loose, false, boxes);
        const int textHeight = area.Measures.TextHeight;
        return calculator.CalculateSeparatorsBoxesQuality(*freeArea, *columnsRegion, textHeight, boxes) *
            calculator.CalculateLostTextQuality(*freeArea, *columnsRegion, textHeight, true);
    });
    return quality;
}

}
