/*
 * Joins separators that lie in an area into longer lines and makes boxes of the lines. The Add
 * methods sort the separators by direction into two arrays. BuildBoxes turns these into lines, has
 * boxes searched among them and passes the boxes through the filters that the parameters ask for;
 * when boxes are built from corners, the separators go to another builder instead. The arrays stay
 * as they are, so boxes can be built repeatedly.
 */
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Separators/CornersSeparatorsBoxesBuilder.h"
#include "Finders/Separators/SeparatorsBoxesBuildingParams.h"
#include "Finders/Separators/SeparatorsBoxesFilters.h"
#include "Finders/Separators/SeparatorsBoxesSearch.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MaxLength = USHRT_MAX; // pixels; more than a page is long, whatever the parameters say

// Answers the shape of the separator, or null. Only a rule has one.
const Image::IRegion* getFreeShape(const CBlackSeparator& separator) {
    // A rule with a free shape need not fill its rectangle, so it is measured by its region.
    return separator.HasFreeShape() ? separator.GetOwnRegion() : nullptr;
}
const Image::IRegion* getFreeShape(const CPageSeparator&) {
    return nullptr;
}

// The maps work with the addresses they get, so the obstacles have to outlive the builder.
void fillMap(const CSeparatorsBoxesBuilder::CObstacles& objects, CRectangularAreasMapBody& map) {
    map.SetEstimatedObjectsCount(objects.Size());
    for (const CRectangularArea* object : objects)
        map.AddObject(object);
}

}

// Separators of one direction by place, as long as no line has taken them.
class CSeparatorsBoxesBuilder::CFreeSeparators {
public:
    explicit CFreeSeparators(const Kst::CArray<CSeparatorVariant>& separators)
        : separators(separators), map(separators.Size()) {
        isTaken.SetSize(separators.Size());
        // The buffer is made large enough beforehand because the map gets the addresses of the
        // elements. If the array had to grow, they would move, and both the map and the index
        // computed in FindLast would go wrong.
        areas.SetBufferSize(separators.Size());
        for (const CSeparatorVariant& separator : separators) {
            areas.Add(CRectangularArea(separator.GetRect()));
            map.AddObject(&areas.Last());
        }
    }

    // Answers false when it was taken before.
    bool Take(int index) {
        const bool wasTaken = isTaken[index];
        isTaken[index] = true;
        return !wasTaken;
    }

    // Finds the last one before `end` that lies in reach and fits; -1: none.
    template <class TFits> int FindLast(const CSRect& reach, int end, const TFits& fits) const {
        Kst::CFastArray<const CRectangularArea*, 32> found;
        map.FindAreasInRect(reach, found);
        for (int i = found.Size() - 1; i >= 0; i--) {
            // The map gives back the addresses that it got, so the offset from the start of the
            // array is the separator's index.
            const int index = static_cast<int>(found[i] - areas.begin());
            if (index < end && !isTaken[index] && fits(separators[index]))
                return index;
        }
        return -1;
    }

private:
    const Kst::CArray<CSeparatorVariant>& separators;
    Kst::CArray<bool> isTaken;
    Kst::CArray<CRectangularArea> areas;
    CRectangularAreasMapBody map;
};

CSeparatorsBoxesBuilder::CSeparatorsBoxesBuilder(
    const Image::IRegion* area, int resolution, const CObstacles& vertObstacles, const CObstacles& horzObstacles)
    : params(new CSeparatorsBoxesBuildingParams),
      area(area),
      areaRect(area->GetBoundingRect()),
      resolution(resolution) {
    fillMap(horzObstacles, obstacles[false]);
    fillMap(vertObstacles, obstacles[true]);
}

CSeparatorsBoxesBuilder::~CSeparatorsBoxesBuilder() = default;

void CSeparatorsBoxesBuilder::SetParams(const ISeparatorsBoxesBuildingParams& newParams) {
    params = newParams.Clone();
}

void CSeparatorsBoxesBuilder::AddBlackSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
    addSeparators(extractedObjects.GetHorzBlackSeparators(), isInsideOnly);
    addSeparators(extractedObjects.GetVertBlackSeparators(), isInsideOnly);
}

void CSeparatorsBoxesBuilder::AddDottedSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
    addSeparators(extractedObjects.GetHorzDottedSeparators(), isInsideOnly);
    addSeparators(extractedObjects.GetVertDottedSeparators(), isInsideOnly);
}

void CSeparatorsBoxesBuilder::AddGradientSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
    addSeparators(extractedObjects.GetHorzGradientSeparators(), isInsideOnly);
    addSeparators(extractedObjects.GetVertGradientSeparators(), isInsideOnly);
}

template <class T>
void CSeparatorsBoxesBuilder::addSeparators(const CRectangularObjectsContainer<T>& container, bool isInsideOnly) {
    Kst::CArray<const T*> found;
    container.GetObjectsIntersectingRect(areaRect, found);
    for (const T* separator : found) {
        const Image::IRegion* const shape = getFreeShape(*separator);
        const CSRect& rect = separator->GetRect();
        // The container has compared rectangles with the area's bounding one, but the area may
        // have another shape, so it is asked itself. Whatever passes still has to lie in it by
        // half, as addSeparator demands.
        const bool isTaken = isInsideOnly ? areaRect.IncludesRect(rect) &&
                (shape != nullptr ? area->ContainsRegion(*shape) : area->ContainsRect(rect))
                                          : (shape != nullptr ? area->Intersects(*shape) : area->IntersectsRect(rect));
        if (isTaken)
            addSeparator(separator, shape);
    }
}

void CSeparatorsBoxesBuilder::AddBlackSeparator(const CBlackSeparator* separator) {
    Kst::Check(separator != nullptr);
    addSeparator(separator, getFreeShape(*separator));
}

void CSeparatorsBoxesBuilder::AddDottedSeparator(const CDottedSeparator* separator) {
    addSeparator(separator, nullptr);
}

void CSeparatorsBoxesBuilder::AddGradientSeparator(const CGradientSeparator* separator) {
    addSeparator(separator, nullptr);
}

void CSeparatorsBoxesBuilder::AddSeparatorVariant(const CSeparatorVariant& separator) {
    Kst::Check(!separator.IsEmpty() && !separator.IsWhite());
    addSeparator(separator, separator.IsBlack() ? getFreeShape(*separator.GetBlackSeparator()) : nullptr);
}

void CSeparatorsBoxesBuilder::addSeparator(const CSeparatorVariant& separator, const Image::IRegion* freeShape) {
    const CSRect& rect = separator.GetRect();
    if (!DoRectsOverlap(rect, areaRect))
        return;
    const long long size = freeShape != nullptr ? freeShape->GetArea() : rect.Area();
    // At least half of the pixels have to lie in the area. A rule of 300 by 4 pixels has 1200, so
    // 600 are enough and 599 are not. A separator without pixels is dropped.
    const long long coveredSize =
        freeShape != nullptr ? area->GetCommonArea(*freeShape) : area->GetPixelCountInRect(rect);
    if (size > 0 && 2 * coveredSize >= size)
        separators[separator.IsVertical()].Add(separator);
}

void CSeparatorsBoxesBuilder::BuildBoxes(
    Kst::CArray<CSeparatorsBox>& boxes, Kst::CPointerArray<CSeparatorsBoxSide>* lines) {
    boxes.DeleteAll();
    const int distance = toPixels(params->GetSeparatorsDistance());
    // This way ends here: the filters below are not applied, and `lines` is left as it was.
    if (params->IsBuiltFromCorners()) {
        CCornersSeparatorsBoxesBuilder(
            separators[false], separators[true], distance, toPixels(params->GetCornersDistance()))
            .BuildBoxes(boxes);
        return;
    }

    Kst::CPointerArray<CSeparatorsBoxSide> horzLines;
    Kst::CPointerArray<CSeparatorsBoxSide> vertLines;
    const bool areOpenBoxesAllowed = params->AreOpenBoxesAllowed();
    // A closed box needs two lines in each direction, an open one may do with one. With too few
    // horizontal lines the vertical ones are not even made, and `lines` gets the horizontal ones
    // alone.
    const int minLinesCount = areOpenBoxesAllowed ? 1 : 2;
    makeLines(false, distance, horzLines);
    if (horzLines.Size() >= minLinesCount)
        makeLines(true, distance, vertLines);
    if (vertLines.Size() >= minLinesCount) {
        CSeparatorsBoxesSearch(horzLines, vertLines, distance).FindBoxes(areOpenBoxesAllowed, boxes);
        // Completing comes first, so that size and overlaps are judged on the completed boxes.
        if (areOpenBoxesAllowed)
            CompleteOpenBoxes(separators[false], separators[true], resolution, boxes);

        if (params->GetMinBoxWidth() != 0 || params->GetMinBoxHeight() != 0)
            RemoveSmallBoxes(toPixels(params->GetMinBoxWidth()), toPixels(params->GetMinBoxHeight()), boxes);
        // Crossed boxes go before the overlaps are looked at; otherwise a crossed box could push
        // out an uncrossed one and then vanish itself.
        if (!params->AreCrossedBoxesKept())
            RemoveCrossedBoxes(horzLines, vertLines, distance, boxes);
        if (!params->AreConflictingBoxesKept()) {
            RemoveOverlappingBoxes(boxes);
            RemoveBoxesWithSharedSeparators(boxes);
        }
    }
    if (lines != nullptr) {
        lines->AppendAllFrom(horzLines);
        lines->AppendAllFrom(vertLines);
    }
}

int CSeparatorsBoxesBuilder::toPixels(const Kst::rational& points) const {
    // The limit keeps sums of a coordinate and a distance far from overflowing an int.
    return std::min(ConvertPointsToPixels(points, resolution), MaxLength);
}

// Makes lines of separators: each one that is not part of a line yet begins one and takes in what goes on from it.
void CSeparatorsBoxesBuilder::makeLines(
    bool isVertical, int distance, Kst::CPointerArray<CSeparatorsBoxSide>& lines) const {
    CFreeSeparators freeSeparators(separators[isVertical]);
    for (int i = 0; i < separators[isVertical].Size(); i++) {
        if (!freeSeparators.Take(i))
            continue;
        auto* const line = new CSeparatorsBoxSide;
        lines.Add(line);
        line->Separators.Add(separators[isVertical][i]);
        line->Rect = separators[isVertical][i].GetRect();
        // Repeats until a whole pass joins nothing, as a line that has grown may reach pieces that
        // it missed before.
        while (joinToLine(freeSeparators, isVertical, distance, *line)) {}
    }
    lines.QuickSort([isVertical](const CSeparatorsBoxSide* a, const CSeparatorsBoxSide* b) {
        if (isVertical)
            return a->Rect.Left != b->Rect.Left ? a->Rect.Left < b->Rect.Left : a->Rect.Top < b->Rect.Top;
        return a->Rect.Top != b->Rect.Top ? a->Rect.Top < b->Rect.Top : a->Rect.Left < b->Rect.Left;
    });
}

// Joins separators to the line. They are looked at from the last to the first, and the line grows meanwhile: those that
// could be reached only afterwards wait for the next call.
bool CSeparatorsBoxesBuilder::joinToLine(
    CFreeSeparators& freeSeparators, bool isVertical, int distance, CSeparatorsBoxSide& line) const {
    bool hasJoined = false;
    // `last` falls with each piece found, so a pass comes to an end. With distance 10, pieces 0 to
    // 100, 105 to 200 and 205 to 300 and a line begun with the first, the reach ends at 110: the
    // third is passed over and the second joins. The next pass reaches 210 and takes the third.
    for (int last = separators[isVertical].Size(); last > 0;) {
        const CSRect reach = InflatedRect(line.Rect, isVertical ? 0 : distance, isVertical ? distance : 0);
        last = freeSeparators.FindLast(reach, last, [&](const CSeparatorVariant& separator) {
            return canJoin(line.Rect, separator.GetRect(), isVertical, distance);
        });
        if (last < 0)
            break;
        freeSeparators.Take(last);
        line.Separators.Add(separators[isVertical][last]);
        // The rectangle grows across the line too, so a slightly slanting rule can be followed
        // from piece to piece.
        line.Rect.UnionRect(separators[isVertical][last].GetRect());
        hasJoined = true;
    }
    return hasJoined;
}

bool CSeparatorsBoxesBuilder::canJoin(const CSRect& a, const CSRect& b, bool isVertical, int distance) const {
    const int horzDistance = isVertical ? 0 : distance;
    const int vertDistance = isVertical ? distance : 0;
    // Across the line the two have to overlap; along it the gap has to be smaller than the
    // distance. For a horizontal line that ends at 100 and distance 10, a piece beginning at 109
    // can join and one at 110 cannot.
    if (a.Left - horzDistance >= b.Right || b.Left >= a.Right + horzDistance || a.Top - vertDistance >= b.Bottom ||
        b.Top >= a.Bottom + vertDistance)
        return false;
    const int maxLeft = std::max(a.Left, b.Left);
    const int maxTop = std::max(a.Top, b.Top);
    const int minRight = std::min(a.Right, b.Right);
    const int minBottom = std::min(a.Bottom, b.Bottom);
    // The stretch between the two, in the rows or columns that they share. For 0 to 100 in rows 10
    // to 14 and 106 to 200 in rows 12 to 16 it is 100 to 106 in rows 12 to 14.
    const CSRect gap =
        isVertical ? CSRect(maxLeft, minBottom, minRight, maxTop) : CSRect(minRight, maxTop, maxLeft, minBottom);
    return !HasObjectIntersectingRect(obstacles[isVertical], gap);
}

}
