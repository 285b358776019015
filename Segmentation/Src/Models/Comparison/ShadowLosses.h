#pragma once

#include "Models/Comparison/ComparisonTools.h"

namespace Image {
class IRegion;
}

namespace Folian {

class CFoundPictureBlock;
class CFoundTextBlock;

// A reading that leaves out the shadows of a scan, beside one that found blocks there. Votes speak for the first one:
// above 0 where a block looks like debris, below 0 where it looks like content.
struct CShadowLosses {
    const CDocumentModelContext& Context;
    const CInstance& Other; // that found the blocks
    const Image::IRegion& KeptArea; // that the reading without shadows keeps
    const Image::IRegion& PageRegion;
    CSRect SheetRect; // the paper
    CSRect ContentRect; // of all that stands on the page
    int TextHeight; // pixels

    CSRect GetKeptRect() const;
    // The distance in pixels, at least 1.
    int ConvertPoints(int points) const;
    bool TouchesPageBorder(const CSRect& rect) const;
};

bool IsVerticalText(const CFoundTextBlock& block);

// Rates a loss by the lines that are found when the region is read once more: good ones speak against the loss, noise for it.
int RateLostLines(const CShadowLosses& losses, const Image::IRegion& region, bool isInverted, bool isVertical);

// A block that the edge of the kept area cuts, and its part outside.
int RateCutBlock(const CShadowLosses& losses, const CFoundBlock& block, const Image::IRegion& lostPart);

// The lost part may be all of it.
int RateLostPicture(const CShadowLosses& losses, const CFoundPictureBlock& picture, const Image::IRegion& lostPart);

}
