#include "Session/Mending/TypedText.h"

#include <algorithm>
#include <cmath>
#include <Histogram.h>
#include <ItemRows.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <Unicode.h>

namespace Folian {

namespace {

constexpr int MinLength = 4; // characters of a word that is measured
constexpr int MinWords = 3;
constexpr double SideBearings = 0.15; // of a character, without ink
constexpr double MaxWidthDifference = 0.05;
constexpr double MinTypedSpace = 0.95; // characters; in print, which may be larger, spaces are narrower
constexpr double MinTypedStep = 1.6; // from line to line, in characters
constexpr double MaxTypedStep = 2.65;
constexpr int MinRunningWords = 6; // in a line
constexpr int MinPrintedSpaces = 2; // in a line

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

double measureCharacter(const CRecognizedWord& word) {
    return word.Rect.Width() / (getLength(word) - SideBearings);
}

// Finds the width that nearly all words with letters have in common; 0 when there is none. Digits are as wide as each other in
// most prints.
double measureCharacters(const Kst::CArray<const CRecognizedWord*>& words) {
    Kst::CFastArray<double, 64> widths;
    for (const CRecognizedWord* word : words) {
        if (getLength(*word) >= MinLength && 2 * countLetters(*word) >= getLength(*word))
            widths.Add(measureCharacter(*word));
    }
    if (widths.Size() < MinWords)
        return 0;
    widths.QuickSort();
    const double width = widths[widths.Size() / 2];
    const auto sameCount = std::ranges::count_if(
        widths, [width](double other) { return std::abs(other - width) <= MaxWidthDifference * width; });
    return 5 * sameCount >= 4 * widths.Size() ? width : 0;
}

CSRect getLineRect(const CRecognizedLine& line) {
    return UniteRects(line.Words);
}

// How many spaces are narrower than those of typed text.
template <class TWords, class TGetRect>
int countPrintedSpaces(const TWords& words, double characterWidth, const TGetRect& getRect) {
    int count = 0;
    for (int i = 1; i < words.Size(); i++) {
        const int gap = getRect(words[i]).Left - getRect(words[i - 1]).Right;
        count += gap > 0 && gap < MinTypedSpace * characterWidth;
    }
    return count;
}

int countPrintedSpaces(const CRecognizedLine& line, double characterWidth) {
    return countPrintedSpaces(line.Words, characterWidth, [](const CRecognizedWord& word) { return word.Rect; });
}

// Whether most spaces are those of print. Names in print that begin alike may be as wide for their lengths as typed
// ones, but their spaces are not.
bool areSpacesPrinted(const Kst::CArray<const CRecognizedLine*>& lines, double characterWidth) {
    int spacesCount = 0;
    int printedCount = 0;
    for (const CRecognizedLine* line : lines) {
        spacesCount += line->Words.Size() - 1;
        printedCount += countPrintedSpaces(*line, characterWidth);
    }
    return 2 * printedCount > spacesCount;
}

// Whether the lines follow each other as closely as those of a typewriter. The rows of a table stand further apart.
bool areTypedLines(const Kst::CArray<const CRecognizedLine*>& lines, double characterWidth) {
    const auto rows = FindItemRows(lines, [](const CRecognizedLine* line) { return getLineRect(*line); });
    Kst::CFastArray<int, 64> steps;
    for (int i = 1; i < rows.Size(); i++)
        steps.Add(rows[i].Rect.Bottom - rows[i - 1].Rect.Bottom);
    if (steps.IsEmpty())
        return false;
    const int step = CalculateMedian(steps);
    return step >= MinTypedStep * characterWidth && step <= MaxTypedStep * characterWidth;
}

// Answers the width of the characters, also when running text stands above the typed lines; 0 when the lines are not
// typed.
double measureTypedLines(const CRecognizedText& text) {
    int textEnd = 0; // and perhaps a last line that is short
    while (textEnd < text.Lines.Size() && text.Lines[textEnd].Words.Size() >= MinRunningWords)
        textEnd++;
    for (int first = 0; first < text.Lines.Size() && first <= textEnd + (textEnd > 0); first++) {
        Kst::CArray<const CRecognizedLine*> lines;
        Kst::CArray<const CRecognizedWord*> words;
        for (int i = first; i < text.Lines.Size(); i++) {
            lines.Add(&text.Lines[i]);
            for (const CRecognizedWord& word : text.Lines[i].Words)
                words.Add(&word);
        }
        const double width = measureCharacters(words);
        if (!areTypedLines(lines, width))
            continue;
        const bool hasPrintedTitles = countPrintedSpaces(*lines.First(), width) > 0;
        return hasPrintedTitles || areSpacesPrinted(lines, width) ? 0 : width;
    }
    return 0;
}

// Whether other text of the page is in print, where spaces are narrower than characters.
bool hasPrintOutside(const CLineFragments& pageLines, const CSRect& rect, double characterWidth) {
    return std::ranges::any_of(pageLines, [&](const CLineFragment* line) {
        const auto& words = line->GetWordFragments();
        const int count = countPrintedSpaces(
            words, characterWidth, [](const Kst::CPtr<CWordFragment>& word) { return word->GetRect(); });
        return count >= MinPrintedSpaces && 2 * count > words.Size() && !DoRectsOverlap(line->GetRect(), rect);
    });
}

}

bool IsTypedOnPrintedPage(const CRecognizedText& text, const CSRect& rect, const CLineFragments& pageLines) {
    const double width = measureTypedLines(text);
    return width > 0 && hasPrintOutside(pageLines, rect, width);
}

}
