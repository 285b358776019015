/*
 * Measures how the cuts, borders and cells of a table lie to the bars, an axis or the drawings of
 * a chart in the same place. The counts and ratings do not depend on one another and change
 * nothing in the table; they share the context and the table, held by reference and so needed for
 * as long as the object lives, and one point in pixels as a common tolerance. Directions are
 * passed as a flag to getExtent, so that the same code serves rows and columns. MeasureContent
 * gives a region of graphics without the table's text, in the form that CountFilledRects takes for
 * counting pixels.
 */
#include "Finders/Conflicts/TableChartMeasures.h"

#include "Objects/Charts/BarChart.h"
#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// An object of this colour is no filling in isFilled, however well it covers the rectangle.
constexpr int WhiteColor = 0xFFFFFF;

// Top and bottom when the flag is true, left and right when it is false. `areRows` can be passed
// as it stands, because the position of a row cut is a vertical coordinate.
CShortInterval getExtent(const CSRect& rect, bool isVertical) {
    return CSplitPoint::GetExtentAlong(isVertical, rect);
}

// Zero inside the interval and at its ends. For 10 to 20, position 5 gives 5 from the first term
// and position 23 gives 3 from the second.
int getDistance(int position, const CShortInterval& interval) {
    return std::max({interval.Begin - position, position - interval.End, 0});
}

// The part of a cut inside the table. Where it reaches beyond the table only what is drawn remains.
CSplitPoint clipSplitPoint(const CSplitPoint& splitPoint, const CSRect& rect) {
    // A cut that lies inside keeps its parts of all kinds, unlike one that is rebuilt below.
    if (rect.IncludesRect(splitPoint.GetRect()))
        return splitPoint;
    Kst::CArray<CSplitPointPart> parts;
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        if ((part.Kind & ExplicitKinds) != 0)
            parts.Add({IntersectRects(part.Rect, rect), part.Kind});
    }
    return CSplitPoint(splitPoint.IsVertical(), parts);
}

// createTextRegion leaves such lines out, so what they cover stays with the graphics in
// MeasureContent.
bool isUnrecognizedWord(const CLineFragment& line) {
    return line.GetWordFragments().Size() == 1 && line.GetTextQuality() == CQuality::WorstQuality;
}

}

CTableChartMeasures::CTableChartMeasures(const CConflictContext& context, const CTableStructure& table)
    : context(context), table(table), point(ConvertPointsToPixels(1, context.Resolution)) {
}

// The first cut that shares some of the thickness of the axis decides alone; later ones are not
// looked at. Without such a cut nothing continues the axis and the quality is the worst.
CQuality CTableChartMeasures::RateContinuationOfAxis(const CChartAxis& axis) const {
    const bool isVertical = axis.IsVertical;
    const CShortInterval span = getExtent(axis.Rect, isVertical);
    const CShortInterval axisThickness = getExtent(axis.Rect, !isVertical);
    // The negation picks the cuts parallel to the axis: columns for a vertical axis, rows for a
    // horizontal one.
    for (const CTableSplitPoint* split : GetSplits(table, !isVertical)) {
        if (GetCommonLength(getExtent(split->GetSplitPoint().GetRect(), !isVertical), axisThickness) == 0)
            continue;
        const CSplitPoint clipped = clipSplitPoint(split->GetSplitPoint(), table.GetRect());
        // Adds up what is drawn before the axis and behind it. SHRT_MAX leaves the second interval
        // open at its end, as coordinates are short.
        const int drawnLength = GetSplitPointLengthByKindsInInterval(clipped, ExplicitKinds, {0, span.Begin}) +
            GetSplitPointLengthByKindsInInterval(clipped, ExplicitKinds, {span.End, SHRT_MAX});
        // For a table from 0 to 1000, an axis from 200 to 800 and a cut through the whole table
        // this is 1000 - 600 = 400. If 300 of it is drawn, the quality is 300 of 400.
        const int length = std::max(0,
            getExtent(table.GetRect(), isVertical).Length() -
                GetCommonLength(getExtent(clipped.GetRect(), isVertical), span));
        // Holds because the cut was clipped first: drawn parts beyond the table would add to
        // drawnLength but not to length.
        Kst::Check(drawnLength <= length);
        // An axis that fills the table to within a point leaves nothing to continue, which counts
        // as full continuation instead of going into the ratio.
        return length < point ? CQuality::BestQuality : CQuality(drawnLength, length);
    }
    return CQuality::WorstQuality;
}

// The result can be null, as a grid need not have a border cut on every side; the callers check
// for it.
const CTableSplitPoint* CTableChartMeasures::getBorder(bool areRows, bool isFirst) const {
    if (areRows)
        return table.GetGrid().GetBorder(isFirst ? TCS_Top : TCS_Bottom);
    return table.GetGrid().GetBorder(isFirst ? TCS_Left : TCS_Right);
}

// Measures from the border cut if there is one, otherwise from the edge of the table. The limit
// itself is excluded: with position 100 and limit 5, edges from 96 to 104 count and 105 does not.
// Bars that do not overlap the table are left out even if their edge has the right coordinate.
int CTableChartMeasures::CountBarsAtTableBorder(const CRects& bars, int limit, bool areRows, bool isStart) const {
    Kst::Check(limit >= 0);
    const CShortInterval tableExtent = getExtent(table.GetRect(), areRows);
    const CTableSplitPoint* border = getBorder(areRows, isStart);
    const int tableEdge = isStart ? tableExtent.Begin : tableExtent.End;
    const int position = border != nullptr ? border->GetPosition() : tableEdge;
    return static_cast<int>(std::ranges::count_if(bars, [&](const CSRect& bar) {
        const CShortInterval extent = getExtent(bar, areRows);
        return DoRectsOverlap(bar, table.GetRect()) &&
            std::abs((isStart ? extent.Begin : extent.End) - position) < limit;
    }));
}

// Where the drawn parts of the cuts lie, the borders last.
void CTableChartMeasures::collectSplitIntervals(bool areRows, Kst::CArray<CShortInterval>& intervals) const {
    const auto addSplit = [&](const CTableSplitPoint& split) {
        const CSRect rect = split.GetSplitPoint().GetPartsRect(ExplicitKinds);
        const int position = split.GetPosition();
        // With nothing drawn there is no rectangle to take the extent from, so a band of one pixel
        // to either side of the position stands in: position 50 gives 49 to 51.
        intervals.Add(rect.IsEmpty()
                ? CShortInterval(static_cast<short>(position - 1), static_cast<short>(position + 1))
                : getExtent(rect, areRows));
    };
    for (const CTableSplitPoint* split : GetSplits(table, areRows))
        addSplit(*split);
    const CShortInterval tableExtent = getExtent(table.GetRect(), areRows);
    // Both ends of the table get an interval in any case. Where a border cut is missing, it is the
    // outermost pixel of the table.
    for (bool isFirst : {true, false}) {
        const CTableSplitPoint* border = getBorder(areRows, isFirst);
        if (border != nullptr)
            addSplit(*border);
        else if (isFirst)
            intervals.Add({tableExtent.Begin, static_cast<short>(tableExtent.Begin + 1)});
        else
            intervals.Add({static_cast<short>(tableExtent.End - 1), tableExtent.End});
    }
}

int CTableChartMeasures::CountBarsBetweenSplits(const CRects& bars, int limit, bool areRows) const {
    Kst::CArray<CShortInterval> intervals;
    collectSplitIntervals(areRows, intervals);
    int count = 0;
    for (const CSRect& bar : bars) {
        const CShortInterval extent = getExtent(bar, areRows);
        bool isStartNear = false;
        bool isEndNear = false;
        for (const CShortInterval& interval : intervals) {
            // One cut is not both edges of a bar.
            if (getDistance(extent.Begin, interval) <= limit)
                isStartNear = true;
            else if (getDistance(extent.End, interval) <= limit)
                isEndNear = true;
        }
        count += isStartNear && isEndNear;
    }
    return count;
}

// Works in two passes: each cut is given to at most one bar, then the bars are counted whose cuts
// are drawn far enough beyond them. A bar counts once even if the cuts at both its edges go on.
int CTableChartMeasures::CountBarsContinuedBySplits(const CRects& bars, int limit, bool areRows) const {
    Kst::Check(limit >= 0);
    struct CBarSplits {
        const CSplitPoint* Start = nullptr;
        const CSplitPoint* End = nullptr;
    };
    // Parallel to `bars` by index. The pointers lead into the cuts of the table and are not owned.
    Kst::CArray<CBarSplits> barSplits;
    barSplits.SetSize(bars.Size());

    // A cut belongs to the longest bar that it touches.
    const auto assignSplit = [&](const CTableSplitPoint* split) {
        if (split == nullptr)
            return;
        const CShortInterval interval = getExtent(split->GetSplitPoint().GetPartsRect(ExplicitKinds), areRows);
        int longest = -1;
        for (int i = 0; i < bars.Size(); i++) {
            const CShortInterval extent = getExtent(bars[i], areRows);
            const bool isTouched =
                getDistance(extent.Begin, interval) <= point || getDistance(extent.End, interval) <= point;
            // The length compared is the one along the cut, hence the negated flag. Of equally
            // long bars the first keeps the cut.
            if (isTouched &&
                (longest == -1 || getExtent(bars[i], !areRows).Length() > getExtent(bars[longest], !areRows).Length()))
                longest = i;
        }
        if (longest == -1)
            return;
        // The start is tested first and wins if the cut touches both edges. A later cut at the
        // same edge replaces the earlier one, so the borders, assigned last, take precedence over
        // inner cuts.
        const bool isStart = getDistance(getExtent(bars[longest], areRows).Begin, interval) <= point;
        (isStart ? barSplits[longest].Start : barSplits[longest].End) = &split->GetSplitPoint();
    };
    for (const CTableSplitPoint* split : GetSplits(table, areRows))
        assignSplit(split);
    assignSplit(getBorder(areRows, true));
    assignSplit(getBorder(areRows, false));

    // What is drawn outside the bar is the whole less the part alongside it, with both directions
    // added up. A cut drawn for 500 pixels, 350 of them next to the bar, has 150 left and passes a
    // limit of 100.
    const auto isContinued = [&](const CSplitPoint* split, const CSRect& bar) {
        return split != nullptr &&
            GetSplitPointLengthByKinds(*split, ExplicitKinds) -
                GetSplitPointLengthByKindsInInterval(*split, ExplicitKinds, getExtent(bar, !areRows)) >
            limit;
    };
    int count = 0;
    for (int i = 0; i < bars.Size(); i++)
        count += isContinued(barSplits[i].Start, bars[i]) || isContinued(barSplits[i].End, bars[i]);
    return count;
}

// Counts inner cuts and borders alike, by the length drawn within the rectangle and not by their
// whole length. The two counts are set anew, so what the caller had in them is lost.
void CTableChartMeasures::CountDrawnSplitsAcross(
    const CSRect& rect, int minColumnLength, int minRowLength, int& columnsCount, int& rowsCount) const {
    columnsCount = 0;
    rowsCount = 0;
    const auto addSplit = [&](const CTableSplitPoint* split) {
        if (split == nullptr || !DoRectsOverlap(split->GetSplitPoint().GetRect(), rect))
            return;
        // The direction comes from the cut itself, which lets the borders of all four sides go
        // through the same lambda as the inner cuts.
        const bool isColumn = split->IsVertical();
        const int length =
            GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), ExplicitKinds, getExtent(rect, isColumn));
        if (isColumn)
            columnsCount += length > minColumnLength;
        else
            rowsCount += length > minRowLength;
    };
    for (bool areRows : {true, false}) {
        for (const CTableSplitPoint* split : GetSplits(table, areRows))
            addSplit(split);
    }
    for (TTableCellSide side : TableCellSides)
        addSplit(table.GetGrid().GetBorder(side));
}

bool CTableChartMeasures::DoesTableExceedFrame(const CBarChart& chart) const {
    if (chart.GetFrame().Type == BCF_None)
        return false;
    const CSRect& frame = chart.GetFrame().Box.Rect;
    // Widening the table lets a frame that sticks out by up to a point still count as inside. The
    // gaps below are measured from the widened edge: with a point of 4 pixels, a table starting at
    // 99 and a frame at 100 have a gap of 5, which is enough. One such side suffices.
    const CSRect rect = InflateWithinPage(table.GetRect(), point, point);
    return rect.IncludesRect(frame) &&
        (frame.Left - rect.Left > point || frame.Top - rect.Top > point || rect.Right - frame.Right > point ||
            rect.Bottom - frame.Bottom > point);
}

// Gives one rectangle for each cell with text, the union of its lines, so the space between the
// lines counts as text too.
Kst::CPtr<Image::IRegion> CTableChartMeasures::createTextRegion(const CSRect& rect) const {
    Kst::CArray<CSRect> texts;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (!DoRectsOverlap(cell->GetRect(), rect))
            continue;
        CSRect text;
        for (const CLineFragment* line : cell->GetLines()) {
            if (!isUnrecognizedWord(*line))
                text.UnionRect(line->GetRect());
        }
        // The union of the lines can be larger than the cell or reach out of `rect`, so it is cut
        // to both.
        text.IntersectRect(cell->GetRect());
        text.IntersectRect(rect);
        if (!text.IsEmpty())
            texts.Add(text);
    }
    return CreateRegionFromRects(texts);
}

CTableChartMeasures::CContent CTableChartMeasures::MeasureContent(const CSRect& rect) const {
    const Kst::CPtr<Image::IRegion> text = createTextRegion(rect);
    CContent content;
    content.Graphics = CreateGraphicsRegion(context, rect);
    // Without this step the letters would count as graphics when pixels are counted in the region
    // later.
    content.Graphics->SubtractRegion(*text);
    // This is the area of the text rectangles, not the number of black pixels in them.
    content.TextPixels = static_cast<int>(text->GetArea());
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        content.CellsArea += static_cast<int>(IntersectRects(cell->GetRect(), rect).Area());
    return content;
}

// Goes from the given graphics to the page: enough black pixels settle it at once, otherwise the
// page objects have to confirm a filling and a coloured object has to fit the rectangle.
bool CTableChartMeasures::isFilled(const CSRect& rect, const Image::IRegion& graphics) const {
    // Stands for eight tenths of the area without fractions. For 100 pixels it is 800, so 81 black
    // ones (810) pass and 80 do not.
    const long long limit = 8 * rect.Area(); // tenths of pixels
    const int blackPixels = static_cast<int>(graphics.GetPixelCountInRect(rect));
    if (10LL * blackPixels > limit)
        return true;
    if (!context.PageObjects->IsFilled(rect, static_cast<int>(std::min<long long>(limit, INT_MAX)), blackPixels))
        return false;
    auto objects = context.PageObjects->GetExtractedObjects()->GetColoredObjects().FindInRect(rect);
    return std::ranges::any_of(objects, [&rect](const CColoredObject* object) {
        // Taking the larger area demands that the object is of about the same size and does not
        // merely cover the rectangle. For 100 pixels inside an object of 120, 400 > 360 holds;
        // inside one of 200, 400 > 600 fails.
        const long long area = std::max(object->GetRect().Area(), rect.Area());
        return object->GetColor() != WhiteColor && 4 * IntersectRects(object->GetRect(), rect).Area() > 3 * area;
    });
}

int CTableChartMeasures::CountFilledRects(const CRects& rects, const Image::IRegion& graphics) const {
    return static_cast<int>(std::ranges::count_if(rects, [&](const CSRect& rect) { return isFilled(rect, graphics); }));
}

long long CTableChartMeasures::MeasureTextInThinLines(const CSRect& clip, int minLength, int maxThickness) const {
    Kst::Check(minLength >= 1 && maxThickness >= 1);
    long long area = 0;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (!clip.IsEmpty() && !clip.IncludesRect(cell->GetRect()))
            continue;
        Kst::CFastArray<CQualityPerPiece, 8> pieces;
        for (const CLineFragment* line : cell->GetLines()) {
            // Length is taken along the direction of the line and thickness across it, so vertical
            // lines are judged like horizontal ones.
            if (getExtent(line->GetRect(), line->IsVertical()).Length() >= minLength &&
                getExtent(line->GetRect(), !line->IsVertical()).Length() <= maxThickness)
                pieces.Add({line->GetTextQuality(), line->GetRect().Area()});
        }
        // The lines give only the quality, weighted by their areas; the area that is scaled by it
        // is that of the whole cell. Cells without a long thin line add nothing.
        if (!pieces.IsEmpty())
            area += CQuality::CombineGeometricQualities(pieces).Scale(cell->GetRect().Area());
    }
    return area;
}

}
