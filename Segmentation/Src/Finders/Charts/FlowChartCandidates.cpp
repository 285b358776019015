// What may be an element of a flow chart.

#include "Finders/Charts/FlowChartsExtractor.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <TextExtents.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

// Lower than the floor of 512 in calculateIsolationQuality.
constexpr CQuality MinBoxQuality = 409;
constexpr CQuality MinWordQuality = 512;

// Either of the two qualities is enough for the word to count as text.
bool isText(const CWordFragment* word) {
    return word->GetQuality() >= MinWordQuality || word->GetSecondQuality() >= MinWordQuality;
}

// Whether printed lines frame the box, and not only edges between shades.
bool isLineFramed(const CSeparatorsBox& box) {
    // Each separator counts with its longer dimension; gradient separators add nothing.
    int length = 0;
    for (const CSeparatorsBoxSide* side :
        {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
        for (const CSeparatorVariant& separator : side->Separators) {
            if (separator.IsBlack() || separator.IsDotted())
                length += std::max(separator.GetWidth(), separator.GetHeight());
        }
    }
    // More than a tenth of the perimeter must be drawn: a box of 300 by 100 has a perimeter of 800
    // and needs over 80 pixels of line.
    return 10 * length > 2 * (box.Rect.Width() + box.Rect.Height());
}

// The tolerance alone would let small neighbours pass, so the common area must also exceed twice
// the area that lies in just one of the boxes. Two boxes of 10 by 10 shifted by 5 share 50 and
// differ by 100, and 50 is not over 200. Two of 100 by 40 with the same shift share 3800 and
// differ by 400, so they are duplicates.
bool areDuplicates(const CSRect& a, const CSRect& b, int tolerance) {
    const CSRect common = IntersectRects(a, b);
    return !common.IsEmpty() && InflatedRect(common, tolerance).IncludesRect(UniteRects(a, b)) &&
        common.Area() > 2 * (a.Area() + b.Area() - 2 * common.Area());
}

// Both boxes may have been built on the same line, so a separator that the side already holds is
// not added again.
void extendSide(CSeparatorsBoxSide& side, const CSeparatorsBoxSide& other) {
    for (const CSeparatorVariant& separator : other.Separators) {
        if (!ContainsSeparatorVariant(side.Separators, separator))
            side.Separators.Add(separator);
    }
    side.Rect.UnionRect(other.Rect);
}

// Changes the first box only; the caller has to delete the other one.
void mergeBoxes(CSeparatorsBox& box, const CSeparatorsBox& other) {
    box.Rect.UnionRect(other.Rect);
    extendSide(box.GetLeftSide(), other.GetLeftSide());
    extendSide(box.GetTopSide(), other.GetTopSide());
    extendSide(box.GetRightSide(), other.GetRightSide());
    extendSide(box.GetBottomSide(), other.GetBottomSide());
}

}

// Finds first boxes whose sides meet, then those with gaps at the corners, and last those that lack a side.
void CFlowChartsExtractor::findBoxes() {
    // A black separator this thick or thicker is dropped below, since it is more a filled bar than
    // the side of a box. Gradient separators get no such test.
    const int maxThickness = std::max(textHeight / 2, ConvertPointsToPixels(3, resolution));
    const int maxHeight = std::min(24 * textHeight, areaRect.Height());
    // A side has to lie wholly in the area. Vertical lines are limited by maxHeight, horizontal
    // ones by the full width of the area.
    const auto isTooLong = [&](const CPageSeparator* separator) {
        const CSRect& rect = separator->GetRect();
        return !areaRect.IncludesRect(rect) ||
            (separator->IsVertical() ? rect.Height() >= maxHeight : rect.Width() >= areaRect.Width());
    };
    Kst::CArray<const CBlackSeparator*> blackSeparators;
    CollectObjectsIntersectingRect(extractedObjects->GetHorzBlackSeparators(), areaRect, blackSeparators);
    CollectObjectsIntersectingRect(extractedObjects->GetVertBlackSeparators(), areaRect, blackSeparators);
    RemoveIf(blackSeparators, [&](const CBlackSeparator* separator) {
        return isTooLong(separator) || GetSizeAcross(separator->GetRect(), separator->IsVertical()) >= maxThickness;
    });
    Kst::CArray<const CGradientSeparator*> gradientSeparators;
    CollectObjectsIntersectingRect(extractedObjects->GetHorzGradientSeparators(), areaRect, gradientSeparators);
    CollectObjectsIntersectingRect(extractedObjects->GetVertGradientSeparators(), areaRect, gradientSeparators);
    RemoveIf(gradientSeparators, isTooLong);

    const struct {
        int Distance; // points
        bool AreOpenBoxesAllowed;
    } passes[] = {{2, false}, {14, false}, {2, true}};
    const CSeparatorsBoxesBuilder::CObstacles noObstacles;
    // The order of the passes matters: each one takes the separators it has used away from the
    // next, so the looser settings see just what the stricter ones left over.
    for (const auto& pass : passes) {
        CSeparatorsBoxesBuilder builder(area.Ptr(), resolution, noObstacles, noObstacles);
        builder.GetParams().SetSeparatorsDistance(pass.Distance);
        builder.GetParams().SetMinBoxSize(0, 0);
        builder.GetParams().SetOpenBoxesAllowed(pass.AreOpenBoxesAllowed);
        builder.GetParams().SetConflictingBoxesKept(true);
        builder.GetParams().SetCrossedBoxesKept(true);
        for (const CBlackSeparator* separator : blackSeparators)
            builder.AddBlackSeparator(separator);
        for (const CGradientSeparator* separator : gradientSeparators)
            builder.AddGradientSeparator(separator);
        CBoxes newBoxes;
        builder.BuildBoxes(newBoxes, nullptr);
        if (pass.AreOpenBoxesAllowed)
            RemoveIf(newBoxes, [this](const CSeparatorsBox& box) { return !isCompleteBox(box); });
        // It is enough that a separator overlaps a new box; it need not be one of its sides. Lines
        // that cross or lie inside a found box are therefore withdrawn as well.
        const auto isUsed = [&newBoxes](const CPageSeparator* separator) {
            return std::ranges::any_of(newBoxes,
                [separator](const CSeparatorsBox& box) { return DoRectsOverlap(box.Rect, separator->GetRect()); });
        };
        RemoveIf(blackSeparators, isUsed);
        RemoveIf(gradientSeparators, isUsed);
        boxes.Append(newBoxes);
    }
    // mergeDuplicateBoxes relies on this order to stop its search early.
    boxes.QuickSort([](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Top < b.Rect.Top; });
    mergeDuplicateBoxes();
}

// Whether all sides of the box are drawn. A missing one may be a line that was not taken for a separator.
bool CFlowChartsExtractor::isCompleteBox(const CSeparatorsBox& box) const {
    const bool hasLeft = !box.GetLeftSide().Separators.IsEmpty();
    const bool hasTop = !box.GetTopSide().Separators.IsEmpty();
    const bool hasRight = !box.GetRightSide().Separators.IsEmpty();
    const bool hasBottom = !box.GetBottomSide().Separators.IsEmpty();
    if (hasLeft && hasTop && hasRight && hasBottom)
        return true;
    // Lacking one vertical and one horizontal side, such as left and top, is too little to go by.
    if ((!hasLeft || !hasRight) && (!hasTop || !hasBottom))
        return false;
    // From here on isVertical is the direction of the missing side, and isAtStart tells whether it
    // is the left or top one.
    const bool isVertical = !hasLeft || !hasRight;
    const bool isAtStart = !hasLeft || !hasTop;
    // The search widens only across the missing side, by one text height each way.
    const CSRect reach = InflatedRect(box.Rect, isVertical ? textHeight : 0, isVertical ? 0 : textHeight);
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariants(*extractedObjects, reach, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    const CShortInterval across = GetExtentAcross(box.Rect, isVertical);
    const CShortInterval along = GetExtentAlong(box.Rect, isVertical);
    const int center = (across.Begin + across.End) / 2;
    // The line must lie in the right half of the box, at most 1 point off it, and run along more
    // than 80% of the side. For a side of 100 pixels an overlap of 81 is enough and 80 is not.
    return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
        const CShortInterval extent = GetExtentAcross(separator.GetRect(), isVertical);
        const CShortInterval length = GetExtentAlong(separator.GetRect(), isVertical);
        const int separatorCenter = (extent.Begin + extent.End) / 2;
        return (isAtStart ? separatorCenter <= center : separatorCenter >= center) &&
            CalculateGap(across.Begin, across.End, extent.Begin, extent.End) <= ConvertPointsToPixels(1, resolution) &&
            10 * (std::min(length.End, along.End) - std::max(length.Begin, along.Begin)) > 8 * along.Length();
    });
}

// Needs the boxes sorted by their top. The inner loop ends at the first box that starts more than
// the tolerance higher, as those before it start no lower.
void CFlowChartsExtractor::mergeDuplicateBoxes() {
    const int tolerance = ConvertPointsToPixels(6, resolution);
    for (int i = boxes.Size() - 1; i > 0; i--) {
        for (int j = i - 1; j >= 0 && boxes[j].Rect.Top >= boxes[i].Rect.Top - tolerance; j--) {
            if (!areDuplicates(boxes[i].Rect, boxes[j].Rect, tolerance))
                continue;
            // The earlier box takes in the later one. Its top is already the upper of the two, so
            // the union leaves the sort order intact. The grown box is compared again when the
            // outer loop comes to it, which lets chains of duplicates join.
            mergeBoxes(boxes[j], boxes[i]);
            boxes.DeleteAt(i);
            break;
        }
    }
}

// Line-framed boxes are judged by their surroundings alone, while those made of shade edges are
// also marked down by shadeQuality.
void CFlowChartsExtractor::removeCrowdedBoxes() {
    // The share computed below divides by the number of boxes.
    if (boxes.IsEmpty())
        return;
    const auto framedCount = std::ranges::count_if(boxes, isLineFramed);
    // The more boxes are framed by lines, the less a box of mere shades is worth, down to the
    // limit of 682. With 9 of 10 boxes unframed the share is 9/10.
    const CQuality shadeQuality = std::max(CQuality(682), CQuality(boxes.Size() - framedCount, boxes.Size()));
    RemoveIf(boxes, [&](const CSeparatorsBox& box) {
        const CQuality quality = isLineFramed(box) ? CQuality::BestQuality : shadeQuality;
        return quality * calculateIsolationQuality(box.Rect) < MinBoxQuality;
    });
}

// Takes the smallest white margin of the four sides, looking no further than 6 points. The result
// falls as this margin grows: a box with ink close to at least one side, as where a connector
// arrives, rates high, and one with white all round gets the floor.
CQuality CFlowChartsExtractor::calculateIsolationQuality(const CSRect& box) const {
    const int depth = ConvertPointsToPixels(6, resolution);
    const auto measure = [&](int sideInkLimit, int edgeInkLimit) {
        return std::min({MeasureHorizontalWhiteMargin(box, sideInkLimit, *extractedObjects, depth, true),
            MeasureHorizontalWhiteMargin(box, sideInkLimit, *extractedObjects, depth, false),
            MeasureVerticalWhiteMargin(box, edgeInkLimit, *extractedObjects, depth, true),
            MeasureVerticalWhiteMargin(box, edgeInkLimit, *extractedObjects, depth, false)});
    };
    // Ink so dense that even the generous limits are used up within a fifth of the depth settles
    // the matter at once. With a depth of 25 pixels that is a margin of 4 or less.
    if (5 * measure(box.Width() * depth / 2, box.Height() * depth / 2) < depth)
        return CQuality::BestQuality;
    const int inkLimit = ConvertPointsToPixels(1, resolution) * depth / 2;
    // The limit is now small, so thin strokes end the margin too. Up to half the depth the rating
    // is full, and it does not sink below 512.
    return std::max(CQuality(512), FallingQuality(measure(inkLimit, inkLimit), {depth / 2, depth}));
}

// The query returns whatever intersects the bounding rectangle, so isInArea has the last word.
// Outlines must pass the shape test as well; zones are tested for size later, in
// cleanUpCandidates.
void CFlowChartsExtractor::collectOutlinesAndZones() {
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), areaRect, outlines);
    RemoveIf(outlines, [this](const CWordFragment* word) { return !isOutline(*word) || !isInArea(word->GetRect()); });
    CollectObjectsIntersectingRect(extractedObjects->GetInvertedZones(), areaRect, zones);
    RemoveIf(zones, [this](const CInvertedZone* zone) { return !isInArea(zone->GetRect()); });
}

// Whether the word is a closed line, which has two runs in most rows and columns.
bool CFlowChartsExtractor::isOutline(const CWordFragment& word) const {
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    // A simple ring gives two runs in each column, so a width of 200 gives about 400; accepted are
    // 300 to 600. The slack allows for flat edges, which give one run, and for some content.
    const auto isOutlineSide = [](int runs, int size) { return runs >= (3 * size + 1) / 2 && runs <= 3 * size; };
    // The line of a ring is about twice width plus height long, so the ink limit of 6 points times
    // that sum means a mean thickness of about 3 points. The null check must stand before the
    // fields are read.
    return height >= 2 * textHeight && width >= 4 * textHeight && info != nullptr &&
        info->BlackPixels <= ConvertPointsToPixels(6, resolution) * (width + height) && info->Holes <= 5 &&
        isOutlineSide(info->ColumnRuns, width) && isOutlineSide(info->RowRuns, height);
}

// The steps build on each other. Small zones go first, so that they cannot condemn the box around
// them; then boxes are sorted out by means of the remaining zones; zones that still overlap a box
// go last, so that one shape does not become two elements.
void CFlowChartsExtractor::cleanUpCandidates() {
    const auto isSmall = [this](const CSRect& rect) { return std::min(rect.Width(), rect.Height()) < textHeight; };
    RemoveIf(outlines, [&](const CWordFragment* word) { return isSmall(word->GetRect()); });
    RemoveIf(zones, [&](const CInvertedZone* zone) { return isSmall(zone->GetRect()); });
    RemoveIf(boxes, [&](const CSeparatorsBox& box) {
        // A box around a much smaller zone is more than the outline of that zone. With a box of
        // 10000 pixels a zone of 4000 removes the box, whereas one of 6000 leaves it and is itself
        // removed below.
        const auto isSmallZoneInside = [&box](const CInvertedZone* zone) {
            return box.Rect.IncludesRect(zone->GetRect()) && zone->GetRect().Area() < box.Rect.Area() / 2;
        };
        return isSmall(box.Rect) || std::ranges::any_of(zones, isSmallZoneInside) || isCoveredByWord(box.Rect);
    });
    removeNestedBoxes();
    RemoveIf(zones, [this](const CInvertedZone* zone) {
        return std::ranges::any_of(
            boxes, [zone](const CSeparatorsBox& box) { return DoRectsOverlap(box.Rect, zone->GetRect()); });
    });
}

// Whether a part of a larger word covers the box.
bool CFlowChartsExtractor::isCoveredByWord(const CSRect& box) const {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), box, words);
    return std::ranges::any_of(words, [&box](const CWordFragment* word) {
        const long long common = IntersectRects(word->GetRect(), box).Area();
        // The word must cover over 40% of the box and stick out by more than 5% of the box's area.
        // For a box of 1000 pixels that is over 400 inside and over 50 outside, so text that fits
        // into its box does no harm.
        return isText(word) && 5 * common > 2 * box.Area() && 20 * (word->GetRect().Area() - common) > box.Area();
    });
}

// Removes boxes in others: of a double outline only the larger box stays.
void CFlowChartsExtractor::removeNestedBoxes() {
    const int tolerance = textHeight / 4;
    const auto isNested = [tolerance](const CSRect& a, const CSRect& b) {
        return InflatedRect(a, tolerance).IncludesRect(b) || InflatedRect(b, tolerance).IncludesRect(a);
    };
    // Starting at -1 forces a first round, and rounds repeat until one removes nothing.
    for (int count = -1; count != boxes.Size();) {
        count = boxes.Size();
        for (int i = boxes.Size() - 1; i > 0; i--) {
            for (int j = i - 1; j >= 0; j--) {
                if (!isNested(boxes[i].Rect, boxes[j].Rect))
                    continue;
                const bool isFirstLarger = boxes[i].Rect.Area() > boxes[j].Rect.Area();
                const int larger = isFirstLarger ? i : j;
                const int smaller = isFirstLarger ? j : i;
                // Text between the two outlines shows that the larger box has content of its own,
                // so both stay.
                if (hasWordBetween(boxes[larger].Rect, boxes[smaller].Rect))
                    continue;
                boxes.DeleteAt(smaller);
                // Box i is gone, so there is nothing left to compare with the remaining j.
                if (smaller == i)
                    break;
                // The deleted box stood before box i, which moves down by one: with i = 5 and j =
                // 2 the box is now at 4, and the search goes on at j = 1.
                i--;
            }
        }
    }
}

bool CFlowChartsExtractor::hasWordBetween(const CSRect& larger, const CSRect& smaller) const {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), larger, words);
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        // A word that straddles the edge of the smaller box counts as between, since it is not
        // wholly inside.
        return isText(word) && larger.IncludesRect(word->GetRect()) && !smaller.IncludesRect(word->GetRect());
    });
}

}
