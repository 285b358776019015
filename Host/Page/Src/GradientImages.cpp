#include "GradientImages.h"
#include "RunRows.h"

#include <algorithm>
#include <climits>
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

// The pixels that have different colours in two rows.
void compareRuns(const Image::CRleRun* a, const Image::CRleRun* b, CRunRow& out) {
    out.clear();
    bool isInA = false;
    bool isInB = false;
    while (!IsRowEnd(*a) || !IsRowEnd(*b)) {
        const short nextA = IsRowEnd(*a) ? SHRT_MAX : isInA ? a->End : a->Start;
        const short nextB = IsRowEnd(*b) ? SHRT_MAX : isInB ? b->End : b->Start;
        const short next = std::min(nextA, nextB);
        const bool wasDifferent = isInA != isInB;
        if (nextA == next) {
            a += isInA;
            isInA = !isInA;
        }
        if (nextB == next) {
            b += isInB;
            isInB = !isInB;
        }
        if (wasDifferent == (isInA != isInB))
            continue;
        if (wasDifferent)
            out.back().End = next;
        else
            out.push_back({next, next});
    }
    out.push_back(Image::RleRowEnd);
}

// What the pixels of a row have on one side. Beyond the edge of the image they have themselves.
void shiftRuns(const Image::CRleRun* runs, int distance, int width, CRunRow& out) {
    out.clear();
    const auto shift = [=](int x) {
        return static_cast<short>(x == 0 || x == width ? x : std::clamp(x + distance, 0, width));
    };
    for (; !IsRowEnd(*runs); runs++) {
        const Image::CRleRun shifted = {shift(runs->Start), shift(runs->End)};
        if (shifted.Start < shifted.End)
            out.push_back(shifted);
    }
    out.push_back(Image::RleRowEnd);
}

// These call `useRow(y, alongX, alongY)` for every row.
template <class TUseRow> void compareNeighbours(const Image::IImage& blackWhite, TUseRow useRow) {
    const int width = blackWhite.GetImageInfo()->GetWidth();
    const int height = blackWhite.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(blackWhite);
    CRunRow before;
    CRunRow behind;
    CRunRow alongX;
    CRunRow alongY;
    for (int y = 0; y < height; y++) {
        shiftRuns(reader->GetRow(y), 1, width, before);
        shiftRuns(reader->GetRow(y), -1, width, behind);
        compareRuns(before.data(), behind.data(), alongX);
        compareRuns(reader->GetRow(std::max(y - 1, 0)), reader->GetRow(std::min(y + 1, height - 1)), alongY);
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
