#pragma once

#include "FoundLayout/ContainerFiller.h"
#include <optional>
#include <Quality.h>

namespace Folian {

class CUnconstrainedText;

// What the blocks of one text have in common, see CFoundTextBlock.
struct CTextAttributes {
    int Kind = 0; // TFoundTextKind, must be set
    int Inverted = -1; // must be set
    bool IsOrientationOpen = false; // the way the text runs is still to be found out
    CQuality Quality;
    bool ModeFlag = false;
    bool IsVertical = false;
    bool IsFromTextExtraction = false;
    std::optional<unsigned char> OptionalFlag;
};

// Adds a block for each connected piece of the region. Each line goes to the piece that has most of it and widens it. What
// still sticks out of the block is cut off the line.
void AddTextBlocks(const CContainerFiller& filler, const Image::IRegion& region, const CTextAttributes& attributes,
    const Kst::CArray<Kst::CPtr<const Image::IRegion>>& lineRegions = {});

// Adds the region as far as it lies in the clip region, which it must meet.
void AddRegionTextBlocks(const CContainerFiller& filler, const Image::IRegion& region, const Image::IRegion& clipRegion,
    const CTextAttributes& attributes);

void AddUnconstrainedTextBlocks(
    const CContainerFiller& filler, const CUnconstrainedText& text, const Image::IRegion& clipRegion);

}
