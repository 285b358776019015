/*
 * Builds text lines from plain rectangles and checks how the line tools compare, search and
 * measure them: kernel overlap, the rightmost line, colons, boldness and well-read words in an
 * area. Words come in two sorts: squares with raster data and the worst quality, and plain
 * rectangles with a quality of 900 and no raster data. Colons and boldness are looked for in the
 * first sort, while the second stands for ordinary text around it.
 */
#include "Objects/Text/LineTools.h"
#include <gtest/gtest.h>
#include <PunctuationLinePositioner.h>

using namespace Folian;

namespace {

// A bare line without words, for tests that go by the rectangle and the kernel alone.
Kst::CPtr<CLineFragment> makeLine(const CSRect& rect, int upperLine, int baseLine) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    line->SetRect(rect);
    line->SetKernelLines(upperLine, baseLine);
    return line;
}

// A word of filled squares, badly read.
Kst::CPtr<CWordFragment> makeDots(std::initializer_list<CSRect> dots) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment;
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    CSRect rect;
    for (const CSRect& dot : dots) {
        const Kst::CPtr<CRasterComponent> component = new CRasterComponent(dot);
        // A filled rectangle has one black run in each row and one in each column, so the runs
        // equal its height and width. One of 40 by 4 gets 160 black pixels, 4 row runs and 40
        // column runs, which the boldness test relies on.
        component->BlackPixels = static_cast<int>(dot.Area());
        component->RowRuns = dot.Height();
        component->ColumnRuns = dot.Width();
        info->AddComponent(component.Ptr());
        rect.UnionRect(dot);
    }
    word->SetRect(rect);
    word->SetRasterInfo(info.Ptr());
    word->SetQuality(CQuality::WorstQuality);
    return word;
}

Kst::CPtr<CWordFragment> makeText(const CSRect& rect) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(900);
    return word;
}

// A line from 0 to 500 with a kernel of 64 pixels. Its words are given from left to right.
Kst::CPtr<CLineFragment> makeLine(std::initializer_list<Kst::CPtr<CWordFragment>> words) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    for (const Kst::CPtr<CWordFragment>& word : words)
        line->AddWordFragment(word.Ptr());
    // Set after the words, so that rectangle and kernel are the same whatever the words are. The
    // line ends at 500 even when its last word ends sooner.
    line->SetRect(CSRect(0, 80, 500, 180));
    line->SetKernelLines(100, 164);
    return line;
}

}

TEST(LineTools, LinesOfOneRowHaveOverlappingKernels) {
    const Kst::CPtr<CLineFragment> line = makeLine({0, 0, 100, 10}, 0, 10);
    EXPECT_FALSE(HaveOverlappingKernels(*line, *makeLine({200, 0, 300, 20}, 4, 20))); // 6 are not more than 10 / 2 + 1
    // From 3 to 10 the kernels share 7 rows, one above the limit. That the lines lie apart in x
    // does not matter.
    EXPECT_TRUE(HaveOverlappingKernels(*line, *makeLine({200, 0, 300, 20}, 3, 20)));
}

TEST(LineTools, RightmostLineIsFirstOfEquals) {
    const Kst::CArray<Kst::CPtr<CLineFragment>> lines = {makeLine({0, 0, 900, 10}, 0, 10),
        makeLine({0, 20, 300, 30}, 20, 30), makeLine({10, 40, 300, 50}, 40, 50), makeLine({0, 60, 200, 70}, 60, 70)};
    // The line that ends at 900 is outside this range. Two lines tie at 300, and the earlier one
    // is taken.
    EXPECT_EQ(GetRightmostLine(lines, 1, 3), lines[1]);
    EXPECT_EQ(GetRightmostLine(lines, 0, 4), lines[0]);
}

TEST(LineTools, FindsColons) {
    // The dots lie just inside the kernel from 100 to 164, one near its top and one near its base,
    // and share the columns from 490 to 496. shiftedDot ends at 488, so it has no column in common
    // with upperDot.
    const CSRect upperDot(490, 104, 496, 110);
    const CSRect lowerDot(490, 156, 496, 162);
    const CSRect shiftedDot(482, 156, 488, 162);
    const Kst::CPtr<CWordFragment> text = makeText({0, 90, 400, 164});
    const struct {
        const char* Name;
        Kst::CPtr<CLineFragment> Line;
        bool EndsWithColon;
        bool HasColon; // from 450 to 500
    } cases[] = {
        {"one word", makeLine({text, makeDots({upperDot, lowerDot})}), true, true},
        {"two dots", makeLine({text, makeDots({upperDot}), makeDots({lowerDot})}), true, true},
        {"the last letter", makeLine({makeDots({{400, 100, 440, 164}, {444, 100, 484, 164}, upperDot, lowerDot})}),
            true, true},
        {"an i as the last letter", makeLine({makeDots({{400, 100, 440, 164}, upperDot, {490, 120, 496, 164}})}), false,
            false},
        {"a full stop", makeLine({text, makeDots({lowerDot})}), false, false},
        {"two full stops", makeLine({text, makeDots({lowerDot}), makeDots({lowerDot})}), false, false},
        {"dots that are not in line", makeLine({text, makeDots({upperDot}), makeDots({shiftedDot})}), false, false},
        {"before a sure word", makeLine({makeText({497, 90, 500, 164}), makeDots({upperDot, lowerDot})}), false, true},
    };
    // The two functions part in the last row: a sure word reaches 500, so the line does not end
    // with a colon, yet the range still holds one.
    for (const auto& test : cases) {
        EXPECT_EQ(LineEndsWithColon(*test.Line), test.EndsWithColon) << test.Name;
        EXPECT_EQ(HasColonInRange(*test.Line, 450, 500), test.HasColon) << test.Name;
        EXPECT_FALSE(HasColonInRange(*test.Line, 0, 450)) << test.Name;
    }
    // Near the end the dots need not stand one above the other.
    const Kst::CPtr<CLineFragment> line =
        makeLine({text, makeDots({{492, 104, 496, 108}}), makeDots({{497, 156, 500, 159}})});
    // These dots span 492 to 496 and 497 to 500. The check of the line's end accepts that, the
    // search in a range does not.
    EXPECT_TRUE(LineEndsWithColon(*line));
    EXPECT_FALSE(HasColonInRange(*line, 450, 500));
}

TEST(LineTools, MeasuresBoldness) {
    const Kst::CArray<Kst::CPtr<CLineFragment>> lines = {
        makeLine({makeDots({{0, 100, 40, 104}}), makeText({100, 100, 200, 160})})};
    // 160 / 44 is 3 in whole numbers. The text word beside the dots has no raster data and leaves
    // the result as it is.
    EXPECT_EQ(CalculateLinesBoldness(lines), 3); // 160 black pixels, strokes of 44
    // Without raster data there is nothing to measure, which is told by -1.
    EXPECT_EQ(CalculateLinesBoldness(Kst::CArray<Kst::CPtr<CLineFragment>>{makeLine({makeText({0, 0, 9, 9})})}), -1);
}

TEST(LineTools, FindsConfidentObjects) {
    Kst::CArray<Kst::CPtr<CWordFragment>> words = {makeText({0, 0, 100, 20})};
    // Right edges are exclusive: the last column of the word is 99, so an area from 99 shares one
    // column with it and an area from 100 merely touches it.
    EXPECT_TRUE(HasConfidentObjectInRect(CRectangularArea(CSRect(99, 0, 200, 20)), words));
    EXPECT_FALSE(HasConfidentObjectInRect(CRectangularArea(CSRect(100, 0, 200, 20)), words));
    // An area without width meets nothing, even inside the word.
    EXPECT_FALSE(HasConfidentObjectInRect(CRectangularArea(CSRect(50, 0, 50, 20)), words));
    // The array holds pointers, so this changes the word itself. 511 is too low to be confident,
    // where 900 was enough.
    words[0]->SetQuality(511);
    EXPECT_FALSE(HasConfidentObjectInRect(CRectangularArea(CSRect(99, 0, 200, 20)), words));
}
