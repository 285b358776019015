#pragma once

#include <Errors.h>
#include <PageInfo.h>

// What the host knows about the language of a page. Kinds without a name are European or Asian alphabets that differ
// only in the groups below.
enum TLanguageKind : int {
    LGK_European = 0,
    LGK_Chinese = 4,
    LGK_Japanese = 5,
    LGK_Korean = 6,
    LGK_RowsOfMarks = 7, // marks above and below the letters look like small lines of their own
    LGK_Hebrew = 8,
    LGK_Arabic = 9,
    LGK_StackedLetters = 12,
    LGK_Last = 14
};

namespace Folian {

constexpr bool IsLanguageKind(int value) {
    return value >= 0 && value <= LGK_Last;
}

// Whether the kind is one of a set, given as bits. A value that is no kind is an internal error. For the groups below;
// elsewhere a group has a name.
inline bool IsLanguageKindOf(TLanguageKind kind, unsigned kinds) {
    Kst::Check(IsLanguageKind(kind));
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

// True when letters have many or small strokes, so that they are read less surely: kinds 4 to 7, 9 and 12 to 14.
inline bool HasIntricateLetters(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b111'0010'1111'0000);
}

// True when there are so many small marks around the letters that some measures do not hold: kinds 7, 9, 10, 12 and 13.
inline bool IsRichDiacriticsLanguageKind(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b11'0110'1000'0000);
}

// True when letters reach far beyond the kernel of their line: kinds 9 and 12.
inline bool HasTallLetters(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0010'0000'0000);
}

// True when letters stand on the base line only loosely: kinds 7, 10 and 13.
inline bool HasLooseBaseLine(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b10'0100'1000'0000);
}

// True when spaces stand between phrases and not between words: kinds 7 and 12.
inline bool HasPhraseSpaces(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0000'1000'0000);
}

// True when no single word or cell is read again, and no handwriting is told from print: kinds 4 to 7, 9 and 12.
inline bool IsReadInWholeLinesOnly(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0010'1111'0000);
}

// Read surely word by word, so that doubtful text at the edge of a scan can be read again: kinds 0, 1 and 8.
inline bool IsShadowTextLanguageKind(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b1'0000'0011);
}

// Written by hand in a way that stands apart from print, so that it is looked for on scans: kinds 0 and 1.
inline bool HasDistinctHandwriting(TLanguageKind kind) {
    return IsLanguageKindOf(kind, 0b11);
}

// Whose paragraphs may begin with a drop capital: all but the kinds 7 to 9.
inline bool MayHaveDropCaps(TLanguageKind kind) {
    return !IsLanguageKindOf(kind, 0b11'1000'0000);
}

}
