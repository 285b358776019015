#pragma once

#include "Models/Framework/IncutEntry.h"
#include "Objects/Tables/TableStructure.h"

namespace Folian {

class CParagraphDocumentModelObject;

// A page read as a form: tables of keys and their values, paragraphs between them, and what is set in at the sides.
class CKeyValuePageInstance : public CDocumentModelInstance {
public:
    // There is at least one table, and every incut was read.
    CKeyValuePageInstance(const CDocumentModelContext& context, const Kst::CArray<CIncutEntry>& incuts,
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs,
        const Kst::CArray<Kst::CPtr<CTableStructure>>& tables, CQuality quality);
    ~CKeyValuePageInstance() override;

    const Kst::CArray<CIncutEntry>& GetIncuts() const { return incuts; }
    // Appends the tables of keys and values, from top to bottom. Those of the incuts are none.
    void GetTableStructures(Kst::CArray<const CTableStructure*>& structures) const;

    TDocumentModel GetModel() const override { return DM_KeyValueModel; }
    int GetKernelHeight() const override; // the median over the rows of the tables
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& result) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects; // by top
    const Kst::CArray<CIncutEntry> incuts;
};

}
