#include "Finders/Tables/Extraction/OverlapsResolver.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

struct CPlace {
    CSRect Rect;
    int FinalQuality;
    int TitleTop = 0; // no column runs through the row from here on
};

void add(CFoundTable table, int quality, CFoundTables& tables) {
    table.Structure->SetQuality(CQuality::BestQuality);
    table.Kind = tables.Size();
    table.Quality = table.FinalQuality = quality;
    table.EmptyRowsPenalty = table.EmptyColumnsPenalty = CQuality::BestQuality;
    tables.Add(table);
}

// Their kinds tell which ones stay.
std::vector<int> resolve(CFoundTables& tables, Scrivo::IPageObjects* page) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
    CFoundTablesAnalyzer analyzer(*area, page, nullptr, {});
    const CHypothesesComparator comparator(page, CSRect(0, 0, 1600, 1200));
    COverlapsResolver(analyzer, comparator).Resolve(tables);
    std::vector<int> kept;
    for (const CFoundTable& table : tables)
        kept.push_back(static_cast<int>(table.Kind));
    return kept;
}

// The indices of those that stay. All have two columns and rows of 50 pixels.
std::vector<int> resolve(const std::vector<CPlace>& places) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    CFoundTables tables;
    for (const CPlace& place : places) {
        Support::CTableMaker maker(place.Rect);
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        for (int y = place.Rect.Top + 50; y < place.Rect.Bottom; y += 50)
            rows.Add(maker.MakeSplitPoint(false, y));
        const int x = (place.Rect.Left + place.Rect.Right) / 2;
        Kst::CPtr<CSplitPoint> column = maker.MakeSplitPoint(true, x);
        if (place.TitleTop != 0) {
            maker.HasBorders = false;
            column = new CSplitPoint(true,
                Kst::CArray<CSplitPointPart>{{{x - 1, place.Rect.Top, x + 1, place.TitleTop}, SPK_BlackSeparator},
                    {{x - 1, place.TitleTop + 50, x + 1, place.Rect.Bottom}, SPK_BlackSeparator}});
        }
        CFoundTable table;
        table.Structure = maker.MakeFromSplits({column}, rows);
        table.Structure->GetGridForChange().CalculateSegments(table.Structure->GetCells());
        add(table, place.FinalQuality, tables);
    }
    return resolve(tables, page.Ptr());
}

}

TEST(OverlapsResolver, KeepsTheBetterOfTwo) {
    const CSRect rect(100, 100, 500, 300);
    EXPECT_EQ(resolve({{rect, 800}}), std::vector{0});
    EXPECT_EQ(resolve({{rect, 800}, {rect, 800}}), std::vector{0});
    EXPECT_EQ(resolve({{rect, 700}, {rect, 800}}), std::vector{1});
    EXPECT_EQ(resolve({{rect, 700}, {{510, 100, 910, 300}, 800}}), (std::vector{0, 1}));
    // An overlap less than half a line high does not count.
    EXPECT_EQ(resolve({{rect, 700}, {{100, 290, 500, 490}, 800}}), (std::vector{0, 1}));
    EXPECT_EQ(resolve({{rect, 700}, {{100, 289, 500, 489}, 800}}), std::vector{1});
}

// The first loses against the second, which loses against the third: that one does not touch the first.
TEST(OverlapsResolver, GivesLosersAnotherChance) {
    EXPECT_EQ(resolve({{{100, 100, 500, 300}, 600}, {{100, 250, 500, 450}, 700}, {{100, 400, 500, 600}, 900}}),
        (std::vector{0, 2}));
}

// Each competes but once in a round, which leaves several winners at one place.
TEST(OverlapsResolver, LeavesOneOfManyAtOnePlace) {
    std::vector<CPlace> places = {{{166, 400, 1290, 900}, 912}};
    for (const short right : {1306, 1316, 1335, 1354})
        places.push_back({{130, 100, right, 900}, 824});
    EXPECT_EQ(resolve(places).size(), 1);
}

// The large table wins over the upper one and loses against the lower one, but only after that had won over the last.
TEST(OverlapsResolver, GivesBackWhatALoserHadBeaten) {
    EXPECT_EQ(resolve({{{100, 100, 500, 400}, 800}, {{100, 100, 500, 300}, 600}, {{100, 360, 500, 800}, 1000},
                  {{100, 420, 500, 800}, 600}}),
        (std::vector{1, 2}));
}

// Two tables with a title between them, and one that takes them for a single table.
TEST(OverlapsResolver, PrefersTablesToTheirStack) {
    const CPlace upper = {{100, 100, 500, 300}, 600};
    const CPlace lower = {{100, 350, 500, 550}, 600};
    const CSRect whole(100, 100, 500, 550);
    EXPECT_EQ(resolve({{whole, 1000, 300}, upper, lower}), (std::vector{1, 2}));
    EXPECT_EQ(resolve({{whole, 1000}, upper, lower}), std::vector{0}); // no row between them
    EXPECT_EQ(resolve({{whole, 1000, 300}, upper}), std::vector{0});
    EXPECT_EQ(resolve({{whole, 1000, 300}, {upper.Rect, 512}, lower}), std::vector{0}); // a poor part
}
