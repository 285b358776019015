// Bodies of classes that are not built yet. They answer that nothing was found.

#include "Session/SegmentationSession.h"
#include <Errors.h>

namespace Folian {

// Session. An analysis that cannot be made must not look made.

void CSegmentationSession::AnalyzeRegion(const Image::IRegion*, const Image::IRegion*,
    const Kst::CArray<Kst::CPtr<IRegionDescriptor>>&, Scrivo::ILayout*, IAnalysisCallback*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::AnalyzeTable(Scrivo::ITableBlock*, IAnalysisCallback*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::AnalyzeShadows(IDocumentRegionTarget*, Kst::IObject*, Kst::IObject*) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::FindCropHypotheses(Kst::CArray<Kst::CPtr<Image::IRegion>>&, Kst::IObject*,
    const Kst::rational&, const Kst::rational&, const Kst::rational&, const Kst::rational&, const Kst::rational&, int) {
    Kst::GenerateInternalError(std::source_location::current());
}
Kst::CPtr<CProbabilityImage> CSegmentationSession::ExtractHeatmap(int) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::BuildSeparatorsBoxes(const Image::IRegion*, const ISeparatorsBoxesBuildingParams&,
    const Kst::CArray<CSeparatorVariant>&, Kst::CArray<CSeparatorsBox>&) {
    Kst::GenerateInternalError(std::source_location::current());
}
void CSegmentationSession::FindTableHypotheses(
    const Image::IRegion*, const ITableHypothesesFinderParams&, Kst::CArray<CSRect>&) {
    Kst::GenerateInternalError(std::source_location::current());
}

}
