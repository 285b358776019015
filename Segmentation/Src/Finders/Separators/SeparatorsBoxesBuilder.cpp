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

// Only a rule has a shape.
const Image::IRegion* getFreeShape(const CBlackSeparator& separator) {
    return separator.HasFreeShape() ? separator.GetOwnRegion() : nullptr;
}
const Image::IRegion* getFreeShape(const CPageSeparator&) {
    return nullptr;
}

void fillMap(const CSeparatorsBoxesBuilder::CObstacles& objects, CRectangularAreasMapBody& map) {
    map.SetEstimatedObjectsCount(objects.Size());
    for (const CRectangularArea* object : objects)
        map.AddObject(object);
}

}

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

void CSeparatorsBoxesBuilder::AddKind1Separators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
    addSeparators(extractedObjects.GetHorzBlackSeparators(), isInsideOnly);
    addSeparators(extractedObjects.GetVertBlackSeparators(), isInsideOnly);
}

void CSeparatorsBoxesBuilder::AddKind2Separators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
    addSeparators(extractedObjects.GetHorzDottedSeparators(), isInsideOnly);
    addSeparators(extractedObjects.GetVertDottedSeparators(), isInsideOnly);
}

void CSeparatorsBoxesBuilder::AddKind3Separators(bool isInsideOnly, const IExtractedObjects& extractedObjects) {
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
        const bool isTaken = isInsideOnly ? areaRect.IncludesRect(rect) &&
                (shape != nullptr ? area->ContainsRegion(*shape) : area->ContainsRect(rect))
                                          : (shape != nullptr ? area->Intersects(*shape) : area->IntersectsRect(rect));
        if (isTaken)
            addSeparator(separator, shape);
    }
}

void CSeparatorsBoxesBuilder::AddKind1Separator(const CBlackSeparator* separator) {
    Kst::Check(separator != nullptr);
    addSeparator(separator, getFreeShape(*separator));
}

void CSeparatorsBoxesBuilder::AddKind2Separator(const CDottedSeparator* separator) {
    addSeparator(separator, nullptr);
}

void CSeparatorsBoxesBuilder::AddKind3Separator(const CGradientSeparator* separator) {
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
    const long long coveredSize =
        freeShape != nullptr ? area->GetCommonArea(*freeShape) : area->GetPixelCountInRect(rect);
    if (size > 0 && 2 * coveredSize >= size)
        separators[separator.IsVertical()].Add(separator);
}

void CSeparatorsBoxesBuilder::BuildBoxes(
    Kst::CArray<CSeparatorsBox>& boxes, Kst::CPointerArray<CSeparatorsBoxSide>* lines) {
    boxes.DeleteAll();
    const int distance = toPixels(params->GetSeparatorsDistance());
    if (params->IsBuiltFromCorners()) {
        CCornersSeparatorsBoxesBuilder(
            separators[false], separators[true], distance, toPixels(params->GetCornersDistance()))
            .BuildBoxes(boxes);
        return;
    }

    Kst::CPointerArray<CSeparatorsBoxSide> horzLines;
    Kst::CPointerArray<CSeparatorsBoxSide> vertLines;
    const bool areOpenBoxesAllowed = params->AreOpenBoxesAllowed();
    const int minLinesCount = areOpenBoxesAllowed ? 1 : 2;
    makeLines(false, distance, horzLines);
    if (horzLines.Size() >= minLinesCount)
        makeLines(true, distance, vertLines);
    if (vertLines.Size() >= minLinesCount) {
        CSeparatorsBoxesSearch(horzLines, vertLines, distance).FindBoxes(areOpenBoxesAllowed, boxes);
        if (areOpenBoxesAllowed)
            CompleteOpenBoxes(separators[false], separators[true], resolution, boxes);

        if (params->GetMinBoxWidth() != 0 || params->GetMinBoxHeight() != 0)
            RemoveSmallBoxes(toPixels(params->GetMinBoxWidth()), toPixels(params->GetMinBoxHeight()), boxes);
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
    return std::min(ConvertPointsToPixels(points, resolution), MaxLength);
}

void CSeparatorsBoxesBuilder::makeLines(
    bool isVertical, int distance, Kst::CPointerArray<CSeparatorsBoxSide>& lines) const {
    for (const CSeparatorVariant& separator : separators[isVertical]) {
        auto* const line = new CSeparatorsBoxSide;
        lines.Add(line);
        line->Separators.Add(separator);
        line->Rect = separator.GetRect();
    }
    for (int i = 0; i < lines.Size(); i++) {
        while (joinToLine(i, isVertical, distance, lines)) {}
    }
    lines.QuickSort([isVertical](const CSeparatorsBoxSide* a, const CSeparatorsBoxSide* b) {
        if (isVertical)
            return a->Rect.Left != b->Rect.Left ? a->Rect.Left < b->Rect.Left : a->Rect.Top < b->Rect.Top;
        return a->Rect.Top != b->Rect.Top ? a->Rect.Top < b->Rect.Top : a->Rect.Left < b->Rect.Left;
    });
}

// The line grows while later ones are looked at; those that could be reached only afterwards wait for the next call.
bool CSeparatorsBoxesBuilder::joinToLine(
    int index, bool isVertical, int distance, Kst::CPointerArray<CSeparatorsBoxSide>& lines) const {
    CSeparatorsBoxSide& line = *lines[index];
    const int oldSize = lines.Size();
    for (int i = lines.Size() - 1; i > index; i--) {
        if (!canJoin(line.Rect, lines[i]->Rect, isVertical, distance))
            continue;
        line.Separators.Append(lines[i]->Separators);
        line.Rect.UnionRect(lines[i]->Rect);
        lines.DeleteAt(i);
    }
    return lines.Size() < oldSize;
}

bool CSeparatorsBoxesBuilder::canJoin(const CSRect& a, const CSRect& b, bool isVertical, int distance) const {
    const int horzDistance = isVertical ? 0 : distance;
    const int vertDistance = isVertical ? distance : 0;
    if (a.Left - horzDistance >= b.Right || b.Left >= a.Right + horzDistance || a.Top - vertDistance >= b.Bottom ||
        b.Top >= a.Bottom + vertDistance)
        return false;
    const int maxLeft = std::max(a.Left, b.Left);
    const int maxTop = std::max(a.Top, b.Top);
    const int minRight = std::min(a.Right, b.Right);
    const int minBottom = std::min(a.Bottom, b.Bottom);
    const CSRect gap =
        isVertical ? CSRect(maxLeft, minBottom, minRight, maxTop) : CSRect(minRight, maxTop, maxLeft, minBottom);
    return !HasObjectIntersectingRect(obstacles[isVertical], gap);
}

}
