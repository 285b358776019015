/*
 * The width of a character is measured in print whose characters are all equally wide, and words
 * are checked against it. The two measuring functions take the median over the words that are long
 * enough, and give 0 when these are too few or disagree. The other two take a width from the
 * caller: AreTypedOnGrid tests whether words keep to common places across the page, and
 * CountWordsOfOtherPrint whether a line is set differently.
 */
#include "Session/MonospacedText.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <Unicode.h>

namespace Folian {

namespace {

constexpr int MinMeasuredLength = 5; // characters
constexpr int MinMeasuredWords = 3;
// Five characters of 20 pixels leave ink of about 97, as 3 pixels at the ends stay white, and 97 /
// 4.85 gives 20 again.
constexpr double SideBearings = 0.15; // of a character, without ink
constexpr double MaxWidthDifference = 0.04;

// Of words with letters.
constexpr int MinTypedLength = 4;
constexpr int MinTypedWords = 2;
constexpr double MaxTypedDifference = 0.05;

// Of words on a grid. Their middles tell where they begin, but for a letter with its ink at one side.
constexpr int MinPlacedLength = 3;
constexpr int MinPlacedWords = 20;
constexpr double MinAgreement = 0.8; // 1 when all are in place, 0 at random
constexpr double MaxGridDifference = 0.02; // from the measured width
constexpr double GridStep = 0.001;

// Each word must have at least one variant, of which the first counts.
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
    // The array of the caller gets sorted. It must not be empty, which the callers make sure of by
    // their least number of words.
    widths.QuickSort();
    const double width = widths[widths.Size() / 2];
    const auto sameCount = std::count_if(
        widths.begin(), widths.end(), [&](double other) { return std::abs(other - width) <= maxDifference * width; });
    // Four of five must agree: with a median of 20 and a difference of 0.04, at least 8 of 10
    // widths lie between 19.2 and 20.8.
    return 5 * sameCount >= 4 * widths.Size() ? width : 0;
}

// How well the words agree on the places of characters of this width.
double calculateAgreement(const Kst::CArray<const CRecognizedWord*>& words, double width) {
    std::complex<double> sum = 0;
    for (const CRecognizedWord* word : words) {
        // The beginning is reckoned from the middle: ink from 103 to 197 with 5 characters of 20
        // begins at 100. Its place within a character becomes an angle, so beginnings at 40 and
        // 100 both point to 0 degrees and one at 161 to 18. Arrows of one direction add up to a
        // mean length near 1, scattered ones cancel out.
        const double begin = (word->Rect.Left + word->Rect.Right - width * getLength(*word)) / 2;
        sum += std::polar(1.0, 2 * std::numbers::pi * begin / width);
    }
    return std::abs(sum) / words.Size();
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
        // Half of the characters must be letters, which makes up for the shorter words and the
        // smaller number of them accepted here.
        if (getLength(*word) >= MinTypedLength && 2 * countLetters(*word) >= getLength(*word))
            widths.Add(measureCharacter(*word));
    }
    return widths.Size() < MinTypedWords ? 0 : findCommonWidth(widths, MaxTypedDifference);
}

bool AreTypedOnGrid(const Kst::CArray<const CRecognizedWord*>& words, double characterWidth) {
    if (characterWidth <= 0)
        return false;
    Kst::CArray<const CRecognizedWord*> placed;
    for (const CRecognizedWord* word : words) {
        if (getLength(*word) >= MinPlacedLength)
            placed.Add(word);
    }
    if (placed.Size() < MinPlacedWords)
        return false;
    // A small error in the width adds up along a line: 1% is half a character after 50 of them. So
    // widths around the measured one are tried until one fits.
    for (double difference = -MaxGridDifference; difference <= MaxGridDifference; difference += GridStep) {
        if (calculateAgreement(placed, characterWidth * (1 + difference)) >= MinAgreement)
            return true;
    }
    return false;
}

int CountWordsOfOtherPrint(const CRecognizedLine& line, double characterWidth) {
    int measuredCount = 0;
    for (const CRecognizedWord& word : line.Words) {
        if (getLength(word) < MinMeasuredLength)
            continue;
        // One word of the given width settles it for the whole line. The tolerance is twice that
        // of the measuring: 18.4 to 21.6 for a width of 20. A result of 0 may also mean that no
        // word was long enough.
        if (std::abs(measureCharacter(word) - characterWidth) <= 2 * MaxWidthDifference * characterWidth)
            return 0;
        measuredCount++;
    }
    return measuredCount;
}

}
