#include "Finders/Tables/Structures/TableAnalysisProbabilityImagesExtractor.h"

#include <algorithm>
#include <Classification.h>
#include <CoordinatesConverters.h>
#include <ExtractedObjects.h>
#include <Images.h>
#include <ObjectFactory.h>
#include <PageServices.h>

namespace Folian {

namespace {

// In the order of TTableProbabilityImage.
constexpr const char16_t* ImageNames[] = {
    u"HorzSplitPoints", u"VertSplitPoints", u"BinaryHorzSplitPoints", u"BinaryVertSplitPoints"};

constexpr int PixelMapKind = 1;

}

CProbabilityImage* CTableAnalysisProbabilityImagesExtractor::GetProbabilityImage(TTableProbabilityImage type) {
    if (images[type] == nullptr)
        extractImages();
    return images[type].Ptr();
}

void CTableAnalysisProbabilityImagesExtractor::extractImages() {
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    const CSRect pageRect = pageObjects->GetExtractedObjects()->GetPageRect();
    const Kst::CRect imageRect = pageObjects->GetImageRect();
    converter->AddConverter(
        Kst::CreateObject<Image::ICoordinatesConvertersCreator>(u"Image.CoordinatesConvertersCreator")
            ->CreateScaleConverter({pageRect.Width(), pageRect.Height()}, {imageRect.Width(), imageRect.Height()})
            .Ptr());
    Kst::CRect rect = tableRect;
    pageObjects->ConvertRectToImagePrepare(rect);
    const Kst::CPtr<IPageServicesSession> session =
        Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession();
    const Kst::CPtr<Image::IImage> image =
        Kst::InterfaceCast<IPageServicesSessionPrivate>(session)->CutImage(rect, pageObjects.Ptr(), converter.Ptr());

    const Kst::CPtr<CImageToImageClassifier> network =
        CClassifiersManager::GetObject().GetImageToImageClassifier(u"SPLERGE", u"SplitModel");
    Kst::CArray<Kst::CPtr<Image::IImage>> outputs;
    network->Classify(*image, {}, outputs, *converter, true);
    const Kst::CArray<COutputDescription>& descriptions = network->GetOutputDescriptions();
    Kst::Check(descriptions.Size() == outputs.Size());
    for (int i = 0; i < outputs.Size(); i++) {
        Kst::Check(descriptions[i].Kind == PixelMapKind);
        const auto name = std::find_if(std::begin(ImageNames), std::end(ImageNames),
            [&](const char16_t* known) { return descriptions[i].Name.CompareNoCase(known) == 0; });
        Kst::Check(name != std::end(ImageNames));
        images[name - std::begin(ImageNames)] = new CProbabilityImage(outputs[i].Ptr(), converter.Ptr());
    }
    for (const Kst::CPtr<CProbabilityImage>& map : images)
        Kst::Check(map != nullptr);
}

}
