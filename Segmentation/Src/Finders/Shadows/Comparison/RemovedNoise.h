#pragma once

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include <RegionTools.h>

namespace Folian {

// The part of the page that one hypothesis removes from the document and another one keeps: strips at the sides, which
// have the corners in common.
class CRemovedArea {
public:
    CRemovedArea(const CShadowHypothesis& removing, const CShadowHypothesis& keeping);

    const CSRect& GetDocument() const { return removing.FinderResult->Rect; } // of the removing hypothesis
    const Kst::CArray<CSRect>& GetStrips() const { return strips; }

    // What the search of the removing hypothesis has put outside the document there. These append.
    void CollectWords(Kst::CArray<const CWordFragment*>& words) const;
    void CollectBlackSeparators(Kst::CArray<const CBlackSeparator*>& separators) const;

private:
    const CShadowHypothesis& removing;
    Kst::CFastArray<CSRect, 4> strips;
};

// How surely a box or crossing lines frame text.
CQuality CalculateFramedTextQuality(const CShadowContextObjects& contextObjects, const CSRect& frame);

// Takes out the words in boxes and among crossing lines with text: these belong to the document.
void RemoveWordsInFrames(const CShadowContextObjects& contextObjects, Kst::CArray<const CWordFragment*>& words);

// Something in the removed area, and how surely it is noise.
struct CNoisePiece {
    Kst::CPtr<Image::IRegion> Region;
    CQuality Quality;
};

// 0 to 100, by the area of the noise.
int ScoreNoise(const CRemovedArea& area, const Kst::CArray<CNoisePiece>& pieces, const CComparatorsCommonData& data);

// Compares hypotheses by the noise that they remove. `findPieces` is given the removed area and the list to fill,
// `rateWord` a word outside of frames.
template <class TFinder>
int CompareRemovedNoise(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, const TFinder& findPieces) {
    return CompareMerits(pair, [&](const CShadowHypothesis& removing, const CShadowHypothesis& keeping) {
        const CRemovedArea area(removing, keeping);
        Kst::CFastArray<CNoisePiece, 16> pieces;
        if (!area.GetStrips().IsEmpty())
            findPieces(area, pieces);
        return ScoreNoise(area, pieces, data);
    });
}
template <class TRating>
int CompareRemovedNoiseWords(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, const TRating& rateWord) {
    return CompareRemovedNoise(pair, data, [&](const CRemovedArea& area, Kst::CArray<CNoisePiece>& pieces) {
        Kst::CFastArray<const CWordFragment*, 64> words;
        area.CollectWords(words);
        RemoveWordsInFrames(*data.ContextObjects, words);
        for (const CWordFragment* const word : words) {
            const CQuality quality = rateWord(*word);
            if (quality != CQuality::WorstQuality)
                pieces.Add({word->GetRegion(), quality});
        }
    });
}

}
