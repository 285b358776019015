/*
 * Holds the pixels of gray and colour images in one block and hands out readers and writers that
 * point straight into it. What a writer changes is therefore seen at once by the readers of the
 * same image. The format decides which interface a reader or writer has.
 */
#include "ByteImage.h"

#include <cstring>

namespace Image {

namespace {

template <class TInterface> class CByteReader final : public TInterface, public CProcessHeapObject {
public:
    explicit CByteReader(const CByteImage* image) : image(image) {}

    const unsigned char* GetRow(int y) override { return image->GetRow(y); }
    void ReleaseRow(int) override {}

private:
    // Keeps the image, and with it the rows handed out, alive as long as the reader.
    const Kst::CPtr<const CByteImage> image;
};

template <class TInterface> class CByteWriter final : public TInterface, public CProcessHeapObject {
public:
    explicit CByteWriter(CByteImage* image) : image(image) {}

    unsigned char* GetRow(int y) override { return image->GetRow(y); }
    void ReleaseRow(int) override {}

private:
    const Kst::CPtr<CByteImage> image;
};

}

// The base checks the size and creates the info first, since getByteCount needs both the
// dimensions and `format`. For the same reason `format` must stay declared before `pixels`.
CByteImage::CByteImage(TImageFormat format, const Kst::CSize& size, int xResolution, int yResolution)
    : CImageBase(size, xResolution, yResolution),
      format(format),
      pixels(static_cast<unsigned char*>(AllocOnProcessHeap(getByteCount()))) {
    std::memset(pixels, format == IF_Color ? 255 : 0, getByteCount());
}

Kst::CPtr<CByteImage> CByteImage::Copy() const {
    const Kst::CPtr<IImageInfo> info = GetImageInfo();
    const Kst::CPtr<CByteImage> copy =
        new CByteImage(format, {info->GetWidth(), info->GetHeight()}, info->GetXResolution(), info->GetYResolution());
    std::memcpy(copy->pixels, pixels, getByteCount());
    // The copy shares the metadata object with its source, while the pixels are its own.
    copy->SetMetadata(GetMetadata().Ptr());
    return copy;
}

Kst::CPtr<IImageReader> CByteImage::GetReader() const {
    if (format == IF_Color)
        return new CByteReader<IRGBImageReader>(this);
    return new CByteReader<IGrayImageReader>(this);
}

Kst::CPtr<IImageWriter> CByteImage::GetWriter() {
    if (format == IF_Color)
        return new CByteWriter<IRGBImageWriter>(this);
    return new CByteWriter<IGrayImageWriter>(this);
}

const CByteImage& GetByteImage(const IImage& image) {
    return Kst::ClassCast<const CByteImage>(&image);
}

}
