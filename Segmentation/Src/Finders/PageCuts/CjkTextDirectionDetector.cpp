/*
 * Weighs the words of a region as horizontal or vertical by their shape and by how much of them
 * the region covers, then turns the two sums into a kind of evidence. Words inside a protected
 * rectangle count as horizontal, whatever their own direction.
 */
#include "Finders/PageCuts/CjkTextDirectionDetector.h"

#include <algorithm>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

CCjkTextDirectionDetector::CCjkTextDirectionDetector(
    const Image::IRegion* region, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects)
    : region(region), words(words), protectedRects(protectedRects) {
    Kst::Check(region != nullptr && words != nullptr);
}

CCjkTextDirectionDetector::~CCjkTextDirectionDetector() = default;

TTextDirectionEvidence CCjkTextDirectionDetector::Detect() const {
    long long horzVote = 0;
    long long vertVote = 0;
    auto regionWords = words->FindInRect(CSRect(region->GetBoundingRect()));
    for (const CWordFragment* word : regionWords) {
        const CSRect& rect = word->GetRect();
        const long long coveredArea = region->GetPixelCountInRect(rect);
        if (coveredArea < 1)
            continue;
        const bool isProtected = std::ranges::any_of(
            protectedRects, [&rect](const CSRect& protectedRect) { return protectedRect.IncludesRect(rect); });
        const bool isVertical = word->IsVertical() && !isProtected;
        // Divides in whole numbers: a vertical word of 20 by 60 pixels has an elongation of 3 and,
        // half covered, adds 3 * 600 / 1200 = 1. A word that is shorter than it is thick adds 0.
        const int elongation = isVertical ? rect.Height() / rect.Width() : rect.Width() / rect.Height();
        (isVertical ? vertVote : horzVote) += elongation * coveredArea / rect.Area();
    }
    if (vertVote == 0)
        return horzVote == 0 ? TDE_None : TDE_Horizontal;
    if (horzVote == 0)
        return TDE_Vertical;
    if (horzVote == vertVote)
        return TDE_Balanced;
    return horzVote > vertVote ? TDE_MostlyHorizontal : TDE_MostlyVertical;
}

}
