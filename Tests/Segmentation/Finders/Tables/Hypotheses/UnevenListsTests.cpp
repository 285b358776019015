#include "Finders/Tables/Hypotheses/UnevenLists.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

constexpr int LineHeight = 20;

struct CCase {
    const char* Description;
    std::vector<int> Names; // their tops
    std::vector<int> Texts;
    std::vector<CSRect> Others = {};
    int Top = 0;
    int Bottom = 0; // 0: none is found
    int NameRight = 200;
    int TextLeft = 400;
};

std::vector<CSRect> find(const CCase& test) {
    std::vector<CSRect> sorted = test.Others;
    for (const int top : test.Names)
        sorted.emplace_back(100, top, test.NameRight, top + 20);
    for (const int top : test.Texts)
        sorted.emplace_back(test.TextLeft, top, 900, top + 20);
    std::sort(sorted.begin(), sorted.end(),
        [](const CSRect& a, const CSRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
    Kst::CArray<CSRect> lines;
    for (const CSRect& line : sorted)
        lines.Add(line);
    Kst::CArray<CUnevenList> lists;
    FindUnevenLists(lines, LineHeight, lists);
    std::vector<CSRect> rects;
    for (const CUnevenList& list : lists) {
        EXPECT_EQ(list.TextsLeft, test.TextLeft) << test.Description;
        rects.push_back(list.Rect);
    }
    return rects;
}

}

TEST(UnevenLists, Find) {
    const CCase cases[] = {
        {.Description = "some names with a text",
            .Names = {100, 140, 180, 220, 260},
            .Texts = {140, 260},
            .Top = 100,
            .Bottom = 280},
        {.Description = "below a line of text",
            .Names = {100, 140, 180, 220, 260},
            .Texts = {140, 260},
            .Others = {{100, 60, 600, 80}},
            .Top = 100,
            .Bottom = 280},
        {.Description = "names of a tree",
            .Names = {100, 140, 220, 260},
            .Texts = {140, 260},
            .Others = {{170, 180, 300, 200}},
            .Top = 100,
            .Bottom = 280},
        {.Description = "indented too far",
            .Names = {100, 140, 220, 260},
            .Texts = {140, 260},
            .Others = {{190, 180, 300, 200}}},
        {.Description = "more white below a text of two lines",
            .Names = {100, 140, 200, 240, 280},
            .Texts = {140, 165, 280},
            .Top = 100,
            .Bottom = 300},
        {.Description = "a text without a name", .Names = {100, 140, 180, 220, 260}, .Texts = {140, 200, 260}},
        {.Description = "names that are further apart at times",
            .Names = {100, 140, 180, 228, 268},
            .Texts = {140, 268}},
        {.Description = "as close as the lines of a text", .Names = {100, 130, 160, 190, 220}, .Texts = {130, 220}},
        {.Description = "numbers of lines", .Names = {100, 140, 180, 220, 260}, .Texts = {140, 260}, .NameRight = 130},
        {.Description = "only a few", .Names = {100, 140, 180, 220}, .Texts = {140, 220}},
        {.Description = "several texts for each name",
            .Names = {100, 220},
            .Texts = {100, 140, 180, 220, 260, 300},
            .Top = 100,
            .Bottom = 320},
        {.Description = "a text whose end is cut off",
            .Names = {100},
            .Texts = {100, 140, 180},
            .Others = {{915, 140, 960, 160}},
            .Top = 100,
            .Bottom = 200},
        {.Description = "up to much white", .Names = {100}, .Texts = {100, 140, 180, 245}, .Top = 100, .Bottom = 200},
        {.Description = "texts of several lines", .Names = {100, 220}, .Texts = {100, 130, 160, 220, 250, 280}},
        {.Description = "close to the names",
            .Names = {100, 220},
            .Texts = {100, 140, 180, 220, 260, 300},
            .TextLeft = 255},
    };
    for (const CCase& test : cases) {
        const std::vector<CSRect> rects = find(test);
        ASSERT_EQ(rects.size(), test.Bottom != 0) << test.Description;
        if (test.Bottom != 0) {
            EXPECT_EQ(rects.front().Top, test.Top) << test.Description;
            EXPECT_EQ(rects.front().Bottom, test.Bottom) << test.Description;
        }
    }
}
