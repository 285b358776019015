#pragma once

#include "FoundLayout/FoundLayoutTranslator.h"
#include "Module/SegmentationHeapScope.h"
#include <CriticalSection.h>
#include <Quality.h>
#include <Segmentation.h>
#include <SegmentationSessionPrivate.h>

namespace Kst {
class IMemoryManager;
}

namespace Scrivo {
class IBlock;
class ISeparatorBlock;
class ISeparatorsBoxBlock;
class IVectorPictureBlock;
}

namespace Folian {

class CDocumentModelGenerator;
class CDocumentModelInstance;
class CFoundLayout;
class CFoundTableBlock;
class CTableAnalyzer;
class CTableDocumentModelObject;
class CTableStructure;
class CTextColumnDocumentModelObject;

// Shared by all sessions of a page: its objects and their counts are for one thread at a time.
class CPageLock : public Kst::IObject {
public:
    Kst::CCriticalSection Section;
};

// The road of a page through `AnalyzeRegion`: the document models compete for it, the best interpretation becomes a found
// layout, the listed regions are analysed and added, seals and checkmarks too, and all of it becomes blocks of the host.
//
// The operations stand in five source files: here, and with the endings `Finish`, `Tables`, `TextColumns` and `Crops`.
class CSegmentationSession : public ISegmentationSession,
                             public ISegmentationSessionPrivate,
                             private IFoundLayoutTranslatorSession {
public:
    CSegmentationSession(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams);
    ~CSegmentationSession() override;

    // Whether a caller with these arguments would get the same analyses. The session can only be shared with a caller
    // who uses the memory manager that it was made under, unless that was the default one.
    bool IsCreatedFor(const Scrivo::IPageObjects* otherPageObjects, const IPageRecognizer* otherRecognizer,
        const IPageAnalysisParams& otherPageParams, const ITableAnalysisParams& otherTableParams,
        const Kst::IMemoryManager* callerMemoryManager) const;

    const Scrivo::IPageObjects* GetPageObjects() const { return pageObjects.Ptr(); }
    const Kst::CPtr<CPageLock>& GetPageLock() const { return pageLock; }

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
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;
    using CRegionDescriptors = Kst::CArray<Kst::CPtr<IRegionDescriptor>>;
    using CFoundLayouts = Kst::CArray<Kst::CPtr<CFoundLayout>>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const Kst::CPtr<IPageAnalysisParams> pageParams;
    const Kst::CPtr<ITableAnalysisParams> tableParams;
    const Kst::IMemoryManager* const creationMemoryManager;
    const Kst::CPtr<CPageLock> pageLock;

    // A call of the host. It waits until no other thread works on the page.
    class CCallScope {
    public:
        explicit CCallScope(const CSegmentationSession& session) : lock(session.pageLock->Section) {}

    private:
        const Kst::CCriticalSectionLock lock;
        const CSegmentationHeapScope heapScope;
    };

    // Lets the document models compete.
    void AnalyzePageLayout(const Image::IRegion* callerRegion, const Image::IRegion* excludedRegion,
        const CRegionDescriptors& regions, Scrivo::ILayout& output, IAnalysisCallback* callback);
    Kst::CPtr<Image::IRegion> BuildAnalysedArea(
        const Image::IRegion& region, const CRegionDescriptors& regions, const Image::IRegion* excludedRegion) const;
    Kst::CPtr<Image::IRegion> PrepareAnalysedArea(const Image::IRegion* region, const Image::IRegion* excluded) const;
    // Adds what the area lacks of words of which half lies in it. No model reads words that are cut.
    void CompleteWords(Image::IRegion& area) const;
    unsigned CalculateSessionAnalysisFlags() const;
    // Finds the best reading. The shadows of a scan are taken out of the area.
    Kst::CPtr<CFoundLayout> GenerateFoundLayout(Image::IRegion& area, IAnalysisCallback* callback) const;
    // Mends what the reading of an area left behind, and takes out what lies outside of the wanted one.
    void MendLayout(const Image::IRegion& area, const Image::IRegion& wantedArea, CFoundLayout& foundLayout) const;
    Kst::CPtr<CDocumentModelInstance> FindBestInstance(const Image::IRegion& area, IAnalysisCallback* callback) const;
    Kst::CPtr<CDocumentModelGenerator> CreateTopGenerator(const Image::IRegion& area) const;

    // These complete a found layout, in this order.
    void AnalyzeListedRegions(const CRegionDescriptors& regions, const Image::IRegion* excludedRegion,
        Kst::CPtr<CFoundLayout>& foundLayout, IAnalysisCallback* callback);
    void ExtractSealsAfterAnalysis(const Image::IRegion& area, CFoundLayout& foundLayout) const;
    void DetectCheckmarks(const Image::IRegion& area, CFoundLayout& foundLayout) const;
    void TranslateToHostLayout(const Image::IRegion* region, const Image::IRegion* excludedRegion,
        CFoundLayout& foundLayout, Scrivo::ILayout& output);
    Kst::CPtr<CFoundLayout> ReadTableRegion(const Image::IRegion& area);
    Kst::CPtr<CTableDocumentModelObject> AnalyzeTableRegion(const Image::IRegion& area);
    void FindSeparators(const Image::IRegion& region, Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>>& boxes,
        Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>>& separators) const;
    void FindSolidLayers(
        const Image::IRegion& region, Kst::CArray<Kst::CPtr<Scrivo::IVectorPictureBlock>>& layers) const;
    void ProcessTableBlocks(Scrivo::IBlock& block);
    bool IsValidHostBlock(const Scrivo::IBlock& block) const;

    // These analyse one table.
    void AnalyzeTableBlock(Scrivo::ITableBlock& tableBlock, IAnalysisCallback* callback);
    Kst::CPtr<CFoundTableBlock> FindTableBlockStructure(Scrivo::ITableBlock& tableBlock, IAnalysisCallback* callback);
    Kst::CPtrOwner<CTableAnalyzer> CreateTableAnalyzer(const Image::IRegion& area) const;
    Kst::CPtr<CFoundTableBlock> CreateFoundTableBlock(Image::IRegion& area, CTableStructure& structure) const;
    bool ShouldFindHandwrittenTexts() const override;
    Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override;
    void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget& textBlock) override;
    void ProcessTableCells(Scrivo::ITableBlock& tableBlock) const;

    // These find text columns without document models.
    Kst::CPtr<CFoundLayout> AnalyzeTextColumns(
        Image::IRegion& area, bool fallBackToModels, CQuality threshold, IAnalysisCallback* callback) const;
    void FindTextColumnLayouts(
        const Image::IRegion& area, int maxColumns, CQuality threshold, CFoundLayouts& layouts) const;
    void ExtractTextColumnLayouts(const Image::IRegion& area, Scrivo::IPageObjects* page,
        IPageRecognizer* pageRecognizer, int maxColumns, CQuality threshold, CFoundLayouts& layouts) const;

    // These find the page on a scanned sheet.
    Kst::CPtr<Image::IRegion> FindDocumentRegion() const;
    void FindCropRegionsByProportion(CRegions& regions, int count, const Kst::rational& marginX,
        const Kst::rational& marginY, Kst::rational width, Kst::rational height, const Kst::rational& proportion) const;
    void FindCropRegions(CRegions& regions, int count, const Kst::rational& marginX, const Kst::rational& marginY,
        const Kst::rational& width, const Kst::rational& height) const;
    void clipToDocumentImage(Image::IRegion& region) const;
};

}
