#pragma once

#include <Array.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundBlock;
class CFoundContainerBlock;
class CFoundLayout;
class CFoundLayoutCreator;
class CFoundTextBlock;
class CLineFragment;
class CLineFragments;
class CWordFragment;
class CWordFragments;

// Makes text blocks of the text of the source document that no text block and no table of a layout has taken, as far as
// it lies in the area.
class CSkippedXTextRunsAdder {
public:
    CSkippedXTextRunsAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CSkippedXTextRunsAdder();

    // The new blocks follow the old content, which stays together.
    void AddSkippedXTextRuns(CFoundLayout& foundLayout) const;

private:
    using CBlocks = Kst::CArray<const CFoundBlock*>;
    using CRuns = Kst::CArray<CWordFragment*>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;

    static void collectTextBlocks(
        const CFoundContainerBlock& container, CBlocks& horizontalBlocks, CBlocks& verticalBlocks);
    bool isSkipped(const CWordFragment& run, const CBlocks& blocks) const;
    void collectSkippedRuns(const CWordFragments& runs, const CBlocks& blocks, CRuns& skippedRuns) const;

    Kst::CPtr<CLineFragments> extractLines(const CRuns& runs) const;
    void addTextBlocks(const CLineFragments& lines, CFoundLayoutCreator& creator) const;
    Kst::CPtr<CFoundTextBlock> createTextBlock(const CLineFragment& line) const;
};

}
