#pragma once

#include "Models/Framework/OrDocumentModelGenerator.h"
#include <Map.h>

namespace Folian {

class IRegressor;

// Tries the requested models of its context on a page or a part of one and hands out the best interpretation first.
//
//     const Kst::CPtr<CLayoutDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(context.GetRxycPage());
//     generator->EnsurePrepared(context);
//     const Kst::CPtr<CDocumentModelInstance> best = generator->GetNextInstance(CQuality::WorstQuality);
//
// Models that come before others (two pages, shadows, legal preprinted pages ...) get their generator here, and what
// remains is requested from a nested layout generator, which competes with them. A ranking regressor puts the instances
// in order.
class CLayoutDocumentModelGenerator : public COrDocumentModelGenerator {
public:
    // Without a page cut recursively, which may be null, the generator makes one for itself and its children.
    explicit CLayoutDocumentModelGenerator(CRxycPage* rxycPage = nullptr);
    ~CLayoutDocumentModelGenerator() override;

    // Null when the classification module has none. The lower the score, the better the instance.
    static Kst::CPtr<IRegressor> GetRankingRegressor(bool isDigitalPage, unsigned analysisFlags);

protected:
    void DoPrepare() override;
    void InsertInstances(const CInstances& source, CInstances& target) const override;
    bool ShouldKeepOrder(const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const override;
    void ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance) override;

private:
    Kst::CPtr<CRxycPage> rxycPage;
    Kst::CPtr<IRegressor> regressor;
    Kst::CMap<const CDocumentModelGenerator*, TDocumentModel> childModels; // nested layout generators have none

    void createChildren();
    bool createTwoPagesChild(CDocumentModelContext& context);
    bool createSkewedChild(CDocumentModelContext& context);
    bool createSpecialChildren(CDocumentModelContext& context);
    bool createMainChildren(CDocumentModelContext& context);
    void createCjkChildren(CDocumentModelContext& context);

    CDocumentModelGenerator* createChild(
        TDocumentModel model, CDocumentModelContext& context, bool isOnlyModel = false);
    void createNestedLayoutChild(const CDocumentModelContext& context);

    bool isAnyOf(const CDocumentModelGenerator& child, unsigned models) const;
    void applyCompoundPageRules(const CDocumentModelGenerator& child);
};

}
