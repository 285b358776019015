#pragma once

#include <Images.h>
#include <Rect.h>

#include <vector>

namespace Folian {

// The rows of gray and colour images, which are the images' own memory.

int GetPixelSize(const Image::IImage& image); // bytes
std::vector<const unsigned char*> GetPixelRows(const Image::IImage& image);

// A new white image of the same kind.
Kst::CPtr<Image::IImage> CreateAlikeImage(
    const Image::IImage& image, const Kst::CSize& size, std::vector<unsigned char*>& rows);

}
