/*
 * Declares the finished result for a page with printed line numbers. It wraps three other
 * instances and a number column, which are fixed at construction. Model and column are answered
 * here, while text measures and orientation come from the main part, so header and footer have no
 * say in them.
 */
#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"

namespace Folian {

// A page with numbers printed left of its lines. Header, footer and text are instances of their own; the text tells what
// the page is like.
class CLegalPreprintedDocumentModelInstance : public CDocumentModelInstance {
public:
    using CPart = Kst::CPtr<CDocumentModelInstance>;

    // No part may be null.
    CLegalPreprintedDocumentModelInstance(const CDocumentModelContext& context,
        const Kst::CPtr<CNumberingColumnDocumentModelObject>& numberingColumn, const CPart& top, const CPart& bottom,
        const CPart& main, CQuality quality);
    ~CLegalPreprintedDocumentModelInstance() override;

    // The reference is valid as long as this instance holds the column.
    const CNumberingColumnDocumentModelObject& GetNumberingColumn() const { return *numberingColumn; }

    TDocumentModel GetModel() const override { return DM_LegalPreprintedModel; }
    int GetKernelHeight() const override { return main->GetKernelHeight(); }
    int GetInterlineDistance() const override { return main->GetInterlineDistance(); }
    Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const override;
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    // Code that asks for the inner instance gets the main text alone; CollectWrappedInstances
    // gives all three parts.
    const CDocumentModelInstance* GetInnerInstance() const override { return main.Ptr(); }
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    // Const pointers: the pieces can't be exchanged later, so the null check in the constructor
    // holds for the whole life of the object.
    const Kst::CPtr<CNumberingColumnDocumentModelObject> numberingColumn;
    const CPart top;
    const CPart bottom;
    const CPart main;
};

}
