/*
 * Checks which paragraphs around a fixed object are taken as its captions. Each test describes
 * paragraphs by a few numbers, and a helper makes them, selects the candidates, runs the finder
 * and turns the result into a short string. Most limits are tested in pairs, with the last value
 * that passes and the first that fails.
 */
#include "Finders/Pictures/CaptionsFinder.h"
#include "Support/ColumnMaker.h"
#include <gtest/gtest.h>
#include <string>

using namespace Folian;

namespace {

// Lines of ten pixels, fifteen from one to the next, around an object at rows 100 to 200.
constexpr int TextHeight = 10;
const CRectangularArea Object(CSRect(50, 100, 150, 200));
const Support::CColumnMaker maker;

// The defaults put a paragraph of one line within the object's columns, 50 to 150, so a test names
// only what matters to it.
struct CText {
    int Top;
    int LinesCount = 1;
    TParagraphKind Kind = PK_LeftOver;
    int Left = 60;
    int Right = 140;
    bool IsInverted = false;
};

// The captions as the numbers of their paragraphs, "above|below".
std::string findCaptions(std::initializer_list<CText> texts) {
    CCaptionsFinder::CParagraphs paragraphs;
    Support::CColumnMaker textMaker;
    for (const CText& text : texts) {
        textMaker.IsInverted = text.IsInverted;
        paragraphs.Add(textMaker.MakeParagraph(
            {text.Left, text.Top, text.Right, text.Top + TextHeight}, text.LinesCount, PA_Left, text.Kind));
    }
    CCaptionsFinder::CParagraphs candidates;
    CCaptionsFinder::SelectCaptionCandidates({&Object}, paragraphs, candidates);
    CCaptionsFinder::CParagraphs above;
    CCaptionsFinder::CParagraphs below;
    CCaptionsFinder(Object, paragraphs, TextHeight).FindCaptions(candidates, above, below);
    std::string result;
    for (const auto& paragraph : above)
        result += std::to_string(paragraphs.Find(paragraph));
    result += '|';
    for (const auto& paragraph : below)
        result += std::to_string(paragraphs.Find(paragraph));
    return result;
}

}

TEST(CaptionsFinder, TakesNearShortTexts) {
    // The distance allowed depends on how the paragraph was formed.
    EXPECT_EQ(findCaptions({{50}, {230}}), "0|1");
    // A line at 50 ends at 60 and leaves 40 rows to the object; one at 230 leaves 30 below it. One
    // row more on either side is too far.
    EXPECT_EQ(findCaptions({{49}, {231}}), "|");
    // Regular paragraphs must be nearer, 30 rows above and 20 below. Whole blocks, two lines
    // further on, may be 50 and 40 away.
    EXPECT_EQ(findCaptions({{60, 1, PK_Regular}, {220, 1, PK_Regular}}), "0|1");
    EXPECT_EQ(findCaptions({{59, 1, PK_Regular}, {221, 1, PK_Regular}}), "|");
    EXPECT_EQ(findCaptions({{40, 1, PK_WholeBlock}, {240, 1, PK_WholeBlock}}), "0|1");
    EXPECT_EQ(findCaptions({{39, 1, PK_WholeBlock}, {241, 1, PK_WholeBlock}}), "|");

    EXPECT_EQ(findCaptions({{50, 3}, {210, 3}}), "0|1");
    EXPECT_EQ(findCaptions({{40, 4}, {210, 4}}), "|");
    // Columns 30 to 170 stand out by 20 on both sides and pass; starting at 29 is one too many.
    EXPECT_EQ(findCaptions({{80, 1, PK_LeftOver, 30, 170}, {210, 1, PK_LeftOver, 29, 150}}), "0|");
    EXPECT_EQ(findCaptions({{80, 1, PK_LeftOver, 10, 50}, {210, 1, PK_LeftOver, 150, 160}}), "|"); // beside it
}

TEST(CaptionsFinder, JoinsParagraphsThatStandCloser) {
    EXPECT_EQ(findCaptions({{60}, {80}, {210}, {230}}), "01|23");
    // From 59 the gap to the next paragraph is 11 rather than 10, so the farther one is left out,
    // although it would be near enough to the object by itself. The same holds for 231 below.
    EXPECT_EQ(findCaptions({{59}, {80}, {210}, {231}}), "1|2");
    EXPECT_EQ(findCaptions({{60, 1, PK_LeftOver, 60, 140, true}, {80}}), "1|");
    // What goes on as running text is no caption.
    EXPECT_EQ(findCaptions({{32, 2}, {62, 2}, {210, 2}, {245, 2}}), "|");
    // The wide text is no caption, and the line at 80 that follows it is lost as well, though
    // alone it would be taken.
    EXPECT_EQ(findCaptions({{60, 1, PK_LeftOver, 0, 200}, {80}}), "|");
}

TEST(CaptionsFinder, TextThatRunsIntoTheObjectForbidsACaption) {
    EXPECT_EQ(findCaptions({{80}, {90, 3}}), "|"); // the second one runs from above into it
    EXPECT_EQ(findCaptions({{80}, {110, 2}, {210}}), "0|2"); // inside
    // The second text starts inside at 185 and its second line, at 200 to 210, comes out below.
    // This rules out the caption below but not the one above.
    EXPECT_EQ(findCaptions({{80}, {185, 2}, {220}}), "0|");
}
