/*
 * Fills a context with the fragments its lines are to be made of. Whole words of the page are
 * tried first; if words are mixed, those that cross the edge of the region are then replaced by
 * their parts. `CIntakeRegion` decides what lies inside, and each fragment goes through `take`,
 * which also resets marks left in it.
 */
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Objects/Text/FragmentTolerance.h"
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr CQuality MinPartQuality = 204;

// The region of a context and the same grown by the tolerance.
class CIntakeRegion {
public:
    explicit CIntakeRegion(const CLinesExtractionContext& context)
        : region(*context.Region), rect(context.RegionRect), grownRegion(region.Copy()) {
        // Grows a copy, since the region itself belongs to the context. `region` must be declared
        // before the copy that is made from it.
        grownRegion->Inflate(context.Tolerance, context.Tolerance);
        grownRect = CSRect(grownRegion->GetBoundingRect());
    }

    const CSRect& GetGrownRect() const { return grownRect; }

    // Inside the grown region, with pixels in the region itself.
    bool Holds(const CWordFragment& fragment) const {
        const CSRect& fragmentRect = fragment.GetRect();
        if (!grownRect.IncludesRect(fragmentRect))
            return false;
        if (!grownRegion->IsRectangular() && !IsObjectInsideRegion(fragment, *grownRegion))
            return false;
        // A word may stick out by the tolerance but must touch the region proper: one that lies
        // wholly in the margin is refused.
        return DoRectsOverlap(fragmentRect, rect) && region.IntersectsRect(fragmentRect);
    }

    bool Meets(const CWordFragment& fragment) const {
        return DoRectsOverlap(fragment.GetRect(), grownRect) && DoesObjectIntersectRegion(fragment, *grownRegion);
    }

private:
    const Image::IRegion& region;
    const CSRect rect;
    const Kst::CPtr<Image::IRegion> grownRegion;
    CSRect grownRect;
};

void take(CLinesExtractionContext& context, CWordFragment* fragment) {
    context.Fragments->AddObject(fragment);
    fragment->Marks &= ~(FM_Crossing | FM_Used);
}

// Takes the smaller words of which those that stick out of the region are made, in their place.
void takeParts(CLinesExtractionContext& context, const CIntakeRegion& region, const CFragmentsList& crossingWords) {
    // The option holds while the guard lives, so the query below can give other words than the one
    // in `TakeFragmentsOfPage`.
    const CMixinOptionGuard guard(context.PageObjects->GetExtractedObjects(), 0);
    CFragmentsList parts;
    for (const CWordFragment* word : crossingWords) {
        parts.DeleteAll();
        context.ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(word->GetRect(), parts);
        for (CWordFragment* part : parts) {
            // The search for a containing rectangle also keeps a part found through two crossing
            // words from being taken twice.
            if (part->GetQuality() >= MinPartQuality && part->IsInverted() == context.IsInverted &&
                region.Holds(*part) && !HasObjectContainingRect(context.Fragments->GetMap(), part->GetRect()))
                take(context, part);
        }
    }
}

}

void TakeFragmentsOfPage(CLinesExtractionContext& context) {
    const CIntakeRegion region(context);
    const bool takesParts = AreWordsMixed(*context.PageObjects);
    CFragmentsList words;
    context.ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(region.GetGrownRect(), words);
    context.Fragments->SetEstimatedObjectsCount(words.Size());
    CFragmentsList crossingWords;
    for (CWordFragment* word : words) {
        Kst::Check(!word->IsVertical());
        if (word->IsInverted() != context.IsInverted)
            continue;
        if (region.Holds(*word))
            take(context, word);
        else if (takesParts && region.Meets(*word))
            crossingWords.Add(word);
    }
    // Comes after the loop, when the whole words are in the map and parts inside them can be
    // recognised.
    if (!crossingWords.IsEmpty())
        takeParts(context, region, crossingWords);
}

// Tests neither region nor inversion nor use; earlier marks are simply cleared.
void TakeFragments(CLinesExtractionContext& context, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) {
    context.Fragments->SetEstimatedObjectsCount(fragments.Size());
    for (const Kst::CPtr<CWordFragment>& fragment : fragments)
        take(context, fragment.Ptr());
}

void TakeFreeFragmentsOfRegion(CLinesExtractionContext& context, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) {
    const CIntakeRegion region(context);
    int keptCount = 0;
    for (int i = 0; i < fragments.Size(); i++) {
        // The use must be asked before `take`, which clears it.
        if (!IsFragmentUsed(*fragments[i]) && region.Holds(*fragments[i]))
            take(context, fragments[i].Ptr());
        else
            std::swap(fragments[keptCount++], fragments[i]);
    }
    // Cuts off the taken fragments, which the swaps have moved to the end; the others keep their
    // order. Of A, B, C with B taken, C moves to the second place and the size becomes 2.
    fragments.SetSize(keptCount);
}

}
