/*
 * Holds the lines, separators and region of a block of text and answers the median height of its
 * lines. The median is computed on the first request and kept until another line is added. Until a
 * region is set, the rectangle of the block stands in for it.
 */
#include "Objects/Text/AdditionalTextBlock.h"
#include <Histogram.h>
#include <LineFragment.h>
#include <Region.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

CAdditionalTextBlock::CAdditionalTextBlock(const CSRect& rect, bool isInverted, bool isVertical,
    bool isFromTextExtraction, const std::optional<unsigned char>& optionalAttribute)
    : CRectangularArea(rect),
      isInverted(isInverted),
      isVertical(isVertical),
      isFromTextExtraction(isFromTextExtraction),
      optionalAttribute(optionalAttribute) {
}

CAdditionalTextBlock::CAdditionalTextBlock(const CAdditionalTextBlock& other)
    : CRectangularArea(other),
      lines(other.lines),
      medianLineHeight(other.medianLineHeight),
      region(other.region != nullptr ? other.region->Copy() : nullptr),
      isInverted(other.isInverted),
      isVertical(other.isVertical),
      isFromTextExtraction(other.isFromTextExtraction),
      optionalAttribute(other.optionalAttribute) {
}

CAdditionalTextBlock::~CAdditionalTextBlock() = default;

void CAdditionalTextBlock::AddLine(CLineFragment* line) {
    lines.Add(line);
    medianLineHeight = -1;
}

void CAdditionalTextBlock::AddSeparator(const CSeparatorVariant& separator) {
    separators.Add(separator);
}

int CAdditionalTextBlock::GetMedianLineHeight() const {
    Kst::Check(!lines.IsEmpty());
    if (medianLineHeight == -1)
        medianLineHeight = calculateMedianLineHeight();
    return medianLineHeight;
}

Kst::CPtr<Image::IRegion> CAdditionalTextBlock::GetRegion() const {
    // A region that was set is handed out itself and not as a copy, so a change to it changes the
    // block.
    return region != nullptr ? region : CreateRegion(GetRect());
}

void CAdditionalTextBlock::SetRegion(const Image::IRegion* newRegion) {
    Kst::Check(newRegion != nullptr && !newRegion->IsEmpty());
    Kst::Check(newRegion->GetBoundingRect() == GetRect());
    region = newRegion->Copy();
}

int CAdditionalTextBlock::calculateMedianLineHeight() const {
    Kst::CFastArray<CWeightedValue, 32> heights;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        const CSRect& rect = line->GetRect();
        const int height = GetSizeAcross(rect, isVertical);
        const int length = GetSizeAlong(rect, isVertical);
        heights.Add({height, static_cast<int>(line->GetTextQuality().Scale(length))});
    }
    return CalculateWeightedMedian(heights);
}

}
