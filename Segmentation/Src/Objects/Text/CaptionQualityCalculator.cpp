#include "Objects/Text/CaptionQualityCalculator.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <QualityRamps.h>
#include <SeparatorVariant.h>

namespace Folian::TextColumnAnalysis {

namespace {

// How much a separator runs through the middle of a caption and along its width.
CQuality calculateCrossing(const CSeparatorVariant& separator, const CSRect& captionRect) {
    const int border = captionRect.Height() / 4;
    const CFuzzyIntervalBase<int> middle(
        captionRect.Top, captionRect.Top + border, captionRect.Bottom - border, captionRect.Bottom);
    const int commonWidth = std::max(0,
        std::min(separator.GetRight(), int{captionRect.Right}) - std::max(separator.GetLeft(), int{captionRect.Left}));
    const int width = std::min(separator.GetWidth(), captionRect.Width());
    return middle.CalculateQuality(separator.GetCenterY()) * separator.GetQuality() *
        RisingQuality(commonWidth, {width / 2, width});
}

}

CCaptionQualityCalculator::CCaptionQualityCalculator(IExtractedObjects* extractedObjects, int typicalKernelHeight)
    : extractedObjects(extractedObjects), typicalKernelHeight(typicalKernelHeight) {
    Kst::Check(typicalKernelHeight >= 1);
}

CCaptionQualityCalculator::~CCaptionQualityCalculator() = default;

CQuality CCaptionQualityCalculator::CalculateQuality(const CCaption& caption) const {
    int maxGap = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : caption.GetLines())
        maxGap = std::max(maxGap, line->GetMaxGap());
    return FallingQuality(maxGap, {2 * typicalKernelHeight, 6 * typicalKernelHeight}) *
        calculateSeparatorsQuality(caption) *
        RisingQuality(caption.GetRect().Width(), {typicalKernelHeight, 4 * typicalKernelHeight});
}

CQuality CCaptionQualityCalculator::calculateSeparatorsQuality(const CCaption& caption) const {
    if (caption.GetLines().Size() < 2)
        return CQuality::BestQuality;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(
        *extractedObjects, caption.GetRect(), {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CQuality maxCrossing = CQuality::WorstQuality;
    for (const CSeparatorVariant& separator : separators)
        maxCrossing = std::max(maxCrossing, calculateCrossing(separator, caption.GetRect()));
    return FallingQuality(maxCrossing.GetValue(), {512, 1024});
}

}
