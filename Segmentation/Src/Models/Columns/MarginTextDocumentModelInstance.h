#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"

namespace Folian {

class CDocumentModelContext;

// Main text with notes in the margin to its left, to its right or on both sides.
class CMarginTextDocumentModelInstance : public CDocumentModelInstance {
public:
    // The columns are those of the margins; each may be null.
    CMarginTextDocumentModelInstance(const CDocumentModelContext& context, CTextColumnDocumentModelObject* leftColumn,
        CTextColumnDocumentModelObject* rightColumn, CDocumentModelInstance* mainInstance, CQuality quality);
    ~CMarginTextDocumentModelInstance() override;

    const CTextColumnDocumentModelObject* GetLeftColumn() const { return leftColumn.Ptr(); }
    const CTextColumnDocumentModelObject* GetRightColumn() const { return rightColumn.Ptr(); }
    const CDocumentModelInstance& GetMainInstance() const { return *mainInstance; }

    TDocumentModel GetModel() const override { return DM_MarginTextModel; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CTextColumnDocumentModelObject> leftColumn;
    const Kst::CPtr<CTextColumnDocumentModelObject> rightColumn;
    const Kst::CPtr<CDocumentModelInstance> mainInstance;
};

}
