#include "Finders/Pictures/Building/PictureBuilderHypotheses.h"

#include <algorithm>
#include <IntervalTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CHypothesis = CPictureBuilderHypothesis;

constexpr int MaxGapToSize = 8; // of the material
constexpr int MinSizeToLineHeight = 3; // of a part that grows among obstacles
constexpr int SmallAreaPart = 6; // of a square as high as a line
constexpr int MaxTextPart = 16; // of the area that two pictures take up together

// Tiles of one picture, in pixels
constexpr int MaxTileGap = 1;
constexpr int MaxTileShift = 2;

bool isHorizontal(int side) {
    return side == PS_Left || side == PS_Right;
}

bool haveCommonColumns(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Left, a.Right}, {b.Left, b.Right}) > 0;
}
bool haveCommonRows(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Top, a.Bottom}, {b.Top, b.Bottom}) > 0;
}

bool reachesBeyondSide(const CSRect& rect, const CSRect& part, int side) {
    switch (side) {
    case PS_Left:
        return rect.Left < part.Left && haveCommonRows(rect, part);
    case PS_Top:
        return rect.Top < part.Top && haveCommonColumns(rect, part);
    case PS_Right:
        return rect.Right > part.Right && haveCommonRows(rect, part);
    default:
        return rect.Bottom > part.Bottom && haveCommonColumns(rect, part);
    }
}

int getGapAlong(const CSRect& a, const CSRect& b, int side) {
    return isHorizontal(side) ? CalculateHorzGap(a, b) : CalculateVertGap(a, b);
}

// Whether there is a part between this one and the rectangle.
bool hasNearerPart(const CHypothesis& hypothesis, const CSRect& part, const CSRect& rect, int side) {
    const int gap = getGapAlong(part, rect, side);
    return std::ranges::any_of(hypothesis.Parts, [&](const CSRect& other) {
        const bool isBeside = isHorizontal(side) ? haveCommonRows(other, rect) : haveCommonColumns(other, rect);
        return isBeside && getGapAlong(other, rect, side) < gap;
    });
}

// Answers the rectangle, stretched to touch the part.
CSRect makeBridge(const CSRect& rect, const CSRect& part, int side) {
    CSRect bridge = rect;
    switch (side) {
    case PS_Left:
        bridge.Right = std::max(rect.Right, part.Left);
        break;
    case PS_Top:
        bridge.Bottom = std::max(rect.Bottom, part.Top);
        break;
    case PS_Right:
        bridge.Left = std::min(rect.Left, part.Right);
        break;
    default:
        bridge.Top = std::min(rect.Top, part.Bottom);
    }
    return bridge;
}

bool isNear(int a, int b, int distance) {
    return std::abs(a - b) <= distance;
}
bool touches(const CSRect& a, const CSRect& b) {
    return a.Left <= b.Right && b.Left <= a.Right && a.Top <= b.Bottom && b.Top <= a.Bottom;
}
bool isAdjacentTile(const CSRect& picture, const CSRect& tile, int side) {
    if (!touches(picture, tile))
        return false;
    if (isHorizontal(side)) {
        const bool isTouching = side == PS_Left ? isNear(picture.Left, tile.Right, MaxTileGap)
                                                : isNear(picture.Right, tile.Left, MaxTileGap);
        return isTouching && isNear(picture.Top, tile.Top, MaxTileShift) &&
            isNear(picture.Bottom, tile.Bottom, MaxTileShift);
    }
    const bool isTouching =
        side == PS_Top ? isNear(picture.Top, tile.Bottom, MaxTileGap) : isNear(picture.Bottom, tile.Top, MaxTileGap);
    return isTouching && isNear(picture.Left, tile.Left, MaxTileShift) &&
        isNear(picture.Right, tile.Right, MaxTileShift);
}

// Checks whether the picture may grow by the material. Pictures of the source document grow by their tiles alone, and
// others never by such tiles.
TPictureGrowth checkTile(const CHypothesis& hypothesis, const CPictureMaterial& material, int side) {
    Kst::CHashTable<const Sidelo::IDocumentImage*> images;
    if (material.Word != nullptr)
        material.Word->AddXPicturesTo(images);
    if (hypothesis.XPictures.IsEmpty() != images.IsEmpty())
        return PG_Never;
    return images.IsEmpty() || isAdjacentTile(hypothesis.Rect, material.Area->GetRect(), side) ? PG_Possible
                                                                                               : PG_NotNow;
}

bool isFilledByText(const CHypothesis& first, const CHypothesis& second, const CWordFragments& words) {
    const CSRect rect = UniteRects(first.Rect, second.Rect);
    auto found = words.FindInRect(rect);
    long long textArea = 0;
    for (const CWordFragment* word : found) {
        const long long outside = IntersectRects(word->GetRect(), rect).Area() -
            IntersectRects(word->GetRect(), first.Rect).Area() - IntersectRects(word->GetRect(), second.Rect).Area();
        textArea += std::max(outside, 0LL);
    }
    return MaxTextPart * textArea > rect.Area();
}

}

CPictureBuilderHypothesis::CPictureBuilderHypothesis(const Kst::CArray<CSRect>& rects) {
    for (const CSRect& rect : rects)
        AddPart(rect);
}

void CPictureBuilderHypothesis::AddPart(const CSRect& rect) {
    for (int side = 0; side < PS_Count; side++)
        PendingSides.Include(Parts.Size() * PS_Count + side);
    Parts.Add(rect);
    Rect.UnionRect(rect);
}

void CPictureBuilderHypothesis::ReplacePart(int index, const CSRect& rect) {
    const CSRect& old = Parts[index];
    const bool isChanged[PS_Count] = {
        rect.Left != old.Left, rect.Top != old.Top, rect.Right != old.Right, rect.Bottom != old.Bottom};
    for (int side = 0; side < PS_Count; side++) {
        const int opposite = (side + 2) % PS_Count;
        for (int i = 0; i < PS_Count; i++) {
            if (isChanged[side] && i != opposite)
                PendingSides.Include(index * PS_Count + i);
        }
    }
    Parts[index] = rect;
    Rect.UnionRect(rect);
}

bool CPictureBuilderHypothesis::HasInside(const CSRect& rect) const {
    return !Parts.IsEmpty() && Rect.IncludesRect(rect) &&
        (rect.IsEmpty() || std::ranges::any_of(Parts, [&rect](const CSRect& part) { return part.IncludesRect(rect); }));
}

const Sidelo::IDocumentImage* GetSingleXPictureImage(const CWordFragment& word) {
    const CXObjectInfo* const info = word.GetXObjectInfo();
    if (!word.IsXPicture() || info == nullptr || info->Size() != 1)
        return nullptr;
    const auto* const image = Kst::TryCast<const CXRasterImageObjectInfo>((*info)[0]);
    return image == nullptr ? nullptr : image->GetImage();
}

CPictureBuilderHypothesesContext::CPictureBuilderHypothesesContext(
    const Kst::CArray<CSRect>& boxes, const Kst::CArray<const CRectangularArea*>& obstacles, int lineHeight)
    : boxes(boxes), lineHeight(lineHeight) {
    for (const CRectangularArea* obstacle : obstacles) {
        if (!obstacle->GetRect().IsEmpty())
            this->obstacles.AddObject(obstacle);
    }
}

bool CPictureBuilderHypothesesContext::IsFree(const CSRect& rect) const {
    return !HasObjectIntersectingRect(obstacles, rect);
}
bool CPictureBuilderHypothesesContext::IsFree(const Image::IRegion& region) const {
    return !obstacles.HasAreaInRect(CSRect(region.GetBoundingRect()),
        [&region](const CRectangularArea& obstacle) { return region.IntersectsRect(obstacle.GetRect()); });
}

bool CPictureBuilderHypothesesContext::CanMerge(
    const CHypothesis& first, const CHypothesis& second, const CWordFragments& words) const {
    if (!DoRectsOverlap(first.Rect, second.Rect))
        return false;
    const bool doPartsOverlap = std::ranges::any_of(first.Parts, [&second](const CSRect& part) {
        return DoRectsOverlap(part, second.Rect) &&
            std::ranges::any_of(second.Parts, [&part](const CSRect& other) { return DoRectsOverlap(part, other); });
    });
    return doPartsOverlap &&
        ((first.XPictures.IsEmpty() && second.XPictures.IsEmpty()) || !isFilledByText(first, second, words));
}

void CPictureBuilderHypothesesContext::Merge(CHypothesis& target, const CHypothesis& source) const {
    const int oldPartsCount = target.Parts.Size();
    for (const CSRect& part : source.Parts) {
        int index = 0;
        while (index < oldPartsCount &&
            !(DoRectsOverlap(target.Parts[index], part) && IsFree(UniteRects(target.Parts[index], part))))
            index++;
        if (index < oldPartsCount)
            target.ReplacePart(index, UniteRects(target.Parts[index], part));
        else
            target.AddPart(part);
    }
}

TPictureGrowth CPictureBuilderHypothesesContext::CheckGrowth(
    const CHypothesis& hypothesis, const CPictureMaterial& material, int sideIndex) const {
    const int side = sideIndex % PS_Count;
    const CSRect& part = hypothesis.Parts[sideIndex / PS_Count];
    const CSRect& rect = material.Area->GetRect();
    const TPictureGrowth tileGrowth = checkTile(hypothesis, material, side);
    if (tileGrowth != PG_Possible)
        return tileGrowth;
    const int gap = std::max(CalculateHorzGap(part, rect), CalculateVertGap(part, rect));
    if (!hypothesis.PendingSides.Has(sideIndex) || !reachesBeyondSide(rect, part, side) ||
        gap > MaxGapToSize * std::max(rect.Width(), rect.Height()))
        return PG_NotNow;
    if (!isInSameBoxes(part, rect))
        return PG_Never;
    if (!IsFree(UniteRects(part, rect)) && hasNearerPart(hypothesis, part, rect, side))
        return PG_NotNow;

    const CSRect bridge = makeBridge(rect, part, side);
    if (bridge.IsEmpty())
        return PG_NotNow;
    if (!IsFree(bridge))
        return PG_Never;
    const CSRect newPart = fitAmongObstacles(bridge, UniteRects(part, bridge));
    return std::min(newPart.Width(), newPart.Height()) >= MinSizeToLineHeight * lineHeight ? PG_Possible : PG_Never;
}

bool CPictureBuilderHypothesesContext::Grow(
    CHypothesis& hypothesis, const CPictureMaterial& material, int sideIndex) const {
    const int partIndex = sideIndex / PS_Count;
    const CSRect part = hypothesis.Parts[partIndex];
    const CSRect whole = UniteRects(part, material.Area->GetRect());
    if (IsFree(whole)) {
        hypothesis.ReplacePart(partIndex, whole);
        return whole != part;
    }
    const CSRect bridge = makeBridge(material.Area->GetRect(), part, sideIndex % PS_Count);
    const CSRect newPart = fitAmongObstacles(bridge, UniteRects(part, bridge));
    hypothesis.AddPart(newPart);
    hypothesis.ReplacePart(partIndex, fitAmongObstacles(part, UniteRects(part, newPart)));
    const Sidelo::IDocumentImage* const image =
        material.Word == nullptr ? nullptr : GetSingleXPictureImage(*material.Word);
    if (image != nullptr)
        hypothesis.XPictures.Add(image);
    return true;
}

// Whether the part and the rectangle lie in the same boxes. Specks must lie in one.
bool CPictureBuilderHypothesesContext::isInSameBoxes(const CSRect& part, const CSRect& rect) const {
    const bool isSmall = rect.Area() * SmallAreaPart < static_cast<long long>(lineHeight) * lineHeight;
    if (isSmall && std::ranges::none_of(boxes, [&rect](const CSRect& box) { return box.IncludesRect(rect); }))
        return false;
    return std::ranges::all_of(
        boxes, [&](const CSRect& box) { return box.IncludesRect(part) == box.IncludesRect(rect); });
}

// Cuts the outer rectangle at the obstacles; the inner one, which must be free, stays whole.
CSRect CPictureBuilderHypothesesContext::fitAmongObstacles(const CSRect& inner, const CSRect& outer) const {
    Kst::Check(IsFree(inner));
    CAreasList found;
    obstacles.FindAreasInRect(outer, found);
    CSRect result = outer;
    for (const CRectangularArea* area : found) {
        const CSRect& obstacle = area->GetRect();
        if (!DoRectsOverlap(obstacle, result))
            continue;
        if (obstacle.Right <= inner.Left)
            result.Left = obstacle.Right;
        else if (obstacle.Bottom <= inner.Top)
            result.Top = obstacle.Bottom;
        else if (obstacle.Left >= inner.Right)
            result.Right = obstacle.Left;
        else if (obstacle.Top >= inner.Bottom)
            result.Bottom = obstacle.Top;
    }
    Kst::Check(!inner.IsEmpty() && result.IncludesRect(inner) && IsFree(result));
    return result;
}

}
