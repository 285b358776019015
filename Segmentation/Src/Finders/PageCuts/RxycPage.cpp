/*
 * Keeps the tree of blocks for one area of a page, and the boxes of separators found there. The
 * constructor builds the root block from words, inverted zones and further rectangles;
 * CRxycSplitter hangs children under it and reports its cuts through AddCuts. Cutting waits until
 * a coverage needs it. Boxes wait too: areas stay in a list until GetSeparatorsBoxes is asked
 * about a region that meets them, and then both kinds are built and kept for later calls.
 */
#include "Finders/PageCuts/RxycPage.h"

#include "Finders/PageCuts/CjkRxycSplitter.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycSplitter.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageInfo.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Whether each side of the box has separators, and all of them lie in the region.
bool isFrameInsideRegion(const CSeparatorsBox& box, const Image::IRegion& region) {
    for (const CSeparatorsBoxSide* side :
        {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
        // A separator may run on past the corners of the box, so only the part that frames the box
        // has to lie in the region. A side without separators gives an empty rectangle and fails
        // the box.
        const CSRect sideRect = IntersectRects(side->Rect, box.Rect);
        if (sideRect.IsEmpty() || !region.ContainsRect(sideRect))
            return false;
    }
    return true;
}

// Whether the box divides the region: its inside holds a part of it, and not all.
bool doesBoxDivideRegion(const CSeparatorsBox& box, const Image::IRegion& region) {
    const CSRect innerRect = box.GetInnerRect();
    if (innerRect.IsEmpty())
        return false;
    Kst::Check(box.Rect.IncludesRect(innerRect));
    const CSRect regionRect(region.GetBoundingRect());
    if (!region.IntersectsRect(innerRect) || innerRect.IncludesRect(regionRect))
        return false;
    // A region within the box that only touches its frame is not divided. With a box of 0 to 100
    // and an inside of 5 to 95 in both directions, a region of 2 to 98 gives false, while one of 2
    // to 120, or of exactly 0 to 100, gives true.
    return !box.Rect.IncludesRect(regionRect) || box.Rect == regionRect;
}

// Adds the box. Of boxes in one another only the outer one stays.
void addMaximalBox(const CSeparatorsBox& box, Kst::CArray<CSeparatorsBox>& boxes) {
    Kst::Check(!box.Rect.IsEmpty());
    // Goes backwards so that deleting does not shift the boxes still to be compared. The list
    // holds no nested boxes, so the early return cannot follow a deletion. Of equal boxes the
    // first stays.
    for (int i = boxes.Size() - 1; i >= 0; i--) {
        if (boxes[i].Rect.IncludesRect(box.Rect))
            return;
        if (box.Rect.IncludesRect(boxes[i].Rect))
            boxes.DeleteAt(i);
    }
    boxes.Add(box);
}

// Boxes are marked first and deleted afterwards, so that a box on its way out still takes its
// other partners with it: when A meets B and B meets C, all three go, even if A and C lie apart.
void removeOverlappingBoxes(Kst::CArray<CSeparatorsBox>& boxes) {
    Kst::CArray<bool> areOverlapping;
    areOverlapping.SetSize(boxes.Size());
    for (int i = 0; i < boxes.Size(); i++) {
        for (int j = 0; j < i; j++) {
            if (boxes[i].Rect.Intersects(boxes[j].Rect))
                areOverlapping[i] = areOverlapping[j] = true;
        }
    }
    for (int i = boxes.Size() - 1; i >= 0; i--) {
        if (areOverlapping[i])
            boxes.DeleteAt(i);
    }
}

}

CRxycPage::CRxycPage(const Image::IRegion* analysedArea, IExtractedObjects* extractedObjects,
    Scrivo::IPageInfo* pageInfo, const Kst::CArray<CSRect>& furtherRects, bool isHorizontalTextOnly)
    : analysedArea(analysedArea),
      extractedObjects(extractedObjects),
      pageInfo(pageInfo),
      isHorizontalTextOnly(isHorizontalTextOnly) {
    Kst::Check(analysedArea != nullptr && extractedObjects != nullptr && pageInfo != nullptr);
    // The rectangle must be set before the root block is built, which reads it through GetRect.
    // The whole area also waits as pending, so that the first request for boxes that meets it
    // builds them.
    SetRect(CSRect(analysedArea->GetBoundingRect()));
    AddPendingArea(analysedArea);
    buildRootBlock(furtherRects);
}

CRxycPage::~CRxycPage() = default;

void CRxycPage::buildRootBlock(const Kst::CArray<CSRect>& furtherRects) {
    rootBlock.Reset(new CRxycBlock(*this, GetRect()));
    addRootWords(extractedObjects->GetWordFragments());
    if (!isHorizontalTextOnly)
        addRootWords(extractedObjects->GetVertWordFragments());

    CSRect rect = rootBlock->CalculateObjectsRect(false);
    auto zones = extractedObjects->GetInvertedZones().FindInRect(GetRect());
    for (const CInvertedZone* zone : zones) {
        // A zone counts as soon as it touches the area, while a further rectangle must lie in it
        // wholly. The union may thus reach past the page and is clipped at the end.
        if (DoesObjectIntersectRegion(*zone, *analysedArea))
            rect.UnionRect(zone->GetRect());
    }
    for (const CSRect& furtherRect : furtherRects) {
        if (GetRect().IncludesRect(furtherRect) && analysedArea->ContainsRect(furtherRect))
            rect.UnionRect(furtherRect);
    }
    rootBlock->SetRect(IntersectRects(rect, GetRect()));
    rootBlock->CalculateTextProperties();
}

void CRxycPage::addRootWords(const CWordFragments& words) {
    auto pageWords = words.FindInRect<CWordFragment>(GetRect());
    for (CWordFragment* word : pageWords) {
        if (!(isHorizontalTextOnly && word->IsVertical()) && DoesObjectIntersectRegion(*word, *analysedArea))
            rootBlock->GetWordFragments().AddObject(word);
    }
}

void CRxycPage::Split() {
    if (isSplit)
        return;
    CRxycSplitter(*this).SplitPage();
    isSplit = true;
}

Kst::CPtrOwner<CRxycCoverage> CRxycPage::CreateCoverage(
    const Image::IRegion& region, CQuality minQuality, const CRxycBlockDivisionRule* rule) {
    Split();
    Kst::CPtrOwner<CRxycCoverage> coverage(new CRxycCoverage(*this));
    coverage->BuildInRegion(*rootBlock, region, minQuality, rule);
    return coverage;
}

Kst::CPtrOwner<CRxycCoverage> CRxycPage::CreateWholeCoverage(CQuality minQuality, const CRxycBlockDivisionRule* rule) {
    Split();
    Kst::CPtrOwner<CRxycCoverage> coverage(new CRxycCoverage(*this));
    coverage->BuildFromBlock(*rootBlock, minQuality, rule);
    return coverage;
}

Kst::CPtrOwner<CRxycCoverage> CRxycPage::CreateCjkCoverage(const CWordFragments* words,
    const Kst::CArray<CSRect>& protectedRects, const Kst::CArray<CSRect>& boxRects,
    const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions, const CRxycBlockDivisionRule* rule) {
    // isSplit stays as it is here. A later CreateCoverage may therefore still run CRxycSplitter,
    // which then goes on from the blocks that have no children.
    CCjkRxycSplitter(*this, words, protectedRects, boxRects, pictureRegions).Split();
    Kst::CPtrOwner<CRxycCoverage> coverage(new CRxycCoverage(*this));
    coverage->BuildFromBlock(*rootBlock, CQuality::WorstQuality, rule);
    return coverage;
}

bool CRxycPage::IsPartOfBlock(const Image::IRegion& region) {
    // Asking for the coverage also cuts the page if that has not been done yet.
    if (!CreateCoverage(region, CQuality::WorstQuality, nullptr)->GetBlocks().IsEmpty())
        return false;
    const CWordFragments& words = rootBlock->GetWordFragments();
    return std::ranges::any_of(words, [&region](const CWordFragment* word) {
        return word->GetQuality() > CQuality::WorstQuality && IsObjectInsideRegion(*word, region);
    });
}

void CRxycPage::AddCuts(const Kst::CArray<Kst::CPtr<CSplitPoint>>& newCuts) {
    cuts.Append(newCuts);
}

void CRxycPage::GetSeparatorsBoxes(
    const Image::IRegion& region, int kind, bool isFrameMode, Kst::CArray<CSeparatorsBox>& boxes) {
    Kst::Check(boxes.IsEmpty() && (kind == SBK_Tight || kind == SBK_Loose));
    for (int i = pendingAreas.Size() - 1; i >= 0; i--) {
        // Touching any part of a pending area builds the boxes of the whole area, for both kinds.
        // It then leaves the list and is not searched again unless it is added anew.
        if (pendingAreas[i]->Intersects(region)) {
            buildSeparatorsBoxes(*pendingAreas[i]);
            pendingAreas.DeleteAt(i);
        }
    }
    for (const CSeparatorsBox& box : separatorsBoxes[kind]) {
        if (isFrameMode ? doesBoxDivideRegion(box, region) : isFrameInsideRegion(box, region))
            addMaximalBox(box, boxes);
    }
    // Must come after nested boxes are reduced to the outer one. An inner box intersects its outer
    // box, and both would be thrown out here.
    removeOverlappingBoxes(boxes);
}

void CRxycPage::AddPendingArea(const Image::IRegion* region) {
    if (!region->IsEmpty())
        pendingAreas.Add(region);
}

void CRxycPage::buildSeparatorsBoxes(const Image::IRegion& area) {
    CSeparatorsBoxesBuilder builder(&area, extractedObjects->GetResolution(), {}, {});
    ISeparatorsBoxesBuildingParams& params = builder.GetParams();
    params.SetCrossedBoxesKept(true);
    builder.AddBlackSeparators(false, *extractedObjects);
    builder.AddDottedSeparators(false, *extractedObjects);
    builder.AddGradientSeparators(false, *extractedObjects);

    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    replaceSeparatorsBoxes(area, SBK_Tight, boxes);

    const auto buildAtDoubleDistance = [&] {
        // Each call doubles the distance set before. From 10 the first call goes to 20, and only
        // when that finds no box does the second go to 40.
        params.SetSeparatorsDistance(2 * params.GetSeparatorsDistance());
        builder.BuildBoxes(boxes, nullptr);
    };
    buildAtDoubleDistance();
    if (boxes.IsEmpty())
        buildAtDoubleDistance();
    replaceSeparatorsBoxes(area, SBK_Loose, boxes);
}

void CRxycPage::replaceSeparatorsBoxes(
    const Image::IRegion& area, int kind, const Kst::CArray<CSeparatorsBox>& newBoxes) {
    Kst::CArray<CSeparatorsBox>& boxes = separatorsBoxes[kind];
    for (int i = boxes.Size() - 1; i >= 0; i--) {
        // Boxes framed wholly inside the area give way to the new ones. Those that reach beyond it
        // stay, since a search limited to this area cannot stand in for them.
        if (isFrameInsideRegion(boxes[i], area))
            boxes.DeleteAt(i);
    }
    boxes.Append(newBoxes);
}

}
