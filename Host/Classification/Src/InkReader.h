#pragma once

#include <Errors.h>
#include <Images.h>
#include <Object.h>

#include <cstdint>
#include <cstring>

namespace Folian {

// The black pixels of an image of any format, row by row.
class CInkReader {
public:
    explicit CInkReader(const Image::IImage& image);

    const Image::IImageInfo& GetInfo() const { return *info; }
    int GetWidth() const { return info->GetWidth(); }
    int GetHeight() const { return info->GetHeight(); }

    // Calls function(x) for every black pixel of the row.
    template <class F> void ForEachBlackPixel(int y, F function) const {
        const unsigned char* const row = reader->GetRow(y);
        const int width = GetWidth();
        int x = 0;
        for (; x + PassedPixels <= width; x += PassedPixels) {
            if (!hasBlackPixel(row + x))
                continue;
            for (int i = x; i < x + PassedPixels; i++) {
                if (row[i] >= LeastBlackValue)
                    function(i);
            }
        }
        for (; x < width; x++) {
            if (row[x] >= LeastBlackValue)
                function(x);
        }
        reader->ReleaseRow(y);
    }

private:
    static constexpr int LeastBlackValue = 128;

    // Most of a page is white, and so many pixels are passed at once.
    static constexpr int PassedPixels = 8;
    static bool hasBlackPixel(const unsigned char* pixels) {
        std::uint64_t values;
        std::memcpy(&values, pixels, PassedPixels);
        return (values & 0x8080808080808080u) != 0;
    }

    Kst::CPtr<Image::IImage> grayImage; // null: the image is gray itself
    Kst::CPtr<Image::IImageInfo> info;
    Kst::CPtr<Image::IGrayImageReader> reader;
};

}
