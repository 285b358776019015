#include "GradientImages.h"
#include "RunRows.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <utility>

namespace Folian {

namespace {

// A row of a gray image with a pixel more at each side, which repeats that at the edge, and white up to a block of 64.
class CPaddedRow {
public:
    explicit CPaddedRow(int width) : width(width), pixels(width + 2 + 64) {}

    void Assign(const unsigned char* row) {
        pixels[0] = row[0];
        std::copy_n(row, width, pixels.begin() + 1);
        pixels[width + 1] = row[width - 1];
    }
    const unsigned char* GetPtr() const { return pixels.data() + 1; }

private:
    const int width;
    std::vector<unsigned char> pixels;
};

// The places of a row where the colour changes, a bit each: from 0, the left side of the first pixel, to the width. Rows
// differ in their colours between the places where only one of them changes.
using CChanges = std::vector<std::uint64_t>;

void markChanges(const Image::CRleRun* runs, CChanges& changes) {
    std::fill(changes.begin(), changes.end(), 0);
    const auto mark = [data = changes.data()](int x) { data[x / 64] ^= std::uint64_t(1) << x % 64; };
    for (; !IsRowEnd(*runs); runs++) {
        mark(runs->Start);
        mark(runs->End);
    }
}

// Collects the runs between changes; `getChanges(i)` gives 64 places.
template <class TGetChanges> void collectRuns(int wordsCount, TGetChanges getChanges, CRunRow& out) {
    out.clear();
    bool isInRun = false;
    for (int i = 0; i < wordsCount; i++) {
        for (std::uint64_t changes = getChanges(i); changes != 0; changes &= changes - 1) {
            const short x = static_cast<short>(64 * i + std::countr_zero(changes));
            if (isInRun)
                out.back().End = x;
            else
                out.push_back({x, x});
            isInRun = !isInRun;
        }
    }
    out.push_back(Image::RleRowEnd);
}

// A bit for each of 64 pixels, set where two rows are very different. Plain bytes are compared many at once.
std::uint64_t findSteps(const unsigned char* a, const unsigned char* b) {
    unsigned char steps[64];
    for (int i = 0; i < 64; i++) {
        const unsigned char x = a[i];
        const unsigned char y = b[i];
        const unsigned char darker = x > y ? x : y;
        const unsigned char lighter = x > y ? y : x;
        const unsigned char difference = darker - lighter;
        steps[i] = (difference | difference << 1) & 0x80; // from 64 on one of the two upper bits is set
    }
    std::uint64_t bits = 0;
    for (int i = 0; i < 8; i++) { // the product brings the bits of eight bytes together
        std::uint64_t part;
        std::memcpy(&part, steps + 8 * i, 8);
        bits |= (part >> 7) * 0x0102040810204080 >> 56 << 8 * i;
    }
    return bits;
}

// The places where two rows are very different.
void compareRows(const unsigned char* a, const unsigned char* b, int width, CRunRow& out) {
    std::uint64_t previousSteps = 0;
    collectRuns(
        width / 64 + 1,
        [&](int i) {
            std::uint64_t steps = findSteps(a + 64 * i, b + 64 * i);
            if (i == width / 64)
                steps &= (std::uint64_t(1) << width % 64) - 1;
            return steps ^ (steps << 1 | std::exchange(previousSteps, steps) >> 63);
        },
        out);
}

// These call `useRow(y, alongX, alongY)` for every row.
template <class TUseRow> void compareNeighbours(const Image::IImage& blackWhite, TUseRow useRow) {
    const int width = blackWhite.GetImageInfo()->GetWidth();
    const int height = blackWhite.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(blackWhite);
    const int wordsCount = width / 64 + 1;
    CChanges above(wordsCount);
    CChanges below(wordsCount);
    CChanges inside(wordsCount + 2); // an empty word at each end
    CRunRow alongX;
    CRunRow alongY;
    for (int y = 0; y < height; y++) {
        markChanges(reader->GetRow(std::max(y - 1, 0)), above);
        markChanges(reader->GetRow(std::min(y + 1, height - 1)), below);
        collectRuns(
            wordsCount, [&](int i) { return above[i] ^ below[i]; }, alongY);

        // The row is compared with itself, moved by a pixel to each side. Beyond the edge of the image pixels have the
        // colour of that at the edge.
        markChanges(reader->GetRow(y), above);
        above[0] &= ~std::uint64_t(1);
        above[width / 64] &= ~(std::uint64_t(1) << width % 64);
        std::copy(above.begin(), above.end(), inside.begin() + 1);
        const auto getChanges = [&](int i) {
            const std::uint64_t* const word = &inside[i + 1];
            return (word[0] << 1 | word[-1] >> 63) ^ (word[0] >> 1 | word[1] << 63);
        };
        collectRuns(wordsCount, getChanges, alongX);
        useRow(y, alongX, alongY);
    }
}

template <class TUseRow> void measureSteps(const Image::IImage& gray, TUseRow useRow) {
    const int width = gray.GetImageInfo()->GetWidth();
    const int height = gray.GetImageInfo()->GetHeight();
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(gray.GetReader());
    CPaddedRow rows[] = {CPaddedRow(width), CPaddedRow(width), CPaddedRow(width)}; // row y is at y % 3
    const auto readRow = [&](int y) {
        rows[y % 3].Assign(reader->GetRow(y));
        reader->ReleaseRow(y);
    };
    readRow(0);
    CRunRow alongX;
    CRunRow alongY;
    for (int y = 0; y < height; y++) {
        if (y + 1 < height)
            readRow(y + 1);
        const unsigned char* const row = rows[y % 3].GetPtr();
        compareRows(row + 1, row - 1, width, alongX);
        compareRows(
            rows[std::min(y + 1, height - 1) % 3].GetPtr(), rows[std::max(y - 1, 0) % 3].GetPtr(), width, alongY);
        useRow(y, alongX, alongY);
    }
}

template <class TUseRow> void forEachGradientRow(const Image::IImage& image, TUseRow useRow) {
    Kst::Check(image.GetFormat() == Image::IF_BlackWhite || image.GetFormat() == Image::IF_Gray);
    if (image.GetFormat() == Image::IF_BlackWhite)
        compareNeighbours(image, useRow);
    else
        measureSteps(image, useRow);
}

Kst::CPtr<Image::IImage> createImageLike(const Image::IImage& image) {
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    return CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution());
}

// Unites two terminated rows. Runs that touch are merged by the writer.
void uniteRuns(const Image::CRleRun* a, const Image::CRleRun* b, CRunRow& out) {
    out.clear();
    while (!IsRowEnd(*a) || !IsRowEnd(*b)) {
        const Image::CRleRun*& next = a->Start <= b->Start ? a : b;
        if (!out.empty() && next->Start <= out.back().End)
            out.back().End = std::max(out.back().End, next->End);
        else
            out.push_back(*next);
        next++;
    }
}

}

void CreateGradientImages(
    const Image::IImage& image, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) {
    const Kst::CPtr<Image::IImage> imageX = createImageLike(image);
    const Kst::CPtr<Image::IImage> imageY = createImageLike(image);
    const Kst::CPtr<Image::IRLEImageWriter> writerX = GetRunsWriter(*imageX);
    const Kst::CPtr<Image::IRLEImageWriter> writerY = GetRunsWriter(*imageY);
    forEachGradientRow(image, [&](int y, const CRunRow& alongX, const CRunRow& alongY) {
        WriteRow(*writerX, y, alongX);
        WriteRow(*writerY, y, alongY);
    });
    first = new CGradientRleImage(imageX.Ptr());
    second = new CGradientRleImage(imageY.Ptr());
}

Kst::CPtr<Image::IImage> CreateUnitedGradientImage(const Image::IImage& image) {
    const Kst::CPtr<Image::IImage> result = createImageLike(image);
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRunsWriter(*result);
    CRunRow runs;
    forEachGradientRow(image, [&](int y, const CRunRow& alongX, const CRunRow& alongY) {
        uniteRuns(alongX.data(), alongY.data(), runs);
        WriteRow(*writer, y, runs);
    });
    return result;
}

}
