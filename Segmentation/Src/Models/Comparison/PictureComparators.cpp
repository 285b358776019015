/*
 * Weighs two instances by what they do with pictures. One comparison looks for inverted areas that
 * one instance reads as a lone picture while the other has them inside a larger plain picture; it
 * walks the wrapped instances and brings the regions to the context's page before matching them.
 * The other takes the curved vector drawings of the page and sets the area lost by one instance
 * against the area lost by the other, with positive votes for the first.
 */
#include "Models/Comparison/PictureComparators.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <VectorObject.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CRegionRefs = Kst::CArray<Kst::CPtr<const Image::IRegion>>;

constexpr int MaxVotesOfInvertedPart = 25;

// Of a drawing's area
const Kst::rational MaxLostShare(3, 10);
const Kst::rational MinHeldShare(9, 10);

constexpr int DrawingUnit = 12; // points; areas count in squares of it
constexpr int VotesOfLargeDrawings = 12; // from 10 squares on
constexpr int VotesOfHugeDrawings = 14; // from 100 squares on

Kst::CPtr<const Image::IRegion> convertRegion(
    const Image::IRegion& region, const Scrivo::IPageObjects& from, const Scrivo::IPageObjects& to) {
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    // Wrapped instances can have page objects of their own, so the image serves as the common
    // ground: out of one page with prepare and convert, into the other with convert and finish.
    // The steps change the region in place, hence the copy.
    if (&from != &to) {
        from.ConvertRegionToImagePrepare(*result);
        from.ConvertRegionToImage(*result);
        to.ConvertRegionFromImage(*result);
        to.ConvertRegionFromImageFinish(*result);
    }
    return result;
}

void addPictureRegions(const CInstancesComparisonContext& context, const CInstance& instance,
    const Image::IRegion& area, CRegionRefs& regions) {
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance, FBT_Picture)) {
        // The area is in the coordinates of the instance, so containment is tested before the
        // conversion. A picture that is partly outside is left out.
        if (Kst::ClassCast<const CFoundPictureBlock>(block).GetKind() != Scrivo::PIK_Screenshot &&
            area.ContainsRegion(*block->GetRegion()))
            regions.Add(
                convertRegion(*block->GetRegion(), *instance.GetPageObjects(), *context.Context.GetPageObjects()));
    }
}

// Collects the pictures that are not white on black: not found on an inverted page, unless that was inverted again.
void collectPlainPictures(
    const CInstancesComparisonContext& context, const CInstance& instance, bool isInverted, CRegionRefs& regions) {
    Kst::CArray<const CInstance*> parts;
    instance.CollectWrappedInstances(parts);
    if (!isInverted) {
        // The areas of the wrapped parts are taken out, so that a picture inside one is left to
        // the call for that part, which knows whether it is inverted.
        const Kst::CPtr<Image::IRegion> ownArea = instance.GetAnalysedArea()->Copy();
        for (const CInstance* part : parts) {
            ownArea->SubtractRegion(
                *convertRegion(*part->GetAnalysedArea(), *part->GetPageObjects(), *instance.GetPageObjects()));
        }
        addPictureRegions(context, instance, *ownArea, regions);
    }
    // Each inverted instance on the way down flips the state: inside one a picture is white on
    // black, inside a second one within it the picture is plain again.
    for (const CInstance* part : parts)
        collectPlainPictures(context, *part, isInverted != (part->GetModel() == DM_InvertedModel), regions);
}
CRegionRefs getPlainPictures(const CInstancesComparisonContext& context, const CInstance& instance) {
    CRegionRefs regions;
    collectPlainPictures(context, instance, instance.GetModel() == DM_InvertedModel, regions);
    return regions;
}

// Finds the inverted areas that were read as nothing but a picture.
CRegionRefs getInvertedPictures(const CInstancesComparisonContext& context, const CInstance& instance) {
    Kst::CArray<const CInvertedDocumentModelInstance*> invertedInstances;
    CollectModelInstances(instance, invertedInstances);
    CRegionRefs regions;
    for (const CInvertedDocumentModelInstance* inverted : invertedInstances) {
        // With a single leaf block, and that one a picture, there is no text or other block in the
        // area.
        if (GetLeafBlocks(*inverted).Size() == 1)
            addPictureRegions(context, *inverted, *inverted->GetAnalysedArea(), regions);
    }
    if (regions.IsEmpty())
        return regions;
    // An inversion inside another is collected too, and so is the outer one, though their picture
    // is plain. Such regions turn up among the plain pictures as well and are dropped by equality,
    // which works because both lists are in the coordinates of the same page.
    const CRegionRefs plainPictures = getPlainPictures(context, instance);
    CRegionRefs result;
    for (const Kst::CPtr<const Image::IRegion>& region : regions) {
        if (std::ranges::none_of(
                plainPictures, [&region](const auto& plainPicture) { return plainPicture->Equals(*region); }))
            result.Add(region);
    }
    return result;
}

int rateWholePictures(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CRegionRefs parts = getInvertedPictures(context, other);
    if (parts.IsEmpty())
        return 0;
    int votes = 0;
    for (const Kst::CPtr<const Image::IRegion>& picture : getPlainPictures(context, instance)) {
        for (const Kst::CPtr<const Image::IRegion>& part : parts) {
            // The votes follow the share of the picture that the part takes: 40000 of 100000
            // pixels give 0.4 * 25 = 10. Several parts of a picture add up. A picture that
            // contains a part with pixels has an area above zero, so the division is defined.
            if (!part->IsEmpty() && picture->ContainsRegion(*part))
                votes += (Kst::rational(part->GetArea(), picture->GetArea()) * MaxVotesOfInvertedPart).Round();
        }
    }
    return votes;
}

// A single curve is enough. Rules, frames and table grids made of straight segments do not count
// as drawings.
bool isDrawn(const CVectorObject& object) {
    Kst::CArray<CVectorPathElement> path;
    object.GetVectorPathElements(path);
    return std::ranges::any_of(path, [](const CVectorPathElement& element) { return element.IsCurve(); });
}

// The blocks are united first, so overlapping ones do not count twice. Of a drawing of 1000
// pixels, 299 covered mean that it is lost, 300 that it is not.
bool isLost(const CSRect& drawing, const CLeafBlocks& blocks) {
    const Kst::CPtr<Image::IRegion> covered = CreateRegion();
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetRect().Intersects(drawing))
            covered->Unite(*block->GetRegion());
    }
    return covered->GetPixelCountInRect(drawing) < MaxLostShare * drawing.Area();
}
// Here one block must hold the drawing by itself: two blocks with a half each do not, though the
// drawing is not lost either.
bool isHeld(const CSRect& drawing, const CLeafBlocks& blocks) {
    return std::ranges::any_of(blocks, [&drawing](const Kst::CPtr<const CFoundBlock>& block) {
        return block->GetRect().Intersects(drawing) &&
            block->GetRegion()->GetPixelCountInRect(drawing) > MinHeldShare * drawing.Area();
    });
}

// Whether a word of the source document touches the drawing.
bool isTouchedByWord(const CSRect& drawing, const IExtractedObjects& objects) {
    return objects.GetWordFragments().GetMap().HasAreaInRect(drawing, [&drawing](const CRectangularArea& area) {
        const auto& word = static_cast<const CWordFragment&>(area);
        // The rectangle of a word with a free shape can reach into the drawing while the word does
        // not, so its own region decides.
        return word.GetXObjectInfo() != nullptr &&
            (!word.HasFreeShape() || word.GetOwnRegion()->IntersectsRect(drawing));
    });
}

}

int CompareByInvertedPicturePart(const CInstancesComparison& comparison) {
    return CompareRates<rateWholePictures>(comparison);
}

int CompareByXInfo(const CInstancesComparison& comparison) {
    const CDocumentModelContext& context = comparison.Context.Context;
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    auto drawings = objects.GetVectorObjects().FindInRect(context.GetAnalysedAreaRect());
    if (drawings.IsEmpty())
        return 0;
    const CLeafBlocks firstBlocks = GetLeafBlocks(comparison.Pair.GetFirst());
    const CLeafBlocks secondBlocks = GetLeafBlocks(comparison.Pair.GetSecond());
    Kst::CArray<CSRect> lostByFirst;
    Kst::CArray<CSRect> lostBySecond;
    for (const CVectorObject* drawing : drawings) {
        const CSRect& rect = drawing->GetRect();
        if (!context.GetAnalysedAreaRect().IncludesRect(rect) || !isDrawn(*drawing))
            continue;
        // A drawing lost by both instances ends up in neither list, because a block that holds
        // over 9/10 of it rules out a loss. Drawings covered in part, between the two limits, do
        // not count against anyone.
        if (isLost(rect, firstBlocks)) {
            if (isHeld(rect, secondBlocks) && isTouchedByWord(rect, objects))
                lostByFirst.Add(rect);
        } else if (isLost(rect, secondBlocks) && isHeld(rect, firstBlocks) && isTouchedByWord(rect, objects)) {
            lostBySecond.Add(rect);
        }
    }
    // Areas are taken from united rectangles, so drawings that overlap count once. More lost by
    // the second makes the difference positive, in favour of the first.
    const long long difference =
        CreateRegionFromRects(lostBySecond)->GetArea() - CreateRegionFromRects(lostByFirst)->GetArea();
    // At 300 dpi the unit is 50 pixels and a square 2500. A difference of 10000 makes 4 squares
    // and 4 votes, 25000 makes 10 squares and 12 votes; less than half a square rounds to none.
    const int unit = ConvertPointsToPixels(DrawingUnit, objects.GetResolution());
    const Kst::rational squares(std::abs(difference), unit * unit);
    const int votes = squares >= 100 ? VotesOfHugeDrawings : squares >= 10 ? VotesOfLargeDrawings : squares.Round();
    return difference < 0 ? -votes : votes;
}

}
