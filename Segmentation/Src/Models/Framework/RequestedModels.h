#pragma once

// Which document models may be tried on a page, as a set of TDocumentModel.

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

class IAnalysisCallback;
class IPageAnalysisParams;
class ITableAnalysisParams;

// What the parameters and the language of the page allow. The table parameters may be null. The page kind is the one of
// the page objects.
unsigned GetAllowedModels(const Scrivo::IPageInfo& pageInfo, const IPageAnalysisParams& params,
    const ITableAnalysisParams* tableAnalysisParams, int pageKind);

// Takes out the models that are switched off in the settings.
unsigned ApplyModelSwitches(unsigned models);

// What is left for a page of this size and origin. The callback, which may be null, is told when the page is oversized.
unsigned RestrictModelsByPage(
    unsigned models, const Scrivo::IPageObjects& page, int analysisMode, IAnalysisCallback* callback);

// A digital page is never analysed as an identity document.
bool IsIdDocumentPage(const Scrivo::IPageInfo& pageInfo, int pageKind);

}
