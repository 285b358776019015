#include "Finders/TablesOfContents/ContentsGroupsFinder.h"
#include "Finders/TablesOfContents/ContentsLines.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <Separators.h>
#include <string>

using namespace Folian;

namespace {

constexpr int Height = 20; // of lines

// Lines from top to bottom, at steps of 40 pixels. An entry has its gap from 200 to 500; running text has none, and a
// title ends before it.
CLineObjects makeLines(const std::string& kinds) {
    const Support::CLineMaker maker;
    CLineObjects lines;
    int top = 0;
    for (const char kind : kinds) {
        const int bottom = top + Height;
        const CSRect start(0, top, 200, bottom);
        if (kind == 'e')
            lines.Add(maker.MakeLine({start, {500, top, 540, bottom}}, top, bottom));
        else if (kind == 't')
            lines.Add(maker.MakeLine({start, {210, top, 370, bottom}, {380, top, 540, bottom}}, top, bottom));
        else if (kind == '-')
            lines.Add(maker.MakeLine({start}, top, bottom));
        top += kind == ' ' ? 180 : 40; // white
    }
    return lines;
}

struct CGroup {
    int First;
    int Last;
    bool operator==(const CGroup&) const = default;
};

}

TEST(ContentsGroupsFinder, GroupsLinesWithTheSameGap) {
    const struct {
        const char* Lines;
        std::vector<CGroup> Groups;
        int SeparatorsCount;
        int ColumnEnd = 500;
    } cases[] = {
        {"ttettt", {}, 0}, // one entry makes no column
        {"eee", {{0, 2}}, 0}, {"eeee", {{0, 3}}, 1},
        {"eettteee", {{0, 7}}, 1, 210}, // few lines between; the column is white in all
        {"eeettttteee", {{8, 10}, {0, 2}}, 0}, // many
        {"eee eee", {{3, 5}, {0, 2}}, 0}, // far apart
        {"t--eeee--t", {{1, 8}}, 1}, // lines that leave the gap free join
        {"------eeeet", {{6, 9}}, 1}, // but not when there are more than five
    };
    for (const auto& test : cases) {
        const CLineObjects lineObjects = makeLines(test.Lines);
        const CContentsLines lines({0, 0, 540, 1000}, lineObjects);
        CContentsGroupsFinder::CGroups groups;
        Kst::CArray<Kst::CPtr<CWhiteSeparator>> separators;
        CContentsGroupsFinder(lines).FindGroups(0, lines.Size(), groups, separators);
        std::vector<CGroup> found;
        for (const CContentsGroup& group : groups) {
            found.push_back({group.GetFirst(), group.GetLast()});
            EXPECT_EQ(group.Column, CShortInterval(200, test.ColumnEnd)) << test.Lines;
        }
        EXPECT_EQ(found, test.Groups) << test.Lines;
        EXPECT_EQ(separators.Size(), test.SeparatorsCount) << test.Lines;
    }
}
