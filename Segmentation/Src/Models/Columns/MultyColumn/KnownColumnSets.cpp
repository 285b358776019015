/*
 * Remembers sets of column regions and tells whether a new set is much the same as one of them.
 * Sets are compared column by column in their order, columns part by part from top to bottom, and
 * parts first by their rectangles and then by the shape left after cutting them to their content.
 */
#include "Models/Columns/MultyColumn/KnownColumnSets.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational MinDifference(3, 2); // points

CRegions getParts(const Image::IRegion& region) {
    CRegions parts;
    region.GetComponents(parts, false);
    // Sorted by the top edge, because areColumnsAlike compares the parts pairwise.
    parts.QuickSort([](const Kst::CPtr<Image::IRegion>& a, const Kst::CPtr<Image::IRegion>& b) {
        return a->GetBoundingRect().Top < b->GetBoundingRect().Top;
    });
    return parts;
}

template <class TObjects> void addContent(const TObjects& objects, const Image::IRegion& region, CSRect& contentRect) {
    auto found = objects.FindInRect(CSRect(region.GetBoundingRect()));
    for (const CRegionObject* object : found) {
        // The search goes by the bounding rectangle, so objects that miss the region itself are
        // dropped here.
        if (DoesObjectIntersectRegion(*object, region))
            contentRect.UnionRect(object->GetRect());
    }
}

}

bool CKnownColumnSets::Has(const CRegions& columns) const {
    return std::ranges::any_of(columnSets, [&](const CRegions& known) {
        return std::ranges::equal(
            columns, known, [this](const auto& a, const auto& b) { return areColumnsAlike(*a, *b); });
    });
}

bool CKnownColumnSets::areColumnsAlike(const Image::IRegion& a, const Image::IRegion& b) const {
    return std::ranges::equal(getParts(a), getParts(b),
        [this](const auto& partA, const auto& partB) { return arePartsAlike(*partA, *partB); });
}

bool CKnownColumnSets::arePartsAlike(const Image::IRegion& a, const Image::IRegion& b) const {
    const CSRect rectA(a.GetBoundingRect());
    const CSRect rectB(b.GetBoundingRect());
    // The common area must be nine tenths of the larger one: areas of 1000 and 1200 that share
    // 1000 differ, since 10000 < 10800.
    if (10 * IntersectRects(rectA, rectB).Area() < 9 * std::max(rectA.Area(), rectB.Area()))
        return false;
    const int tolerance = std::max(area.Measures.TextHeight / 4, ConvertPointsToPixels(MinDifference, area.Resolution));
    const Kst::CPtr<Image::IRegion> difference = cutToContent(a);
    difference->Xor(*cutToContent(b));
    // Shrinking wipes out narrow strips along the edges: with a tolerance of 6, one 12 pixels wide
    // vanishes, while a larger patch remains and tells the parts apart.
    difference->Inflate(-tolerance, -tolerance);
    return difference->IsEmpty();
}

// Cuts the region to what stands in it, so that regions can be compared whose white margins differ.
Kst::CPtr<Image::IRegion> CKnownColumnSets::cutToContent(const Image::IRegion& region) const {
    // Stays empty when nothing is found, and the region is then cut to nothing.
    CSRect contentRect;
    addContent(area.ExtractedObjects.GetWordFragments(), region, contentRect);
    addContent(area.ExtractedObjects.GetHorzBlackSeparators(), region, contentRect);
    Kst::CPtr<Image::IRegion> result = region.Copy();
    result->IntersectRect(contentRect);
    return result;
}

}
