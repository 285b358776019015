/*
 * Checks the reading of a drawn sheet: a frame around the page, a title block of many small cells
 * in its lower right corner and text beside it. Small helpers draw the parts, so that a test can
 * leave one out or change its size. The generating helper opens a scope for the analysis caches,
 * builds the page and its context and returns the first instance or null.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "Models/SpecialPages/VexlorPageModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The count is of positions and not of the gaps between them: a table of 12 columns needs 13.
std::vector<int> getSteps(int from, int step, int count) {
    std::vector<int> steps;
    for (int i = 0; i < count; i++)
        steps.push_back(from + i * step);
    return steps;
}

void drawTable(Support::CPageMaker& maker, int left, int top, int columnsCount, int rowsCount) {
    maker.AddGrid(getSteps(left, 41, columnsCount + 1), getSteps(top, 41, rowsCount + 1));
    // Only the first cell of each row gets a word; the other cells stay empty.
    for (int row = 0; row < rowsCount; row++)
        maker.AddLine(left + 6, top + 41 * row + 33, u"a1");
}

// Text in a frame, and a title block in its lower right corner.
void drawSheet(Support::CPageMaker& maker) {
    maker.AddGrid({40, 1560}, {40, 1160});
    // Twelve columns of 41 pixels end at 1064 + 492 = 1556 and ten rows at 742 + 410 = 1152, so
    // the block stands 4 and 8 pixels inside the frame.
    drawTable(maker, 1064, 742, 12, 10);
    maker.AddColumn(200, 200, 1300, 8);
}

Kst::CPtr<CDocumentModelInstance> generate(const Support::CPageMaker& maker) {
    // Declared first and so destroyed last, which keeps the scope open while the page, the context
    // and the generator are in use.
    const CAnalysisCachesScope cachesScope;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), AllModelsMask);
    context.SetRxycPage(
        new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
    const Kst::CPtr<CVexlorPageModelGenerator> generator = new CVexlorPageModelGenerator;
    generator->EnsurePrepared(context);
    return generator->GetNextInstance(1);
}

}

TEST(VexlorPageModel, ReadsADrawnSheet) {
    Support::CPageMaker maker;
    drawSheet(maker);
    const Kst::CPtr<CDocumentModelInstance> instance = generate(maker);
    ASSERT_TRUE(instance != nullptr);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance->GetObjects(objects);
    ASSERT_EQ(objects.Size(), 2);
    EXPECT_EQ(objects[0]->GetType(), MOT_TextColumn);
    EXPECT_EQ(objects[1]->GetType(), MOT_Table);
    // The table found is the title block and not the frame, whose top is at 40.
    EXPECT_EQ(objects[1]->GetRect().Top, 742);
    // The frame doesn't count as part of the region: its upper rule runs through this strip, and
    // the text starts at 200.
    EXPECT_FALSE(instance->GetRegion().IntersectsRect({0, 0, 1600, 200}));

    // A table at the left edge is as usual there as the title block.
    drawTable(maker, 60, 742, 4, 5);
    EXPECT_GT(generate(maker)->GetQuality(), instance->GetQuality() * 1900);
}

TEST(VexlorPageModel, NeedsAFrameWithTables) {
    // The lambdas capture nothing and so convert to plain function pointers. The cases are text
    // alone, a frame without a table, a table without a frame and a table that is too small.
    constexpr void (*cases[])(Support::CPageMaker&) = {
        [](auto& maker) { maker.AddColumn(200, 200, 1300, 8); },
        [](auto& maker) {
            maker.AddGrid({40, 1560}, {40, 1160});
            maker.AddColumn(200, 200, 1300, 8);
        },
        [](auto& maker) {
            drawTable(maker, 1064, 742, 12, 10);
            maker.AddColumn(200, 200, 1300, 8);
        },
        // Few cells are no title block.
        [](auto& maker) {
            maker.AddGrid({40, 1560}, {40, 1160});
            // This table ends at 1556 and 1152 like the title block, so its place is right and its
            // size is what differs: 48 cells against 120.
            drawTable(maker, 1228, 906, 8, 6);
            maker.AddColumn(200, 200, 1300, 8);
        },
    };
    for (const auto& draw : cases) {
        Support::CPageMaker maker;
        draw(maker);
        EXPECT_EQ(generate(maker), nullptr) << &draw - cases;
    }
}
