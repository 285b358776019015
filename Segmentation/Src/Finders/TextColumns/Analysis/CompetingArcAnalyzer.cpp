#include "Finders/TextColumns/Analysis/CompetingArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality HalfQuality = 512;

long long getAreaInRect(const CWordFragment& word, const CSRect& rect) {
    return word.HasFreeShape() ? word.GetOwnRegion()->GetPixelCountInRect(rect)
                               : IntersectRects(word.GetRect(), rect).Area();
}

// How much of the smaller one lies in the other.
CQuality calculateCommonShare(const CWordFragment& word, const CSRect& rect) {
    if (!word.GetRect().Intersects(rect))
        return CQuality::WorstQuality;
    const long long smallerArea = std::min(word.GetRect().Area(), rect.Area());
    return CQuality(std::min(getAreaInRect(word, rect), smallerArea), smallerArea);
}

CQuality calculateFreeShare(const CWordFragment& word, const CSRect& rect) {
    if (!word.GetRect().Intersects(rect))
        return CQuality::BestQuality;
    const long long smallerArea = std::min(word.GetRect().Area(), rect.Area());
    return CQuality(smallerArea - std::min(getAreaInRect(word, rect), smallerArea), smallerArea);
}

}

template <class TRateWord>
CQuality CCompetingArcAnalyzer::rateStrayWords(
    const CSRect& searchRect, const CSRect& ownRect, int kernelHeight, TRateWord rateWord) const {
    const CSRect stripRect = getStripRect();
    auto words = getContext().PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(searchRect);
    CQuality worst = CQuality::WorstQuality;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (!stripRect.IncludesRect(rect) || ownRect.IncludesRect(rect) || !IsObjectInsideRegion(*word, getStrip()))
            continue;
        const int size = std::min(rect.Width(), rect.Height());
        worst = std::max(worst, RisingQuality(size, {0, 2 * kernelHeight}) * rateWord(*word));
    }
    return CQuality(1024 - worst.GetValue()) | HalfQuality;
}

CQuality CCompetingArcAnalyzer::calculateUncoveredObjectsQuality(const CSRect& objectRect) const {
    return rateStrayWords(getStripRect(), objectRect, getContext().GetObjects().GetMedianKernelHeight(),
        [&objectRect](const CWordFragment& word) { return calculateFreeShare(word, objectRect); });
}

CQuality CCompetingArcAnalyzer::calculateForeignWordsQuality(
    const CSRect& zone, const CSRect& ownRect, int kernelHeight) const {
    return rateStrayWords(
        zone, ownRect, kernelHeight, [&zone](const CWordFragment& word) { return calculateCommonShare(word, zone); });
}

}
