#pragma once

#include <CriticalSection.h>
#include <ImageServices.h>

#include "ImageBase.h"
#include "PixelSet.h"

namespace Image {

// The rows of a black-and-white image at one moment, with the place of each.
class CRleRows final : public Kst::IObject, public CProcessHeapObject {
public:
    // `data` holds complete rows.
    explicit CRleRows(Kst::CPtr<const CRLEImageData> data);
    ~CRleRows() override { Kst::doFree(starts); }

    const Kst::CPtr<const CRLEImageData>& GetData() const { return data; }
    // A row outside the image is empty.
    const CRleRun* GetRow(int y) const { return y >= 0 && y < data->Height ? data->GetData() + starts[y] : &RleRowEnd; }
    int GetRunCount(int y) const { return starts[y + 1] - starts[y] - 1; }

private:
    const Kst::CPtr<const CRLEImageData> data;
    int* const starts; // of all rows, and the end of the last one
};

// A black-and-white image. Its rows are never changed in place: rows written are collected, and whoever reads next puts
// them into a new block together with the others.
class CRleImage final : public CImageBase {
public:
    CRleImage(const Kst::CSize& size, int xResolution, int yResolution); // white
    // Black where the pixels are.
    CRleImage(const CPixelSet& pixels, const Kst::CSize& size, int xResolution, int yResolution);

    TImageFormat GetFormat() const override { return IF_BlackWhite; }
    Kst::CPtr<IImageReader> GetReader() const override;
    Kst::CPtr<IImageWriter> GetWriter() override;

    Kst::CPtr<CRleImage> Copy() const;
    Kst::CPtr<const CRleRows> GetRows() const;
    // The black pixels within a rectangle of the image.
    CPixelSet GetBlackPixels(const Kst::CRect& rect) const;

    // The runs are in normal form and end with the terminator.
    void WriteRow(int y, const CRleRun* runs, int runCount);

private:
    struct CWrittenRow {
        int Start; // -1: the row is not written
        int RunCount;
    };

    mutable Kst::CCriticalSection section;
    mutable Kst::CPtr<const CRleRows> rows;
    mutable CScratchArray<CWrittenRow, 1> writtenRows; // empty when nothing is written
    mutable CScratchArray<CRleRun, 1> writtenRuns;

    void takeWrittenRows() const;
};

// The image, which must be a black-and-white one.
const CRleImage& GetRleImage(const IImage& image);

}
