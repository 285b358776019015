#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CWordFragment;

// Lines that belong together, as far as is known.
struct CLetterBlock {
    CSRect Rect;
    int KernelHeight; // mean over the lines
    int LinesCount;
    bool IsReliable; // made of text that was read well

    void Absorb(const CLetterBlock& other);
};

// Joins the blocks of a letter from top to bottom: reliable ones take in what follows them, when it begins at the same
// left edge with letters of the same size.
class CLetterBodyBuilder {
public:
    using CBlocks = Kst::CArray<CLetterBlock>;
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

    // Large free words between two blocks keep them apart.
    CLetterBodyBuilder(const Image::IRegion& area, const CWordRefs& freeWords) : area(area), freeWords(freeWords) {}

    void Build(CBlocks& blocks) const; // sorted by top

private:
    const Image::IRegion& area;
    const CWordRefs& freeWords;

    bool canJoin(const CLetterBlock& upper, const CLetterBlock& lower) const;
    bool areSeparated(const CLetterBlock& upper, const CLetterBlock& lower) const;
};

}
