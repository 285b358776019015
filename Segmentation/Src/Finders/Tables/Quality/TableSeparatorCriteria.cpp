// Criteria of the separators around and in a table.

#include "Finders/Tables/Quality/TableCriteria.h"

#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/Tables/TableCellPicturesExtractor.h"
#include <algorithm>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>

namespace Folian {

namespace {

using CSeparators = Kst::CArray<CSeparatorVariant>;
using CLineInfos = Kst::CArray<CUnderlineExpert::CLineInfo>;

const CQuality MaxWeakWhiteQuality = 682;

// Gathers the candidates for both separator ratings. In the first set, gradients are asked for on
// digital pages only; elsewhere `SK_None` fills their place.
void collectSeparators(const CTableMeasures& table, CSeparators& separators) {
    const bool isDigitalPage = table.Params.IsDigitalPage;
    CollectSeparatorVariantsOfFirstSet(
        table.Objects, table.Rect, {SK_Black, SK_Dotted, isDigitalPage ? SK_Gradient : SK_None}, separators);
    CollectSeparatorVariantsOfSecondSet(
        table.Objects, table.Rect, true, false, isDigitalPage, isDigitalPage, separators);
}

int getWeight(const CSeparatorVariant& separator) {
    switch (separator.GetKind()) {
    case SK_Black:
        return 4;
    case SK_Dotted:
        return 2;
    case SK_Gradient:
        return 1;
    default:
        // Squaring makes weak separators fade quickly: full quality 1024 gives 8 - 4 = 4, as for a
        // black one, 896 gives about 6 - 4 = 2, and 724 or less gives 0.
        return std::max(static_cast<int>((separator.GetQuality() * separator.GetQuality()).Scale(8)) - 4, 0);
    }
}

// Whether the separator says nothing about the table: the source document drew it, or it lies beside the table or along
// a shade.
bool isIgnored(const CTableMeasures& table, const CSeparatorVariant& separator) {
    const CSRect& rect = separator.GetRect();
    // Only the direction across the separator counts. One that runs past the table lengthwise must
    // stay, for `sticksOut` looks for just that.
    const bool isBeside = separator.IsVertical() ? rect.Left < table.Rect.Left || rect.Right > table.Rect.Right
                                                 : rect.Top < table.Rect.Top || rect.Bottom > table.Rect.Bottom;
    if ((separator.IsWhite() && separator.GetQuality() <= MaxWeakWhiteQuality) ||
        (separator.IsBlack() && separator.HasXInfo()) || isBeside || table.IsInBand(rect))
        return true;
    // The search area grows by the same margin as the textures; otherwise a texture that ends just
    // short of the separator would not be found. A text height of 20 gives 20 / 4 + 1 = 6 pixels.
    const int margin = table.TextHeight / 4 + 1;
    auto textures = table.Objects.GetTextureAreas().FindInRect<CTextureArea>(InflatedRect(rect, margin));
    return std::ranges::any_of(textures,
        [&](const CTextureArea* texture) { return InflatedRect(texture->GetRect(), margin).IncludesRect(rect); });
}

// `sticksOut` requires this and `isFree` rules it out, so a separator weighs in at most one of the
// two ratings. With a text height of 20 the margin is 15: a left edge at 284 sticks out of a table
// that begins at 300, one at 285 does not.
bool reachesOut(const CTableMeasures& table, const CSRect& rect) {
    const int margin = 3 * table.TextHeight / 4;
    return rect.Left + margin < table.Rect.Left || table.Rect.Right < rect.Right - margin ||
        rect.Top + margin < table.Rect.Top || table.Rect.Bottom < rect.Bottom - margin;
}

// Answers the part of a vertical rule that counts for the table: it ends where text stands on it above or below.
CSRect cutAtText(const CTableMeasures& table, CSRect rect) {
    auto words = table.Objects.GetWordFragments().FindInRect<CWordFragment>(rect);
    for (const CWordFragment* word : words) {
        if (word->GetQuality() < 512)
            continue;
        // Words that overlap the table's rows leave the rule alone. If a rule starts at 100 and a
        // word above the table ends at 290, the rule now starts at 290; for a table from 300 on
        // and a margin of 15, it no longer reaches out at the top.
        if (word->GetBottom() <= table.Rect.Top)
            rect.Top = std::max<short>(rect.Top, word->GetBottom());
        else if (word->GetTop() >= table.Rect.Bottom)
            rect.Bottom = std::min<short>(rect.Bottom, word->GetTop());
    }
    return rect;
}

bool sticksOut(const CTableMeasures& table, const CSeparatorVariant& separator) {
    const bool isVertical = separator.IsVertical();
    const CSRect rect = isVertical && separator.IsBlack() ? cutAtText(table, separator.GetRect()) : separator.GetRect();
    if (!reachesOut(table, rect))
        return false;
    const int margin = ConvertPointsToPixels(2, table.Objects.GetResolution());
    const CSRect common = IntersectRects(rect, table.Rect);
    // A vertical rule must stand at least the margin inside both sides, since one along the edge
    // may be the table's own border. It must also share more than 2.5 text heights with the table:
    // over 50 pixels for a height of 20. White separators count only when horizontal.
    if (isVertical)
        return table.Rect.Left <= rect.Left - margin && rect.Right + margin <= table.Rect.Right &&
            rect.Top + table.TextHeight < table.Rect.Bottom && table.Rect.Top < rect.Bottom - table.TextHeight &&
            !separator.IsWhite() && 2 * common.Height() > 5 * table.TextHeight;
    return table.Rect.Top <= rect.Top - margin && rect.Bottom + margin <= table.Rect.Bottom &&
        rect.Left + table.TextHeight < table.Rect.Right && table.Rect.Left < rect.Right - table.TextHeight &&
        2 * common.Width() > 5 * table.TextHeight;
}

// Keeps the order of the lines, one entry for each, so that an index into the result also fits the
// lines passed in.
CLineInfos getLineInfos(const CLineFragments& lines) {
    CLineInfos infos;
    infos.SetBufferSize(lines.Size());
    for (const CLineFragment* line : lines)
        infos.Add(CUnderlineExpert::CLineInfo(line->GetRect(), line->GetWordFragments()));
    return infos;
}

bool isOnSplit(const CTableMeasures& table, const CSeparatorVariant& separator) {
    const CSRect& rect = separator.GetRect();
    if (separator.IsWhite()) {
        return table.AnySplit([&rect](const CTableSplitPoint& split) {
            const CSRect& splitRect = split.GetSplitPoint().GetRect();
            const int overlap = std::min(splitRect.Bottom, rect.Bottom) - std::max(splitRect.Top, rect.Top);
            return split.IsVertical() && splitRect.Intersects(rect) &&
                2 * overlap > std::min(splitRect.Height(), rect.Height());
        });
    }
    const int thickness = GetSizeAcross(rect, separator.IsVertical());
    // Thick rules get more room: a text height of 32 and a thickness of 3 give 2 + 3 + 1 = 6
    // pixels.
    const int tolerance = table.TextHeight / 16 + thickness + 1;
    return table.AnySplit([&](const CTableSplitPoint& split) {
        const CSplitPoint& splitPoint = split.GetSplitPoint();
        if (split.IsDrawn())
            return CTableMeasures::IsNearExplicitSplit(splitPoint, rect, tolerance);
        // A cut that is not drawn has only its gap to compare, so the separator must lie within
        // that gap, widened by the tolerance. Where it lies along the cut does not matter.
        const CShortInterval extent = CSplitPoint::GetExtentAcross(split.IsVertical(), splitPoint.GetRect());
        const CShortInterval separatorExtent = CSplitPoint::GetExtentAcross(split.IsVertical(), rect);
        return extent.Begin - tolerance <= separatorExtent.Begin && separatorExtent.End <= extent.End + tolerance;
    });
}

bool isInEmptyCell(const CTableMeasures& table, const CSRect& rect) {
    return std::ranges::any_of(table.Cells, [&rect](const CTableCell* cell) {
        return cell->GetRect().Intersects(rect) && cell->GetLinesInfo().LinesCount == 0 &&
            CTableCellsStructure::GetCellRectInsideSeparators(*cell).IncludesRect(rect);
    });
}

// Whether the separator runs over a cut of the other direction, from a cell before it into one behind it.
bool crossesSplit(const CTableMeasures& table, const CSeparatorVariant& separator) {
    // Rectangles shrink along the separator, so a rule that pokes into the next cell by less than
    // half a text height does not count as crossing.
    const int dx = separator.IsVertical() ? 0 : table.TextHeight / 2;
    const int dy = separator.IsVertical() ? table.TextHeight / 2 : 0;
    const auto overlaps = [&](CSRect rect) {
        rect.DeflateRect(dx, dy);
        return DoRectsOverlap(separator.GetRect(), rect);
    };
    const auto overlapsAny = [&overlaps](const Kst::CArray<const CTableCell*>& cells) {
        return std::ranges::any_of(cells, [&overlaps](const CTableCell* cell) { return overlaps(cell->GetRect()); });
    };
    const auto& splits = separator.IsVertical() ? table.GetHorzSplits() : table.GetVertSplits();
    return std::ranges::any_of(splits, [&](const CTableSplitPoint* split) {
        return overlaps(split->GetSplitPoint().GetRect()) && overlapsAny(split->GetSegments().CellsBefore) &&
            overlapsAny(split->GetSegments().CellsAfter);
    });
}

// Whether the separator belongs neither to a cut nor to the text.
bool isFree(const CTableMeasures& table, const CSeparatorVariant& separator, const CUnderlineExpert& underlineExpert,
    const CLineInfos& lines) {
    const CSRect& rect = separator.GetRect();
    // With a text height of 20, separators shorter than 50 pixels are passed over. The tests for
    // cuts and cells come before the underline tests, which then see only what the grid does not
    // explain.
    if (reachesOut(table, rect) || std::max(rect.Width(), rect.Height()) < 5 * table.TextHeight / 2 ||
        isOnSplit(table, separator) || (!separator.IsVertical() && !separator.IsWhite() && isInEmptyCell(table, rect)))
        return false;
    if (separator.IsWhite() || separator.IsGradient())
        return true;
    // Once a cut is crossed, mere nearness to a line is no excuse: only a line found as underlined
    // text is.
    if (crossesSplit(table, separator))
        return underlineExpert.FindTextUnderlinedLine(separator, lines) == -1;
    const auto isInLine = [&](const CUnderlineExpert::CLineInfo& line) {
        return InflatedRect(line.Rect, table.TextHeight / 2, table.TextHeight / 4 + 1).IncludesRect(rect);
    };
    // Without a line height the text height is 0 and the grown rectangles would mean little, so
    // this test is left out. For a height of 20 they grow by 10 pixels sideways and 6 up and down.
    if (!separator.IsVertical() && table.LineHeight != -1 && std::ranges::any_of(lines, isInLine))
        return false;
    return !underlineExpert.HasUnderlinedLine(separator, lines);
}

}

CQuality RateFreeSeparators(const CTableMeasures& table) {
    CSeparators separators;
    collectSeparators(table, separators);
    CTableCellPicturesExtractor picturesExtractor(table.Params.PageObjects.Ptr());
    const Kst::CArray<CSRect>& pictures = picturesExtractor.GetCellPictures(table.Rect);
    const auto isInPicture = [&](const CSeparatorVariant& separator) {
        return std::ranges::any_of(pictures, [&](const CSRect& picture) {
            // A picture lower than a text line hides nothing. With `LineHeight` -1 the height test
            // lets any picture pass.
            return picture.Height() >= table.LineHeight && picture.IncludesRect(separator.GetRect());
        });
    };
    CUnderlineExpert underlineExpert(&table.Objects);
    underlineExpert.SkipIsolationTest = true;
    const CLineInfos lines = getLineInfos(*table.Params.Lines);
    int weight = 0;
    for (const CSeparatorVariant& separator : separators) {
        if (!isInPicture(separator) && !isIgnored(table, separator) && isFree(table, separator, underlineExpert, lines))
            weight += getWeight(separator);
    }
    // A black rule weighs 4 and so already exceeds 3, while four of them reach the end of the
    // first range. The secondary ranges start later: four black rules only reach 16, six only 24.
    const CQualityRange<long long> range = !table.Params.SecondaryThresholds ? CQualityRange<long long>{3, 16}
        : table.Params.IsDigitalPage                                         ? CQualityRange<long long>{16, 64}
                                                                             : CQualityRange<long long>{24, 64};
    return FallingQuality(weight, range);
}

CQuality RateStickingOutSeparators(const CTableMeasures& table) {
    CSeparators separators;
    collectSeparators(table, separators);
    int weight = 0;
    for (const CSeparatorVariant& separator : separators) {
        if (!isIgnored(table, separator) && sticksOut(table, separator))
            weight += getWeight(separator);
    }
    // Larger tables bear more: the upper limit is 20 for up to 83 cells, but 50 for 200.
    return FallingQuality(weight, {2, std::max(table.Cells.Size() / 4, 20)});
}

// Lowers the quality for lines to be filled in behind a text, as forms have them.
CQuality RateInputFields(const CTableMeasures& table) {
    if (table.LineHeight == -1)
        return CQuality::BestQuality;
    CSeparators separators;
    CollectSeparatorVariantsOfFirstSet(table.Objects, table.Rect, {SK_Black, SK_Dotted}, separators);
    const CUnderlineExpert underlineExpert(&table.Objects);
    const CLineFragments& lines = table.Structure.GetLines();
    const CLineInfos lineInfos = getLineInfos(lines);
    int count = 0;
    CQuality best = CQuality::WorstQuality;
    for (const CSeparatorVariant& separator : separators) {
        const int index = underlineExpert.FindUnderlinedLine(separator, lineInfos);
        if (index == -1)
            continue;
        const CSRect field = UniteRects(lineInfos[index].Rect, separator.GetRect());
        const auto holdsField = [&field](const CTableCell* cell) { return cell->GetRect().IncludesRect(field); };
        // A dotted rule that shares one cell with its text is not taken for a field.
        if (separator.IsDotted() && std::ranges::any_of(table.Cells, holdsField))
            continue;
        // Text should end before the rule begins. For a rule from 100 to 300, text ending at 100
        // rates full and text ending at 200, the middle, nothing.
        const CQuality endQuality =
            FallingQuality(lineInfos[index].Rect.Right, {separator.GetLeft(), separator.GetCenterX()});
        const CQuality textQuality = RisingQuality(lines[index]->GetTextQuality().GetValue(), {512, 1024});
        const CQuality lengthQuality = RisingQuality(separator.GetWidth(), {0, table.Rect.Width() / 2});
        const CQuality quality = lengthQuality * (endQuality * textQuality);
        if (quality > CQuality::WorstQuality)
            count++;
        best = std::max(best, quality);
    }
    // One field alone costs nothing, as the ramp over the count starts at 1; from three on, the
    // best field weighs in full.
    return CQuality(1024 - (RisingQuality(count, {1, 3}) * best).GetValue()) | CQuality(512);
}

}
