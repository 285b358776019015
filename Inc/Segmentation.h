#pragma once

#include <AnalysisParams.h>
#include <Array.h>
#include <DocumentRegions.h>
#include <ProbabilityImage.h>
#include <Rational.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class ILayout;
class IPageObjects;
class ITableBlock;
}

// The page-layout analysis as a host uses it:
//
//     const auto segmentation = Kst::CreateObject<Folian::ISegmentation>(u"Folian.Segmentation");
//     const auto session = segmentation->CreateSegmentationSession(page, recognizer,
//         segmentation->CreatePageAnalysisParams().Ptr(), segmentation->CreateTableAnalysisParams().Ptr());
//     session->AnalyzeRegion(nullptr, nullptr, {}, layout, nullptr);
//
// Pages can be analysed in several threads at once. Calls for the same page, in whatever sessions, wait for each other,
// so a callback must not wait for another thread that works on its page. All else that a host does with a page, as making
// copies of it, is not protected. A callback must neither analyse its own page anew nor let go of the running session.
//
// A session, its analyses and its crops report an argument that is missing or a number out of range with
// "ERR_FL__SEGMENTATION__BAD_PARAM_CALL", the names of the interface and the operation and the index of the argument.
// Other wrong calls are internal errors: regions outside the page or of an unknown kind, missing parameters elsewhere.
namespace Folian {

class IAnalysisCallback;
class IPageRecognizer;

// The analyses of one page.
class ISegmentationSession : public virtual Kst::IObject {
public:
    // Writes the layout of a part of the page into `output`. The region may be null: the whole page. The excluded region
    // may be null too. The listed regions are analysed by themselves, each by its kind. A word on the edge of a region
    // belongs to where most of it lies. When the callback, which may be null, cancels the analysis, `output` stays as it is.
    virtual void AnalyzeRegion(const Image::IRegion* region, const Image::IRegion* excludedRegion,
        const Kst::CArray<Kst::CPtr<IRegionDescriptor>>& regions, Scrivo::ILayout* output,
        IAnalysisCallback* callback) = 0;

    // Finds the rows, columns and cells of a table that the host has already.
    virtual void AnalyzeTable(Scrivo::ITableBlock* tableBlock, IAnalysisCallback* callback) = 0;

    // Tells the target which part of the image is the document, without the shadows and borders of its scan.
    virtual void AnalyzeShadows(IDocumentRegionTarget* target, Kst::IObject* reserved1, Kst::IObject* reserved2) = 0;

    // Regions to which the page can be cropped, best first. Margins and sizes are in inches, the proportion is height
    // divided by width; 0 leaves a value open.
    virtual void FindCropHypotheses(Kst::CArray<Kst::CPtr<Image::IRegion>>& crops, Kst::IObject* reserved,
        const Kst::rational& marginX, const Kst::rational& marginY, const Kst::rational& width,
        const Kst::rational& height, const Kst::rational& proportion, int count) = 0;

    virtual Kst::CPtr<CProbabilityImage> ExtractHeatmap(int kind) = 0; // 0 is the only kind
};

// Created as "Folian.Segmentation"; one object serves the whole process.
class ISegmentation : public virtual Kst::IObject {
public:
    // May answer a living session of the same page, recognizer and equal parameters.
    virtual Kst::CPtr<ISegmentationSession> CreateSegmentationSession(Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams) = 0;

    // Copies of the parameters, changed as the settings and the task options of the host want it.
    virtual Kst::CPtr<IPageAnalysisParams> GetEffectivePageAnalysisParams(const IPageAnalysisParams* params) = 0;
    virtual Kst::CPtr<ITableAnalysisParams> GetEffectiveTableAnalysisParams(const ITableAnalysisParams* params) = 0;

    virtual Kst::CPtr<IPageAnalysisParams> CreatePageAnalysisParams() = 0;
    virtual Kst::CPtr<ITableAnalysisParams> CreateTableAnalysisParams() = 0;

    // Asks the host for more worker threads when the page is worth them; answers whether it did.
    virtual bool SetUpAdditionalThreads(Scrivo::IPageObjects* pageObjects, const IPageAnalysisParams* params) = 0;
};

// Tells beforehand whether a session would take the parameters. Created as "Folian.SegmentationValidationServices".
class ISegmentationValidationServices : public virtual Kst::IObject {
public:
    virtual bool IsValidPageAnalysisParams(const IPageAnalysisParams* params) const = 0;
    virtual bool IsValidTableAnalysisParams(const ITableAnalysisParams* params) const = 0;
};

}
