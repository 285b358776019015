#include "PageImages.h"
#include "PngFile.h"
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <Image.h>
#include <ObjectFactory.h>
#include <UnicodeStr.h>

namespace Folian {

namespace {

using Image::IImage;

// Pixels of at least this much ink are black. The limits keep the texture of paper white.
constexpr int MinThreshold = 64;
constexpr int MaxThreshold = 192;

Kst::CUnicodeString joinPath(const Kst::CUnicodeString& folder, const Kst::CUnicodeString& name) {
    const std::filesystem::path path = Kst::CUtfConverter::ToUtf8(folder);
    return Kst::CUtfConverter::FromUtf8((path / Kst::CUtfConverter::ToUtf8(name)).string());
}

void checkSize(const CPngFile& file, const Kst::CSize& size) {
    if (file.GetWidth() == size.Width && file.GetHeight() == size.Height)
        return;
    const auto text = [](int width, int height) { return Kst::UnicodeStr(width) + u" x " + Kst::UnicodeStr(height); };
    file.Refuse(Kst::CUnicodeString(u"the image has %0 pixels, the page %1")
                    .SubstParam(text(file.GetWidth(), file.GetHeight()), text(size.Width, size.Height)));
}

// The two functions find the next black and the next white pixel of a part of the row, or its end.
template <class TFindBlack, class TFindWhite>
void writeRow(Image::IRLEImageWriter& writer, int y, const unsigned char* row, int width, TFindBlack findBlack,
    TFindWhite findWhite) {
    Image::CRleRun* run = writer.GetRowBuffer(y);
    const unsigned char* const end = row + width;
    for (const unsigned char* start = findBlack(row, end); start != end;) {
        const unsigned char* const stop = findWhite(start, end);
        *run++ = {static_cast<short>(start - row), static_cast<short>(stop - row)};
        start = findBlack(stop, end);
    }
    writer.CommitRow(y, run);
    writer.ReleaseRow(y);
}

// The quickest search: most pages are black and white.
template <unsigned char Value> const unsigned char* findValue(const unsigned char* begin, const unsigned char* end) {
    const void* const found = std::memchr(begin, Value, end - begin);
    return found != nullptr ? static_cast<const unsigned char*>(found) : end;
}

// Parts the values into two groups that lie as far from each other as they can.
int findThreshold(const long long (&histogram)[256]) {
    long long count = 0;
    long long sum = 0;
    for (int value = 0; value < 256; value++) {
        count += histogram[value];
        sum += histogram[value] * value;
    }
    int best = 1;
    double largest = 0;
    long long lowerCount = 0;
    long long lowerSum = 0;
    for (int threshold = 1; threshold < 256; threshold++) {
        lowerCount += histogram[threshold - 1];
        lowerSum += histogram[threshold - 1] * (threshold - 1);
        const long long upperCount = count - lowerCount;
        if (lowerCount == 0 || upperCount == 0)
            continue;
        const double distance =
            static_cast<double>(sum - lowerSum) / upperCount - static_cast<double>(lowerSum) / lowerCount;
        const double separation = static_cast<double>(lowerCount) * upperCount * distance * distance;
        if (separation > largest) {
            largest = separation;
            best = threshold;
        }
    }
    return std::clamp(best, MinThreshold, MaxThreshold);
}

class CPageImagesReader {
public:
    CPageImagesReader(CPngFile& file, int resolution)
        : services(Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")),
          file(file),
          width(file.GetWidth()),
          height(file.GetHeight()),
          resolution(resolution) {}

    CPageImages Read() const {
        CPageImages images;
        services->CreateBWImage(images.BlackWhite, width, height, resolution);
        if (file.IsBlackWhite()) {
            readBlackWhite(*images.BlackWhite);
            return images;
        }
        if (file.IsColour()) {
            images.Colour = readColour();
            const auto params = Kst::CreateObject<Image::IColorityConversionParams>(u"Image.ColorityConversionParams");
            Kst::CreateObject<Image::IImageTransformer>(u"Image.ColorityConversionToGrayTransformer")
                ->Transform(images.Gray, *images.Colour, params.Ptr(), nullptr);
        } else {
            images.Gray = readGray();
        }
        splitGray(*images.Gray, *images.BlackWhite);
        return images;
    }

private:
    Kst::CPtr<Image::IImageServices> services;
    CPngFile& file;
    const int width;
    const int height;
    const int resolution;

    void readBlackWhite(IImage& image) const {
        const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image.GetWriter());
        for (int y = 0; y < height; y++)
            writeRow(*writer, y, file.ReadRow(), width, findValue<0>, findValue<255>);
    }

    Kst::CPtr<IImage> readGray() const {
        Kst::CPtr<IImage> image;
        services->CreateGrayImage(image, width, height, resolution, 0);
        const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(image->GetWriter());
        for (int y = 0; y < height; y++) {
            invertRow(file.ReadRow(), writer->GetRow(y));
            writer->ReleaseRow(y);
        }
        return image;
    }

    Kst::CPtr<IImage> readColour() const {
        Kst::CPtr<IImage> image;
        services->CreateRGBImage(image, width, height, resolution, 0);
        const auto writer = Kst::InterfaceCast<Image::IRGBImageWriter>(image->GetWriter());
        for (int y = 0; y < height; y++) {
            std::memcpy(writer->GetRow(y), file.ReadRow(), static_cast<size_t>(width) * 3);
            writer->ReleaseRow(y);
        }
        return image;
    }

    void splitGray(const IImage& gray, IImage& blackWhite) const {
        const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(gray.GetReader());
        long long histogram[256] = {};
        for (int y = 0; y < height; y++) {
            const unsigned char* const row = reader->GetRow(y);
            for (int x = 0; x < width; x++)
                histogram[row[x]]++;
            reader->ReleaseRow(y);
        }
        const int threshold = findThreshold(histogram);
        const auto isBlack = [threshold](unsigned char value) { return value >= threshold; };
        const auto findBlack = [=](const auto* begin, const auto* end) { return std::find_if(begin, end, isBlack); };
        const auto findWhite = [=](const auto* begin, const auto* end) {
            return std::find_if_not(begin, end, isBlack);
        };
        const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(blackWhite.GetWriter());
        for (int y = 0; y < height; y++) {
            writeRow(*writer, y, reader->GetRow(y), width, findBlack, findWhite);
            reader->ReleaseRow(y);
        }
    }

    // Files count light, our gray images ink.
    void invertRow(const unsigned char* light, unsigned char* ink) const {
        std::transform(light, light + width, ink, [](unsigned char value) -> unsigned char { return 255 - value; });
    }
};

}

CPageImages ReadPageImages(const Scrivo::CPageDescription& page, const Kst::CUnicodeString& folder) {
    CPngFile file(joinPath(folder, page.ImageName));
    checkSize(file, page.Size);
    const int resolution = page.Resolution > 0 ? page.Resolution : file.GetResolution();
    if (resolution == 0)
        file.Refuse(u"neither the page nor the image gives one resolution for both axes");
    return CPageImagesReader(file, resolution).Read();
}

}
