#include "GradientImages.h"
#include "RunRows.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdlib>

namespace Folian {

namespace {

constexpr int MinStep = 64;

// The places where `getStep(x)` is large.
template <class TGetStep> void findSteps(int width, TGetStep getStep, CRunRow& steps) {
    steps.clear();
    for (int x = 0; x < width; x++) {
        if (getStep(x) < MinStep)
            continue;
        const int start = x;
        while (x < width && getStep(x) >= MinStep)
            x++;
        steps.push_back({static_cast<short>(start), static_cast<short>(x)});
    }
    steps.push_back(Image::RleRowEnd);
}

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

// `getChanges(i)` gives 64 places.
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
    CRunRow alongX;
    CRunRow alongY;
    for (int y = 0; y < height; y++) {
        const int above = std::max(y - 1, 0);
        const int below = std::min(y + 1, height - 1);
        const unsigned char* const upperRow = reader->GetRow(above);
        const unsigned char* const row = reader->GetRow(y);
        const unsigned char* const lowerRow = reader->GetRow(below);
        findSteps(
            width, [=](int x) { return std::abs(row[std::min(x + 1, width - 1)] - row[std::max(x - 1, 0)]); }, alongX);
        findSteps(
            width, [=](int x) { return std::abs(lowerRow[x] - upperRow[x]); }, alongY);
        reader->ReleaseRow(below);
        reader->ReleaseRow(y);
        reader->ReleaseRow(above);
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

// Terminated rows, touching runs are merged by the writer.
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
