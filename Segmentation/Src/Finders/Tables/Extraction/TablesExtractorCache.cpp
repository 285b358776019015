/*
 * Answers repeated table searches from earlier results. Find walks the entries in the order in
 * which Add stored them, and the first one that passes canAnswer and has no table cut by the asked
 * border gives the whole answer; results of several entries are not combined. The heavy flag is
 * shared by all entries and never reset here, so one big result also loosens the test for older
 * ones.
 */
#include "Finders/Tables/Extraction/TablesExtractorCache.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian::TablesExtractor {

namespace {

constexpr int MaxUsualTablesCount = 32;

}

bool CTablesExtractorCache::Find(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects,
    const CExtractionModes& modes, CTables& tables) const {
    const CSRect areaRect(area.GetBoundingRect());
    const auto isInside = [&](const CTable& table) {
        const CSRect& rect = table.Structure->GetRect();
        return areaRect.IncludesRect(rect) && area.ContainsRect(rect);
    };
    for (const CEntry* entry : entries) {
        if (!canAnswer(*entry, area, pageObjects, modes))
            continue;
        // The same area replaces the caller's list, while a part of an area below appends to it.
        if (entry->Area->Equals(area)) {
            tables = entry->Tables;
            return true;
        }
        const bool isAnyCut = std::ranges::any_of(entry->Tables, [&](const CTable& table) {
            const CSRect& rect = table.Structure->GetRect();
            return DoRectsOverlap(rect, areaRect) && area.IntersectsRect(rect) && !isInside(table);
        });
        if (isAnyCut)
            continue;
        for (const CTable& table : entry->Tables) {
            if (isInside(table))
                tables.Add(table);
        }
        // True even when no table lies inside: the entry then proves that this part has none, and
        // a new search is spared.
        return true;
    }
    return false;
}

void CTablesExtractorCache::GetAllTables(const Scrivo::IPageObjects& pageObjects, CTables& tables) const {
    for (const CEntry* entry : entries) {
        if (entry->PageObjects == &pageObjects)
            tables.Append(entry->Tables);
    }
}

bool CTablesExtractorCache::canAnswer(const CEntry& entry, const Image::IRegion& area,
    const Scrivo::IPageObjects& pageObjects, const CExtractionModes& modes) const {
    const CSRect rect(area.GetBoundingRect());
    const CSRect entryRect(entry.Area->GetBoundingRect());
    // Secondary thresholds need an entry of nearly the same width: for an area from 100 to 500, an
    // entry from 99 to 501 will do, but one from 98 will not. The height may differ.
    return entry.PageObjects == &pageObjects && (rect.IsEmpty() || entryRect.IncludesRect(rect)) &&
        !(modes.SecondaryThresholds && (entryRect.Left < rect.Left - 1 || entryRect.Right > rect.Right + 1)) &&
        (entry.Modes.SecondaryThresholds == modes.SecondaryThresholds || isHeavy) &&
        entry.Modes.SeparatorTablesOnly == modes.SeparatorTablesOnly && entry.Area->ContainsRegion(area);
}

void CTablesExtractorCache::Add(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects,
    const CExtractionModes& modes, const CTables& tables) {
    entries.Add(new CEntry{area.Copy(), &pageObjects, modes, tables});
    isHeavy = isHeavy || tables.Size() > MaxUsualTablesCount;
}

}
