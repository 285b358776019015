/*
 * Checks the comparators that decide between readings of keys and values, either tables of two
 * columns found as blocks or forms made of table structures, along with one comparator for
 * pictures. makeTable() and makeTables() build the first kind, makeKeys() and makeForm() the
 * second, and most tests set them against a reading with text far away or with one competing
 * block. A negative vote speaks against the reading given first. Lines, rules and boxes drawn
 * through readings.PageMaker take effect with readings.Build(), so a test calls that before it
 * compares.
 */
#include "Models/Comparison/FoundPicturesComparators.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

using CInstance = Support::CReadingsMaker::CInstance;
using CBlock = Support::CReadingsMaker::CBlock;

// Text 20 pixels high.
class CTextInstance : public Support::CTestInstance {
public:
    explicit CTextInstance(const CDocumentModelContext& context) : CTestInstance(context, 900) {
        // The layout exists from the start, so makeTables() can add blocks at once.
        Layout = new CFoundLayout;
    }
    int GetKernelHeight() const override { return 20; }
};

// What keys and values look like, found as tables of two columns or as a form.
class KeyTablesComparators : public testing::Test {
protected:
    // The splits around it, -1 for a border of the table.
    struct CCell {
        // Rect is where the content stands; the other four are indices into the columns and rows
        // of the table. With one split at 500, a key has -1 on its left and 0 on its right, and
        // its value 0 and -1.
        CSRect Rect;
        int Left;
        int Top;
        int Right;
        int Bottom;
    };

    Support::CReadingsMaker readings;

    // A rival with text in the corner of the page, clear of the tables in these tests, so that the
    // vote depends on the first reading alone.
    CInstance makeElsewhere() const { return readings.Make({readings.MakeText({0, 0, 50, 50})}); }

    Kst::CPtr<CFoundTableBlock> makeTable(const CSRect& rect, const std::vector<int>& columns,
        const std::vector<int>& rows, const std::vector<CCell>& cells) const {
        const auto table = readings.MakeTable(rect, columns, rows);
        for (const CCell& cell : cells)
            table->AddCell(new CFoundTableCell(cell.Rect, cell.Left, cell.Top, cell.Right, cell.Bottom));
        // The index is built from the cells, so it comes after the last of them.
        table->BuildCellIndex();
        return table;
    }
    CInstance makeTables(std::initializer_list<CBlock> blocks) const {
        const Kst::CPtr<CTextInstance> instance = new CTextInstance(readings.Context);
        for (const CBlock& block : blocks)
            instance->Layout->GetRoot()->AddBlock(block.Ptr());
        return instance;
    }

    // Without borders, the values behind x = 400.
    static Kst::CPtr<CTableStructure> makeKeys(
        const CSRect& rect, const std::vector<int>& rows, const std::vector<CSRect>& texts, int gap = 400) {
        Support::CTableMaker maker(rect);
        maker.HasBorders = false;
        maker.Kind = SPK_WhiteGap;
        maker.Model = TSM_KeyValueTableModel;
        for (const CSRect& text : texts)
            maker.AddText(text);
        const auto table = maker.Make({gap}, rows);
        CTableCellsStructure& cells = table->GetCellsForChange();
        // Gives each cell the bounds of its lines as content. Where keys end and values begin then
        // follows from the texts passed in, not from the position of the gap.
        for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
            cell->SetContentRect(cell->GetLinesRect());
        table->SetQuality(900);
        return table;
    }
    CInstance makeForm(const Kst::CArray<Kst::CPtr<CTableStructure>>& tables,
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs = {}) const {
        return new CKeyValuePageInstance(readings.Context, {}, paragraphs, tables, 900);
    }
};

// Two dots behind the line, one above the other.
void addColon(CLineFragment& line) {
    const CSRect& text = line.GetRect();
    const CSRect rect(text.Right + 2, text.Top + 2, text.Right + 6, text.Bottom);
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    // For a line from 110 to 130 the dots stand at 112 and 126, each 4 high. The plus sign turns
    // the coordinate into an int like the other value, since a braced list in a loop needs
    // elements of one type.
    for (const int top : {+rect.Top, rect.Bottom - 4}) {
        const Kst::CPtr<CRasterComponent> dot = new CRasterComponent({rect.Left, top, rect.Right, top + 4});
        // A solid square of 4 x 4: 16 black pixels, and one run in each of its 4 rows and 4
        // columns.
        dot->BlackPixels = 16;
        dot->RowRuns = 4;
        dot->ColumnRuns = 4;
        info->AddComponent(dot.Ptr());
    }
    const Kst::CPtr<CWordFragment> colon = new CWordFragment(rect);
    colon->SetRasterInfo(info.Ptr());
    line.AddWordFragment(colon.Ptr());
}

}

TEST_F(KeyTablesComparators, KeysThatEndWithColons) {
    const auto compare = [&](int colonsCount, const std::vector<CSRect>& otherTexts = {}) {
        std::vector<CSRect> texts;
        for (int i = 0; i < 4; i++) {
            texts.push_back(CSRect(100, 110 + 100 * i, 300, 130 + 100 * i));
            texts.push_back(CSRect(500, 110 + 100 * i, 1300, 130 + 100 * i));
        }
        texts.insert(texts.end(), otherTexts.begin(), otherTexts.end());
        const auto table = makeKeys({90, 100, 1400, 500}, {200, 300, 400}, texts);
        for (CLineFragment* line : table->GetLines()) {
            // The counter goes down only for lines that start at 100, the keys; values and the
            // extra texts do not use it up and get no colon.
            if (line->GetLeft() == 100 && colonsCount-- > 0)
                addColon(*line);
            line->SetKernelLines(line->GetTop(), line->GetBottom());
        }
        return readings.Compare(CompareByColonsInKey, *makeForm({table}), *makeElsewhere());
    };
    EXPECT_EQ(compare(2), 0);
    // Half of the four keys with colons give nothing, and each further key adds 25.
    EXPECT_EQ(compare(3), 25);
    EXPECT_EQ(compare(4), 50);
    // The last line of a row is the one behind the others, not one that only reaches further.
    EXPECT_EQ(compare(4, {{200, 109, 320, 129}}), 50);
    // This text begins at 310, behind the key and its colon, which ends at 306. It becomes the
    // last line of the first row and has no colon, so three keys of four remain.
    EXPECT_EQ(compare(4, {{310, 109, 330, 129}}), 25);
}

TEST_F(KeyTablesComparators, TwoEmptyKeysInTablesWithoutBorders) {
    const auto makeValue = [this](int top) {
        // The key cell has an empty rectangle; only the value has content.
        return makeTable(CSRect(100, top, 900, top + 100), {500}, {},
            {{{}, -1, -1, 0, -1}, {CSRect(510, top, 800, top + 50), 0, -1, -1, -1}});
    };
    const auto compare = [&](const CInstance& tables) {
        return readings.Compare(CompareByMoreThanOneEmptyKey, *tables, *readings.Make({}));
    };
    EXPECT_EQ(compare(makeTables({makeValue(100), makeValue(400)})), -100);
    EXPECT_EQ(compare(makeTables({makeValue(100)})), 0);
    const auto bordered = makeValue(400);
    // With a border on the second table, one borderless table with an empty key is left, and one
    // is not enough for a vote.
    bordered->SetLeftBorder(Support::CTableMaker(CSRect(100, 400, 900, 500)).MakeSplitPoint(true, 101).Ptr());
    EXPECT_EQ(compare(makeTables({makeValue(100), bordered})), 0);
}

TEST_F(KeyTablesComparators, RulesThroughAKey) {
    // Indexed by the number of rules, so the first entry is not used. A single rule is tolerated.
    constexpr int Votes[] = {0, 0, -50, -100};
    for (int count = 1; count <= 3; count++) {
        // Rules stay on the page from round to round, at x = 150, 230 and 310, all within the key
        // that spans 100 to 450.
        readings.PageMaker.AddVertRule(70 + 80 * count, 110, 290);
        readings.Build();
        const auto table = makeTables({makeTable({100, 100, 900, 300}, {500}, {},
            {{{100, 100, 450, 300}, -1, -1, 0, -1}, {{510, 100, 800, 300}, 0, -1, -1, -1}})});
        EXPECT_EQ(readings.Compare(CompareByVertSeparatorsInKey, *table, *makeElsewhere()), Votes[count]) << count;
    }
}

TEST_F(KeyTablesComparators, WhiteThroughAKey) {
    const auto table = makeTables({makeTable({100, 100, 900, 200}, {500}, {},
        {{{110, 110, 480, 190}, -1, -1, 0, -1}, {{510, 110, 800, 190}, 0, -1, -1, -1}})});
    // The other reading splits the key into two texts with 40 pixels of white between them, from
    // 200 to 240, which speaks against a single key there.
    const auto texts = readings.Make({readings.MakeText({110, 110, 200, 190}), readings.MakeText({240, 110, 480, 190}),
        readings.MakeText({510, 110, 800, 190})});
    EXPECT_EQ(readings.Compare(CompareByWhiteGapsInKeyValue, *table, *texts), -25);
}

TEST_F(KeyTablesComparators, OneTextOverAllKeys) {
    std::vector<CCell> cells;
    for (int i = 0; i < 3; i++) {
        const int top = readings.PageMaker.AddLine(100, 150 + 200 * i, u"some key").Top;
        const int bottom = readings.PageMaker.AddLine(100, 200 + 200 * i, u"goes on").Bottom;
        // The last row has the border below it instead of a split. Above the first row, i - 1
        // gives the -1 for the border by itself.
        const int lowerSplit = i == 2 ? -1 : i;
        cells.push_back({CSRect(100, top, 300, bottom), -1, i - 1, 0, lowerSplit});
        cells.push_back({CSRect(600, top, 900, bottom), 0, i - 1, -1, lowerSplit});
    }
    readings.Build();
    const auto table = makeTables({makeTable({90, 90, 1000, 700}, {500}, {270, 470}, cells)});
    const auto compare = [&](int textBottom) {
        return readings.Compare(
            CompareByMergedKeys, *table, *readings.Make({readings.MakeText({90, 90, 400, textBottom})}));
    };
    // The text down to 700 covers the keys of all three rows, the one down to 250 just the first,
    // and a text over a single key is no sign of merging.
    EXPECT_EQ(compare(700), 50);
    EXPECT_EQ(compare(250), 0);
}

TEST_F(KeyTablesComparators, BoxesInAForm) {
    constexpr int Votes[] = {0, -33, -67, -100};
    for (int count = 0; count <= 3; count++) {
        // Boxes add up on the page, one more in each round, at heights 130 to 330, 380 to 580 and
        // 630 to 830. All lie right of the gap at 400 and within the table. Each costs about a
        // third of 100 votes.
        if (count > 0)
            readings.PageMaker.AddGrid({450, 950}, {250 * count - 120, 250 * count + 80});
        readings.Build();
        const auto form = makeForm({makeKeys({90, 100, 1000, 900}, {300, 500},
            {{100, 110, 300, 130}, {600, 110, 900, 130}, {100, 310, 300, 330}, {600, 310, 900, 330},
                {100, 510, 300, 530}, {600, 510, 900, 890}})});
        EXPECT_EQ(readings.Compare(CompareByBoxesInsideKeyValue, *form, *makeElsewhere()), Votes[count]) << count;
    }
}

TEST_F(KeyTablesComparators, HeadingBetweenTwoTablesInACell) {
    const auto form = makeForm({makeKeys({90, 100, 1000, 200}, {}, {{100, 110, 300, 130}, {600, 110, 900, 130}}),
                                   makeKeys({90, 400, 1000, 500}, {}, {{100, 410, 300, 430}, {600, 410, 900, 430}})},
        {readings.Objects.MakeParagraph({200, 220, 800, 240}, 3)});
    // The same content as one table of three rows. The heading's cell has no split on its left or
    // right, so it spans both columns between the splits at 210 and 390. The vote goes against
    // this table and for the form with two tables.
    const auto table = makeTables({makeTable({90, 100, 1000, 500}, {400}, {210, 390},
        {{{100, 110, 300, 130}, -1, -1, 0, 0}, {{600, 110, 900, 130}, 0, -1, -1, 0},
            {{200, 220, 800, 300}, -1, 0, -1, 1}, {{100, 410, 300, 430}, -1, 1, 0, -1},
            {{600, 410, 900, 430}, 0, 1, -1, -1}})});
    EXPECT_EQ(readings.Compare(CompareByTwoKeyValuesAndHeaderBetweenInsideSingleTable, *table, *form), -12);
}

TEST_F(KeyTablesComparators, RunningTextAsAValue) {
    // The value is a drawn column of text, and the table takes its height from the rectangle that
    // comes back. Only the sign of the vote is checked, as its size depends on how the text is
    // set.
    const CSRect text(readings.PageMaker.AddColumn(600, 100, 1400, 12));
    readings.Build();
    const auto form = makeForm({makeKeys(CSRect(90, 90, 1500, text.Bottom + 10), {}, {{100, 110, 300, 130}, text})});
    EXPECT_LT(readings.Compare(CompareByValueTextAlignment, *form, *makeElsewhere()), 0);
}

TEST_F(KeyTablesComparators, LinesToBeFilledIn) {
    // Four rows, and the votes start when more than half of them have a rule: three give 12.5,
    // rounded to 13, and four give 25.
    constexpr int Votes[] = {0, 0, 0, -13, -25};
    std::vector<CSRect> texts;
    for (int i = 0; i < 4; i++) {
        texts.push_back(CSRect(readings.PageMaker.AddLine(100, 150 + 100 * i, u"Name")));
        texts.push_back(CSRect(readings.PageMaker.AddLine(500, 150 + 100 * i, u"Born")));
    }
    for (int count = 1; count <= 4; count++) {
        // Keys and values alternate in the list, so the value of row 1 is at index 1, that of row
        // 2 at index 3. The rule begins 8 pixels behind it, and rules of earlier rounds stay.
        const CSRect& value = texts[2 * count - 1];
        readings.PageMaker.AddHorzRule(value.Right + 8, 46 + 100 * count, value.Right + 300);
        readings.Build();
        const auto form = makeForm({makeKeys({90, 90, 1000, 500}, {200, 300, 400}, texts)});
        EXPECT_EQ(readings.Compare(CompareByExtensionsInKeyValueTable, *form, *makeElsewhere()), Votes[count]) << count;
    }
}

// Keys 200 wide, values 800, and a heading beside a rule.
TEST_F(KeyTablesComparators, HeadingsOfACurriculum) {
    readings.PageMaker.AddHorzRule(100, 308, 480, 4);
    readings.Build();
    // The heading begins at 600 like the values, while the rule runs from 100 to 480 on the side
    // of the keys, at the height of the heading.
    const auto form =
        makeForm({makeKeys({90, 400, 1500, 600}, {500},
                     {{100, 410, 300, 430}, {600, 410, 1400, 430}, {100, 510, 300, 530}, {600, 510, 1400, 530}}, 550)},
            {readings.Objects.MakeParagraph({600, 300, 900, 320}, 1)});
    const auto compare = [&](const CSRect& text) {
        return readings.Compare(CompareByCVHeaders, *form, *readings.Make({readings.MakeText(text)}));
    };
    // One text over rule, heading and table loses against the form; a text that covers just the
    // heading does not contradict it.
    EXPECT_EQ(compare({100, 290, 1400, 600}), 23);
    EXPECT_EQ(compare({600, 300, 900, 320}), 0);
}

TEST_F(KeyTablesComparators, OnePictureOrSeveral) {
    const CInstance one = new COnePictureDocumentModelInstance(
        readings.Context, readings.Objects.MakePicture({100, 100, 500, 500}).Ptr(), 900);
    const auto compare = [&](const std::vector<CSRect>& rects) {
        CComplexPicturesDocumentModelInstance::CContent content;
        for (const CSRect& rect : rects)
            content.Pictures.Add(readings.Objects.MakePicture(rect));
        const CInstance pictures = new CComplexPicturesDocumentModelInstance(readings.Context, content, 900);
        return readings.Compare(CompareByPictureModels, *pictures, *one);
    };
    // Of the 400 x 400 picture this one covers 200 x 400, and its surplus on the other sides does
    // not make up for that. Two pictures that share the area without a rest are as good as the
    // single one.
    EXPECT_EQ(compare({{50, 50, 300, 550}}), -11); // half of it
    EXPECT_EQ(compare({{100, 100, 300, 500}, {300, 100, 500, 500}}), 0);
}

TEST_F(KeyTablesComparators, WhiteColumnThroughKeys) {
    std::vector<CSRect> texts;
    for (int i = 0; i < 8; i++) {
        // Three words in a line leave two white columns. The gap decides which of them falls into
        // the keys.
        for (const int left : {100, 300, 600})
            texts.push_back(CSRect(readings.PageMaker.AddLine(left, 150 + 60 * i, u"some")));
    }
    readings.Build();
    const auto compare = [&](int gap) {
        const auto form = makeForm({makeKeys({90, 100, 1000, 600}, {}, texts, gap)});
        return readings.Compare(CompareByWhiteSeparatorsInKey, *form, *makeElsewhere());
    };
    // With the gap at 500 the words at 100 and 300 are both keys, and the white between them
    // counts against the form. At 250 the second white column lies among the values, which this
    // comparator leaves alone.
    EXPECT_EQ(compare(500), -50);
    EXPECT_EQ(compare(250), 0);
}

// A rule between the columns of a page runs through the table, and text stands beside it below.
TEST_F(KeyTablesComparators, RulesThatLeaveTheForm) {
    // The rule goes on for 800 pixels below the table, which ends at 200.
    readings.PageMaker.AddVertRule(450, 100, 1000);
    readings.Build();
    const auto form = makeForm({makeKeys({90, 100, 1000, 200}, {}, {{100, 110, 300, 130}, {600, 110, 900, 130}})});
    const auto compare = [&](const CSRect& text) {
        return readings.Compare(
            CompareByOutstandingExplicitSeparatorsFromKeyValue, *form, *readings.Make({readings.MakeText(text)}));
    };
    EXPECT_EQ(compare({100, 400, 400, 800}), -100);
    // This text begins at 1050, after the rule has ended at 1000, so the rule does not separate it
    // from anything.
    EXPECT_EQ(compare({100, 1050, 400, 1100}), 0);
}

// The other table goes on along the same gap.
TEST_F(KeyTablesComparators, RowsThatAreMissing) {
    std::vector<CCell> cells;
    std::vector<int> rows;
    for (int i = 0; i < 6; i++) {
        const int lowerSplit = i == 5 ? -1 : i;
        cells.push_back({CSRect(readings.PageMaker.AddLine(100, 150 + 60 * i, u"some")), -1, i - 1, 0, lowerSplit});
        cells.push_back({CSRect(readings.PageMaker.AddLine(600, 150 + 60 * i, u"words")), 0, i - 1, -1, lowerSplit});
        // Splits lie at 170, 230 and so on up to 410, one between each two rows; there is none
        // above the first.
        if (i > 0)
            rows.push_back(110 + 60 * i);
    }
    readings.Build();
    const auto whole = makeTables({makeTable({90, 100, 1000, 470}, {400}, rows, cells)});
    const auto compare = [&](int bottom) {
        // The partial table needs no cells or rows of its own, only the same gap at 400. Ending at
        // 290, it stops at the split between the third and the fourth row, and each cell of the
        // whole table below that costs one vote.
        const auto part = makeTables({makeTable({90, 100, 1000, bottom}, {400}, {}, {})});
        return readings.Compare(CompareByPartiallyFoundKeyValueTable, *part, *whole);
    };
    EXPECT_EQ(compare(470), 0);
    EXPECT_EQ(compare(290), -6); // three rows of two cells
}

// The last line of a value stands in a block of its own below the table.
TEST_F(KeyTablesComparators, PartsOfAValueOutsideTheTable) {
    // The drawn line lies below 190, where the short table ends, and within the one that reaches
    // down to 300.
    const CSRect line(readings.PageMaker.AddLine(620, 240, u"goes on here"));
    readings.Build();
    const auto makeRows = [&](int bottom) {
        return makeTable({90, 100, 1000, bottom}, {500}, {150},
            {{{100, 110, 300, 130}, -1, -1, 0, 0}, {{600, 110, 900, 130}, 0, -1, -1, 0},
                {{100, 160, 300, 180}, -1, 0, 0, -1}, {{600, 160, 900, 180}, 0, 0, -1, -1}});
    };
    const auto whole = makeTables({makeRows(300)});
    const auto compare = [&](int left) {
        // The block surrounds the line by 10 pixels, except on the left, where its edge is what
        // the cases vary.
        const CSRect text(left, line.Top - 10, line.Right + 10, line.Bottom + 10);
        return readings.Compare(CompareByLostValueParts, *makeTables({makeRows(190), readings.MakeText(text)}), *whole);
    };
    // At 600 the block begins exactly where the values do. At 560 it is still right of the split
    // at 500 but out of line with them, and at 480 it reaches across the split.
    EXPECT_EQ(compare(600), -7);
    EXPECT_EQ(compare(560), -3); // it begins elsewhere
    EXPECT_EQ(compare(480), 0); // or belongs to the keys
}
