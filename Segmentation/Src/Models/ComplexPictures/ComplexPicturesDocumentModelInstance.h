#pragma once

#include "FoundLayout/FoundBlock.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"

namespace Folian {

class CDocumentModelContext;

// A page read as pictures of any outline, and the text on and around them.
class CComplexPicturesDocumentModelInstance : public CDocumentModelInstance {
public:
    struct CContent {
        Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>> Pictures;
        Kst::CArray<Kst::CPtr<CFoundBlock>> Blocks; // of the text, ready for the layout
        Kst::CArray<Kst::CPtr<CDocumentModelInstance>> TextAreas; // how each area of text was read
        int LineHeight = -1; // typical ones of the page in pixels, -1 when unknown
        int LineGap = -1;
    };

    CComplexPicturesDocumentModelInstance(const CDocumentModelContext& context, CContent content, CQuality quality);
    ~CComplexPicturesDocumentModelInstance() override;

    const Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& GetPictures() const { return content.Pictures; }
    const Kst::CArray<Kst::CPtr<CFoundBlock>>& GetBlocks() const { return content.Blocks; }

    TDocumentModel GetModel() const override { return DM_ComplexPicturesModel; }
    int GetKernelHeight() const override { return content.LineHeight; }
    int GetInterlineDistance() const override { return content.LineGap; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    // The pictures, then what the areas of text hold.
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CContent content;
};

}
