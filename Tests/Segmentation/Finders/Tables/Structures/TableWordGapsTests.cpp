#include "Finders/Tables/Structures/TableWordGaps.h"

#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

// Words that stand as close as others form no column where a text runs over the cut, or where they only end some lines.
TEST(TableWordGaps, FindCutsBetweenWords) {
    struct CTextLine {
        int Left;
        int Right;
    };
    const struct {
        const char* What;
        std::vector<std::vector<CTextLine>> Rows; // what stands between the names and the last column
        bool IsInWordGaps;
    } cases[] = {
        {"a text across", {{{100, 200}, {210, 300}}, {{100, 300}}, {{100, 200}, {210, 280}}}, true},
        {"a wide gap in one row", {{{100, 200}, {210, 300}}, {{100, 300}}, {{100, 180}, {210, 280}}}, false},
        {"no text across", {{{100, 200}, {210, 300}}, {{100, 200}, {210, 280}}, {{100, 200}, {210, 280}}}, false},
        {"the end of one line", {{{100, 200}, {210, 300}}, {{100, 200}}, {{100, 150}}}, true},
        {"a wider space in typewriter letters", {{{100, 200}, {220, 300}}, {{100, 200}}, {{100, 150}}}, true},
        {"a gap before the end of one line", {{{100, 199}, {220, 300}}, {{100, 199}}, {{100, 150}}}, false},
        {"an entry of its own", {{{100, 200}, {210, 300}}, {{100, 200}}, {{210, 300}}}, false},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 600, 200});
        maker.Kind = SPK_WhiteGap;
        maker.HasBorders = false;
        int top = 0;
        for (const std::vector<CTextLine>& row : test.Rows) {
            maker.AddText({0, top, 50, top + 20});
            for (const auto& [left, right] : row)
                maker.AddText({left, top, right, top + 20});
            CLineFragment* const text = maker.AddText({400, top, 440, top + 20});
            for (const int left : {450, 500}) {
                const Kst::CPtr<CWordFragment> word = new CWordFragment({left, top, left + 40, top + 20});
                text->AddWordFragment(word.Ptr());
            }
            top += 40;
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({75, 205, 350}, {30, 70});
        const Kst::CArray<const CSplitPoint*> cuts = FindCutsInWordGaps(*table);
        ASSERT_EQ(cuts.Size(), test.IsInWordGaps) << test.What;
        EXPECT_TRUE(cuts.IsEmpty() || cuts.First()->GetPosition() == 205) << test.What;
    }
}
