/*
 * Registers a stub classifier for the life of a scope object, so that a test sets the business
 * document probability itself.
 */
#pragma once

#include "Models/Framework/BusinessDocument.h"
#include <Classification.h>
#include <ObjectFactory.h>

namespace Support {

// While it exists every page is a business document, as far as the classifier is concerned.
class CBusinessDocumentScope {
public:
    // The registrar is a member and so is initialised before this body: the stub is already
    // registered when the probability is reset.
    explicit CBusinessDocumentScope(int probability = 1024) {
        CClassifier::Probability = probability;
        Folian::ResetBusinessDocumentProbability();
    }
    ~CBusinessDocumentScope() { Folian::ResetBusinessDocumentProbability(); }

private:
    class CClassifier : public Folian::CImageClassifier {
    public:
        // Static because the registrar is given only the type: every instance reads this value,
        // and scopes that overlap share it.
        static inline int Probability;

        int GetTargetAssociatedWith(const Kst::CUnicodeString&) const override { return 0; }
        Kst::CSize GetInputImageSize() const override { return {1, 1}; }
        Folian::CQuality EstimateProbability(const Image::IImage&, int) const override { return Probability; }
        void EstimateProbabilityForBatch(const Kst::CArray<Kst::CArray<Kst::CPtr<Image::IImage>>>&, int,
            Kst::CArray<Folian::CQuality>&) const override {}
    };

    const Kst::CClassRegistrar<CClassifier> registrar{u"Folian.Model.BlackLines.BusinessDocumentClassifier"};
};

}
