#pragma once
#include "UnicodeSet.h"

// Classes of characters, as Unicode 14.0 divides them, within U+0000 to U+FFFF.
namespace Charvo::LettersSets {

extern const Kst::CUnicodeSet CurrencySymbols;
extern const Kst::CUnicodeSet DashPunctuationMarks;
extern const Kst::CUnicodeSet DecimalNumerals;
extern const Kst::CUnicodeSet LetterNumerals; // Roman numerals and the like
extern const Kst::CUnicodeSet OtherNumerals; // fractions, circled and raised digits
extern const Kst::CUnicodeSet SpaceSeparators;
extern const Kst::CUnicodeSet OtherPunctuationMarks;
extern const Kst::CUnicodeSet Letters;

inline bool IsNumeral(char16_t character) { // of any kind
    return DecimalNumerals.Has(character) || LetterNumerals.Has(character) || OtherNumerals.Has(character);
}

bool HasLetters(const Kst::CUnicodeString& text);

}

// Characters by name, for lists in the code that name what cannot be typed or would be mistaken: "1 _I check_mark".
// Names are separated by spaces. A name is
//     one character                       itself
//     0xHHHH                              the character of this code
//     _ and a letter                      the Cyrillic letter, where a Latin one looks the same
//     --                                  the en dash; in a set the em dash besides
//     blt, dag, black_star, alef ...      see Unicode.cpp
// An unknown name is an internal error.
namespace Charvo::Unicode {

const Kst::CUnicodeSet& GetDigits(); // DecimalNumerals
const Kst::CUnicodeSet& GetLetters(); // Letters

Kst::CUnicodeSet CreateSetFromNames(const char16_t* names);
Kst::CUnicodeString CreateStringFromNames(const char16_t* names); // keeps order and repeats
char16_t GetSymbol(const char16_t* name);

}
