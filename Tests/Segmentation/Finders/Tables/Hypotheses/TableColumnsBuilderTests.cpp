#include "Finders/Tables/TableHypothesesFinder.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <sstream>

using namespace Folian;

namespace {

// The columns of lines of one word each, 20 pixels high, beside a rule that may cross them.
std::string buildColumns(const std::vector<CSRect>& lineRects, bool allowWidePairs = false, int ruleY = 0) {
    Support::CPageMaker maker;
    if (ruleY != 0)
        maker.AddHorzRule(80, ruleY, 700);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (const CSRect& rect : lineRects) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
        word->SetQuality(CQuality::BestQuality);
        lines->AddObject(new CLineFragment(word.Ptr()));
    }
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(
        page->GetExtractedObjects(), LGK_European, *lines, allowWidePairs, false, columns);
    std::ostringstream text;
    for (const CTableColumnInfo& column : columns)
        text << column.Alignment << ' ' << column.Rect.Left << '-' << column.Rect.Right << ' ' << column.Rect.Top << '-'
             << column.Rect.Bottom << " at " << column.Position << "; ";
    return text.str();
}

CSRect makeLine(int left, int right, int top) {
    return CSRect(left, top, right, top + 20);
}

}

TEST(TableColumnsBuilder, JoinsAlignedLines) {
    const auto buildLeft = [](int secondLeft, int step) {
        return buildColumns(
            {makeLine(100, 200, 100), makeLine(secondLeft, 280, 100 + step), makeLine(100, 240, 100 + 2 * step)});
    };
    EXPECT_EQ(buildLeft(100, 40), "1 100-280 100-200 at 100; ");
    EXPECT_EQ(buildLeft(108, 40), "1 100-280 100-200 at 102; "); // nearly half a line height
    EXPECT_EQ(buildLeft(112, 40), "");
    EXPECT_EQ(buildLeft(100, 90), "1 100-280 100-300 at 100; "); // 70 pixels between lines
    EXPECT_EQ(buildLeft(100, 91), "");
    EXPECT_EQ(buildColumns({makeLine(100, 300, 100), makeLine(180, 300, 140), makeLine(140, 300, 180)}),
        "2 100-300 100-200 at 300; ");
    EXPECT_EQ(buildColumns({makeLine(100, 300, 100), makeLine(150, 250, 140), makeLine(120, 280, 180)}),
        "4 100-300 100-200 at 200; ");
}

TEST(TableColumnsBuilder, TakesPairsOnlyWhenTheyStandOut) {
    const auto buildPair = [](int width, int gap, bool allowWidePairs) {
        return buildColumns({makeLine(100, 100 + width, 100), makeLine(100, 100 + width, 120 + gap)}, allowWidePairs);
    };
    EXPECT_EQ(buildPair(80, 20, false), "1 100-180 100-160 at 100; ");
    EXPECT_EQ(buildPair(80, 19, false), ""); // less than three lines high
    EXPECT_EQ(buildPair(81, 20, false), ""); // more than four lines wide
    EXPECT_EQ(buildPair(81, 20, true), "1 100-181 100-160 at 100; ");
}

TEST(TableColumnsBuilder, StopsAtRules) {
    const std::vector<CSRect> lines = {
        makeLine(100, 200, 100), makeLine(100, 200, 140), makeLine(100, 200, 180), makeLine(100, 200, 240)};
    EXPECT_EQ(buildColumns(lines), "1 100-200 100-260 at 100; ");
    EXPECT_EQ(buildColumns(lines, false, 218), "1 100-200 100-200 at 100; ");
}
