#include "Finders/Tables/KeyTableRows.h"

#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

// Three keys in the middle beside texts of three lines.
TEST(KeyTableRows, EndWithTheTexts) {
    const struct {
        std::vector<int> OwnRows;
        bool IsChanged;
    } cases[] = {{{145, 235}, true}, {{110, 220}, false}, {{110, 145, 220}, false}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 400, 330});
        maker.Kind = SPK_WhiteGap;
        maker.HasBorders = false;
        for (const int top : {0, 120, 240}) {
            maker.AddText({10, top + 30, 60 + top / 8, top + 50});
            maker.AddText({170, top, 390, top + 20});
            maker.AddText({170, top + 30, 389, top + 50});
            maker.AddText({170, top + 60, 260, top + 80});
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
        const Kst::CPtr<CTableStructure> changed = FollowTextsOfKeys(*maker.Make({150}, test.OwnRows), page.Ptr());
        EXPECT_EQ(changed != nullptr ? changed->GetRowsCount() : 0, test.IsChanged ? 3 : 0) << test.OwnRows[0];
    }
}
