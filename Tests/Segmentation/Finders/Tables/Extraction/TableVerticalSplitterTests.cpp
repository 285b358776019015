/*
 * Checks where a table structure is cut into an upper and a lower table, and when it stays whole.
 * The tests place rows of text, add column and row splits that fit them, and pass the structure to
 * split, which has fill set the contents of the cells before the splitter runs on an empty page.
 * Several tests pair a layout that is cut with a close variant that is not, which pins the limit
 * from both sides. The last one covers AddTableParts, which hands the parts to a callback.
 */
#include "Finders/Tables/Extraction/TableVerticalSplitter.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <utility>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

constexpr CSRect Table(100, 100, 1100, 700);
// These make five columns of 200 pixels, the grid that addRows uses for its texts; both must
// change together.
const std::vector<int> Columns = {300, 500, 700, 900};

Support::CTableMaker makeWhiteMaker() {
    Support::CTableMaker maker(Table);
    maker.Kind = SPK_WhiteGap;
    maker.HasBorders = false;
    return maker;
}

// Text in each column, from the top of the first row.
void addRows(Support::CTableMaker& maker, int top, int rowsCount, int columnsCount = 5, int margin = 20) {
    for (int row = 0; row < rowsCount; row++) {
        for (int column = 0; column < columnsCount; column++) {
            const int left = 100 + 200 * column;
            maker.AddText({left + margin, top + 50 * row, left + 200 - margin, top + 50 * row + 20});
        }
    }
}

// Changes the given table in place and returns the same pointer. The cells need their contents
// before the grid is updated.
Kst::CPtr<CTableStructure> fill(const Kst::CPtr<CTableStructure>& table) {
    CTableCellsStructure& cells = table->GetCellsForChange();
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        cell->SetContentRect(cell->GetLinesRect());
    table->UpdateGrid();
    return table;
}

struct CParts {
    bool AreFound;
    CSRect Upper;
    CSRect Lower;
};

CParts split(const Kst::CPtr<CTableStructure>& table) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
    const CTableVerticalSplitter splitter(*area, *fill(table), *page->GetExtractedObjects(), false);
    CParts parts;
    parts.AreFound = splitter.Split(parts.Upper, parts.Lower);
    return parts;
}

// Two blocks of rows, the lower one from the given top.
Kst::CPtr<CTableStructure> makeBlocks(int lowerTop) {
    Support::CTableMaker maker = makeWhiteMaker();
    addRows(maker, 115, 5);
    addRows(maker, lowerTop, 4);
    // A text of the lower block ends at lowerTop + 20 and the next begins at lowerTop + 50, so +
    // 35 is midway between them.
    return maker.Make(Columns, {150, 200, 250, 300, 400, lowerTop + 35, lowerTop + 85, lowerTop + 135});
}

}

TEST(TableVerticalSplitter, KeepsEvenTables) {
    for (const bool isDrawn : {false, true}) {
        Support::CTableMaker maker = isDrawn ? Support::CTableMaker(Table) : makeWhiteMaker();
        addRows(maker, 115, 11);
        EXPECT_FALSE(split(maker.Make(Columns, {150, 200, 250, 300, 350, 400, 450, 500, 550, 600})).AreFound);
    }
}

// More than twice the height of the rows.
TEST(TableVerticalSplitter, CutsWhereRowsAreFarApart) {
    // The upper block ends at 335. A lower top of 435 leaves 100 pixels, just twice the 50 of a
    // row, and 436 leaves 101.
    EXPECT_FALSE(split(makeBlocks(435)).AreFound);
    const CParts parts = split(makeBlocks(436));
    ASSERT_TRUE(parts.AreFound);
    // The sides come from the texts, at 120 to 1080. At the cut each part keeps 7 pixels beyond
    // its text: 335 + 7 = 342 and 436 - 7 = 429.
    EXPECT_EQ(parts.Upper, CSRect(120, 100, 1080, 342));
    EXPECT_EQ(parts.Lower, CSRect(120, 429, 1080, 700));
}

// The lower table has two columns and a rule of their width.
TEST(TableVerticalSplitter, CutsWhereTheWidthChanges) {
    for (const bool hasRule : {true, false}) {
        Support::CTableMaker maker = makeWhiteMaker();
        addRows(maker, 115, 6);
        addRows(maker, 415, 5, 2);
        Kst::CArray<Kst::CPtr<CSplitPoint>> columns;
        for (const int x : Columns)
            columns.Add(maker.MakeSplitPoint(true, x));
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        for (int y = 150; y <= 600; y += 50) {
            // Only the split at 450 may become a rule. It lies below the first row of the lower
            // table, yet the cut is expected above that row.
            maker.Kind = hasRule && y == 450 ? SPK_BlackSeparator : SPK_WhiteGap;
            rows.Add(maker.MakePartialSplitPoint(false, y, 110, 490));
        }
        const CParts parts = split(maker.MakeFromSplits(columns, rows));
        ASSERT_EQ(parts.AreFound, hasRule);
        if (hasRule) {
            EXPECT_EQ(parts.Upper, CSRect(120, 100, 1080, 394));
            // The rule gives the lower part its sides, 110 and 490; the texts reach only from 120
            // to 480.
            EXPECT_EQ(parts.Lower.Left, 110);
            EXPECT_EQ(parts.Lower.Top, 406);
            EXPECT_EQ(parts.Lower.Right, 490);
        }
    }
}

// Rules between the columns of both tables, and a title between these.
TEST(TableVerticalSplitter, CutsWhereColumnsAreInterrupted) {
    for (const int textsCount : {1, 2}) {
        Support::CTableMaker maker(Table);
        maker.HasBorders = false;
        addRows(maker, 115, 4);
        addRows(maker, 315, 1, textsCount);
        addRows(maker, 365, 6);
        Kst::CArray<Kst::CPtr<CSplitPoint>> columns;
        for (const int x : Columns) {
            // The rules break off from 300 to 350, around the row at 315. A second text in that
            // row is enough to keep the table whole.
            columns.Add(new CSplitPoint(true,
                Kst::CArray<CSplitPointPart>{{{x - 1, 100, x + 1, 300}, SPK_BlackSeparator},
                    {{x - 1, 300, x + 1, 350}, SPK_WhiteGap}, {{x - 1, 350, x + 1, 700}, SPK_BlackSeparator}}));
        }
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        maker.Kind = SPK_WhiteGap;
        for (int y = 150; y <= 600; y += 50)
            rows.Add(maker.MakeSplitPoint(false, y));
        const CParts parts = split(maker.MakeFromSplits(columns, rows));
        ASSERT_EQ(parts.AreFound, textsCount == 1);
        if (parts.AreFound) {
            // The title, from 315 to 335, falls into neither part.
            EXPECT_EQ(parts.Upper.Bottom, 301);
            EXPECT_EQ(parts.Lower.Top, 348);
        }
    }
}

// Every other row is the title of a section.
TEST(TableVerticalSplitter, KeepsTablesOfSeveralSections) {
    for (const int titlesCount : {2, 3}) {
        Support::CTableMaker maker(Table);
        maker.HasBorders = false;
        Kst::CArray<CSplitPointPart> parts;
        for (int row = 0; row < 12; row++) {
            const int top = 100 + 50 * row;
            // With two titles these are rows 2 and 4, with three also row 6. Two still allow a
            // cut, three do not.
            const bool isTitle = row % 2 == 0 && row > 0 && row <= 2 * titlesCount;
            addRows(maker, top + 15, 1, isTitle ? 1 : 5);
            parts.Add({{0, top, 2, top + 50}, isTitle ? SPK_WhiteGap : SPK_BlackSeparator});
        }
        Kst::CArray<Kst::CPtr<CSplitPoint>> columns;
        for (const int x : Columns) {
            for (CSplitPointPart& part : parts) {
                part.Rect.Left = x - 1;
                part.Rect.Right = x + 1;
            }
            columns.Add(new CSplitPoint(true, parts));
        }
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        maker.Kind = SPK_WhiteGap;
        for (int y = 150; y <= 650; y += 50)
            rows.Add(maker.MakeSplitPoint(false, y));
        EXPECT_EQ(split(maker.MakeFromSplits(columns, rows)).AreFound, titlesCount == 2) << titlesCount;
    }
}

// The columns cut a line of running text into pieces that nearly touch.
TEST(TableVerticalSplitter, CutsAtACaption) {
    // A margin of 5 leaves 10 pixels between the pieces and counts as running text; 6 leaves 12,
    // which is too wide.
    for (const int margin : {5, 6}) {
        Support::CTableMaker maker = makeWhiteMaker();
        addRows(maker, 115, 5);
        addRows(maker, 365, 1, 5, margin);
        addRows(maker, 415, 5);
        const CParts parts = split(maker.Make(Columns, {150, 200, 250, 300, 350, 400, 450, 500, 550, 600}));
        ASSERT_EQ(parts.AreFound, margin == 5);
        if (parts.AreFound) {
            // The caption from 365 to 385 belongs to neither part, with 14 pixels left free on
            // both sides of it.
            EXPECT_EQ(parts.Upper.Bottom, 351);
            EXPECT_EQ(parts.Lower.Top, 399);
        }
    }
}

TEST(TableVerticalSplitter, AddsPartsOnlyTogether) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
    CFoundTable table;
    // AddTableParts takes the structure as it is, so the cells must be filled here. Blocks at 436
    // are just far enough apart to be cut.
    table.Structure = fill(makeBlocks(436));
    table.Kind = 3;
    table.Quality = 800;
    for (const int goodPartsCount : {0, 1, 2}) {
        int analysedCount = 0;
        const auto addTable = [&](const CSRect& rect, unsigned kind, CFoundTables& tables) {
            // Adding nothing is how the callback reports that a part is no table.
            if (analysedCount++ >= goodPartsCount)
                return;
            CFoundTable part;
            part.Structure = Support::CTableMaker(rect).Make({500}, {});
            part.Kind = kind;
            part.Quality = 400;
            tables.Add(part);
        };
        CFoundTables tables = {table};
        // If the first part fails, the second is not even tried. If only the second fails, the
        // first does not stay in the list either. On success the whole table remains beside its
        // parts, which makes three.
        EXPECT_EQ(AddTableParts(*area, *page, table, addTable, tables), goodPartsCount == 2);
        ASSERT_EQ(tables.Size(), goodPartsCount == 2 ? 3 : 1);
        EXPECT_EQ(analysedCount, goodPartsCount == 0 ? 1 : 2);
        EXPECT_EQ(tables.Last().Kind, 3u);
    }
}
