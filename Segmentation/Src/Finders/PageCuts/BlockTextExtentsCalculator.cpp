#include "Finders/PageCuts/BlockTextExtentsCalculator.h"
#include "Finders/PageCuts/RxycBlock.h"
#include <Region.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

CBlockTextExtentsCalculator::CBlockTextExtentsCalculator(
    const CRxycBlock& block, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects)
    : block(block), words(words), protectedRects(protectedRects) {
}

CBlockTextExtentsCalculator::~CBlockTextExtentsCalculator() = default;

void CBlockTextExtentsCalculator::Calculate(CSRect& horzExtent, CSRect& vertExtent) const {
    horzExtent = CSRect();
    vertExtent = CSRect();
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    const auto isInBlock = [&](const CSRect& rect) {
        return block.GetRect().IncludesRect(rect) && region->ContainsRect(rect);
    };
    const auto isProtected = [this](const CSRect& rect) {
        return std::ranges::any_of(
            protectedRects, [&rect](const CSRect& protectedRect) { return protectedRect.IncludesRect(rect); });
    };

    auto blockWords = words->FindInRect(block.GetRect());
    for (const CWordFragment* word : blockWords) {
        const CSRect& rect = word->GetRect();
        if (!isInBlock(rect))
            continue;
        if (word->IsVertical())
            vertExtent.UnionRect(rect);
        else if (!isProtected(rect))
            horzExtent.UnionRect(rect);
    }
    for (const CSRect& rect : protectedRects) {
        if (isInBlock(rect))
            horzExtent.UnionRect(rect);
    }
}

}
