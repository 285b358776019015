/*
 * Checks AttachColonRows(), which extends tables of keys and values by rows that stand alone when
 * the keys end in colons. Each case puts one row between the same two tables, with a line
 * elsewhere on the page that ends in a colon, and compares the tables that result.
 */
#include "Models/KeyValue/ColonKeys.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>
#include <RasterInfo.h>

using namespace Folian;

namespace {

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, int quality = 1024) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetSecondQuality(0);
    return word;
}

// A filled rectangle, described as raster data: all pixels are black, each row and each column is
// a single run, and the longest runs span the whole side. A dot of 3 by 3 has 9 black pixels and 3
// runs each way. The word has quality 0, so its shape has to speak for it.
Kst::CPtr<CWordFragment> makeDot(const CSRect& rect) {
    const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
    component->BlackPixels = static_cast<int>(rect.Area());
    component->RowRuns = component->MaxColumnRun = rect.Height();
    component->ColumnRuns = component->MaxRowRun = rect.Width();
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    info->AddComponent(component.Ptr());
    const Kst::CPtr<CWordFragment> word = makeWord(rect, 0);
    word->SetRasterInfo(info.Ptr());
    return word;
}

}

// Tables end at y = 100 and begin at 200. Lines are 10 pixels high, and a row of its own may be 68 away.
TEST(ColonKeys, RowsJoinTheNearestTable) {
    // At 168 the row is 68 below the upper table and, ending at 180, 20 above the lower one; it
    // joins both into one. At 169 the upper is too far. At 119 the row ends at 131, which is 69
    // from the lower table, so only the upper grows. A block in between cuts the row off from the
    // upper table even at 168.
    const struct {
        int Top; // of the row, which is 12 pixels high
        bool HasBlockBetween; // above the row
        std::vector<CSRect> Tables;
    } cases[] = {
        {168, false, {{0, 0, 300, 300}}},
        {169, false, {{0, 0, 300, 100}, {0, 169, 300, 300}}},
        {119, false, {{0, 0, 300, 131}, {0, 200, 300, 300}}},
        {168, true, {{0, 0, 300, 100}, {0, 168, 300, 300}}},
    };
    const auto pageObjects = Support::CPageMaker(400, 400).Build();
    const CDocumentModelContext context = Support::MakeContext(pageObjects.Ptr());
    for (const auto& test : cases) {
        const CSRect row(0, test.Top, 300, test.Top + 12);
        CKeyValuePage page(context);
        page.AreaRect = CSRect(0, 0, 300, 300);
        page.LineHeight = 10;
        page.Gap.Rect = CSRect(100, 0, 200, 300);
        page.Lines = new CLineFragments;
        const Kst::CPtr<CLineFragment> key = new CLineFragment;
        // Two dots, one above the other and just right of the word, make the colon.
        for (const auto& word : {makeWord({10, 20, 60, 40}), makeDot({64, 24, 67, 27}), makeDot({64, 36, 67, 39})})
            key->AddWordFragment(word.Ptr());
        key->SetKernelLines(22, 40);
        page.Lines->AddObject(key.Ptr());
        page.Lines->AddObject(new CLineFragment(makeWord({90, row.Top, 170, row.Bottom}).Ptr()));
        CKeyValueAreas areas;
        areas.Tables = {{0, 0, 300, 100}, {0, 200, 300, 300}};
        if (test.HasBlockBetween)
            areas.Blocks.Add({0, 150, 300, 160});
        // Goes in after the block that may lie above it, which keeps the blocks in order from top
        // to bottom.
        areas.Blocks.Add(row);
        AttachColonRows(page, areas);
        EXPECT_TRUE(areas.HaveKeysColons);
        EXPECT_EQ(std::vector<CSRect>(areas.Tables.begin(), areas.Tables.end()), test.Tables)
            << test.Top << ' ' << test.HasBlockBetween;
    }
}
