/*
 * Declares the immutable result of a single-column reading: a column that must not be null and the
 * incuts accepted with it. Its text measures come from the column alone, whatever the incuts
 * contain.
 */
#pragma once

#include "Models/Framework/IncutEntry.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"

namespace Folian {

// An area read as one text column, with what cuts into it.
class CSingleColumnDocumentModelInstance : public CDocumentModelInstance {
public:
    CSingleColumnDocumentModelInstance(const CDocumentModelContext& context, CTextColumnDocumentModelObject* column,
        const Kst::CArray<CIncutEntry>& incuts, CQuality quality);
    ~CSingleColumnDocumentModelInstance() override;

    const CTextColumnDocumentModelObject& GetTextColumn() const { return *column; }
    // The reference is valid as long as this instance lives.
    const Kst::CArray<CIncutEntry>& GetIncuts() const { return incuts; }

    TDocumentModel GetModel() const override { return DM_SingleColumnModel; }
    // Can be -1 when the column has no kernel height, so callers must test for that before
    // measuring with it.
    int GetKernelHeight() const override { return column->GetKernelHeight(); }
    int GetInterlineDistance() const override { return column->GetInterlineDistance(); }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CTextColumnDocumentModelObject> column;
    // May be empty, for a plain column.
    const Kst::CArray<CIncutEntry> incuts;
};

}
