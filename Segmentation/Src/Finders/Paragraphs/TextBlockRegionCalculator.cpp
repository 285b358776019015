/*
 * Finds out where the rectangles of text parts collide with other parts or with foreign regions,
 * and shapes regions for the parts that have to give way. The collisions are first gathered as
 * cuts for each part. A region is then formed from the part's lines and the cuts that matter, and
 * clipped to the part's rectangle. If it falls into pieces, the lines are shared out among new
 * parts. All cuts must be known before the list of parts is changed, since they are keyed by the
 * addresses of the parts.
 */
#include "Finders/Paragraphs/TextBlockRegionCalculator.h"

#include "Objects/RegionFormer.h"
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian::TextBlockBuilder {

namespace {

using CRegions = CTextBlockRegionCalculator::CRegions;
using CPartRegions = CTextBlockRegionCalculator::CPartRegions;

bool hasLineInRect(const CTextBlockPart& part, const CSRect& rect) {
    return part.HasLineInRect(rect, [](const CLineFragment&) { return true; });
}

// Whether the part can have a region. A single line keeps its rectangle, whatever reaches into it.
bool canHaveRegion(const CTextBlockPart& part) {
    return part.GetLines().Size() >= 2;
}

Kst::CPtr<Image::IRegion> createLinesRegion(const CTextBlockPart& part) {
    Kst::CArray<CSRect> rects;
    for (const CLineFragment* line : part.GetLines())
        rects.Add(line->GetRect());
    return CreateRegionFromRects(rects);
}

// Makes a part of every piece of the region, with the lines in it.
void splitPart(
    const CTextBlockPart& part, const CRegions& pieces, CTextBlockParts& newParts, CPartRegions& partRegions) {
    Kst::Check(pieces.Size() >= 2);
    Kst::CArray<CLineFragment*> remaining = part.GetLines();
    for (const Kst::CPtr<Image::IRegion>& piece : pieces) {
        Kst::CPtr<CTextBlockPart> newPart;
        // Backwards, so that deleting an entry does not move those still to be tested.
        for (int i = remaining.Size() - 1; i >= 0; i--) {
            if (!piece->IntersectsRect(remaining[i]->GetRect()))
                continue;
            // No line may lie across the border of a piece. A line goes to the first piece it
            // touches, so that piece would otherwise claim the whole line while holding only some
            // of it.
            Kst::Check(piece->ContainsRect(remaining[i]->GetRect()));
            if (newPart == nullptr)
                newPart = new CTextBlockPart(remaining[i]);
            else
                newPart->AddLine(remaining[i]);
            remaining.DeleteAt(i);
        }
        if (newPart == nullptr)
            continue;
        // Clipping to the new part's rectangle can break the piece again. A U-shaped piece with
        // lines only in its two arms loses the bow that joined them, and each arm becomes a part
        // of its own.
        const Kst::CPtr<Image::IRegion> region = piece->Copy();
        region->IntersectRect(newPart->GetRect());
        CRegions smallerPieces;
        region->GetComponents(smallerPieces, false);
        if (smallerPieces.Size() > 1) {
            splitPart(*newPart, smallerPieces, newParts, partRegions);
            continue;
        }
        if (!region->IsEmpty())
            partRegions.Set(newPart.Ptr(), region);
        newParts.Add(newPart);
    }
    Kst::Check(remaining.IsEmpty());
}

}

CTextBlockRegionCalculator::CTextBlockRegionCalculator(int resolution, const CRegions& foreignRegions)
    : resolution(resolution), foreignRegions(foreignRegions) {
}

void CTextBlockRegionCalculator::CalculateRegions(CTextBlockParts& parts, CPartRegions& partRegions) {
    collectPartConflicts(parts);
    collectForeignRegions(parts);
    if (cuts.IsEmpty())
        return;
    const CSRect allPartsRect = UniteRects(parts);
    const Kst::CPtr<Image::IRegion> baseRegion = CreateRegion(allPartsRect);

    CTextBlockParts keptParts;
    CTextBlockParts newParts;
    for (const Kst::CPtr<CTextBlockPart>& part : parts) {
        CRegions pieces;
        Kst::CPtr<Image::IRegion> region;
        if (cuts.Has(part.Ptr())) {
            CRegions linesRegions;
            linesRegions.Add(createLinesRegion(*part));
            const CRegions partCuts = selectCuts(*part, *linesRegions.First());
            // No cut is left when all that reaches in is covered by lines. The part then stays in
            // the list without a region.
            if (!partCuts.IsEmpty()) {
                region = CRegionFormer(baseRegion.Ptr(), resolution, 0, linesRegions, partCuts).FormRegion();
                region->IntersectRect(part->GetRect());
                region->GetComponents(pieces, false);
            }
        }
        if (pieces.Size() > 1) {
            splitPart(*part, pieces, newParts, partRegions);
            continue;
        }
        keptParts.Add(part);
        if (!pieces.IsEmpty())
            partRegions.Set(part.Ptr(), region);
    }
    parts = keptParts;
    parts.Append(newParts);
}

void CTextBlockRegionCalculator::addLineCuts(const CTextBlockPart& part, const CTextBlockPart& other) {
    for (const CLineFragment* line : other.GetLines())
        cuts.GetOrAdd(&part).Add(CreateRegion(line->GetRect()));
}

// Finds parts whose rectangles overlap, and which of them gives way. The part with lines in the other one's rectangle
// is in its right; without any the smaller one gives way.
void CTextBlockRegionCalculator::collectPartConflicts(const CTextBlockParts& parts) {
    CRectangularAreasMapBody map(parts.Size());
    for (const Kst::CPtr<CTextBlockPart>& part : parts)
        map.AddObject(part.Ptr());
    for (const Kst::CPtr<CTextBlockPart>& part : parts) {
        if (!canHaveRegion(*part))
            continue;
        Kst::CFastArray<const CRectangularArea*, 16> found;
        map.FindAreasInRect(part->GetRect(), found);
        for (const CRectangularArea* area : found) {
            const CTextBlockPart& other = *static_cast<const CTextBlockPart*>(area);
            if (&other == part.Ptr())
                continue;
            // With lines on both sides each part avoids only the lines of the other one. If only
            // the other part has lines here, its whole rectangle is cut out. If neither has, the
            // smaller area gives way, such as 400 against 900, and equal areas count as smaller
            // for both.
            const bool isOtherInside = hasLineInRect(other, part->GetRect());
            const bool isInsideOther = hasLineInRect(*part, other.GetRect());
            if (isOtherInside && isInsideOther)
                addLineCuts(*part, other);
            else if (isOtherInside || (!isInsideOther && part->GetRect().Area() <= other.GetRect().Area()))
                cuts.GetOrAdd(part.Ptr()).Add(CreateRegion(other.GetRect()));
        }
    }
}

void CTextBlockRegionCalculator::collectForeignRegions(const CTextBlockParts& parts) {
    for (const Kst::CPtr<Image::IRegion>& region : foreignRegions) {
        for (const Kst::CPtr<CTextBlockPart>& part : parts) {
            if (canHaveRegion(*part) && region->IntersectsRect(part->GetRect()))
                cuts.GetOrAdd(part.Ptr()).Add(region);
        }
    }
}

// Selects the cuts that reach into the part beside its lines.
CRegions CTextBlockRegionCalculator::selectCuts(const CTextBlockPart& part, const Image::IRegion& linesRegion) {
    CRegions selected;
    // CalculateRegions asks only for parts that have cuts, so the entry exists.
    for (const Kst::CPtr<Image::IRegion>& region : *cuts.Find(&part)) {
        // The cut may be shared with other parts, so the lines are taken out of a copy. The cut
        // itself is selected whole.
        const Kst::CPtr<Image::IRegion> rest = region->Copy();
        rest->SubtractRegion(linesRegion);
        if (rest->IntersectsRect(part.GetRect()))
            selected.Add(region);
    }
    return selected;
}

}
