#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"
#include "Models/BusinessDocuments/Requisites/RequisitesRules.h"
#include "Models/Framework/DocumentModelGenerator.h"
#include <SeparatorsBox.h>

namespace Folian {

class CRequisitesBuilder;
class CRequisitesDocumentModelObject;
struct CRequisitesFrame;

// Looks for the details of two parties at the foot of a business document. The page above and below them is analysed on
// its own.
class CRequisitesDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CRequisitesDocumentModelGenerator();
    ~CRequisitesDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override; // the only one
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    using CInstance = Kst::CPtr<CDocumentModelInstance>;
    using CSeals = CRequisitesArea::CSeals;

    Kst::CPtrOwner<const CRequisitesArea> area;

    bool isBusinessDocument() const;
    CInstance generate() const;
    CInstance generateFramed(const CRequisitesFrame& frame, const CSeals& seals) const;
    CInstance generateColumns(
        int limit, CSeals& seals, const CRequisitesArea::CLineRefs& lines, const CRequisitesRules& rules) const;
    CInstance createInstance(CQuality quality, const CInstance& head, const CInstance& footer, const CSeals& seals,
        const CRequisitesBuilder& builder, const Kst::CPtr<CRequisitesDocumentModelObject>& requisites) const;
    CQuality calculateQuality(
        const CRequisitesBuilder& builder, const CRequisitesDocumentModelObject& requisites) const;
    CInstance analyseHead(const CSRect& rect, bool withRequisites) const;
    CInstance analyseFooter(int top) const;
    CInstance analysePart(const CSRect& rect, unsigned models, CQuality minQuality) const;
};

}
