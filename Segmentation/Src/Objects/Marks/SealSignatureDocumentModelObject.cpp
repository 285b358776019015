/*
 * Represents seals and signatures by a region in page coordinates and up to two traces, each a
 * region in the coordinates of a probability image together with that image. Creation converts
 * from the coordinates it is given to the other ones. Merging and clipping treat the page region
 * and both traces alike, so that they stay in step, and the rectangle follows the page region.
 * Qualities are computed from the traces on demand.
 */
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// The conversion changes a region in place, so it is done on a copy and the page region stays as
// it is.
Kst::CPtr<Image::IRegion> convertToImage(const Image::IRegion& pageRegion, const CProbabilityImage& image) {
    Kst::CPtr<Image::IRegion> result = pageRegion.Copy();
    image.ConvertFromExtractedObjectsToProbImage(*result);
    return result;
}

}

CSealSignatureDocumentModelObject::CSealSignatureDocumentModelObject(
    const Image::IRegion* pageRegion, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_SealSignature, pageObjects) {
    Kst::Check(pageRegion != nullptr);
    // RestrictToRegion changes this region in place, so it must not be the caller's.
    region = pageRegion->Copy();
    updateRect();
}

CSealSignatureDocumentModelObject::~CSealSignatureDocumentModelObject() = default;

Kst::CPtr<CSealSignatureDocumentModelObject> CSealSignatureDocumentModelObject::Create(
    Image::IRegion* imageRegion, CProbabilityImage* image, bool isSeal, Scrivo::IPageObjects* pageObjects) {
    Kst::Check(imageRegion != nullptr && image != nullptr);
    // The copy is converted to page coordinates, while the trace below keeps imageRegion itself in
    // those of the image.
    const Kst::CPtr<Image::IRegion> pageRegion = imageRegion->Copy();
    image->ConvertFromProbImageToExtractedObjects(*pageRegion);
    NormalizeRegion(*pageRegion);
    // The constructor leaves both traces empty. Just one of them is filled below, which makes the
    // object either a seal or a signature.
    const Kst::CPtr<CSealSignatureDocumentModelObject> result =
        new CSealSignatureDocumentModelObject(pageRegion.Ptr(), pageObjects);
    (isSeal ? result->seal : result->signature) = {imageRegion, image};
    return result;
}

Kst::CPtr<CSealSignatureDocumentModelObject> CSealSignatureDocumentModelObject::CreateSignature(
    const Image::IRegion* pageRegion, CProbabilityImage* image, Scrivo::IPageObjects* pageObjects) {
    Kst::Check(image != nullptr);
    const Kst::CPtr<CSealSignatureDocumentModelObject> result =
        new CSealSignatureDocumentModelObject(pageRegion, pageObjects);
    result->signature = {convertToImage(*pageRegion, *image), image};
    return result;
}

Kst::CPtr<CSealSignatureDocumentModelObject> CSealSignatureDocumentModelObject::Merge(
    const CSealSignatureDocumentModelObject& a, const CSealSignatureDocumentModelObject& b) {
    Kst::Check(a.GetPageObjects() == b.GetPageObjects());
    const Kst::CPtr<Image::IRegion> pageRegion = UniteRegions(*a.region, *b.region);
    NormalizeRegion(*pageRegion);
    const Kst::CPtr<CSealSignatureDocumentModelObject> result =
        new CSealSignatureDocumentModelObject(pageRegion.Ptr(), a.GetPageObjects());
    // Seals and signatures are merged apart, so a seal merged with a signature is both afterwards.
    result->seal = mergeTraces(a.seal, b.seal);
    result->signature = mergeTraces(a.signature, b.signature);
    return result;
}

CSealSignatureDocumentModelObject::CTrace CSealSignatureDocumentModelObject::mergeTraces(
    const CTrace& a, const CTrace& b) {
    if (a.Region == nullptr || b.Region == nullptr) {
        // If only one side has a region, its copy is taken, so that clipping the merged object
        // does not touch the source. If neither has one, the trace stays empty.
        const CTrace& only = a.Region != nullptr ? a : b;
        return only.Region != nullptr ? CTrace{only.Region->Copy(), only.Image} : CTrace();
    }
    // Regions in the coordinates of different images cannot be united.
    Kst::Check(a.Image == b.Image);
    return {UniteRegions(*a.Region, *b.Region), a.Image};
}

void CSealSignatureDocumentModelObject::RestrictToRegion(const Image::IRegion& clipRegion) {
    // Nothing would be cut off, so the conversions for the traces are saved.
    if (clipRegion.ContainsRegion(*region))
        return;
    region->Intersect(clipRegion);
    updateRect();
    restrictTrace(seal, clipRegion);
    restrictTrace(signature, clipRegion);
}

void CSealSignatureDocumentModelObject::restrictTrace(CTrace& trace, const Image::IRegion& clipRegion) {
    // The clip region is in page coordinates and must first be brought into those of the trace's
    // own image.
    if (trace.Region != nullptr)
        trace.Region->Intersect(*convertToImage(clipRegion, *trace.Image));
}

const Image::IRegion* CSealSignatureDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

const Image::IRegion* CSealSignatureDocumentModelObject::GetSealRegion() const {
    return seal.Region.Ptr();
}

const Image::IRegion* CSealSignatureDocumentModelObject::GetSignatureRegion() const {
    return signature.Region.Ptr();
}

CQuality CSealSignatureDocumentModelObject::calculateQuality(const CTrace& trace) {
    if (trace.Region == nullptr)
        return CQuality::UndefinedQuality;
    return CQuality::FromRatio(trace.Image->CalculateMeanPixelValue(*trace.Region));
}

void CSealSignatureDocumentModelObject::updateRect() {
    SetRect(CSRect(region->GetBoundingRect()));
}

}
