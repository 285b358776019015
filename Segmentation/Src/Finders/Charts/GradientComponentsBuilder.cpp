/*
 * Sets the order, the limits and the merge test by which neighbouring fragments become larger
 * patches; the walk over the list is left to the base class. SortObjects must run before TryMerge,
 * because it stores the list that TryMerge rearranges. TryMerge asks canMerge about distance, size
 * and gradient separators, then folds one fragment into the other and deletes the spare node.
 */
#include "Finders/Charts/GradientComponentsBuilder.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// The old rectangle is saved first because a region made for the fragment must cover only its
// former shape. Made from the united rectangle, it would fill the gap between the pieces too. Two
// fragments without regions stay plain rectangles and do take in that gap.
void mergeFragments(CInvertedZone& fragment, const CInvertedZone& other) {
    const CSRect oldRect = fragment.GetRect();
    fragment.SetRect(UniteRects(oldRect, other.GetRect()));
    if (fragment.GetOwnRegion() == nullptr && other.GetOwnRegion() != nullptr)
        fragment.SetOwnRegion(CreateRegion(oldRect).Ptr());
    if (fragment.GetOwnRegion() != nullptr)
        fragment.GetOwnRegion()->Unite(*other.GetRegion());
}

int getSize(const CSRect& rect) {
    return std::max(rect.Width(), rect.Height());
}

}

Kst::CPtrOwner<CPictureFragmentListNode> CreatePictureFragmentNode() {
    return Kst::CPtrOwner<CPictureFragmentListNode>(new CPictureFragmentListNode);
}

CGradientComponentsBuilder::CGradientComponentsBuilder(
    const IExtractedObjects* extractedObjects, int maxFragmentSize, int maxGap)
    : extractedObjects(extractedObjects), maxFragmentSize(maxFragmentSize), maxGap(maxGap) {
    Kst::Check(extractedObjects != nullptr && maxFragmentSize >= 1 && maxGap >= 1);
}

void CGradientComponentsBuilder::SortObjects(CPictureFragmentsList& newList) {
    list = &newList;
    SortList(newList, [](const CPictureFragmentListNode& a, const CPictureFragmentListNode& b) {
        return IsBeforeByPosition(a.Fragment, b.Fragment, true);
    });
}

bool CGradientComponentsBuilder::CanStartMerging(const CPictureFragmentListNode& node) const {
    return getSize(node.Fragment->GetRect()) < maxFragmentSize;
}

bool CGradientComponentsBuilder::CanFollow(
    const CPictureFragmentListNode& node, const CPictureFragmentListNode& next) const {
    // With maxGap 5, next may start 4 pixels below the bottom of node, but not 5.
    return next.Fragment->GetTop() - node.Fragment->GetBottom() < maxGap;
}

bool CGradientComponentsBuilder::TryMerge(CPictureFragmentListNode& node, CPictureFragmentListNode* other) {
    if (!canMerge(*node.Fragment, *other->Fragment))
        return false;
    if (other->Fragment->GetTop() < node.Fragment->GetTop()) // the list stays in its order
        list->InsertBefore(list->Detach(&node), other);
    mergeFragments(*node.Fragment, *other->Fragment);
    // After a true result other no longer exists, so the caller must not touch it.
    delete other;
    return true;
}

bool CGradientComponentsBuilder::canMerge(const CInvertedZone& fragment, const CInvertedZone& other) const {
    const CSRect reach = InflatedRect(other.GetRect(), maxGap);
    if (!DoRectsOverlap(fragment.GetRect(), reach) ||
        (fragment.HasFreeShape() && !fragment.GetOwnRegion()->IntersectsRect(reach)))
        return false;
    // Only other is measured here; the size of fragment is left to CanStartMerging.
    if (getSize(other.GetRect()) >= maxFragmentSize)
        return false;
    const CSRect rect = UniteRects(fragment.GetRect(), other.GetRect());
    // The joint rectangle includes the gap, so a separator that runs between the two pieces bars
    // the merge as well.
    return !HasObjectIntersectingRect(extractedObjects->GetHorzGradientSeparators().GetMap(), rect) &&
        !HasObjectIntersectingRect(extractedObjects->GetVertGradientSeparators().GetMap(), rect);
}

}
