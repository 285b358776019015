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

CInkReader::CInkReader(const Image::IImage& image)
    : grayImage(image.GetFormat() == Image::IF_Gray ? nullptr : convertToGray(image)),
      info((grayImage ? *grayImage : image).GetImageInfo()),
      reader(Kst::InterfaceCast<Image::IGrayImageReader>((grayImage ? *grayImage : image).GetReader())) {
    Kst::Check(GetWidth() > 0 && GetHeight() > 0);
}

}
