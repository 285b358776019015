#pragma once

#include "Models/Columns/MarginSidesFinder.h"
#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

// Reads an area as main text with notes in its margins. The main text is analysed as a page of its own, between both
// margins, then beside each of them alone.
class CMarginTextDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CMarginTextDocumentModelGenerator();
    ~CMarginTextDocumentModelGenerator() override;

protected:
    void DoPrepare() override {}
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    // The margins that are taken for such.
    struct CCandidate {
        bool HasLeft;
        bool HasRight;
        CQuality SidesQuality;
        CQuality Quality;

        int GetSidesCount() const { return HasLeft + HasRight; }
    };

    bool areSidesFound = false;
    CMarginSide left;
    CMarginSide right;
    Kst::CArray<CCandidate> candidates; // the best one last

    void createCandidates();
    void addCandidate(bool hasLeft, bool hasRight, CQuality sidesQuality);
    Kst::CPtr<CDocumentModelInstance> createInstance(const CCandidate& candidate) const;
    Kst::CPtr<CDocumentModelInstance> findMainInstance(const Image::IRegion& region) const;
};

}
