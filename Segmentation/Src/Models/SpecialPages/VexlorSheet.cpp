/*
 * Finds the frame and the ruled tables of a drawn sheet from its separators. The content rectangle
 * sets the scale by which boxes are accepted as frames; one of these is selected by the tables it
 * holds, and its rules are then grouped into grids. Selecting a frame and finding its grids share
 * the same collecting and grouping of rules, the first over several frames, the second over one.
 * The order is FindContentRect, FindFrames, SelectFrame, FindGrids, since the later ones take what
 * the earlier ones answer.
 */
#include "Models/SpecialPages/VexlorSheet.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <SeparatorsCorner.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Lengths in points.
constexpr int MaxFrameGap = 20;
constexpr int Tolerance = 2;
constexpr int EdgeTolerance = 8;
constexpr int MinRuleLength = 30;

const Kst::rational MinDrawnShare(85, 100); // of the outline of a frame
constexpr int MinGridRules = 10;

template <class T>
void uniteObjects(const CRectangularObjectsContainer<T>& container, const CSRect& areaRect, CSRect& rect) {
    Kst::CFastArray<const T*, 256> objects;
    container.GetObjectsIntersectingRect(areaRect, objects);
    for (const T* object : objects) {
        // The container is asked for what intersects the area, so an object that crosses the
        // area's border is found too; it is dropped here and does not widen the rectangle.
        if (areaRect.IncludesRect(object->GetRect()))
            rect.UnionRect(object->GetRect());
    }
}

}

// Keeps references to the area and the extracted objects, so both must outlive the finder.
CVexlorSheetFinder::CVexlorSheetFinder(const Image::IRegion& area, const IExtractedObjects& extractedObjects)
    : area(area), areaRect(area.GetBoundingRect()), extractedObjects(extractedObjects) {
}

int CVexlorSheetFinder::toPixels(int points) const {
    return ConvertPointsToPixels(points, extractedObjects.GetResolution());
}

CSRect CVexlorSheetFinder::FindContentRect() const {
    CSRect rect;
    uniteObjects(extractedObjects.GetWordFragments(), areaRect, rect);
    uniteObjects(extractedObjects.GetHorzBlackSeparators(), areaRect, rect);
    uniteObjects(extractedObjects.GetVertBlackSeparators(), areaRect, rect);
    uniteObjects(extractedObjects.GetExtraRasterComponents(), areaRect, rect);
    return rect;
}

CVexlorSheetFinder::CFrames CVexlorSheetFinder::FindFrames(const CSRect& contentRect) const {
    CSeparatorsBoxesBuilder builder(&area, extractedObjects.GetResolution(), {}, {});
    builder.AddBlackSeparators(true, extractedObjects);
    builder.GetParams().SetSeparatorsDistance(MaxFrameGap);
    builder.GetParams().SetOpenBoxesAllowed(true);
    builder.GetParams().SetConflictingBoxesKept(true);
    builder.GetParams().SetCrossedBoxesKept(true);
    CFrames boxes;
    builder.BuildBoxes(boxes, nullptr);
    // For content of 1000 by 2000, a box must be wider than 300 and higher than 1600. The count of
    // sides is needed besides the drawn share: a box of 400 by 1800 without its top still has 4000
    // of 4400 drawn, about 91 percent.
    RemoveIf(boxes, [&contentRect](const CSeparatorsBox& box) {
        const int width = box.Rect.Width();
        const int height = box.Rect.Height();
        return width <= contentRect.Width() * 3 / 10 || height <= contentRect.Height() * 8 / 10 ||
            Kst::rational(box.CalculateCoveredLength(), 2 * (width + height)) <= MinDrawnShare ||
            box.GetSidesCount() < 4;
    });
    return boxes;
}

const CSeparatorsBox* CVexlorSheetFinder::SelectFrame(const CFrames& frames) const {
    // The grids come from the rules of all candidates together, so the frames are compared by the
    // same tables. Without grids the smallest frame wins. The answer points into the caller's
    // array.
    const CGrids grids = buildGrids(collectSeparators(frames));
    const CSeparatorsBox* best = nullptr;
    for (const CSeparatorsBox& frame : frames) {
        const CSRect rect = InflatedRect(frame.Rect, toPixels(Tolerance));
        const bool holdsGrids = std::ranges::all_of(
            grids, [&rect](const CSeparatorsConglomeratesSet* grid) { return rect.IncludesRect(grid->GetRect()); });
        if (holdsGrids && (best == nullptr || frame.Rect.Area() < best->Rect.Area()))
            best = &frame;
    }
    return best;
}

// The rules inside the frames, but for those that only divide the sheet.
CVexlorSheetFinder::CSeparators CVexlorSheetFinder::collectSeparators(const CFrames& frames) const {
    const CSRect rect = UniteRects(frames);
    CSeparators separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black}, separators);
    CollectSeparatorVariantsOfSecondSet(extractedObjects, rect, {SK_Black}, separators);
    const CSRect searchRect = InflatedRect(rect, toPixels(Tolerance));
    RemoveIf(separators, [&](const CSeparatorVariant& separator) {
        const auto isSide = [&separator](const CSeparatorsBox& frame) { return frame.HasSeparator(separator); };
        // The length limits hold for horizontal rules alone: with 1000 pixels between the outer
        // edges, one longer than 850 is dropped.
        const bool hasWrongLength = !separator.IsVertical() &&
            (separator.GetWidth() < toPixels(MinRuleLength) || separator.GetWidth() > rect.Width() * 85 / 100);
        return hasWrongLength || std::ranges::any_of(frames, isSide) || !searchRect.IncludesRect(separator.GetRect()) ||
            !area.ContainsRect(separator.GetRect());
    });
    return separators;
}

CVexlorSheetFinder::CGrids CVexlorSheetFinder::buildGrids(const CSeparators& separators) const {
    CSeparatorsConglomeratesSet rules;
    for (const CSeparatorVariant& separator : separators)
        rules.AddSeparator(separator, toPixels(Tolerance), toPixels(Tolerance));
    rules.FindCrossings();
    rules.RemoveWeaklyCrossed(2);
    CGrids grids;
    rules.BuildConnectedGroups(grids);
    // Goes backwards so that deleting leaves the indexes still to come valid. Six horizontal and
    // four vertical rules just suffice.
    for (int i = grids.Size() - 1; i >= 0; i--) {
        if (grids[i]->GetHorizontalCount() + grids[i]->GetVerticalCount() < MinGridRules ||
            !area.ContainsRect(grids[i]->GetRect()))
            grids.DeleteAt(i);
    }
    return grids;
}

CVexlorSheetFinder::CGrids CVexlorSheetFinder::FindGrids(const CSeparatorsBox& frame) const {
    const CSeparators separators = collectSeparators({frame});
    CGrids grids = buildGrids(separators);
    // Several grids, or one that leaves room beside it, need no division. In a frame 1000 wide, a
    // grid of 950 is answered as it is and one of 951 is examined.
    if (grids.Size() != 1 || grids.First()->GetRect().Width() <= frame.Rect.Width() * 95 / 100)
        return grids;
    const CSRect block = findTitleBlock(frame, separators);
    if (block.IsEmpty())
        return grids;

    const CSRect rowsRect = InflatedRect(block, 0, toPixels(EdgeTolerance));
    const CSRect columnsRect = InflatedRect(block, toPixels(EdgeTolerance), 0);
    CSeparators blockSeparators, otherSeparators;
    for (const CSeparatorVariant& separator : separators) {
        // A rule must lie wholly inside the rectangle for its own direction to count for the
        // block; one that runs on beyond it goes to the others.
        const bool isInBlock = (separator.IsVertical() ? rowsRect : columnsRect).IncludesRect(separator.GetRect());
        (isInBlock ? blockSeparators : otherSeparators).Add(separator);
    }
    // Both sets are grouped anew, since the rules that joined them are now apart. The block must
    // form one grid and something must remain beside it; the block's grid then comes first in the
    // answer.
    CGrids blockGrids = buildGrids(blockSeparators);
    CGrids otherGrids = buildGrids(otherSeparators);
    if (blockGrids.Size() != 1 || otherGrids.IsEmpty())
        return {};
    blockGrids.AppendAllFrom(otherGrids);
    return blockGrids;
}

// The title block of the frame, or an empty rectangle. Its upper left corner is one of rules that run to the lower and
// the right edge of the frame.
CSRect CVexlorSheetFinder::findTitleBlock(const CSeparatorsBox& frame, const CSeparators& separators) const {
    const int tolerance = toPixels(EdgeTolerance);
    CSeparators horzSeparators, vertSeparators;
    for (const CSeparatorVariant& separator : separators) {
        if (separator.IsVertical() && std::abs(frame.Rect.Bottom - separator.GetBottom()) < tolerance)
            vertSeparators.Add(separator);
        else if (!separator.IsVertical() && std::abs(frame.Rect.Right - separator.GetRight()) < tolerance)
            horzSeparators.Add(separator);
    }
    Kst::CPointerArray<CSeparatorsCorner> corners;
    CSeparatorsCornersBuilder(horzSeparators, vertSeparators, toPixels(Tolerance)).BuildCorners(corners);
    CSRect block;
    // Among the upper left corners the largest wins, so a corner of a cell nested in the block
    // loses to the block's own.
    for (const CSeparatorsCorner* corner : corners) {
        const CSRect rect = corner->GetSeparatorsRect();
        if (corner->GetType() == SCT_TopLeft && rect.Area() > block.Area())
            block = rect;
    }
    return block;
}

}
