#pragma once

#include <Errors.h>
#include <PageInfo.h>

namespace Folian {

// What kind of thing a page shows, as its page objects answer it. Kinds without a name differ only in the groups below.
enum TPageKind : int {
    PGK_Document = 0,
    PGK_ScatteredText = 1, // its words are asked for in small pieces
    PGK_MixedDirection = 5, // small, with rows and columns of text side by side
    PGK_Last = 11
};

constexpr bool IsPageKind(int value) {
    return value >= 0 && value <= PGK_Last;
}

// Whether the kind is one of a set, given as bits. A value that is no kind is an internal error.
inline bool IsPageKindOf(int kind, unsigned kinds) {
    Kst::Check(IsPageKind(kind));
    return (kinds >> kind & 1) != 0;
}

// Passports, cards and the like: kinds 3, 4 and 10.
inline bool IsIdDocumentKind(int kind) {
    return IsPageKindOf(kind, 0b100'0001'1000);
}

// Forms may have checkmarks; kinds 1, 3 to 7 and 10 are no forms.
inline bool MayHaveCheckmarks(int kind) {
    return !IsPageKindOf(kind, 0b100'1111'1010);
}

// A third number, the code of a page, tells by which rules its lines become blocks.
enum TPageCode : int { PGC_Ordinary = 0, PGC_Cjk = 1, PGC_PlainText = 2 };

// Chinese, Japanese or Korean pages: codes 1, 3 and 6.
constexpr bool IsCjkPageCode(int code) {
    return code == PGC_Cjk || code == 3 || code == 6;
}

// The other kind, of the page information: where the words come from.
enum TPageInfoKind : int { PIK_Scan = 0, PIK_Digital = 2 };

// Whether the words of a page come from the text layer of a document and not from its image.
inline bool IsDigitalPage(const Scrivo::IPageInfo& pageInfo) {
    return pageInfo.GetPageKind() == PIK_Digital;
}

}
