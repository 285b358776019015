#pragma once

#include "PageSplitFeatures.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Tells how likely a split divides a page area well. One calculator serves all splits of an area.
class CPageSplitQualityCalculator {
public:
    // Splits that are tried before the area itself is read must convince more than those of an area that no model reads
    // well. The context and the area must outlive the calculator.
    CPageSplitQualityCalculator(bool isBeforeAnalysis, const CDocumentModelContext& context, const CPageArea& area);

    CQuality CalculateQuality(const CPageSplit& split) const;

private:
    const CPageSplitFeaturesContext context;
    const Kst::CPtr<IClassifier> classifier;
};

}
