#include "PixelRows.h"
#include <ImageServices.h>
#include <ObjectFactory.h>

namespace Folian {

namespace {

template <class TRows, class TSource> TRows collectRows(TSource& source, int height) {
    TRows rows;
    for (int y = 0; y < height; y++) {
        rows.push_back(source.GetRow(y));
        source.ReleaseRow(y);
    }
    return rows;
}

}

int GetPixelSize(const Image::IImage& image) {
    Kst::Check(image.GetFormat() != Image::IF_BlackWhite);
    return image.GetFormat() == Image::IF_Color ? 3 : 1;
}

std::vector<const unsigned char*> GetPixelRows(const Image::IImage& image) {
    using CRows = std::vector<const unsigned char*>;
    const int height = image.GetImageInfo()->GetHeight();
    if (image.GetFormat() == Image::IF_Color)
        return collectRows<CRows>(*Kst::InterfaceCast<Image::IRGBImageReader>(image.GetReader()), height);
    return collectRows<CRows>(*Kst::InterfaceCast<Image::IGrayImageReader>(image.GetReader()), height);
}

Kst::CPtr<Image::IImage> CreateAlikeImage(
    const Image::IImage& image, const Kst::CSize& size, std::vector<unsigned char*>& rows) {
    const auto services = Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices");
    const int resolution = image.GetImageInfo()->GetXResolution();
    Kst::CPtr<Image::IImage> result;
    if (image.GetFormat() == Image::IF_Color) {
        services->CreateRGBImage(result, size.Width, size.Height, resolution, 0);
        rows = collectRows<std::vector<unsigned char*>>(
            *Kst::InterfaceCast<Image::IRGBImageWriter>(result->GetWriter()), size.Height);
    } else {
        services->CreateGrayImage(result, size.Width, size.Height, resolution, 0);
        rows = collectRows<std::vector<unsigned char*>>(
            *Kst::InterfaceCast<Image::IGrayImageWriter>(result->GetWriter()), size.Height);
    }
    return result;
}

}
