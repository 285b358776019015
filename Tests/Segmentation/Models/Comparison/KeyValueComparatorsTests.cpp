#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <LanguageKind.h>

using namespace Folian;

namespace {

// Forms of keys from x = 100 on, the gap at 400 and values from 600 on.
class KeyValueComparators : public testing::Test {
protected:
    struct CRow {
        int KeyWidth; // 0: no key
        int ValueLinesCount;
    };

    Support::CReadingsMaker readings;

    Kst::CPtr<CDocumentModelInstance> makeAreas(std::initializer_list<Kst::CPtr<CDocumentModelInstance>> areas) const {
        return new CCompoundPageDocumentModelInstance(readings.Context, areas, 900);
    }

    // Rows 100 pixels high, text 20 pixels high.
    Kst::CPtr<CDocumentModelInstance> makeForm(const std::vector<CRow>& rows, int top = 100) {
        Support::CTableMaker maker(CSRect(90, top, 1000, top + 100 * static_cast<int>(rows.size())));
        maker.HasBorders = false;
        maker.Kind = SPK_WhiteGap;
        maker.Model = TSM_KeyValueTableModel;
        std::vector<int> splits;
        for (int i = 0; i < static_cast<int>(rows.size()); i++) {
            const int rowTop = top + 100 * i + 10;
            if (i > 0)
                splits.push_back(top + 100 * i);
            if (rows[i].KeyWidth > 0)
                maker.AddText(CSRect(100, rowTop, 100 + rows[i].KeyWidth, rowTop + 20));
            for (int j = 0; j < rows[i].ValueLinesCount; j++)
                maker.AddText(CSRect(600, rowTop + 25 * j, 900, rowTop + 25 * j + 20));
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({400}, splits);
        CTableCellsStructure& cells = table->GetCellsForChange();
        for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
            cell->SetContentRect(cell->GetLinesRect());
        table->SetQuality(900);
        return new CKeyValuePageInstance(readings.Context, {}, {}, {table}, 900);
    }
};

}

TEST_F(KeyValueComparators, KeysJoinedWithTheirValues) {
    const auto text = readings.Make({readings.MakeText({90, 90, 1100, 600})});
    const auto compare = [&](int keyWidth, const CDocumentModelInstance& other) {
        return readings.Compare(
            CompareByMergedKeyAndValue, *makeForm({{keyWidth, 1}, {keyWidth, 1}, {keyWidth, 1}}), other);
    };
    EXPECT_EQ(compare(160, *text), 3); // eight line heights wide, the value more than ten away
    EXPECT_EQ(compare(60, *text), 0); // two of eight: less than half a vote
    EXPECT_EQ(compare(160, *readings.Make({readings.MakeText({90, 90, 410, 600})})), 0); // they stay apart
}

TEST_F(KeyValueComparators, TablesReadAsKeys) {
    const auto form = makeForm({{160, 1}, {160, 1}, {160, 1}}); // from y = 100 to 400
    const auto compare = [&](int tableBottom) {
        return readings.Compare(CompareByTablesReadAsKeys, *form,
            *readings.Make({readings.MakeTable({90, 100, 1000, tableBottom}, {400}, {})}));
    };
    EXPECT_EQ(compare(400), -1);
    EXPECT_EQ(compare(250), -1);
    EXPECT_EQ(compare(240), 0); // less than half of it
    EXPECT_EQ(readings.Compare(CompareByTablesReadAsKeys, *form, *makeForm({{160, 1}, {160, 1}, {160, 1}})), 0);
}

TEST_F(KeyValueComparators, EmptyFirstKeyUnderText) {
    const auto compare = [&](int keyWidth, int textBottom) {
        return readings.Compare(CompareByEmptyFirstKeyInKeyValueTable, *makeForm({{keyWidth, 1}, {100, 1}}, 600),
            *readings.Make({readings.MakeText({90, 100, 1000, textBottom})}));
    };
    EXPECT_EQ(compare(100, 200), 0);
    EXPECT_EQ(compare(0, 580), 0); // one line height above
    EXPECT_EQ(compare(0, 200), -80); // twenty
    EXPECT_EQ(compare(0, 390), -40);
}

TEST_F(KeyValueComparators, MarginalNotesAreNoForm) {
    const auto text = readings.Make({readings.MakeText({90, 90, 1100, 600})});
    const auto compare = [&](const std::vector<CRow>& rows, const CDocumentModelInstance& other) {
        return readings.Compare(CompareByFalseMarginOnKeyValue, *makeForm(rows), other);
    };
    EXPECT_EQ(compare({{200, 2}, {200, 2}, {200, 2}}, *text), 27);
    EXPECT_EQ(compare({{200, 1}, {200, 1}, {200, 1}}, *text), 0); // nothing tells rows from lines
    EXPECT_EQ(compare({{200, 2}, {200, 2}}, *readings.Make({readings.MakeTable({90, 90, 900, 500}, {}, {})})), 0);
}

// By the text in them: the values are 300 pixels wide.
TEST_F(KeyValueComparators, ColumnsOfEqualWidth) {
    const auto text = readings.Make({readings.MakeText({90, 90, 1100, 600})});
    const auto compare = [&](int keyWidth) {
        return readings.Compare(CompareByKeyValueColumnsWidth, *makeForm(std::vector<CRow>(10, {keyWidth, 1})), *text);
    };
    EXPECT_EQ(compare(300), -100);
    EXPECT_EQ(compare(250), -100);
    EXPECT_EQ(compare(200), 0);
}

TEST_F(KeyValueComparators, FormOrText) {
    const auto form = makeForm(std::vector<CRow>(6, {200, 1}));
    const auto compare = [&](const CDocumentModelInstance& other) {
        return readings.Compare(CompareByKeyValue, *form, other);
    };
    EXPECT_EQ(compare(*form), 0);
    EXPECT_EQ(compare(*readings.Make({readings.MakeText({90, 90, 1100, 800})})), 1); // five cuts that only the form has
    EXPECT_EQ(compare(*readings.Make({readings.MakeTable({90, 90, 1100, 800}, {}, {})})), -1);

    const auto text = readings.MakeColumn({readings.Objects.MakeParagraph({600, 100, 1000, 120}, 10)});
    const auto notes = readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 100, 300, 120}, 10)});
    const Kst::CPtr<CDocumentModelInstance> margin =
        new CMarginTextDocumentModelInstance(readings.Context, notes.Ptr(), nullptr, text.Ptr(), 900);
    EXPECT_EQ(compare(*margin), 4); // every value begins where its key does
}

// Bullets are read in place of the keys. Of text that runs through such lists each line counts.
TEST_F(KeyValueComparators, ListsAreNoForms) {
    const auto compare = [&](const CDocumentModelInstance& other) {
        return readings.Compare(CompareByKeyValue, *makeForm(std::vector<CRow>(6, {20, 1})), other);
    };
    const auto column = readings.MakeColumn({readings.Objects.MakeParagraph({100, 110, 1000, 130}, 4)});
    const int formVotes = compare(*column);
    const int areasVotes = compare(*makeAreas({column, column}));
    const Kst::CPtr<Support::CFakeRecognizer> recognizer = new Support::CFakeRecognizer;
    CRecognizedWord word;
    word.Variants.SetSize(1);
    word.Variants.First().Characters.Add({u'\x2022', 55});
    recognizer->Text = new CRecognizedText;
    recognizer->Text->Lines.SetSize(1);
    recognizer->Text->Lines.First().Words.Add(word);
    readings.Context.SetRecognizer(recognizer.Ptr());
    EXPECT_EQ(compare(*column), formVotes - 10);
    EXPECT_EQ(compare(*makeAreas({column, column})), areasVotes - 24);
}

// Of two tables the other reading keeps the first one only.
TEST_F(KeyValueComparators, TablesThatOthersKeepInPart) {
    const std::vector<CRow> rows(3, {200, 1});
    const auto compare = [&](const std::vector<CRow>& keptRows) {
        return readings.Compare(CompareByLostKeyValueTables, *makeAreas({makeForm(rows), makeForm(rows, 600)}),
            *makeAreas({makeForm(keptRows)}));
    };
    EXPECT_EQ(compare(rows), 6); // six cells of one line
    EXPECT_EQ(compare({{200, 1}, {200, 1}}), 0); // it has none of them
}

// An incut of the column lies inside the table.
TEST_F(KeyValueComparators, FormsAreNoBrokenTables) {
    CIncutEntry incut;
    incut.Incut.SetRect({600, 150, 900, 250});
    incut.Instance = readings.Make({readings.MakeText({600, 150, 900, 250})});
    const auto column = readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 100, 500, 120}, 8)});
    const Kst::CPtr<CDocumentModelInstance> page =
        new CSingleColumnDocumentModelInstance(readings.Context, column.Ptr(), {incut}, 900);
    const auto table = readings.Make({readings.MakeTable({90, 100, 1000, 400}, {400}, {200, 300})});
    EXPECT_EQ(readings.Compare(CompareByBrokenTables, *table, *page), 68);
    EXPECT_EQ(readings.Compare(CompareByBrokenTables, *makeForm({{200, 1}, {200, 1}, {200, 1}}), *page), 0);
}

// The title of a contract, in two parts, and three wide lines below it.
TEST_F(KeyValueComparators, HeadsOfContracts) {
    const auto makeColumn = [&](int firstLineRight) {
        const Kst::CPtr<CParagraphDocumentModelObject> head =
            CParagraphDocumentModelObject::Create(readings.Objects.Page.Ptr());
        head->AddLine(
            readings.Objects.MakeLine({{100, 100, 400, 120}, {600, 100, firstLineRight, 120}}, 100, 120).Ptr());
        for (const int top : {220, 340, 370})
            head->AddLine(readings.Objects.MakeLine({100, top, 900, top + 20}).Ptr());
        head->Calculate(LGK_European);
        return readings.MakeColumn({head, readings.Objects.MakeParagraph({100, 400, 900, 420}, 10)});
    };
    const auto compare = [&](const CDocumentModelInstance& instance, const CDocumentModelInstance& other) {
        return readings.Compare(CompareByLeaseHeaderLoss, instance, other);
    };
    const auto lost = readings.Make({readings.MakeText({100, 170, 900, 700})});
    const auto page = makeColumn(900);
    EXPECT_EQ(compare(*page, *lost), 16);
    EXPECT_EQ(compare(*page, *readings.Make({readings.MakeText({90, 90, 900, 700})})), 0);
    EXPECT_EQ(compare(*makeColumn(820), *lost), 8); // two line heights beside the middle
    EXPECT_EQ(compare(*makeAreas({page, lost}), *lost), 16);
    EXPECT_EQ(compare(*makeAreas({lost, page}), *lost), 0);
    const Kst::CPtr<CDocumentModelInstance> shadow =
        new CShadowDocumentModelInstance(readings.Context, {100, 100, 900, 700}, makeAreas({page, lost}), nullptr, 900);
    EXPECT_EQ(compare(*shadow, *lost), 16);
}
