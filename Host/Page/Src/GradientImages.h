#pragma once

#include <Object.h>
#include <RleImages.h>

namespace Folian {

// See IPageGrayImage::GetGradientImages. The image is grey or black and white, which gives the same as the grey image
// made of it.
void CreateGradientImages(
    const Image::IImage& gray, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second);

// The black pixels of both images.
Kst::CPtr<Image::IImage> UniteImages(const Image::IImage& first, const Image::IImage& second);

}
