#pragma once

#include <Array.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
class ISeparatorBlock;
class ISeparatorsBoxBlock;
}

namespace Folian {

// Makes blocks of the black and dotted separators that lie in an area of the page image. Those that frame a box become
// children of a block for the box, the others come out by themselves. Appends.
void FindSeparatorBlocks(const Scrivo::IPageObjects& page, const Image::IRegion& area,
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>>& boxBlocks,
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>>& separatorBlocks);

}
