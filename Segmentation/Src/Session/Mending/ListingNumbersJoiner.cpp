#include "Session/Mending/ListingNumbersJoiner.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Columns/NumberedListingExpert.h"
#include "Session/Mending/NewBlocks.h"
#include <algorithm>
#include <ArrayTools.h>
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

constexpr int MaxAttemptsCount = 16;

// Blocks of a layout, and the rectangle around them.
struct CBlocksGroup {
    CFoundBlocks Blocks;
    CSRect Rect;

    void Add(const Kst::CPtr<CFoundBlock>& block) {
        Blocks.Add(block);
        Rect.UnionRect(block->GetRect());
    }
    bool Has(const Kst::CPtr<CFoundBlock>& block) const { return std::ranges::find(Blocks, block) != Blocks.end(); }
};

bool isInRows(const CSRect& rect, const CSRect& rows) {
    const int middle = (rect.Top + rect.Bottom) / 2;
    return rows.Top <= middle && middle < rows.Bottom;
}

bool haveCommonEdge(const CSRect& a, const CSRect& b, int maxShift) {
    return std::min(std::abs(a.Left - b.Left), std::abs(a.Right - b.Right)) <= maxShift;
}

// Collects the column to the right of the numbers. Some of its blocks may begin with numbers themselves.
CBlocksGroup collectText(const CFoundBlocks& texts, const CBlocksGroup& numbers, int maxShift) {
    CFoundBlocks candidates;
    for (const Kst::CPtr<CFoundBlock>& block : texts) {
        const CSRect& rect = block->GetRect();
        const bool isBeside = rect.Left >= numbers.Rect.Right ||
            (rect.Left >= numbers.Rect.Left - maxShift && rect.Right > numbers.Rect.Right + maxShift);
        if (isBeside && isInRows(rect, numbers.Rect))
            candidates.Add(block);
    }
    candidates.QuickSort([](const Kst::CPtr<CFoundBlock>& a, const Kst::CPtr<CFoundBlock>& b) {
        return a->GetRect().Left < b->GetRect().Left;
    });
    CBlocksGroup text;
    for (const Kst::CPtr<CFoundBlock>& block : candidates) {
        if (text.Blocks.IsEmpty() || block->GetRect().Left < text.Rect.Right)
            text.Add(block);
    }
    return text;
}

// Numbers with the text beside them.
struct CListing {
    CBlocksGroup Numbers;
    CBlocksGroup Text;

    CSRect GetRect() const { return UniteRects(Numbers.Rect, Text.Rect); }
    // Whether it has text, and no other block lies between its own.
    bool IsWhole(const CFoundBlocks& blocks) const {
        const CSRect rect = GetRect();
        return !Text.Blocks.IsEmpty() && std::ranges::none_of(blocks, [&](const Kst::CPtr<CFoundBlock>& block) {
            return DoRectsOverlap(block->GetRect(), rect) && !Numbers.Has(block) && !Text.Has(block) &&
                block->GetRegion()->IntersectsRect(rect);
        });
    }
};

void removeBlocks(const CBlocksGroup& group, CFoundBlocks& blocks) {
    RemoveIf(blocks, [&group](const Kst::CPtr<CFoundBlock>& block) { return group.Has(block); });
}

// Finds the longest listing that begins with the first of the narrow texts, which are sorted from top to bottom. Blocks
// of text may reach over several blocks of numbers, so it may take some of those to find the next whole listing.
CListing findListing(
    const CFoundBlocks& narrowTexts, const CFoundBlocks& texts, const CFoundBlocks& blocks, int maxShift) {
    CListing longest;
    CListing listing;
    int attemptsCount = 0;
    for (const Kst::CPtr<CFoundBlock>& block : narrowTexts) {
        if (!haveCommonEdge(block->GetRect(), narrowTexts.First()->GetRect(), maxShift))
            continue;
        listing.Numbers.Add(block);
        listing.Text = collectText(texts, listing.Numbers, maxShift);
        if (listing.IsWhole(blocks)) {
            longest = listing;
            attemptsCount = 0;
        } else if (++attemptsCount == MaxAttemptsCount) {
            break;
        }
    }
    return longest;
}

}

bool CListingNumbersJoiner::isListing(const CSRect& numbers, const CSRect& whole) const {
    return numbers.Height() >= numbers.Width() && numbers.Right < whole.Right &&
        CNumberedListingExpert(pageObjects, recognizer)
            .IsListing(*CreateRegion(CSRect(numbers.Left, whole.Top, numbers.Right, whole.Bottom)),
                *CreateRegion(CSRect(numbers.Right, whole.Top, whole.Right, whole.Bottom)));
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
        if (block->GetType() != FBT_Text && block->GetType() != FBT_Table)
            continue;
        texts.Add(block);
        if (block->GetType() == FBT_Text && block->GetRect().Width() <= maxWidth)
            narrowTexts.Add(block);
    }
    narrowTexts.QuickSort([](const Kst::CPtr<CFoundBlock>& a, const Kst::CPtr<CFoundBlock>& b) {
        return a->GetRect().Top < b->GetRect().Top;
    });
    Kst::CArray<const CFoundBlock*> removed;
    while (!narrowTexts.IsEmpty()) {
        const CListing listing = findListing(narrowTexts, texts, blocks, maxShift);
        if (!isListing(listing.Numbers.Rect, listing.GetRect())) {
            narrowTexts.DeleteAt(0);
            removeBlocks(listing.Numbers, narrowTexts);
            continue;
        }
        const Kst::CPtr<CFoundBlock> whole = listing.Numbers.Blocks.First();
        for (const CBlocksGroup* group : {&listing.Numbers, &listing.Text}) {
            for (CFoundBlocks* rest : {&blocks, &texts, &narrowTexts})
                removeBlocks(*group, *rest);
            for (const Kst::CPtr<CFoundBlock>& block : group->Blocks) {
                if (block != whole)
                    removed.Add(block.Ptr());
            }
        }
        whole->SetRect(listing.GetRect());
        blocks.Add(whole);
    }
    RemoveBlocks(removed, foundLayout);
}

}
