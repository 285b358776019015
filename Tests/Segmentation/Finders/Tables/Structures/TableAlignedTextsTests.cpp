#include "Finders/Tables/Structures/TableAlignedTexts.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

constexpr int LineHeight = 40;
constexpr CSRect Table(100, 100, 900, 400);

void addLine(int top, const std::vector<CShortInterval>& words, CLineFragments& lines) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    for (const CShortInterval& interval : words) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(interval.Begin, top, interval.End, top + 30));
        word->SetQuality(CQuality::BestQuality);
        line->AddWordFragment(word.Ptr());
    }
    lines.AddObject(line.Ptr());
}

}

// A name and a text of three words in each row. The usual space is 10 wide.
TEST(TableAlignedTexts, BeginAtOnePlaceBehindNamesOfDifferentWidths) {
    const struct {
        int FirstNameEnd;
        int SecondNameEnd;
        int SecondTextBegin;
        bool HasOtherColumn;
        int CutsCount;
    } cases[] = {{280, 290, 300, false, 1}, {281, 290, 300, false, 0}, {280, 293, 300, false, 0},
        {280, 290, 305, false, 1}, {280, 290, 306, false, 0}, {287, 287, 300, false, 0}, {287, 287, 300, true, 2},
        {289, 289, 300, true, 1}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(120, {{120, test.FirstNameEnd}, {300, 400}, {410, 500}, {510, 590}}, lines);
        addLine(180, {{120, test.SecondNameEnd}, {test.SecondTextBegin, 430}, {440, 560}, {570, 640}}, lines);
        CSplitPoints splitPoints;
        if (test.HasOtherColumn) {
            splitPoints.Add(new CSplitPoint(true, {700, 100, 800, 400}, SPK_WhiteGap));
            splitPoints[0]->SetQuality(CQuality::BestQuality);
        }
        AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
        EXPECT_EQ(splitPoints.Size(), test.CutsCount)
            << test.FirstNameEnd << " " << test.SecondNameEnd << " " << test.SecondTextBegin;
    }
}

TEST(TableAlignedTexts, MakeTheCutBeforeThemBetter) {
    CLineFragments lines;
    addLine(120, {{120, 200}, {300, 400}, {410, 500}, {510, 590}}, lines);
    addLine(180, {{120, 290}, {300, 430}, {440, 560}, {570, 640}}, lines);
    CSplitPoints splitPoints = {new CSplitPoint(true, {285, 100, 302, 400}, SPK_WhiteGap)};
    splitPoints[0]->SetQuality(100);
    AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
    ASSERT_EQ(splitPoints.Size(), 1);
    EXPECT_GT(splitPoints[0]->GetQuality(), 700);
}
