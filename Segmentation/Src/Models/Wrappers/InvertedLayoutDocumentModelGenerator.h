#pragma once

#include "Models/Framework/OrDocumentModelGenerator.h"

namespace Folian {

class IExtractedObjects;

// Lets the analysis of the inverted page compete with that of the page itself. Takes the place of a layout generator
// where `IsSurroundedByInvertedZones`.
class CInvertedLayoutDocumentModelGenerator : public COrDocumentModelGenerator {
protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    void InsertInstances(const CInstances& source, CInstances& target) const override;
    bool ShouldKeepOrder(const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const override;
    void ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance) override;

private:
    bool isFromThisPage(const CDocumentModelInstance& instance) const;
    bool createInvertedChild();
};

// Whether inverted zones cover most of the area and nearly all of its border. Blank margins do not count as border,
// unless `skipTrimming` is set.
bool IsSurroundedByInvertedZones(
    const IExtractedObjects& extractedObjects, const Image::IRegion& area, bool skipTrimming);

}
