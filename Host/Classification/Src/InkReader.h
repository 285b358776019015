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
        if (runsReader != nullptr)
            forEachPixelOfRuns(y, function);
        else
            forEachDarkPixel(y, function);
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

    // One of the readers is there.
    Kst::CPtr<Image::IImageInfo> info;
    Kst::CPtr<Image::IRLEImageReader> runsReader;
    Kst::CPtr<Image::IGrayImageReader> grayReader;

    template <class F> void forEachPixelOfRuns(int y, F function) const {
        for (const Image::CRleRun* run = runsReader->GetRow(y); run->End >= 0; run++) {
            for (int x = run->Start; x < run->End; x++)
                function(x);
        }
        runsReader->ReleaseRow(y);
    }

    template <class F> void forEachDarkPixel(int y, F function) const {
        const unsigned char* const row = grayReader->GetRow(y);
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
        grayReader->ReleaseRow(y);
    }
};

}
