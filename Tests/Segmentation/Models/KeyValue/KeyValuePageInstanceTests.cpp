/*
 * Draws a table without borders that has four keys and their values, wraps it in a key-value page
 * instance and counts the rows of the table block in the resulting layout. The single helper does
 * all this, and the test varies the lines below the values and keys. The counts show when such a
 * line gets a row of its own and when the four rows stay as they were.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The rows that a form of four keys gets. Below the first line of each value are others, of this width.
int countRows(int linesBelow, int width, bool haveKeys = false) {
    Support::CReadingsMaker readings;
    Support::CTableMaker maker(CSRect(90, 100, 1000, 500));
    maker.HasBorders = false;
    maker.Kind = SPK_WhiteGap;
    maker.Model = TSM_KeyValueTableModel;
    for (int top = 110; top < 500; top += 100) {
        maker.AddText(CSRect(100, top, 200, top + 20));
        // The first value ends at 980, just short of the table's edge at 1000. The others end at
        // 700 and leave 300 pixels free, which a next word 100 wide would fit but one 300 wide
        // would not.
        maker.AddText(CSRect(600, top, top == 110 ? 980 : 700, top + 20));
        for (int i = 1; i <= linesBelow; i++) {
            maker.AddText(CSRect(600, top + 28 * i, 600 + width, top + 28 * i + 20));
            if (haveKeys)
                maker.AddText(CSRect(100, top + 28 * i, 200, top + 28 * i + 20));
        }
    }
    const Kst::CPtr<CTableStructure> table = maker.Make({400}, {200, 300, 400});
    table->SetQuality(900);
    const Kst::CPtr<CDocumentModelInstance> form = new CKeyValuePageInstance(readings.Context, {}, {}, {table}, 900);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    form->GetFoundLayout().GetLeafBlocks(blocks);
    // Three splits make four rows, hence the one added. A layout without exactly one leaf block
    // gives -1, which no expectation matches.
    return blocks.Size() == 1 ? Kst::ClassCast<const CFoundTableBlock>(blocks[0]).GetHorzSplitsCount() + 1 : -1;
}

}

TEST(KeyValuePageInstance, GivesTextsBelowNamesTheirRows) {
    EXPECT_EQ(countRows(0, 0), 4);
    EXPECT_EQ(countRows(1, 100), 8) << "the first value is full, the others show what is below it";
    EXPECT_EQ(countRows(1, 300), 4) << "there was no room for the next word";
    EXPECT_EQ(countRows(2, 100), 4) << "more than a name and a text";
    EXPECT_EQ(countRows(1, 100, true), 4) << "keys of several lines";
}
