/*
 * Checks when tables found for one area can answer a query for another. A single entry is stored,
 * and then equal, smaller and larger areas are looked up on the same page. An answer needs the
 * same modes and an area that lies within the stored one.
 */
#include "Finders/Tables/Extraction/TablesExtractorCache.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

// Known tables answer for a part of their area, unless its border cuts one of them.
TEST(TablesExtractorCache, AnswersForPartsOfAnArea) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(600, 600, 72).Build();
    CTablesExtractorCache cache;
    CTablesExtractorCache::CTables known;
    for (const CSRect& rect : {CSRect(10, 10, 100, 100), CSRect(200, 200, 300, 300)})
        known.Add({Support::CTableMaker(rect).Make({(rect.Left + rect.Right) / 2}, {}), 800});
    cache.Add(*CreateRegion(CSRect(0, 0, 500, 500)), *page, {}, known);
    // The area up to 250 cuts the table from 200 to 300 and gets no answer; the one from 120 to
    // 180 touches no table and gets an empty answer.
    const struct {
        CSRect Area;
        CExtractionModes Modes;
        int Count; // -1: no answer
    } cases[] = {
        {{0, 0, 500, 500}, {}, 2},
        {{0, 0, 150, 500}, {}, 1},
        {{120, 0, 180, 500}, {}, 0},
        {{0, 0, 250, 500}, {}, -1},
        {{0, 0, 501, 500}, {}, -1},
        {{0, 0, 500, 500}, {.SeparatorTablesOnly = true}, -1},
        {{0, 0, 500, 500}, {.SecondaryThresholds = true}, -1},
    };
    for (const auto& test : cases) {
        CTablesExtractorCache::CTables found;
        const bool isKnown = cache.Find(*CreateRegion(test.Area), *page, test.Modes, found);
        // A miss becomes -1 to tell it from a known area without tables.
        EXPECT_EQ(isKnown ? found.Size() : -1, test.Count) << test.Area.Left << ' ' << test.Area.Right;
    }
}
