#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include <RectangularArea.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

// A band of the page that is analysed on its own.
class CPageArea : public CRectangularObject {
public:
    explicit CPageArea(const CDocumentModelContext& context);
    ~CPageArea() override;

    const CDocumentModelInstance* GetInstance() const { return instance.Ptr(); } // null until one was found
    const Kst::CPtr<CDocumentModelInstance>& GetInstanceRef() const { return instance; }
    CQuality GetQuality() const; // of the instance, else the best that can still come

    bool HasNextInstance() const { return generator->HasNextInstanceAbove(CQuality::WorstQuality); }
    void TakeNextInstance(); // one attempt; the instance stays when there is no other

private:
    const Kst::CPtr<CLayoutDocumentModelGenerator> generator;
    Kst::CPtr<CDocumentModelInstance> instance;
};

}
