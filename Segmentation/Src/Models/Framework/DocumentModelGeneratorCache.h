#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include <Array.h>
#include <Map.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CDocumentModelGenerator;

struct CProducedInstance {
    Kst::CPtr<CDocumentModelInstance> Instance;
    CQuality Bound; // as announced just before the instance was produced
    bool IsSure = false; // see `IsNextInstanceSure`
};

// What the generators of the analyses that run in this thread have produced so far, so that equal generators do the work
// only once. The first of them becomes the owner of an entry and produces its instances; the others read along.
class CDocumentModelGeneratorCache {
public:
    ~CDocumentModelGeneratorCache();

    static CDocumentModelGeneratorCache* Get(); // null: no analysis is running

    int FindEqual(const CDocumentModelGenerator& generator) const; // -1: none
    int Add(CDocumentModelGenerator* owner); // answers the index of the new entry

    CDocumentModelGenerator& GetOwner(int index) const;
    // Valid until the next entry is added.
    Kst::CArray<CProducedInstance>& GetInstances(int index);

private:
    struct CEntry {
        Kst::CPtr<CDocumentModelGenerator> Owner;
        Kst::CArray<CProducedInstance> Instances;
    };

    Kst::CArray<CEntry> entries;
    Kst::CMap<CSRect, Kst::CArray<int>> entriesByRect; // only generators of the same area can be equal
};

// The first analysis of a thread creates the cache, the last one destroys it.
void CreateGeneratorCache();
void DestroyGeneratorCache();

}
