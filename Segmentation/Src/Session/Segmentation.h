#pragma once

#include <CriticalSection.h>
#include <Segmentation.h>

namespace Folian {

class CPageLock;
class CSegmentationSession;

// The one segmentation object of the process. It lists the living sessions, which do not keep it alive.
class CSegmentation : public ISegmentation {
public:
    CSegmentation();
    ~CSegmentation() override;

    Kst::CPtr<ISegmentationSession> CreateSegmentationSession(Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer, IPageAnalysisParams* pageParams, ITableAnalysisParams* tableParams) override;
    Kst::CPtr<IPageAnalysisParams> GetEffectivePageAnalysisParams(const IPageAnalysisParams* params) override;
    Kst::CPtr<ITableAnalysisParams> GetEffectiveTableAnalysisParams(const ITableAnalysisParams* params) override;
    Kst::CPtr<IPageAnalysisParams> CreatePageAnalysisParams() override;
    Kst::CPtr<ITableAnalysisParams> CreateTableAnalysisParams() override;
    bool SetUpAdditionalThreads(Scrivo::IPageObjects* pageObjects, const IPageAnalysisParams* params) override;

    // The sessions add and remove themselves.
    void AddSession(CSegmentationSession* session);
    bool RemoveSession(CSegmentationSession* session); // false: it was not listed
    Kst::CPtr<CPageLock> GetPageLock(const Scrivo::IPageObjects* pageObjects); // that of the page's other sessions

private:
    Kst::CCriticalSection sessionsSection;
    Kst::CArray<CSegmentationSession*> sessions;
};

// Answers the object that is in use; null when it is gone.
Kst::CPtr<CSegmentation> GetCurrentSegmentation();

bool IsPageLargerThan40Inches(const Scrivo::IPageObjects& page);

}
