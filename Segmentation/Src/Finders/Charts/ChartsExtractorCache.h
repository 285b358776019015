#pragma once

#include "Objects/Charts/Chart.h"
#include <Array.h>
#include <Object.h>
#include <ObjectsCache.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>

namespace Folian {

// What a search for charts depends on.
struct CChartsExtractorCacheKey {
    Kst::CPtr<const Image::IRegion> Area;
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    Kst::CPtr<Scrivo::IPageInfo> PageInfo;
    Kst::CPtr<IPageRecognizer> Recognizer;
    bool CacheFlag;
    unsigned Options;
};

struct CChartsExtractorCacheEntry {
    CChartsExtractorCacheKey Key;
    Kst::CArray<CSRect> CandidateRects; // of all charts that were found, also bad ones
    Kst::CArray<Kst::CPtr<CChart>> Charts;
};

// The charts that were found while analyses of this thread are running. They also answer for a part of the area, unless
// its border cuts through something that was found.
class CChartsExtractorCache : public CObjectsCache<CChartsExtractorCacheEntry> {
public:
    static void Create();
    static void Destroy();
    static CChartsExtractorCache* GetInstance(); // null between analyses

    // False: nobody has searched there.
    bool Find(const CChartsExtractorCacheKey& key, Kst::CArray<Kst::CPtr<CChart>>& charts) const;
    void Add(const CChartsExtractorCacheKey& key, const Kst::CArray<CSRect>& candidateRects,
        const Kst::CArray<Kst::CPtr<CChart>>& charts);
};

}
