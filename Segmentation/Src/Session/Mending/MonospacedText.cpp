#include "Session/Mending/MonospacedText.h"

#include <algorithm>
#include <cmath>
#include <Unicode.h>

namespace Folian {

namespace {

constexpr int MinMeasuredLength = 5; // characters
constexpr int MinMeasuredWords = 3;
constexpr double SideBearings = 0.15; // of a character, without ink
constexpr double MaxWidthDifference = 0.04;

// Of words with letters.
constexpr int MinTypedLength = 4;
constexpr int MinTypedWords = 3;
constexpr double MaxTypedDifference = 0.05;

int getLength(const CRecognizedWord& word) {
    return word.Variants.First().Text.Length();
}

int countLetters(const CRecognizedWord& word) {
    const Kst::CUnicodeString& text = word.Variants.First().Text;
    int count = 0;
    for (int i = 0; i < text.Length(); i++)
        count += Charvo::LettersSets::Letters.Has(text[i]);
    return count;
}

// Only of a word that is long enough.
double measureCharacter(const CRecognizedWord& word) {
    return word.Rect.Width() / (getLength(word) - SideBearings);
}

// Of all but a few; 0 when there is none.
double findCommonWidth(Kst::CFastArray<double, 64>& widths, double maxDifference) {
    widths.QuickSort();
    const double width = widths[widths.Size() / 2];
    const auto sameCount =
        std::ranges::count_if(widths, [&](double other) { return std::abs(other - width) <= maxDifference * width; });
    return 5 * sameCount >= 4 * widths.Size() ? width : 0;
}

}

double MeasureCharacter(const Kst::CArray<const CRecognizedWord*>& words) {
    Kst::CFastArray<double, 64> widths;
    for (const CRecognizedWord* word : words) {
        if (getLength(*word) >= MinMeasuredLength)
            widths.Add(measureCharacter(*word));
    }
    return widths.Size() < MinMeasuredWords ? 0 : findCommonWidth(widths, MaxWidthDifference);
}

double MeasureTypedCharacter(const Kst::CArray<const CRecognizedWord*>& words) {
    Kst::CFastArray<double, 64> widths;
    for (const CRecognizedWord* word : words) {
        if (getLength(*word) >= MinTypedLength && 2 * countLetters(*word) >= getLength(*word))
            widths.Add(measureCharacter(*word));
    }
    return widths.Size() < MinTypedWords ? 0 : findCommonWidth(widths, MaxTypedDifference);
}

}
