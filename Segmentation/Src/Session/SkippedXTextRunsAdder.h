#pragma once

#include <Array.h>
#include <Object.h>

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

// Makes text blocks of the text of the source document that no text block and no table of a layout has taken.
class CSkippedXTextRunsAdder {
public:
    explicit CSkippedXTextRunsAdder(Scrivo::IPageObjects* pageObjects);
    ~CSkippedXTextRunsAdder();

    // The new blocks follow the old content, which stays together.
    void AddSkippedXTextRuns(CFoundLayout& foundLayout) const;

private:
    using CBlocks = Kst::CArray<const CFoundBlock*>;
    using CRuns = Kst::CArray<CWordFragment*>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    static void collectTextBlocks(
        const CFoundContainerBlock& container, CBlocks& horizontalBlocks, CBlocks& verticalBlocks);
    static bool isCoveredByBlocks(const CWordFragment& run, const CBlocks& blocks);
    static void collectSkippedRuns(const CWordFragments& runs, const CBlocks& blocks, CRuns& skippedRuns);

    Kst::CPtr<CLineFragments> extractLines(const CRuns& runs) const;
    void addTextBlocks(const CLineFragments& lines, CFoundLayoutCreator& creator) const;
    Kst::CPtr<CFoundTextBlock> createTextBlock(const CLineFragment& line) const;
};

}
