/*
 * Collects boxes of separators from two sources, drops near duplicates and then those that are
 * nearly as large as the page. One source builds boxes from the separators of the area, the other
 * tries to form a box around each large component. The candidates stay in a list of their own
 * until the end, so boxes that the caller already has are neither compared nor removed.
 */
#include "Finders/Shadows/ShadowSeparatorsBoxesFinder.h"

#include "Finders/Separators/SeparatorsBoxCreatorByRect.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

constexpr int MinLargeComponentSide = 5; // text heights
const Kst::rational MinPerimeterCoverage(6, 10);

}

CShadowSeparatorsBoxesFinder::CShadowSeparatorsBoxesFinder(const Image::IRegion& area,
    Scrivo::IPageObjects& pageObjects, const Kst::CArray<CBlackSeparator*>& blackSeparators,
    const Kst::CArray<CDottedSeparator*>& dottedSeparators, int textHeight)
    : area(area),
      areaRect(area.GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      blackSeparators(blackSeparators),
      dottedSeparators(dottedSeparators),
      textHeight(textHeight) {
    // A height of 0 would let even the smallest component pass as a large one.
    Kst::Check(textHeight >= 1);
}

void CShadowSeparatorsBoxesFinder::Find(CBoxes& boxes) const {
    CBoxes candidates;
    buildBoxesOfSeparators(candidates);
    buildBoxesAroundLargeComponents(candidates);
    removeOverlappingBoxes(candidates);
    const CSRect pageRect = extractedObjects.GetPageRect();
    for (const CSeparatorsBox& box : candidates) {
        // On a page of 1,000,000 pixels a box passes only if it covers less than 900,000 of them.
        if (areaRect.IncludesRect(box.Rect) && IntersectRects(box.Rect, pageRect).Area() < 9 * pageRect.Area() / 10)
            boxes.Add(box);
    }
}

void CShadowSeparatorsBoxesFinder::buildBoxesOfSeparators(CBoxes& boxes) const {
    CSeparatorsBoxesBuilder builder(&area, extractedObjects.GetResolution(), {}, {});
    for (const CBlackSeparator* const separator : blackSeparators) {
        // Separators that reach out of the hull of the area are left out whole, not clipped.
        if (areaRect.IncludesRect(separator->GetRect()))
            builder.AddBlackSeparator(separator);
    }
    for (const CDottedSeparator* const separator : dottedSeparators) {
        if (areaRect.IncludesRect(separator->GetRect()))
            builder.AddDottedSeparator(separator);
    }
    builder.GetParams().SetOpenBoxesAllowed(true);
    builder.GetParams().SetCrossedBoxesKept(true);
    builder.BuildBoxes(boxes, nullptr);
}

void CShadowSeparatorsBoxesFinder::buildBoxesAroundLargeComponents(CBoxes& boxes) const {
    CSeparatorsBoxCreatorByRect creator(&pageObjects, textHeight);
    creator.SetMinPerimeterCoverage(MinPerimeterCoverage);
    for (const CRasterComponent* const component : extractedObjects.GetExtraRasterComponents()) {
        const CSRect& rect = component->GetRect();
        CSeparatorsBox box;
        // With a text height of 30 the shorter side must have 150 pixels, so long thin marks do
        // not count. The hull test alone is not enough, as the area can have gaps or notches.
        if (std::min(rect.Width(), rect.Height()) >= MinLargeComponentSide * textHeight &&
            areaRect.IncludesRect(rect) && area.ContainsRect(rect) && creator.CreateBox(rect, box))
            boxes.Add(box);
    }
}

// Keeps the larger one of two boxes that share most of it.
void CShadowSeparatorsBoxesFinder::removeOverlappingBoxes(CBoxes& boxes) {
    // Largest first, so the box at i is never the smaller one of a pair below.
    boxes.QuickSort([](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Area() > b.Rect.Area(); });
    for (int i = 0; i < boxes.Size(); i++) {
        const CSRect rect = boxes[i].Rect;
        // Goes from the back, so that a deletion does not shift boxes still to be checked.
        for (int j = boxes.Size() - 1; j > i; j--) {
            // The share is taken of the larger box: next to one of 1000 pixels, a box of 850
            // inside it goes, while one of 500 stays as a box of its own.
            if (IntersectRects(rect, boxes[j].Rect).Area() > 8 * rect.Area() / 10)
                boxes.DeleteAt(j);
        }
    }
}

}
