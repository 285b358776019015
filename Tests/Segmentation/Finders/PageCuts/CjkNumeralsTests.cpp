#include "Finders/PageCuts/CjkNumerals.h"
#include <gtest/gtest.h>
#include <Separators.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

constexpr int CharacterSize = 40;

// Marks that stand upright in a horizontal line.
class CjkNumeralsTest : public testing::Test {
protected:
    CWordFragment* addMark(const CSRect& rect, int blackPixels, int columnRuns, int componentsCount = 1) {
        const Kst::CPtr<CWordFragment> mark = new CWordFragment(rect);
        mark->SetVertical(true);
        const Kst::CPtr<CRasterObjectInfo> ink = new CRasterObjectInfo;
        for (int i = 0; i < componentsCount; i++) {
            const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
            component->BlackPixels = i == 0 ? blackPixels : 0;
            component->ColumnRuns = i == 0 ? columnRuns : 0;
            ink->AddComponent(component.Ptr());
        }
        mark->SetRasterInfo(ink.Ptr());
        marks.Add(mark);
        words.Add(mark.Ptr());
        return mark.Ptr();
    }
    CWordFragment* addMark(const CSRect& rect) { return addMark(rect, static_cast<int>(rect.Area()), rect.Width()); }

    std::vector<int> find(bool isInverted = false) { // how many marks each numeral has
        CCjkNumeralsFinder(words, isInverted, *horzSeparators, *vertSeparators, CharacterSize, true)
            .FindNumerals(numerals);
        std::vector<int> counts;
        for (const CCjkNumeral* numeral : numerals)
            counts.push_back(numeral->Fragments.Size());
        return counts;
    }

    CCjkNumeral* addNumeral(const CSRect& rect) {
        const Kst::CPtr<CWordFragment> mark = new CWordFragment(rect);
        marks.Add(mark);
        numerals.Add(new CCjkNumeral);
        numerals.Last()->Add(mark.Ptr());
        return numerals.Last();
    }

    Kst::CArray<Kst::CPtr<CWordFragment>> marks;
    Kst::CArray<CWordFragment*> words;
    Kst::CPtr<CBlackSeparators> horzSeparators = new CBlackSeparators;
    Kst::CPtr<CBlackSeparators> vertSeparators = new CBlackSeparators;
    Kst::CPointerArray<CCjkNumeral> numerals;
};

}

TEST_F(CjkNumeralsTest, MarksAreThinAlongTheLineAndThickAcross) {
    const struct {
        int Width, Height, BlackPixels, ColumnRuns, ComponentsCount;
        bool IsNumeral;
    } cases[] = {
        {8, 30, 60, 20, 1, true},
        {8, 30, 59, 20, 1, false}, // too pale
        {8, 30, 60, 21, 1, false}, // too many strokes
        {8, 30, 60, 20, 2, false},
        {8, 24, 60, 20, 1, true}, // three fifths of a character
        {7, 23, 60, 10, 1, false},
        {8, 40, 80, 20, 1, true},
        {8, 41, 90, 20, 1, false},
        {4, 30, 60, 10, 1, true}, // a twelfth to a third of a character
        {3, 30, 60, 5, 1, false},
        {13, 39, 500, 20, 1, true},
        {14, 40, 500, 20, 1, false},
        {10, 30, 100, 20, 1, true}, // three times as high as wide
        {10, 29, 100, 20, 1, false},
    };
    for (const auto& test : cases) {
        words.DeleteAll();
        addMark(
            {100, 100, 100 + test.Width, 100 + test.Height}, test.BlackPixels, test.ColumnRuns, test.ComponentsCount);
        EXPECT_EQ(find().size(), test.IsNumeral) << test.Width << " x " << test.Height;
    }
}

TEST_F(CjkNumeralsTest, WordsOfTheLineAreNoNumerals) {
    CWordFragment* const mark = addMark({100, 100, 108, 130});
    mark->SetVertical(false);
    EXPECT_TRUE(find().empty());
    mark->SetVertical(true);
    mark->SetInverted(true);
    EXPECT_TRUE(find().empty());
    EXPECT_EQ(find(true).size(), 1u);
    mark->SetInverted(false);
    horzSeparators->AddObject(new CBlackSeparator({90, 131, 200, 133}, false));
    EXPECT_EQ(find().size(), 1u);
    vertSeparators->AddObject(new CBlackSeparator({108, 0, 110, 200}, true)); // touches it
    EXPECT_TRUE(find().empty());
}

TEST_F(CjkNumeralsTest, AlignedNeighboursMakeOneNumeral) {
    const struct {
        std::vector<CSRect> Marks;
        std::vector<int> Counts; // from the right
    } cases[] = {
        {{{100, 100, 108, 130}, {128, 100, 136, 130}}, {2}},
        {{{100, 100, 108, 130}, {129, 100, 137, 130}}, {1, 1}}, // more than half a character apart
        {{{100, 100, 108, 130}, {108, 100, 116, 130}}, {1, 1}}, // they touch
        {{{100, 100, 108, 130}, {118, 108, 126, 138}}, {2}},
        {{{100, 100, 108, 130}, {118, 109, 126, 135}}, {1, 1}},
        {{{100, 100, 108, 130}, {118, 100, 126, 130}, {136, 100, 144, 130}}, {3}},
        {{{100, 100, 108, 130}, {118, 100, 126, 130}, {136, 100, 144, 130}, {154, 100, 162, 130}}, {}},
    };
    for (const auto& test : cases) {
        words.DeleteAll();
        for (const CSRect& rect : test.Marks)
            addMark(rect);
        EXPECT_EQ(find(), test.Counts) << test.Marks.back().Left;
    }
}

TEST_F(CjkNumeralsTest, OfOverlappingLinesTheTallestStays) {
    addNumeral({100, 110, 130, 140});
    addNumeral({200, 100, 230, 150}); // reaches over the lower quarter of the first one
    addNumeral({300, 145, 330, 170}); // overlaps them
    addNumeral({100, 300, 130, 330});
    Kst::CPointerArray<CCjkNumeralLine> lines;
    CCjkNumeralLinesBuilder(numerals).Build(lines);
    ASSERT_EQ(lines.Size(), 2);
    EXPECT_EQ(lines[0]->Rect, CSRect(100, 300, 130, 330));
    EXPECT_EQ(lines[1]->Rect, CSRect(100, 100, 230, 150));
    EXPECT_EQ(lines[1]->Numerals.Size(), 2);
}

TEST_F(CjkNumeralsTest, NumeralsAreCloseWhenTheirGapIsSmallerThanTheSmallest) {
    const auto areClose = [this](const std::vector<CSRect>& rects) {
        CCjkNumeralLine line;
        for (const CSRect& rect : rects)
            line.Add(addNumeral(rect));
        return line.HasCloseNumerals();
    };
    EXPECT_TRUE(areClose({{100, 100, 120, 130}}));
    EXPECT_FALSE(areClose({{100, 100, 120, 140}, {150, 100, 160, 130}}));
    EXPECT_TRUE(areClose({{100, 100, 120, 140}, {149, 100, 160, 130}}));
    EXPECT_TRUE(areClose({{100, 100, 120, 140}, {110, 100, 130, 130}})); // one above the other
}
