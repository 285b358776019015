#pragma once

#include "Module/DocumentModel.h"
#include <Array.h>
#include <Object.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
class ITextOrientation;
}

namespace Folian {

class CDocumentModelObject;
class CFoundLayout;
class CDocumentModelContext;

// One interpretation of a page under one document model. It never changes, except that the generator that puts
// instances in order may lower its quality.
class CDocumentModelInstance : public Kst::CFastObject {
public:
    // The context is that of the generator.
    CDocumentModelInstance(const CDocumentModelContext& context, CQuality quality);
    ~CDocumentModelInstance() override;

    virtual TDocumentModel GetModel() const = 0;
    virtual int GetKernelHeight() const; // typical height of the text kernels in pixels, -1 for none
    virtual int GetInterlineDistance() const; // typical distance between lines in pixels, -1 for none
    virtual Kst::CPtr<Scrivo::ITextOrientation> GetTextOrientation() const; // a new object
    // Appends the instances that this one is made of.
    virtual void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const;
    // The instance that really describes the page, when this one only adds something to it; else null.
    virtual const CDocumentModelInstance* GetInnerInstance() const;
    virtual void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const = 0; // appends

    const Image::IRegion* GetAnalysedArea() const;
    Scrivo::IPageObjects* GetPageObjects() const;

    // The quality given at construction times a coefficient that starts at 1024.
    CQuality GetQuality() const { return CQuality::Multiply(quality.GetValue(), coefficient); }
    CQuality GetRawQuality() const { return quality; }
    void MultiplyQuality(CQuality factor) { coefficient = CQuality::Multiply(coefficient, factor.GetValue()); }
    // The raw quality weighted with what instances of this model are worth in general.
    CQuality GetWeightedQuality(bool isThoroughMode) const;

    // Made at the first request and kept. The layout may be changed by whoever uses the instance last.
    CFoundLayout& GetFoundLayout() const;
    const Image::IRegion& GetRegion() const; // the part of the page that the interpretation covers

protected:
    virtual Kst::CPtr<CFoundLayout> CreateFoundLayout() const = 0; // never null
    virtual Kst::CPtr<const Image::IRegion> CreateRegion() const = 0; // never null
    virtual CQuality CalculateQuality(bool isThoroughMode) const;

private:
    Kst::CPtr<const Image::IRegion> analysedArea;
    Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    CQuality quality;
    int coefficient = 1024;
    mutable Kst::CPtr<CFoundLayout> foundLayout;
    mutable Kst::CPtr<const Image::IRegion> region;
};

}
