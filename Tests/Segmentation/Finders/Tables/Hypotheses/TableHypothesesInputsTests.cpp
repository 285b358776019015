#include "Finders/Tables/Hypotheses/TableHypothesesInputs.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

// An underline has its words above it. A rule that goes on behind a word may be one of a table.
TEST(TableHypothesesInputs, RemovesRulesUnderWords) {
    constexpr int LineHeight = 30;
    constexpr int BaseLine = 300;
    Support::CPageMaker maker;
    const Kst::CRect text = maker.AddLine(200, BaseLine, u"heading underlined");
    const struct {
        const char* Name;
        int Left;
        int Right;
        int Top;
        bool IsKept;
    } cases[] = {
        {"under the words", text.Left, text.Right, BaseLine + 4, false},
        {"behind them", text.Right - 10, text.Right + 400, BaseLine + 4, true},
        {"under them and far beyond", text.Left, text.Right + 400, BaseLine + 4, true},
        {"too far below", text.Left, text.Right, BaseLine + 40, true},
    };
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
    for (const auto& test : cases) {
        const Kst::CPtr<CBlackSeparator> rule =
            new CBlackSeparator(CSRect(test.Left, test.Top, test.Right, test.Top + 3), false, CQuality::BestQuality);
        CTableHypothesesInputs inputs(*area, *page);
        inputs.ExtractLines();
        inputs.DrawnSeparators.Add(rule.Ptr());
        inputs.RemoveUnderlines(LineHeight);
        EXPECT_EQ(inputs.DrawnSeparators.Size(), test.IsKept ? 1 : 0) << test.Name;
    }
}
