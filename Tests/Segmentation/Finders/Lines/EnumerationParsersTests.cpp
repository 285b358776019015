/*
 * Checks the parsers that read list and footnote markers, each for its own kind of numbering.
 * Parse turns a text into a CEnumerationMarker with a value, its position and a code for the
 * decoration around it; IsNextMarker and IsValueExtension then compare markers by these fields.
 * Both comparisons make sense only for markers of one parser, since the decoration codes differ
 * from parser to parser. The last test covers the repair of misread characters and the choice of
 * parsers by alphabet.
 */
#include "Finders/Lines/EnumerationParsers.h"

#include <gtest/gtest.h>
#include <Support/Exceptions.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

// A failed expectation does not stop the test, so the marker is returned even when the text was
// refused.
CEnumerationMarker read(const CEnumerationParser& parser, const char16_t* text) {
    CEnumerationMarker marker;
    EXPECT_TRUE(parser.Parse(text, marker)) << Kst::CUtfConverter::ToUtf8(text);
    return marker;
}

}

TEST(EnumerationParsers, ReadsMarkers) {
    // Start is the index where the value begins, so "2.3" has 2, as only the part after the last
    // inner period is the value. Decoration codes belong to their parser: for DecimalParser 1 is a
    // period, 2 a dash, 3 a closing bracket and 4 a pair of brackets, while "Z." has code 2 with
    // UpperLatinParser. Footnote symbols run in rounds of four: one asterisk is 1 and two are 5,
    // one dagger is 2 and two are 6. Bullets have no number and carry -1, with Start behind the
    // sign.
    const struct {
        const CEnumerationParser& Parser;
        const char16_t* Text;
        int Value; // 0: no marker
        int Start = 0;
        int Decoration = 0;
        bool IsRestarted = false;
    } cases[] = {
        {DecimalParser, u"12.", 12, 0, 1},
        {DecimalParser, u"(3)", 3, 1, 4},
        {DecimalParser, u"2.3", 3, 2, 0, true},
        {DecimalParser, u"2.3.", 3, 2, 1, true},
        {DecimalParser, u"lO)", 10, 0, 3}, // read wrongly
        {DecimalParser, u"7\u2013", 7, 0, 2},
        {DecimalParser, u"7a", 0},
        {DecimalParser, u".5", 0},
        {DecimalParser, u"", 0},
        {DecimalParser, u"2147483647", 2147483647},
        {DecimalParser, u"2147483648", 0},
        {DecimalParser, u"99999999999999999999999999.1", 0},
        {RtlDecimalParser, u".12", 12, 1, 1},
        {RtlHebrewParser, u")\u05D2", 3, 1, 0},
        {HebrewParser, u"\u05D2)", 3, 0, 0},
        {LowerLatinParser, u"(c)", 3, 1, 1},
        {LowerLatinParser, u"\u0441)", 3}, // a Cyrillic letter
        {LowerLatinParser, u"c", 0},
        {UpperLatinParser, u"Z.", 26, 0, 2},
        {CyrillicParser, u"\u0444)", 20},
        {CircledNumberParser, u"\u2461 apples", 2},
        {DecimalParser, u"2) apples", 0},
        {UpperRomanParser, u"XIV)", 14, 0, 3},
        {UpperRomanParser, u"XXXXIX", 49},
        {UpperRomanParser, u"XXXXX", 0},
        {UpperRomanParser, u"IIII)", 0},
        {UpperRomanParser, u"XL)", 0},
        {UpperRomanParser, u"IVI", 0},
        {LowerRomanParser, u"viii.", 8, 0, 1},
        {FootnoteSymbolParser, u"*", 1},
        {FootnoteSymbolParser, u"**)", 5, 0, 1},
        {FootnoteSymbolParser, u"\u2020", 2},
        {FootnoteSymbolParser, u"\u2020\u2020", 6},
        {FootnoteSymbolParser, u"******", 0},
        {AsteriskCountParser, u"**", 2},
        {AsteriskCountParser, u"\u2020", 0},
        {BulletParser, u"\u2022", -1, 1, 0},
        {BulletParser, u"-", -1, 1, 1},
        {BulletParser, u"--", 0},
    };
    for (const auto& c : cases) {
        const std::string name = Kst::CUtfConverter::ToUtf8(c.Text);
        CEnumerationMarker marker;
        // This has to be an ASSERT, because the fields compared below mean something only after a
        // successful parse.
        ASSERT_EQ(c.Parser.Parse(c.Text, marker), c.Value != 0) << name;
        if (c.Value == 0)
            continue;
        EXPECT_EQ(marker.Value, c.Value) << name;
        EXPECT_EQ(marker.Start, c.Start) << name;
        EXPECT_EQ(marker.Decoration, c.Decoration) << name;
        EXPECT_EQ(marker.IsRestarted, c.IsRestarted) << name;
    }
    const CEnumerationMarker marker = read(DecimalParser, u"12.");
    // End lies behind the suffix: "12." is three characters long, so it is 3, not 2.
    EXPECT_EQ(marker.End, 3);
    EXPECT_EQ(marker.Suffix, u'.');
}

TEST(EnumerationParsers, TextMayFollowAClosedValue) {
    CEnumerationMarker marker;
    // The third argument allows text after the marker, but only if a suffix closes the value: "2)"
    // is cut off at index 2, while "2 apples" and "- apples" are refused.
    EXPECT_TRUE(DecimalParser.Parse(u"2) apples", marker, true));
    EXPECT_EQ(marker.End, 2);
    EXPECT_FALSE(DecimalParser.Parse(u"2 apples", marker, true));
    EXPECT_FALSE(BulletParser.Parse(u"- apples", marker, true));
    // The two refused texts have left the marker as the first call filled it.
    EXPECT_EQ(marker.End, 2);
}

TEST(EnumerationParsers, TellsNextMarkers) {
    // The next marker needs the same decoration, a value one higher and the same start. "9.3" and
    // "10.4" fail because their values start at 2 and 3. "10.1" may follow "9.1" in spite of that,
    // since its numbering begins again at 1. Bullets do not count up, so there an equal decoration
    // is enough.
    const struct {
        const CEnumerationParser& Parser;
        const char16_t* Previous;
        const char16_t* Next;
        bool IsNext;
    } cases[] = {
        {DecimalParser, u"3)", u"4)", true},
        {DecimalParser, u"3)", u"4.", false},
        {DecimalParser, u"3)", u"5)", false},
        {DecimalParser, u"9)", u"10)", true},
        {DecimalParser, u"1.3", u"1.4", true},
        {DecimalParser, u"9.3", u"10.4", false}, // starts elsewhere
        {DecimalParser, u"9.1", u"10.1", true},
        {DecimalParser, u"1", u"1", false},
        {UpperRomanParser, u"IX.", u"X.", true},
        {FootnoteSymbolParser, u"*", u"\u2020", true},
        {AsteriskCountParser, u"*", u"**", true},
        {BulletParser, u"\u2022", u"*", true},
        {BulletParser, u"\u2022", u"-", false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.Parser.IsNextMarker(read(c.Parser, c.Previous), read(c.Parser, c.Next)), c.IsNext)
            << Kst::CUtfConverter::ToUtf8(c.Previous) << " " << Kst::CUtfConverter::ToUtf8(c.Next);
    }
    // A marker of another parser is a mistake of the caller and raises an internal error instead
    // of giving false.
    EXPECT_TRUE(Support::IsInternalError(
        [] { BulletParser.IsNextMarker(read(DecimalParser, u"1"), read(BulletParser, u"-")); }));
}

TEST(EnumerationParsers, TellsValuesWrittenLonger) {
    // Asks whether the longer value could be the shorter one with characters lost. Without a
    // decoration they may be lost at either end, so both "1" and "2" fit "12)". A suffix fixes the
    // end, so "2)" fits and "1)" does not; for right-to-left numbers the decoration stands in
    // front, and ".1" fits ".12" by its beginning.
    const struct {
        const CEnumerationParser& Parser;
        const char16_t* Short;
        const char16_t* Long;
        bool IsExtension;
    } cases[] = {
        {DecimalParser, u"2", u"12)", true},
        {DecimalParser, u"2)", u"12)", true}, // at the end, as a suffix follows
        {DecimalParser, u"1)", u"12)", false},
        {DecimalParser, u"1", u"12)", true},
        {DecimalParser, u"1)", u"21.", false}, // other suffixes
        {DecimalParser, u"12", u"1", false},
        {DecimalParser, u"(2)", u"(12)", false}, // closed on both sides
        {RtlDecimalParser, u".1", u".12", true},
        {RtlDecimalParser, u".2", u".12", false},
        {UpperRomanParser, u"IV", u"XIV", true},
        {UpperRomanParser, u"VI", u"IV", false},
        {LowerLatinParser, u"a)", u"aa)", false}, // not asked of letters
        {FootnoteSymbolParser, u"\u2020", u"\u2020\u2020", true},
        {FootnoteSymbolParser, u"\u2020", u"**", false},
        {AsteriskCountParser, u"*", u"***", true},
        {BulletParser, u"-", u"-", false},
    };
    for (const auto& c : cases) {
        const CEnumerationMarker first = read(c.Parser, c.Short);
        const CEnumerationMarker second = read(c.Parser, c.Long);
        EXPECT_EQ(
            c.Parser.IsValueExtension(first.Value, first.Decoration, second.Value, second.Decoration), c.IsExtension)
            << Kst::CUtfConverter::ToUtf8(c.Short) << " " << Kst::CUtfConverter::ToUtf8(c.Long);
    }
    // DecimalParser has no decoration 6, and an unknown code is an error rather than a mismatch.
    EXPECT_TRUE(Support::IsInternalError([] { DecimalParser.IsValueExtension(1, 6, 12, 0); }));
}

TEST(EnumerationParsers, NormalizesAndKnowsAlphabets) {
    Kst::CUnicodeString text = u"(lO,S,x";
    int position = 1;
    // Both arguments are changed. Letters that look like digits become digits and commas become
    // periods; the position moves from the start of the value to the end of "10.5", at index 5,
    // before the second period.
    DecimalParser.Normalize(text, position);
    EXPECT_TRUE(text == u"(10.5.x");
    EXPECT_EQ(position, 5);

    const Kst::CUnicodeSet latin(u"abcdefghijklmnopqrstuvwxyz");
    EXPECT_TRUE(LowerLatinParser.IsApplicableToAlphabet(latin));
    EXPECT_FALSE(UpperLatinParser.IsApplicableToAlphabet(latin));
    // Circled numbers and bullets fit an alphabet that contains none of their signs, unlike the
    // capital letters above.
    EXPECT_TRUE(CircledNumberParser.IsApplicableToAlphabet(latin));
    EXPECT_TRUE(BulletParser.IsApplicableToAlphabet(latin));
}
