/*
 * Turns a corner formed by a vertical and a horizontal separator into a split of the area into
 * that corner and the rest. Generate feeds the black and dotted separators of both directions to a
 * frames builder and goes on if exactly one frame comes out. createSplit then works out the two
 * regions, and isAnyObjectCut can still veto the result.
 */
#include "SeparatorFramesSplitGenerator.h"

#include "Finders/Separators/SeparatorsFramesBuilder.h"
#include <Errors.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

CSeparatorFramesSplitGenerator::CSeparatorFramesSplitGenerator(
    const CDocumentModelContext& context, const CPageArea& area)
    : area(area), extractedObjects(*context.GetPageObjects()->GetExtractedObjects()) {
}

void CSeparatorFramesSplitGenerator::Generate(Kst::CPointerArray<CPageSplit>& splits) const {
    // The mask has just the corner bit, hence the check below that the type is a corner or -1.
    CSeparatorsFramesBuilder builder(
        &area.GetRegion(), extractedObjects.GetWordFragments(), area.GetTextHeight(), 1u << SFT_Corner);
    for (const bool isVertical : {true, false}) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(extractedObjects, area.GetRect(), isVertical, {SK_Black, SK_Dotted}, separators);
        for (const CSeparatorVariant& separator : separators)
            builder.AddSeparator(separator);
    }
    Kst::CPointerArray<CSeparatorsFrame> frames;
    const int type = builder.BuildFrames(frames);
    Kst::Check(type == SFT_Corner || type == -1);
    if (frames.Size() != 1)
        return;
    const auto* const frame = dynamic_cast<const CCornerSeparatorsFrame*>(frames[0]);
    Kst::Check(frame != nullptr);
    Kst::CPtrOwner<CPageSplit> split = createSplit(*frame);
    if (split == nullptr)
        return;
    // The owner lets go only after Add has returned, so the split is not leaked if Add throws.
    splits.Add(split.Ptr());
    split.Detach();
}

// Creates the split along the corner. Neither part has its separators.
Kst::CPtrOwner<CPageSplit> CSeparatorFramesSplitGenerator::createSplit(const CCornerSeparatorsFrame& frame) const {
    const CSRect& vertical = frame.GetVertSeparator().GetRect();
    const CSRect& horizontal = frame.GetHorzSeparator().GetRect();
    const bool isLeft = frame.GetPosition() == CP_TopLeft || frame.GetPosition() == CP_BottomLeft;
    const bool isTop = frame.GetPosition() == CP_TopLeft || frame.GetPosition() == CP_TopRight;
    // The corner stops short of the separators, while the removed rectangle takes them in. With an
    // area from (0, 0), a top left corner, a vertical separator from 100 to 104 and a horizontal
    // one from 200 to 204, the corner is 100 by 200 pixels and the rest loses 104 by 204.
    CSRect cornerRect = area.GetRect();
    CSRect removedRect = area.GetRect();
    (isLeft ? cornerRect.Right : cornerRect.Left) = isLeft ? vertical.Left : vertical.Right;
    (isLeft ? removedRect.Right : removedRect.Left) = isLeft ? vertical.Right : vertical.Left;
    (isTop ? cornerRect.Bottom : cornerRect.Top) = isTop ? horizontal.Top : horizontal.Bottom;
    (isTop ? removedRect.Bottom : removedRect.Top) = isTop ? horizontal.Bottom : horizontal.Top;

    const Kst::CPtr<Image::IRegion> corner = IntersectRegions(*CreateRegion(cornerRect), area.GetRegion());
    const Kst::CPtr<Image::IRegion> rest = area.GetRegion().Copy();
    rest->SubtractRect(removedRect);
    if (corner->IsEmpty() || isAnyObjectCut(*corner))
        return {};
    return Kst::CPtrOwner<CPageSplit>(new CPageSplitBySeparatorsCorner(frame, corner.Ptr(), rest.Ptr()));
}

bool CSeparatorFramesSplitGenerator::isAnyObjectCut(const Image::IRegion& corner) const {
    constexpr unsigned Kinds =
        1u << PAOT_LineFragment | 1u << PAOT_Table | 1u << PAOT_Chart | 1u << PAOT_Picture | 1u << PAOT_InvertedZone;
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest::WithoutSpecks(Kinds, area.GetRect(), extractedObjects.GetResolution()), objects);
    for (const CPageAreaObject* object : objects) {
        // An object is cut when it meets the corner without lying wholly inside it; one entirely
        // in the rest passes. The corner is limited to the area's region, so an object that
        // reaches from it out of that region counts as cut too.
        if (corner.IntersectsRect(object->GetRect()) && !corner.ContainsRect(object->GetRect()))
            return true;
    }
    return false;
}

}
