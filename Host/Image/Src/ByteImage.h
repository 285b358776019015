/*
 * Declares the image class whose rows lie one after another without padding, so a row's address
 * follows from its number and the row size alone. The image owns the block, and row pointers hold
 * only while it lives.
 */
#pragma once

#include "ImageBase.h"

#include <Errors.h>

namespace Image {

// A gray or colour image: its rows are plain bytes.
class CByteImage final : public CImageBase {
public:
    CByteImage(TImageFormat format, const Kst::CSize& size, int xResolution, int yResolution); // white
    ~CByteImage() override { Kst::doFree(pixels); }

    TImageFormat GetFormat() const override { return format; }
    Kst::CPtr<IImageReader> GetReader() const override;
    Kst::CPtr<IImageWriter> GetWriter() override;

    Kst::CPtr<CByteImage> Copy() const;

    int GetPixelSize() const { return format == IF_Color ? 3 : 1; }
    int GetRowSize() const { return GetWidth() * GetPixelSize(); }
    unsigned char* GetRow(int y) { return const_cast<unsigned char*>(std::as_const(*this).GetRow(y)); }
    // Rows outside the image are refused, but a caller must itself stay within GetRowSize bytes.
    const unsigned char* GetRow(int y) const {
        Kst::Check(y >= 0 && y < GetHeight());
        return pixels + static_cast<std::size_t>(y) * GetRowSize();
    }

private:
    const TImageFormat format;
    unsigned char* const pixels;

    // Multiplied as size_t, because a colour image of 32767 by 32767 takes 3221028867 bytes, more
    // than an int holds.
    std::size_t getByteCount() const { return static_cast<std::size_t>(GetHeight()) * GetRowSize(); }
};

// The image, which must be a gray or colour one.
const CByteImage& GetByteImage(const IImage& image);

}
