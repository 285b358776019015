/*
 * Grows a picture, given as rectangles, out to the ruled lines and shade edges around it, and
 * looks for an edge that two pictures share. AddFrame gathers the long horizontal and vertical
 * separators along the picture once and passes them to the finders for borders, boxes and corners.
 * What one finder adds belongs to the picture that the next one sees, so their order matters.
 * CLine lets both directions share one computation, with Begin and End along the separator and
 * Near and Far across it, and CCoverage tells how far the picture reaches along it.
 * FindCommonFrame uses the same tests but changes no picture.
 */
#include "Models/ComplexPictures/PictureFraming.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

using CRects = CPictureFraming::CRects;

constexpr int MinSeparatorLength = 16; // points
constexpr int MinLineLength = 10;
constexpr int AlongPictureTolerance = 5; // pixels, as the next ones
constexpr int BorderTolerance = 6;
constexpr int DocumentImageMargin = 2;
// Limits the time: findBoxes looks at each pair and may scan the whole list again for it. 10,000
// separators already make 49,995,000 pairs.
constexpr int MaxSeparatorsForBoxes = 10'000;

bool doOverlap(const Kst::CRect& a, const Kst::CRect& b) {
    // Right and Bottom are exclusive, so rectangles that just share an edge do not overlap. Where
    // touching has to count, the callers grow one of them by a pixel first.
    return a.Left < b.Right && b.Left < a.Right && a.Top < b.Bottom && b.Top < a.Bottom;
}

bool isNear(int position, int from, int to, int tolerance) {
    // `to` is exclusive. For a line from 100 to 103 and a tolerance of 5, the positions 95 to 107
    // are near, which is 5 pixels from its first and its last pixel.
    return from - tolerance <= position && position < to + tolerance;
}

// A separator seen along its length, whatever its direction.
struct CLine {
    int Begin;
    int End;
    int Near; // its sides
    int Far;

    explicit CLine(const CGradientSeparator& separator) {
        const CSRect& rect = separator.GetRect();
        const bool isVertical = separator.IsVertical();
        Begin = isVertical ? rect.Top : rect.Left;
        End = isVertical ? rect.Bottom : rect.Right;
        Near = isVertical ? rect.Left : rect.Top;
        Far = isVertical ? rect.Right : rect.Bottom;
    }
};

Kst::CRect makeRect(bool isVertical, int begin, int end, int near, int far) {
    return isVertical ? Kst::CRect(near, begin, far, end) : Kst::CRect(begin, near, end, far);
}

CSRect getBounds(const CRects& rects) {
    CSRect bounds;
    for (const Kst::CRect& rect : rects)
        bounds.UnionRect(CSRect(rect));
    return bounds;
}

// A part counts when it touches the separator and one of its own sides in the same direction lies
// close to it. A separator through the middle of a large part is therefore not along the picture.
bool isAlongPicture(const CGradientSeparator& separator, const CRects& picture) {
    const CSRect& rect = separator.GetRect();
    const Kst::CRect around(rect.Left - 1, rect.Top - 1, rect.Right + 1, rect.Bottom + 1);
    const CLine line(separator);
    return std::ranges::any_of(picture, [&](const Kst::CRect& part) {
        const bool isVertical = separator.IsVertical();
        return doOverlap(part, around) &&
            (isNear(isVertical ? part.Left : part.Top, line.Near, line.Far, AlongPictureTolerance) ||
                isNear(isVertical ? part.Right : part.Bottom, line.Near, line.Far, AlongPictureTolerance));
    });
}

// From where to where the picture touches the separator. Turned around where it does not.
struct CCoverage {
    int Begin;
    int End;

    CCoverage(const CGradientSeparator& separator, const CRects& picture) {
        const bool isVertical = separator.IsVertical();
        const CLine line(separator);
        // The start values are the wrong way round, so that min and max take over the first part
        // that touches. A vertical line from 100 to 200 with parts at 120 to 150 and 160 to 180
        // gets 120 to 180, the gap included. Without any part it stays at 200 to 100, and a
        // horizontal one at 199 to 101.
        Begin = isVertical ? line.End : line.End - 1;
        End = isVertical ? line.Begin : line.Begin + 1;
        const Kst::CRect around = makeRect(isVertical, line.Begin, line.End, line.Near - 1, line.Far + 1);
        for (const Kst::CRect& part : picture) {
            if (!doOverlap(part, around))
                continue;
            Begin = std::min(Begin, std::max(line.Begin, isVertical ? part.Top : part.Left));
            End = std::max(End, std::min(line.End, isVertical ? part.Bottom : part.Right));
        }
    }
};

}

CPictureFraming::CPictureFraming(
    const IExtractedObjects& extractedObjects, bool isPhoto, const std::function<bool(const CSRect&)>& isText)
    : extractedObjects(extractedObjects), isPhoto(isPhoto), isText(isText) {
}

int CPictureFraming::toPixels(int points) const {
    return ConvertPointsToPixels(points, extractedObjects.GetResolution());
}

CPictureFraming::CSeparators CPictureFraming::findLongSeparators(const CSRect& rect, bool isVertical) const {
    CSeparators separators;
    (isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators())
        .GetObjectsIntersectingRect(rect, separators);
    // Given in points, so the limit follows the resolution: at 300 dpi it is about 67 pixels. A
    // separator of just this length stays.
    const int minLength = toPixels(MinSeparatorLength);
    RemoveIf(separators, [minLength](const CGradientSeparator* separator) {
        const CLine line(*separator);
        return line.End - line.Begin < minLength;
    });
    return separators;
}

CPictureFraming::CSeparators CPictureFraming::collectSeparators(const CRects& picture, bool isVertical) const {
    // The bounding rectangle also covers places where the picture has no part, so the separators
    // found with it are then tested against the single parts.
    CSeparators separators = findLongSeparators(getBounds(picture), isVertical);
    RemoveIf(separators, [&](const CGradientSeparator* separator) { return !isAlongPicture(*separator, picture); });
    return separators;
}

void CPictureFraming::AddFrame(const Kst::CArray<CSRect>& documentImages, CRects& picture) const {
    const CSRect bounds = getBounds(picture);
    // The whole range of signed 16-bit numbers, so coordinates within it are not limited when no
    // image holds the picture.
    Kst::CRect limits(-32768, -32768, 32767, 32767);
    for (const CSRect& image : documentImages) {
        // With the margin, an image from 100 to 500 still holds a picture from 98 to 502, and the
        // additions may reach as far.
        const Kst::CRect around = InflatedRect<Kst::CRect>(image, DocumentImageMargin);
        if (around.IncludesRect(bounds)) {
            limits = around;
            break;
        }
    }
    // Both lists are complete before anything is added, so added rectangles do not bring in
    // further separators.
    const CSeparators horizontal = collectSeparators(picture, false);
    const CSeparators vertical = collectSeparators(picture, true);
    const auto add = [&](CRects&& rects) {
        // A rectangle that leaves the limits is dropped as a whole, not cut.
        RemoveIf(rects, [&limits](const Kst::CRect& rect) { return !limits.IncludesRect(rect); });
        picture.Append(rects);
    };
    // The finder returns before `add` appends its result, so the picture does not change while it
    // is being read.
    add(findUnreachedBorders(horizontal, bounds, picture));
    add(findUnreachedBorders(vertical, bounds, picture));
    add(findBoxes(horizontal, picture));
    add(findBoxes(vertical, picture));
    add(findCorners(horizontal, vertical, picture));
}

// Finds separators at the border of the picture that it does not touch.
CRects CPictureFraming::findUnreachedBorders(
    const CSeparators& separators, const CSRect& bounds, const CRects& picture) const {
    CRects rects;
    for (const CGradientSeparator* separator : separators) {
        const bool isVertical = separator->IsVertical();
        const CLine line(*separator);
        if (!isNear(isVertical ? bounds.Left : bounds.Top, line.Near, line.Far, BorderTolerance) &&
            !isNear(isVertical ? bounds.Right : bounds.Bottom, line.Near, line.Far, BorderTolerance))
            continue;
        const CCoverage coverage(*separator, picture);
        // Goes from the end of the coverage to its beginning, which gives a stretch when the
        // coverage is turned around. An untouched vertical line from 100 to 200 yields 99 to 201,
        // cut to the bounds. Touched from 120 to 180, it would yield 179 to 121 and adds nothing.
        const Kst::CRect rect = makeRect(isVertical,
            std::max<int>(isVertical ? bounds.Top : bounds.Left, coverage.End - 1),
            std::min<int>(isVertical ? bounds.Bottom : bounds.Right, coverage.Begin + 1), line.Near - 1, line.Far + 1);
        if (!rect.IsEmpty())
            rects.Add(rect);
    }
    return rects;
}

// Finds boxes: two parallel separators whose ends a drawn line joins.
CRects CPictureFraming::findBoxes(const CSeparators& separators, const CRects& picture) const {
    CRects rects;
    if (separators.Size() > MaxSeparatorsForBoxes)
        return rects;
    const int tolerance = toPixels(4) + 5;
    for (int i = 1; i < separators.Size(); i++) {
        for (int j = 0; j < i; j++) {
            const bool isVertical = separators[i]->IsVertical();
            const CLine a(*separators[i]);
            const CLine b(*separators[j]);
            const int near = std::min(a.Near, b.Near);
            const int far = std::max(a.Far, b.Far);
            const int thickness = std::max(a.Far - a.Near, b.Far - b.Near);
            // Both ends are tried independently, so a pair joined at both can give two boxes, one
            // from either end.
            for (const bool isAtBegin : {true, false}) {
                const auto getEnd = [isAtBegin](const CLine& line) { return isAtBegin ? line.Begin : line.End; };
                if (std::abs(getEnd(a) - getEnd(b)) >= tolerance)
                    continue;
                const int position = isAtBegin ? std::min(getEnd(a), getEnd(b)) : std::max(getEnd(a), getEnd(b));
                const int middle = (getEnd(a) + getEnd(b)) / 2;
                // A pair with another separator between is left out. Of rules at 100, 200 and 300
                // that end alike, 100 and 300 make no box, but their neighbours may.
                const bool hasOtherBetween = std::ranges::any_of(separators, [&](const CGradientSeparator* other) {
                    const CLine line(*other);
                    return other != separators[i] && other != separators[j] &&
                        std::abs(getEnd(line) - middle) <= tolerance && near <= line.Near && line.Far <= far;
                });
                if (hasOtherBetween || !isLineDrawn(position, near, far, !isVertical))
                    continue;
                const CCoverage coverageA(*separators[i], picture);
                const CCoverage coverageB(*separators[j], picture);
                // The box reaches from the joined end to where the picture stops touching one of
                // the two. If both begin at 50 and their coverages end at 180 and 200, the box
                // goes from 50 to 180.
                const int begin = isAtBegin ? position : std::max(coverageA.Begin, coverageB.Begin);
                const int end = isAtBegin ? std::min(coverageA.End, coverageB.End) : position;
                const Kst::CRect box = makeRect(isVertical, begin, end, near, far);
                // The space between the rules without the rules themselves: 100 to 103 and 300 to
                // 303 leave 104 to 299. The picture must reach into it, as touching the rules is
                // not enough. Rules too close together leave no space and make no box.
                const Kst::CRect inner = makeRect(isVertical, begin, end, near + thickness + 1, far - thickness - 1);
                if (!box.IsEmpty() && !inner.IsEmpty() &&
                    std::ranges::any_of(picture, [&inner](const Kst::CRect& part) { return doOverlap(part, inner); }) &&
                    !isText(CSRect(inner)))
                    rects.Add(box);
            }
        }
    }
    return rects;
}

// Whether separators make up more than a quarter of the line.
bool CPictureFraming::isLineDrawn(int position, int from, int to, bool isVertical) const {
    if (to < from + toPixels(MinLineLength) + 1)
        return false;
    const int tolerance = isPhoto ? toPixels(4) + 3 : toPixels(2) + 2;
    const CSRect strip(makeRect(isVertical, from, to, position - tolerance, position + tolerance));
    Kst::CArray<CShortInterval> parts;
    const auto collect = [&](const auto& container) {
        auto separators = container.FindInRect(strip);
        for (const CPageSeparator* separator : separators) {
            const CSRect& rect = separator->GetRect();
            const CSRect common = IntersectRects(rect, strip);
            // Across its thickness a separator must lie wholly in the strip, or one that only
            // grazes it would count. Lengthwise it may stick out, and just the common stretch is
            // taken.
            if (isVertical ? common.Width() == rect.Width() : common.Height() == rect.Height())
                parts.Add(
                    isVertical ? CShortInterval(common.Top, common.Bottom) : CShortInterval(common.Left, common.Right));
        }
    };
    collect(isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators());
    collect(isVertical ? extractedObjects.GetVertBlackSeparators() : extractedObjects.GetHorzBlackSeparators());
    RemoveEmptyIntervals(parts);
    // The same stretch can be found more than once, as an edge and as a black line, and must count
    // once. Stretches of 0 to 20 and 10 to 30 make 30, enough for a span of 100, which needs more
    // than 25.
    MergeIntervals(parts, 0);
    return CalculateIntervalsLength(parts) > (to - from) / 4;
}

// Finds both arms of a corner, as far as the picture touches them.
CRects CPictureFraming::findCorners(
    const CSeparators& horizontal, const CSeparators& vertical, const CRects& picture) const {
    const int tolerance = toPixels(2) + 3;
    CRects rects;
    for (const CGradientSeparator* row : horizontal) {
        for (const CGradientSeparator* column : vertical) {
            Kst::CRect rowRect = row->GetRect();
            Kst::CRect columnRect = column->GetRect();
            const int y = (rowRect.Top + rowRect.Bottom) / 2;
            const int x = (columnRect.Left + columnRect.Right) / 2;
            // In a corner, an end of the row is close to the middle of the column and an end of
            // the column is close to the middle of the row. Lines that cross or meet in a T far
            // from these ends are skipped.
            const bool isLeft = std::abs(rowRect.Left - x) < tolerance;
            const bool isTop = std::abs(y - columnRect.Top) < tolerance;
            if ((!isLeft && std::abs(rowRect.Right - x) >= tolerance) ||
                (!isTop && std::abs(y - columnRect.Bottom) >= tolerance))
                continue;
            const CCoverage rowCoverage(*row, picture);
            const CCoverage columnCoverage(*column, picture);
            if (isLeft) {
                // An arm starts at the outer side of the other line, so that the corner itself is
                // filled. With a column at 100 to 104 and a row from 106, the row's arm starts at
                // 100 and ends where the picture last touches the row.
                rowRect.Left = std::min(rowRect.Left, columnRect.Left);
                rowRect.Right = rowCoverage.End;
            } else {
                rowRect.Right = std::max(rowRect.Right, columnRect.Right);
                rowRect.Left = rowCoverage.Begin;
            }
            if (isTop) {
                columnRect.Top = std::min(columnRect.Top, rowRect.Top);
                columnRect.Bottom = columnCoverage.End;
            } else {
                columnRect.Bottom = std::max(columnRect.Bottom, rowRect.Bottom);
                columnRect.Top = columnCoverage.Begin;
            }
            // Both arms are added or neither.
            if (!rowRect.IsEmpty() && !columnRect.IsEmpty()) {
                rects.Add(rowRect);
                rects.Add(columnRect);
            }
        }
    }
    return rects;
}

// Finds an edge that frames both pictures. It must run along each for an eighth of its length.
CSRect CPictureFraming::FindCommonFrame(const Image::IRegion& first, const Image::IRegion& second) const {
    const CSRect firstBounds(first.GetBoundingRect());
    const CSRect secondBounds(second.GetBoundingRect());
    const auto isLongBeside = [](const CGradientSeparator& separator, const CSRect& bounds) {
        const CLine line(separator);
        const CShortInterval side = separator.IsVertical() ? CShortInterval(bounds.Top, bounds.Bottom)
                                                           : CShortInterval(bounds.Left, bounds.Right);
        // Measured by the edge and not by the picture: an edge of 80 pixels needs 10 of them
        // beside each picture.
        return GetCommonLength({line.Begin, line.End}, side) >= (line.End - line.Begin) / 8;
    };
    // Few edges come near both pictures. Only for them their outlines are looked at.
    CSeparators separators;
    for (const bool isVertical : {false, true}) {
        CSeparators found = findLongSeparators(firstBounds, isVertical);
        // The search covered the first picture alone, so whether an edge reaches the second one is
        // tested here.
        RemoveIf(found, [&](const CGradientSeparator* separator) {
            return !DoRectsOverlap(separator->GetRect(), secondBounds) || !isLongBeside(*separator, firstBounds) ||
                !isLongBeside(*separator, secondBounds);
        });
        separators.Append(found);
    }
    if (separators.IsEmpty())
        return {};
    CRects firstRects;
    CRects secondRects;
    first.GetRects(firstRects);
    second.GetRects(secondRects);
    CSRect frame;
    for (const CGradientSeparator* separator : separators) {
        if (isAlongPicture(*separator, firstRects) && isAlongPicture(*separator, secondRects))
            frame.UnionRect(separator->GetRect());
    }
    // The union also covers what lies between the edges, so two edges on opposite sides give one
    // rectangle across both pictures. It is cut because edges may run on beyond them.
    return IntersectRects(frame, UniteRects(firstBounds, secondBounds));
}

}
