/*
 * Runs the ordinary models on a region and compares two readings of it by a ranking score. Each
 * call works on its own copy of the context, with the analysed area set to the region, so the
 * settings of one call do not reach the next.
 */
#include "PageAreaAnalyzer.h"

#include "Models/Framework/InstancesScores.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include <Classification.h>
#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

Kst::CPtr<CDocumentModelInstance> CPageAreaAnalyzer::Analyze(const Image::IRegion& region, unsigned models) const {
    CDocumentModelContext areaContext = context;
    areaContext.SetAnalysedArea(&region);
    areaContext.SetRequestedModels(models);
    const bool isLightOnDark = areaContext.IsModelRequested(DM_InvertedModel);
    // Has to happen before the generator is made, which is given the page from this context.
    if (isLightOnDark)
        areaContext.SetRxycPage(nullptr);
    const Kst::CPtr<COrDocumentModelGenerator> generator =
        MakeLayoutGenerator(isLightOnDark, areaContext.GetRxycPage());
    generator->EnsurePrepared(areaContext);
    return generator->GetNextInstance(CQuality::WorstQuality);
}

bool CPageAreaAnalyzer::AnalyzeArea(CPageArea& area, unsigned models) const {
    const Kst::CPtr<CDocumentModelInstance> instance = Analyze(area.GetRegion(), models);
    if (instance == nullptr)
        return false;
    // A first reading is taken as it is; a later one must win the ranking, or else the old one
    // stays.
    CDocumentModelInstance* const previousInstance = area.GetModelInstance();
    if (previousInstance != nullptr && !IsSecondBetter(area.GetRegion(), *previousInstance, *instance))
        return false;
    area.SetModelInstance(instance.Ptr());
    return true;
}

bool CPageAreaAnalyzer::IsSecondBetter(
    const Image::IRegion& region, CDocumentModelInstance& first, CDocumentModelInstance& second) const {
    CDocumentModelContext areaContext = context;
    areaContext.SetAnalysedArea(&region);
    const Kst::CPtr<IRegressor> regressor =
        CLayoutDocumentModelGenerator::GetRankingRegressor(context.IsDigitalPage(), context.GetAnalysisFlags());
    Kst::Check(regressor != nullptr);
    const Kst::CArray<double> scores = CalculateInstancesScores(areaContext,
        {Kst::CPtr<CDocumentModelInstance>(&first), Kst::CPtr<CDocumentModelInstance>(&second)}, *regressor);
    // The lower score wins: 0.4 against 0.3 favours the second, and a tie keeps the first.
    return scores[0] > scores[1];
}

}
