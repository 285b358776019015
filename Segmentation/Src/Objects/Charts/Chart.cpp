/*
 * Gathers objects into a chart, keeping one text block for each line until the final blocks
 * replace them. The blocks, the set of their lines and the stored text height must stay in step,
 * so code that changes the blocks also updates the set and resets the height to -1. Objects are
 * added and charts merged first, then `SetTextBlocks` is called once, and `Finalize` comes last.
 */
#include "Objects/Charts/Chart.h"

#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <Histogram.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

bool isBeforeByRect(const CAdditionalTextBlock* a, const CAdditionalTextBlock* b) {
    return a->GetRect() < b->GetRect();
}

}

CChart::CChart() {
}

CChart::~CChart() = default;

bool CChart::AddLine(CLineFragment* line) {
    Kst::Check(!isTextBuilt && line != nullptr);
    // This finds the same line object; the comparison of rectangles below finds another object at
    // the same place.
    if (textLines.Has(line))
        return false;
    Kst::CPtrOwner<CAdditionalTextBlock> block(
        new CAdditionalTextBlock(line->GetRect(), line->IsInverted(), line->IsVertical(), false));
    // The place is after blocks that are not greater, so one with the same rectangle is expected
    // directly before it. With blocks A < B < C, a second B gets place 2 and is compared with
    // block 1.
    const int place = static_cast<int>(
        std::upper_bound(textBlocks.begin(), textBlocks.end(), block.Ptr(), isBeforeByRect) - textBlocks.begin());
    if (place > 0 && textBlocks[place - 1]->GetRect() == line->GetRect())
        return false;
    block->AddLine(line);
    textBlocks.InsertAt(block.Ptr(), place);
    // The owner lets go only when the array has the block, so the block is freed if the method
    // leaves earlier.
    block.Detach();
    uniteRect(line->GetRect());
    textLines.Add(line);
    medianTextHeight = -1;
    return true;
}

bool CChart::AddWordFragmentAsLine(CWordFragment* word) {
    // Each call makes a new line, which the set of lines cannot recognize. A repeated word is
    // therefore refused by its rectangle in `AddLine`.
    const Kst::CPtr<CLineFragment> line = new CLineFragment(word);
    return AddLine(line.Ptr());
}

bool CChart::AddWordFragment(const CWordFragment* word) {
    if (!wordFragments.Add(word))
        return false;
    uniteRect(word->GetRect());
    return true;
}

template <class T> void CChart::addObjects(const Kst::CArray<const T*>& objects, CChartObjects<T>& to) {
    for (const T* object : objects) {
        to.Add(object);
        uniteRect(object->GetRect());
    }
}

void CChart::AddWordFragments(const Kst::CArray<const CWordFragment*>& objects) {
    addObjects(objects, wordFragments);
}

void CChart::AddDottedSeparators(const Kst::CArray<const CDottedSeparator*>& objects) {
    addObjects(objects, dottedSeparators);
}

void CChart::AddBlackSeparators(const Kst::CArray<const CBlackSeparator*>& objects) {
    addObjects(objects, blackSeparators);
}

void CChart::uniteRect(const CSRect& other) {
    SetRect(UniteRects(GetRect(), other));
}

void CChart::SetXPictures(bool areCovering, const CXPictures& images) {
    isCoveredByXPictures = areCovering;
    xPictures = images;
}

void CChart::SetTextBlocks(Kst::CPointerArray<CAdditionalTextBlock>&& blocks) {
    Kst::Check(!isTextBuilt);
    textBlocks = std::move(blocks);
    updateTextLines();
    // From here on `AddLine` and `Merge` fail their checks, while `Finalize` passes its own.
    isTextBuilt = true;
    medianTextHeight = -1;
}

// Collects the lines of the text blocks anew. To be called when blocks are gone: lines are known by their addresses,
// which new ones may get.
void CChart::updateTextLines() {
    textLines.DeleteAll();
    for (const CAdditionalTextBlock* block : textBlocks) {
        for (const Kst::CPtr<CLineFragment>& line : block->GetLines())
            textLines.Add(line.Ptr());
    }
}

int CChart::GetMedianTextHeight() const {
    // -1 stands both for "not calculated" and for "no text". Without blocks the calculation is
    // repeated at each call, but it returns at once.
    if (medianTextHeight == -1)
        medianTextHeight = calculateMedianTextHeight();
    return medianTextHeight;
}

CAdditionalTextBlock* CChart::detachTextBlock(int index) {
    // Called only to store the height while this block still counts; later calls then answer the
    // stored value.
    GetMedianTextHeight();
    return textBlocks.DetachAt(index);
}

// Answers the median height of the lines. Blocks count by their extent along the text.
int CChart::calculateMedianTextHeight() const {
    if (textBlocks.IsEmpty())
        return -1;
    Kst::CArray<CWeightedValue> heights;
    for (const CAdditionalTextBlock* block : textBlocks) {
        const CSRect& rect = block->GetRect();
        // The length of a block is its weight. A block of height 10 and length 300 outweighs one
        // of height 20 and length 50, so the median is 10.
        heights.Add({block->GetMedianLineHeight(), GetSizeAlong(rect, block->IsVertical())});
    }
    return CalculateWeightedMedian(heights);
}

void CChart::Finalize() {
    Kst::Check(isTextBuilt);
    CWordFragments otherWords;
    for (const CWordFragment* word : wordFragments) {
        if (!isInTextBlock(*word))
            otherWords.Add(word);
    }
    wordFragments = std::move(otherWords);
}

bool CChart::isInTextBlock(const CWordFragment& word) const {
    return std::ranges::any_of(textBlocks, [&word](const CAdditionalTextBlock* block) {
        // The rectangle must hold the whole word. A block with its own region must also hold the
        // word inside that region, as its rectangle may cover foreign words.
        return block->GetRect().IncludesRect(word.GetRect()) &&
            (!block->HasOwnRegion() || IsObjectInsideRegion(word, *block->GetRegion()));
    });
}

void CChart::Merge(CChart& other) {
    Kst::Check(!isTextBuilt && &other != this && GetType() == other.GetType());
    uniteRect(other.GetRect());
    // Neither value describes the charts after the merge, so the quality has to be set again.
    quality = other.quality = CQuality::UndefinedQuality;

    const auto moveObjects = [](auto& from, auto& to) {
        // `Add` skips what is there already, so an object found in both charts is held once. The
        // rectangle was united above, as moving does not widen it.
        for (const auto* object : from)
            to.Add(object);
        from.DeleteAll();
    };
    moveObjects(other.wordFragments, wordFragments);
    moveObjects(other.dottedSeparators, dottedSeparators);
    moveObjects(other.blackSeparators, blackSeparators);
    mergeTextBlocks(other);
    mergeWith(other);
}

void CChart::mergeTextBlocks(CChart& other) {
    textBlocks.AppendAllFrom(other.textBlocks);
    textBlocks.QuickSort(isBeforeByRect);
    // Equal rectangles are neighbours after sorting. Going backwards keeps the remaining indices
    // valid: A, A, A, B loses the block at 1, then the one at 0, and A, B remain.
    for (int i = textBlocks.Size() - 2; i >= 0; i--) {
        if (textBlocks[i]->GetRect() == textBlocks[i + 1]->GetRect())
            textBlocks.DeleteAt(i);
    }
    // Blocks were deleted here and taken from the other chart, so both sets of lines are out of
    // date.
    updateTextLines();
    other.updateTextLines();
    medianTextHeight = other.medianTextHeight = -1;
}

}
