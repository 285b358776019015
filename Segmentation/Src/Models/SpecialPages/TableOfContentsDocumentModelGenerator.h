#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CTableOfContentsDocumentModelObject;

// An area that is one table of contents.
class CTableOfContentsDocumentModelInstance : public CDocumentModelInstance {
public:
    CTableOfContentsDocumentModelInstance(
        const CDocumentModelContext& context, CTableOfContentsDocumentModelObject* contents, CQuality quality);
    ~CTableOfContentsDocumentModelInstance() override;

    CTableOfContentsDocumentModelObject& GetTableOfContents() const { return *contents; }

    TDocumentModel GetModel() const override { return DM_TableOfContentsModel; }
    int GetKernelHeight() const override;
    int GetInterlineDistance() const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CTableOfContentsDocumentModelObject> contents;
};

// Reads the whole area as a table of contents, or gives nothing.
class CTableOfContentsDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CTableOfContentsDocumentModelGenerator();
    ~CTableOfContentsDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    bool hasText() const;
    Kst::CPtr<CTableOfContentsDocumentModelObject> extractContents() const;
    CQuality calculateTextQuality(const CTableOfContentsDocumentModelObject& contents) const;
};

}
