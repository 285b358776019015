#include "Finders/Lines/LineProfileStatistics.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr CQuality MinProfileQuality = 614;

struct CPoint {
    Kst::rational X;
    int Quality;
};

// The quality at a value on the straight line through both points.
CQuality calculateLinearQuality(const CPoint& a, const CPoint& b, const Kst::rational& value) {
    const Kst::rational quality = a.Quality + (b.Quality - a.Quality) * (value - a.X) / (b.X - a.X);
    return std::clamp(quality.Truncate(), 0, 1024);
}

struct COverhangs {
    Kst::rational Ascender;
    Kst::rational Descender;
};

COverhangs calculateOverhangs(const CShortInterval& band, const CShortInterval& ink, int tolerance = 0) {
    Kst::Check(!band.IsEmpty() && ink.Begin <= band.Begin && band.End <= ink.End);
    return {{std::max(band.Begin - ink.Begin - tolerance, 0), band.Length()},
        {std::max(ink.End - band.End - tolerance, 0), band.Length()}};
}

}

CShortInterval GetLineBand(const CLineDocumentModelObject& line) {
    const CSRect& rect = line.GetRect();
    if (rect.IsEmpty())
        return {};
    return rect.Width() >= 2 * rect.Height() ? CShortInterval(line.GetUpperLine(), line.GetBaseLine())
                                             : CShortInterval(rect.Top, rect.Bottom);
}

CShortInterval GetLineInkExtent(const CLineDocumentModelObject& line) {
    const CShortInterval band = GetLineBand(line);
    CShortInterval ink = band;
    for (const Kst::CPtr<CWordFragment>& fragment : line.GetFragments()) {
        const CSRect& rect = fragment->GetRect();
        const int overlap = std::min(rect.Bottom, band.End) - std::max(rect.Top, band.Begin);
        if (!rect.IsEmpty() && overlap > 0 && 3 * overlap > band.Length())
            ink = UniteIntervals(ink, {rect.Top, rect.Bottom});
    }
    return ink;
}

CLineProfileStatistics::CLineProfileStatistics(
    const Kst::CArray<const CLineDocumentModelObject*>& lines, int resolution)
    : resolution(resolution) {
    for (const CLineDocumentModelObject* line : lines) {
        const CShortInterval band = GetLineBand(*line);
        if (line->GetQuality() < MinProfileQuality || 4 * band.Length() > line->GetRect().Width())
            continue;
        const COverhangs overhangs = calculateOverhangs(band, GetLineInkExtent(*line));
        ratios.Add(overhangs.Ascender);
        ratios.Add(overhangs.Descender);
    }
    ratios.QuickSort();
}

CQuality CLineProfileStatistics::CalculateJoinQuality(
    const CLineDocumentModelObject& a, const CLineDocumentModelObject& b, bool useProfile) const {
    const CShortInterval bandA = GetLineBand(a);
    const CShortInterval bandB = GetLineBand(b);
    const CShortInterval commonBand(std::max(bandA.Begin, bandB.Begin), std::min(bandA.End, bandB.End));
    if (bandA.IsEmpty() || bandB.IsEmpty() || commonBand.IsEmpty())
        return CQuality::WorstQuality;

    const CShortInterval inkA = GetLineInkExtent(a);
    const CShortInterval inkB = GetLineInkExtent(b);
    const COverhangs overhangsA = calculateOverhangs(bandA, inkA);
    const COverhangs overhangsB = calculateOverhangs(bandB, inkB);
    const COverhangs overhangs =
        calculateOverhangs(commonBand, UniteIntervals(inkA, inkB), std::max(resolution / 150, 1));
    return calculateRatioQuality(overhangs.Ascender, std::max(overhangsA.Ascender, overhangsB.Ascender), useProfile) *
        calculateRatioQuality(overhangs.Descender, std::max(overhangsA.Descender, overhangsB.Descender), useProfile);
}

CQuality CLineProfileStatistics::calculateRatioQuality(
    const Kst::rational& ratio, const Kst::rational& ownRatio, bool useProfile) const {
    const CQuality quality = calculateLinearQuality({1, 819}, {Kst::rational(3, 2), 512}, ratio);
    if (!useProfile)
        return quality;
    const int count = ratios.Size();
    const int outliers = count <= 6 ? 0 : count <= 10 ? 1 : 2;
    const Kst::rational usualRatio = std::max(count == 0 ? Kst::rational() : ratios[count - 1 - outliers], ownRatio);
    const CQuality profileQuality = FallingQuality(ratio, {Kst::rational(19, 20) * usualRatio, 2 * usualRatio});
    // The more lines, the surer the profile.
    const int weight = calculateLinearQuality({2, 102}, {20, 921}, count).GetValue();
    return CQuality::CombineQualities(profileQuality, weight, quality, 1024 - weight);
}

}
