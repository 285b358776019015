/*
 * Checks the set of 16-bit units, the ready-made sets of letter categories, and the small language
 * of names from which strings and sets of characters are built. Sets are measured by trying each
 * possible unit, so their sizes are compared exactly and a single wrong entry in a category is
 * noticed.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <Unicode.h>
#include <UnicodeStr.h>

using Charvo::Unicode::CreateSetFromNames;
using Charvo::Unicode::CreateStringFromNames;
using Charvo::Unicode::GetSymbol;
using Kst::CUnicodeSet;

namespace {

int count(const CUnicodeSet& set) {
    int result = 0;
    // The counter is an int because a char16_t would wrap from 0xFFFF to 0 and the loop would
    // never end.
    for (int character = 0; character <= 0xFFFF; character++)
        result += set.Has(static_cast<char16_t>(character)) ? 1 : 0;
    return result;
}

}

TEST(UnicodeSet, HoldsWhatWasAdded) {
    CUnicodeSet set(u"az\x3FF\x400\xFFFF");
    EXPECT_TRUE(set.Has(u'a') && set.Has(0x3FF) && set.Has(0x400) && set.Has(0xFFFF));
    EXPECT_EQ(count(set), 5);

    CUnicodeSet copy = set;
    copy.Add(u'b');
    EXPECT_FALSE(set.Has(u'b'));
    EXPECT_TRUE(copy.Intersects(set));
    EXPECT_FALSE(CUnicodeSet(u"c").Intersects(set));
    EXPECT_TRUE(CUnicodeSet().IsEmpty());

    set |= CUnicodeSet(u"bc");
    // Both b and c are new: the earlier b went only into the copy, so 5 + 2 = 7.
    EXPECT_EQ(count(set), 7);
}

TEST(UnicodeSet, CodeBeyondOneUnitNeedsBoth) {
    // The character is stored as its two surrogates, D83D and DE00, and HasCode asks for both. A
    // surrogate given as a code of its own is looked up as a single unit.
    const CUnicodeSet both(u"\U0001F600");
    CUnicodeSet half;
    half.Add(0xD83D);
    EXPECT_TRUE(both.HasCode(0x1F600));
    EXPECT_FALSE(half.HasCode(0x1F600));
    EXPECT_TRUE(half.HasCode(0xD83D));
}

TEST(UnicodeLetters, SizesOfTheCategories) {
    using namespace Charvo::LettersSets;
    const struct {
        const CUnicodeSet& Set;
        int Size;
        char16_t Member;
        char16_t Stranger;
    } cases[] = {
        {CurrencySymbols, 57, 0x20AC, u'%'},
        {DashPunctuationMarks, 25, 0x2014, u'_'},
        {DecimalNumerals, 370, 0x669, 0xB2},
        {LetterNumerals, 65, 0x2167, u'I'},
        {OtherNumerals, 300, 0xBD, u'1'},
        {SpaceSeparators, 17, 0xA0, u'\t'},
        {OtherPunctuationMarks, 412, u'!', u'('},
        {Letters, 48965, 0x4E00, 0xD800},
    };
    for (const auto& item : cases) {
        EXPECT_EQ(count(item.Set), item.Size);
        EXPECT_TRUE(item.Set.Has(item.Member)) << item.Size;
        EXPECT_FALSE(item.Set.Has(item.Stranger)) << item.Size;
    }
}

TEST(UnicodeNames, NamedCharacters) {
    // Names are parted by any number of spaces. A single character, even "_" or "0", stands for
    // itself, 0x introduces a hexadecimal code, and an underscore before a letter gives a Cyrillic
    // one, so "_I" becomes U+0406.
    const struct {
        const char16_t* Names;
        const char16_t* Expected;
    } cases[] = {
        {u"", u""},
        {u"  a  b a ", u"aba"},
        {u"0x2460 0xFF3D 0 _", u"\u2460\uFF3D0_"},
        {u"_\u0430 _\u0417 _I _i", u"\u0430\u0417\u0406\u0456"},
        {u"- -- blt blt1 *", u"-\u2013\u2022\u25CF*"},
        {u"dag ddag pm diamonds lozenge", u"\u2020\u2021\u00B1\u2666\u25CA"},
        {u"alef tet", u"\u05D0\u05D8"},
        {u"white_left-pointing_triangle black_down-pointing_triangle", u"\u25C1\u25BC"},
    };
    for (const auto& item : cases)
        EXPECT_TRUE(CreateStringFromNames(item.Names) == item.Expected) << Kst::CUtfConverter::ToUtf8(item.Names);
    // GetSymbol ignores surrounding spaces but wants exactly one name; two or none are errors, as
    // tested below.
    EXPECT_EQ(GetSymbol(u" check_mark "), 0x2713);
}

TEST(UnicodeNames, OnlyTheNamedDashBringsBothIntoASet) {
    // The hyphen counts once and "--" brings both U+2013 and U+2014, which makes 3. In a string
    // the same name gives U+2013 alone.
    EXPECT_EQ(count(CreateSetFromNames(u"- --")), 3);
    EXPECT_TRUE(CreateSetFromNames(u"--").Has(0x2014));
    EXPECT_FALSE(CreateSetFromNames(u"0x2013").Has(0x2014));
    EXPECT_TRUE(CreateSetFromNames(u"").IsEmpty());
}

TEST(UnicodeNames, UnknownNamesAreInternalErrors) {
    // One unknown name spoils the whole list. A tab does not part names, a Latin "a" after an
    // underscore is not accepted, and neither is the two-digit code 0x24.
    for (const char16_t* names : {u"star", u"a black_stars", u"_a", u"0x24", u"0xZZZZ", u"a\tb"})
        EXPECT_TRUE(Support::IsInternalError([names] { CreateStringFromNames(names); }))
            << Kst::CUtfConverter::ToUtf8(names);
    EXPECT_TRUE(Support::IsInternalError([] { GetSymbol(u"a b"); }));
    EXPECT_TRUE(Support::IsInternalError([] { GetSymbol(u""); }));
}
