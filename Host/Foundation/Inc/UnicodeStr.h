#pragma once
#include "UnicodeString.h"
#include <string>

namespace Kst {

class rational;
struct CRect;

// The text of a value. An enumeration brings an overload of its own, beside its definition, that gives the
// enumerator's name without its prefix.
CUnicodeString UnicodeStr(int value, int radix = 10); // radix 2 to 36, lower-case digits
CUnicodeString UnicodeStr(bool value); // "true", "false"
CUnicodeString UnicodeStr(double value); // the shortest text that reads back the same
CUnicodeString UnicodeStr(const rational& value); // "n/d"
CUnicodeString UnicodeStr(const CRect& rect); // "(left, top, right, bottom)"
inline const CUnicodeString& UnicodeStr(const CUnicodeString& text) {
    return text;
}
template <class T> CUnicodeString UnicodeStr(T*) = delete; // would be taken for a bool

class CUtfConverter {
public:
    // Does the character take one UTF-16 unit?
    static bool IsUtf16Compatible(char32_t character);
    // The units of a character; `second` is 0 where one is enough.
    static void ToUtf16(char32_t character, char16_t& first, char16_t& second);

    // These serve the borders of the system: files, paths, the console. What is no valid text becomes U+FFFD.
    static std::string ToUtf8(const CUnicodeString& text);
    static CUnicodeString FromUtf8(const char* text, int length);
    static CUnicodeString FromUtf8(const std::string& text);
};

}
