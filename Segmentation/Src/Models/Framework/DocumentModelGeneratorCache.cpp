/*
 * Keeps one table per thread in which equal generators find each other and share a list of
 * instances. A search narrows the entries by the rectangle of the area and then asks `IsEqual`;
 * afterwards an entry is addressed by its index, which stays valid because single entries are
 * never removed.
 */
#include "Models/Framework/DocumentModelGeneratorCache.h"
#include "Models/Framework/DocumentModelGenerator.h"
#include <typeinfo>

namespace Folian {

namespace {

thread_local CDocumentModelGeneratorCache* currentCache = nullptr;

}

CDocumentModelGeneratorCache::~CDocumentModelGeneratorCache() = default;

// Fails when the thread already has a cache, so an analysis nested in another must go on with the
// existing one.
void CreateGeneratorCache() {
    Kst::Check(currentCache == nullptr);
    currentCache = new CDocumentModelGeneratorCache;
}

void DestroyGeneratorCache() {
    Kst::Check(currentCache != nullptr);
    // Generators that go away with the cache must not look for it any more.
    delete std::exchange(currentCache, nullptr);
}

CDocumentModelGeneratorCache* CDocumentModelGeneratorCache::Get() {
    return currentCache;
}

int CDocumentModelGeneratorCache::FindEqual(const CDocumentModelGenerator& generator) const {
    const Kst::CArray<int>* const indices = entriesByRect.Find(generator.GetContext().GetAnalysedAreaRect());
    if (indices == nullptr)
        return -1;
    for (const int i : *indices) {
        const CDocumentModelGenerator& owner = *entries[i].Owner;
        if (generator.IsEqual(owner)) {
            // An `IsEqual` that accepted another class would let a generator hand out instances of
            // a foreign kind.
            Kst::Check(typeid(generator) == typeid(owner));
            return i;
        }
    }
    return -1;
}

int CDocumentModelGeneratorCache::Add(CDocumentModelGenerator* owner) {
    entries.Add(CEntry{owner, {}});
    entriesByRect.GetOrAdd(owner->GetContext().GetAnalysedAreaRect()).Add(entries.Size() - 1);
    return entries.Size() - 1;
}

CDocumentModelGenerator& CDocumentModelGeneratorCache::GetOwner(int index) const {
    Kst::Check(index >= 0 && index < entries.Size());
    return *entries[index].Owner;
}

Kst::CArray<CProducedInstance>& CDocumentModelGeneratorCache::GetInstances(int index) {
    Kst::Check(index >= 0 && index < entries.Size());
    return entries[index].Instances;
}

}
