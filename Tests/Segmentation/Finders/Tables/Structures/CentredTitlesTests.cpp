#include "Finders/Tables/Structures/CentredTitles.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 20;
constexpr CSRect Region(90, 90, 800, 300);

Kst::CPtr<CLineFragments> makeLines(const std::vector<std::vector<CSRect>>& lines) {
    const Kst::CPtr<CLineFragments> result = new CLineFragments;
    for (const std::vector<CSRect>& words : lines) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        for (const CSRect& rect : words) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            word->SetQuality(CQuality::BestQuality);
            line->AddWordFragment(word.Ptr());
        }
        result->AddObject(line.Ptr());
    }
    return result;
}

}

// Columns from 100 to 200 and from 206 to 406, of which only the titles tell.
TEST(CentredTitles, TellTheColumnsOfARow) {
    const struct {
        const char* Description;
        bool IsFound = false;
        int FirstLeft = 130; // of titles that are 40 wide
        int SecondLeft = 286;
        int TextsLeft = 100;
        int TextRight = 406;
        int SecondLineTop = 160; // of the second column
    } cases[] = {
        {.Description = "titles in the middle", .IsFound = true},
        {.Description = "title at the left", .FirstLeft = 100},
        {.Description = "title before the row", .FirstLeft = 91, .TextsLeft = 140},
        {.Description = "title a little to the left", .IsFound = true, .FirstLeft = 129},
        {.Description = "second title at the left", .SecondLeft = 206},
        {.Description = "titles close together", .FirstLeft = 130, .SecondLeft = 209},
        {.Description = "ragged text", .IsFound = true, .TextRight = 394},
        {.Description = "text narrower than its column", .TextRight = 393},
        {.Description = "text beyond its column", .TextRight = 409},
        {.Description = "two rows", .SecondLineTop = 161},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CLineFragments> lines = makeLines({
            {{test.FirstLeft, 100, test.FirstLeft + 40, 120}, {test.SecondLeft, 100, test.SecondLeft + 40, 120}},
            {{test.TextsLeft, 130, 150, 150}, {156, 130, 200, 150}, {206, 130, 300, 150},
                {306, 130, test.TextRight, 150}},
            {{206, test.SecondLineTop, 300, test.SecondLineTop + 20}},
        });
        CCentredTitles titles;
        ASSERT_EQ(FindCentredTitles(Region, *lines, LineHeight, &titles), test.IsFound) << test.Description;
        if (test.IsFound) {
            EXPECT_EQ(titles.Gap, CShortInterval(120, 130));
            ASSERT_EQ(titles.ColumnGaps.Size(), 1);
            EXPECT_EQ(titles.ColumnGaps[0], CShortInterval(200, 206));
        }
    }
}

TEST(CentredTitles, MakeATable) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = Region;
    params.LineHeight = LineHeight;
    params.PageObjects = Support::CPageMaker().Build();
    params.Lines =
        makeLines({{{130, 100, 170, 120}}, {{286, 100, 326, 120}}, {{100, 130, 200, 150}, {206, 130, 406, 150}}});
    const Kst::CPtr<CTableStructure> table = MakeTableStructureBelowCentredTitles(params);
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->GetRowsCount(), 2);
    EXPECT_EQ(table->GetColumnsCount(), 2);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 4);
    EXPECT_EQ(table->GetLines().Size(), 4);
    params.VertSplitPoints.Add(new CSplitPoint(true, {202, 90, 204, 300}, SPK_BlackSeparator));
    EXPECT_EQ(MakeTableStructureBelowCentredTitles(params), nullptr); // it tells the columns itself
    params.VertSplitPoints.DeleteAll();
    params.Lines = makeLines({{{130, 100, 170, 120}}, {{100, 130, 200, 150}, {206, 130, 406, 150}}});
    EXPECT_EQ(MakeTableStructureBelowCentredTitles(params), nullptr);
}
