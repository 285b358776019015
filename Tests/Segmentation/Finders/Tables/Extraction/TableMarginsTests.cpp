/*
 * Checks when the space beside a table counts as free, and which found tables are dropped because
 * of what stands there. AreFree is asked about a bare rectangle, while RemoveTablesWithNeighbours
 * works on a list of tables and calls back for rules. Each case draws a fresh page, so one drawing
 * cannot disturb the next.
 */
#include "Finders/Tables/Extraction/TableMargins.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

constexpr int TextHeight = 33; // eight points
constexpr CSRect Table(600, 400, 1000, 600);

// Its text is 20 pixels high.
CFoundTables makeTables(const CSRect& rect, unsigned kind) {
    // The splits have fixed places, so the rectangle must reach across x 800 and y 500.
    Support::CTableMaker maker(rect);
    maker.Kind = kind;
    CFoundTable table;
    table.Structure = maker.Make({800}, {500});
    return {table};
}

}

TEST(TableMargins, SeeTextAndRulesBesideATable) {
    const struct {
        const char* Name;
        void (*Draw)(Support::CPageMaker& maker);
        bool IsFree;
    } cases[] = {
        {"nothing", [](Support::CPageMaker&) {}, true},
        {"text on the left", [](Support::CPageMaker& maker) { maker.AddLine(200, 500, u"seven words"); }, false},
        {"text on the right", [](Support::CPageMaker& maker) { maker.AddLine(1100, 500, u"seven words"); }, false},
        {"text above", [](Support::CPageMaker& maker) { maker.AddLine(200, 300, u"seven words"); }, true},
        {"text outside of the area", [](Support::CPageMaker& maker) { maker.AddLine(1420, 500, u"seven"); }, true},
        {"a rule", [](Support::CPageMaker& maker) { maker.AddHorzRule(110, 500, 410); }, true},
        {"two rules",
            [](Support::CPageMaker& maker) {
                // Both rules lie between the top of the table at 400 and its bottom at 600. One
                // such rule is tolerated, two are not.
                maker.AddHorzRule(110, 450, 410);
                maker.AddHorzRule(110, 550, 410);
            },
            false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        test.Draw(maker);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        // The area ends at 1400, which leaves the text at 1420 out of account.
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(100, 0, 1400, 1200));
        EXPECT_EQ(CTableMargins(*area, *page).AreFree(Table, TextHeight), test.IsFree) << test.Name;
    }
}

TEST(TableMargins, KeepFramedTables) {
    // Text beside the table removes it unless the table has black separators and the rule keeps
    // within its sides. The last rule begins at 590, 10 pixels before the table, and so the table
    // goes.
    const struct {
        unsigned Kind;
        int TextLeft;
        CSRect Rule;
        bool IsKept;
    } cases[] = {
        {SPK_WhiteGap, 100, {600, 500, 1000, 503}, false},
        {SPK_WhiteGap, 1200, {600, 500, 1000, 503}, false},
        {SPK_BlackSeparator, 100, {600, 500, 1000, 503}, true},
        {SPK_BlackSeparator, 100, {590, 500, 1000, 503}, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddLine(test.TextLeft, 500, u"seven words");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
        // The callback captures this pointer by reference, so it must live until the call below
        // returns.
        const Kst::CPtr<CBlackSeparator> rule = new CBlackSeparator(test.Rule, false);
        CFoundTables tables = makeTables(Table, test.Kind);
        CTableMargins(*area, *page)
            .RemoveTablesWithNeighbours(
                TextHeight, [&rule](const CSRect&, Kst::CArray<CSeparatorVariant>& rules) { rules.Add(rule.Ptr()); },
                tables);
        EXPECT_EQ(tables.Size(), test.IsKept ? 1 : 0) << test.Kind << ' ' << test.Rule.Left;
    }
}

// Twice the height of its text on each side still belongs to the table.
TEST(TableMargins, LeaveRoomForTheTextOfTheTable) {
    for (const int distance : {40, 41}) {
        Support::CPageMaker maker;
        const Kst::CRect text = maker.AddLine(480, 500, u"seven");
        // The text in the table is 20 pixels high, so 2 * 20 = 40 pixels may stick out and 41 may
        // not. TextHeight would allow 66: the limit comes from the table's own text.
        CFoundTables tables = makeTables(CSRect(text.Left + distance, 400, 1000, 600), SPK_WhiteGap);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
        CTableMargins(*area, *page)
            .RemoveTablesWithNeighbours(
                TextHeight, [](const CSRect&, Kst::CArray<CSeparatorVariant>&) {}, tables);
        EXPECT_EQ(tables.Size(), distance == 40 ? 1 : 0) << distance;
    }
}
