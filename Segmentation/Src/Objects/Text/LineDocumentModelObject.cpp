#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Rounding.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinSureFragmentQuality = 947;
constexpr CQuality MinGapQuality = 682;

// What a page tells about the shape of its letters: how far they reach beyond the kernel.
enum TLettersKind { LK_Ordinary, LK_DigitalPage, LK_Cjk, LK_Arabic, LK_Stacked, LK_LooseBaseLine };

TLettersKind getLettersKind(const Scrivo::IPageInfo& pageInfo) {
    if (IsDigitalPage(pageInfo))
        return LK_DigitalPage;
    const TLanguageKind kind = pageInfo.GetLanguageKind();
    if (HasTallLetters(kind))
        return kind == LGK_Arabic ? LK_Arabic : LK_Stacked;
    return IsCjkLanguageKind(kind) ? LK_Cjk : HasLooseBaseLine(kind) ? LK_LooseBaseLine : LK_Ordinary;
}

// The heights of words: the largest good one and the smallest that is too large.
CQualityRange<long long> getHeightLimits(const Scrivo::IPageInfo& pageInfo, int kernelHeight) {
    switch (getLettersKind(pageInfo)) {
    case LK_DigitalPage:
        return {3 * kernelHeight, 5 * kernelHeight};
    case LK_Arabic:
        return {4 * kernelHeight, 6 * kernelHeight};
    case LK_Stacked:
        return {3 * kernelHeight, 7 * kernelHeight / 2};
    case LK_Cjk:
        return {5 * kernelHeight / 2, 3 * kernelHeight};
    default:
        return {2 * kernelHeight, 3 * kernelHeight};
    }
}

// How far the words of a line may reach above the upper line and below the base line.
struct CReachLimits {
    CQualityRange<long long> Ascent;
    CQualityRange<long long> Descent;
};

CReachLimits getReachLimits(const Scrivo::IPageInfo& pageInfo, int k) {
    switch (getLettersKind(pageInfo)) {
    case LK_DigitalPage:
        return {{14 * k / 10, 7 * k / 2}, {k, 5 * k / 2}};
    case LK_Arabic:
        return {{2 * k, 3 * k}, {18 * k / 10, 2 * k}};
    case LK_Stacked:
        return {{2 * k, 5 * k / 2}, {18 * k / 10, 2 * k}};
    case LK_LooseBaseLine:
        return {{k, 5 * k / 2}, {k, 3 * k / 2}};
    default:
        return {{k, 3 * k}, {k, 3 * k / 2}};
    }
}

// Where the two edges of a word may lie across a line with the kernel [u, b).
struct CEdgeIntervals {
    CFuzzyIntervalBase<int> Upper;
    CFuzzyIntervalBase<int> Base;
};

CEdgeIntervals getEdgeIntervals(
    const Scrivo::IPageInfo& pageInfo, bool areTolerancesWide, int u, int b, CQuality textQuality) {
    const int k = b - u;
    const TLettersKind letters = getLettersKind(pageInfo);
    if (letters == LK_DigitalPage)
        return {{u - 3 * k, u - 2 * k, b, b}, {u, u, b + 2 * k, b + 3 * k}};
    if (letters == LK_Arabic || letters == LK_Stacked) {
        return {{u - 2 * k, u + DivideRounded(-3 * k, 2), b, b},
            {b + DivideRounded(-k, 2), b + DivideRounded(-k, 3), b + DivideRounded(3 * k, 2), b + 2 * k}};
    }
    if (areTolerancesWide) {
        return {{u + DivideRounded(-7 * k, 4), u + DivideRounded(-3 * k, 2), u + DivideRounded(5 * k, 8), b},
            {u, b + DivideRounded(-5 * k, 8), b + DivideRounded(3 * k, 4), b + DivideRounded(3 * k, 2)}};
    }
    if (letters == LK_LooseBaseLine) {
        return {{u + DivideRounded(-19 * k, 12), u + DivideRounded(-4 * k, 3), u + DivideRounded(11 * k, 24),
                    u + DivideRounded(5 * k, 6)},
            {b + DivideRounded(-5 * k, 6), b + DivideRounded(-11 * k, 24), b + DivideRounded(7 * k, 12),
                b + DivideRounded(4 * k, 3)}};
    }
    const int lowest = textQuality >= MinSureFragmentQuality ? DivideRounded(11 * k, 10) : k;
    return {{u + DivideRounded(-5 * k, 4), u - k, u + DivideRounded(k, 8), u + DivideRounded(k, 2)},
        {b + DivideRounded(-k, 2), b + DivideRounded(-k, 8), b + DivideRounded(k, 4), b + lowest}};
}

CFuzzyIntervalBase<int> scaleInterval(const CFuzzyIntervalBase<Kst::rational>& interval, int origin, int kernelHeight) {
    return {origin + (interval.SupportBegin * kernelHeight).Round(),
        origin + (interval.CoreBegin * kernelHeight).Round(), origin + (interval.CoreEnd * kernelHeight).Round(),
        origin + (interval.SupportEnd * kernelHeight).Round()};
}

}

CLineDocumentModelObject::CLineDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_Line, pageObjects) {
}

CLineDocumentModelObject::~CLineDocumentModelObject() = default;

Kst::CPtr<CLineDocumentModelObject> CLineDocumentModelObject::Create(Scrivo::IPageObjects* pageObjects) {
    return new CLineDocumentModelObject(pageObjects);
}

void CLineDocumentModelObject::SetBaseLines(int upper, int base) {
    Kst::Check(upper < base);
    upperLine = upper;
    baseLine = base;
}

CSRect CLineDocumentModelObject::GetKernelRect() const {
    return isVertical ? CSRect(upperLine, GetTop(), baseLine, GetBottom())
                      : CSRect(GetLeft(), upperLine, GetRight(), baseLine);
}

int CLineDocumentModelObject::GetInterlineDistance(const CLineDocumentModelObject& lowerLine) const {
    Kst::Check(baseLine <= lowerLine.baseLine);
    return std::max(lowerLine.upperLine - baseLine, 1);
}

void CLineDocumentModelObject::AddFragment(CWordFragment* fragment) {
    Kst::Check(fragment != nullptr && fragment->IsInverted() == isInverted && fragment->IsVertical() == isVertical);
    fragments.Add(fragment);
    isCalculated = false;
}

void CLineDocumentModelObject::Calculate(const Scrivo::IPageInfo* pageInfo, bool areTolerancesWide, bool covered) {
    Kst::Check(pageInfo != nullptr);
    isCovered = covered;
    sortFragments();
    SetRect(UniteRects(fragments));

    if (clipKernel()) {
        calculateGapStatistics();
        if (!isSure && !fragments.IsEmpty())
            calculateQualities(*pageInfo, areTolerancesWide);
    } else {
        setDegenerate();
    }
    isCalculated = true;
}

const Kst::CArray<Kst::CPtr<CWordFragment>>& CLineDocumentModelObject::GetFragments() const {
    Kst::Check(isCalculated);
    return fragments;
}

int CLineDocumentModelObject::GetTypicalGap() const {
    Kst::Check(isCalculated);
    return typicalGap;
}

int CLineDocumentModelObject::GetTypicalGapCount() const {
    Kst::Check(isCalculated);
    return typicalGapCount;
}

int CLineDocumentModelObject::GetTypicalGapsSum() const {
    Kst::Check(isCalculated);
    return typicalGapsSum;
}

int CLineDocumentModelObject::GetMaxGap() const {
    Kst::Check(isCalculated);
    return maxGap;
}

CQuality CLineDocumentModelObject::GetQuality() const {
    if (isSure)
        return CQuality::BestQuality;
    if (fragments.IsEmpty())
        return CQuality::WorstQuality;
    return fragmentsQuality * heightQuality * fragmentHeightQuality * gapQuality * externalQuality;
}

CQuality CLineDocumentModelObject::CalculateQualityWithHeight(CQuality otherHeightQuality) const {
    return fragmentsQuality * fragmentHeightQuality * externalQuality * gapQuality * otherHeightQuality;
}

void CLineDocumentModelObject::CopyPartialQualities(const CLineDocumentModelObject& other) {
    fragmentsQuality = other.fragmentsQuality;
    heightQuality = other.heightQuality;
    fragmentHeightQuality = other.fragmentHeightQuality;
    gapQuality = other.gapQuality;
    externalQuality = other.externalQuality;
}

CQuality CLineDocumentModelObject::CalculateHeightQuality(int from, int to, const Scrivo::IPageInfo* pageInfo) const {
    Kst::Check(pageInfo != nullptr && from != -1 && to != -1 && from < to);
    const CReachLimits limits = getReachLimits(*pageInfo, GetKernelHeight());
    return FallingQuality(to - baseLine, limits.Descent) * FallingQuality(upperLine - from, limits.Ascent);
}

CQuality CLineDocumentModelObject::CalculateFragmentQuality(const CWordFragment& fragment,
    const Scrivo::IPageInfo* pageInfo, bool useFragmentQuality, bool areTolerancesWide) const {
    Kst::Check(pageInfo != nullptr);
    const int kernelHeight = GetKernelHeight();
    const CShortInterval extent = GetExtentAcross(fragment.GetRect(), isVertical);
    CQuality quality = FallingQuality(extent.Length(), getHeightLimits(*pageInfo, kernelHeight)) *
        RisingQuality(fragment.GetRect().Width(), {0, kernelHeight / 3});
    if (useFragmentQuality)
        quality = quality * fragment.GetQuality();
    if (quality == CQuality::WorstQuality || extent.Begin > baseLine + kernelHeight ||
        extent.End < upperLine - kernelHeight)
        return CQuality::WorstQuality;

    Kst::Check(upperLine != -1 && baseLine != -1);
    if (IsDigitalPage(*pageInfo) && fragment.GetKernelHeight() != -1) {
        Kst::Check(kernelHeight > 0);
        if (fragment.GetBaseLine() < upperLine || fragment.GetUpperLine() > baseLine)
            return CQuality::WorstQuality;
        const int overlap = std::min(baseLine, fragment.GetBaseLine()) - std::max(upperLine, fragment.GetUpperLine());
        quality = quality * CQuality(std::max(overlap, 0), kernelHeight);
    }

    const CEdgeIntervals intervals =
        getEdgeIntervals(*pageInfo, areTolerancesWide, upperLine, baseLine, fragment.GetQuality());
    return intervals.Upper.CalculateQuality(extent.Begin) * intervals.Base.CalculateQuality(extent.End) * quality;
}

CQuality CLineDocumentModelObject::CalculateRectFitQuality(const CRectangularArea& object,
    const CFuzzyIntervalBase<Kst::rational>& upper, const CFuzzyIntervalBase<Kst::rational>& base) const {
    const int kernelHeight = GetKernelHeight();
    const CShortInterval extent = GetExtentAcross(object.GetRect(), isVertical);
    return scaleInterval(upper, upperLine, kernelHeight).CalculateQuality(extent.Begin) *
        scaleInterval(base, baseLine, kernelHeight).CalculateQuality(extent.End);
}

// Sorts the words. One that was added twice is kept once.
void CLineDocumentModelObject::sortFragments() {
    if (isVertical) {
        fragments.QuickSort([](const Kst::CPtr<CWordFragment>& a, const Kst::CPtr<CWordFragment>& b) {
            const CSRect& first = a->GetRect();
            const CSRect& second = b->GetRect();
            return CSRect(first.Top, first.Left, first.Bottom, first.Right) <
                CSRect(second.Top, second.Left, second.Bottom, second.Right);
        });
    } else {
        fragments.QuickSort([](const Kst::CPtr<CWordFragment>& a, const Kst::CPtr<CWordFragment>& b) {
            return a->GetRect() < b->GetRect();
        });
    }
    for (int i = fragments.Size() - 1; i > 0; i--) {
        if (fragments[i] == fragments[i - 1])
            fragments.DeleteAt(i);
    }
}

// Cuts the kernel to the words. False when nothing of it lies within them.
bool CLineDocumentModelObject::clipKernel() {
    const CShortInterval extent = GetExtentAcross(GetRect(), isVertical);
    const int upper = std::max<int>(upperLine, extent.Begin);
    const int base = std::min<int>(baseLine, extent.End);
    if (base <= upper)
        return false;
    SetBaseLines(upper, base);
    return true;
}

void CLineDocumentModelObject::setDegenerate() {
    fragmentsQuality = CQuality::WorstQuality;
    heightQuality = CQuality::WorstQuality;
    fragmentHeightQuality = CQuality::WorstQuality;
    gapQuality = CQuality::WorstQuality;
    externalQuality = CQuality::WorstQuality;
    upperLine = -1;
    baseLine = -1;
    typicalGap = -1;
    maxGap = -1;
    typicalGapCount = -1;
    typicalGapsSum = -1;
}

void CLineDocumentModelObject::calculateGapStatistics() {
    Kst::CFastArray<CShortInterval, 32> extents;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments)
        extents.Add(GetExtentAlong(fragment->GetRect(), isVertical));
    MergeIntervals(extents, -1);

    Kst::CFastArray<int, 32> gaps;
    for (int i = 1; i < extents.Size(); i++) {
        const int gap = extents[i].Begin - extents[i - 1].End;
        if (gap > GetKernelHeight() / 2)
            gaps.Add(gap);
    }
    typicalGap = 0;
    maxGap = 0;
    typicalGapCount = 0;
    typicalGapsSum = 0;
    if (gaps.IsEmpty())
        return;

    gaps.QuickSort();
    const auto isSimilar = [&gaps](int smaller) { return gaps[smaller] * 5 / 2 >= gaps[smaller + 1]; };
    int first = (gaps.Size() - 1) / 2;
    int last = first;
    while (first > 0 && isSimilar(first - 1))
        first--;
    while (last < gaps.Size() - 1 && isSimilar(last))
        last++;
    typicalGapCount = last - first + 1;
    for (int i = first; i <= last; i++)
        typicalGapsSum += gaps[i];
    typicalGap = gaps[(first + last + 1) / 2];
    maxGap = gaps.Last();
}

void CLineDocumentModelObject::calculateQualities(const Scrivo::IPageInfo& pageInfo, bool areTolerancesWide) {
    fragmentsQuality = calculateFragmentsQuality(pageInfo, areTolerancesWide);
    CShortInterval extent = GetExtentAcross(fragments.First()->GetRect(), isVertical);
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        const CShortInterval other = GetExtentAcross(fragment->GetRect(), isVertical);
        extent = CShortInterval(std::min(extent.Begin, other.Begin), std::max(extent.End, other.End));
    }
    heightQuality = CalculateHeightQuality(extent.Begin, extent.End, &pageInfo);
    fragmentHeightQuality = calculateFragmentHeightQuality(pageInfo);
    gapQuality = calculateGapQuality(pageInfo);
}

// Rates how the words fit into the line. The quality is softened, since single words that do not fit are usual.
CQuality CLineDocumentModelObject::calculateFragmentsQuality(
    const Scrivo::IPageInfo& pageInfo, bool areTolerancesWide) const {
    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        pieces.Add(
            {CalculateFragmentQuality(*fragment, &pageInfo, true, areTolerancesWide), fragment->GetRect().Area()});
    }
    return CQuality::CombineGeometricQualities(CQuality::BestQuality, 5, CQuality::CombineQualities(pieces), 1);
}

// Rates the mean height of the words, which count by their text qualities.
CQuality CLineDocumentModelObject::calculateFragmentHeightQuality(const Scrivo::IPageInfo& pageInfo) const {
    constexpr int MaxWeight = 4;
    int weights = 0;
    int sum = 0;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        const int weight = static_cast<int>(fragment->GetQuality().Scale(MaxWeight));
        weights += weight;
        sum += weight * fragment->GetRect().Height();
    }
    if (weights == 0)
        return CQuality::BestQuality;
    const int height = DivideRounded(sum, weights);
    const int kernelHeight = GetKernelHeight();
    return FallingQuality(height, getHeightLimits(pageInfo, kernelHeight)) *
        RisingQuality(height, {kernelHeight / 4, 2 * kernelHeight / 3});
}

CQuality CLineDocumentModelObject::calculateGapQuality(const Scrivo::IPageInfo& pageInfo) const {
    const int kernelHeight = GetKernelHeight();
    const CQualityRange<long long> limits = pageInfo.GetLanguageKind() == LGK_Arabic
        ? CQualityRange<long long>{8 * kernelHeight, 20 * kernelHeight}
        : CQualityRange<long long>{4 * kernelHeight, 16 * kernelHeight};
    return FallingQuality(maxGap, limits) | MinGapQuality;
}

}
