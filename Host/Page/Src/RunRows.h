#pragma once

#include <Images.h>
#include <Rect.h>

#include <vector>

namespace Image {
class IRegion;
}

namespace Folian {

// Small operations on run rows. Results replace the content of `out` and are closed by the terminator.

using CRunRow = std::vector<Image::CRleRun>;

inline bool IsRowEnd(const Image::CRleRun& run) {
    return run.End < 0;
}

void IntersectRuns(const Image::CRleRun* a, const Image::CRleRun* b, CRunRow& out);
void SubtractRuns(const Image::CRleRun* from, const Image::CRleRun* what, CRunRow& out);
// The white runs of a row between two columns.
void InvertRuns(const Image::CRleRun* runs, int left, int right, CRunRow& out);

Kst::CPtr<Image::IRLEImageReader> GetRunsReader(const Image::IImage& image);
Kst::CPtr<Image::IRLEImageWriter> GetRunsWriter(Image::IImage& image);
void WriteRow(Image::IRLEImageWriter& writer, int y, const CRunRow& runs);
Kst::CPtr<Image::IImage> CreateBlackWhiteImage(int width, int height, int resolution);
Kst::CPtr<Image::IImage> TransposeImage(const Image::IImage& blackWhite);
Kst::CPtr<Image::IRegion> CreateRegion(const Kst::CRect& rect);

// Black pixels of an image; the parts of the rectangle or region outside the image have none.
int CountRuns(Image::IRLEImageReader& reader, int height); // of all rows
long long CountBlackPixels(Image::IRLEImageReader& reader, const Kst::CRect& rect);
long long CountBlackPixels(Image::IRLEImageReader& reader, const Image::IRegion& region);

}
