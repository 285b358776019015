/*
 * Turns the blocks of a page into areas of one text direction and gives them the rules that belong
 * to them. Areas are joined pair by pair until no pair fits, where a join is refused if the common
 * rectangle would reach text of the other direction. Separators are attached in a later call, on
 * the finished areas, and change the regions but not the rectangles.
 */
#include "Models/Text/CjkDirectionAreas.h"

#include "Finders/PageCuts/RxycCoverage.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>

namespace Folian {

namespace {

bool isNeutral(TTextDirectionEvidence evidence) {
    return evidence == TDE_None || evidence == TDE_Balanced;
}
bool isHorizontal(TTextDirectionEvidence evidence) {
    return evidence == TDE_Horizontal || evidence == TDE_MostlyHorizontal;
}
bool isVertical(TTextDirectionEvidence evidence) {
    return evidence == TDE_Vertical || evidence == TDE_MostlyVertical;
}

// Whether two areas may be one by their directions. Neutral ones go with any other, but not together.
bool canMerge(TTextDirectionEvidence a, TTextDirectionEvidence b) {
    return !(isNeutral(a) && isNeutral(b)) && !(isHorizontal(a) && isVertical(b)) &&
        !(isVertical(a) && isHorizontal(b));
}

TTextDirectionEvidence combineEvidences(TTextDirectionEvidence a, TTextDirectionEvidence b) {
    // The maximum yields the other value for TDE_None, which relies on TDE_None being the
    // smallest. Unequal values are weakened: vertical with balanced gives TDE_MostlyVertical.
    if (a == b || a == TDE_None || b == TDE_None)
        return std::max(a, b);
    Kst::Check(canMerge(a, b));
    return isVertical(a) || isVertical(b) ? TDE_MostlyVertical : TDE_MostlyHorizontal;
}

// Takes in all areas that the common rectangle reaches into. False when one of them is of the other direction: then
// nothing changes.
bool mergeAreas(int first, int second, CCjkDirectionAreas& areas) {
    if (!canMerge(areas[first].Evidence, areas[second].Evidence))
        return false;
    CSRect rect = UniteRects(areas[first].Rect, areas[second].Rect);
    TTextDirectionEvidence evidence = combineEvidences(areas[first].Evidence, areas[second].Evidence);
    Kst::CArray<bool> areTaken;
    areTaken.SetSize(areas.Size());
    areTaken[first] = areTaken[second] = true;
    // Repeats until a pass takes in nothing, since the rectangle grows and may then reach areas
    // passed over before. Nothing is written to the areas until this is through, so a refusal
    // leaves them as they were.
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (int i = 0; i < areas.Size(); i++) {
            if (areTaken[i] || !areas[i].Rect.Intersects(rect))
                continue;
            if (!canMerge(areas[i].Evidence, evidence))
                return false;
            rect.UnionRect(areas[i].Rect);
            evidence = combineEvidences(areas[i].Evidence, evidence);
            areTaken[i] = isChanged = true;
        }
    }
    // The joined area covers the full rectangle, gaps included. It is stored before the deletions,
    // which may shift its index.
    areas[first] = {rect, CreateRegion(rect), evidence};
    for (int i = areas.Size() - 1; i >= 0; i--) {
        if (areTaken[i] && i != first)
            areas.DeleteAt(i);
    }
    return true;
}

bool mergeAnyAreas(CCjkDirectionAreas& areas) {
    for (int i = areas.Size() - 1; i >= 0; i--) {
        for (int j = i - 1; j >= 0; j--) {
            // A join deletes entries, so both indexes are stale and the search starts afresh. Each
            // success removes at least one area, which makes the caller's loop end.
            if (mergeAreas(i, j, areas))
                return true;
        }
    }
    return false;
}

bool isAreaOfSeparator(const CSeparatorVariant& separator, const CCjkDirectionArea& area) {
    const CSRect& rect = separator.GetRect();
    const bool isVertical = separator.IsVertical();
    const CShortInterval across = GetExtentAcross(rect, isVertical);
    const CShortInterval areaAcross = GetExtentAcross(area.Rect, isVertical);
    const CSRect commonRect = IntersectRects(rect, area.Rect);
    // The rule must fit in the area's breadth and lie on it for three quarters of its length: of
    // 100 pixels, 75 suffice. The pixels of the region are counted as well, because an area that
    // was not joined keeps its block's region, which may be smaller than the rectangle.
    return areaAcross.Begin <= across.Begin && across.End <= areaAcross.End && !commonRect.IsEmpty() &&
        GetSizeAlong(commonRect, isVertical) >= 3 * GetSizeAlong(rect, isVertical) / 4 &&
        area.Region->IntersectsRect(rect) && area.Region->GetPixelCountInRect(rect) >= 3 * rect.Area() / 4;
}

bool isTouchedByOtherArea(const CSRect& rect, const CCjkDirectionAreas& areas, int index) {
    for (int i = 0; i < areas.Size(); i++) {
        if (i != index && areas[i].Region->IntersectsRect(rect))
            return true;
    }
    return false;
}

}

void MergeCjkDirectionAreas(CCjkDirectionAreas& areas) {
    while (mergeAnyAreas(areas)) {}
}

CCjkDirectionAreas CollectCjkDirectionAreas(const CRxycCoverage& coverage) {
    CCjkDirectionAreas areas;
    for (const CRxycBlock* block : coverage.GetBlocks())
        areas.Add({block->GetRect(), block->GetRegion()->Copy(), block->DirectionEvidence});
    MergeCjkDirectionAreas(areas);
    std::reverse(areas.begin(), areas.end());
    return areas;
}

void AttachSeparatorsToCjkAreas(
    const IExtractedObjects& extractedObjects, const Image::IRegion& analysedArea, CCjkDirectionAreas& areas) {
    // The new regions are gathered apart, so the test for other areas sees the regions as they
    // came in and the result does not depend on the order of the areas.
    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;
    for (int i = 0; i < areas.Size(); i++) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariantsOfFirstSet(extractedObjects, areas[i].Rect, {SK_Black, SK_Dotted}, separators);
        CollectSeparatorVariantsOfSecondSet(extractedObjects, areas[i].Rect, {SK_Black, SK_Dotted}, separators);
        regions.Add(areas[i].Region->Copy());
        for (const CSeparatorVariant& separator : separators) {
            if (isAreaOfSeparator(separator, areas[i]) && !isTouchedByOtherArea(separator.GetRect(), areas, i))
                regions[i]->UniteRect(separator.GetRect());
        }
        regions[i]->Intersect(analysedArea);
    }
    for (int i = 0; i < areas.Size(); i++)
        areas[i].Region = regions[i];
}

}
