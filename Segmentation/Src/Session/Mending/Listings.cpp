#include "Session/Mending/Listings.h"

#include "Finders/Lines/EnumerationParsers.h"
#include "Session/Mending/MonospacedText.h"
#include "Session/Mending/RecognizedTextTools.h"
#include <algorithm>
#include <climits>
#include <cmath>
#include <Histogram.h>
#include <ItemRows.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <string_view>

namespace Folian {

namespace {

constexpr int MinFrameLength = 5; // characters
constexpr int MinFramesCount = 2;
constexpr int MinStatementsCount = 3;
constexpr int MinCommentsCount = 2;
constexpr int MinNumberedLines = 4;
const Kst::rational MaxLineNumberHeight(3, 4); // of the usual word

// Of monospaced text.
constexpr double MinSingleSpace = 0.8; // characters
constexpr double MaxSingleSpace = 1.7;
constexpr double MinTypedSpace = 0.95; // in print, which may be larger, they are narrower
constexpr double MinTypedStep = 1.6; // from line to line, in characters
constexpr double MaxTypedStep = 2.65;
constexpr int MinRunningWords = 6; // in a line
constexpr int MinPrintedSpaces = 2; // in a line

// A piece of a frame that is drawn with characters, as "+-----+-----+".
bool isFrame(const Kst::CUnicodeString& text) {
    const std::u16string_view characters(text.Ptr(), text.Length());
    return text.Length() >= MinFrameLength && characters.find_first_not_of(u"+-=|") == std::u16string_view::npos &&
        characters.find(u'+') != std::u16string_view::npos &&
        characters.find_first_of(u"-=") != std::u16string_view::npos;
}

// -1: none.
int parseNumber(const Kst::CUnicodeString& text) {
    CEnumerationMarker marker;
    return DecimalParser.Parse(text, marker) && marker.Start == 0 && marker.Suffix == 0 ? marker.Value : -1;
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

// Names in print that begin alike may be as wide for their lengths as typed ones, but their spaces are not.
bool areSpacesPrinted(const Kst::CArray<const CRecognizedLine*>& lines, double characterWidth) {
    int spacesCount = 0;
    int printedCount = 0;
    for (const CRecognizedLine* line : lines) {
        spacesCount += line->Words.Size() - 1;
        printedCount += countPrintedSpaces(*line, characterWidth);
    }
    return 2 * printedCount > spacesCount;
}

// Lines that follow each other as closely as those of a typewriter. The rows of a table stand further apart.
bool areTypedLines(const Kst::CArray<const CRecognizedLine*>& lines, double characterWidth) {
    const auto rows = FindItemRows(lines, [](const CRecognizedLine* line) { return GetLineRect(*line); });
    Kst::CFastArray<int, 64> steps;
    for (int i = 1; i < rows.Size(); i++)
        steps.Add(rows[i].Rect.Bottom - rows[i - 1].Rect.Bottom);
    if (steps.IsEmpty())
        return false;
    const int step = CalculateMedian(steps);
    return step >= MinTypedStep * characterWidth && step <= MaxTypedStep * characterWidth;
}

}

bool HasDrawnFrames(const Kst::CArray<const CRecognizedWord*>& words) {
    return std::ranges::count_if(words, [](const CRecognizedWord* word) { return isFrame(GetText(*word)); }) >=
        MinFramesCount;
}

bool IsProgram(const Kst::CArray<const CRecognizedWord*>& words) {
    int rowsCount = 0;
    int statementsCount = 0;
    int partsCount = 0;
    for (const CRecognizedWord* word : words) {
        const Kst::CUnicodeString& text = GetText(*word);
        if (text.IsEmpty() || MeasureGap(*word, words) != INT_MAX)
            continue;
        const char16_t last = text[text.Length() - 1];
        rowsCount++;
        statementsCount += last == u';' || last == u'{';
        partsCount += last == u',';
    }
    return statementsCount >= MinStatementsCount &&
        (2 * statementsCount > rowsCount || 10 * (statementsCount + partsCount) > 9 * rowsCount);
}

bool AreComments(const CRecognizedText& column) {
    const auto count = std::ranges::count_if(column.Lines, [](const CRecognizedLine& line) {
        const Kst::CUnicodeString& text = GetText(line.Words.First());
        const std::u16string_view mark(text.Ptr(), std::min(text.Length(), 2));
        return mark == u"//" || mark == u"/*";
    });
    return count >= MinCommentsCount && 2 * count > column.Lines.Size();
}

bool AreLinesNumbered(const Kst::CArray<const CRecognizedWord*>& words) {
    struct CNumber {
        CSRect Rect;
        int Value;
        int Count; // of those that lead to it
    };
    Kst::CFastArray<int, 128> heights;
    for (const CRecognizedWord* word : words)
        heights.Add(word->Rect.Height());
    const Kst::rational maxHeight = heights.IsEmpty() ? 0 : MaxLineNumberHeight * CalculateMedian(heights);
    Kst::CArray<CNumber> numbers;
    int count = 0;
    int linesCount = 0;
    for (const CRecognizedWord* word : words) {
        linesCount += MeasureGap(*word, words) == INT_MAX;
        const int value = word->Rect.Height() <= maxHeight ? parseNumber(GetText(*word)) : -1;
        if (value == -1)
            continue;
        CNumber number = {word->Rect, value, 1};
        for (const CNumber& last : numbers) {
            if (last.Value + 1 == value && last.Rect.Bottom <= word->Rect.Top &&
                std::abs(last.Rect.Right - word->Rect.Right) <= word->Rect.Height())
                number.Count = std::max(number.Count, last.Count + 1);
        }
        numbers.Add(number);
        count = std::max(count, number.Count);
    }
    return count >= MinNumberedLines && 2 * count > linesCount;
}

bool HasSingleSpaces(const Kst::CArray<const CRecognizedWord*>& words, double width) {
    return width > 0 && std::ranges::all_of(words, [&](const CRecognizedWord* word) {
        const int gap = MeasureGap(*word, words);
        return gap == INT_MAX || (gap >= MinSingleSpace * width && gap <= MaxSingleSpace * width);
    });
}

double MeasureTypedLines(const CRecognizedText& text) {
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
        const double width = MeasureTypedCharacter(words);
        if (!areTypedLines(lines, width))
            continue;
        const bool hasPrintedTitles = countPrintedSpaces(*lines.First(), width) > 0;
        return hasPrintedTitles || areSpacesPrinted(lines, width) ? 0 : width;
    }
    return 0;
}

bool HasPrintOutside(const CLineFragments& pageLines, const CSRect& rect, double characterWidth) {
    return std::ranges::any_of(pageLines, [&](const CLineFragment* line) {
        const auto& words = line->GetWordFragments();
        const int count = countPrintedSpaces(
            words, characterWidth, [](const Kst::CPtr<CWordFragment>& word) { return word->GetRect(); });
        return count >= MinPrintedSpaces && 2 * count > words.Size() && !DoRectsOverlap(line->GetRect(), rect);
    });
}

}
