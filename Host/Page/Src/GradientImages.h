#pragma once

#include <Object.h>
#include <RleImages.h>

namespace Folian {

// See IPageGrayImage::GetGradientImages. The image is grey or black and white, which gives the same as the grey image
// made of it.
void CreateGradientImages(
    const Image::IImage& image, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second);

// The black pixels of both, quicker.
Kst::CPtr<Image::IImage> CreateUnitedGradientImage(const Image::IImage& image);

}
