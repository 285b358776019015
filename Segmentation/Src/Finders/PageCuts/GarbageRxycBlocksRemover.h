#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CRxycBlock;
class CRxycCoverage;
class CWordFragment;
class IExtractedObjects;

// Tells blocks of text from specks, noise and pieces of pictures.
class CGarbageRxycBlocksRemover {
public:
    CGarbageRxycBlocksRemover(const Image::IRegion* area, const IExtractedObjects* extractedObjects,
        const Scrivo::IPageInfo* pageInfo, bool isRotatedImage);
    ~CGarbageRxycBlocksRemover();

    // Removes the blocks well inside the area that are rated below the threshold, but never the last one of the coverage,
    // and appends them to the array. The more text may have gone with them, the worse is the answer.
    CQuality RemoveGarbageBlocks(
        CQuality threshold, CRxycCoverage& coverage, Kst::CArray<CRxycBlock*>& removedBlocks) const;

    // How surely the block is text.
    CQuality CalculateBlockQuality(const CRxycBlock& block) const;

    // The part of the rectangle in which words stand so densely that they are text, and the words that stick out of it.
    // Columns and rows are dense enough when words cover half the distance times the weight; a weight of 0 leaves the
    // direction as it is.
    CSRect FindTextRect(const CSRect& rect, int distance, int horzWeight, int vertWeight) const;

private:
    using CWordsSet = Kst::CHashTable<const CWordFragment*>;

    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<const IExtractedObjects> extractedObjects;
    const Kst::CPtr<const Scrivo::IPageInfo> pageInfo;
    const bool isRotatedImage;

    void findCjkLineWords(const CRxycBlock& block, CWordsSet& words) const;
    CSRect trimToDenseWords(const CSRect& rect, int distance, int horzWeight, int vertWeight) const;
    CSRect addWordsAtEdges(const CSRect& rect, int distance) const;
};

}
