/*
 * Keeps the results of chart searches for each thread and answers later searches from them, for
 * the same area or a part of it. Create and Destroy have to be called in turn on the same thread;
 * outside of them GetInstance gives null, which callers must test.
 */
#include "Finders/Charts/ChartsExtractorCache.h"
#include <algorithm>
#include <Errors.h>
#include <RectTools.h>
#include <utility>

namespace Folian {

namespace {

constinit thread_local CChartsExtractorCache* instance = nullptr;

bool isSameSearch(const CChartsExtractorCacheKey& a, const CChartsExtractorCacheKey& b) {
    return a.PageObjects == b.PageObjects && a.PageInfo == b.PageInfo && a.Recognizer == b.Recognizer &&
        a.CacheFlag == b.CacheFlag && a.Options == b.Options;
}

}

void CChartsExtractorCache::Create() {
    Kst::Check(instance == nullptr);
    instance = new CChartsExtractorCache;
    instance->Enable();
}

void CChartsExtractorCache::Destroy() {
    Kst::Check(instance != nullptr);
    delete std::exchange(instance, nullptr);
}

CChartsExtractorCache* CChartsExtractorCache::GetInstance() {
    return instance;
}

bool CChartsExtractorCache::Find(const CChartsExtractorCacheKey& key, Kst::CArray<Kst::CPtr<CChart>>& charts) const {
    Kst::Check(IsEnabled() && charts.IsEmpty());
    const Image::IRegion& area = *key.Area;
    const CSRect areaRect(area.GetBoundingRect());
    const auto isInside = [&](const CSRect& rect) { return areaRect.IncludesRect(rect) && area.ContainsRect(rect); };
    // A rectangle is cut if it shares something with the area without lying wholly inside.
    const auto isCut = [&](const CSRect& rect) {
        return DoRectsOverlap(rect, areaRect) && area.IntersectsRect(rect) && !isInside(rect);
    };
    for (const CChartsExtractorCacheEntry* entry : getEntries()) {
        if (!isSameSearch(entry->Key, key) || !entry->Key.Area->ContainsRegion(area))
            continue;
        if (entry->Key.Area->Equals(area)) {
            charts = entry->Charts;
            return true;
        }
        const auto isChartCut = [&isCut](const Kst::CPtr<CChart>& chart) { return isCut(chart->GetRect()); };
        // Candidates count as well as charts, since a search in the smaller area would see only a
        // piece of them and might judge it differently.
        if (std::ranges::any_of(entry->CandidateRects, isCut) || std::ranges::any_of(entry->Charts, isChartCut))
            continue;
        for (const Kst::CPtr<CChart>& chart : entry->Charts) {
            if (isInside(chart->GetRect()))
                charts.Add(chart);
        }
        // This is also the answer when no chart lies inside: the part has been searched and holds
        // none.
        return true;
    }
    return false;
}

void CChartsExtractorCache::Add(const CChartsExtractorCacheKey& key, const Kst::CArray<CSRect>& candidateRects,
    const Kst::CArray<Kst::CPtr<CChart>>& charts) {
    Kst::Check(IsEnabled());
    addEntry(key, candidateRects, charts);
}

}
