#pragma once

#include <Object.h>
#include <Rect.h>

namespace Image {
class IImage;
class IRegion;
}

namespace Folian {

// How a page shows a part of another one, or of the image: cut out, turned by quarters and maybe mirrored.
class CPageMapping {
public:
    CPageMapping() = default; // shows nothing
    explicit CPageMapping(const Kst::CSize& size); // shows everything as it is
    // `rotation` as in IPageObjects::CreateTurnedCopy; mirroring exchanges left and right afterwards.
    CPageMapping(const Kst::CRect& part, int rotation, bool isMirrored);

    // The mapping that leads through this one and then through `next`.
    CPageMapping Then(const CPageMapping& next) const;

    // The size of the new page.
    Kst::CSize GetSize() const;
    bool IsTransposed() const { return isTransposed; } // rows have become columns
    bool IsIdentity() const;

    // The rotation on the new page of a text that has this one in the source.
    int MapRotation(int rotation) const;
    int MapRotationBack(int rotation) const;

    // These lead from the source to the new page and back. Points are pixels; nothing is clipped.
    void Map(Kst::CPoint& point) const;
    void Map(Kst::CRect& rect) const;
    void Map(Image::IRegion& region) const;
    void MapBack(Kst::CPoint& point) const;
    void MapBack(Kst::CRect& rect) const;
    void MapBack(Image::IRegion& region) const;

    // Draws what the new page shows of a black-and-white image: the pixels of `region`, a region of the source,
    // exchanged when inverted, and white around them.
    Kst::CPtr<Image::IImage> MapImage(const Image::IImage& image, const Image::IRegion& region, bool isInverted) const;

private:
    // The part has its rows and columns exchanged first, then is mirrored along the axes of the new page.
    Kst::CRect part;
    bool isTransposed = false;
    bool isMirroredX = false;
    bool isMirroredY = false;
};

}
