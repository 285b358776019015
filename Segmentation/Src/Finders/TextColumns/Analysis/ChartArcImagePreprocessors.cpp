#include "Finders/TextColumns/Analysis/ChartArcImagePreprocessors.h"

#include <ImageWrapper.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <RleImages.h>
#include <RleImageTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr Kst::CSize ClassifierImageSize = {50, 50};

const Kst::CClassRegistrar<CScalingChartArcImagePreprocessor> scalingRegistrar(
    u"Folian.ScalingChartArcImagePreprocessor");
const Kst::CClassRegistrar<CContourizingChartArcImagePreprocessor> contourizingRegistrar(
    u"Folian.ContourizingChartArcImagePreprocessor");

Kst::CPtr<Image::IImage> findContours(Image::IImage& gray) {
    const auto pageInfo = Kst::CreateObject<Scrivo::IPageInfo>(u"Scrivo.PageInfo");
    Kst::CPtr<CGradientRleImage> alongX;
    Kst::CPtr<CGradientRleImage> alongY;
    Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
        ->CreateSession(pageInfo.Ptr())
        ->CreateGradientImages(&gray, alongX, alongY);
    Kst::Check(alongX != nullptr && alongY != nullptr);
    return MergeRleImages(*alongX->GetImage(), *alongY->GetImage());
}

}

Kst::CPtr<Image::IImage> CScalingChartArcImagePreprocessor::Preprocess(
    Image::IImage& image, Image::ICompoundCoordinatesConverter& converter) const {
    return FitImageIntoSize(
        *ConvertImageToGray(image), ClassifierImageSize, Image::CImageColor::White(), 0, &converter);
}

Kst::CPtr<Image::IImage> CContourizingChartArcImagePreprocessor::Preprocess(
    Image::IImage& image, Image::ICompoundCoordinatesConverter& converter) const {
    const bool hasShades = image.GetFormat() != Image::IF_BlackWhite;
    const Kst::CPtr<Image::IImage> contours = hasShades ? findContours(*ConvertImageToGray(image)) : &image;
    return Kst::CreateObject<IImagePreprocessor>(u"Folian.ScalingChartArcImagePreprocessor")
        ->Preprocess(*contours, converter);
}

}
