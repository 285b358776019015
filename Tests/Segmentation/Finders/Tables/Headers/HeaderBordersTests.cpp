#include "Finders/Tables/Headers/HeaderBodySplits.h"
#include "Finders/Tables/Headers/VexlorHeaderBorder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

Kst::CPtr<CSplitPoint> makeRule(const CSRect& rect) {
    return new CSplitPoint(false, rect, SPK_BlackSeparator);
}

}

// Nine white cuts, 60 pixels apart and 6 thick but for the first and the eighth, which are compared.
TEST(HeaderBodySplitsComparator, PrefersUpperAndThickerCuts) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    const struct {
        int FirstThickness;
        int SecondThickness;
        int Points;
    } cases[] = {{6, 6, 70}, {12, 6, 96}, {4, 14, 10}};
    for (const auto& test : cases) {
        CSplitPoints rows;
        for (int i = 0; i < 9; i++) {
            const int top = 100 + 60 * i;
            const int thickness = i == 0 ? test.FirstThickness : i == 7 ? test.SecondThickness : 6;
            rows.Add(new CSplitPoint(false, CSRect(0, top, 600, top + thickness), SPK_WhiteGap));
        }
        const CTableHeaderAnalysisCommonParams params({0, 0, 600, 700}, page->GetExtractedObjects(),
            page->GetPageInfo(), rows, {}, lines.Ptr(), 20, -1, false, 0, WH_Best);
        const CHeaderBodySplitsComparator comparator(params);
        EXPECT_EQ(comparator.Compare(0, 7), test.Points) << &test - cases;
        EXPECT_EQ(comparator.Compare(7, 0), -test.Points) << &test - cases;
    }
}

// Most rules between the columns begin above the second one, which is the border when it runs through nine tenths of the
// table.
TEST(VexlorHeaderBorder, IsARuleThroughTheWholeTable) {
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    const CSplitPoints columns;
    CVexlorHeaderParts parts;
    for (const int top : {60, 70, 120})
        parts.Crossed.Add({CSRect(100, top, 102, 200), SPK_BlackSeparator});
    for (const auto& [right, border] : {std::pair(400, 1), {360, 1}, {350, 2}}) {
        const CSplitPoints rows = {
            makeRule({0, 49, 400, 51}), makeRule({0, 99, right, 101}), makeRule({0, 149, 400, 151})};
        EXPECT_EQ(FindVexlorHeaderBorder({true, {0, 0, 400, 300}, 20, *lines, rows, columns}, parts), border) << right;
    }
}
