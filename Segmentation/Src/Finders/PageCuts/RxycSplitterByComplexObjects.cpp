/*
 * Turns given rectangles into blocks of their own and leaves the remainder of the block as one
 * more. When ExtendObjects is set, the objects first grow over neighbouring lines and empty
 * margins, one object after the other, so those earlier in the array get the first choice. Then
 * overlapping objects are merged into regions, each region becomes a final block, and the words
 * are shared out between these and the remainder. Split adds no split points to the result.
 */
#include "Finders/PageCuts/RxycSplitterByComplexObjects.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
#include <algorithm>
#include <LineFragment.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

CRxycSplitterByComplexObjects::CRxycSplitterByComplexObjects(
    CRxycBlock& block, const Kst::CArray<CSRect>& allObjects, bool areVerticalLinesTaken, const CLineFragments* lines)
    : block(block), lines(lines), areVerticalLinesTaken(areVerticalLinesTaken) {
    for (const CSRect& object : allObjects) {
        // The region is tested besides the rectangle because parts may have been cut out of the
        // block, and an object over such a part does not count.
        if (block.GetRect().IncludesRect(object) && block.GetRegion()->ContainsRect(object))
            objects.Add(object);
    }
}

CRxycSplitterByComplexObjects::~CRxycSplitterByComplexObjects() = default;

bool CRxycSplitterByComplexObjects::Split(CRxycSplitResult& result) {
    if (objects.IsEmpty())
        return false;
    if (ExtendObjects) {
        Kst::Check(lines != nullptr);
        const Kst::CPtr<CLineFragments> candidates = new CLineFragments;
        collectCandidateLines(*candidates);
        // Shared by all objects, so that a line goes to one object at most. The candidates are
        // collected once, before any object grows.
        CLinesTaken linesTaken;
        for (int i = 0; i < objects.Size(); i++) {
            takeLines(*candidates, i, true, linesTaken);
            takeLines(*candidates, i, false, linesTaken);
            // Margins come after the lines, so they begin at the edge of the grown object. Top and
            // bottom go first, and the side margins then have the full new height.
            for (const TRxycBlockSide side : {RBS_Top, RBS_Bottom, RBS_Left, RBS_Right})
                takeMargin(i, side);
        }
    }

    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;
    createObjectRegions(regions);
    Kst::CArray<CSRect> allRects;
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        const CSRect rect(region->GetBoundingRect());
        CRxycBlock* const child = new CRxycBlock(block.GetPage(), rect);
        result.NewBlocks.Add(child);
        child->SetFlag(RBF_Final);
        const Kst::CPtr<Image::IRegion> outside = CreateRegion(rect);
        // A group of overlapping objects need not be a rectangle. The corners of its bounding
        // rectangle that no object covers are cut out of the child.
        outside->SubtractRegion(*region);
        Kst::CArray<CSRect> rects;
        GetRegionRects(*outside, rects);
        child->SetRegionRects(rects);
        GetRegionRects(*region, rects);
        allRects.Append(rects);
    }

    Kst::CPtrOwner<CRxycBlock> rest(new CRxycBlock(block.GetPage(), block.GetRect()));
    rest->CopyBoundaries(block);
    rest->SetRegionRects(allRects);
    // The remainder is passed on its own here and joins the new blocks only afterwards, which also
    // makes it the last one. Until Detach it is owned by this method.
    DistributeWordFragmentsWithRest(block, result.NewBlocks, *rest);
    result.NewBlocks.Add(rest.Detach());
    return true;
}

void CRxycSplitterByComplexObjects::collectCandidateLines(CLineFragments& candidates) const {
    auto blockLines = lines->FindInRect<CLineFragment>(block.GetRect());
    for (CLineFragment* line : blockLines) {
        const CSRect& rect = line->GetRect();
        // A line that an object holds already must not count, as it would otherwise be met again
        // as a neighbour.
        const bool isInObject =
            std::ranges::any_of(objects, [&rect](const CSRect& object) { return object.IncludesRect(rect); });
        if ((areVerticalLinesTaken || !line->IsVertical()) && block.GetRect().IncludesRect(rect) &&
            block.GetRegion()->ContainsRect(rect) && !isInObject)
            candidates.AddObject(line);
    }
}

// Takes lines from the nearest one on, until one does not fit.
void CRxycSplitterByComplexObjects::takeLines(
    const CLineFragments& candidates, int index, bool isAbove, CLinesTaken& linesTaken) {
    CSRect& object = objects[index];
    const CSRect& blockRect = block.GetRect();
    const CSRect strip = isAbove ? CSRect(object.Left, blockRect.Top, object.Right, object.Top)
                                 : CSRect(object.Left, object.Bottom, object.Right, blockRect.Bottom);
    auto stripLines = candidates.FindInRect(strip);
    stripLines.QuickSort(
        [](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
    if (isAbove)
        std::reverse(stripLines.begin(), stripLines.end());
    for (const CLineFragment* line : stripLines) {
        const CSRect& rect = line->GetRect();
        // The first line that does not fit ends the search, so an object never jumps over a line.
        // For an object from 100 to 300, a line from 120 to 280 is taken, one from 90 to 310 stops
        // it, and a narrower line behind that is not looked at. The object's width therefore stays
        // the same.
        if (linesTaken.Has(line) || rect.Left < object.Left || rect.Right > object.Right || !canTake(index, rect))
            return;
        object.UnionRect(rect);
        linesTaken.Add(line);
    }
}

bool CRxycSplitterByComplexObjects::canTake(int index, const CSRect& rect) const {
    // The whole grown rectangle is tested, because it also covers the gap between the object and
    // the line.
    const CSRect grownObject = UniteRects(objects[index], rect);
    if (meetsOtherObject(index, grownObject))
        return false;
    auto metLines = lines->FindInRect(grownObject);
    return std::ranges::none_of(metLines, [](const CLineFragment* line) { return line->IsVertical(); });
}

bool CRxycSplitterByComplexObjects::meetsOtherObject(int index, const CSRect& rect) const {
    for (int i = 0; i < objects.Size(); i++) {
        if (i != index && objects[i].Intersects(rect))
            return true;
    }
    return false;
}

void CRxycSplitterByComplexObjects::takeMargin(int index, TRxycBlockSide side) {
    const CSRect margin = getMargin(index, side);
    if (margin.IsEmpty())
        return;
    auto metLines = lines->FindInRect(margin);
    // A margin is taken as a whole or not at all: one line in it, candidate or not, is enough to
    // leave it.
    if (metLines.IsEmpty())
        objects[index].UnionRect(margin);
}

// Answers the margin at a side of the object, up to the next object or to the side of the block.
CSRect CRxycSplitterByComplexObjects::getMargin(int index, TRxycBlockSide side) const {
    const CSRect& object = objects[index];
    CSRect margin = object;
    switch (side) {
    case RBS_Left:
        margin.Left = block.GetRect().Left;
        margin.Right = object.Left;
        break;
    case RBS_Top:
        margin.Top = block.GetRect().Top;
        margin.Bottom = object.Top;
        break;
    case RBS_Right:
        margin.Left = object.Right;
        margin.Right = block.GetRect().Right;
        break;
    case RBS_Bottom:
        margin.Top = object.Bottom;
        margin.Bottom = block.GetRect().Bottom;
        break;
    }
    for (int i = 0; i < objects.Size(); i++) {
        const CSRect& other = objects[i];
        // Each object in the way pulls the margin's outer end closer, so the order of the objects
        // does not matter. For a left margin from 0 to 300 and others at 50 to 80 and 100 to 200,
        // what remains is 200 to 300.
        if (i == index || !other.Intersects(margin))
            continue;
        switch (side) {
        case RBS_Left:
            margin.Left = other.Right;
            break;
        case RBS_Top:
            margin.Top = other.Bottom;
            break;
        case RBS_Right:
            margin.Right = other.Left;
            break;
        case RBS_Bottom:
            margin.Bottom = other.Top;
            break;
        }
    }
    return margin;
}

// Creates a region for each group of objects that overlap.
void CRxycSplitterByComplexObjects::createObjectRegions(Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) const {
    for (const CSRect& object : objects)
        regions.Add(CreateRegion(object));
    for (int i = 0; i < regions.Size(); i++) {
        for (int j = i + 1; j < regions.Size(); j++) {
            // With objects at 0 to 10, 20 to 30 and 5 to 25 in one row, the first misses the
            // second but takes in the third and then reaches the second, which the restart finds.
            // Once the inner loop ends, region i meets none of those after it.
            if (!regions[i]->Intersects(*regions[j]))
                continue;
            regions[i]->Unite(*regions[j]);
            regions.DeleteAt(j);
            j = i; // the grown region may meet those before it
        }
    }
    for (const Kst::CPtr<Image::IRegion>& region : regions)
        region->IntersectRect(block.GetRect());
}

}
