/*
 * Finds what lies in the strips between two hypotheses and turns the noise there into a score.
 * CRemovedArea works out the strips once, and its collectors search them for objects that the
 * removing hypothesis has marked as outside. RemoveWordsInFrames then spares words that belong to
 * framed text, and ScoreNoise weighs the remaining pieces by area and quality.
 */
#include "Finders/Shadows/Comparison/RemovedNoise.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

const CQuality MinFramedText = 102;

template <class TObjects, class T>
void collectRemovedObjects(const TObjects& objects, const Kst::CArray<CSRect>& strips,
    const CShadowObjectStatuses& statuses, Kst::CArray<const T*>& removed) {
    for (const CSRect& strip : strips)
        objects.GetObjectsIntersectingRect(strip, removed);
    // Strips share corners and an object may span several of them, so the same one can be found
    // more than once.
    RemoveDuplicateObjects(removed);
    // Filters the whole list, including what the caller had in it before.
    RemoveIf(removed, [&](const T* object) { return statuses.Get(object) != SOS_Outside; });
}

}

// Keeps a reference to the removing hypothesis, which must outlive this object.
CRemovedArea::CRemovedArea(const CShadowHypothesis& removing, const CShadowHypothesis& keeping) : removing(removing) {
    GetUncoveredRectParts(removing, keeping, strips);
}

void CRemovedArea::CollectWords(Kst::CArray<const CWordFragment*>& words) const {
    collectRemovedObjects(*removing.SearchContext->WordFragments, strips, removing.FinderResult->Statuses, words);
}

void CRemovedArea::CollectBlackSeparators(Kst::CArray<const CBlackSeparator*>& separators) const {
    collectRemovedObjects(
        *removing.SearchContext->BlackSeparators, strips, removing.FinderResult->Statuses, separators);
}

CQuality CalculateFramedTextQuality(const CShadowContextObjects& contextObjects, const CSRect& frame) {
    return CalculateTextAmount(contextObjects, frame, {0, 10});
}

void RemoveWordsInFrames(const CShadowContextObjects& contextObjects, Kst::CArray<const CWordFragment*>& words) {
    const auto removeWordsIn = [&](const CSRect& frame) {
        const auto isIn = [&](const CWordFragment* word) { return word->GetRect().Intersects(frame); };
        // Looks for words first, so that the text amount is calculated only for frames that can
        // still take some out. Touching the frame is enough for a word to go.
        if (std::ranges::any_of(words, isIn) && CalculateFramedTextQuality(contextObjects, frame) >= MinFramedText)
            RemoveIf(words, isIn);
    };
    for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes)
        removeWordsIn(box.Rect);
    for (const CSeparatorsConglomeratesSet* const set : contextObjects.SeparatorsConglomerates)
        removeWordsIn(set->GetRect());
}

int ScoreNoise(const CRemovedArea& area, const Kst::CArray<CNoisePiece>& pieces, const CComparatorsCommonData& data) {
    if (pieces.IsEmpty())
        return 0;
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(area.GetStrips());
    long long sum = 0;
    // Each piece counts by its quality: 200 common pixels at half quality add 100. Pieces that
    // overlap are each counted in full.
    for (const CNoisePiece& piece : pieces)
        sum += piece.Quality.Scale(region->GetCommonArea(*piece.Region));
    // With a text height of 30 the range ends at 50 * 900 = 45000 weighted pixels.
    return GetScore(RisingQuality(sum, {0, 50 * GetSquaredTextHeight(data)}));
}

}
