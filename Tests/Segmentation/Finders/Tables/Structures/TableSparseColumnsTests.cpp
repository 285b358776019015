#include "Finders/Tables/Structures/TableSparseColumns.h"

#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

// Texts far behind others form a column when they begin at one place and nothing runs across.
TEST(TableSparseColumns, FindTextsFarBehindOthers) {
    const struct {
        const char* What;
        std::vector<std::pair<int, int>> Texts; // the end of the first text, and where a second one begins, or 0
        bool IsFound;
    } cases[] = {
        {"two texts", {{180, 0}, {190, 300}, {180, 300}, {290, 0}, {180, 0}}, true},
        {"one text", {{180, 0}, {190, 300}, {180, 0}, {290, 0}, {180, 0}}, false},
        {"at different places", {{180, 0}, {190, 300}, {180, 320}, {290, 0}, {180, 0}}, false},
        {"a close one", {{180, 0}, {190, 300}, {250, 300}, {290, 0}, {180, 0}}, false},
        {"a text across", {{180, 0}, {190, 300}, {180, 300}, {310, 0}, {180, 0}}, false},
        {"few rows", {{180, 0}, {190, 300}, {180, 300}}, false},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 500, 300});
        maker.Kind = SPK_WhiteGap;
        int top = 0;
        for (const auto& [end, next] : test.Texts) {
            maker.AddText({0, top, 50, top + 20});
            maker.AddText({110, top, end, top + 20});
            if (next != 0)
                maker.AddText({next, top, next + 50, top + 20});
            top += 40;
        }
        const Kst::CArray<Kst::CPtr<CSplitPoint>> cuts = FindSparseColumnCuts(*maker.Make({80}, {30, 70, 110}));
        ASSERT_EQ(cuts.Size(), test.IsFound) << test.What;
        EXPECT_TRUE(cuts.IsEmpty() || (cuts[0]->GetRect().Left == 290 && cuts[0]->GetRect().Right == 300)) << test.What;
    }
}

// Light words on dark ground form a column however close they stand, when they are alone at one place.
TEST(TableSparseColumns, FindSignsBehindTexts) {
    struct CText {
        int Left;
        int Right;
        bool IsSign;
    };
    const struct {
        const char* What;
        std::vector<CText> Texts; // behind the first one, one in each row
        bool IsFound;
    } cases[] = {
        {"one sign", {{0, 0, false}, {294, 330, true}}, true},
        {"no sign", {{0, 0, false}, {294, 330, false}}, false},
        {"at one place", {{294, 330, true}, {296, 330, true}}, true},
        {"at different places", {{294, 330, true}, {297, 330, true}}, false},
        {"other text there", {{294, 330, true}, {294, 330, false}}, false},
        {"inside the texts", {{280, 330, true}, {0, 0, false}}, false},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 500, 100});
        int top = 10;
        int end = 270;
        for (const CText& text : test.Texts) {
            maker.AddText({110, top, end, top + 20});
            if (text.Right != 0)
                maker.AddText({text.Left, top, text.Right, top + 20})
                    ->GetWordFragments()
                    .First()
                    ->SetInverted(text.IsSign);
            top += 40;
            end = 290;
        }
        EXPECT_EQ(FindSparseColumnCuts(*maker.Make({80}, {40})).Size(), test.IsFound) << test.What;
    }
}
