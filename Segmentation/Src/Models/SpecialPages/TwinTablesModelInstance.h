#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Tables/TwinTablesDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian {

class CDocumentModelContext;

// Two tables side by side in one frame, with text above and below it.
class CTwinTablesModelInstance : public CDocumentModelInstance {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    CTwinTablesModelInstance(const CDocumentModelContext& context, CTwinTablesDocumentModelObject* twinTables,
        const CParagraphs& paragraphsAbove, const CParagraphs& paragraphsBelow, CQuality quality);
    ~CTwinTablesModelInstance() override;

    const CTwinTablesDocumentModelObject& GetTwinTables() const { return *twinTables; }

    TDocumentModel GetModel() const override { return DM_TwinTablesModel; }
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CTwinTablesDocumentModelObject> twinTables;
    const CParagraphs paragraphsAbove;
    const CParagraphs paragraphsBelow;
};

}
