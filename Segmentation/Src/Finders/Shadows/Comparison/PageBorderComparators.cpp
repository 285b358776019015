#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQualityRange<Kst::rational> AnotherPageShares{{466, 1313}, {739, 992}}; // of the width of its text
const CQuality ReadablePage = 543; // factor
constexpr int MaxBorderScore = 50;

// Lowers the quality for pictures that run over a side of the text of the facing page: they speak against such a page.
CQuality calculatePicturesQuality(
    const CSRect& documents, const CAnotherPageTextKernel& kernel, const CShadowContextObjects& context) {
    CQuality quality = CQuality::BestQuality;
    for (const CPictureLikeObject& picture : context.PictureLikeObjects) {
        if (picture.Rect.Intersects(documents) && IsCuttingColumn(picture.Rect, kernel.Rect, context.TextHeight))
            quality = quality * GetOppositeQuality(picture.Quality);
    }
    return quality;
}

// Rates whether nothing but specks stands between the pages.
CQuality calculateGutterQuality(const CAnotherPageTextKernel& kernel, const CComparatorsCommonData& data) {
    const int width = data.ContextObjects->TextHeight;
    const int left = kernel.IsLeft ? kernel.Rect.Right : kernel.Rect.Left - width;
    auto separators = data.PageObjects->GetExtractedObjects()->GetHorzBlackSeparators().FindInRect(
        CSRect(left, data.PageRect.Top, left + width, data.PageRect.Bottom));
    return FallingQuality(separators.Size(), {5, 15});
}

CQuality calculateLinesQuality(
    const CSRect& documents, const CAnotherPageTextKernel& kernel, const CShadowContextObjects& context) {
    CSRect place = documents;
    (kernel.IsLeft ? place.Right : place.Left) = kernel.IsLeft ? kernel.Rect.Right : kernel.Rect.Left;
    return CalculateUncutColumnQuality(kernel.Rect, context.TextHeight, *context.HorizontalLines, place);
}

// Where the border stands in a row of the page, rounded outward.
int getBorderPosition(const CShadowDocumentBorderHypothesis& border, int y, int pageHeight, bool isRight) {
    const int span = std::abs(border.Start - border.End);
    const bool isFromStart = isRight ? border.Start >= border.End : border.Start < border.End;
    const int distance = (isFromStart ? y : pageHeight - y) * span / pageHeight;
    const int origin = isFromStart ? border.Start : border.End;
    return isRight ? origin - distance : origin + distance;
}

// The part of the strip that lies beyond the border, band by band.
CQuality calculateOuterShare(const CSRect& strip, const CShadowDocumentBorderHypothesis& border, bool isRight,
    const CComparatorsCommonData& data) {
    const CSRect& page = data.PageRect;
    const int halfBand = data.ContextObjects->TextHeight;
    long long outerArea = 0;
    for (int y = 0; y < page.Height(); y += 2 * halfBand) {
        const int x = getBorderPosition(border, y + halfBand, page.Height(), isRight);
        Kst::CRect band(isRight ? x : +page.Left, y, isRight ? +page.Right : x, y + 2 * halfBand);
        band.IntersectRect(strip);
        outerArea += band.Area();
    }
    return CQuality(outerArea, strip.Area());
}

// How well a border of the paper explains what was cut off at one side.
int scoreBorder(const CSRect& strip, const CShadowDocumentBorderHypothesis& border, bool isRight,
    const CComparatorsCommonData& data) {
    Kst::Check(border.IsVertical);
    if (strip.IsEmpty())
        return 0;
    int seenLength = 0;
    for (const CShortInterval& interval : border.Intervals)
        seenLength += GetCommonLength(interval, {strip.Top, strip.Bottom});
    const CQuality width = RisingQuality(
        strip.Width(), {ConvertPointsToPixels(2, data.Resolution), ConvertPointsToPixels(4, data.Resolution)});
    const CQuality quality =
        CQuality(seenLength, strip.Height()) * calculateOuterShare(strip, border, isRight, data) * width;
    return static_cast<int>(quality.Scale(MaxBorderScore));
}

}

int CompareByAnotherPage(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CAnotherPageTextKernel& kernel = *data.ContextObjects->AnotherPageTextKernel;
    if (kernel.Rect.IsEmpty())
        return 0;
    const CSRect& first = pair.First.FinderResult->Rect;
    const CSRect& second = pair.Second.FinderResult->Rect;
    const auto getKeptWidth = [&](const CSRect& document) {
        return std::max(std::min(document.Right, kernel.Rect.Right) - std::max(document.Left, kernel.Rect.Left), 0);
    };
    const int difference = getKeptWidth(second) - getKeptWidth(first);
    const CQuality share = RisingQuality(Kst::rational(std::abs(difference), kernel.Rect.Width()), AnotherPageShares);
    if (share == CQuality::WorstQuality)
        return 0;
    const CShadowContextObjects& context = *data.ContextObjects;
    const bool isCjk = IsCjkLanguageKind(data.PageObjects->GetPageInfo()->GetLanguageKind());
    const CSRect documents = UniteRects(first, second);
    const CQuality quality = share * kernel.Quality * (isCjk ? CQuality::BestQuality : ReadablePage) *
        calculatePicturesQuality(documents, kernel, context) * calculateGutterQuality(kernel, data) *
        calculateLinesQuality(documents, kernel, context);
    return difference > 0 ? GetScore(quality) : -GetScore(quality);
}

int CompareByExplicitPageBorder(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CShadowContextObjects& context = *data.ContextObjects;
    return CompareMerits(pair, [&](const CShadowHypothesis& cutter, const CShadowHypothesis& keeper) {
        const CSRect& cut = cutter.FinderResult->Rect;
        const CSRect& kept = keeper.FinderResult->Rect;
        int score = 0;
        if (context.RightBorder != nullptr && cut.Right < kept.Right)
            score += scoreBorder(CSRect(cut.Right, cut.Top, kept.Right, cut.Bottom), *context.RightBorder, true, data);
        if (context.LeftBorder != nullptr && cut.Left > kept.Left)
            score += scoreBorder(CSRect(kept.Left, cut.Top, cut.Left, cut.Bottom), *context.LeftBorder, false, data);
        return score;
    });
}

}
