/*
 * Scores how much text two hypotheses lose by cutting through lines, so that the beginning or end
 * of a line is missing. Context lines at the document are filtered for sure text and for a cut
 * through their reliable words. The lost lengths are summed up in line heights, with less weight
 * for lines that may belong to a picture. The difference between the hypotheses then becomes a
 * signed score.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr int DecisiveLength = 10; // line heights

// Finds the rectangle around the words that the line was surely read from.
CSRect findKernel(const CLineFragment& line) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    Kst::Check(!words.IsEmpty());
    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    for (const Kst::CPtr<CWordFragment>& word : words)
        pieces.Add({word->GetQuality(), GetSizeAlong(word->GetRect(), line.IsVertical())});
    // Each word enters with its length along the line, so that a few short specks hardly move the
    // mean.
    const CQuality meanQuality = CQuality::CombineQualities(pieces);
    CSRect kernel;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        // A word must reach the mean and must not be rated better by its second quality. If no
        // word passes, the kernel stays empty.
        if (word->GetQuality() >= meanQuality && word->GetSecondQuality() <= word->GetQuality())
            kernel.UnionRect(word->GetRect());
    }
    return kernel;
}

// Whether a side of the document runs through the text of the line. The ends of the text may lie outside.
bool isDivided(const CLineFragment& line, const CSRect& document, int textHeight) {
    const CShortInterval kernel = GetExtentAlong(findKernel(line), line.IsVertical());
    // One text height is taken off at both ends. At a text height of 30, a kernel from 100 to 500
    // leaves 130 to 470. A document that begins at 300 keeps 170 of these 340 and divides the
    // line; one that begins at 120 keeps them all and does not. A kernel of at most two text
    // heights has no core left and is never divided.
    const CShortInterval core(kernel.Begin + textHeight, kernel.End - textHeight);
    const int keptLength = GetCommonLength(core, GetExtentAlong(document, line.IsVertical()));
    return keptLength > 0 && keptLength < core.Length();
}

CQuality findPictureQuality(const CShadowContextObjects& contextObjects, const CSRect& rect) {
    CQuality quality = CQuality::WorstQuality;
    for (const CPictureLikeObject& picture : contextObjects.PictureLikeObjects) {
        if (picture.Rect.Intersects(rect))
            quality = std::max(quality, picture.Quality);
    }
    return quality;
}

// The length of the text that the document loses of lines whose rest it keeps, in line heights.
int measureDividedText(const CShadowHypothesis& hypothesis, const CShadowContextObjects& contextObjects) {
    const CSRect& document = hypothesis.FinderResult->Rect;
    Kst::CFastArray<const CLineFragment*, 256> lines;
    CollectContextLines(contextObjects, document, lines);
    long long sum = 0;
    for (const CLineFragment* const line : lines) {
        const CSRect& rect = line->GetRect();
        if (document.IncludesRect(rect) || line->GetTextQuality() < MinSureLineQuality ||
            !isDivided(*line, document, contextObjects.TextHeight))
            continue;
        const CShortInterval extent = GetExtentAlong(rect, line->IsVertical());
        const int lostLength = extent.Length() - GetCommonLength(extent, GetExtentAlong(document, line->IsVertical()));
        const CQuality weight = line->GetTextQuality() * GetOppositeQuality(findPictureQuality(contextObjects, rect));
        sum += weight.Scale(std::max(1, lostLength / GetSizeAcross(rect, line->IsVertical())));
    }
    return static_cast<int>(sum);
}

}

int CompareByDividedText(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const int difference = CompareDamage(pair,
        [&](const CShadowHypothesis& hypothesis) { return measureDividedText(hypothesis, *data.ContextObjects); });
    // The ramp rates the size of the difference alone, so the sign is put back afterwards.
    const int score = GetScore(RisingQuality(std::abs(difference), {0, DecisiveLength}));
    return difference > 0 ? score : -score;
}

}
