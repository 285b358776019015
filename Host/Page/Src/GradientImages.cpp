#include "GradientImages.h"
#include "RunRows.h"

#include <algorithm>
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
    const Image::IImage& gray, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) {
    Kst::Check(gray.GetFormat() == Image::IF_Gray);
    const Kst::CPtr<Image::IImageInfo> info = gray.GetImageInfo();
    const int width = info->GetWidth();
    const int height = info->GetHeight();
    const Kst::CPtr<Image::IImage> alongX = CreateBlackWhiteImage(width, height, info->GetXResolution());
    const Kst::CPtr<Image::IImage> alongY = CreateBlackWhiteImage(width, height, info->GetXResolution());
    const Kst::CPtr<Image::IRLEImageWriter> writerX = GetRunsWriter(*alongX);
    const Kst::CPtr<Image::IRLEImageWriter> writerY = GetRunsWriter(*alongY);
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
