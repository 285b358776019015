#pragma once

#include "Module/DocumentModel.h"
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IHandwritingSource;
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class IAnalysisCallback;
class IPageAnalysisParams;
class IPageRecognizer;
class ITableAnalysisParams;

// Restrictions and modes of an analysis.
enum TAnalysisFlag : unsigned {
    AF_ProhibitIncuts = 0x1,
    AF_ProhibitTablesOfContents = 0x2,
    AF_ProhibitTables = 0x4,
    AF_ProhibitWhiteTables = 0x8, // tables that are not drawn with separators
    AF_ProhibitPictures = 0x10,
    AF_ProhibitCharts = 0x20,
    AF_ProhibitHiddenText = 0x40,
    AF_NeedHandwrittenTexts = 0x80,
    AF_IsIncut = 0x100,
    AF_RotatedImage = 0x200,
    AF_VerticallyMirroredImage = 0x400,
    AF_AggressiveTableExtraction = 0x800,
    AF_TextOnlyAnalysis = 0x1000,
    AF_ProhibitMixedDirection = 0x2000,
    AF_OnlyHorzCJK = 0x8000,
    AF_DoublePagePart = 0x10000,
    AF_ThoroughMode = 0x20000,
    AF_TextExtractionAnalysis = 0x40000,
    AF_ProhibitCheckmarks = 0x80000
};

// What is analysed, under which restrictions, and how to reach the host meanwhile. Generators copy the context and hand
// changed copies on to the generators that they make.
class CDocumentModelContext {
public:
    CDocumentModelContext();
    CDocumentModelContext(const CDocumentModelContext& other);
    CDocumentModelContext& operator=(const CDocumentModelContext& other);
    ~CDocumentModelContext();

    // The part of the page to analyse. Once set it is not null.
    const Image::IRegion* GetAnalysedArea() const;
    const CSRect& GetAnalysedAreaRect() const { return analysedAreaRect; }
    void SetAnalysedArea(const Image::IRegion* area);

    // All of these are null at first.
    Scrivo::IPageObjects* GetPageObjects() const;
    void SetPageObjects(Scrivo::IPageObjects* newPageObjects);
    IPageRecognizer* GetRecognizer() const;
    void SetRecognizer(IPageRecognizer* newRecognizer);
    ITableAnalysisParams* GetTableAnalysisParams() const;
    void SetTableAnalysisParams(ITableAnalysisParams* params);
    IAnalysisCallback* GetAnalysisCallback() const;
    void SetAnalysisCallback(IAnalysisCallback* callback);

    // The page as cut recursively, shared by the generators of an analysis. There must be none in the text extraction
    // modes: then even asking for one is an internal error.
    CRxycPage* GetRxycPage() const;
    void SetRxycPage(CRxycPage* page);
    // Whether the page is cut for the analysed area alone, and not for a larger one whose blocks may reach out of it.
    bool HasOwnPageCuts() const;

    // A set of TDocumentModel.
    unsigned GetRequestedModels() const { return requestedModels; }
    void SetRequestedModels(unsigned models) { requestedModels = models; }
    bool IsModelRequested(TDocumentModel model) const { return (requestedModels & GetModelsMask(model)) != 0; }
    void RemoveRequestedModels(unsigned models) { requestedModels &= ~models; }

    // A set of TAnalysisFlag.
    unsigned GetAnalysisFlags() const { return analysisFlags; }
    void SetAnalysisFlags(unsigned flags) { analysisFlags = flags; }
    bool HasAnalysisFlag(TAnalysisFlag flag) const { return (analysisFlags & flag) != 0; }
    void AddAnalysisFlags(unsigned flags) { analysisFlags |= flags; }
    void RemoveAnalysisFlags(unsigned flags) { analysisFlags &= ~flags; }

    // Worker threads that the host gives besides the one of the analysis; at first 1.
    int GetAdditionalThreads() const { return additionalThreads; }
    void SetAdditionalThreads(int count);

    bool IsTableDetectionAllowed() const;
    bool IsAccurateModeForLanguage() const;
    bool IsCjkModelRequested() const { return IsModelRequested(DM_CjkModel); }
    bool IsTextExtractionMode() const {
        return (analysisFlags & (AF_TextOnlyAnalysis | AF_TextExtractionAnalysis)) != 0;
    }
    bool IsCjkLanguagePage() const;
    bool IsDigitalPage() const; // a digital page whose words come from its text layer

    // The flags that follow from the parameters and from what the host can do with handwriting, if anything.
    static unsigned CalculateAnalysisFlags(
        const IPageAnalysisParams& params, int pageInfoKind, const Scrivo::IHandwritingSource* handwritingSource);

private:
    Kst::CPtr<const Image::IRegion> analysedArea;
    CSRect analysedAreaRect;
    Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CPtr<IPageRecognizer> recognizer;
    Kst::CPtr<ITableAnalysisParams> tableAnalysisParams;
    Kst::CPtr<IAnalysisCallback> analysisCallback;
    Kst::CPtr<CRxycPage> rxycPage;
    unsigned requestedModels = 0;
    unsigned analysisFlags = 0;
    int additionalThreads = 1;
};

}
