#pragma once

#include <Object.h>
#include <Quality.h>

namespace Folian {

class CCaption;
class IExtractedObjects;

namespace TextColumnAnalysis {

// Tells how much some text looks like a caption: without wide gaps, not too narrow, and without a separator through it.
class CCaptionQualityCalculator {
public:
    // The kernel height is that of the text around, at least 1.
    CCaptionQualityCalculator(IExtractedObjects* extractedObjects, int typicalKernelHeight);
    ~CCaptionQualityCalculator();

    CQuality CalculateQuality(const CCaption& caption) const;

private:
    Kst::CPtr<IExtractedObjects> extractedObjects;
    int typicalKernelHeight;

    CQuality calculateSeparatorsQuality(const CCaption& caption) const;
};

}

}
