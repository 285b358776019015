#include "UprightPlacement.h"
#include "PageContent.h"
#include "PixelRows.h"
#include "RunRows.h"
#include <Region.h>

#include <algorithm>

namespace Folian {

CUprightPlacement::CUprightPlacement(const Kst::CSize& imageSize, int rotation, double slope)
    : imageSize(imageSize), turn({0, 0, imageSize.Width, imageSize.Height}, rotation, false) {
    if (slope != 0)
        skew.emplace(turn.GetSize(), slope);
}

Kst::CPtr<Image::IImage> CUprightPlacement::LayUpright(Image::IImage* image) const {
    if (image == nullptr)
        return nullptr;
    const Kst::CPtr<Image::IImage> turned = turn.IsIdentity() ? image : turnImage(*image);
    return skew ? skew->StraightenImage(*turned) : turned;
}

Kst::CPtr<Image::IImage> CUprightPlacement::turnImage(const Image::IImage& image) const {
    if (image.GetFormat() == Image::IF_BlackWhite)
        return turn.MapImage(image, *CreateRegion({0, 0, imageSize.Width, imageSize.Height}), false);
    const int pixelSize = GetPixelSize(image);
    const std::vector<const unsigned char*> rows = GetPixelRows(image);
    std::vector<unsigned char*> newRows;
    const Kst::CPtr<Image::IImage> result = CreateAlikeImage(image, turn.GetSize(), newRows);
    // Tile by tile: pixels that become neighbours may lie far apart in the memory.
    constexpr int TileSide = 64;
    for (int top = 0; top < imageSize.Height; top += TileSide) {
        for (int left = 0; left < imageSize.Width; left += TileSide) {
            Kst::CRect tile = {
                left, top, std::min(left + TileSide, imageSize.Width), std::min(top + TileSide, imageSize.Height)};
            turn.Map(tile);
            for (int y = tile.Top; y < tile.Bottom; y++) {
                for (int x = tile.Left; x < tile.Right; x++) {
                    Kst::CPoint source = {x, y};
                    turn.MapBack(source);
                    std::copy_n(rows[source.Y] + source.X * pixelSize, pixelSize, newRows[y] + x * pixelSize);
                }
            }
        }
    }
    return result;
}

void CUprightPlacement::LayUpright(Scrivo::CPageDescription& description) const {
    for (Scrivo::CDescribedWord& word : description.Words) {
        // A box that was fitted to leaning letters may have lost some of them.
        if (word.GivenRect.IsEmpty())
            word.GivenRect = word.Rect;
        word.Rect = word.GivenRect;
        word.Rotation = turn.MapRotation(word.Rotation);
    }
    for (Scrivo::CDescribedSeparator& separator : description.Separators)
        separator.IsVertical = separator.IsVertical != turn.IsTransposed();
    MapPlaces(description, [this](Kst::CRect& rect) {
        turn.Map(rect);
        if (skew)
            skew->Straighten(rect);
    });
    description.Size = skew ? skew->GetSize() : turn.GetSize();
}

Kst::CRect CUprightPlacement::GetBoundsOnImage(const Kst::CRect& rect) const {
    Kst::CRect bounds = skew ? skew->GetLeaningBounds(rect) : rect;
    turn.MapBack(bounds);
    return bounds;
}

}
