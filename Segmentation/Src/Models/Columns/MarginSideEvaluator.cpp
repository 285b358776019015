/*
 * Decides whether the strip on one side of a gap is a margin and, if so, stores its text column
 * and quality in the given side. It first compares the lines along the gap on both sides, which
 * needs no column. Only a side that does well there has its column extracted, which is then rated
 * by its shape, its word gaps and the text it holds. Qualities are multiplied along the way and
 * checked against one minimum after each stage. The side is left as it was when any stage fails.
 * All stages look at the same prepared lines and at the analysed area of the context.
 */
#include "Models/Columns/MarginSideEvaluator.h"

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Models/Columns/MarginLines.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int EdgeLinesDistance = 2; // inches from the gap
// The one threshold of `acceptColumn`, applied to the running product before each further stage.
const CQuality MinSideQuality = 682;
const CQuality NoNeighbourQuality = 819;
const CQuality SingleLineQuality = 921;
const CQuality MinLineQuality = 341;
const CQuality MinShapeQuality = 819;
const CQuality MinLineGapQuality = 960;

// Every alignment bit but that of justified paragraphs.
constexpr unsigned NotJustified = ~(1u << PA_Justified);

using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

// Joins lines that lie one behind the other to one, that next to the gap.
void mergeRows(bool isGapOnRight, Kst::CArray<const CLineFragment*>& lines) {
    // Sorted by top, a line needs to be compared only with the last one kept. The kept lines are
    // written over the front of the same array, which is behind the place being read.
    SortRectObjectsByTop(lines);
    int count = 0;
    for (const CLineFragment* const line : lines) {
        if (count == 0) {
            lines[count++] = line;
            continue;
        }
        const CSRect& rect = line->GetRect();
        const CSRect& last = lines[count - 1]->GetRect();
        const int commonHeight = std::min(rect.Bottom, last.Bottom) - std::max(rect.Top, last.Top);
        // Lines one above the other may overlap a little, as slanted or tight ones do. Two of
        // height 20 that share 8 stay two rows; if they share 12, they are one row.
        const bool isPartlyAbove =
            OverlapHorizontally(rect, last) && commonHeight <= std::max(rect.Height(), last.Height()) / 2;
        // Within a row, the line whose start is nearer to the gap replaces the other: the larger
        // left edge if the gap is on the right, else the smaller.
        if (commonHeight <= 0 || isPartlyAbove)
            lines[count++] = line;
        else if (isGapOnRight ? rect.Left > last.Left : rect.Left <= last.Left)
            lines[count - 1] = line;
    }
    lines.SetSize(count);
}

// Rates the lines by their shape. Many of a normal one are sure to be text.
CQuality calculateShapeQuality(const CLineObjects& lines) {
    // The longest line in proportion to its height stands for all, so a short last line does no
    // harm.
    Kst::rational maxRatio = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        maxRatio = std::max(maxRatio, Kst::rational(line->GetRect().Width(), line->GetRect().Height()));
    // Lines no wider than half their height rate lowest, and from four times the height they rate
    // best. The multiplication below makes a poor shape weigh more the more lines have it: once
    // for one line, twice for two to four, three times from five on.
    const CQuality quality = RisingQuality(maxRatio, {Kst::rational(1, 2), 4}) | MinShapeQuality;
    return lines.Size() > 4 ? quality * quality * quality : lines.Size() > 1 ? quality * quality : quality;
}

// With a kernel height of 20, a gap of up to 40 is free and one of 60 rates lowest. The rates are
// multiplied, so each line with a wide gap lowers the result a little more. Without lines the
// result is the best quality.
CQuality calculateWordGapsQuality(const CLineObjects& lines) {
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        const int kernelHeight = line->GetKernelHeight();
        quality =
            quality * (FallingQuality(line->GetMaxGap(), {2 * kernelHeight, 3 * kernelHeight}) | MinLineGapQuality);
    }
    return quality;
}

// The paragraphs of the column and of the captions in it. False when it holds more than a margin does.
bool collectParagraphs(const CTextColumnDocumentModelObject& column, CParagraphs& paragraphs) {
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        switch (object->GetType()) {
        case MOT_Paragraph:
            paragraphs.Add(&Kst::ClassCast<CParagraphDocumentModelObject>(object));
            break;
        case MOT_Picture: {
            // The picture itself adds nothing, but its captions are text of the margin and must
            // count as covered.
            const auto& picture = Kst::ClassCast<const CPictureDocumentModelObject>(object);
            for (int position = 0; position < ICaptionedDocumentModelObject::CaptionPositionsCount; position++) {
                if (picture.HasCaption(position))
                    paragraphs.Append(picture.GetCaption(position).GetParagraphs());
            }
            break;
        }
        // A screenshot is allowed but brings no paragraphs.
        case MOT_Screenshot:
            break;
        // The paragraphs found so far stay in the array, so the caller must not use them after
        // false.
        default:
            return false;
        }
    }
    return true;
}

}

void CMarginSideEvaluator::Evaluate(CQuality gapQuality, bool isLeft, CMarginSide& side) const {
    // Both ends of the gap must have been found before, as all rectangles are cut there.
    Kst::Check(side.GapStart != -1 && side.GapEnd != -1);
    // A copy, since the region is cut down to the margin and the area of the context must stay
    // whole.
    const Kst::CPtr<Image::IRegion> region = context.GetAnalysedArea()->Copy();
    // The margin reaches to the middle of the gap, so letters that stick out a little into the gap
    // are not cut off.
    Kst::CRect rect = context.GetAnalysedAreaRect();
    (isLeft ? rect.Right : rect.Left) = side.GetGapMiddle();
    region->IntersectRect(rect);
    acceptColumn(*region, gapQuality * calculateSideQuality(side, isLeft), side);
}

// Rates a margin by comparing the lines next to the gap on both sides.
CQuality CMarginSideEvaluator::calculateSideQuality(const CMarginSide& side, bool isLeft) const {
    // The gap is given as seen from the margin: `GapStart` bounds the margin and `GapEnd` the main
    // text. For a gap from 300 to 340 these are 300 and 340 with a left margin, but 340 and 300
    // with a right one.
    CSRect marginRect = context.GetAnalysedAreaRect();
    CSRect mainRect = marginRect;
    (isLeft ? marginRect.Right : marginRect.Left) = static_cast<short>(side.GapStart);
    (isLeft ? mainRect.Left : mainRect.Right) = static_cast<short>(side.GapEnd);
    const CLines marginLines = collectEdgeLines(marginRect, isLeft);
    // This also keeps the divisor of the density below from being zero.
    if (marginLines.IsEmpty())
        return CQuality::WorstQuality;
    const int mainLinesCount = collectEdgeLines(mainRect, !isLeft).Size();
    const int mainHeight = CalculateTypicalLineHeight(lines, mainRect);
    const int marginHeight = CalculateTypicalLineHeight(lines, marginRect);
    // Compares how much height the text fills along the gap on each side. Ten main lines of height
    // 30 against twenty margin lines of height 20 give 300/400, which is just enough for the best
    // rate; 200/400 gives the worst. A main side without lines has a count of 0 and so fails here,
    // whatever its height.
    const CQuality densityQuality =
        RisingQuality(Kst::rational(mainLinesCount * mainHeight, marginLines.Size() * marginHeight),
            {Kst::rational(1, 2), Kst::rational(3, 4)});
    if (densityQuality == CQuality::WorstQuality)
        return CQuality::WorstQuality;

    Kst::CArray<CQualityPerPiece> linesQualities;
    Kst::CArray<CQualityPerPiece> neighboursQualities;
    for (const CLineFragment* const line : marginLines) {
        linesQualities.Add({calculateLineQuality(*line, isLeft), 1});
        // The larger height is used, so that small margin text still finds the larger main text
        // beside it.
        const int distance = std::max(line->GetRect().Height(), mainHeight);
        const bool hasNeighbour = findNeighbourLine(*line, distance, isLeft) != nullptr;
        // Margin text usually stands beside main text. A line with nothing across the gap is only
        // rated a little lower, as it may stand next to a space between paragraphs.
        neighboursQualities.Add({hasNeighbour ? CQuality::BestQuality : NoNeighbourQuality, 1});
    }
    const CQuality linesQuality = CQuality::CombineQualities(linesQualities);
    const CQuality quality = linesQuality * densityQuality * CQuality::CombineQualities(neighboursQualities);
    // A single line has no others to back it up, so any doubt about it counts once more.
    return marginLines.Size() == 1 && linesQuality < CQuality::BestQuality ? quality * SingleLineQuality : quality;
}

// One line for each row of text along the gap, as far down and up as there are lines near it.
CMarginSideEvaluator::CLines CMarginSideEvaluator::collectEdgeLines(const CSRect& rect, bool isGapOnRight) const {
    // The distance in pixels: 600 at a resolution of 300.
    const int distance = EdgeLinesDistance * context.GetPageObjects()->GetExtractedObjects()->GetResolution();
    CLines found;
    lines.GetObjectsIntersectingRect(rect, found);
    // The first pass joins the lines near the gap to one rectangle. The second takes every line
    // that meets it, so a line farther from the gap is still taken if it lies among them.
    CSRect edgeRect;
    for (const CLineFragment* const line : found) {
        const bool isNear =
            isGapOnRight ? line->GetRight() + distance >= rect.Right : line->GetLeft() - distance <= rect.Left;
        if (isNear && rect.IncludesRect(line->GetRect()))
            edgeRect.UnionRect(line->GetRect());
    }
    CLines result;
    for (const CLineFragment* const line : found) {
        if (rect.IncludesRect(line->GetRect()) && line->GetRect().Intersects(edgeRect))
            result.Add(line);
    }
    // Several pieces of one row would otherwise be counted as several lines in the density.
    mergeRows(isGapOnRight, result);
    return result;
}

// The nearest line on one side, at most the distance above or below; null when there is none.
const CLineFragment* CMarginSideEvaluator::findNeighbourLine(
    const CLineFragment& line, int distance, bool isTowardsRight) const {
    // The strip runs from the end of the line to the edge of the area. Its top and bottom are kept
    // within the area before they are narrowed to short.
    CSRect strip = context.GetAnalysedAreaRect();
    strip.Top = static_cast<short>(std::max(line.GetTop() - distance, static_cast<int>(strip.Top)));
    strip.Bottom = static_cast<short>(std::min(line.GetBottom() + distance, static_cast<int>(strip.Bottom)));
    if (isTowardsRight)
        strip.Left = line.GetRect().Right;
    else
        strip.Right = line.GetRect().Left;
    CLines found;
    lines.GetObjectsIntersectingRect(strip, found);
    const CLineFragment* nearest = nullptr;
    for (const CLineFragment* const other : found) {
        // A line must fit into the strip entirely. For a line from 100 to 120 and a distance of
        // 10, one from 95 to 125 is a neighbour, but one from 85 to 125 is not.
        if (!strip.IncludesRect(other->GetRect()))
            continue;
        if (nearest == nullptr ||
            (isTowardsRight ? other->GetLeft() <= nearest->GetLeft() : other->GetLeft() > nearest->GetLeft()))
            nearest = other;
    }
    return nearest;
}

// Rates whether the line is text of its own. One that looks like the piece of a longer line is no margin text.
CQuality CMarginSideEvaluator::calculateLineQuality(const CLineFragment& line, bool isTowardsRight) const {
    const int height = line.GetRect().Height();
    // The distance is half the height, less than the caller allows for its own neighbours, as only
    // a line at nearly the same level can be the rest of this one.
    const CLineFragment* const neighbour = findNeighbourLine(line, height / 2, isTowardsRight);
    if (neighbour == nullptr)
        return CQuality::BestQuality;
    const int neighbourHeight = neighbour->GetRect().Height();
    const int maxHeight = std::max(height, neighbourHeight);
    const int gap = CalculateHorzGap(line.GetRect(), neighbour->GetRect());
    // With so wide a space, the two are taken as separate without looking at the words.
    if (gap >= 3 * maxHeight)
        return CQuality::BestQuality;
    // For a height of 20, a shift of up to 5 is ignored and one of 15 or more shows two different
    // lines.
    const CQualityRange<long long> shifts = {maxHeight / 4, 3 * maxHeight / 4};
    // All must hold for one line: a narrow space or one like those between words, level tops,
    // level bottoms and similar heights. Heights of 20 and 30 still pass fully, 20 and 40 do not.
    const CQuality isOneLine =
        (FallingQuality(gap, {0, 3 * maxHeight / 2}) | calculateSameLineQuality(line, *neighbour)) *
        FallingQuality(std::abs(line.GetTop() - neighbour->GetTop()), shifts) *
        FallingQuality(std::abs(line.GetBottom() - neighbour->GetBottom()), shifts) *
        FallingQuality(Kst::rational(maxHeight, std::min(height, neighbourHeight)), {Kst::rational(3, 2), 2});
    // The surer it is that both are one line, the worse for the margin. The minimum keeps one such
    // line from ruling out the whole side.
    return GetOppositeQuality(isOneLine) | MinLineQuality;
}

// Whether the space between the lines is no wider than those between the words beside it: they are one line.
CQuality CMarginSideEvaluator::calculateSameLineQuality(const CLineFragment& first, const CLineFragment& second) const {
    // Works whichever line is on the left: for 100 to 200 and 230 to 400, the space is from 200 to
    // 230. Lines that touch or overlap have none and count as one.
    const int gapBegin = std::min(first.GetRight(), second.GetRight());
    const int gapEnd = std::max(first.GetLeft(), second.GetLeft());
    if (gapBegin >= gapEnd)
        return CQuality::BestQuality;
    const CSRect bothRect = UniteRects(first.GetRect(), second.GetRect());
    // The lines are built anew from all words of these rows, so that the spaces farther along the
    // row can be compared too.
    const CWords words = collectWordsInRows(bothRect);
    const CSRect wordsRect = UniteRects(words);
    // Words need not be close here; otherwise the space in question might split the line before it
    // can be measured.
    const Kst::CPtr<CLineFragments> joinedLines = BuildMarginLines(context, words, wordsRect, false);
    const auto joinedLine = std::ranges::find_if(
        *joinedLines, [&bothRect](const CLineFragment* line) { return line->GetRect().IncludesRect(bothRect); });
    // No line holds both, for instance because a vertical rule stands between them.
    if (joinedLine == joinedLines->end())
        return CQuality::WorstQuality;

    Kst::CArray<CShortInterval> extents;
    for (const Kst::CPtr<CWordFragment>& word : (*joinedLine)->GetWordFragments())
        extents.Add({word->GetLeft(), word->GetRight()});
    // Words that overlap are merged to one extent, so what remains between the extents is truly
    // blank.
    RemoveEmptyIntervals(extents);
    MergeIntervals(extents, 0);
    Kst::CArray<CShortInterval> spaces;
    GetIntervalGaps(extents, spaces);
    int spacesCount = 0;
    int widestSpace = 0;
    int widestGap = 0;
    for (const CShortInterval& space : spaces) {
        // Spaces within the gap are judged, those outside it give the measure.
        if (gapBegin <= space.Begin && space.End <= gapEnd) {
            widestGap = std::max(widestGap, space.Length());
        } else {
            spacesCount++;
            widestSpace = std::max(widestSpace, space.Length());
        }
    }
    // At least two other spaces are needed to know what is normal. If the widest of them is 12, a
    // gap of up to 12 is a word space and one of 18 is not.
    return spacesCount > 1 ? FallingQuality(widestGap, {widestSpace, 3 * widestSpace / 2}) : CQuality::WorstQuality;
}

CWords CMarginSideEvaluator::collectWordsInRows(const CSRect& rect) const {
    CWords found;
    context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().GetObjectsInHorzStrip(
        rect.Top, rect.Bottom, found);
    CWords words;
    for (CWordFragment* const word : found) {
        // The strip runs across the whole page, so words outside the analysed area are sorted out
        // here.
        if (IsObjectInsideRegion(*word, *context.GetAnalysedArea()))
            words.Add(word);
    }
    return words;
}

void CMarginSideEvaluator::acceptColumn(const Image::IRegion& region, CQuality quality, CMarginSide& side) const {
    // Tested before the column is extracted, which is much more work than comparing lines.
    if (quality < MinSideQuality)
        return;
    const Kst::CPtr<CTextColumnDocumentModelObject> column = extractColumn(region);
    if (column == nullptr)
        return;
    // The quality of the column itself takes part in the tests but not in the stored quality,
    // since the column keeps its own.
    const CQuality textQuality = quality * column->GetQuality();
    if (textQuality < MinSideQuality)
        return;
    const CQuality columnQuality = calculateColumnQuality(region, column);
    if (textQuality * columnQuality < MinSideQuality)
        return;
    // The only place where the side is changed, so column and quality always belong together.
    side.Column = column;
    side.Quality = quality * columnQuality;
}

Kst::CPtr<CTextColumnDocumentModelObject> CMarginSideEvaluator::extractColumn(const Image::IRegion& region) const {
    CTextColumnExtractor extractor(&region, context.GetPageObjects(), context.GetRecognizer(),
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetPicturesAllowed(!context.HasAnalysisFlag(AF_ProhibitPictures));
    extractor.SetParagraphOption(true);
    Kst::CArray<CTextColumnIncut> noIncuts;
    return extractor.ExtractColumn(context.GetRxycPage(), {}, {}, noIncuts);
}

CQuality CMarginSideEvaluator::calculateColumnQuality(
    const Image::IRegion& region, const Kst::CPtr<CTextColumnDocumentModelObject>& column) const {
    // Coverage comes first, because a column that misses most of the text needs no further rating.
    const CQuality coverageQuality = calculateCoverageQuality(region, *column);
    if (coverageQuality == CQuality::WorstQuality)
        return CQuality::WorstQuality;
    const CLineObjects columnLines = column->GetTextLines();
    const CTextColumnQualityCalculator calculator(context.GetPageObjects(), context.HasAnalysisFlag(AF_RotatedImage));
    const Kst::CPtr<Image::IRegion> columnsRegion = calculator.CreateColumnsRegion(columnLines, {column});
    const CQuality quality = calculateShapeQuality(columnLines) *
        (coverageQuality *
            calculator.CalculateLostTextQuality(region, *columnsRegion, column->GetKernelHeight(), true));
    // Justified text without spaces between words has wide gaps.
    const bool hasPhraseSpaces = HasPhraseSpaces(context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
    // If all paragraphs are justified, no lines are left in the first case and the gaps do not
    // lower the rate.
    return calculateWordGapsQuality(hasPhraseSpaces ? column->GetTextLines(NotJustified) : columnLines) * quality;
}

// How much of the text in the margin the paragraphs hold.
CQuality CMarginSideEvaluator::calculateCoverageQuality(
    const Image::IRegion& region, const CTextColumnDocumentModelObject& column) const {
    CParagraphs paragraphs;
    if (!collectParagraphs(column, paragraphs) || paragraphs.IsEmpty())
        return CQuality::WorstQuality;
    CLines found;
    // The bounding rectangle may hold more than the region, so each line is tested against the
    // region as well.
    lines.GetObjectsIntersectingRect(CSRect(region.GetBoundingRect()), found);
    long long linesArea = 0;
    long long coveredArea = 0;
    for (const CLineFragment* const line : found) {
        const CSRect& rect = line->GetRect();
        if (!region.ContainsRect(rect))
            continue;
        linesArea += rect.Area();
        // Paragraphs are added up one by one, so an area that two of them share counts twice.
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
            coveredArea += IntersectRects(rect, paragraph->GetRect()).Area();
    }
    // For lines with an area of 4000, covering 2000 or less is worst and 3000 is best. Without
    // lines there is nothing to make a margin of.
    return linesArea == 0 ? CQuality::WorstQuality : RisingQuality(coveredArea, {linesArea / 2, 3 * linesArea / 4});
}

}
