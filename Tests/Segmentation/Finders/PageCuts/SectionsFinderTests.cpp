#include "Finders/PageCuts/SectionsFinder.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

#include <vector>

using namespace Folian;

namespace {

struct CLine {
    short Top;
    short Bottom;
    int Margin = 0;
    int MarginWithSeparator = 0;
};

std::vector<CShortInterval> findSections(const std::vector<CLine>& lines, const std::vector<CSRect>& separators = {},
    const std::vector<CSRect>& objects = {}, bool objectsDecide = false) {
    CSectionsFinder finder({0, 0, 100, 1000});
    for (const CLine& line : lines) {
        finder.AddColumn(
            line.Top, line.Bottom, line.Margin, line.Margin, line.MarginWithSeparator, line.MarginWithSeparator);
    }
    Kst::CArray<Kst::CPtr<CBlackSeparator>> owners;
    for (const CSRect& rect : separators) {
        owners.Add(new CBlackSeparator(rect, false));
        finder.AddSeparator(owners.Last().Ptr());
    }
    for (const CSRect& rect : objects) {
        const CRectangularArea object(rect);
        finder.AddObject(&object);
    }
    Kst::CArray<CShortInterval> cuts;
    finder.FindSections(cuts, objectsDecide);
    return {cuts.begin(), cuts.end()};
}

using CCuts = std::vector<CShortInterval>;

}

TEST(SectionsFinder, CutsWhereLinesHaveRoom) {
    EXPECT_EQ(findSections({}), CCuts());
    EXPECT_EQ(findSections({{130, 160}, {100, 130}}), CCuts()); // they touch
    EXPECT_EQ(findSections({{131, 160}, {100, 130}}), CCuts({{130, 131}}));
    EXPECT_EQ(findSections({{100, 200}, {110, 120}, {180, 250}, {260, 270}}), CCuts({{250, 260}}));
    EXPECT_EQ(findSections({{100, 130, 20}, {145, 170}}), CCuts());
    EXPECT_EQ(findSections({{100, 130, 20}, {150, 180}}), CCuts({{130, 150}}));
    EXPECT_EQ(findSections({{100, 130}, {150, 180, 20}}), CCuts());
    EXPECT_EQ(findSections({{100, 130}, {150, 180, 19}}), CCuts({{130, 150}}));
}

TEST(SectionsFinder, SeparatorsNeedLessRoom) {
    const std::vector<CLine> lines = {{100, 130, 50, 5}, {150, 180, 50, 5}, {200, 230, 50, 5}, {290, 320, 50, 5}};
    EXPECT_EQ(findSections(lines), CCuts({{230, 290}}));
    EXPECT_EQ(findSections(lines, {{10, 140, 90, 142}}), CCuts({{230, 290}, {130, 150}}));
    EXPECT_EQ(findSections(lines, {{10, 129, 90, 131}}), CCuts({{230, 290}})); // not wholly in the gap
    EXPECT_EQ(findSections(lines, {{100, 140, 190, 142}}), CCuts({{230, 290}})); // beside the column
    EXPECT_EQ(
        findSections(lines, {{10, 190, 90, 191}, {10, 140, 90, 142}}), CCuts({{230, 290}, {180, 200}, {130, 150}}));
}

TEST(SectionsFinder, CutsKeepOutOfObjects) {
    const std::vector<CLine> lines = {{100, 130, 50}, {150, 180, 50}};
    const CSRect picture = {10, 140, 90, 170};
    EXPECT_EQ(findSections(lines, {}, {picture}), CCuts());
    EXPECT_EQ(findSections(lines, {}, {picture}, true), CCuts({{130, 140}}));
    EXPECT_EQ(findSections(lines, {}, {{10, 110, 90, 135}, picture}, true), CCuts({{135, 140}}));
    EXPECT_EQ(findSections(lines, {}, {{100, 140, 190, 170}}, true), CCuts()); // beside the column
}

TEST(SectionsFinder, RefusesSenselessItems) {
    CSectionsFinder finder({0, 0, 100, 1000});
    EXPECT_TRUE(Support::IsInternalError([&] { finder.AddColumn(10, 10, 0, 0, 0, 0); }));
    EXPECT_TRUE(Support::IsInternalError([&] { finder.AddColumn(10, 20, 0, 0, 0, -1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { finder.AddSeparator(CSeparatorVariant()); }));
}
