#include "Finders/TextColumns/Analysis/TableComparators.h"
#include "Finders/Tables/ContinuationBonusCalculator.h"
#include "Finders/TextColumns/Analysis/ColumnMeasures.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Objects/ObjectParts.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/LineTools.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <Rational.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

using CStructures = Kst::CArray<const CTableStructure*>;
using CSplits = Kst::CPointerArray<CTableSplitPoint>;

constexpr int MaxTallCellDistance = 8; // points
constexpr int UnknownGapScore = 18;
const Kst::rational MinDrawnShare(7, 10);

int toPercent(CQuality quality) {
    return static_cast<int>(quality.Scale(100));
}
CQuality invert(CQuality quality) {
    return 1024 - quality.GetValue();
}

int getKernelHeight(const CColumnsPair& pair) {
    return pair.First.Context.GetObjects().GetMedianKernelHeight();
}

const CSRect& getRect(const CTableSplitPoint& split) {
    return split.GetSplitPoint().GetRect();
}

// The tables and agglomerates that a column has in the place of a table. None when one of them reaches out of it.
CStructures findPieces(const CTableDocumentModelObject& table, const CMeasuredColumn& column) {
    const CSRect& tableRect = table.GetTableInfo().Structure->GetRect();
    CStructures pieces;
    for (const CDocumentModelObject* object : column.GetObjectsBeside(table)) {
        const CTableStructure* const structure = GetObjectTableStructure(*object);
        if (structure == nullptr)
            continue;
        if (!tableRect.IncludesRect(structure->GetRect()))
            return {};
        pieces.Add(structure);
    }
    return pieces;
}

// Sums score(table, pieces) over the tables of one column and their pieces in the other one.
template <class TScore>
int sumOverTables(const CMeasuredColumn& tablesColumn, const CMeasuredColumn& piecesColumn, int minPieces,
    int maxPieces, TScore score) {
    int sum = 0;
    ForEachObject<CTableDocumentModelObject>(tablesColumn, MOT_Table, [&](const CTableDocumentModelObject& table) {
        const CStructures pieces = findPieces(table, piecesColumn);
        if (pieces.Size() >= minPieces && pieces.Size() <= maxPieces)
            sum += score(*table.GetTableInfo().Structure, pieces);
    });
    return sum;
}
template <class TScore> int sumOverMergedTables(const CColumnsPair& pair, TScore score) {
    return sumOverTables(pair.Second, pair.First, 2, INT_MAX, score);
}
template <class TScore> int sumOverOverbuiltTables(const CColumnsPair& pair, TScore score) {
    return sumOverTables(pair.Second, pair.First, 1, 1,
        [&score](const CTableStructure& table, const CStructures& pieces) { return score(table, *pieces.First()); });
}
template <class TScore> int sumOverUnderbuiltTables(const CColumnsPair& pair, TScore score) {
    return sumOverTables(pair.First, pair.Second, 1, INT_MAX, score);
}

// Calls action(split) for the boundaries of columns of a table that another one has nothing beside. Both are sorted.
template <class TAction> void forEachUnmatchedSplit(const CSplits& splits, const CSplits& others, TAction action) {
    int i = 0;
    for (const CTableSplitPoint* split : splits) {
        const CSRect& rect = getRect(*split);
        while (i < others.Size() && getRect(*others[i]).Right <= rect.Left)
            i++;
        if (i == others.Size() || !OverlapHorizontally(rect, getRect(*others[i])))
            action(*split);
    }
}

// The part of the columns that only one of two tables has, above a half.
CQuality calculateColumnsMismatch(const CTableStructure& a, const CTableStructure& b) {
    Kst::CArray<CAlignedSplitPoints> splits;
    AlignSplitPoints(a.GetGrid().GetVertSplits(), b.GetGrid().GetVertSplits(), splits);
    const int unmatched = static_cast<int>(std::ranges::count_if(
        splits, [](const CAlignedSplitPoints& aligned) { return aligned.First == -1 || aligned.Second == -1; }));
    return RisingQuality(unmatched, {splits.Size() / 2, splits.Size()});
}

int calculateBoldness(const CTableStructure& table, const CSRect& rect) {
    auto lines = table.GetLines().FindInRect(rect);
    return CalculateLinesBoldness(lines);
}

bool hasBoldHeader(const CTableStructure& table) {
    const int headerRows = table.GetTopHeaderRowsCount();
    const CSplits& rowSplits = table.GetGrid().GetHorzSplits();
    const auto* const end = rowSplits.begin() + std::min(headerRows, rowSplits.Size());
    const bool hasMergedCells = std::any_of(rowSplits.begin(), end,
        [](const CTableSplitPoint* split) { return split->GetSegments().CellsAcross.Size() > 1; });
    if (headerRows < 1 || !hasMergedCells)
        return false;
    const int header = calculateBoldness(table, table.GetTopHeaderRect());
    const int body = calculateBoldness(table, table.GetBodyRect());
    return header != -1 && body != -1 && header >= ConvertPointsToPixels(1, table.GetResolution()) &&
        10 * header > 12 * body;
}

CQuality calculateBorderQuality(const CTableStructure& table, TTableCellSide side, int kernelHeight) {
    const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
    if (border == nullptr)
        return CQuality::WorstQuality;
    const int length = border->IsVertical() ? table.GetRect().Height() : table.GetRect().Width();
    return FallingQuality(
        length - GetSplitPointLengthByKinds(border->GetSplitPoint(), ExplicitKinds), {kernelHeight, 3 * kernelHeight});
}

CQuality calculateBordersQuality(const CTableStructure& table, int kernelHeight) {
    CQuality quality = CQuality::BestQuality;
    for (const TTableCellSide side : TableCellSides)
        quality = quality * calculateBorderQuality(table, side, kernelHeight);
    return quality;
}
CQuality calculateBestBordersQuality(const CStructures& tables, int kernelHeight) {
    CQuality quality = CQuality::WorstQuality;
    for (const CTableStructure* table : tables)
        quality = quality | calculateBordersQuality(*table, kernelHeight);
    return quality;
}

// A table that goes on beyond a smaller one, from top to bottom or from left to right.
class CContinuation {
public:
    CContinuation(const CTableStructure& table, const CTableStructure& inner, bool isDown)
        : table(table),
          inner(inner),
          isDown(isDown),
          tableExtent(getExtent(table.GetRect())),
          innerExtent(getExtent(inner.GetRect())),
          gapAlong(GetMedianSplitPointWhiteGap(inner, !isDown)),
          gapAcross(GetMedianSplitPointWhiteGap(inner, isDown)) {}

    // How much wider than inside the gaps are at the ends of the inner table.
    int Score() const {
        if (gapAlong < 1 || gapAcross < 1 || !isWhite())
            return 0;
        const CTableSplitPoint* const first = findNearestSplit(innerExtent.Begin);
        const CTableSplitPoint* const last = findNearestSplit(innerExtent.End);
        if (first == nullptr && last == nullptr)
            return 0;
        return scoreGap(first) + scoreGap(last) + scoreNarrowGaps();
    }

private:
    const CTableStructure& table;
    const CTableStructure& inner;
    const bool isDown;
    const CShortInterval tableExtent;
    const CShortInterval innerExtent;
    const int gapAlong; // white between the rows of the inner table, when the other one goes on down
    const int gapAcross;

    CShortInterval getExtent(const CSRect& rect) const {
        return isDown ? CShortInterval(rect.Top, rect.Bottom) : CShortInterval(rect.Left, rect.Right);
    }
    const CSplits& getSplits(bool areAcross) const {
        return areAcross == isDown ? table.GetGrid().GetHorzSplits() : table.GetGrid().GetVertSplits();
    }
    const CTableSplitPoint* getBorder(TTableCellSide downSide, TTableCellSide rightSide) const {
        return table.GetGrid().GetBorder(isDown ? downSide : rightSide);
    }

    bool hasDrawnSplit(int from, int to) const {
        const CSplits& splits = getSplits(true);
        return std::ranges::any_of(splits, [from, to](const CTableSplitPoint* split) {
            return from <= split->GetPosition() && split->GetPosition() <= to && IsDrawn(split);
        });
    }
    bool hasDrawnPartOutside(const CTableSplitPoint* split, int margin) const {
        return split != nullptr &&
            split->GetSplitPoint().HasPartsOutside(innerExtent.Begin - margin, innerExtent.End + margin, ExplicitKinds);
    }

    bool isWhite() const {
        const int margin = inner.GetTextHeight() / 2;
        const bool goesOnBefore = innerExtent.Begin - tableExtent.Begin > margin;
        const bool goesOnAfter = tableExtent.End - innerExtent.End > margin;
        if (!goesOnBefore && !goesOnAfter)
            return false;
        if (goesOnBefore &&
            (IsDrawn(getBorder(TCS_Top, TCS_Left)) || hasDrawnSplit(tableExtent.Begin, innerExtent.Begin - margin)))
            return false;
        if (goesOnAfter &&
            (IsDrawn(getBorder(TCS_Bottom, TCS_Right)) || hasDrawnSplit(innerExtent.End + margin, tableExtent.End)))
            return false;
        const CSplits& splits = getSplits(false);
        return !hasDrawnPartOutside(getBorder(TCS_Left, TCS_Top), margin) &&
            !hasDrawnPartOutside(getBorder(TCS_Right, TCS_Bottom), margin) &&
            std::ranges::none_of(
                splits, [&](const CTableSplitPoint* split) { return hasDrawnPartOutside(split, margin); });
    }

    // Nearer than both ends of the table.
    const CTableSplitPoint* findNearestSplit(int coordinate) const {
        int minDistance = std::min(coordinate - tableExtent.Begin, tableExtent.End - coordinate);
        const CTableSplitPoint* nearest = nullptr;
        for (const CTableSplitPoint* split : getSplits(true)) {
            const int distance = std::abs(split->GetPosition() - coordinate);
            if (distance < minDistance) {
                minDistance = distance;
                nearest = split;
            }
        }
        return nearest;
    }

    int scoreGap(const CTableSplitPoint* split) const {
        if (split == nullptr)
            return 0;
        const int gap = GetTableSplitPointWhiteGap(*split);
        if (gap == -1)
            return UnknownGapScore;
        return std::clamp(Kst::rational(6 * (gap - gapAlong), gapAlong).RoundAwayFromZero(), 0, UnknownGapScore);
    }

    // Beyond the inner table the cells stand closer side by side.
    int scoreNarrowGaps() const {
        const int textHeight = inner.GetTextHeight();
        if (textHeight < 1)
            return 0;
        int minGap = SHRT_MAX;
        const CTableCellsStructure& cells = table.GetCells();
        for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
            const CShortInterval extent = getExtent(cell->GetRect());
            const int centre = (extent.Begin + extent.End) / 2;
            if (centre >= innerExtent.Begin && centre < innerExtent.End)
                continue;
            Kst::CArray<CTableCell*> nextCells;
            cells.GetNeighbourCells(*cell, isDown ? TCS_Right : TCS_Bottom, nextCells);
            for (const CTableCell* next : nextCells)
                minGap = std::min(minGap, getGap(*cell, *next));
        }
        const int maxGap = std::min(2 * textHeight, 3 * gapAcross / 4);
        return minGap >= maxGap ? 0 : std::min(Kst::rational(4 * (maxGap - minGap), textHeight).Round(), 8);
    }
    int getGap(const CTableCell& cell, const CTableCell& next) const {
        const CSRect& from = cell.GetLinesRect();
        const CSRect& to = next.GetLinesRect();
        if (from.IsEmpty() || to.IsEmpty())
            return SHRT_MAX;
        return isDown ? to.Left - from.Right : to.Top - from.Bottom;
    }
};

// The height of a table that nothing of its kind takes in the other column.
int getLostHeight(const CDocumentModelObject& object, const CTableStructure& table, const CMeasuredColumn& column) {
    const CShortInterval rows(table.GetRect().Top, table.GetRect().Bottom);
    int height = rows.Length();
    for (const CDocumentModelObject* other : column.GetObjectsBeside(object)) {
        if (const CTableStructure* const structure = GetObjectTableStructure(*other))
            height -= GetCommonLength(rows, {structure->GetRect().Top, structure->GetRect().Bottom});
    }
    return std::max(height, 0);
}

CQuality rateGoodObject(CQuality quality) {
    return RisingQuality(quality.GetValue(), {512, 1024});
}

}

int ScoreMergedTablesByMissedColumns(const CColumnsPair& pair) {
    return sumOverMergedTables(pair, [](const CTableStructure& merged, const CStructures& tables) {
        int score = 0;
        for (const CTableStructure* table : tables) {
            const int textHeight = table->GetTextHeight();
            if (textHeight == -1)
                continue;
            forEachUnmatchedSplit(table->GetGrid().GetVertSplits(), merged.GetGrid().GetVertSplits(),
                [&score, textHeight](const CTableSplitPoint& split) {
                    score += static_cast<int>(
                        RisingQuality(getRect(split).Width(), {2 * textHeight, 4 * textHeight}).Scale(10));
                });
        }
        return score;
    });
}

int ScoreMergedTablesByDifferentColumns(const CColumnsPair& pair) {
    return sumOverMergedTables(pair, [](const CTableStructure&, const CStructures& tables) {
        CQuality mismatch = CQuality::BestQuality;
        for (int i = 1; i < tables.Size(); i++)
            mismatch = std::min(mismatch, calculateColumnsMismatch(*tables[i - 1], *tables[i]));
        return toPercent(mismatch);
    });
}

int ScoreMergedTablesByDistance(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    return sumOverMergedTables(pair, [kernelHeight](const CTableStructure&, const CStructures& tables) {
        int maxGap = 0;
        for (int i = 1; i < tables.Size(); i++)
            maxGap = std::max(maxGap, CalculateVertGap(tables[i - 1]->GetRect(), tables[i]->GetRect()));
        return toPercent(RisingQuality(maxGap, {2 * kernelHeight, 10 * kernelHeight}));
    });
}

int ScoreMergedTablesByCrossedCells(const CColumnsPair& pair) {
    return sumOverMergedTables(pair, [](const CTableStructure& merged, const CStructures& tables) {
        int count = 0;
        for (const CTableStructure* table : tables) {
            forEachUnmatchedSplit(merged.GetGrid().GetVertSplits(), table->GetGrid().GetVertSplits(),
                [&count, table](const CTableSplitPoint& split) {
                    const auto& cells = split.GetSegments().CellsAcross;
                    count += std::ranges::count_if(cells,
                        [table](const CTableCell* cell) { return table->GetRect().IncludesRect(cell->GetRect()); });
                });
        }
        return count;
    });
}

int ScoreMergedTablesByHeaders(const CColumnsPair& pair) {
    return sumOverMergedTables(pair, [](const CTableStructure&, const CStructures& tables) {
        const bool haveHeaders =
            std::ranges::all_of(tables, [](const CTableStructure* table) { return hasBoldHeader(*table); });
        return haveHeaders ? tables.Size() - 1 : 0;
    });
}

int ScoreOverbuiltTablesByBorders(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    return sumOverOverbuiltTables(pair, [kernelHeight](const CTableStructure& table, const CTableStructure& inner) {
        const int excess = table.GetRect().Height() - inner.GetRect().Height();
        return toPercent(invert(calculateBordersQuality(table, kernelHeight)) *
            calculateBordersQuality(inner, kernelHeight) * RisingQuality(excess, {0, 4 * kernelHeight}));
    });
}

int ScoreOverbuiltTablesByWhiteContinuation(const CColumnsPair& pair) {
    return sumOverOverbuiltTables(pair, [](const CTableStructure& table, const CTableStructure& inner) {
        return CContinuation(table, inner, true).Score() + CContinuation(table, inner, false).Score();
    });
}

int ScoreOverbuiltTablesByEmptyRows(const CColumnsPair& pair) {
    return sumOverOverbuiltTables(pair, [&pair](const CTableStructure& table, const CTableStructure&) {
        CQuality rows;
        CQuality columns;
        CTableQualityCalculator(table, CreateTableQualityCalculatorParams(pair.First.Context))
            .CalculateEmptyRowsAndColumnsPenalties(rows, columns);
        return toPercent(invert(rows));
    });
}

int ScoreUnderbuiltTablesByContinuation(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    return sumOverUnderbuiltTables(pair, [kernelHeight](const CTableStructure& table, const CStructures& pieces) {
        int maxBonus = INT_MIN;
        for (const CTableStructure* piece : pieces) {
            const TablesExtractor::CContinuationBonusCalculator calculator(table, *piece, table.GetResolution());
            maxBonus = std::max(maxBonus, calculator.CalculateVerticalBonus());
        }
        return Round(invert(calculateBestBordersQuality(pieces, kernelHeight)).ToDouble() * maxBonus);
    });
}

int ScoreUnderbuiltTablesByBorders(const CColumnsPair& pair) {
    const int kernelHeight = getKernelHeight(pair);
    return sumOverUnderbuiltTables(pair, [kernelHeight](const CTableStructure& table, const CStructures& pieces) {
        const int height = table.GetRect().Height();
        int excess = height;
        for (const CTableStructure* piece : pieces)
            excess -= piece->GetRect().Height();
        return toPercent(invert(calculateBestBordersQuality(pieces, kernelHeight)) *
            calculateBordersQuality(table, kernelHeight) * RisingQuality(excess, {0, height / 4}));
    });
}

int ScoreSplitHeaders(const CColumnsPair& pair) {
    int score = 0;
    ForEachObject<CTableDocumentModelObject>(pair.First, MOT_Table, [&](const CTableDocumentModelObject& table) {
        CStructures parts;
        for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(table))
            parts.Add(GetObjectTableStructure(*object));
        if (parts.Size() != 2 || parts.Find(nullptr) != -1)
            return;
        const bool isInOrder = parts[0]->GetRect().Top <= parts[1]->GetRect().Top;
        const CTableStructure& upper = *parts[isInOrder ? 0 : 1];
        const CTableStructure& lower = *parts[isInOrder ? 1 : 0];
        const CTableSplitPoint* const border = lower.GetGrid().GetTopBorder();
        const bool isDrawn = border != nullptr &&
            border->GetSplitPoint().CoversInterval(
                lower.GetRect().Left, lower.GetRect().Right, MinDrawnShare, ExplicitKinds);
        if (!isDrawn && upper.GetRowsCount() == 1)
            score += lower.GetRowsCount();
    });
    return score;
}

int ScoreTallCells(const CColumnsPair& pair) {
    const auto isClose = [](const CSRect& a, const CSRect& b, int distance) {
        return std::abs(a.Left - b.Left) <= distance && std::abs(a.Top - b.Top) <= distance &&
            std::abs(a.Right - b.Right) <= distance && std::abs(a.Bottom - b.Bottom) <= distance;
    };
    int score = 0;
    ForEachObject<CIndependentCellsAgglomerate>(
        pair.First, MOT_IndependentCellsAgglomerate, [&](const CIndependentCellsAgglomerate& agglomerate) {
            const CTableStructure& structure = agglomerate.GetTableStructure();
            const int distance = ConvertPointsToPixels(MaxTallCellDistance, structure.GetResolution());
            for (const CDocumentModelObject* object : pair.Second.GetObjectsBeside(agglomerate)) {
                const CTableStructure* const table = GetObjectTableStructure(*object);
                if (table == nullptr || !isClose(structure.GetRect(), table->GetRect(), distance))
                    continue;
                int count = 0;
                const CTableCellsStructure& cells = structure.GetCells();
                for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
                    const CSRect& rect = cell->GetRect();
                    const CSplits& splits = table->GetGrid().GetHorzSplits();
                    count += std::ranges::count_if(splits, [&](const CTableSplitPoint* split) {
                        return rect.Top <= getRect(*split).Top && getRect(*split).Bottom <= rect.Bottom &&
                            split->GetUncoveredLength({rect.Left, rect.Right}) > distance;
                    });
                }
                score += static_cast<int>(RisingQuality(count, {5, 10}).Scale(count));
            }
        });
    return score;
}

int ScoreLostTables(const CColumnsPair& pair) {
    std::int64_t height = 0;
    ForEachObject<CTableDocumentModelObject>(pair.First, MOT_Table, [&](const CTableDocumentModelObject& table) {
        const CTableStructure& structure = *table.GetTableInfo().Structure;
        const int tableHeight = structure.GetRect().Height();
        const int lostHeight = getLostHeight(table, structure, pair.Second);
        height += (RisingQuality(lostHeight, {tableHeight / 2, tableHeight}) * rateGoodObject(table.GetQuality()))
                      .Scale(lostHeight);
    });
    return Kst::MulDiv(static_cast<int>(height), 100, pair.First.GetHeight());
}

int ScoreLostAgglomerates(const CColumnsPair& pair) {
    std::int64_t height = 0;
    ForEachObject<CIndependentCellsAgglomerate>(
        pair.First, MOT_IndependentCellsAgglomerate, [&](const CIndependentCellsAgglomerate& agglomerate) {
            height += rateGoodObject(agglomerate.GetQuality())
                          .Scale(getLostHeight(agglomerate, agglomerate.GetTableStructure(), pair.Second));
        });
    return Kst::MulDiv(static_cast<int>(height), 100, pair.First.GetHeight());
}

}
