/*
 * Rates how well text columns fit together as one multi-column block and creates the instance for
 * them when no check rules it out. The qualities of the columns and incuts are combined first,
 * then multiplied by how well the columns match in alignment, gaps, widths, ends and lines. The
 * parts above and below are weighed in by area, and the page structure has the last word. The
 * alignment found while matching also selects the width limits and the bonus, and is handed to the
 * instance. The columns must be ordered from left to right, since neighbours are compared in
 * pairs.
 */
#include "Models/Columns/MultyColumn/ColumnSetRating.h"

#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Objects/Text/AlignmentCalculator.h"
#include <algorithm>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

using CTextColumns = Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>;

constexpr int ColumnWeight = 4; // an incut as large as a mean column weighs as much
constexpr CQuality MinQualityForBonus = 256;
// Indexed directly by the alignment, so the entries must keep the order of the enum and cover each
// value that can be predominant.
constexpr CQuality AlignmentBonus[] = {0, 128, 64, 341, 64}; // by TParagraphAlignment

constexpr CQuality ManyColumnsMismatch = 682; // the least that one column of another alignment costs
constexpr CQuality MinWidthFactor = 256;
constexpr CQuality MinEndFactor = 896;
constexpr CQuality MinLinesFactor = 512;
constexpr int DefaultKernelHeight = 12; // points

// Answers how much a part counts by its quality: weak parts count more.
int getPartWeight(CQuality quality) {
    // For equal areas, a part of quality 459 weighs twice as much as one of 460 and eight times as
    // much as one of 512, so a bad part is not hidden by large good columns.
    return quality < 460 ? 8 : quality < 512 ? 4 : 1;
}

void addPart(const CDocumentModelInstance* part, Kst::CArray<CQualityPerPiece>& pieces) {
    if (part != nullptr)
        pieces.Add({part->GetRawQuality(), part->GetRegion().GetArea() * getPartWeight(part->GetRawQuality())});
}

std::int64_t getColumnArea(const CTextColumnDocumentModelObject& column) {
    // A column without a region is measured by its rectangle.
    return column.GetRegion() == nullptr ? column.GetRect().Area() : column.GetRegion()->GetArea();
}

CQuality ratePieces(const CColumnSet& columnSet) {
    Kst::CArray<CQualityPerPiece> pieces;
    std::int64_t columnsArea = 0;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columnSet.Columns) {
        pieces.Add({column->GetQuality(), ColumnWeight});
        columnsArea += getColumnArea(*column);
    }
    for (const CIncutEntry& entry : columnSet.Incuts) {
        // This is ColumnWeight times the ratio of the incut to the mean column, so columnsArea
        // must be complete before this loop. With two columns of 20000 in total, an incut of 5000
        // gets 5000 * 4 * 2 / 20000 = 2. Tiny incuts still weigh 1, and the divisor is kept above
        // zero.
        const std::int64_t incutsArea = entry.Incut.GetRect().Area() * ColumnWeight * columnSet.Columns.Size();
        pieces.Add({entry.Instance->GetRawQuality(),
            std::max<std::int64_t>(incutsArea / std::max<std::int64_t>(columnsArea, 1), 1)});
    }
    return CQuality::CombineGeometricQualities(pieces);
}

// Alignment and widths

CQuality rateAlignment(const CTextColumns& columns, TParagraphAlignment& alignment) {
    // The alignment is chosen from the objects of all columns together, and each column's own
    // predominant alignment is then compared with it. Without a common alignment the match is
    // ruled out.
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns)
        objects.Append(column->GetObjects());
    alignment = SelectPredominantAlignment(objects);
    if (alignment == PA_None)
        return CQuality::WorstQuality;
    // The ratio is 1/2 for two columns and 3/4 for four, so one odd column costs less among many.
    // The factor is applied once for each column that differs.
    const CQuality mismatchFactor = CQuality(columns.Size() - 1, columns.Size()) | ManyColumnsMismatch;
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        if (column->GetPredominantAlignment() != alignment)
            quality = quality * mismatchFactor;
    }
    return quality;
}

// The widths that fully match, and those beyond which nothing does, as shares of the median.
struct CWidthRange {
    Kst::rational TooNarrow;
    Kst::rational Narrow;
    Kst::rational Wide;
    Kst::rational TooWide;
};

// Justified columns have the tightest limits and centred ones the loosest. For a median of 400, a
// justified column matches fully from 350 to 450 and fades out towards 300 and 500, while a
// centred one matches from 300 to 500 and fades out towards 200 and 600.
CWidthRange getWidthRange(TParagraphAlignment alignment) {
    switch (alignment) {
    case PA_Justified:
        return {{3, 4}, {7, 8}, {9, 8}, {5, 4}};
    case PA_Centre:
        return {{1, 2}, {3, 4}, {5, 4}, {3, 2}};
    case PA_Left:
    case PA_Right:
        return {{3, 5}, {3, 4}, {5, 4}, {7, 5}};
    default:
        return {{2, 3}, {7, 8}, {9, 8}, {4, 3}};
    }
}

CQuality rateWidths(const CTextColumns& columns, TParagraphAlignment alignment) {
    Kst::CArray<int> widths;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns)
        widths.Add(column->GetRect().Width());
    // Widths are compared with the median, so in a larger set a single odd column does not shift
    // the measure for the others.
    const int median = CalculateMedian(widths);
    const CWidthRange range = getWidthRange(alignment);
    const auto getWidth = [median](const Kst::rational& share) { return (share * median).Truncate(); };
    CQuality quality = CQuality::BestQuality;
    for (const int width : widths) {
        const CQuality match = RisingQuality(width, {getWidth(range.TooNarrow), getWidth(range.Narrow)}) *
            FallingQuality(width, {getWidth(range.Wide), getWidth(range.TooWide)});
        // MinWidthFactor softens the loss for each column, but the losses multiply when several
        // columns differ.
        quality = quality * (match | MinWidthFactor);
    }
    return quality;
}

// Where the columns begin and end

// Whether the part of the incut that lies over the column ends above it, or begins below it.
bool isIncutBeyondEnd(const CSRect& columnRect, const CTextColumnIncut& incut, bool isAbove) {
    const CSRect& rect = incut.GetRect();
    if (!OverlapHorizontally(rect, columnRect))
        return false;
    if (isAbove ? rect.Bottom <= columnRect.Top : columnRect.Bottom <= rect.Top)
        return true;
    // The rectangles overlap vertically here, yet an incut with its own region need not be
    // rectangular. It may pass above this column and descend only beside it. An incut that does
    // not reach out, or is a plain rectangle, cannot explain the end.
    const bool reachesOut = isAbove ? rect.Top < columnRect.Top : columnRect.Bottom < rect.Bottom;
    if (!reachesOut || !incut.HasOwnRegion())
        return false;
    const Kst::CPtr<Image::IRegion> part = incut.GetRegion()->Copy();
    // Limited to the column's width and to the rows from the incut's outer edge to the column's
    // far end, so the arm of the incut beside the column does not count.
    part->IntersectRect({columnRect.Left, isAbove ? rect.Top : columnRect.Top, columnRect.Right,
        isAbove ? columnRect.Bottom : rect.Bottom});
    const Kst::CRect partRect = part->GetBoundingRect();
    return isAbove ? partRect.Bottom <= columnRect.Top : columnRect.Bottom <= partRect.Top;
}

CQuality rateColumnEnds(const CColumnsArea& area, const CColumnSet& columnSet) {
    const CTextColumns& columns = columnSet.Columns;
    Kst::Check(columns.Size() >= MinColumnsCount);
    int kernelHeight = 0;
    int interlineDistance = 0;
    CSRect columnsRect;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        // A kernel height of -1 means unknown and is replaced by the default size at this
        // resolution. An unknown line distance falls back to the height, so that -1 never enters
        // the means.
        const int height = column->GetKernelHeight() != -1
            ? column->GetKernelHeight()
            : ConvertPointsToPixels(DefaultKernelHeight, area.Resolution);
        kernelHeight += height;
        interlineDistance += column->GetInterlineDistance() != -1 ? column->GetInterlineDistance() : height;
        columnsRect.UnionRect(column->GetRect());
    }
    kernelHeight /= columns.Size();
    interlineDistance /= columns.Size();
    // How much a column may be shorter than the common rectangle. With a kernel height of 20 and a
    // line distance of 30, up to 70 pixels cost nothing, and the loss is complete at 220.
    const CQualityRange<long long> range{
        interlineDistance + 2 * kernelHeight, 5 * kernelHeight + 4 * interlineDistance};

    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        const CSRect& rect = column->GetRect();
        for (const bool isAbove : {true, false}) {
            // An incut of the set that stands in the missing rows accounts for them, whichever
            // column it was read with, and then this end costs nothing.
            const bool isExplained = std::ranges::any_of(columnSet.Incuts,
                [&](const CIncutEntry& entry) { return isIncutBeyondEnd(rect, entry.Incut, isAbove); });
            const int missing = isAbove ? rect.Top - columnsRect.Top : columnsRect.Bottom - rect.Bottom;
            if (!isExplained)
                quality = quality * (FallingQuality(missing, range) | MinEndFactor);
        }
    }
    return quality;
}

// Rates the part above or below the columns, which should be small or no wider than these.
CQuality ratePartPlace(const CColumnsArea& area, const CTextColumns& columns, const CDocumentModelInstance* part) {
    if (part == nullptr)
        return CQuality::BestQuality;
    const CSRect columnsRect = UniteRects(columns);
    const Kst::CRect partRect = part->GetRegion().GetBoundingRect();
    const auto [textHeight, lineGap, wordGap] = area.Measures;
    // Width and height are added: for a text height of 30 the part is small up to 30 and no longer
    // small at 240.
    const CQuality smallness = FallingQuality(partRect.Width() + partRect.Height(), {textHeight, 8 * textHeight});
    // A part may stick out by two word gaps on either side without loss. At four gaps the
    // placement fails, and only smallness can still help.
    const CQuality placement =
        RisingQuality(partRect.Left, {columnsRect.Left - 4 * wordGap, columnsRect.Left - 2 * wordGap}) *
        FallingQuality(partRect.Right, {columnsRect.Right + 2 * wordGap, columnsRect.Right + 4 * wordGap});
    return smallness | placement;
}

CQuality rateLinePairs(const CLinePairs& pairs) {
    // Either measure is enough by itself: 8 pairs apart or 15 pairs in total count fully. Short
    // columns with few pairs are weakened through MinLinesFactor instead of being turned down.
    const CQuality evidence = std::max(RisingQuality(pairs.Apart, {2, 8}), RisingQuality(pairs.All, {5, 15}));
    return evidence | MinLinesFactor;
}

}

CQuality RateColumnsMatch(const CColumnsArea& area, const CColumnSet& columnSet, TParagraphAlignment& alignment) {
    const CTextColumns& columns = columnSet.Columns;
    // This has to come first, because it sets the alignment that rateWidths uses below and that
    // the caller receives.
    CQuality quality = rateAlignment(columns, alignment);
    for (int i = 1; i < columns.Size(); i++)
        quality = quality * RateIntercolumnGap(area, *columns[i - 1], *columns[i]);
    quality = quality * rateWidths(columns, alignment) * rateColumnEnds(area, columnSet) *
        rateLinePairs(CountLinePairs(area, columnSet));
    for (int i = 1; i < columns.Size(); i++)
        quality = quality * RateSideBySideTables(area, *columns[i - 1], *columns[i]);
    return quality * ratePartPlace(area, columns, columnSet.UpperPart.Ptr()) *
        ratePartPlace(area, columns, columnSet.LowerPart.Ptr());
}

Kst::CPtr<CMultyColumnDocumentModelInstance> CreateMultyColumnInstance(
    const CColumnsArea& area, const CColumnSet& columnSet, CQuality quality) {
    // Each early return gives null, which callers must expect. A line of text running across two
    // neighbouring columns rules the set out whatever its quality.
    if (quality == CQuality::WorstQuality)
        return nullptr;
    for (int i = 1; i < columnSet.Columns.Size(); i++) {
        if (IsLineCut(*columnSet.Columns[i - 1], *columnSet.Columns[i]))
            return nullptr;
    }
    const CQuality piecesQuality = ratePieces(columnSet);
    if (piecesQuality == CQuality::WorstQuality)
        return nullptr;
    TParagraphAlignment alignment = PA_None;
    const CQuality matchQuality = RateColumnsMatch(area, columnSet, alignment);
    if (matchQuality == CQuality::WorstQuality)
        return nullptr;

    const CQuality columnsQuality = quality * (piecesQuality * matchQuality);
    // The columns and their incuts enter the combination as one piece, weighted by their summed
    // area against the parts above and below. Absent parts add no piece.
    std::int64_t size = 0;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columnSet.Columns)
        size += column->GetRect().Area();
    for (const CIncutEntry& entry : columnSet.Incuts)
        size += entry.Instance->GetRegion().GetArea();
    Kst::CArray<CQualityPerPiece> pieces{{columnsQuality, size}};
    addPart(columnSet.UpperPart.Ptr(), pieces);
    addPart(columnSet.LowerPart.Ptr(), pieces);
    CQuality result = CQuality::CombineQualities(pieces);
    // The test uses the quality of the columns alone, so good parts above or below cannot earn the
    // bonus for weak columns.
    if (columnsQuality >= MinQualityForBonus)
        result = result | AlignmentBonus[alignment];
    // Applied after the bonus, so the bonus cannot make up for a page structure that rules the
    // columns out.
    result = RatePageStructure(area, columnSet) * result;
    if (result == CQuality::WorstQuality)
        return nullptr;
    return new CMultyColumnDocumentModelInstance(area.Context, columnSet, result, alignment);
}

}
