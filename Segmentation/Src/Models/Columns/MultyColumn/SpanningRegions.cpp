/*
 * Builds the regions of what lies across several columns, and reads incuts into entries.
 * CreateSpanningRegions grows the rectangles of groups and of unused incuts into the space around
 * them, unites those that meet and gives up when one reaches an object of a column. ReadIncuts
 * passes the incuts of columns and the spanning regions through the nested analysis. The list of
 * column incuts links the two: the first may shorten it, so where both are used it has to run
 * before the second.
 */
#include "Models/Columns/MultyColumn/SpanningRegions.h"

#include "Models/Columns/MultyColumn/ColumnRegions.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Unites regions that touch.
void mergeTouchingRegions(CRegions& regions) {
    for (int i = 0; i < regions.Size(); i++) {
        // The copy is one pixel larger on each side, so regions that only abut intersect it too.
        // The region itself keeps its size.
        const Kst::CPtr<Image::IRegion> reach = regions[i]->Copy();
        reach->Inflate(1, 1);
        for (int j = regions.Size() - 1; j > i; j--) {
            if (!reach->Intersects(*regions[j]))
                continue;
            regions[i]->Unite(*regions[j]);
            regions.DeleteAt(j);
            i = -1; // the larger region may touch others now
            break;
        }
    }
}

CTextColumnIncut createSpanningIncut(const CColumnsArea& area, Image::IRegion& region) {
    CTextColumnIncut incut;
    incut.SetRect(CSRect(region.GetBoundingRect()));
    incut.SetSpanningColumns(true);
    // A plain rectangle is told by the rect alone; only another shape needs its region.
    if (!region.IsRectangular())
        incut.SetRegion(&region);
    incut.SetKeepsOwnEdge(
        IsSurroundedByInvertedZones(area.ExtractedObjects, region, area.PageObjects.IsSourceImageSynthetic()));
    return incut;
}

}

bool CreateSpanningRegions(const CColumnsArea& area, const CEvenSlots& slots, const Kst::CDynamicBitSet& usedIncuts,
    const CTextColumns& columns, Kst::CArray<CColumnIncut>& columnIncuts, CRegions& regions) {
    const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
    Kst::CArray<CSRect> objectRects;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects())
            objectRects.Add(object->GetRect());
    }
    // Grows a rectangle with everything but itself as an obstacle. The index of its own group or
    // incut is left out, and -1 leaves out none. The column incuts are gathered anew in each call,
    // as the loop over the groups deletes some of them between calls.
    const auto grow = [&](const CSRect& rect, int ownGroup, int ownIncut) {
        Kst::CArray<CSRect> obstacles = objectRects;
        for (int i = 0; i < area.IncutRects.Size(); i++) {
            if (i != ownIncut)
                obstacles.Add(area.IncutRects[i]);
        }
        for (int i = 0; i < slots.Groups.Size(); i++) {
            if (i != ownGroup)
                obstacles.Add(slots.Groups[i].Rect);
        }
        Kst::CArray<CSRect> incutRects;
        for (const CColumnIncut& columnIncut : columnIncuts)
            incutRects.Add(columnIncut.Incut.GetRect());
        return IntersectRects(GrowPartRect(area, rect, incutRects, obstacles), areaRect);
    };

    for (int i = 0; i < slots.Groups.Size(); i++) {
        const CSRect rect = grow(IntersectRects(slots.Groups[i].Rect, area.TextRect), i, -1);
        // Runs backwards, so that a deletion does not shift the indices still to come.
        for (int j = columnIncuts.Size() - 1; j >= 0; j--) {
            if (rect.IncludesRect(columnIncuts[j].Incut.GetRect()))
                columnIncuts.DeleteAt(j);
        }
        regions.Add(CreateRegion(rect));
    }
    const CSRect slotsRect = UniteRects(slots.Slots);
    for (int i = 0; i < area.IncutRects.Size(); i++) {
        const CSRect& rect = area.IncutRects[i];
        if (!usedIncuts.Has(i) && !CColumnRegionsCreator::IsIncutInColumn(area, slots.Slots.Size(), rect, slotsRect))
            regions.Add(CreateRegion(grow(rect, -1, i)));
    }

    // Each rectangle was grown alone, so two of them can meet; they have to be one region before
    // they are tested and read.
    mergeTouchingRegions(regions);
    // The regions of the columns hold white that both sides may claim, so only what stands in a column counts.
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        if (std::ranges::any_of(objectRects, [&region](const CSRect& rect) { return region->IntersectsRect(rect); }))
            return false;
    }
    return true;
}

Kst::CArray<CIncutEntry> ReadIncuts(const CColumnsArea& area, const CNestedAnalysis& nestedAnalysis,
    const Kst::CArray<CColumnIncut>& columnIncuts, const CRegions& spanningRegions, const COuterParts& outerParts) {
    const auto getArea = [](const Kst::CPtr<CDocumentModelInstance>& part) {
        return part == nullptr ? nullptr : part->GetAnalysedArea();
    };
    Kst::CArray<CIncutEntry> entries;
    // Takes the incut by value: its rectangle is cut to what the analysis covered, while the
    // caller's list stays as it was.
    const auto read = [&](CTextColumnIncut incut, const Image::IRegion& region) {
        const Kst::CPtr<CDocumentModelInstance> instance =
            nestedAnalysis.ReadIncut(incut, region, getArea(outerParts.Upper), getArea(outerParts.Lower));
        if (instance == nullptr)
            return;
        incut.SetRect(IntersectRects(incut.GetRect(), CSRect(instance->GetAnalysedArea()->GetBoundingRect())));
        entries.Add({incut, instance});
    };
    for (const CColumnIncut& columnIncut : columnIncuts) {
        const Kst::CPtr<Image::IRegion> region = CreateIncutRegion(columnIncut.Incut, area.IsDigitalPage);
        // An incut may stick out of the column it was found in; only the common part is read.
        region->Intersect(*columnIncut.ColumnRegion);
        read(columnIncut.Incut, *region);
    }
    for (const Kst::CPtr<Image::IRegion>& region : spanningRegions)
        read(createSpanningIncut(area, *region), *region);
    return entries;
}

}
