/*
 * Makes one text block of a column of numbers and the text to its right. Join gathers narrow text
 * blocks that share an edge, takes the texts in their rows on the right, and asks
 * CNumberedListingExpert whether the two make a listing. If so, the leftmost text block grows over
 * the whole, and the others are noted and removed after the loop.
 */
#include "Session/ListingNumbersJoiner.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Columns/NumberedListingExpert.h"
#include "Session/NewBlocks.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxNumbersWidth = 36;
constexpr int MaxEdgesShift = 2;

// Blocks of a layout, and the rectangle around them.
struct CBlocksGroup {
    CFoundBlocks Blocks;
    CSRect Rect;

    void Add(const Kst::CPtr<CFoundBlock>& block) {
        Blocks.Add(block);
        Rect.UnionRect(block->GetRect());
    }
    bool Has(const Kst::CPtr<CFoundBlock>& block) const {
        return std::find(Blocks.begin(), Blocks.end(), block) != Blocks.end();
    }
};

// The middle decides, so a block may stick out a little: with rows from 100 to 500, one from 80 to
// 140 (middle 110) is in, one from 40 to 140 (middle 90) is out.
bool isInRows(const CSRect& rect, const CSRect& rows) {
    const int middle = (rect.Top + rect.Bottom) / 2;
    return rows.Top <= middle && middle < rows.Bottom;
}

// Those of the blocks that have an edge in common with the first one.
CBlocksGroup collectNumbers(const CFoundBlocks& narrowTexts, const CSRect& first, int maxShift) {
    CBlocksGroup numbers;
    for (const Kst::CPtr<CFoundBlock>& block : narrowTexts) {
        const CSRect& rect = block->GetRect();
        // Either edge will do, so numbers may be set flush left or flush right. Comparing with the
        // first block, not the last one added, keeps the column from drifting sideways. The first
        // block matches itself, so the group is not empty.
        if (std::min(std::abs(rect.Left - first.Left), std::abs(rect.Right - first.Right)) <= maxShift)
            numbers.Add(block);
    }
    return numbers;
}

// The column to the right of the numbers.
CBlocksGroup collectText(const CFoundBlocks& texts, const CSRect& numbers) {
    CFoundBlocks candidates;
    for (const Kst::CPtr<CFoundBlock>& block : texts) {
        if (block->GetRect().Left >= numbers.Right && isInRows(block->GetRect(), numbers))
            candidates.Add(block);
    }
    candidates.QuickSort([](const Kst::CPtr<CFoundBlock>& a, const Kst::CPtr<CFoundBlock>& b) {
        return a->GetRect().Left < b->GetRect().Left;
    });
    CBlocksGroup text;
    for (const Kst::CPtr<CFoundBlock>& block : candidates) {
        // As the blocks come by their left edge, the first gap ends the column: of 100 to 300, 150
        // to 400 and 520 to 600, the first two are taken, since 520 lies beyond 400.
        if (text.Blocks.IsEmpty() || block->GetRect().Left < text.Rect.Right)
            text.Add(block);
    }
    return text;
}

}

void CListingNumbersJoiner::Join(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const int maxWidth = ConvertPointsToPixels(MaxNumbersWidth, resolution);
    const int maxShift = ConvertPointsToPixels(MaxEdgesShift, resolution);
    CFoundBlocks texts;
    CFoundBlocks narrowTexts;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Text)
            continue;
        texts.Add(block);
        if (block->GetRect().Width() <= maxWidth)
            narrowTexts.Add(block);
    }
    Kst::CArray<const CFoundBlock*> removed;
    for (const Kst::CPtr<CFoundBlock>& first : narrowTexts) {
        if (first->GetRect().Height() < first->GetRect().Width() ||
            std::find(removed.begin(), removed.end(), first.Ptr()) != removed.end())
            continue;
        const CBlocksGroup numbers = collectNumbers(narrowTexts, first->GetRect(), maxShift);
        const CBlocksGroup text = collectText(texts, numbers.Rect);
        const CSRect listing = UniteRects(numbers.Rect, text.Rect);
        // Blocks of every type count here, not just texts: the joined rectangle would otherwise
        // run over a picture or another block in its way.
        const bool isAlone = std::all_of(blocks.begin(), blocks.end(), [&](const Kst::CPtr<CFoundBlock>& block) {
            return numbers.Has(block) || text.Has(block) || !block->GetRegion()->IntersectsRect(listing);
        });
        if (text.Blocks.IsEmpty() || !isAlone ||
            !CNumberedListingExpert(pageObjects, recognizer)
                 .IsListing(*CreateRegion(numbers.Rect), *CreateRegion(text.Rect)))
            continue;
        text.Blocks.First()->SetRect(listing);
        for (const CBlocksGroup* group : {&numbers, &text}) {
            for (const Kst::CPtr<CFoundBlock>& block : group->Blocks) {
                if (block != text.Blocks.First())
                    removed.Add(block.Ptr());
            }
        }
    }
    RemoveBlocks(removed, foundLayout);
}

}
