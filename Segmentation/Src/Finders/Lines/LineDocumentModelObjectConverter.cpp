/*
 * Carries lines and word fragments over to page objects whose image is turned, so that horizontal
 * text becomes vertical and the reverse. Boxes and regions go from the source into image
 * coordinates and from there into the target, and are clipped to the image and to the target page
 * on the way. The results are new objects built from converted copies, and the originals stay as
 * they are.
 */
#include "Finders/Lines/LineDocumentModelObjectConverter.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <Errors.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

CLineDocumentModelObjectConverter::CLineDocumentModelObjectConverter(
    Scrivo::IPageObjects* target, const Scrivo::IPageObjects* source)
    : target(target), source(source), targetRect(target->GetExtractedObjects()->GetPageRect()) {
    Kst::Check(target != source);
}

Kst::CPtr<CLineDocumentModelObject> CLineDocumentModelObjectConverter::ConvertLine(
    const CLineDocumentModelObject& line, bool mustInvert) const {
    const Kst::CPtr<CLineDocumentModelObject> result = CLineDocumentModelObject::Create(target);
    const CSRect kernel = convertRect(line.GetKernelRect());
    result->SetVertical(!line.IsVertical());
    // `mustInvert` flips the flag: an inverted line becomes normal and a normal one inverted. The
    // words get the same argument, which keeps them in step with their line.
    result->SetInverted(line.IsInverted() != mustInvert);
    result->SetSure(line.IsSure());
    result->SetBaseLines(kernel.Left, kernel.Right);
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        result->AddFragment(ConvertWordFragment(*word, mustInvert).Ptr());
    // Needs all words in place. The partial qualities are copied after it, so that those of the
    // source line have the last word.
    result->Calculate(target->GetPageInfo(), target->IsSourceImagePhoto(), line.IsCovered());
    result->CopyPartialQualities(line);
    return result;
}

Kst::CPtr<CWordFragment> CLineDocumentModelObjectConverter::ConvertWordFragment(
    const CWordFragment& word, bool mustInvert) const {
    const Kst::CPtr<CWordFragment> result = new CWordFragment(convertRect(word.GetRect()));
    result->SetVertical(!word.IsVertical());
    result->SetInverted(word.IsInverted() != mustInvert);
    if (word.GetOwnRegion() != nullptr)
        result->SetOwnRegion(convertRegion(*word.GetOwnRegion()).Ptr());
    result->SetQuality(word.GetQuality());
    result->SetSecondQuality(word.GetSecondQuality());

    const CSRect kernel = convertRect(word.CalculateRoughKernelRect());
    // A vertical word becomes horizontal, and its kernel then lies between two rows, so top and
    // bottom count. A horizontal word becomes vertical and takes left and right: a converted
    // kernel from 40 to 60 across and 10 to 200 down gives it 40 and 60.
    const int upper = word.IsVertical() ? kernel.Top : kernel.Left;
    const int base = word.IsVertical() ? kernel.Bottom : kernel.Right;
    // A line of -1 is not known and must stay so, or the rough kernel would lend it a position it
    // never had. Each of the two is tested by itself.
    result->SetKernelLines(word.GetUpperLine() == -1 ? -1 : upper, word.GetBaseLine() == -1 ? -1 : base);

    result->SourceValue = word.SourceValue;
    if (word.GetRasterInfo() != nullptr)
        result->SetRasterInfo(convertRasterInfo(*word.GetRasterInfo()).Ptr());
    return result;
}

CSRect CLineDocumentModelObjectConverter::convertRect(const CSRect& rect) const {
    Kst::CRect result = rect;
    // convertRegion takes the same steps in the same order. Change both together, or the own
    // region of a word no longer fits its box.
    source->ConvertRectToImagePrepare(result);
    source->ConvertRectToImage(result);
    result.IntersectRect(source->GetImageRect());
    target->ConvertRectFromImage(result);
    target->ConvertRectFromImageFinish(result);
    // Clipped while still in the wide type, so that the coordinates are within the page when they
    // are narrowed.
    result.IntersectRect(targetRect);
    return CSRect(result);
}

Kst::CPtr<Image::IRegion> CLineDocumentModelObjectConverter::convertRegion(const Image::IRegion& region) const {
    // The conversions change the region in place, so they work on a copy and the source word keeps
    // its own.
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    source->ConvertRegionToImagePrepare(*result);
    source->ConvertRegionToImage(*result);
    result->IntersectRect(source->GetImageRect());
    target->ConvertRegionFromImage(*result);
    target->ConvertRegionFromImageFinish(*result);
    result->IntersectRect(targetRect);
    return result;
}

Kst::CPtr<CRasterObjectInfo> CLineDocumentModelObjectConverter::convertRasterInfo(
    const CRasterObjectInfo& rasterInfo) const {
    const Kst::CPtr<CRasterObjectInfo> result = new CRasterObjectInfo;
    for (const Kst::CPtr<CRasterComponent>& component : rasterInfo.GetComponents()) {
        // Copied because the box and the orientation are changed below, and the source word still
        // uses its component.
        const Kst::CPtr<CRasterComponent> turnedComponent = new CRasterComponent(*component);
        turnedComponent->SetRect(convertRect(component->GetRect()));
        turnedComponent->Transpose();
        result->AddComponent(turnedComponent.Ptr());
    }
    return result;
}

}
