#include "InkReader.h"

#include <ObjectFactory.h>
#include <Transformers.h>

namespace Folian {

namespace {

Kst::CPtr<Image::IImage> convertToGray(const Image::IImage& image) {
    Kst::CPtr<Image::IImage> result;
    Kst::CreateObject<Image::IImageTransformer>(u"Image.ColorityConversionToGrayTransformer")
        ->Transform(result, image, nullptr, nullptr);
    return result;
}

}

CInkReader::CInkReader(const Image::IImage& image) : info(image.GetImageInfo()) {
    Kst::Check(GetWidth() > 0 && GetHeight() > 0);
    if (image.GetFormat() == Image::IF_BlackWhite)
        runsReader = Kst::InterfaceCast<Image::IRLEImageReader>(image.GetReader());
    else if (image.GetFormat() == Image::IF_Gray)
        grayReader = Kst::InterfaceCast<Image::IGrayImageReader>(image.GetReader());
    else
        grayReader = Kst::InterfaceCast<Image::IGrayImageReader>(convertToGray(image)->GetReader());
}

}
