#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

// An instance that was found on a copy of the page, turned into one of the page itself.
class CTransformedPageInstance : public CDocumentModelInstance {
public:
    // The layout is that of the wrapped instance, converted to the page of the context.
    CTransformedPageInstance(const CDocumentModelContext& context, const Kst::CPtr<CDocumentModelInstance>& wrapped,
        const Kst::CPtr<CFoundLayout>& convertedLayout);
    ~CTransformedPageInstance() override;

    const CDocumentModelInstance* GetWrappedInstance() const { return wrapped.Ptr(); }

    int GetKernelHeight() const override { return wrapped->GetKernelHeight(); }
    int GetInterlineDistance() const override { return wrapped->GetInterlineDistance(); }
    Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const override;
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    Kst::CPtr<CDocumentModelInstance> wrapped;
    Kst::CPtr<CFoundLayout> convertedLayout;
};

// Runs a layout generator on a copy of the page that was inverted or mirrored.
class CTransformedPageGenerator : public CDocumentModelGenerator {
public:
    // The context of the analysis of the copy.
    const CDocumentModelContext& GetInnerContext() const { return inner->GetContext(); }

protected:
    void PrepareInnerGenerator(const CDocumentModelContext& innerContext);
    // Null when the layout cannot be converted to the page.
    virtual Kst::CPtr<CDocumentModelInstance> WrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const = 0;

    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    Kst::CPtr<CDocumentModelGenerator> inner;
};

// Reads text on the copy of a page as the given recognizer does on the page; null without one.
Kst::CPtr<IPageRecognizer> CreateCopyRecognizer(const Scrivo::IPageObjects& copy, const IPageRecognizer* original);

// Converts the layout of an instance that was found on a copy of the page. Null when it cannot be converted.
Kst::CPtr<CFoundLayout> ConvertLayoutToPage(
    const CDocumentModelInstance& instance, Scrivo::IPageObjects* page, bool isMirrored);

// These convert a region to the coordinates of the image that all copies of a page share, and to those of another copy,
// cut to its size.
Kst::CPtr<const Image::IRegion> ConvertRegionToImage(const Image::IRegion& region, const Scrivo::IPageObjects& page);
Kst::CPtr<const Image::IRegion> ConvertRegionFromImage(
    const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page);

}
