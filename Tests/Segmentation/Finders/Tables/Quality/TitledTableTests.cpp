#include "Finders/Tables/Quality/TitledTable.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

struct CCase {
    const char* Description;
    bool IsTitled = false;
    int TitleRight = 610;
    int NameLeft = 140;
    int TextLeft = 290;
    int NextTop = 225; // of the text that follows
    int RuleRight = 1120;
    unsigned RuleKind = SPK_BlackSeparator;
    bool HasSecondTitleLine = false;
};

bool isTitled(const CCase& test) {
    const CSRect tableRect(100, 100, 1100, 210);
    Support::CTableMaker maker(tableRect);
    maker.Kind = test.RuleKind;
    maker.AddText(CSRect(110, 110, test.TitleRight, 130));
    if (test.HasSecondTitleLine)
        maker.AddText(CSRect(110, 135, 300, 155));
    maker.AddText(CSRect(test.NameLeft, 170, 250, 190));
    maker.AddText(CSRect(test.TextLeft, 170, 700, 190));
    const Kst::CPtr<CTableStructure> table = maker.Make({270}, {160});
    table->GetCellsForChange().MergeCells(CSRect(100, 100, 1100, 160));
    table->UpdateGrid();

    Support::CPageMaker page;
    page.AddHorzRule(100, 160, test.RuleRight);
    const Kst::CRect next = {100, test.NextTop, 400, test.NextTop + 20};
    page.AddBlackRect(next);
    page.Description.Words.push_back({next, u"Text"});
    return IsTitledTable(*table, *page.Build()->GetExtractedObjects());
}

}

TEST(TitledTable, TellsASingleRowFromText) {
    const CCase cases[] = {
        {.Description = "title, rule, name and text", .IsTitled = true},
        {.Description = "long title", .TitleRight = 611},
        {.Description = "two lines above the rule", .HasSecondTitleLine = true},
        {.Description = "no rule", .RuleKind = SPK_WhiteGap},
        {.Description = "rule that goes on", .RuleRight = 1121},
        {.Description = "indented row", .NameLeft = 141},
        {.Description = "texts far apart", .TextLeft = 291},
        {.Description = "text goes on below", .NextTop = 224},
    };
    for (const CCase& test : cases)
        EXPECT_EQ(isTitled(test), test.IsTitled) << test.Description;
}
