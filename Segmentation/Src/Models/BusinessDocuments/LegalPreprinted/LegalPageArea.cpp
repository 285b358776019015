/*
 * Analyses one band with a layout generator of its own, prepared at construction so that
 * GetQuality has a bound to give before an instance is taken.
 */
#include "Models/BusinessDocuments/LegalPreprinted/LegalPageArea.h"

#include "Finders/PageCuts/RxycPage.h"

namespace Folian::LegalPreprintedDocumentModelGenerator {

CPageArea::CPageArea(const CDocumentModelContext& context)
    : CRectangularObject(context.GetAnalysedAreaRect()),
      generator(new CLayoutDocumentModelGenerator(context.GetRxycPage())) {
    generator->EnsurePrepared(context);
}

CPageArea::~CPageArea() = default;

CQuality CPageArea::GetQuality() const {
    return instance != nullptr ? instance->GetRawQuality() : generator->GetNextQualityBound();
}

void CPageArea::TakeNextInstance() {
    // A found instance replaces the one before, so GetQuality then speaks of the new one.
    if (const Kst::CPtr<CDocumentModelInstance> next = generator->GenerateNextInstance(CQuality::WorstQuality))
        instance = next;
}

}
