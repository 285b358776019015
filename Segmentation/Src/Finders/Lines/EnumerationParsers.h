#pragma once

#include <Array.h>
#include <UnicodeSet.h>
#include <UnicodeString.h>

namespace Folian {

// The marker of a list item, found at the start of its text.
struct CEnumerationMarker {
    int Value = -1; // -1 for bullets
    int Start = 0; // of the value
    int End = -1; // behind the whole marker
    int Decoration = 0; // index of the characters around the value
    bool IsRestarted = false; // the value is the last part of a number like "2.3"
    char16_t Suffix = 0; // 0: the decoration has none
};

// Reads the markers of one kind of list: "12.", "(a)", "iv)", a bullet. Characters that recognition takes for each
// other count as the same. The parsers are constants and stand below.
//
//     CEnumerationMarker marker;
//     if (DecimalParser.Parse(firstWord, marker)) ...
class CEnumerationParser {
public:
    struct CDecoration; // characters before and behind the value
    struct CSymbol; // a character of the alphabet with its value and those that look like it

    enum TFlag {
        CheckValueExtension = 1,
        AllowTrailingText = 2,
        UseWithAnyAlphabet = 4,
    };

    CEnumerationParser(
        const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet, int flags = 0);

    // The text must be a marker and nothing else, unless the parser allows more. `acceptSuffixedPrefix` lets any text
    // follow a value that is closed by a suffix. False leaves the marker as it is.
    bool Parse(const Kst::CUnicodeString& text, CEnumerationMarker& marker, bool acceptSuffixedPrefix = false) const;

    // From the position on, replaces characters that look like those of the alphabet by these. Ends behind the value.
    void Normalize(Kst::CUnicodeString& text, int& position) const;

    virtual bool IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const;

    // Whether a page with these characters can have such markers.
    bool IsApplicableToAlphabet(const Kst::CUnicodeSet& characters) const;

    // Whether the second marker, as it is written, is the first one with something added, as "12" is to "1".
    bool IsValueExtension(int value, int decoration, int longValue, int longDecoration) const;

protected:
    const Kst::CArray<CDecoration>& decorations;
    const Kst::CArray<CSymbol>& alphabet;

    // The first one that is or looks like the character, or null.
    const CSymbol* findSymbol(char16_t character) const;

    // Reads a value and moves the position behind it. `start` changes when the value begins later in the text.
    virtual bool parseValue(const Kst::CUnicodeString& text, int& position, int& start, int& value) const;
    virtual bool isWrittenLonger(int value, const CDecoration& decoration, int longValue) const;
    virtual Kst::CUnicodeString writeValue(int value) const;

private:
    const int flags;

    bool parse(
        const Kst::CUnicodeString& text, int decoration, CEnumerationMarker& marker, bool acceptSuffixedPrefix) const;
};

// Roman numbers up to 49.
class CRomeEnumerationParser final : public CEnumerationParser {
public:
    CRomeEnumerationParser(const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet);

private:
    bool parseValue(const Kst::CUnicodeString& text, int& position, int& start, int& value) const override;
    Kst::CUnicodeString writeValue(int value) const override;
};

// Footnote marks, each repeated up to five times: the value goes by the mark and the repetition or, when counting, is
// the number of asterisks.
class CAsteriskParser final : public CEnumerationParser {
public:
    CAsteriskParser(const Kst::CArray<CDecoration>& decorations, const Kst::CArray<CSymbol>& alphabet, bool isCounting);

    bool IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const override;

private:
    const bool isCounting;

    bool parseValue(const Kst::CUnicodeString& text, int& position, int& start, int& value) const override;
    bool isWrittenLonger(int value, const CDecoration& decoration, int longValue) const override;
};

// Bullets are decorations around nothing.
class CBulletParser final : public CEnumerationParser {
public:
    explicit CBulletParser(const Kst::CArray<CDecoration>& decorations);

    bool IsNextMarker(const CEnumerationMarker& previous, const CEnumerationMarker& next) const override;

private:
    bool parseValue(const Kst::CUnicodeString& text, int& position, int& start, int& value) const override;
    bool isWrittenLonger(int value, const CDecoration& decoration, int longValue) const override;
};

extern const CEnumerationParser DecimalParser;
extern const CEnumerationParser RtlDecimalParser;
extern const CEnumerationParser RtlHebrewParser;
extern const CEnumerationParser HebrewParser;
extern const CEnumerationParser CircledNumberParser;
extern const CEnumerationParser LowerLatinParser;
extern const CEnumerationParser UpperLatinParser;
extern const CEnumerationParser CyrillicParser;
extern const CBulletParser BulletParser;
extern const CRomeEnumerationParser LowerRomanParser;
extern const CRomeEnumerationParser UpperRomanParser;
extern const CAsteriskParser FootnoteSymbolParser;
extern const CAsteriskParser AsteriskCountParser;

}
