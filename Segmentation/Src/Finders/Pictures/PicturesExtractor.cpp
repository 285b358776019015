/*
 * Picks pictures out of an area by growing candidate rectangles, rating them and turning the
 * survivors into document objects. Extract finds the candidates, grows and merges them until
 * nothing changes, trims them and drops the weak ones. ExtractOnePicture sends a single rectangle
 * through much the same steps and answers it without a quality threshold. Both build a CSteps,
 * whose grower, trimmer and rater work from the same evidence, and both end in createPicture,
 * which cuts the region and fills the object. The switches are read while an extraction runs, so
 * they must be set before it.
 */
#include "Finders/Pictures/PicturesExtractor.h"

#include "Finders/Pictures/Extraction/DominantPictureFinder.h"
#include "Finders/Pictures/Extraction/PictureCandidatesFinder.h"
#include "Finders/Pictures/Extraction/PictureGrower.h"
#include "Finders/Pictures/Extraction/PictureParts.h"
#include "Finders/Pictures/Extraction/PictureRater.h"
#include "Finders/Pictures/Extraction/PictureTexts.h"
#include "Finders/Pictures/Extraction/PictureTrimmer.h"
#include "Finders/Pictures/InvertedParts.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinQuality = 256;

// The steps of one extraction, which share what was found in the area.
struct CSteps {
    explicit CSteps(const CPicturesArea& area, bool useSideSeparators)
        : Evidence(area), Grower(area, Evidence), Trimmer(area, Evidence), Rater(area, Evidence) {
        Grower.UseSideSeparators = useSideSeparators;
    }

    // Must stay the first member: members are built in the order of their declaration, and the
    // three below take a reference to the evidence in their constructors.
    const CPicturesEvidence Evidence;
    CPictureGrower Grower;
    const CPictureTrimmer Trimmer;
    CPictureRater Rater;
};

}

CPicturesExtractor::CPicturesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs, const Kst::CArray<CSRect>& occupiedRects,
    const Kst::CArray<const CWordFragment*>& noiseWords, int textHeight)
    : area(new CPicturesArea(region, pageObjects, paragraphs, occupiedRects, noiseWords, textHeight)) {
}

CPicturesExtractor::~CPicturesExtractor() = default;

void CPicturesExtractor::CreateCache() {
    CreateInvertedPartsCache();
}

void CPicturesExtractor::DestroyCache() {
    DestroyInvertedPartsCache();
}

void CPicturesExtractor::Extract(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures) {
    pictures.DeleteAll();
    const CPictureCandidatesFinder finder(*area);
    CPictureCandidates candidates;
    finder.Find(candidates);
    if (candidates.IsEmpty())
        return;
    CSteps steps(*area, useSideSeparators);
    // Repeats until a whole round leaves every candidate as it was. Merging comes after each round
    // that changed something, because a merged candidate may be able to grow again. The `|=` does
    // not short-circuit, so each candidate gets its turn even when an earlier one has grown.
    for (bool isGrown = true; isGrown;) {
        isGrown = false;
        for (CPictureCandidate* candidate : candidates)
            isGrown |= steps.Grower.Grow(*candidate);
        if (isGrown)
            finder.MergeBands(candidates);
    }
    // Vertical extension happens once, after growth has settled, and is followed by at most one
    // more merge; the growing loop is not entered again.
    bool isExtended = false;
    for (CPictureCandidate* candidate : candidates)
        isExtended |= steps.Grower.ExtendVertically(*candidate);
    if (isExtended)
        finder.MergeBands(candidates);

    for (CPictureCandidate* candidate : candidates) {
        steps.Grower.AdoptFrame(*candidate);
        steps.Trimmer.TrimToCore(*candidate, false);
        steps.Trimmer.WrapLines(*candidate, false);
        steps.Trimmer.AttachXPictures(*candidate);
    }
    // Depends on AttachXPictures above, since candidates are chosen here by whether they have
    // picture words.
    fitToXPictures(steps.Grower, steps.Trimmer, candidates);

    const bool hasTextLayer = area->PageObjects->GetTextLayer() != nullptr;
    RemoveCandidates(candidates, [&](CPictureCandidate& candidate) {
        // On a page with a text layer a frame alone does not confirm a candidate; pictures of the
        // source document must cover it as well. Without a text layer the frame is enough.
        const bool isConfirmed =
            candidate.HasFrame() && (!hasTextLayer || steps.Trimmer.IsCoveredByXPictures(candidate));
        // The rating scales the quality that the candidate already has instead of replacing it. A
        // candidate with a good rating is still dropped if its rectangle leaves the area's region.
        candidate.Quality = candidate.Quality * steps.Rater.CalculateQuality(candidate, isConfirmed);
        return candidate.Quality < MinQuality || !area->Region->ContainsRect(candidate.Rect);
    });
    if (candidates.IsEmpty())
        return;
    const Kst::CPtr<const Image::IRegion> pictureRegion = createPictureRegion();
    for (CPictureCandidate* candidate : candidates) {
        const Kst::CPtr<CPictureDocumentModelObject> picture =
            createPicture(steps.Evidence, *candidate, *pictureRegion);
        // The threshold is applied a second time, to the quality that the finished object reports,
        // which is asked for after its region and source pictures have been set.
        if (picture->GetQuality() >= MinQuality)
            pictures.Add(picture);
    }
}

// Fits candidates to the pictures of the source document that they show. These candidates come last.
void CPicturesExtractor::fitToXPictures(
    const CPictureGrower& grower, const CPictureTrimmer& trimmer, CPictureCandidates& candidates) const {
    CPictureCandidates shown;
    // Runs backwards so that detaching an item does not shift those still to be visited. Ownership
    // moves to `shown` and returns to `candidates` at the end, with the moved items in reverse
    // order.
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        if (!candidates[i]->XPictureWords.IsEmpty())
            shown.Add(candidates.DetachAt(i));
    }
    for (CPictureCandidate* candidate : shown) {
        grower.AdoptFrame(*candidate);
        trimmer.TrimToCore(*candidate, false);
        trimmer.FitToXPictures(*candidate);
    }
    candidates.AppendAllFrom(shown);
}

Kst::CPtr<CPictureDocumentModelObject> CPicturesExtractor::ExtractOnePicture(bool isConfirmed) {
    const CSRect rect = FindDominantPictureRect(*area);
    if (rect.IsEmpty())
        return nullptr;
    CSteps steps(*area, useSideSeparators);
    steps.Rater.AreBoxesRated = useSideSeparators;
    CPictureCandidate candidate(rect);
    // Source pictures are attached before growing here, whereas Extract attaches them after
    // trimming.
    steps.Trimmer.AttachXPictures(candidate);
    steps.Grower.Grow(candidate);
    steps.Grower.ExtendVertically(candidate);
    steps.Grower.AdoptFrame(candidate);
    steps.Trimmer.TrimToCore(candidate, true);
    steps.Trimmer.WrapLines(candidate, true);
    // This is the last chance to answer null. A poor rating below lowers the quality of the
    // picture but does not suppress it.
    if (!area->HoldsPicture(candidate.Rect))
        return nullptr;
    candidate.Quality = candidate.Quality * steps.Rater.CalculateQuality(candidate, isConfirmed);
    return createPicture(steps.Evidence, candidate, *createPictureRegion());
}

// Creates the region in which pictures may lie. It reaches a little beyond the area, unless they must keep to it.
Kst::CPtr<const Image::IRegion> CPicturesExtractor::createPictureRegion() const {
    if (isAreaRegionUsed)
        return area->Region;
    // Works on a copy, because inflating the area's own region would change it for all later
    // steps. With a text height of 20 the copy reaches 20 pixels further on each side.
    const Kst::CPtr<Image::IRegion> region = area->Region->Copy();
    region->Inflate(area->TextHeight, area->TextHeight);
    return region;
}

Kst::CPtr<CPictureDocumentModelObject> CPicturesExtractor::createPicture(
    const CPicturesEvidence& evidence, const CPictureCandidate& candidate, const Image::IRegion& pictureRegion) const {
    const Kst::CPtr<Image::IRegion> region = CreateRegion(candidate.Rect);
    region->Intersect(pictureRegion);
    // Only a candidate with neither a frame nor source pictures has its region parted from its
    // neighbours; either of the two already settles its extent.
    if (!candidate.HasFrame() && candidate.XPictureWords.IsEmpty())
        PartPictures(*area, evidence, candidate.Rect, *region);
    // The picture region may be wider than the area, so cutting to it does not prove that anything
    // of the picture lies in the area itself.
    Kst::Check(area->Region->Intersects(*region));
    const Kst::CPtr<CPictureDocumentModelObject> picture =
        CPictureDocumentModelObject::Create(region.Ptr(), area->PageObjects.Ptr(), false);
    if (isTextFetched)
        picture->SetInnerObjectsSearch(MakePictureTextsSearch(*area, evidence, candidate.Rect));
    if (candidate.HasFrame())
        picture->SetSeparatorsBox(candidate.SeparatorsBox);
    picture->SetBaseQuality(candidate.Quality);
    CPictureDocumentModelObject::CXPictures images;
    for (const CWordFragment* word : candidate.XPictureWords)
        word->AddXPicturesTo(images);
    picture->SetXPictures(images);
    picture->UpdateRect();
    return picture;
}

}
