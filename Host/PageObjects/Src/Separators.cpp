#include <Separators.h>

#include <TextExtents.h>

#include <algorithm>

namespace Folian {

namespace {

int getMedian(Kst::CArray<int>& lengths) {
    if (lengths.IsEmpty())
        return -1;
    std::sort(lengths.begin(), lengths.end());
    return lengths[lengths.Size() / 2];
}

}

Kst::rational CBlackSeparator::EstimateThickness() const {
    const int length = GetExtentAlong(GetRect(), IsVertical()).Length();
    if (rasterInfo && length > 0)
        return Kst::rational(rasterInfo->BlackPixels, length);
    return GetExtentAcross(GetRect(), IsVertical()).Length();
}

void CDottedSeparator::SetDots(CRasterComponents* newDots) {
    const Kst::CPtr<CRasterComponents> holder = newDots;
    dots = holder && !holder->IsEmpty() ? holder : nullptr;
}

int CDottedSeparator::CalculateDotPeriod() const {
    Kst::CFastArray<int, 64> starts;
    for (int i = 0; dots && i < dots->Size(); i++)
        starts.Add(GetExtentAlong((*dots)[i]->GetRect(), IsVertical()).Begin);
    std::sort(starts.begin(), starts.end());
    Kst::CFastArray<int, 64> periods;
    for (int i = 1; i < starts.Size(); i++)
        periods.Add(starts[i] - starts[i - 1]);
    return getMedian(periods);
}

int CDottedSeparator::CalculateDotLength() const {
    Kst::CFastArray<int, 64> lengths;
    for (int i = 0; dots && i < dots->Size(); i++)
        lengths.Add(GetExtentAlong((*dots)[i]->GetRect(), IsVertical()).Length());
    return getMedian(lengths);
}

Kst::rational CDottedSeparator::EstimateThickness() const {
    if (!dots)
        return GetExtentAcross(GetRect(), IsVertical()).Length();
    int sum = 0;
    for (const CRasterComponent* dot : *dots)
        sum += GetExtentAcross(dot->GetRect(), IsVertical()).Length();
    return Kst::rational(sum, dots->Size());
}

}
