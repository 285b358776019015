#include "TurnedColumns.h"
#include "DescribedWords.h"
#include <TextOrientation.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr int MinRowGap = 2; // one part in so many of the height of a row

bool isTurned(const Scrivo::CDescribedWord& word) {
    return IsVerticalWord(word) && !word.IsVerticalWriting && !word.IsInverted && !word.Text.IsEmpty();
}

bool isSurelyTurned(const Scrivo::CDescribedWord& word) {
    return isTurned(word) && word.Text.Length() > 1 && !IsDoubtful(word);
}

// The letters of each row, from top to bottom.
std::vector<CLetters> splitIntoRows(CLetters letters) {
    std::ranges::sort(letters, {}, &CSRect::Top);
    std::vector<CLetters> rows;
    int bottom = 0;
    for (const CSRect& letter : letters) {
        if (rows.empty() || letter.Top > bottom)
            rows.emplace_back();
        bottom = std::max<int>(bottom, letter.Bottom);
        rows.back().push_back(letter);
    }
    return rows;
}

CSRect getRect(const CLetters& letters) {
    CSRect rect;
    for (const CSRect& letter : letters)
        rect.UnionRect(letter);
    return rect;
}

// Letters of one word stand close together.
bool areRowsApart(const std::vector<CLetters>& rows) {
    for (std::size_t i = 1; i < rows.size(); i++) {
        const CSRect upper = getRect(rows[i - 1]);
        const CSRect lower = getRect(rows[i]);
        if (MinRowGap * (lower.Top - upper.Bottom) < std::max(upper.Height(), lower.Height()))
            return false;
    }
    return rows.size() > 1;
}

// The part of a text that stands in a row, of which the lowest was read first.
Kst::CUnicodeString getTextOfRow(const Kst::CUnicodeString& text, int row, int rowsCount) {
    const int place = rowsCount - 1 - row;
    const int begin = std::min(place * text.Length() / rowsCount, text.Length() - 1);
    const int end = std::max((place + 1) * text.Length() / rowsCount, begin + 1);
    return Kst::CUnicodeString(std::u16string(text.Ptr() + begin, end - begin).c_str());
}

}

void ReadTurnedColumnsByRows(std::vector<Scrivo::CDescribedWord>& words, std::vector<CLetters>& letters) {
    if (std::ranges::any_of(words, isSurelyTurned))
        return;
    const std::size_t count = words.size();
    for (std::size_t i = 0; i < count; i++) {
        if (!isTurned(words[i]))
            continue;
        const std::vector<CLetters> rows = splitIntoRows(letters[i]);
        if (words[i].Text.Length() == 1) {
            words[i].Rotation = Scrivo::RT_None;
        } else if (areRowsApart(rows)) {
            const Scrivo::CDescribedWord column = words[i];
            for (std::size_t row = 0; row < rows.size(); row++) {
                Scrivo::CDescribedWord word = column;
                word.Rect = Kst::CRect(getRect(rows[row]));
                word.Text = getTextOfRow(column.Text, static_cast<int>(row), static_cast<int>(rows.size()));
                word.Rotation = Scrivo::RT_None;
                if (row == 0) {
                    words[i] = word;
                    letters[i] = rows[row];
                } else {
                    words.push_back(word);
                    letters.push_back(rows[row]);
                }
            }
        }
    }
}

}
