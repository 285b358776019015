#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

struct CShadowOnDocument;

// Reads the document on a scan without the shadows, borders and strips of other pages around it. At most one instance.
class CShadowDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CShadowDocumentModelGenerator();
    ~CShadowDocumentModelGenerator() override;

    int GetPriority() const override; // before other models

protected:
    void DoPrepare() override;
    // The first call looks for the document and never gives an instance.
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;
    bool IsInstanceSure() const override { return isConfirmed; }

private:
    bool isStarted = false;
    bool isConfirmed = false;
    Kst::CPtr<const Image::IRegion> documentRegion;
    Kst::CPtr<const Image::IRegion> sheet; // that the document lies on
    int contentWeight = 0; // 0 to 16: how full of content the document is
    Kst::CPtr<CDocumentModelGenerator> inner; // reads the document

    void findDocument();
    CQuality calculateQuality(CQuality innerQuality) const;
    Kst::CPtr<CDocumentModelInstance> wrapInstance(const Kst::CPtr<CDocumentModelInstance>& instance) const;
};

}
