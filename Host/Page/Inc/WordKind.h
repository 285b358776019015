#pragma once

namespace Folian {

// What a recognizer takes a word for. Kinds without a name are numbers or text too; see the groups below.
enum TWordKind : int { WK_Text = 1, WK_Number = 4, WK_Marks = 14 };

constexpr bool IsNumberKind(int kind) {
    return kind == WK_Number || kind == 5 || kind == 8;
}

constexpr bool IsTextKind(int kind) {
    return kind == WK_Text || kind == 3 || (kind >= 10 && kind <= 13) || kind == 15 || kind == 16 || kind == 18;
}

}
