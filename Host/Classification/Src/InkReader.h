#pragma once

#include <Errors.h>
#include <Images.h>
#include <Object.h>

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
        for (int x = 0, width = GetWidth(); x < width; x++) {
            if (row[x] >= LeastBlackValue)
                function(x);
        }
        reader->ReleaseRow(y);
    }

private:
    static constexpr int LeastBlackValue = 128;

    Kst::CPtr<Image::IImage> grayImage; // null: the image is gray itself
    Kst::CPtr<Image::IImageInfo> info;
    Kst::CPtr<Image::IGrayImageReader> reader;
};

}
