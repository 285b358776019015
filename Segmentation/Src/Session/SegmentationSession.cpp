#include "Session/SegmentationSession.h"

#include "Session/Segmentation.h"
#include <MemoryManagers.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>

namespace Folian {

CSegmentationSession::CSegmentationSession(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
    IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams)
    : pageObjects(pageObjects),
      recognizer(recognizer),
      pageParams(pageParams),
      tableParams(tableParams),
      creationMemoryManager(Kst::CMemoryManagerSwitcher::CurrentManager()) {
    GetCurrentSegmentation()->AddSession(this);
}

CSegmentationSession::~CSegmentationSession() {
    const Kst::CPtr<CSegmentation> segmentation = GetCurrentSegmentation();
    if (!segmentation || !segmentation->RemoveSession(this))
        Kst::CException(__FILE__, __LINE__).Report(); // the host let go of the segmentation object too early
}

bool CSegmentationSession::IsCreatedFor(const Scrivo::IPageObjects* otherPageObjects,
    const IPageRecognizer* otherRecognizer, const IPageAnalysisParams& otherPageParams,
    const ITableAnalysisParams& otherTableParams, const Kst::IMemoryManager* callerMemoryManager) const {
    if (pageObjects != otherPageObjects || recognizer != otherRecognizer)
        return false;
    if (creationMemoryManager != Kst::GetDefaultMemoryManager() && creationMemoryManager != callerMemoryManager)
        return false;
    return pageParams->IsEqual(&otherPageParams) && tableParams->IsEqual(&otherTableParams) &&
        pageParams->GetAnalysisMode() == otherPageParams.GetAnalysisMode() &&
        pageParams->GetSpeedQualityMode() == otherPageParams.GetSpeedQualityMode() &&
        pageParams->GetMixedDirectionTextMode() == otherPageParams.GetMixedDirectionTextMode() &&
        pageParams->GetAdditionalThreads() == otherPageParams.GetAdditionalThreads();
}

}
