#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include <Errors.h>
#include <Object.h>
#include <Quality.h>

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

struct CProducedInstance;

// Thrown out of an analysis that the host does not want to go on.
class CAnalysisCancelException : public Kst::CUserException {};

// Produces the instances of a document model for one context, one by one, and says beforehand how good the next one can
// be at most:
//
//     generator->EnsurePrepared(context);
//     while (const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(threshold))
//         ...
//
// Generators of one class that work on equal contexts share their instances while an analysis is running.
class CDocumentModelGenerator : public Kst::CFastObject {
public:
    CDocumentModelGenerator();
    ~CDocumentModelGenerator() override;

    const CDocumentModelContext& GetContext() const { return context; }
    bool IsPrepared() const { return isPrepared; }
    // Only the first call has an effect, and none once the generator is stopped.
    void EnsurePrepared(const CDocumentModelContext& newContext);

    // `BestQuality` until the generator is prepared, `WorstQuality` when no instance is left. The bound never rises.
    CQuality GetNextQualityBound() const;
    bool HasNextInstanceAbove(CQuality threshold) const;
    // Makes one attempt. Null may mean that the generator needs another one.
    Kst::CPtr<CDocumentModelInstance> GenerateNextInstance(CQuality threshold);
    // Null when no further instance can reach the threshold.
    Kst::CPtr<CDocumentModelInstance> GetNextInstance(CQuality threshold);
    // Is the page surely of this model? The generators above act on it.
    bool IsNextInstanceSure() const;

    // Generators of higher priority are asked first; the quality 1024 gives 256.
    virtual int GetPriority() const;
    virtual bool IsEqual(const CDocumentModelGenerator& other) const;
    // Whether this generator still makes sense after another one has produced the instance.
    virtual bool IsInstanceAcceptable(const CDocumentModelInstance& instance) const;

    static int PriorityFromQuality(CQuality quality);

    // The models that may be tried on a page, as a set of TDocumentModel. The table parameters may be null.
    static unsigned GetRequestedModels(const Scrivo::IPageInfo& pageInfo, const IPageAnalysisParams& params,
        const ITableAnalysisParams* tableAnalysisParams, int pageKind);

protected:
    virtual void DoPrepare() = 0;
    virtual Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() = 0; // null: none this time
    virtual CQuality DoGetNextInstanceUpperQuality() const = 0;
    virtual bool IsInstanceSure() const;
    // Whether only the production of instances needs what `DoPrepare` does. Then it is left out when an equal generator
    // has done it.
    virtual bool IsPreparationShared() const { return false; }

    // Ends the analysis when the host no longer wants it. Long searches ask between their steps.
    void CheckCancellation() const;
    // There are no further instances.
    void SetStopped() { isStopped = true; }
    // The first part of `IsEqual`: the same page, area and restrictions, whatever the requested models.
    bool HasEqualContext(const CDocumentModelGenerator& other) const;

private:
    bool isPrepared = false;
    bool isStopped = false;
    CDocumentModelContext context;
    int cacheIndex = -1;
    int producedCount = 0;
    mutable bool isExhausted = false; // the bound has fallen to the worst, where it stays
    // The bound is asked for again and again, by one generator above the other.
    mutable CQuality knownBound;
    mutable unsigned knownBoundStep = 0; // the one in which it was calculated

    void prepare(const CDocumentModelContext& newContext);

    CDocumentModelGenerator& getProducer() const;
    const CProducedInstance* findNextProducedInstance() const;
    CQuality calculateNextQualityBound() const;
    Kst::CPtr<CDocumentModelInstance> fetchOrGenerateNextInstance();
    Kst::CPtr<CDocumentModelInstance> produceInstance();
};

}
