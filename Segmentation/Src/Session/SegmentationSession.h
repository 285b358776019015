#pragma once

#include <DebugInfoLogger.h>
#include <Segmentation.h>
#include <SegmentationSessionPrivate.h>

namespace Kst {
class IMemoryManager;
}

namespace Folian {

class CSegmentationSession : public ISegmentationSession, public ISegmentationSessionPrivate, private CDebugInfoLogger {
public:
    CSegmentationSession(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams);
    ~CSegmentationSession() override;

    // Whether a caller with these arguments would get the same analyses. The session can only be shared with a caller
    // who uses the memory manager that it was made under, unless that was the default one.
    bool IsCreatedFor(const Scrivo::IPageObjects* otherPageObjects, const IPageRecognizer* otherRecognizer,
        const IPageAnalysisParams& otherPageParams, const ITableAnalysisParams& otherTableParams,
        const Kst::IMemoryManager* callerMemoryManager) const;

    void AnalyzeRegion(const Image::IRegion* region, const Image::IRegion* excludedRegion,
        const Kst::CArray<Kst::CPtr<IRegionDescriptor>>& regions, Scrivo::ILayout* output,
        IAnalysisCallback* callback) override;
    void AnalyzeTable(Scrivo::ITableBlock* tableBlock, IAnalysisCallback* callback) override;
    void AnalyzeShadows(IDocumentRegionTarget* target, Kst::IObject* reserved1, Kst::IObject* reserved2) override;
    void FindCropHypotheses(Kst::CArray<Kst::CPtr<Image::IRegion>>& crops, Kst::IObject* reserved,
        const Kst::rational& marginX, const Kst::rational& marginY, const Kst::rational& width,
        const Kst::rational& height, const Kst::rational& proportion, int count) override;
    Kst::CPtr<CProbabilityImage> ExtractHeatmap(int kind) override;

    void BuildSeparatorsBoxes(const Image::IRegion* region, const ISeparatorsBoxesBuildingParams& buildingParams,
        const Kst::CArray<CSeparatorVariant>& separators, Kst::CArray<CSeparatorsBox>& boxes) override;
    void FindTableHypotheses(const Image::IRegion* region, const ITableHypothesesFinderParams& finderParams,
        Kst::CArray<CSRect>& rects) override;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const Kst::CPtr<IPageAnalysisParams> pageParams;
    const Kst::CPtr<ITableAnalysisParams> tableParams;
    const Kst::IMemoryManager* const creationMemoryManager;
};

}
