#pragma once

#include "Models/Columns/ColumnSet.h"

namespace Folian {

// A page read as several text columns side by side, with whatever interrupts them and a part above and below them.
class CMultyColumnDocumentModelInstance : public CDocumentModelInstance {
public:
    // There is at least one column, and all are finalized.
    CMultyColumnDocumentModelInstance(const CDocumentModelContext& context, const CColumnSet& columnSet,
        CQuality quality, TParagraphAlignment alignment);
    ~CMultyColumnDocumentModelInstance() override;

    const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& GetColumns() const { return columnSet.Columns; }
    const Kst::CArray<CIncutEntry>& GetIncuts() const { return columnSet.Incuts; }
    // These may be null.
    const CDocumentModelInstance* GetUpperPart() const { return columnSet.UpperPart.Ptr(); }
    const CDocumentModelInstance* GetLowerPart() const { return columnSet.LowerPart.Ptr(); }
    TParagraphAlignment GetAlignment() const { return alignment; } // predominant in all columns

    TDocumentModel GetModel() const override { return DM_MultyColumnModel; }
    int GetKernelHeight() const override { return kernelHeight; }
    int GetInterlineDistance() const override { return interlineDistance; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CColumnSet columnSet;
    const TParagraphAlignment alignment;
    int kernelHeight = -1;
    int interlineDistance = -1;

    void measureText();
};

}
