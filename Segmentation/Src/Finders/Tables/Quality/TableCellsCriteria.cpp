// Criteria of a table's cells and of the cuts between them.

#include "Finders/Tables/Quality/TableCriteria.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <Histogram.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

using CRange = CQualityRange<long long>;
using CSplits = Kst::CPointerArray<CTableSplitPoint>;

bool isQuarterDrawn(const CTableSplitPoint* split, const CSRect& cell) {
    return split != nullptr &&
        split->GetSplitPoint().CoversInterval(cell.Top, cell.Bottom, Kst::rational(1, 4), ExplicitKinds);
}

// How long a cut runs through cells.
int getTransparentLength(const CTableSplitPoint& split) {
    int length = 0;
    for (const CTableCell* cell : split.GetSegments().CellsAcross)
        length += CSplitPoint::GetExtentAlong(split.IsVertical(), cell->GetRect()).Length();
    return length;
}

}

// Rates the shape of the cells, which should be wider than high and neither too small nor too large. In a ruled table
// that matters less.
CQuality RateCellsGeometry(const CTableMeasures& table) {
    const int cellsCount = std::max(table.Cells.Size(), 1);
    const bool isExplicit = table.IsExplicitTable();
    const bool isDigitalPage = table.Params.IsDigitalPage;
    const int textHeight = table.TextHeight;
    const int tableWidth = table.Rect.Width();
    const CQuality drawnFloor(1024 - 1024 / std::max(std::min(cellsCount, 32), 2));
    const CQuality plainFloor(1024 - 12 * 1024 / std::max(std::min(cellsCount, 32), 12));
    const CQuality fewCellsFloor(1024 - std::min(cellsCount, 4) * 1024 / cellsCount);
    const CRange heightRange =
        isDigitalPage ? CRange{4 * textHeight / 10, 8 * textHeight / 10 + 1} : CRange{textHeight / 2, textHeight + 1};
    const int unit = table.GetKnownLineHeight(1);
    const CRange widthRange =
        isExplicit ? CRange{-unit * cellsCount, unit / 2} : CRange{-(textHeight * cellsCount / 2), textHeight};
    const CRange tallRange = {(isDigitalPage ? 12 : 16) * textHeight, textHeight * std::max(3 * cellsCount, 16)};
    const bool areColumnsRuled = CSplitsLengths(table.GetVertSplits(), SPK_BlackSeparator).Drawn >
        2 * table.Rect.Height() * table.GetVertSplits().Size() / 3;
    const CRange wideRange = areColumnsRuled ? CRange{7 * tableWidth / 8, std::max(cellsCount, 7) * tableWidth / 8}
                                             : CRange{3 * tableWidth / 4, std::max(cellsCount, 3) * tableWidth / 4};

    CQuality shapeQuality = CQuality::BestQuality;
    CQuality sizeQuality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const CSRect& rect = cell->GetRect();
        if (rect.IsEmpty())
            continue;
        const bool isDrawn = isExplicit ||
            (isQuarterDrawn(CTableCellsStructure::GetBorderSplit(*cell, TCS_Left), rect) &&
                isQuarterDrawn(CTableCellsStructure::GetBorderSplit(*cell, TCS_Right), rect));
        if (!table.HasModel(1u << TSM_FilledLinesTableModel) || cell->GetLines().Size() > 1) {
            const CQuality quality = RisingQuality(Kst::rational(rect.Width(), rect.Height()), {{1, 6}, {1, 2}});
            shapeQuality = shapeQuality * (quality | (isDrawn ? drawnFloor : plainFloor));
        }
        sizeQuality = sizeQuality * RisingQuality(rect.Width(), widthRange) *
            (RisingQuality(rect.Height(), heightRange) | fewCellsFloor);
        if (!table.Params.AggressiveDetection)
            sizeQuality = sizeQuality * FallingQuality(rect.Height(), tallRange);
        if (!table.IsFullWidthCell(*cell))
            sizeQuality = sizeQuality * FallingQuality(rect.Width(), wideRange);
    }

    const int total = tableWidth * table.GetHorzSplits().Size() + table.Rect.Height() * table.GetVertSplits().Size();
    CQuality mixedShapeQuality = shapeQuality;
    CQuality mixedSizeQuality = sizeQuality;
    if (total > 0) {
        int rules = 0;
        for (const CTableSplitPoint* split : table.GetHorzSplits())
            rules += GetSplitPointLengthByKindsInInterval(
                split->GetSplitPoint(), SPK_BlackSeparator, {table.Rect.Left, table.Rect.Right});
        for (const CTableSplitPoint* split : table.GetVertSplits())
            rules += GetSplitPointLengthByKindsInInterval(
                split->GetSplitPoint(), SPK_BlackSeparator, {table.Rect.Top, table.Rect.Bottom});
        const int rest = std::max(total - rules, 0);
        mixedShapeQuality = CQuality::CombineQualities(CQuality::BestQuality, 4ll * rules, shapeQuality, rest);
        mixedSizeQuality = CQuality::CombineQualities(CQuality::BestQuality, rules, sizeQuality, rest);
    }
    if (table.Params.SecondaryThresholds)
        return mixedSizeQuality * mixedShapeQuality;
    return table.Params.AnalysisOptions == ~0u ? mixedSizeQuality : mixedSizeQuality * (shapeQuality * sizeQuality);
}

// Lowers the quality for cells with a few lines four times as high as the others.
CQuality RateNonUniformCellsText(const CTableMeasures& table) {
    const CQuality penalty(1024 - 1024 / std::max(table.Cells.Size(), 1));
    CQuality quality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        Kst::CFastArray<CWeightedValue, 64> heights;
        for (const CLineFragment* line : cell->GetLines()) {
            if (line->GetTextQuality() < 512)
                continue;
            const CSRect& rect = line->GetRect();
            heights.Add(line->IsVertical() ? CWeightedValue{rect.Width(), rect.Height()}
                                           : CWeightedValue{rect.Height(), rect.Width()});
        }
        if (heights.IsEmpty())
            continue;
        const int median = CalculateWeightedMedian(heights);
        const int tallCount = static_cast<int>(std::ranges::count_if(
            heights, [median](const CWeightedValue& height) { return height.Value > 4 * median; }));
        if (tallCount > 0 && 3 * tallCount < heights.Size() - tallCount)
            quality = quality * penalty;
    }
    return quality;
}

CQuality RateTransparentHorzSplits(const CTableMeasures& table) {
    const CSplits& splits = table.GetHorzSplits();
    const int width = table.Rect.Width();
    const CQuality floor(1024 - 1024 / (splits.Size() + 1));
    CQuality quality = CQuality::BestQuality;
    int transparentCount = 0;
    for (const CTableSplitPoint* split : splits) {
        const int length = getTransparentLength(*split);
        if (length <= width / 4)
            continue;
        transparentCount++;
        quality = quality * (FallingQuality(length, {width / 4, 4 * width}) | floor);
    }
    if (CSplitsLengths(splits, SPK_BlackSeparator).Drawn > 2 * splits.Size() * width / 3)
        quality = quality | CQuality(768);
    return quality * FallingQuality(transparentCount, {splits.Size() / 2, 18 * splits.Size() / 10 + 1});
}

CQuality RateTransparentVertSplits(const CTableMeasures& table) {
    const CSplits& splits = table.GetVertSplits();
    const int rowCutsCount = table.GetHorzSplits().Size();
    const int height = table.Rect.Height();
    constexpr unsigned RuleKinds = SPK_BlackSeparator | SPK_DottedSeparator;
    const auto isWhite = [](const CTableSplitPoint* split) {
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        return splitPoint.GetRect().Height() > 5 * GetSplitPointLengthByKinds(splitPoint, RuleKinds);
    };
    const bool areMostlyRuled = 3 * std::ranges::count_if(splits, isWhite) <= splits.Size();
    const auto getEmptyShare = [](const CTableSplitSegments& segments, const Kst::CArray<const CTableCell*>& cells) {
        const int count = segments.CellsAcross.Size() + cells.Size();
        const auto emptyCount =
            std::ranges::count_if(cells, [](const CTableCell* cell) { return cell->GetContentRect().IsEmpty(); });
        return count == 0 ? Kst::rational(0) : Kst::rational(static_cast<int>(emptyCount), count);
    };

    CQuality quality = CQuality::BestQuality;
    int longCount = 0;
    for (const CTableSplitPoint* split : splits) {
        const CTableSplitSegments& segments = split->GetSegments();
        const unsigned kinds = split->GetSplitPoint().GetPartKinds();
        const int length = getTransparentLength(*split);
        const CQuality lengthQuality = FallingQuality(length, {height / 3, height});
        if (length > height / 3 && segments.CellsAcross.Size() >= rowCutsCount / 3 + 1)
            longCount++;
        CQuality emptinessQuality = CQuality::BestQuality;
        if (areMostlyRuled && (kinds & RuleKinds) == 0) {
            const Kst::rational share =
                std::max(getEmptyShare(segments, segments.CellsBefore), getEmptyShare(segments, segments.CellsAfter));
            emptinessQuality = FallingQuality(share, {{1, 2}, 1});
        }
        const CQuality floor = (kinds & SPK_CellWhiteGap) != 0 ? 1024 : (kinds & ExplicitKinds) != 0 ? 768 : 256;
        quality = quality * (floor | lengthQuality * emptinessQuality);
    }
    const auto isRuled = [](const CSplitsLengths& lengths) { return lengths.Drawn > 2 * lengths.Total / 3; };
    if (isRuled(CSplitsLengths(splits, SPK_BlackSeparator)))
        quality = quality | CQuality(768);

    const bool areAllBoxed = std::ranges::all_of(table.Cells, [&table](const CTableCell* cell) {
        return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
            return table.Structure.GetCells().IsBorderCovered(*cell, RuleKinds, side, {9, 10});
        });
    });
    quality = quality *
        FallingQuality(
            longCount, {areAllBoxed ? std::max(splits.Size() / 2, 1) : splits.Size() / 2, 2 * splits.Size() + 1});
    if (isRuled(CSplitsLengths(table.GetHorzSplits(), SPK_BlackSeparator)))
        quality = quality | RisingQuality(rowCutsCount, {0, 3}) * CQuality(768);
    return quality;
}

namespace {

// Lowers the quality for a cell that the edge of a dark zone cuts: one that it covers by half, and not barely or almost
// wholly.
CQuality rateCellCut(const CTableMeasures& table, const CTableCell& cell, const CInvertedZone& zone) {
    const CSRect& cellRect = cell.GetRect();
    const CSRect& zoneRect = zone.GetRect();
    if (!cellRect.Intersects(zoneRect) || (zone.HasFreeShape() && !zone.GetOwnRegion()->IntersectsRect(cellRect)))
        return CQuality::BestQuality;
    const int unit = table.GetKnownLineHeight(1);
    const CSRect common = IntersectRects(cellRect, zoneRect);
    const int height = std::min(common.Height(), cellRect.Height() - common.Height());
    const int width = std::min(common.Width(), cellRect.Width() - common.Width());
    return FallingQuality(width,
               {std::min({zoneRect.Width() / 2, cellRect.Width() / 8, unit + 1}),
                   std::min({zoneRect.Width() + 1, cellRect.Width() / 4, 5 * unit / 2 + 1})}) *
        FallingQuality(height,
            {std::min({zoneRect.Height() / 2, cellRect.Height() / 4, unit - 1}),
                std::min({zoneRect.Height() + 1, cellRect.Height() / 2, 2 * unit})});
}

// Whether the dark zone belongs to the page around the table. With a text layer the zones are drawn, and those that go
// with drawn objects do.
bool isZoneOutside(const CTableMeasures& table, const CInvertedZone& zone) {
    if (!table.Params.HasTextLayer)
        return !zone.HasFreeShape() || zone.GetOwnRegion()->IntersectsRect(table.Rect);
    const CSRect area = InflatedRect(zone.GetRect(), 2);
    const auto hasDrawnSeparator = [&area](const CBlackSeparators& separators) {
        auto found = separators.FindInRect<CBlackSeparator>(area);
        return std::ranges::any_of(
            found, [](const CBlackSeparator* separator) { return separator->GetXObjectInfo() != nullptr; });
    };
    auto words = table.Objects.GetWordFragments().FindInRect<CWordFragment>(zone.GetRect());
    const bool hasDocumentWord = std::ranges::any_of(words, [&zone](const CWordFragment* word) {
        return zone.GetRect().IncludesRect(word->GetRect()) && word->GetXObjectInfo() != nullptr;
    });
    return !hasDrawnSeparator(table.Objects.GetHorzBlackSeparators()) &&
        !hasDrawnSeparator(table.Objects.GetVertBlackSeparators()) && !hasDocumentWord;
}

}

CQuality RateInvertedZonesIntersection(const CTableMeasures& table) {
    const int margin = 3 * table.TextHeight / 2;
    const auto inflate = [](CSRect rect, int distance) {
        rect.InflateRect(distance, distance);
        return rect;
    };
    Kst::CFastArray<const CInvertedZone*, 16> zones;
    int outsideCount = 0;
    auto candidates = table.Objects.GetInvertedZones().FindInRect<CInvertedZone>(inflate(table.Rect, margin));
    for (const CInvertedZone* zone : candidates) {
        const bool isInside = inflate(table.Rect, margin).IncludesRect(zone->GetRect());
        if (!isInside && !inflate(zone->GetRect(), -margin).Intersects(table.Rect))
            continue;
        zones.Add(zone);
        if (!isInside && isZoneOutside(table, *zone))
            outsideCount++;
    }

    CQuality sidesQuality = CQuality::BestQuality;
    if (table.Params.HasTextLayer) {
        const auto rate = [&table](int length) {
            return FallingQuality(length, {2 * table.TextHeight, 8 * table.TextHeight + 1});
        };
        for (const CInvertedZone* zone : zones) {
            const CSRect common = IntersectRects(zone->GetRect(), table.Rect);
            const CQuality width = rate(common.Width());
            const CQuality height = rate(common.Height());
            sidesQuality = sidesQuality * (rate(table.Rect.Left - zone->GetLeft()) | width) *
                (rate(table.Rect.Top - zone->GetTop()) | height);
            sidesQuality = (rate(zone->GetBottom() - table.Rect.Bottom) | height) *
                ((rate(zone->GetRight() - table.Rect.Right) | width) * sidesQuality);
        }
    }
    const CQuality floor(1024 - 8 * 1024 / (table.Cells.Size() + 16));
    CQuality cellsQuality = CQuality::BestQuality;
    for (const CInvertedZone* zone : zones) {
        for (const CTableCell* cell : table.Cells)
            cellsQuality = cellsQuality * (rateCellCut(table, *cell, *zone) | floor);
    }
    return cellsQuality * FallingQuality(outsideCount, {0, 8}) * sidesQuality;
}

namespace {

// What lies on each row, or column, of pixels: cells with content, and the cuts that run there, drawn ones for more.
class CBandsProfile {
public:
    CBandsProfile(const CTableMeasures& table, bool areRows) : areRows(areRows) {
        start = CSplitPoint::GetExtentAlong(areRows, table.Rect).Begin;
        values.SetSize(CSplitPoint::GetExtentAlong(areRows, table.Rect).Length() + 1);
        for (const CTableCell* cell : table.Cells) {
            if (!cell->GetContentRect().IsEmpty())
                add(cell->GetContentRect(), 1);
        }
        table.AnySplit([&](const CTableSplitPoint& split) {
            if (split.IsVertical() == areRows) {
                for (const CSplitPointPart& part : split.GetSplitPoint().GetParts())
                    add(part.Rect, getWeight(part.Kind));
            }
            return false;
        });
        AccumulateInPlace(values.GetPtr(), 0, values.Size());
    }

    int GetMax(int begin, int end) const {
        const int from = std::clamp(begin - start, 0, values.Size() - 1);
        const int to = std::min(values.Size(), std::max(from + 1, end - start));
        return std::max(values[FindMaxIndex(values.GetPtr(), from, to)], 0);
    }

private:
    const bool areRows;
    int start;
    Kst::CArray<int> values;

    static int getWeight(unsigned kind) {
        return (kind & SPK_BlackSeparator) != 0   ? 4
            : (kind & SPK_DottedSeparator) != 0   ? 2
            : (kind & SPK_GradientSeparator) != 0 ? 1
                                                  : 0;
    }
    void add(const CSRect& rect, int weight) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(areRows, rect);
        const int begin = std::clamp(extent.Begin - start, 0, values.Size() - 1);
        const int end = std::clamp(extent.End - start, begin, values.Size() - 1);
        values[begin] += weight;
        values[end] -= weight;
    }
};

}

CQuality RateEmptyBands(const CTableMeasures& table, bool areRows) {
    const CBandsProfile profile(table, areRows);
    const int margin = table.LineHeight == -1 ? 1 : std::max(table.LineHeight / 4, 1);
    const CShortInterval extent = CSplitPoint::GetExtentAlong(areRows, table.Rect);
    Kst::CFastArray<int, 64> bands;
    int begin = extent.Begin + margin;
    for (const CTableSplitPoint* split : areRows ? table.GetHorzSplits() : table.GetVertSplits()) {
        bands.Add(profile.GetMax(begin, split->GetPosition() - margin));
        begin = split->GetPosition() + margin;
    }
    bands.Add(profile.GetMax(begin, extent.End));
    const int first = bands.First();
    const int last = bands.Last();
    const int usual = std::clamp(CalculateMedian(bands) / 6, 1, 8);
    const auto rate = [usual](int value) { return CQuality(std::min(value, usual) + 1, usual + 1); };
    CQuality quality = CQuality::BestQuality;
    for (const int band : bands)
        quality = quality * rate(band);
    return quality * rate(first) * rate(last);
}

}
