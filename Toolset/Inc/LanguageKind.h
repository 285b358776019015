#pragma once

#include <Errors.h>
#include <PageInfo.h>

namespace Folian {

// Whether the kind is one of a set, given as bits. A value that is no kind is an internal error.
inline bool IsLanguageKindOf(TLanguageKind kind, unsigned kinds) {
    Kst::Check(kind >= 0 && kind <= 14);
    return (kinds >> kind & 1) != 0;
}

// Chinese, Japanese or Korean.
inline bool IsCjkLanguageKind(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b111'0000);
}

// Written from right to left.
inline bool IsRtlLanguageKind(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b11'0000'0000);
}

// Of many or small strokes, so that they are read less surely: kinds 4 to 7, 9 and 12 to 14.
inline bool HasIntricateLetters(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b111'0010'1111'0000);
}

// With so many small marks around the letters that some measures do not hold: kinds 7, 9, 10, 12 and 13.
inline bool IsRichDiacriticsLanguageKind(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b11'0110'1000'0000);
}

// With letters that reach far above or below the kernel: kinds 9 and 12.
inline bool HasTallLetters(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0010'0000'0000);
}

// With spaces between phrases and not between words: kinds 7 and 12.
inline bool HasPhraseSpaces(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0000'1000'0000);
}

}
