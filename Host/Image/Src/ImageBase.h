/*
 * Provides what images of each format share: a fixed size and resolution, and metadata that can be
 * exchanged. CImageBase creates its CImageInfo in the constructor, so a bad size is refused before
 * a derived class allocates its pixels.
 */
#pragma once

#include <Images.h>
#include <Metadata.h>
#include <Rect.h>

#include "ProcessHeap.h"

namespace Image {

// The greatest short. Runs store their coordinates as short, and the End of a run may equal the
// width.
constexpr int MaxImageSize = 32767;

// Does not change after construction, so an image can hand out its own object instead of a copy.
class CImageInfo final : public IImageInfo, public CProcessHeapObject {
public:
    CImageInfo(const Kst::CSize& size, int xResolution, int yResolution);

    int GetWidth() const override { return size.Width; }
    int GetHeight() const override { return size.Height; }
    int GetXResolution() const override { return xResolution; }
    int GetYResolution() const override { return yResolution; }

private:
    const Kst::CSize size;
    const int xResolution;
    const int yResolution;
};

// What the images of all formats have in common.
class CImageBase : public IImage, public CProcessHeapObject {
public:
    Kst::CPtr<IImageInfo> GetImageInfo() const final { return info; }
    Kst::CPtr<IMetadata> GetMetadata() const final { return metadata; }
    void SetMetadata(IMetadata* newMetadata) final { metadata = newMetadata; }

    int GetWidth() const { return info->GetWidth(); }
    int GetHeight() const { return info->GetHeight(); }
    Kst::CRect GetRect() const { return {0, 0, GetWidth(), GetHeight()}; }

protected:
    CImageBase(const Kst::CSize& size, int xResolution, int yResolution)
        : info(new CImageInfo(size, xResolution, yResolution)) {}

private:
    const Kst::CPtr<CImageInfo> info;
    Kst::CPtr<IMetadata> metadata;
};

}
