/*
 * Checks that one frame holding two tables side by side is read as a pair, and that frames which
 * don't divide into equal halves are refused. The tests draw a ruled frame from a list of column
 * positions, with a word in every cell. The helper then builds the page, supplies the table
 * analysis parameters and asks a prepared generator for its first instance.
 */
#include "FoundLayout/FoundLayout.h"
#include "Models/SpecialPages/TwinTablesDocumentModelGenerator.h"
#include "Module/TableAnalysisParams.h"
#include "Objects/Tables/TableStructure.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// A frame of 8 rows with rules at these places, and words in all cells.
void drawFrame(Support::CPageMaker& maker, const std::vector<int>& columns) {
    maker.AddGrid(columns, {300, 360, 420, 480, 540, 600, 660, 720, 780});
    for (int row = 0; row < 8; row++) {
        // There is one column fewer than rules. With six columns, 0 and 3 get a word and the
        // others a number, so both halves look alike.
        for (std::size_t i = 0; i + 1 < columns.size(); i++)
            maker.AddLine(columns[i] + 20, 345 + 60 * row, i % 3 == 0 ? u"boats" : u"317");
    }
}

Kst::CPtr<CDocumentModelInstance> generate(const Support::CPageMaker& maker) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CTwinTablesDocumentModelGenerator> generator = new CTwinTablesDocumentModelGenerator;
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    context.SetTableAnalysisParams(Kst::CPtr<ITableAnalysisParams>(new CTableAnalysisParams).Ptr());
    generator->EnsurePrepared(context);
    return generator->GetNextInstance(1);
}

}

TEST(TwinTablesModel, ReadsBothHalvesOfAFrame) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1400, 3);
    drawFrame(maker, {100, 300, 500, 750, 950, 1150, 1400});
    maker.AddColumn(100, 850, 1400, 3);
    const Kst::CPtr<CDocumentModelInstance> instance = generate(maker);
    ASSERT_TRUE(instance != nullptr);
    const auto& twinTables = Kst::ClassCast<const CTwinTablesModelInstance>(instance).GetTwinTables();
    // Both tables include the rule at 750 that divides them, so their rectangles overlap from 749
    // to 753. The outer edges at 1403 and 783 include the last rules, drawn at 1400 and 780.
    EXPECT_EQ(twinTables.GetFirstTable().GetRect(), CSRect(100, 300, 753, 783));
    EXPECT_EQ(twinTables.GetSecondTable().GetRect(), CSRect(749, 300, 1403, 783));
    EXPECT_EQ(twinTables.GetFirstTable().GetColumnsCount(), 3);
    EXPECT_EQ(twinTables.GetSecondTable().GetColumnsCount(), 3);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance->GetObjects(objects);
    // The pair counts as one object.
    EXPECT_EQ(objects.Size(), 3); // and the text above and below
    EXPECT_GT(instance->GetQuality(), 500);
}

TEST(TwinTablesModel, NeedsEqualHalvesOfOneFrame) {
    // The first case has seven columns, which the rule at 750 divides into three and four. In the
    // second the middle third of the frame is about 533 to 967, and the rules at 500 and 1100 lie
    // outside it. The third has the columns of the test above, so the second frame is what rules
    // it out.
    const struct {
        const char* Name;
        std::vector<int> Columns;
        bool HasSecondFrame;
    } cases[] = {
        {"unequal numbers of columns", {100, 300, 500, 750, 950, 1150, 1300, 1400}, false},
        {"no rule in the middle third", {100, 300, 500, 1100, 1250, 1400}, false},
        {"two frames", {100, 300, 500, 750, 950, 1150, 1400}, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        drawFrame(maker, test.Columns);
        if (test.HasSecondFrame)
            maker.AddGrid({100, 1400}, {900, 1000});
        EXPECT_EQ(generate(maker), nullptr) << test.Name;
    }
}
