/*
 * Runs the key-value model on whole pages that are drawn line by line, from the finding of the gap
 * to the tables and objects of the result. A test draws with the maker and calls read(), which
 * builds the page, prepares a generator and returns its instance, or null if the model finds
 * nothing. Tests that look for tables then count their rows with countRows().
 */
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/KeyValue/KeyValuePageGenerator.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class KeyValuePageGenerator : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 2000};

    // Keys at the left edge, values at x = 600.
    void addRows(int top, int count) {
        // Rows are 60 pixels apart and take turns between two texts, so that neither column is of
        // one length throughout.
        for (int i = 0; i < count; i++) {
            maker.AddLine(150, top + 60 * i, i % 2 == 0 ? u"Surname" : u"Given name");
            maker.AddLine(600, top + 60 * i, i % 2 == 0 ? u"the value that is written here" : u"another value of it");
        }
    }
    Kst::CPtr<CDocumentModelInstance> read() {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CDocumentModelContext context = Support::MakeContext(page.Ptr(), GetModelsMask(DM_KeyValueModel));
        // Has to be set before the generator is prepared, since MakeContext() does not provide it.
        context.SetRxycPage(
            new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
        const Kst::CPtr<CKeyValuePageGenerator> generator = new CKeyValuePageGenerator;
        generator->EnsurePrepared(context);
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(1);
        // The model reads a page in one way at most; this also has to hold when the first call
        // found nothing.
        EXPECT_EQ(generator->GetNextInstance(1), nullptr);
        return instance;
    }
    static std::vector<int> countRows(const CDocumentModelInstance* instance) {
        Kst::CArray<const CTableStructure*> tables;
        // Works only for an instance of the key-value model, so the callers assert first that
        // there is one.
        Kst::ClassCast<const CKeyValuePageInstance>(instance).GetTableStructures(tables);
        std::vector<int> counts;
        for (const CTableStructure* table : tables) {
            EXPECT_EQ(table->GetColumnsCount(), 2);
            counts.push_back(table->GetRowsCount());
        }
        return counts;
    }

private:
    // Lives as long as the fixture and so covers all that read() does, also when a test calls it
    // twice.
    const CAnalysisCachesScope cachesScope;
};

}

TEST_F(KeyValuePageGenerator, ReadsTablesAndTheHeadingBetweenThem) {
    addRows(200, 8);
    // The last row of the first table is at 620 and the first of the next at 920, so the heading
    // stands free between them. It crosses the gap, which is why it becomes a paragraph and splits
    // the table.
    maker.AddLine(150, 800, u"A heading that runs across the gap between the keys and their values");
    addRows(920, 10);
    const Kst::CPtr<CDocumentModelInstance> instance = read();
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(countRows(instance.Ptr()), (std::vector{8, 10}));
    EXPECT_NEAR(instance->GetKernelHeight(), 30, 6);

    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance->GetObjects(objects);
    // The heading comes out as an object between the two tables, from top to bottom as on the
    // page.
    ASSERT_EQ(objects.Size(), 3);
    EXPECT_EQ(objects[0]->GetType(), MOT_Table);
    EXPECT_EQ(objects[1]->GetType(), MOT_Paragraph);
    EXPECT_EQ(objects[2]->GetType(), MOT_Table);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    EXPECT_EQ(blocks.Size(), 3);
}

TEST_F(KeyValuePageGenerator, KeepsRowsTogetherOverRules) {
    // The rules at 155, 335, 515 and 695 part the nine rows into three groups of three, which
    // still have to come out as one table.
    addRows(200, 9);
    for (int i = 0; i <= 9; i += 3)
        maker.AddHorzRule(120, 155 + 60 * i, 1400);
    const Kst::CPtr<CDocumentModelInstance> instance = read();
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(countRows(instance.Ptr()), std::vector{9});
}

// Short keys and short values are no columns of text.
TEST_F(KeyValuePageGenerator, TrustsAFewRows) {
    for (int i = 0; i < 4; i++) {
        maker.AddLine(150, 200 + 60 * i, i % 2 == 0 ? u"Garden:" : u"Farmer lantern:");
        maker.AddLine(700, 200 + 60 * i, i % 2 == 0 ? u"Miller" : u"17 November");
    }
    const Kst::CPtr<CDocumentModelInstance> instance = read();
    ASSERT_NE(instance, nullptr);
    // Four rows are few, but words that are short on both sides make up for it.
    EXPECT_GT(instance->GetQuality(), 600);
}

// Sentences stand as far apart as keys and values, but are longer than keys.
TEST_F(KeyValuePageGenerator, DoubtsKeysOfManyWords) {
    for (int i = 0; i < 4; i++) {
        maker.AddLine(150, 200 + 60 * i, u"the farmer and his lantern");
        maker.AddLine(800, 200 + 60 * i, i % 2 == 0 ? u"the miller and his garden" : u"the miller");
    }
    const Kst::CPtr<CDocumentModelInstance> instance = read();
    ASSERT_NE(instance, nullptr);
    // Compare the test above with as many rows: here the length of the keys alone has to push the
    // quality under 409, which is 2/5 of 1024.
    EXPECT_LT(instance->GetQuality(), 409) << "forms gain nothing by less than two fifths of the best";
}

// The long key runs into the gap as a heading would. Its colon tells that it is one.
TEST_F(KeyValuePageGenerator, KnowsKeysByTheirColons) {
    const auto addKeys = [&](int top, int count) {
        for (int i = 0; i < count; i++) {
            maker.AddLine(150, top + 60 * i, u"Given name:");
            maker.AddLine(600, top + 60 * i, u"the value that is written here");
        }
    };
    // Eight rows end at 620, the long key follows at 680 and ten more begin at 740, so the step of
    // 60 is kept all the way. If the long key were taken for a heading, there would be two tables
    // instead of one with 19 rows.
    addKeys(200, 8);
    maker.AddLine(150, 680, u"Surname that was given at births:");
    maker.AddLine(600, 680, u"another value of it");
    addKeys(740, 10);
    const Kst::CPtr<CDocumentModelInstance> instance = read();
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(countRows(instance.Ptr()), std::vector{19});
}

// Half a line is enough to share a row with a table, however high the banner is.
TEST_F(KeyValuePageGenerator, LeavesAPageAloneWhoseBannerReachesIntoATable) {
    addRows(200, 8);
    addRows(920, 10);
    // Begins at 660, below the last row of the first table at 620, and ends before the next table
    // at 920, so both stay free of it.
    maker.Description.InvertedZones = {{1060, 660, 1500, 800}};
    EXPECT_NE(read(), nullptr);
    // Now it begins at 600 and shares the height of the row at 620. Nothing else has changed, so
    // this alone makes the model give up the page.
    maker.Description.InvertedZones = {{1060, 600, 1500, 800}};
    EXPECT_EQ(read(), nullptr);
}

TEST_F(KeyValuePageGenerator, LeavesRunningTextAlone) {
    // A single column has no gap between keys and values.
    maker.AddColumn(150, 200, 1450, 20);
    EXPECT_EQ(read(), nullptr);
}

TEST_F(KeyValuePageGenerator, LeavesAnEmptyPageAlone) {
    // Nothing is drawn, so the generator has to cope with a page without lines and answer null.
    EXPECT_EQ(read(), nullptr);
}
