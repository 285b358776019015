/*
 * Recognizes the markers that open list items and footnotes by trying decorations around a value.
 * Parse goes through the decorations of a parser in order; for each one it matches the prefix,
 * lets the virtual parseValue read the middle and then matches the suffix, so the first decoration
 * that fits wins. The tables below supply the decorations and alphabets, and the parsers at the
 * end keep references to them. The tables must stand before the parsers, because the Roman ones
 * read their alphabet while being constructed.
 */
#include "Finders/Lines/EnumerationParsers.h"

#include <Errors.h>
#include <Unicode.h>
#include <UnicodeStr.h>

#include <algorithm>
#include <climits>

namespace Folian {

namespace {

constexpr int Separator = -1; // value of the characters between the parts of a number
// There is no digit for fifty here, so writeValue spells 40 to 49 with four tens: XXXX to XXXXIX.
constexpr int MaxRomanValue = 49;
constexpr int MaxRepeatsCount = 5; // of a footnote mark

}

struct CEnumerationParser::CDecoration {
    Kst::CUnicodeString Prefix; // any one of the characters; empty: none
    Kst::CUnicodeString Suffix;

    CDecoration(const char16_t* prefixNames, const char16_t* suffixNames)
        : Prefix(Charvo::Unicode::CreateStringFromNames(prefixNames)),
          Suffix(Charvo::Unicode::CreateStringFromNames(suffixNames)) {}
};

struct CEnumerationParser::CSymbol {
    int Value;
    // What Normalize writes into the text and what IsApplicableToAlphabet looks for; the
    // look-alikes serve recognition only.
    char16_t Character;
    Kst::CUnicodeSet Characters; // with those that look like it

    // The first name is the character itself.
    CSymbol(int value, const char16_t* names)
        : Value(value),
          Character(Charvo::Unicode::CreateStringFromNames(names)[0]),
          Characters(Charvo::Unicode::CreateSetFromNames(names)) {}
};

namespace {

using CAlphabet = Kst::CArray<CEnumerationParser::CSymbol>;
using CDecorations = Kst::CArray<CEnumerationParser::CDecoration>;

// Gives the symbols consecutive values in the order of the list, so inserting one shifts all that
// follow. The separators share one symbol at the end.
CAlphabet enumerate(
    int firstValue, std::initializer_list<const char16_t*> symbols, const char16_t* separators = nullptr) {
    CAlphabet alphabet;
    for (const char16_t* const names : symbols)
        alphabet.Add({firstValue++, names});
    if (separators != nullptr)
        alphabet.Add({Separator, separators});
    return alphabet;
}

// Letters within these sets count as digits: "lO." is read as 10 and followed by a suffix.
const CAlphabet decimalDigits = enumerate(0,
    {u"0 O o _о _О", u"1 I l _I i _i", u"2", u"3 _З _з _э _Э", u"4 _ч _Ч", u"5 S", u"6 _б &", u"7", u"8", u"9"},
    u". ,");

// The last character is worth 10 by itself.
const CAlphabet circledNumbers = enumerate(
    1, {u"0x2460", u"0x2461", u"0x2462", u"0x2463", u"0x2464", u"0x2465", u"0x2466", u"0x2467", u"0x2468", u"0x2469"});

const CAlphabet lowerLatinLetters = enumerate(1,
    {u"a _а", u"b _ь _Ь _ъ _Ъ", u"c _с", u"d", u"e _е", u"f", u"g", u"h", u"i _i", u"j", u"k _к", u"l 1 I", u"m", u"n",
        u"o _о", u"p _р", u"q", u"r", u"s", u"t", u"u", u"v", u"w", u"x _х", u"y _у", u"z"});

const CAlphabet upperLatinLetters = enumerate(1,
    {u"A _А", u"B _В", u"C _С", u"D", u"E _Е", u"F", u"G", u"H _Н", u"I 1 _I", u"J", u"K _К", u"L", u"M _М", u"N",
        u"O _О 0", u"P _Р", u"Q", u"R", u"S", u"T _Т", u"U", u"V", u"W", u"X _Х", u"Y", u"Z"});

// Counted without ё and й, so that ж follows е as 7 and к follows и as 10.
const CAlphabet cyrillicLetters = enumerate(1,
    {u"_а a", u"_б 6", u"_в", u"_г", u"_д", u"_е e", u"_ж", u"_з 3 _э", u"_и u", u"_к k", u"_л", u"_м", u"_н", u"_о o",
        u"_п", u"_р p", u"_с c", u"_т", u"_у y", u"_ф"});

const CAlphabet hebrewLetters =
    enumerate(1, {u"alef", u"bet", u"gimel", u"dalet", u"he", u"vav", u"zayin", u"het", u"tet"});

// The order is part of the contract: writeValue picks the digits for one, five and ten by index.
const CAlphabet lowerRomanDigits = {{1, u"i _i"}, {5, u"v"}, {10, u"x _х"}};

const CAlphabet upperRomanDigits = {{1, u"I 1 l _I"}, {5, u"V _У"}, {10, u"X _Х"}};

// The marks form a cycle of four: after the fourth one the first comes again, doubled, with value
// 5.
const CAlphabet footnoteSymbols = enumerate(1, {u"* blt blt1 black_star", u"dag", u"ddag", u"pm"});

// Prefixes and suffixes.

const CDecorations numberDecorations = {
    {u"", u""},
    {u"", u". , 0x3001 0x3002"},
    {u"", u"- --"},
    {u"", u") ] 0xFF09 0xFF3D"},
    {u"[ ( 0xFF08 0xFF3B", u") ] 0xFF09 0xFF3D"},
    {u"O ", u""},
};

// Mirrors numberDecorations entry by entry: what closes a number there stands before it here.
const CDecorations rtlNumberDecorations = {
    {u"", u""},
    {u". , 0x3001 0x3002", u""},
    {u"- --", u""},
    {u") ] 0xFF09 0xFF3D", u""},
    {u") ] 0xFF09 0xFF3D", u"[ ( 0xFF08 0xFF3B"},
    {u"", u"O "},
};

// Each entry demands a suffix, so a bare letter is no marker, while a bare number is one.
const CDecorations letterDecorations = {
    {u"", u") ] 0xFF09 0xFF3D"},
    {u"[ ( 0xFF08 0xFF3B", u") ] 0xFF09 0xFF3D"},
    {u"", u". , 0x3001 0x3002 0xFF3D"},
};

// The letter needs something in front of it here. A letter between two brackets fails at the first
// entry, as text is left over, and matches the second.
const CDecorations rtlLetterDecorations = {
    {u") ] 0xFF09 0xFF3D", u""},
    {u") ] 0xFF09 0xFF3D", u"[ ( 0xFF08 0xFF3B"},
    {u". , 0x3001 0x3002 0xFF3D", u""},
};

const CDecorations footnoteDecorations = {
    {u"", u""},
    {u"", u") ] 0xFF09 0xFF3D"},
    {u"[ ( 0xFF08 0xFF3B", u") ] 0xFF09 0xFF3D"},
};

// One empty pair is needed, because Parse tries nothing when the list of decorations is empty.
const CDecorations noDecorations = {
    {u"", u""},
};

// The index of the entry is all that tells bullets apart, so characters within one entry count as
// the same bullet. No prefix may be empty, since the value between the decorations is empty too.
const CDecorations bullets = {
    {u"blt blt1 * # black_star diamonds black_diamond_minus_white_x", u""},
    {u"- --", u""},
    {u"< white_left-pointing_triangle black_left-pointing_triangle", u""},
    {u"> white_right-pointing_triangle black_right-pointing_triangle", u""},
    {u"check_mark V Y", u""},
    {u"black_up-pointing_triangle white_up-pointing_triangle", u""},
    {u"black_down-pointing_triangle white_down-pointing_triangle", u""},
    {u"lozenge white_star", u""},
    {u"white_bullet bullseye", u""},
    {u"white_square", u""},
    {u"black_square", u""},
    {u"0x0660", u""},
};

// With no symbols to look for, IsApplicableToAlphabet holds for every page.
const CAlphabet noAlphabet;

// Whether the longer marker has such characters at this place as well.
bool fits(const Kst::CUnicodeString& characters, const Kst::CUnicodeString& ofLongMarker) {
    // An empty set demands nothing. Otherwise one common character is enough, since the sets are
    // compared and not the characters found in the text.
    return characters.IsEmpty() ||
        std::ranges::any_of(characters, [&](char16_t character) { return ofLongMarker.Find(character) >= 0; });
}

}

// Only references are kept, so both arrays must outlive the parser.
CEnumerationParser::CEnumerationParser(
    const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet, int flags)
    : decorations(decorations), alphabet(alphabet), flags(flags) {
}

// Empty text is never a marker; the test also keeps the access to the first character in parse
// valid. The order of the decorations matters, as later ones are not tried after a match.
bool CEnumerationParser::Parse(
    const Kst::CUnicodeString& text, CEnumerationMarker& marker, bool acceptSuffixedPrefix) const {
    for (int i = 0; i < decorations.Size() && !text.IsEmpty(); i++) {
        if (parse(text, i, marker, acceptSuffixedPrefix))
            return true;
    }
    return false;
}

// Works on local values and fills the marker only on success. With numberDecorations "2.3)"
// matches at index 3: the value is 3, Start moves from 0 to 2, End is 4 and IsRestarted is set.
bool CEnumerationParser::parse(
    const Kst::CUnicodeString& text, int decoration, CEnumerationMarker& marker, bool acceptSuffixedPrefix) const {
    const auto& [prefix, suffix] = decorations[decoration];
    if (!prefix.IsEmpty() && prefix.Find(text[0]) < 0)
        return false;
    const int prefixLength = prefix.IsEmpty() ? 0 : 1;
    int position = prefixLength;
    int start = prefixLength;
    int value = -1;
    if (!parseValue(text, position, start, value))
        return false;
    char16_t foundSuffix = 0;
    if (!suffix.IsEmpty()) {
        // The value may have used up the text, so the length is tested before the suffix is read.
        if (position == text.Length() || suffix.Find(text[position]) < 0)
            return false;
        foundSuffix = text[position++];
    }
    // Trailing text is accepted on request only behind a suffix and a real value; a bullet, whose
    // value is -1, never qualifies this way.
    const bool canMoreFollow =
        (flags & AllowTrailingText) != 0 || (acceptSuffixedPrefix && foundSuffix != 0 && value >= 0);
    if (position != text.Length() && !canMoreFollow)
        return false;
    // Only a value that began behind an earlier part has moved the start away from the end of the
    // prefix.
    marker = {value, start, position, decoration, start != prefixLength, foundSuffix};
    return true;
}

// Where sets overlap, the earlier symbol wins. The result may also be the separator, so callers
// that calculate with the value must test for it first.
const CEnumerationParser::CSymbol* CEnumerationParser::findSymbol(char16_t character) const {
    for (const CSymbol& symbol : alphabet) {
        if (symbol.Characters.Has(character))
            return &symbol;
    }
    return nullptr;
}

// Changes the text in place up to the first foreign character. "1O," becomes "10." and the
// position ends at 2, before the separator, which then counts as a suffix.
void CEnumerationParser::Normalize(Kst::CUnicodeString& text, int& position) const {
    bool isAfterSeparator = false;
    for (; position < text.Length(); position++) {
        const CSymbol* const symbol = findSymbol(text[position]);
        if (symbol == nullptr)
            break;
        text.SetAt(position, symbol->Character);
        isAfterSeparator = symbol->Value == Separator;
    }
    if (isAfterSeparator)
        position--;
}

// The value holds only the last part of a number. So "2.3" is followed by "2.4", with the same
// start, and "2.1" by "3.1", where both are restarted and the values are equal. The leading parts
// themselves are not compared.
bool CEnumerationParser::IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const {
    if (previous.Decoration != next.Decoration)
        return false;
    return (next.Value == previous.Value + 1 && next.Start == previous.Start) ||
        (previous.IsRestarted && next.IsRestarted && next.Value == previous.Value);
}

// Every symbol must occur on the page by its own character; a look-alike does not help. For
// decimal digits this includes the separator.
bool CEnumerationParser::IsApplicableToAlphabet(const Kst::CUnicodeSet& characters) const {
    return (flags & UseWithAnyAlphabet) != 0 ||
        std::ranges::all_of(alphabet, [&](const CSymbol& symbol) { return characters.Has(symbol.Character); });
}

// A marker with both prefix and suffix is closed, so nothing can have been added to it: "(1)" is
// never the beginning of "(12)". Otherwise the open side decides in isWrittenLonger where the
// digits may grow.
bool CEnumerationParser::IsValueExtension(int value, int decoration, int longValue, int longDecoration) const {
    Kst::Check(decoration >= 0 && decoration < decorations.Size());
    Kst::Check(longDecoration >= 0 && longDecoration < decorations.Size());
    const auto& [prefix, suffix] = decorations[decoration];
    const auto& [longPrefix, longSuffix] = decorations[longDecoration];
    return fits(prefix, longPrefix) && fits(suffix, longSuffix) && (prefix.IsEmpty() || suffix.IsEmpty()) &&
        isWrittenLonger(value, decorations[decoration], longValue);
}

// Reads a decimal number, or the last part of one with separators: in "2.3" the 3 starts afresh,
// start becomes 2 and the value 3. Fails when no character was read or the number exceeds an int.
bool CEnumerationParser::parseValue(const Kst::CUnicodeString& text, int& position, int& start, int& value) const {
    const int first = position;
    bool isAfterSeparator = false;
    long long number = 0;
    for (; position < text.Length(); position++) {
        const CSymbol* const symbol = findSymbol(text[position]);
        if (symbol == nullptr)
            break;
        if (symbol->Value == Separator) {
            // A separator can neither begin a number nor follow a zero: reading "0.5" ends behind
            // the 0.
            if (number == 0)
                break;
            isAfterSeparator = true;
            continue;
        }
        // The new part begins only when a digit follows, so that a separator at the end leaves the
        // number intact.
        if (isAfterSeparator) {
            start = position;
            number = 0;
            isAfterSeparator = false;
        }
        number = number * 10 + symbol->Value;
        // Tested after each digit, so the product above stays far within the range of long long.
        if (number > INT_MAX)
            return false;
    }
    // Gives the last separator back. In "12." the position returns to 2, where parse can match the
    // period as a suffix.
    if (isAfterSeparator)
        position--;
    value = static_cast<int>(number);
    return position > first;
}

// A suffix fixes the end of the value and a prefix its beginning. With a suffix only, 2 extends to
// 12, but 1 does not; with a prefix only it is the reverse. With neither, the digits may stand
// anywhere. Equal values pass as well.
bool CEnumerationParser::isWrittenLonger(int value, const CDecoration& decoration, int longValue) const {
    if ((flags & CheckValueExtension) == 0)
        return false;
    const Kst::CUnicodeString text = writeValue(value);
    const Kst::CUnicodeString longText = writeValue(longValue);
    if (text.Length() > longText.Length())
        return false;
    const int place = longText.Find(text, decoration.Suffix.IsEmpty() ? 0 : longText.Length() - text.Length());
    return place == 0 || (place > 0 && decoration.Prefix.IsEmpty());
}

// The spelling that isWrittenLonger compares; overridden where values are not written in decimal
// digits.
Kst::CUnicodeString CEnumerationParser::writeValue(int value) const {
    return Kst::UnicodeStr(value);
}

CRomeEnumerationParser::CRomeEnumerationParser(
    const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet)
    : CEnumerationParser(decorations, alphabet, CheckValueExtension) {
    Kst::Check(alphabet.Size() == 3 && alphabet[0].Value == 1 && alphabet[1].Value == 5 && alphabet[2].Value == 10);
}

// Adds up the digits and then demands the spelling that writeValue gives. "XIV" runs through 10,
// 11 and 14 and passes; "IIX" also adds up, to 10, but is not "X" and fails. The start stays, so
// Roman numbers are never restarted.
bool CRomeEnumerationParser::parseValue(
    const Kst::CUnicodeString& text, int& position, int& /*start*/, int& value) const {
    Kst::CUnicodeString spelling;
    int number = 0;
    int previousValue = 0;
    for (; position < text.Length() && number <= MaxRomanValue; position++) {
        const CSymbol* const symbol = findSymbol(text[position]);
        if (symbol == nullptr)
            break;
        // Collects the main characters instead of those in the text, so that "1V" is compared as
        // "IV".
        spelling += symbol->Character;
        // A smaller value before a larger one was to be subtracted.
        number += symbol->Value - (previousValue < symbol->Value ? 2 * previousValue : 0);
        previousValue = symbol->Value;
    }
    value = number;
    // The range is tested first, because writeValue accepts nothing above the maximum.
    return number >= 1 && number <= MaxRomanValue && spelling == writeValue(number);
}

// Expects 0 to 49. The entries of Units are indexes into the alphabet: 14 gives one ten and "01",
// which is XIV.
Kst::CUnicodeString CRomeEnumerationParser::writeValue(int value) const {
    Kst::Check(value <= MaxRomanValue);
    static constexpr const char* Units[] = {"", "0", "00", "000", "01", "1", "10", "100", "1000", "02"};
    Kst::CUnicodeString result;
    for (int tens = value / 10; tens > 0; tens--)
        result += alphabet[2].Character;
    for (const char* unit = Units[value % 10]; *unit != 0; unit++)
        result += alphabet[*unit - '0'].Character;
    return result;
}

CAsteriskParser::CAsteriskParser(
    const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet, bool isCounting)
    : CEnumerationParser(decorations, alphabet), isCounting(isCounting) {
}

// Follows the cycle of marks: the fourth mark has value 4 and the doubled first one 5. Unlike in
// the base class, equal values never follow each other.
bool CAsteriskParser::IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const {
    return next.Decoration == previous.Decoration && next.Value == previous.Value + 1;
}

bool CAsteriskParser::parseValue(const Kst::CUnicodeString& text, int& position, int& /*start*/, int& value) const {
    const CSymbol* const symbol = position < text.Length() ? findSymbol(text[position]) : nullptr;
    if (symbol == nullptr || (isCounting && symbol->Value != 1))
        return false;
    const int first = position;
    // Only the same mark or its look-alikes continue the run; another mark ends it.
    while (position < text.Length() && symbol->Characters.Has(text[position]))
        position++;
    const int count = position - first;
    // Each repetition adds a full cycle: the second mark written twice gives 2 + 1 * 4 = 6. When
    // counting, two asterisks give 2.
    value = isCounting ? count : symbol->Value + (count - 1) * alphabet.Size();
    // A longer run is refused as a whole, not cut to its first five marks.
    return count <= MaxRepeatsCount;
}

// Values of the same mark differ by multiples of four: 1 and 5 do, 2 and 5 do not. The flag
// CheckValueExtension plays no part here.
bool CAsteriskParser::isWrittenLonger(int value, const CDecoration& /*decoration*/, int longValue) const {
    return value < longValue && (isCounting || (longValue - value) % alphabet.Size() == 0);
}

CBulletParser::CBulletParser(const Kst::CArray<CDecoration>& decorations)
    : CEnumerationParser(decorations, noAlphabet) {
}

// Bullets have no order, so any bullet from the same decoration entry continues the list.
bool CBulletParser::IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const {
    Kst::Check(previous.Value == -1 && next.Value == -1);
    return previous.Decoration == next.Decoration;
}

// Succeeds without moving the position, which leaves the recognition to the prefix. The bullet
// must then be the whole text.
bool CBulletParser::parseValue(
    const Kst::CUnicodeString& /*text*/, int& /*position*/, int& /*start*/, int& value) const {
    value = -1;
    return true;
}

bool CBulletParser::isWrittenLonger(int /*value*/, const CDecoration& /*decoration*/, int /*longValue*/) const {
    return false;
}

const CEnumerationParser DecimalParser(numberDecorations, decimalDigits, CEnumerationParser::CheckValueExtension);
const CEnumerationParser RtlDecimalParser(rtlNumberDecorations, decimalDigits, CEnumerationParser::CheckValueExtension);
const CEnumerationParser RtlHebrewParser(rtlLetterDecorations, hebrewLetters);
const CEnumerationParser HebrewParser(letterDecorations, hebrewLetters);
// Text may follow directly, without any suffix, and the page alphabet need not contain the circled
// characters.
const CEnumerationParser CircledNumberParser(
    noDecorations, circledNumbers, CEnumerationParser::AllowTrailingText | CEnumerationParser::UseWithAnyAlphabet);
const CEnumerationParser LowerLatinParser(letterDecorations, lowerLatinLetters);
const CEnumerationParser UpperLatinParser(letterDecorations, upperLatinLetters);
const CEnumerationParser CyrillicParser(letterDecorations, cyrillicLetters);
const CBulletParser BulletParser(bullets);
// The same text can suit several parsers: "i)" is 1 here and 9 for LowerLatinParser.
const CRomeEnumerationParser LowerRomanParser(numberDecorations, lowerRomanDigits);
const CRomeEnumerationParser UpperRomanParser(numberDecorations, upperRomanDigits);
// Both parsers share their tables but not their values: "**" is 5 for the first and 2 for the
// second.
const CAsteriskParser FootnoteSymbolParser(footnoteDecorations, footnoteSymbols, false);
const CAsteriskParser AsteriskCountParser(footnoteDecorations, footnoteSymbols, true);

}
