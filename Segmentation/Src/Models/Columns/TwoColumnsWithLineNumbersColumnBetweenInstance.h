#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"

namespace Folian {

class CDocumentModelContext;

// Two text columns whose lines are numbered in the space between them. The right one may be missing.
class CTwoColumnsWithLineNumbersColumnBetweenInstance : public CDocumentModelInstance {
public:
    CTwoColumnsWithLineNumbersColumnBetweenInstance(const CDocumentModelContext& context,
        CTextColumnDocumentModelObject* leftColumn, CTextColumnDocumentModelObject* rightColumn,
        CNumberingColumnDocumentModelObject* numberingColumn, CQuality quality);
    ~CTwoColumnsWithLineNumbersColumnBetweenInstance() override;

    const CTextColumnDocumentModelObject& GetLeftColumn() const { return *leftColumn; }
    const CTextColumnDocumentModelObject* GetRightColumn() const { return rightColumn.Ptr(); } // or null
    const CNumberingColumnDocumentModelObject& GetNumberingColumn() const { return *numberingColumn; }

    TDocumentModel GetModel() const override { return DM_TwoColumnsWithLineNumbersColumnBetweenModel; }
    // These are means over the columns by their heights.
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CTextColumnDocumentModelObject> leftColumn;
    const Kst::CPtr<CTextColumnDocumentModelObject> rightColumn;
    const Kst::CPtr<CNumberingColumnDocumentModelObject> numberingColumn;

    int combineMeasures(int (CTextColumnDocumentModelObject::*getMeasure)() const) const;
};

}
