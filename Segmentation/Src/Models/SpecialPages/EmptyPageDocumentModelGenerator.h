#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class IClassifier;

// A page with nothing on it but specks.
class CEmptyPageDocumentModelInstance : public CDocumentModelInstance {
public:
    using CDocumentModelInstance::CDocumentModelInstance;

    TDocumentModel GetModel() const override { return DM_EmptyPageModel; }
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>&) const override {}

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;
    CQuality CalculateQuality(bool) const override { return CQuality::WorstQuality; }
};

// Finds out whether there is anything on the page at all. A classifier decides; where nothing is larger than a speck no
// other model is tried.
class CEmptyPageModelGenerator : public CDocumentModelGenerator {
public:
    CEmptyPageModelGenerator();
    ~CEmptyPageModelGenerator() override;

    int GetPriority() const override { return 500; } // above that of any quality: first of all

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }
    bool IsInstanceSure() const override { return hasOnlySpecks; }

private:
    Kst::CPtr<IClassifier> classifier;
    int target = -1;
    bool hasOnlySpecks = false;

    bool findOnlySpecks() const;
    CQuality calculateEmptyPageQuality() const;
};

}
