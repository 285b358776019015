/*
 * Finds the colour that stands for a set of pixels in an image. CalculateColor clips the set to
 * the image, counts its colours with a routine for the image's format, and picks the most frequent
 * one. If that colour has at least half of the pixels and the share asked for, it is the answer.
 * Otherwise the similar colours are weighed together, which can lead to their mean or to a
 * ColorValue of -1 when they fall short of the share. All three counting routines feed one
 * CColorCounter, so the choice doesn't depend on the format.
 */
#include "RegionColor.h"

#include <algorithm>

#include "ByteImage.h"
#include "PixelSet.h"
#include "RleImage.h"

namespace Image {

namespace {

constexpr int MaxChannelDifference = 16; // of colours that look the same

struct CColorCount {
    int Color; // 0xRRGGBB
    int Count; // 0: a free place
};

// Channel 0 is the highest byte: for 0x123456, channel 1 shifts by 8 and gives 0x34.
int getChannel(int color, int channel) {
    return color >> (16 - 8 * channel) & 255;
}

// Counts pixels by their exact colour, in an open hash table of 2^n places.
class CColorCounter {
public:
    CColorCounter() { clear(1024); }

    // `count` must be positive, since a count of 0 marks a free place.
    void Add(int color, int count) {
        CColorCount& place = findPlace(color);
        if (place.Count == 0) {
            place.Color = color;
            colorCount++;
        }
        place.Count += count;
        // At most half of the places stay taken, so a search can end at a free one. With 1024
        // places, the 513th colour makes the table grow to 4096. This comes last because growing
        // makes the reference `place` invalid.
        if (2 * colorCount > places.Size())
            grow();
    }

    // Calls `visit` with every colour and its count, in no certain order.
    template <class TVisit> void ForAll(TVisit visit) const {
        for (int i = 0; i < places.Size(); i++) {
            if (places[i].Count > 0)
                visit(places[i].Color, places[i].Count);
        }
    }

private:
    CScratchArray<CColorCount, 1024> places;
    int colorCount = 0;

    void clear(int size) {
        places.SetSize(size);
        std::fill(places.begin(), places.end(), CColorCount{0, 0});
        colorCount = 0;
    }

    CColorCount& findPlace(int color) {
        // Works as a mask only for a power of two, which 1024 and its growth by 4 preserve.
        const unsigned mask = places.Size() - 1;
        unsigned i = static_cast<unsigned>(color) * 2654435769u >> 8 & mask;
        // Stops at the colour's own place or at the first free one, which the caller may fill. The
        // step wraps from the last place to the first.
        while (places[i].Count != 0 && places[i].Color != color)
            i = (i + 1) & mask;
        return places[i];
    }

    void grow() {
        CScratchArray<CColorCount, 1> old;
        std::copy_n(places.begin(), places.Size(), old.Reserve(places.Size()));
        old.SetSize(places.Size());
        clear(4 * places.Size());
        for (const CColorCount& color : old) {
            findPlace(color.Color) = color;
            colorCount += color.Count > 0;
        }
    }
};

void countBlackAndWhite(const CRleImage& image, const CPixelSet& pixels, CColorCounter& colors) {
    const Kst::CPtr<const CRleRows> rows = image.GetRows();
    const CRowsView view = pixels.GetRows();
    std::int64_t black = 0;
    for (int i = 0; i < view.Count; i++) {
        // One row of wanted runs serves all the image rows of the band.
        const CRleRun* const wanted = view.GetRow(i);
        for (int y = view.Bands[i].Top; y < view.Bands[i].Bottom; y++) {
            const CRleRun* const row = rows->GetRow(y);
            // A binary search skips the runs that end before the first wanted one. If that starts
            // at 100, a run 80..100 is skipped and 90..101 is kept, because ends are exclusive.
            black += CalculateCommonLength(wanted,
                std::partition_point(row, row + rows->GetRunCount(y),
                    [wanted](const CRleRun& run) { return run.End <= wanted->Start; }));
        }
    }
    if (black > 0)
        colors.Add(0, static_cast<int>(black));
    // White pixels aren't looked up: they are what remains of the area.
    if (black < pixels.GetArea())
        colors.Add(0xFFFFFF, static_cast<int>(pixels.GetArea() - black));
}

// Calls `visit` with the bytes of every run of the pixels.
template <class TVisit> void forAllRuns(const CByteImage& image, const CPixelSet& pixels, TVisit visit) {
    const CRowsView view = pixels.GetRows();
    for (int i = 0; i < view.Count; i++) {
        for (int y = view.Bands[i].Top; y < view.Bands[i].Bottom; y++) {
            const unsigned char* const row = image.GetRow(y);
            for (const CRleRun* run = view.GetRow(i); !IsRowEnd(run); run++)
                visit(row + run->Start * image.GetPixelSize(), row + run->End * image.GetPixelSize());
        }
    }
}

void countGray(const CByteImage& image, const CPixelSet& pixels, CColorCounter& colors) {
    int counts[256] = {};
    forAllRuns(image, pixels, [&counts](const unsigned char* begin, const unsigned char* end) {
        for (const unsigned char* pixel = begin; pixel != end; pixel++)
            counts[*pixel]++;
    });
    // The bytes hold ink, so they are turned round: ink 0 becomes 0xFFFFFF, ink 55 becomes
    // 0xC8C8C8 and ink 255 becomes 0.
    for (int ink = 0; ink < 256; ink++) {
        if (counts[ink] > 0)
            colors.Add((255 - ink) * 0x010101, counts[ink]);
    }
}

void countColors(const CByteImage& image, const CPixelSet& pixels, CColorCounter& colors) {
    forAllRuns(image, pixels, [&colors](const unsigned char* begin, const unsigned char* end) {
        // No real colour is -1, so the first pixel always differs, and the count of 0 keeps -1 out
        // of the table. Equal neighbours are gathered to save a table search for each pixel.
        int color = -1;
        int count = 0; // of equal pixels, one after another
        for (const unsigned char* pixel = begin; pixel != end; pixel += 3) {
            const int next = pixel[0] << 16 | pixel[1] << 8 | pixel[2];
            if (next != color && count > 0) {
                colors.Add(color, count);
                count = 0;
            }
            color = next;
            count++;
        }
        // The last stretch has no following colour to trigger its addition.
        colors.Add(color, count);
    });
}

CImageColor describe(int red, int green, int blue) {
    CImageColor result;
    result.Color[0] = static_cast<unsigned char>(red);
    result.Color[1] = static_cast<unsigned char>(green);
    result.Color[2] = static_cast<unsigned char>(blue);
    result.Gray = CalculateInk(red, green, blue);
    // Gray holds ink here, so high values are dark: 128 gives 0 and 127 gives 1.
    result.BlackWhite = result.Gray >= 128 ? 0 : 1;
    result.ColorValue = red << 16 | green << 8 | blue;
    return result;
}

}

CImageColor CalculateColor(const IImage& image, const CPixelSet& pixels, const Kst::rational& minShare) {
    const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
    // A copy, so the caller's set keeps its pixels outside the image. The clipping must come
    // before the counting, which uses the coordinates to address image rows directly.
    CPixelSet measured(pixels);
    measured.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    if (measured.IsEmpty()) {
        CImageColor none = CImageColor::White();
        none.ColorValue = -1;
        return none;
    }

    CColorCounter colors;
    switch (image.GetFormat()) {
    case IF_BlackWhite:
        countBlackAndWhite(GetRleImage(image), measured, colors);
        break;
    case IF_Gray:
        countGray(GetByteImage(image), measured, colors);
        break;
    case IF_Color:
        countColors(GetByteImage(image), measured, colors);
        break;
    }

    int mostFrequent = 0;
    int maxCount = 0;
    colors.ForAll([&](int color, int count) {
        // Equal counts go to the larger colour value, so the result doesn't depend on the order of
        // the table: of black and white with 50 pixels each, white wins.
        if (count > maxCount || (count == maxCount && color > mostFrequent)) {
            mostFrequent = color;
            maxCount = count;
        }
    });
    const int channels[3] = {getChannel(mostFrequent, 0), getChannel(mostFrequent, 1), getChannel(mostFrequent, 2)};
    CImageColor result = describe(channels[0], channels[1], channels[2]);
    // Exactly half is enough.
    const bool hasMajority = 2 * std::int64_t{maxCount} >= measured.GetArea();
    if (hasMajority && maxCount >= minShare * measured.GetArea())
        return result;

    std::int64_t nearCount = 0;
    std::int64_t sums[3] = {};
    colors.ForAll([&](int color, int count) {
        for (int i = 0; i < 3; i++) {
            // One channel too far off rules the whole colour out, before anything is added. Around
            // a red of 200, the values 184 to 216 pass and 217 doesn't. The most frequent colour
            // itself passes too.
            if (std::abs(getChannel(color, i) - channels[i]) > MaxChannelDifference)
                return;
        }
        nearCount += count;
        for (int i = 0; i < 3; i++)
            sums[i] += std::int64_t{getChannel(color, i)} * count;
    });
    // Only ColorValue reports the failure; the other fields still describe the most frequent
    // colour.
    if (nearCount < minShare * measured.GetArea())
        result.ColorValue = -1;
    // With 100 pixels and a share of 3/5, a colour with 50 pixels and 15 more near it is returned
    // unchanged. With 40 and 25 more, the mean is taken instead.
    if (hasMajority || result.ColorValue == -1)
        return result;
    // Rounds to the nearest integer, halves up: a sum of 401 over 2 pixels gives 804 / 4 = 201.
    const auto mean = [nearCount](
                          std::int64_t sum) { return static_cast<int>((2 * sum + nearCount) / (2 * nearCount)); };
    return describe(mean(sums[0]), mean(sums[1]), mean(sums[2]));
}

}
