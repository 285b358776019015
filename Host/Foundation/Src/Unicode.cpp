#include "Unicode.h"
#include "Errors.h"

namespace Charvo::Unicode {

namespace {

constexpr char16_t EnDash = 0x2013;
constexpr char16_t EmDash = 0x2014;

struct CNamedSymbol {
    const char16_t* Name;
    char16_t Symbol;
};

constexpr CNamedSymbol namedSymbols[] = {
    {u"--", EnDash},
    {u"_I", 0x406}, // Ukrainian letters, met beside Latin ones
    {u"_i", 0x456},
    {u"blt", 0x2022},
    {u"blt1", 0x25CF},
    {u"dag", 0x2020},
    {u"ddag", 0x2021},
    {u"pm", 0xB1},
    {u"diamonds", 0x2666},
    {u"alef", 0x5D0},
    {u"bet", 0x5D1},
    {u"gimel", 0x5D2},
    {u"dalet", 0x5D3},
    {u"he", 0x5D4},
    {u"vav", 0x5D5},
    {u"zayin", 0x5D6},
    {u"het", 0x5D7},
    {u"tet", 0x5D8},
    {u"black_star", 0x2605},
    {u"white_star", 0x2606},
    {u"black_diamond_minus_white_x", 0x2756},
    {u"check_mark", 0x2713},
    {u"lozenge", 0x25CA},
    {u"white_bullet", 0x25E6},
    {u"bullseye", 0x25CE},
    {u"white_square", 0x25A1},
    {u"black_square", 0x25A0},
    {u"black_up-pointing_triangle", 0x25B2},
    {u"white_up-pointing_triangle", 0x25B3},
    {u"black_right-pointing_triangle", 0x25B6},
    {u"white_right-pointing_triangle", 0x25B7},
    {u"black_down-pointing_triangle", 0x25BC},
    {u"white_down-pointing_triangle", 0x25BD},
    {u"black_left-pointing_triangle", 0x25C0},
    {u"white_left-pointing_triangle", 0x25C1},
};

bool isCyrillicLetter(char16_t character) {
    return character >= 0x400 && character <= 0x4FF && LettersSets::Letters.Has(character);
}

char16_t findSymbol(const Kst::CUnicodeString& name) {
    if (name.Length() == 1)
        return name[0];
    if (name.Length() == 2 && name[0] == u'_' && isCyrillicLetter(name[1]))
        return name[1];
    int code = 0;
    if (name.Length() == 6 && name.Mid(0, 2) == u"0x" && name.Mid(2, 4).Value(code, 16) && code >= 0)
        return static_cast<char16_t>(code);
    for (const CNamedSymbol& symbol : namedSymbols) {
        if (name == symbol.Name)
            return symbol.Symbol;
    }
    Kst::GenerateInternalError("Unicode", __LINE__);
}

}

const Kst::CUnicodeSet& GetDigits() {
    return LettersSets::DecimalNumerals;
}

const Kst::CUnicodeSet& GetLetters() {
    return LettersSets::Letters;
}

Kst::CUnicodeSet CreateSetFromNames(const char16_t* names) {
    Kst::CUnicodeSet result(CreateStringFromNames(names).Ptr());
    if ((Kst::CUnicodeString(u" ") + names + u" ").Find(u" -- ") >= 0)
        result.Add(EmDash);
    return result;
}

Kst::CUnicodeString CreateStringFromNames(const char16_t* names) {
    const Kst::CUnicodeString list(names);
    Kst::CUnicodeString result;
    for (int begin = 0; begin < list.Length();) {
        int end = list.Find(u' ', begin);
        if (end < 0)
            end = list.Length();
        if (end > begin)
            result += findSymbol(list.Mid(begin, end - begin));
        begin = end + 1;
    }
    return result;
}

char16_t GetSymbol(const char16_t* name) {
    const Kst::CUnicodeString symbols = CreateStringFromNames(name);
    if (symbols.Length() != 1)
        Kst::GenerateInternalError("Unicode", __LINE__);
    return symbols[0];
}

}
