#include "Models/ComplexPictures/ComplexPictureSectionCreator.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageKind.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxLostPieceSize = 2; // pixels

// Answers the strip between two parts that face each other; it is empty when they don't.
CSRect getBridgeRect(const CSRect& a, const CSRect& outerA, const CSRect& b, const CSRect& outerB) {
    Kst::Check(!a.IsEmpty() && !b.IsEmpty() && outerA.IncludesRect(a) && outerB.IncludesRect(b));
    Kst::Check(!DoRectsOverlap(a, b));
    if (!DoRectsOverlap(outerA, outerB))
        return {};
    CSRect bridge;
    if (OverlapHorizontally(a, b))
        bridge = {
            std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom), std::min(a.Right, b.Right), std::max(a.Top, b.Top)};
    else if (OverlapVertically(a, b))
        bridge = {
            std::min(a.Right, b.Right), std::max(a.Top, b.Top), std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom)};
    return bridge.IsEmpty() ? CSRect() : bridge;
}

// Moves the edges that lie in the common strips out to their ends.
CSRect widenBridge(const CSRect& bridge, const CSRect& limits) {
    const auto isRowInside = [&limits](int y) { return limits.Top <= y && y <= limits.Bottom; };
    const auto isColumnInside = [&limits](int x) { return limits.Left <= x && x <= limits.Right; };
    const bool areRowsInside = isRowInside(bridge.Top) && isRowInside(bridge.Bottom);
    const bool areColumnsInside = isColumnInside(bridge.Left) && isColumnInside(bridge.Right);
    return {areRowsInside && isColumnInside(bridge.Left) ? limits.Left : bridge.Left,
        areColumnsInside && isRowInside(bridge.Top) ? limits.Top : bridge.Top,
        areRowsInside && isColumnInside(bridge.Right) ? limits.Right : bridge.Right,
        areColumnsInside && isRowInside(bridge.Bottom) ? limits.Bottom : bridge.Bottom};
}

bool doFaceEachOther(const CComplexPictureSection& a, const CComplexPictureSection& b) {
    for (int i = 0; i < a.InnerRects.Size(); i++) {
        for (int j = 0; j < b.InnerRects.Size(); j++) {
            if (!getBridgeRect(a.InnerRects[i], a.OuterRects[i], b.InnerRects[j], b.OuterRects[j]).IsEmpty())
                return true;
        }
    }
    return false;
}

}

CComplexPictureSectionCreator::CComplexPictureSectionCreator(const Image::IRegion& area,
    const IExtractedObjects* extractedObjects, const CRxycCoverage& coverage, const Kst::CArray<CSRect>& pictures,
    const Kst::CArray<CSRect>& obstacles)
    : area(area.Copy()),
      extractedObjects(extractedObjects),
      coverage(coverage),
      pictures(pictures),
      obstacles(obstacles) {
    const CSRect rect(area.GetBoundingRect());
    sections.Add({true, area.Copy(), {rect}, {rect}});
}

CComplexPictureSectionCreator::~CComplexPictureSectionCreator() = default;

void CComplexPictureSectionCreator::CreateSections() {
    Kst::Check(sections.Size() == 1);
    CSections pieces;
    cutCompletely(sections.First(), true, pieces);
    if (pieces.IsEmpty())
        return;
    sections = std::move(pieces);
    growSections();
    const Kst::CRect areaRect = area->GetBoundingRect();
    for (CComplexPictureSection& section : sections) {
        const Kst::CRect rect = section.Region->GetBoundingRect();
        if (areaRect.Left < rect.Left && areaRect.Top < rect.Top && rect.Right < areaRect.Right &&
            rect.Bottom < areaRect.Bottom)
            section.IsActive = false;
    }
}

void CComplexPictureSectionCreator::DeactivateSection(int index) {
    Kst::Check(sections[index].IsActive);
    sections[index].IsActive = false;
}

// Cuts in alternating directions, until no piece with a picture can be cut.
void CComplexPictureSectionCreator::cutCompletely(
    const CComplexPictureSection& section, bool isFirstCut, CSections& pieces) const {
    if (!cutSection(section, false, isFirstCut, pieces) && !cutSection(section, true, isFirstCut, pieces))
        return;
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (int i = pieces.Size() - 1; i >= 0; i--) {
            if (!pieces[i].IsActive || pieces[i].IsUncuttable)
                continue;
            CSections parts;
            if (!cutSection(pieces[i], !pieces[i].IsCutVertically, isFirstCut, parts)) {
                pieces[i].IsUncuttable = true;
                continue;
            }
            pieces.DeleteAt(i);
            for (int j = 0; j < parts.Size(); j++)
                pieces.InsertAt(parts[j], i + j);
            isChanged = true;
        }
    }
}

bool CComplexPictureSectionCreator::cutSection(
    const CComplexPictureSection& section, bool isVertical, bool isFirstCut, CSections& pieces) const {
    Kst::Check(pieces.IsEmpty() && section.IsActive && !section.IsUncuttable && section.InnerRects.Size() == 1);
    Kst::CArray<CSRect> ownPictures = pictures;
    RemoveIf(ownPictures, [&section](const CSRect& picture) { return !section.Region->IntersectsRect(picture); });
    if (ownPictures.IsEmpty())
        return false;
    const CComplexPicturesSeedsCreator creator(
        extractedObjects.Ptr(), !IsDigitalPage(coverage.GetPage().GetPageInfo()), section.Region.Ptr());
    Kst::CArray<CShortInterval> cuts;
    if (isVertical)
        creator.FindVerticalCuts(ownPictures, obstacles, cuts);
    else
        creator.FindHorizontalCuts(ownPictures, obstacles, isFirstCut, coverage, cuts);
    const CSRect rect(section.Region->GetBoundingRect());
    RemoveIf(cuts, [&](const CShortInterval& cut) {
        return isVertical ? cut.Begin == rect.Left || cut.End == rect.Right
                          : cut.Begin == rect.Top || cut.End == rect.Bottom;
    });
    // A cut that leaves nothing on one side is none.
    int badPiece = -1;
    while (!cuts.IsEmpty() && !makePieces(section, isVertical, cuts, pieces, badPiece)) {
        pieces.DeleteAll();
        cuts.DeleteAt(std::max(badPiece - 1, 0));
    }
    return !pieces.IsEmpty();
}

bool CComplexPictureSectionCreator::makePieces(const CComplexPictureSection& section, bool isVertical,
    const Kst::CArray<CShortInterval>& cuts, CSections& pieces, int& badPiece) const {
    for (int i = 0; i <= cuts.Size(); i++) {
        CSRect inner = section.InnerRects.First();
        CSRect outer = section.OuterRects.First();
        if (i > 0) {
            (isVertical ? inner.Left : inner.Top) = cuts[i - 1].End;
            (isVertical ? outer.Left : outer.Top) = cuts[i - 1].Begin;
        }
        if (i < cuts.Size()) {
            (isVertical ? inner.Right : inner.Bottom) = cuts[i].Begin;
            (isVertical ? outer.Right : outer.Bottom) = cuts[i].End;
        }
        const Kst::CPtr<Image::IRegion> region = section.Region->Copy();
        region->IntersectRect(inner);
        if (inner.Width() <= MaxLostPieceSize || inner.Height() <= MaxLostPieceSize || region->IsEmpty() ||
            !hasBlock(*region)) {
            badPiece = i;
            return false;
        }
        const bool hasPicture =
            std::ranges::any_of(pictures, [&region](const CSRect& picture) { return region->IntersectsRect(picture); });
        pieces.Add({hasPicture, region, {inner}, {outer}, isVertical});
    }
    return true;
}

bool CComplexPictureSectionCreator::hasBlock(const Image::IRegion& region) const {
    return std::ranges::any_of(
        coverage.GetBlocks(), [&region](const CRxycBlock* block) { return region.IntersectsRect(block->GetRect()); });
}

// Grows sections with a picture by what a cut through a block of text has parted from them.
void CComplexPictureSectionCreator::growSections() {
    CTriedDirections tried;
    while (growFirstSection(tried)) {}
}

bool CComplexPictureSectionCreator::growFirstSection(CTriedDirections& tried) {
    for (int i = 0; i < sections.Size(); i++) {
        if (!sections[i].IsActive || sections[i].IsGrown)
            continue;
        for (int part = 0; part < sections[i].InnerRects.Size(); part++) {
            const CSRect rect = sections[i].InnerRects[part];
            for (const TDirection direction : {D_Left, D_Up, D_Right, D_Down}) {
                if ((tried.GetOrAdd(rect) >> direction & 1) != 0)
                    continue;
                if (growSection(i, part, direction, tried))
                    return true;
                tried.GetOrAdd(rect) |= 1U << direction;
            }
        }
        sections[i].IsGrown = true;
    }
    return false;
}

bool CComplexPictureSectionCreator::growSection(int index, int part, TDirection direction, CTriedDirections& tried) {
    if (direction == D_Left || direction == D_Right)
        return false; // text is not read across vertical cuts
    const CSRect inner = sections[index].InnerRects[part];
    const CSRect outer = sections[index].OuterRects[part];
    for (int i = 0; i < sections.Size(); i++) {
        const CComplexPictureSection& other = sections[i];
        if (i == index || (other.IsActive && other.IsGrown))
            continue;
        for (int j = 0; j < other.InnerRects.Size(); j++) {
            const CSRect& rect = other.InnerRects[j];
            if (direction == D_Up ? rect.Bottom >= inner.Top : inner.Bottom >= rect.Top)
                continue;
            const CSRect bridge = getBridgeRect(inner, outer, rect, other.OuterRects[j]);
            if (bridge.IsEmpty() || !CComplexPicturesSeedsCreator::IsStripInsideText(bridge, coverage))
                continue;
            takeNeighbour(index, i, CSRect(rect), bridge, direction, tried);
            return true;
        }
    }
    return false;
}

// Gives a section what its neighbour has of it. A neighbour without picture gives only the piece at the border: it is
// cut around a thin strip there.
void CComplexPictureSectionCreator::takeNeighbour(
    int index, int neighbour, const CSRect& part, const CSRect& bridge, TDirection direction, CTriedDirections& tried) {
    CSections pieces;
    if (!sections[neighbour].IsActive) {
        Kst::Check(sections[neighbour].InnerRects.Size() == 1);
        const CSRect strip = direction == D_Up ? CSRect(bridge.Left, part.Bottom - 2, part.Right, part.Bottom + 1)
                                               : CSRect(bridge.Left, part.Top - 1, part.Right, part.Top + 2);
        pictures.Add(strip);
        sections[neighbour].IsActive = true;
        if (area->IntersectsRect(strip))
            cutCompletely(sections[neighbour], false, pieces);
    }
    const int active = static_cast<int>(
        std::ranges::find_if(pieces, [](const auto& piece) { return piece.IsActive; }) - pieces.begin());
    if (active == pieces.Size()) {
        mergeSections(sections[index], sections[neighbour]);
        sections.DeleteAt(neighbour);
        return;
    }
    const CSRect rect = pieces[active].InnerRects.First();
    tried.GetOrAdd(rect) = static_cast<unsigned>(part.Left < rect.Left) << D_Left |
        static_cast<unsigned>(part.Top < rect.Top) << D_Up | static_cast<unsigned>(rect.Right < part.Right) << D_Right |
        static_cast<unsigned>(rect.Bottom < part.Bottom) << D_Down;
    mergeSections(sections[index], pieces[active]);
    pieces.DeleteAt(active);
    sections.DeleteAt(neighbour);
    for (int i = 0; i < pieces.Size(); i++)
        sections.InsertAt(pieces[i], neighbour + i);
}

void CComplexPictureSectionCreator::MergeInactiveSections() {
    for (int i = 0; i < sections.Size(); i++) {
        for (int j = i + 1; j < sections.Size(); j++) {
            if (sections[i].IsActive || sections[j].IsActive || !doFaceEachOther(sections[i], sections[j]))
                continue;
            mergeSections(sections[i], sections[j]);
            sections.DeleteAt(j);
            i = -1; // from the start
            break;
        }
    }
}

void CComplexPictureSectionCreator::mergeSections(
    CComplexPictureSection& section, const CComplexPictureSection& other) const {
    section.Region = buildMergedRegion(section, other);
    FillRegionHoles(*section.Region);
    section.InnerRects.Append(other.InnerRects);
    section.OuterRects.Append(other.OuterRects);
}

// Unites the parts with the strips between them, the strips between these, and so on.
Kst::CPtr<Image::IRegion> CComplexPictureSectionCreator::buildMergedRegion(
    const CComplexPictureSection& section, const CComplexPictureSection& other) const {
    Kst::CArray<CSRect> inner = section.InnerRects;
    Kst::CArray<CSRect> outer = section.OuterRects;
    inner.Append(other.InnerRects);
    outer.Append(other.OuterRects);
    const int partsCount = inner.Size();
    Kst::CArray<CSRect> all;
    while (!inner.IsEmpty()) {
        all.Append(inner);
        Kst::CArray<CSRect> bridges;
        Kst::CArray<CSRect> outerBridges;
        for (int i = 0; i < inner.Size(); i++) {
            for (int j = i + 1; j < inner.Size(); j++) {
                if (DoRectsOverlap(inner[i], inner[j]))
                    continue;
                const CSRect bridge = getBridgeRect(inner[i], outer[i], inner[j], outer[j]);
                if (bridge.IsEmpty() || std::ranges::find(all, bridge) != all.end())
                    continue;
                bridges.Add(bridge);
                outerBridges.Add(widenBridge(bridge, IntersectRects(outer[i], outer[j])));
            }
        }
        inner = std::move(bridges);
        outer = std::move(outerBridges);
    }
    Kst::Check(all.Size() > partsCount);
    return IntersectRegions(*CreateRegionFromRects(all), *area);
}

}
