#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Framework/DocumentModelInstance.h"
#include <Array.h>

namespace Folian {

class CPictureDocumentModelObject;
class CWordFragment;

// The whole area is one picture.
class COnePictureDocumentModelInstance : public CDocumentModelInstance {
public:
    COnePictureDocumentModelInstance(
        const CDocumentModelContext& context, CPictureDocumentModelObject* picture, CQuality quality);
    ~COnePictureDocumentModelInstance() override;

    TDocumentModel GetModel() const override { return DM_OnePictureModel; }
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

    const CPictureDocumentModelObject& GetPicture() const { return *picture; }

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CPictureDocumentModelObject> picture;
};

// Takes a photograph, a drawing or a scanned picture with little text for what it is.
class COnePictureDocumentModelGenerator : public CDocumentModelGenerator {
public:
    explicit COnePictureDocumentModelGenerator(bool isOnlyModel);

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    const bool isOnlyModel; // nothing but a picture is expected

    int calculateGapsLength() const;
    void collectWords(Kst::CArray<const CWordFragment*>& words) const;
    Kst::CPtr<CPictureDocumentModelObject> findPicture() const;
    void rate(CPictureDocumentModelObject& picture) const;
    bool isDocumentImage(const CPictureDocumentModelObject& picture) const;
};

}
