// Criteria of the text and the pictures around and in a table.

#include "Finders/Tables/Quality/TableCriteria.h"

#include <algorithm>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Separators.h>
#include <SeparatorsCorner.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

using CWords = Kst::CFastArray<CWordFragment*, 64>;

constexpr unsigned ModelsOfFixedRows =
    1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel | 1u << TSM_FilledLinesTableModel;

constexpr int MaxSeparatorDistance = 5; // pixels, from a mark that a rule was broken at

int getMaxSide(const CSRect& rect) {
    return std::max(rect.Width(), rect.Height());
}
int getMinSide(const CSRect& rect) {
    return std::min(rect.Width(), rect.Height());
}

// The table without the thickness of its drawn borders.
CSRect getInnerRect(const CTableMeasures& table) {
    CSRect rect = table.Rect;
    const auto getBorderRect = [&table](TTableCellSide side) -> const CSRect* {
        const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
        return IsDrawn(border) && !border->GetSplitPoint().GetRect().IsEmpty() ? &border->GetSplitPoint().GetRect()
                                                                               : nullptr;
    };
    if (const CSRect* const left = getBorderRect(TCS_Left))
        rect.Left = std::max(rect.Left, left->Right);
    if (const CSRect* const top = getBorderRect(TCS_Top))
        rect.Top = std::max(rect.Top, top->Bottom);
    if (const CSRect* const right = getBorderRect(TCS_Right))
        rect.Right = std::min(rect.Right, right->Left);
    if (const CSRect* const bottom = getBorderRect(TCS_Bottom))
        rect.Bottom = std::min(rect.Bottom, bottom->Top);
    return rect;
}

// The words that tell something about the table: no specks, and no large picture around it.
void collectWords(const CTableMeasures& table, const CSRect& rect, Kst::CArray<CWordFragment*>& words) {
    CWords candidates;
    table.Objects.GetWordFragments().GetObjectsIntersectingRect(rect, candidates);
    for (CWordFragment* word : candidates) {
        const CSRect& wordRect = word->GetRect();
        const bool isAround =
            wordRect.IncludesRect(table.Rect) && wordRect.Area() > 256ll * table.TextHeight * table.TextHeight;
        if (!word->IsVertical() && (table.Params.IsDigitalPage || !word->IsXPicture()) &&
            getMinSide(wordRect) >= table.TextHeight / 6 && !isAround && !table.IsInBand(wordRect))
            words.Add(word);
    }
}

bool isUnreliableWord(const CTableMeasures& table, const CWordFragment& word) {
    const int height = word.GetRect().Height();
    if (height < 5 * table.TextHeight / 2)
        return word.GetQuality() < (table.HasPlainLetters ? 619 : 256) && word.GetSecondQuality() < 256;
    const bool isLow = height < 4 * table.TextHeight;
    return word.GetQuality() < (table.HasPlainLetters ? (isLow ? 688 : 411) : (isLow ? 384 : 819)) &&
        word.GetSecondQuality() < 768;
}

// Whether the word lies on a cut, or is as thin as a rule where the cuts are rare.
bool isGridPiece(const CTableMeasures& table, const CWordFragment& word) {
    const CSRect& rect = word.GetRect();
    if (table.IsOnExplicitSplit(rect, table.TextHeight / 16))
        return true;
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    const int size = rect.Width() + rect.Height();
    if (info == nullptr || info->BlackPixels > 2 * size || 4 * (info->RowRuns + info->ColumnRuns) > 5 * size)
        return false;
    int rowsCount = 0;
    int columnsCount = 0;
    table.AnySplit([&](const CTableSplitPoint& split) {
        const CShortInterval extent = CSplitPoint::GetExtentAcross(split.IsVertical(), split.GetSplitPoint().GetRect());
        const CShortInterval wordExtent = CSplitPoint::GetExtentAcross(split.IsVertical(), rect);
        if (extent.Begin <= wordExtent.Begin && wordExtent.End <= extent.End)
            (split.IsVertical() ? columnsCount : rowsCount)++;
        return false;
    });
    return rowsCount < 2 && columnsCount < 2;
}

bool isTextLine(const CTableMeasures& table, const CLineFragment& line) {
    if (line.GetTextQuality() >= 897)
        return true;
    const int height = line.GetRect().Height();
    if (height < table.TextHeight / 2 || height >= 3 * table.TextHeight)
        return false;
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    return std::ranges::any_of(
        words, [&](const Kst::CPtr<CWordFragment>& word) { return table.IsConfidentWord(*word, words.Size() == 1); });
}

// Whether the word lies at a corner where two rules do not quite meet.
bool isBetweenSeparators(const CTableMeasures& table, const CWordFragment& word) {
    if (2 * getMaxSide(word.GetRect()) > 3 * table.TextHeight)
        return false;
    CSRect area = word.GetRect();
    const int margin = std::max(ConvertPointsToPixels(1, table.Objects.GetResolution()) / 2, 1);
    area.InflateRect(margin, margin);
    Kst::CArray<CSeparatorVariant> vertical;
    CollectSeparatorVariantsOfSecondSet(table.Objects, area, {SK_Black, SK_Gradient}, vertical);
    Kst::CArray<CSeparatorVariant> horizontal;
    CollectSeparatorVariantsOfFirstSet(table.Objects, area, {SK_Black, SK_Gradient}, horizontal);
    return HasDisjointSeparatorsPair(area, 5 * table.TextHeight, vertical, horizontal);
}

bool sticksOut(const CTableMeasures& table, const CWordFragment& word, const CSRect& innerRect) {
    const CSRect& rect = word.GetRect();
    return !table.Rect.IncludesRect(rect) && rect.Intersects(innerRect) && table.IsConfidentWord(word, false) &&
        rect.Height() < 2 * table.TextHeight && 2 * rect.Height() < rect.Width();
}

}

CQuality RateStickingOutText(const CTableMeasures& table) {
    const CSRect innerRect = getInnerRect(table);
    CWords words;
    collectWords(table, table.Rect, words);
    int count = 0;
    long long area = 0;
    for (const CWordFragment* word : words) {
        if (!sticksOut(table, *word, innerRect))
            continue;
        count++;
        area += GetObjectAreaInRect(*word, innerRect);
    }
    const bool isExplicit = table.IsExplicitTable();
    const CQuality countQuality =
        table.Params.IsDigitalPage ? CQuality::BestQuality : FallingQuality(count, {0, isExplicit ? 6 : 8});
    const Kst::rational share(static_cast<int>(area), static_cast<int>(std::max(table.Rect.Area(), 1ll)));
    return FallingQuality(share, {0, isExplicit ? Kst::rational(1, 16) : Kst::rational(1, 3)}) * countQuality;
}

namespace {

// Decides which words of a table are pictures.
class CTablePictures {
public:
    explicit CTablePictures(const CTableMeasures& table)
        : table(table), innerRect(getInnerRect(table)), cornerCell(findCornerCell()), isRuled(calculateIsRuled()) {}

    const CSRect& GetInnerRect() const { return innerRect; }
    bool IsRuledTable() const { return isRuled; }

    bool IsPicture(const CWordFragment& word) const {
        const CSRect& rect = word.GetRect();
        if (sticksOut(table, word, innerRect) || !rect.Intersects(innerRect) ||
            (word.HasFreeShape() && !word.GetOwnRegion()->IntersectsRect(innerRect)) || isInLine(word) ||
            (!table.Params.IsDigitalPage && isGridPiece(table, word)) || isCornerDrawing(word) ||
            isFramedByGradients(word) || (!table.Params.IsDigitalPage && isCrossedByRules(word)) ||
            isInvertedCell(word))
            return false;
        if (!table.Rect.IncludesRect(rect))
            return !isAtSeparators(word);
        return 3 * getMinSide(rect) > table.TextHeight && isUnreliableWord(table, word) && !isSmallPicture(word);
    }

private:
    const CTableMeasures& table;
    const CSRect innerRect;
    const CSRect cornerCell;
    const bool isRuled;

    // The first cell of the header, which often holds a slanting rule.
    CSRect findCornerCell() const {
        const CTableGridStructure& grid = table.GetGrid();
        const CTableCell* corner = nullptr;
        for (const CTableCell* cell : table.Cells) {
            const CTableSplitPoint* const left = CTableCellsStructure::GetBorderSplit(*cell, TCS_Left);
            const CTableSplitPoint* const right = CTableCellsStructure::GetBorderSplit(*cell, TCS_Right);
            const bool isInFirstColumn = grid.GetLeftBorder() != nullptr
                ? left == grid.GetLeftBorder()
                : grid.GetVertSplits().IsEmpty() || right == grid.GetVertSplits().First();
            if (isInFirstColumn && (corner == nullptr || cell->GetTop() < corner->GetTop()))
                corner = cell;
        }
        if (corner == nullptr)
            return {};
        return InflatedRect(corner->GetRect(), table.TextHeight);
    }

    bool calculateIsRuled() const {
        const int rowsCount = table.GetHorzSplits().Size();
        const int columnsCount = table.GetVertSplits().Size();
        if (table.Params.IsAgglomerate || table.HasModel(1u << TSM_KeyValueTableModel) || rowsCount == 0 ||
            columnsCount == 0)
            return false;
        const int rowRules = CSplitsLengths(table.GetHorzSplits(), SPK_BlackSeparator).Drawn;
        const int columnRules = CSplitsLengths(table.GetVertSplits(), SPK_BlackSeparator).Drawn;
        const int rowsLength = table.Rect.Width() * rowsCount;
        const int columnsLength = table.Rect.Height() * columnsCount;
        return rowRules + columnRules > 2 * (rowsLength + columnsLength) / 3 ||
            (table.Params.SecondaryThresholds &&
                (columnRules > 3 * columnsLength / 4 || rowRules > 3 * rowsLength / 4));
    }

    bool isInLine(const CWordFragment& word) const {
        const CSRect& rect = word.GetRect();
        if (getMinSide(rect) > 3 * table.TextHeight)
            return false;
        Kst::CFastArray<const CRectangularArea*, 8> areas;
        table.Params.Lines->GetMap().FindAreasAtPoint(
            (rect.Left + rect.Right) / 2, (rect.Top + rect.Bottom) / 2, areas);
        return std::ranges::any_of(areas, [&word](const CRectangularArea* area) {
            const Kst::CArray<Kst::CPtr<CWordFragment>>& words =
                static_cast<const CLineFragment*>(area)->GetWordFragments();
            return std::ranges::any_of(
                words, [&word](const Kst::CPtr<CWordFragment>& other) { return other.Ptr() == &word; });
        });
    }

    bool isCornerDrawing(const CWordFragment& word) const {
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        const CSRect& rect = word.GetRect();
        return info != nullptr && 8ll * info->BlackPixels <= rect.Area() && info->RowRuns <= 2 * rect.Height() &&
            info->ColumnRuns <= 2 * rect.Width() && cornerCell.IncludesRect(rect);
    }

    // A box between edges of shades, on photographs.
    bool isFramedByGradients(const CWordFragment& word) const {
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        const CSRect& rect = word.GetRect();
        if (!table.Params.IsSourceImagePhoto || info == nullptr ||
            (info->Holes < 64 && 6 * rect.Height() < info->RowRuns && 6 * rect.Width() < info->ColumnRuns) ||
            countComponentsArea(rect) > rect.Area() / 16 + 1)
            return false;
        int lengths[4] = {};
        bool hasInnerRow = false;
        bool hasInnerColumn = false;
        const auto collect = [&rect](const CGradientSeparators& separators) {
            auto found = separators.FindInRect<CGradientSeparator>(rect);
            return found;
        };
        for (const CGradientSeparator* separator : collect(table.Objects.GetHorzGradientSeparators())) {
            const CSRect& edge = separator->GetRect();
            const int overlap = std::min(edge.Right, rect.Right) - std::max(edge.Left, rect.Left);
            if (std::abs(rect.Top - edge.Bottom) < 2 * edge.Height())
                lengths[TCS_Top] += overlap;
            else if (std::abs(rect.Bottom - edge.Top) < 2 * edge.Height())
                lengths[TCS_Bottom] += overlap;
            else if (edge.Left <= rect.Left && rect.Right <= edge.Right && rect.Top <= edge.Top &&
                edge.Bottom <= rect.Bottom)
                hasInnerRow = true;
        }
        for (const CGradientSeparator* separator : collect(table.Objects.GetVertGradientSeparators())) {
            const CSRect& edge = separator->GetRect();
            const int overlap = std::min(edge.Bottom, rect.Bottom) - std::max(edge.Top, rect.Top);
            if (std::abs(rect.Left - edge.Right) < 2 * edge.Width())
                lengths[TCS_Left] += overlap;
            else if (std::abs(rect.Right - edge.Left) < 2 * edge.Width())
                lengths[TCS_Right] += overlap;
            else if (edge.Top <= rect.Top && rect.Bottom <= edge.Bottom && rect.Left <= edge.Left &&
                edge.Right <= rect.Right)
                hasInnerColumn = true;
        }
        const bool isTop = lengths[TCS_Top] >= rect.Width() / 2;
        const bool isBottom = lengths[TCS_Bottom] >= rect.Width() / 2;
        const bool isLeft = lengths[TCS_Left] >= rect.Height() / 2;
        const bool isRight = lengths[TCS_Right] >= rect.Height() / 2;
        return (hasInnerRow && (isTop || isBottom)) || (hasInnerColumn && (isLeft || isRight)) ||
            isTop + isBottom + isLeft + isRight >= 2;
    }

    long long countComponentsArea(const CSRect& rect) const {
        auto components = table.Objects.GetExtraRasterComponents().FindInRect<CRasterComponent>(rect);
        long long area = 0;
        for (const CRasterComponent* component : components) {
            if (rect.IncludesRect(component->GetRect()))
                area += component->BlackPixels;
        }
        return area;
    }

    // A picture of the source document that several rules run through is a ground.
    bool isCrossedByRules(const CWordFragment& word) const {
        if (!word.IsXPicture() || word.GetRasterInfo() != nullptr || word.GetQuality() != CQuality::WorstQuality)
            return false;
        const CSRect& rect = word.GetRect();
        const int wordHeight = table.GetWordHeight();
        const int minLength =
            wordHeight == -1 ? ConvertPointsToPixels(12, table.Objects.GetResolution()) : 3 * wordHeight;
        auto separators = table.Objects.GetHorzBlackSeparators().FindInRect<CBlackSeparator>(rect);
        return std::ranges::count_if(separators, [&](const CBlackSeparator* separator) {
            const CSRect& rule = separator->GetRect();
            const int overlap = std::min(rule.Right, rect.Right) - std::max(rule.Left, rect.Left);
            return (rule.Left <= rect.Left && rect.Right <= rule.Right) ||
                (overlap > minLength && getMaxSide(rule) - overlap > minLength);
        }) > 1;
    }

    // A filled cell of a table with light text elsewhere.
    bool isInvertedCell(const CWordFragment& word) const {
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        if (info == nullptr || word.IsInverted() || table.LineHeight == -1 ||
            10ll * info->BlackPixels < 9 * word.GetRect().Area())
            return false;
        const CSRect area = InflatedRect(word.GetRect(), table.LineHeight);
        auto zones = table.Objects.GetInvertedZones().FindInRect<CInvertedZone>(area);
        return std::ranges::any_of(zones, [&area](const CInvertedZone* zone) {
            return zone->GetOwnRegion() == nullptr || zone->GetOwnRegion()->IsEmpty() ||
                zone->GetOwnRegion()->IntersectsRect(area);
        });
    }

    // A corner piece: rules end at two of its sides.
    bool isAtSeparators(const CWordFragment& word) const {
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        const CSRect& rect = word.GetRect();
        if (info == nullptr || 4ll * info->BlackPixels > rect.Area())
            return false;
        Kst::CFastArray<CBlackSeparator*, 64> rows;
        table.Objects.GetHorzBlackSeparators().GetObjectsInHorzStrip(rect.Top, rect.Bottom, rows);
        const bool isAtRow = std::ranges::any_of(rows, [&rect](const CBlackSeparator* separator) {
            const CSRect& rule = separator->GetRect();
            const int center = (rule.Left + rule.Right) / 2;
            return rect.Top <= rule.Top && rule.Bottom <= rect.Bottom &&
                ((center < rect.Left && rect.Left - rule.Right < MaxSeparatorDistance) ||
                    (center > rect.Right && rule.Left - rect.Right < MaxSeparatorDistance));
        });
        Kst::CFastArray<CBlackSeparator*, 64> columns;
        table.Objects.GetVertBlackSeparators().GetObjectsInVertStrip(rect.Left, rect.Right, columns);
        return isAtRow && std::ranges::any_of(columns, [&rect](const CBlackSeparator* separator) {
            const CSRect& rule = separator->GetRect();
            const int center = (rule.Top + rule.Bottom) / 2;
            return rect.Left <= rule.Left && rule.Right <= rect.Right &&
                ((center < rect.Top && rect.Top - rule.Bottom < MaxSeparatorDistance) ||
                    (center > rect.Bottom && rule.Top - rect.Bottom < MaxSeparatorDistance));
        });
    }

    // True for a picture that a cell may hold.
    bool isSmallPicture(const CWordFragment& word) const {
        const CSRect& rect = word.GetRect();
        if (word.IsXPicture() && rect.Height() < 2 * table.TextHeight)
            return true;
        return isRuled && std::ranges::any_of(table.Cells, [&](const CTableCell* cell) {
            CSRect area = cell->GetRect();
            area.InflateRect(std::max(table.TextHeight / 4, std::min(area.Width() / 8, rect.Width() / 8)),
                std::max(table.TextHeight / 4, std::min(area.Height() / 8, rect.Height() / 8)));
            return area.IncludesRect(rect);
        });
    }
};

}

CQuality RatePicturesIntersection(const CTableMeasures& table) {
    const CTablePictures pictures(table);
    const CSRect& innerRect = pictures.GetInnerRect();
    CWords words;
    collectWords(table, innerRect, words);
    int count = 0;
    long long area = 0;
    for (const CWordFragment* word : words) {
        if (!pictures.IsPicture(*word))
            continue;
        if (getMaxSide(word->GetRect()) >= table.TextHeight)
            count++;
        area += GetObjectAreaInRect(*word, innerRect);
    }

    const bool isRuled = pictures.IsRuledTable();
    const int cellsCount = table.Cells.Size();
    const Kst::rational maxShare = table.HasPlainLetters ? Kst::rational(402, 1249) : Kst::rational(1, 4);
    const CQuality countQuality = isRuled
        ? FallingQuality(
              count, {std::max((cellsCount + 32) / 64, 1), std::max((cellsCount * maxShare).RoundAwayFromZero(), 16)})
        : FallingQuality(count, {std::max(cellsCount / 64, 1), std::max(cellsCount / 8, 12)});
    const int size = ConvertPointsToPixels(!isRuled ? 20
            : table.HasPlainLetters                 ? 64
                                                    : 40,
        table.Objects.GetResolution());
    const long long quarter = table.Rect.Area() / 4;
    const long long pictureArea = static_cast<long long>(size) * size;
    const long long low = std::min(quarter, pictureArea);
    const long long high = std::min(quarter + 1, std::min(cellsCount + 1, 12) * pictureArea);
    CQuality areaQuality = area <= low ? CQuality::BestQuality
        : area >= high                 ? CQuality::WorstQuality
                                       : CQuality(high - area, high - low);
    if (!isRuled && count < 2 && !table.Params.SecondaryThresholds)
        areaQuality = areaQuality * areaQuality;
    return areaQuality * countQuality;
}

namespace {

CSRect getTextRect(const CTableMeasures& table, const CTableCell& cell) {
    CSRect text;
    for (const CLineFragment* line : cell.GetLines()) {
        const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line->GetWordFragments();
        bool isText = false;
        if (words.Size() == 1) {
            const CWordFragment& word = *words.First();
            isText = table.IsConfidentWord(word, true) &&
                !(isUnreliableWord(table, word) && isGridPiece(table, word)) &&
                (table.LineHeight == -1 || !isBetweenSeparators(table, word));
        } else {
            isText = isTextLine(table, *line);
        }
        if (isText)
            text.UnionRect(line->GetRect());
    }
    return text;
}

}

CQuality RateCellsTextStickingOutOfTable(const CTableMeasures& table) {
    const int minHeight = table.LineHeight == -1 ? 1 : table.LineHeight / 6;
    const int filledCount = static_cast<int>(std::ranges::count_if(table.Cells, [&](const CTableCell* cell) {
        const CSRect& content = cell->GetContentRect();
        return (!content.IsEmpty() && content.Height() > minHeight) || table.HasAllBordersExplicit(*cell, {1, 4});
    }));
    const int weight = table.HasModel(ModelsOfFixedRows) ? 4 : 16;
    const CQuality floor(1024 - weight * 1024 / (weight + filledCount));
    const int sideMargin = table.TextHeight / 8 + 1;
    const int edgeMargin = table.IsExplicitTable() ? table.TextHeight / 4 + 1 : sideMargin;

    CQuality quality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const auto isAtEdge = [&](TTableCellSide side) { return table.IsAtTableSide(*cell, side); };
        if (std::none_of(std::begin(TableCellSides), std::end(TableCellSides), isAtEdge))
            continue;
        const CSRect text = getTextRect(table, *cell);
        if (text.IsEmpty() || cell->GetRect().IncludesRect(text))
            continue;
        const CSRect rect = GetRectWithBorders(*cell, ExplicitKinds, ExplicitKinds);
        const auto rate = [&](TTableCellSide side, int overhang, int margin) {
            return isAtEdge(side) ? FallingQuality(overhang, {0, margin}) : CQuality::BestQuality;
        };
        const CQuality sides =
            rate(TCS_Left, rect.Left - text.Left, sideMargin) * rate(TCS_Right, text.Right - rect.Right, sideMargin);
        const CQuality edges =
            rate(TCS_Top, rect.Top - text.Top, edgeMargin) * rate(TCS_Bottom, text.Bottom - rect.Bottom, edgeMargin);
        quality = (edges | floor) * (quality * (sides | floor));
    }
    return quality;
}

}
