/*
 * Rates a split as the quality that a classifier gives the target NotBad. The constructor picks
 * one of two classifiers, for splits before analysis or otherwise, and CalculateQuality reuses it
 * for each split.
 */
#include "PageSplitQualityCalculator.h"

#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

CPageSplitQualityCalculator::CPageSplitQualityCalculator(
    bool isBeforeAnalysis, const CDocumentModelContext& context, const CPageArea& area)
    : context(context, area),
      classifier(CClassifiersManager::GetObject().GetClassifier(GetSplitClassifiersGroup(context),
          isBeforeAnalysis ? u"Compound.ModelAnalysisSplitClassifier" : u"Compound.SplitClassifier")) {
}

CQuality CPageSplitQualityCalculator::CalculateQuality(const CPageSplit& split) const {
    Kst::Check(classifier != nullptr);
    const int target = classifier->GetTargetIndexAssociatedWith(u"NotBad");
    Kst::Check(target != -1);
    const CPageSplitInContext splitInContext{context, split};
    // The classifier's own description selects the features, so the two classifiers may use
    // different sets.
    return classifier->GetTargetQuality(
        CalculateFeatures<double>(classifier->GetDescription().FeaturesSet, splitInContext), target);
}

}
