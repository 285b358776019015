/*
 * Covers the string class and its UTF-8 converter: independent copies, the closing zero, searching
 * and cutting, reading and writing of values, and parameter substitution. Failed reads must leave
 * the target variable as it was, which the tests see by presetting it. Two tests concern lifetime
 * and sharing: texts must survive the heap that was current when they were made, and copies may be
 * changed in several threads.
 */
#include <climits>
#include <gtest/gtest.h>
#include <MemoryManagers.h>
#include <Rational.h>
#include <Rect.h>
#include <string>
#include <thread>
#include <UnicodeStr.h>
#include <vector>

using Kst::CUnicodeString;
using Kst::CUtfConverter;
using Kst::UnicodeStr;

TEST(UnicodeString, ChangingOneCopyLeavesTheOthers) {
    CUnicodeString first = u"abc";
    CUnicodeString second = first;
    second.SetAt(1, u'X');
    CUnicodeString third = first;
    third += u"def";
    EXPECT_TRUE(first == u"abc");
    EXPECT_TRUE(second == u"aXc");
    EXPECT_TRUE(third == u"abcdef");
    // Ptr gives a zero-terminated text, so the unit after the last one must be readable and zero.
    EXPECT_EQ(third.Ptr()[6], u'\0');
}

TEST(UnicodeString, IsClosedByAZeroInUsedMemory) {
    for (int length = 1; length < 40; length++) {
        const std::u16string longer(length + 1, u'x');
        // This temporary fills a block with x and frees it at once. If the next string gets the
        // same memory, a forgotten closing zero shows up as an x instead of passing by luck.
        CUnicodeString(longer.c_str());
        const CUnicodeString text(std::string(length, 'a').c_str());
        EXPECT_EQ(text.Ptr()[length], u'\0') << length;
    }
}

TEST(UnicodeString, AppendsParts) {
    CUnicodeString text;
    for (int i = 0; i < 1000; i++)
        text += static_cast<char16_t>(u'a' + i % 26);
    EXPECT_EQ(text.Length(), 1000);
    EXPECT_EQ(text[999], u'a' + 999 % 26);

    CUnicodeString twice = u"ab";
    twice += twice;
    // Both appends read from the string's own buffer, which may be replaced while growing, so the
    // old one must last until the units are copied. The first gives "abab", the second adds "bab".
    twice += twice.Ptr() + 1;
    EXPECT_TRUE(twice == u"ababbab");
    EXPECT_TRUE(CUnicodeString(u"a") + u"" + CUnicodeString("b") == u"ab");
}

TEST(UnicodeString, ComparesByUnitsAndShorterFirst) {
    // Listed in ascending order of 16-bit units. The surrogate D83D therefore comes before FF21,
    // although the characters it helps to encode have higher codes.
    const CUnicodeString ordered[] = {u"", u"A", u"AB", u"B", u"a", u"\xD83D", u"\xFF21"};
    for (const CUnicodeString& left : ordered) {
        for (const CUnicodeString& right : ordered) {
            // Both references point into the same array, so comparing addresses gives the expected
            // order.
            EXPECT_EQ(left < right, &left < &right);
            EXPECT_EQ(left == right, &left == &right);
        }
    }
    EXPECT_EQ(CUnicodeString(u"Table").CompareNoCase(u"tABLE"), 0);
    // Only the case of ASCII letters is ignored; the two forms of A with diaeresis stay different.
    EXPECT_NE(CUnicodeString(u"\xC4").CompareNoCase(u"\xE4"), 0);
    EXPECT_LT(CUnicodeString(u"TAB").CompareNoCase(u"table"), 0);
}

TEST(UnicodeString, FindsAndCutsParts) {
    const CUnicodeString text = u"abcabc";
    EXPECT_EQ(text.Find(u"bc"), 1);
    EXPECT_EQ(text.Find(u"bc", 2), 4);
    EXPECT_EQ(text.Find(u"bc", 5), -1);
    EXPECT_EQ(text.Find(u'c', 3), 5);
    // A start beyond the end is allowed and simply finds nothing.
    EXPECT_EQ(text.Find(u'c', 100), -1);
    EXPECT_TRUE(text.Mid(2, 3) == u"cab");
    // Adding this count to the start would overflow int, so the length has to be limited first.
    EXPECT_TRUE(text.Mid(4, INT_MAX) == u"bc");
    // The range covers places -1 and 0, of which only 0 exists, so one unit remains instead of
    // two.
    EXPECT_TRUE(text.Mid(-1, 2) == u"a");
    EXPECT_TRUE(text.Mid(6, 1).IsEmpty());
    EXPECT_TRUE(text.Mid(3, -2).IsEmpty());
}

TEST(UnicodeString, ReadsWholeNumbers) {
    const struct {
        const char16_t* Text;
        int Base;
        // The value is preset to the same -77, so one comparison proves both the numbers read and
        // that a failure leaves the variable alone.
        int Expected; // -77: no number
    } cases[] = {
        {u"0", 10, 0},
        {u"-2147483648", 10, INT_MIN},
        {u"+2147483647", 10, INT_MAX},
        {u"2147483648", 10, -77},
        {u"-2147483649", 10, -77},
        {u"99999999999999999999999", 10, -77},
        {u"fF", 16, 255},
        {u"12", 2, -77},
        {u"", 10, -77},
        {u"-", 10, -77},
        {u" 1", 10, -77},
        {u"1 ", 10, -77},
        {u"1.5", 10, -77},
        {u"--1", 10, -77},
    };
    for (const auto& item : cases) {
        int value = -77;
        EXPECT_EQ(CUnicodeString(item.Text).Value(value, item.Base), item.Expected != -77);
        EXPECT_EQ(value, item.Expected) << CUtfConverter::ToUtf8(item.Text);
    }
}

TEST(UnicodeString, ReadsTruthValues) {
    bool value = false;
    EXPECT_TRUE(CUnicodeString(u"True").Value(value) && value);
    EXPECT_TRUE(CUnicodeString(u"FALSE").Value(value) && !value);
    EXPECT_TRUE(CUnicodeString(u"1").Value(value) && value);
    EXPECT_FALSE(CUnicodeString(u"yes").Value(value));
    // The refused "yes" leaves the true from the line before.
    EXPECT_TRUE(value);
}

TEST(UnicodeString, DoublesReadBackTheSame) {
    // Includes the smallest positive double, 5e-324, and values such as 1/3 whose text needs many
    // digits to give back the same bits.
    for (const double expected : {0.0, -1.5, 0.1, 1e300, 5e-324, 0.6399999856948853, 1.0 / 3}) {
        double value = -1;
        EXPECT_TRUE(UnicodeStr(expected).Value(value));
        EXPECT_EQ(value, expected);
    }
    EXPECT_TRUE(UnicodeStr(0.1) == u"0.1");
    // Texts that common C parsers accept in part or whole, such as "nan", "0x10" or the start of
    // "1.5x", are refused here, and so is a value too large for a double.
    for (const char16_t* text : {u"", u"1,5", u"nan", u"inf", u"1e999", u"1.5x", u"+-1", u"++1", u"0x10"}) {
        double value = -77;
        EXPECT_FALSE(CUnicodeString(text).Value(value)) << CUtfConverter::ToUtf8(text);
        EXPECT_EQ(value, -77);
    }
}

TEST(UnicodeString, SubstitutesInOnePass) {
    // The text put in for %0 is itself "%1" and must not be replaced again. A lone percent sign
    // and the unsupplied %2 stay as they are.
    EXPECT_TRUE(CUnicodeString(u"%0 of %1, 100%, %2 %0").SubstParam(u"%1", u"b") == u"%1 of b, 100%, %2 %1");
    EXPECT_TRUE(CUnicodeString(u"%%0%").SubstParam(u"a") == u"%a%");
    // With a single argument %1 counts as supplied but empty, so it vanishes, unlike %2 above.
    EXPECT_TRUE(CUnicodeString(u"[%1]").SubstParam(u"a") == u"[]");
}

TEST(UnicodeString, TextsOfValues) {
    EXPECT_TRUE(UnicodeStr(INT_MIN) == u"-2147483648");
    EXPECT_TRUE(UnicodeStr(255, 16) == u"ff");
    EXPECT_TRUE(UnicodeStr(false) == u"false");
    EXPECT_TRUE(UnicodeStr(Kst::rational(-6, 4)) == u"-3/2");
    EXPECT_TRUE(UnicodeStr(Kst::CRect{1, -2, 3, 4}) == u"(1, -2, 3, 4)");
}

// A private heap may be thrown away while texts made under it live on.
TEST(UnicodeString, OutlivesTheCurrentMemoryManager) {
    Kst::CHeapManager heap;
    heap.Create(1 << 16);
    CUnicodeString text;
    {
        const Kst::CMemoryManagerSwitcher switcher(&heap);
        text = u"made";
        text += u" under the heap";
        // No block was taken from the current heap, not even for the append, which is why
        // destroying it cannot harm the text.
        EXPECT_EQ(heap.GetBlockCount(), 0);
    }
    heap.Destroy(true);
    EXPECT_TRUE(text == u"made under the heap");
}

TEST(UnicodeString, CopiesMayBeUsedBySeveralThreads) {
    const CUnicodeString shared = u"shared";
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++) {
        threads.emplace_back([&shared] {
            for (int round = 0; round < 10000; round++) {
                CUnicodeString copy = shared;
                const CUnicodeString second = copy;
                // At this moment second still shares the text with copy, so the change has to go
                // to a buffer of its own. The four threads do this at once with one common source,
                // so the sharing must be counted atomically.
                copy.SetAt(0, u'S');
                EXPECT_EQ(second[0], u's');
            }
        });
    }
    // The threads refer to shared on this stack and must end before it is checked and destroyed.
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_TRUE(shared == u"shared");
}

TEST(UtfConverter, ConvertsBothWays) {
    const struct {
        const char* Utf8;
        const char16_t* Utf16;
    } cases[] = {
        {"", u""},
        {"a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80", u"a\u00E4\u20AC\U0001F600"},
        {"\xF4\x8F\xBF\xBF", u"\U0010FFFF"},
        {"a long text that is first plain and then no more: \xC2\xAB"
         "0123456789 0123456789 0123456789 0123456789 "
         "0123456789 0123456789\x7F\xC2\xBB",
            u"a long text that is first plain and then no more: \u00AB0123456789 0123456789 0123456789 0123456789 "
            u"0123456789 0123456789\u007F\u00BB"},
    };
    for (const auto& item : cases) {
        EXPECT_TRUE(CUtfConverter::FromUtf8(item.Utf8) == item.Utf16);
        EXPECT_EQ(CUtfConverter::ToUtf8(item.Utf16), item.Utf8);
    }
    // Half a surrogate pair has no UTF-8 form and becomes EF BF BD, the encoding of U+FFFD. A pair
    // in the wrong order counts as two halves.
    EXPECT_EQ(CUtfConverter::ToUtf8(u"a\xD83D"), "a\xEF\xBF\xBD");
    EXPECT_EQ(CUtfConverter::ToUtf8(u"\xDE00\xD83D"), "\xEF\xBF\xBD\xEF\xBF\xBD");
}

TEST(UtfConverter, ReplacesWhatIsNoText) {
    const struct {
        const char* Utf8;
        // Each byte of a broken sequence gets a replacement of its own, so the count equals the
        // number of bytes: F4 90 80 80 gives 4.
        int ReplacementCount;
    } cases[] = {
        {"\x80", 1}, // a follower alone
        {"\xC0\x80", 2}, // too long for its value
        {"\xE2\x82", 2}, // cut off
        {"\xED\xA0\x80", 3}, // half of a pair
        {"\xF4\x90\x80\x80", 4}, // beyond the last character
        {"\xFF", 1},
    };
    for (const auto& item : cases) {
        CUnicodeString expected;
        for (int i = 0; i < item.ReplacementCount; i++)
            expected += char16_t(0xFFFD);
        // The added letter shows that conversion resumes right after the broken bytes without
        // swallowing plain text.
        EXPECT_TRUE(CUtfConverter::FromUtf8(item.Utf8 + std::string("a")) == expected + u"a") << item.Utf8;
    }
}
