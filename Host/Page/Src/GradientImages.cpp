#include "GradientImages.h"
#include "RunRows.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace Folian {

namespace {

constexpr int MinStep = 64;

// Calls `getStep(x)` for every column and writes the places with a large one as black.
template <class TGetStep>
void writeSteps(Image::IRLEImageWriter& writer, int y, int width, CRunRow& runs, TGetStep getStep) {
    runs.clear();
    for (int x = 0; x < width; x++) {
        if (getStep(x) < MinStep)
            continue;
        const int start = x;
        while (x < width && getStep(x) >= MinStep)
            x++;
        runs.push_back({static_cast<short>(start), static_cast<short>(x)});
    }
    WriteRow(writer, y, runs);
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

void compareNeighbours(const Image::IImage& blackWhite, Image::IImage& alongX, Image::IImage& alongY) {
    const int width = blackWhite.GetImageInfo()->GetWidth();
    const int height = blackWhite.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(blackWhite);
    const Kst::CPtr<Image::IRLEImageWriter> writerX = GetRunsWriter(alongX);
    const Kst::CPtr<Image::IRLEImageWriter> writerY = GetRunsWriter(alongY);
    CRunRow before;
    CRunRow behind;
    CRunRow differences;
    for (int y = 0; y < height; y++) {
        shiftRuns(reader->GetRow(y), 1, width, before);
        shiftRuns(reader->GetRow(y), -1, width, behind);
        compareRuns(before.data(), behind.data(), differences);
        WriteRow(*writerX, y, differences);
        compareRuns(reader->GetRow(std::max(y - 1, 0)), reader->GetRow(std::min(y + 1, height - 1)), differences);
        WriteRow(*writerY, y, differences);
    }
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

void measureSteps(const Image::IImage& gray, Image::IImage& alongX, Image::IImage& alongY) {
    const int width = gray.GetImageInfo()->GetWidth();
    const int height = gray.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageWriter> writerX = GetRunsWriter(alongX);
    const Kst::CPtr<Image::IRLEImageWriter> writerY = GetRunsWriter(alongY);
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(gray.GetReader());
    CRunRow runs;
    for (int y = 0; y < height; y++) {
        const int above = std::max(y - 1, 0);
        const int below = std::min(y + 1, height - 1);
        const unsigned char* const upperRow = reader->GetRow(above);
        const unsigned char* const row = reader->GetRow(y);
        const unsigned char* const lowerRow = reader->GetRow(below);
        writeSteps(*writerX, y, width, runs,
            [=](int x) { return std::abs(row[std::min(x + 1, width - 1)] - row[std::max(x - 1, 0)]); });
        writeSteps(*writerY, y, width, runs, [=](int x) { return std::abs(lowerRow[x] - upperRow[x]); });
        reader->ReleaseRow(below);
        reader->ReleaseRow(y);
        reader->ReleaseRow(above);
    }
}

}

void CreateGradientImages(
    const Image::IImage& image, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) {
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    const Kst::CPtr<Image::IImage> alongX =
        CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution());
    const Kst::CPtr<Image::IImage> alongY =
        CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution());
    if (image.GetFormat() == Image::IF_BlackWhite) {
        compareNeighbours(image, *alongX, *alongY);
    } else {
        Kst::Check(image.GetFormat() == Image::IF_Gray);
        measureSteps(image, *alongX, *alongY);
    }
    first = new CGradientRleImage(alongX.Ptr());
    second = new CGradientRleImage(alongY.Ptr());
}

Kst::CPtr<Image::IImage> UniteImages(const Image::IImage& first, const Image::IImage& second) {
    const Kst::CPtr<Image::IImageInfo> info = first.GetImageInfo();
    const Kst::CPtr<Image::IImage> result =
        CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution());
    const Kst::CPtr<Image::IRLEImageReader> firstReader = GetRunsReader(first);
    const Kst::CPtr<Image::IRLEImageReader> secondReader = GetRunsReader(second);
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRunsWriter(*result);
    CRunRow runs;
    for (int y = 0; y < info->GetHeight(); y++) {
        uniteRuns(firstReader->GetRow(y), secondReader->GetRow(y), runs);
        firstReader->ReleaseRow(y);
        secondReader->ReleaseRow(y);
        WriteRow(*writer, y, runs);
    }
    return result;
}

}
