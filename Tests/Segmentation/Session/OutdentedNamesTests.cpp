#include "FoundLayout/FoundTableBlock.h"
#include "Session/OutdentedNames.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <string>

using namespace Folian;

namespace {

struct CText {
    int Left;
    int Right;
};

// Rows of a name at the left and perhaps of a text in a second column.
struct CRow {
    CText Name;
    bool HasText;
};

// The columns where the names begin, and what they span.
std::string part(const std::vector<CRow>& rows) {
    const Kst::CPtr<CFoundTableBlock> table =
        new CFoundTableBlock(CSRect(0, 0, 400, 20 * static_cast<int>(rows.size())));
    table->SetVertSplits({new CSplitPoint(true, CSRect(190, 0, 200, table->GetRect().Bottom), SPK_WhiteGap)});
    CFoundTableBlock::CSplits splits;
    for (int i = 0; i < static_cast<int>(rows.size()); i++) {
        const int y = 20 * i;
        const int bottom = i + 1 < static_cast<int>(rows.size()) ? i : -1;
        if (bottom != -1)
            splits.Add(new CSplitPoint(false, CSRect(0, y + 19, 400, y + 21), SPK_WhiteGap));
        const CText& name = rows[i].Name;
        table->AddCell(new CFoundTableCell(CSRect(name.Left, y + 4, name.Right, y + 16), -1, i - 1, 0, bottom));
        table->AddCell(
            new CFoundTableCell(rows[i].HasText ? CSRect(210, y + 4, 300, y + 16) : CSRect(), 0, i - 1, -1, bottom));
    }
    table->SetHorzSplits(splits);
    table->BuildCellIndex();
    PartOutdentedNames(*table);

    std::string places(rows.size(), '?');
    for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
        const CGridRange place = table->GetCellGridPosition(*cell);
        if (!cell->GetRect().IsEmpty() && cell->GetRect().Left < 200)
            places[place.FirstRow] = static_cast<char>('0' + place.FirstColumn);
        if (cell->GetRect().Left >= 200) {
            EXPECT_EQ(place.FirstColumn, table->GetVertSplitsCount());
        }
    }
    return places + (table->GetVertSplitsCount() == 2 ? " parted" : "");
}

}

TEST(OutdentedNames, GetAColumnOfTheirOwn) {
    const CRow letter = {{10, 20}, false};
    const CRow entry = {{30, 120}, true};
    EXPECT_EQ(part({letter, entry, entry, letter, entry}), "01101 parted");
    EXPECT_EQ(part({letter, entry, {{10, 150}, false}, letter, entry}), "01001 parted") << "a longer name";
    EXPECT_EQ(part({letter, entry, {{30, 90}, false}, letter, entry}), "01101 parted") << "an entry without text";
    EXPECT_EQ(part({letter, entry, entry}), "000") << "a single one";
    EXPECT_EQ(part({letter, entry, letter, {{10, 20}, true}}), "0000") << "an entry begins there, too";
    EXPECT_EQ(part({{{10, 40}, false}, entry, {{10, 40}, false}, entry}), "0000") << "they end below the entries";
}
