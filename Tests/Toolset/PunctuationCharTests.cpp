/*
 * Pins down the exact set of punctuation characters by asking about every 16-bit code.
 */
#include <PunctuationChar.h>

#include <gtest/gtest.h>
#include <string>

using namespace Folian;

TEST(PunctuationChar, IsOneOfSmallMarks) {
    std::u16string found;
    // The counter is an int because a char16_t would wrap from 0xFFFF to 0 and the loop would
    // never end.
    for (int code = 0; code <= 0xFFFF; code++) {
        if (IsPunctuationChar(static_cast<char16_t>(code)))
            found += static_cast<char16_t>(code);
    }
    EXPECT_EQ(found,
        u"!\"',-.?^_`\u00A1\u00B2\u00B3\u00B4\u00B7\u00B9\u00BA\u00BF"
        u"\u2010\u2011\u2012\u2013\u2014\u2015\u2018\u2019\u201A\u201B\u201C\u201D\u201E\u201F\u2022\u2024\u2025\u2026"
        u"\u2027\u2032\u2033\u2034\u2035\u2036\u2037\u203E\u2043\u3002");
}
