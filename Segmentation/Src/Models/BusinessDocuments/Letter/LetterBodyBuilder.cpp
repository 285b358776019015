/*
 * Merges neighbouring blocks of a letter until no pair fits any more. A pair must lie within the
 * area, have no large free word between it, and agree in left edge and letter size. Merging
 * changes the upper block's rectangle and mean height, which later comparisons then use.
 */
#include "Models/BusinessDocuments/Letter/LetterBodyBuilder.h"

#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLinesBeforeWeakText = 5;
const CQuality MaxOtherTextSimilarity = 716;

bool areSimilar(const CLetterBlock& upper, const CLetterBlock& lower) {
    const int width = upper.Rect.Width();
    const int lowerWidth = lower.Rect.Width();
    // The common width must reach half the narrower block and an eighth of the wider one. For
    // widths of 800 and 80 that is 100, more than the narrow block has, so they never join.
    if (GetCommonLength({upper.Rect.Left, upper.Rect.Right}, {lower.Rect.Left, lower.Rect.Right}) <
        std::max(std::min(width, lowerWidth) / 2, std::max(width, lowerWidth) / 8))
        return false;
    const int textHeight = upper.KernelHeight;
    const CQuality edgeQuality =
        FallingQuality(std::abs(upper.Rect.Left - lower.Rect.Left), {2 * textHeight, 20 * textHeight});
    // With kernels of 40 pixels, a difference of 10 does no harm and one of 20 forbids the join.
    const CQuality sizeQuality =
        FallingQuality(std::abs(textHeight - lower.KernelHeight), {textHeight / 4, textHeight / 2});
    return edgeQuality * sizeQuality > MaxOtherTextSimilarity;
}

}

void CLetterBlock::Absorb(const CLetterBlock& other) {
    // Must come before the line count changes, as it weighs by the old counts: 3 lines of 20 and 1
    // of 24 give 84 / 4 = 21.
    KernelHeight =
        (LinesCount * KernelHeight + other.LinesCount * other.KernelHeight) / (LinesCount + other.LinesCount);
    LinesCount += other.LinesCount;
    Rect.UnionRect(other.Rect);
}

void CLetterBodyBuilder::Build(CBlocks& blocks) const {
    // A join can make a pair fit that failed earlier in the pass, hence the repetition. Each join
    // removes a block, so it ends.
    for (bool isJoined = true; isJoined;) {
        isJoined = false;
        for (int i = 0; i < blocks.Size(); i++) {
            while (i + 1 < blocks.Size() && canJoin(blocks[i], blocks[i + 1])) {
                blocks[i].Absorb(blocks[i + 1]);
                blocks.DeleteAt(i + 1);
                isJoined = true;
            }
        }
    }
}

bool CLetterBodyBuilder::canJoin(const CLetterBlock& upper, const CLetterBlock& lower) const {
    if (!upper.IsReliable || !area.ContainsRect(UniteRects(upper.Rect, lower.Rect)) || areSeparated(upper, lower))
        return false;
    // A weak block must begin below the upper one, which needs five lines already.
    if (!lower.IsReliable && (upper.Rect.Bottom >= lower.Rect.Top || upper.LinesCount < MinLinesBeforeWeakText))
        return false;
    return areSimilar(upper, lower);
}

bool CLetterBodyBuilder::areSeparated(const CLetterBlock& upper, const CLetterBlock& lower) const {
    const CSRect gap(std::min(upper.Rect.Left, lower.Rect.Left), std::min(upper.Rect.Bottom, lower.Rect.Bottom),
        std::max(upper.Rect.Right, lower.Rect.Right), std::max(upper.Rect.Top, lower.Rect.Top));
    // With kernels of 20 pixels, gaps under 41 rows never separate; in larger ones a word must
    // cover at least 80 columns and more than 41 rows.
    const int minHeight = 2 * upper.KernelHeight + 1;
    if (gap.IsEmpty() || gap.Height() < minHeight)
        return false;
    return std::ranges::any_of(freeWords, [&](const Kst::CPtr<CWordFragment>& word) {
        const CSRect& rect = word->GetRect();
        const int rows = GetCommonLength({gap.Top, gap.Bottom}, {rect.Top, rect.Bottom});
        return GetCommonLength({gap.Left, gap.Right}, {rect.Left, rect.Right}) >= 4 * upper.KernelHeight &&
            rows > minHeight && rows > rect.Height() / 4;
    });
}

}
