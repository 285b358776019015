#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

struct CKeyValueAreas;
struct CKeyValuePage;

// Reads a page as a form: a column of keys, a white gap and a column of values, with text between them and pictures at
// the sides. It gives one instance or none.
class CKeyValuePageGenerator : public CDocumentModelGenerator {
public:
    CKeyValuePageGenerator();
    ~CKeyValuePageGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    Kst::CPtrOwner<CKeyValuePage> page;
    CQuality pageQuality = CQuality::BestQuality; // by the place of the gap

    bool findGap();
    Kst::CPtr<CDocumentModelInstance> generateInstance();
    bool hasZoneAcrossAreas(const CKeyValueAreas& areas) const;
    bool readIncuts(CQuality& quality);
};

}
