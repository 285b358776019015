/*
 * Checks conversions between points, inches and pixels, and the search for a single currency sign
 * or dash in a rectangle of a page. The search is given a fake recognizer that notes the rectangle
 * it was asked for and answers with the variants set by the test.
 */
#include "Support/Exceptions.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <RecognizerTools.h>

#include <gtest/gtest.h>

using namespace Folian;

TEST(RecognizerTools, ConvertLengths) {
    // Fractions are cut, as in 8 * 300 / 72 = 33.3, but a positive length gives at least one
    // pixel: 1 point at 50 is 0.69 and becomes 1. Zero and negative lengths give 0.
    const struct {
        int Points;
        int Resolution;
        int Pixels;
    } cases[] = {{6, 300, 25}, {8, 300, 33}, {1, 50, 1}, {1, 143, 1}, {1, 144, 2}, {0, 300, 0}, {-2, 300, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(ConvertPointsToPixels(c.Points, c.Resolution), c.Pixels) << c.Points << " " << c.Resolution;
    EXPECT_EQ(ConvertPointsToPixels(Kst::rational(3, 2), 300), 6);
    // Fractional points have no such minimum, so 0.42 becomes 0, and the next line shows that
    // negative lengths keep their sign.
    EXPECT_EQ(ConvertPointsToPixels(Kst::rational(1, 10), 300), 0);
    EXPECT_EQ(ConvertPointsToPixels(Kst::rational(-1, 2), 300), -2);
    EXPECT_EQ(ConvertPixelsToPoints(25, 300), 6);
    // The way back to points is exact and does not round: 72 / 300 = 6/25.
    EXPECT_EQ(ConvertPixelsToPoints(1, 300), Kst::rational(6, 25));
    EXPECT_EQ(ConvertInchesToPixels(Kst::rational(1, 7), 300), 42);
    EXPECT_EQ(ConvertInchesToPixels(Kst::rational(8267717, 1000000), 300), 2480); // the width of A4
}

TEST(RecognizerTools, FindASingleSymbol) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(400, 300).Build();
    const Kst::CPtr<Support::CFakeRecognizer> recognizer = new Support::CFakeRecognizer;
    int confidence = -1;
    char16_t character = 0;
    Kst::CUnicodeString text;
    const auto recognizeCurrency = [&](const CSRect& rect) {
        return RecognizeCurrencySymbol(rect, false, page.Ptr(), recognizer.Ptr(), confidence, character, &text);
    };
    EXPECT_FALSE(recognizeCurrency({20, 20, 40, 40}));
    // The recognizer gets the rectangle with a margin of 10 on each side.
    EXPECT_EQ(recognizer->Rect, CSRect(10, 10, 50, 50));
    EXPECT_TRUE(text.IsEmpty());
    // Without a match the confidence keeps its earlier value.
    EXPECT_EQ(confidence, -1);

    // "$." is no single symbol, so the dollar sign of the second variant is taken with its
    // confidence of 40, ahead of the euro sign at 30.
    recognizer->Variants = {{{u"$.", u"-"}, 50}, {{u"S", u"$"}, 40}, {{u"\u20AC"}, 30}};
    EXPECT_TRUE(recognizeCurrency({395, 5, 399, 12}));
    // The margin would reach from -5 to 22 vertically and up to 409 horizontally. It is clipped to
    // the page of 400 by 300.
    EXPECT_EQ(recognizer->Rect, CSRect(385, 0, 400, 22));
    EXPECT_EQ(confidence, 40);
    EXPECT_EQ(character, u'$');
    EXPECT_EQ(text,
        u"Confidence: 50 Interpretations: '$.' '-' \r\n"
        u"Confidence: 40 Interpretations: 'S' '$' \r\n"
        u"Confidence: 30 Interpretations: '\u20AC' \r\n");
    // The dash stands in the first variant, hence the 50 below. The text output may be null.
    EXPECT_TRUE(RecognizeDashSymbol({0, 0, 9, 9}, false, page.Ptr(), recognizer.Ptr(), confidence, nullptr));
    EXPECT_EQ(confidence, 50);

    EXPECT_TRUE(Support::IsInternalError([&] { recognizeCurrency({420, 20, 440, 40}); })); // outside the image
    EXPECT_TRUE(Support::IsInternalError([&] {
        RecognizeDashSymbol({0, 0, 9, 9}, false, page.Ptr(), nullptr, confidence, nullptr);
    }));
}
