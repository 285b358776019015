/*
 * Replaces the business document classifier by one that gives a fixed answer, for as long as the
 * judge lives. The registrar puts the fake under the model's name, and the probability is static,
 * so it reaches instances that the factory makes. Two judges alive at once would share one value.
 */
#pragma once

#include "Models/Framework/BusinessDocument.h"
#include <Classification.h>
#include <ObjectFactory.h>

namespace Support {

// While it lives, it says how likely every page is a business document.
class CBusinessDocumentJudge {
public:
    CBusinessDocumentJudge() { SetProbability(204); }
    // The body runs before the registrar is destroyed, so the reset happens while the fake is
    // still registered.
    ~CBusinessDocumentJudge() { Folian::ResetBusinessDocumentProbability(); }

    void SetProbability(int value) {
        Folian::ResetBusinessDocumentProbability();
        CClassifier::Probability = value;
    }

private:
    class CClassifier : public Folian::CImageClassifier {
    public:
        static inline int Probability;

        int GetTargetAssociatedWith(const Kst::CUnicodeString&) const override { return 0; }
        Kst::CSize GetInputImageSize() const override { return {500, 300}; }
        Folian::CQuality EstimateProbability(const Image::IImage&, int) const override { return Probability; }
        // Leaves the output array as it was given.
        void EstimateProbabilityForBatch(const Kst::CArray<Kst::CArray<Kst::CPtr<Image::IImage>>>&, int,
            Kst::CArray<Folian::CQuality>&) const override {}
    };

    const Kst::CClassRegistrar<CClassifier> registrar{u"Folian.Model.BlackLines.BusinessDocumentClassifier"};
};

}
