/*
 * Finds fields set without rules, each a name with a colon on the left and its text behind wide
 * white, and makes a table of each run of them. The constructor notes for each line the word where
 * its text begins; Find then goes down the lines and lets findTable grow a table from one after
 * the other. Reading the colon takes a recognizer, so nothing happens when there is none
 * available.
 */
#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "Session/Mending/RecognizedTextTools.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Rational.h>
#include <RecognizerTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

constexpr int MinRowsCount = 2;
constexpr int MaxNameWords = 3;
// In heights of the first line
constexpr int MinNamesGap = 1;
const Kst::rational MinRowsGap(5, 4); // lines of a text stand closer
constexpr int MaxRowsGap = 2;
const Kst::rational MaxTextsShift(1, 2);

class CFieldsSearch {
public:
    CFieldsSearch(const Scrivo::IPageObjects& page, IPageRecognizer& recognizer)
        : page(page), recognizer(recognizer), lines(FindWordLines(page.GetExtractedObjects()->GetWordFragments())) {
        for (const CWordRow& line : lines)
            texts.Add(findText(line));
    }

    void Find(CFoundBlocks& tables) const {
        for (int i = 0; i < lines.Size(); i++) {
            const Kst::CPtr<CFoundBlock> table = findTable(i);
            if (table != nullptr)
                tables.Add(table);
        }
    }

private:
    const Scrivo::IPageObjects& page;
    IPageRecognizer& recognizer;
    const Kst::CArray<CWordRow> lines;
    Kst::CArray<int> texts; // for each line, its first word behind a name with a colon; 0: none

    int findText(const CWordRow& line) const {
        for (int i = 1; i < std::min(line.Words.Size(), MaxNameWords + 1); i++) {
            if (line.Words[i].Left - line.Words[i - 1].Right >= MinNamesGap * line.Rect.Height())
                return endsWithColon(line.Words[i - 1]) ? i : 0;
        }
        return 0;
    }

    bool endsWithColon(const CSRect& word) const {
        const Kst::CPtr<CRecognizedText> text =
            recognizer.Recognize(GetRecognitionRect(word, page, recognizer), false, Scrivo::RT_None, 0);
        if (text == nullptr)
            return false;
        // More than the word itself may have been read; only what has its centre inside the word
        // tells about its colon.
        for (const CRecognizedWord* read : CollectWords(*text)) {
            const int x = (read->Rect.Left + read->Rect.Right) / 2;
            const int y = (read->Rect.Top + read->Rect.Bottom) / 2;
            const Kst::CUnicodeString letters = GetText(*read);
            if (word.Left <= x && x < word.Right && word.Top <= y && y < word.Bottom && !letters.IsEmpty() &&
                letters[letters.Length() - 1] == u':')
                return true;
        }
        return false;
    }

    // That begins with the line, or null.
    Kst::CPtr<CFoundBlock> findTable(int& first) const {
        const int text = texts[first];
        if (text == 0)
            return nullptr;
        const int height = lines[first].Rect.Height();
        const int namesLeft = lines[first].Rect.Left;
        const int textsLeft = lines[first].Words[text].Left;
        const int maxShift = (MaxTextsShift * height).Floor();
        int namesRight = lines[first].Words[text - 1].Right;
        int textsBegin = textsLeft;
        Kst::CArray<CWordRow> rows;
        rows.Add(lines[first]);
        int last = first;
        for (int i = first + 1; i < lines.Size(); i++) {
            const CWordRow& line = lines[i];
            const int white = line.Rect.Top - lines[i - 1].Rect.Bottom;
            if (white > MaxRowsGap * height)
                break;
            // A line at the left edge of the names must be a field itself; another one must begin
            // with its first word where the texts do. Both are measured from the first line, so
            // small shifts cannot add up.
            const bool isNamed = std::abs(line.Rect.Left - namesLeft) <= maxShift;
            const int begin = isNamed ? texts[i] : 0;
            if ((isNamed && begin == 0) || std::abs(line.Words[begin].Left - textsLeft) > maxShift)
                break;
            // For a height of 20, white from 25 to 40 begins a new row, with or without a name. A
            // closer line continues the text above, but a name that close speaks for running text
            // and ends the attempt.
            if (white >= MinRowsGap * height)
                rows.Add(line);
            else if (isNamed)
                return nullptr;
            else
                rows.Last().Add(line);
            if (isNamed)
                namesRight = std::max<int>(namesRight, line.Words[begin - 1].Right);
            textsBegin = std::min<int>(textsBegin, line.Words[begin].Left);
            last = i;
        }
        // The widest name must end before the leftmost text, or no white is left to part the two
        // columns.
        if (rows.Size() < MinRowsCount || namesRight >= textsBegin)
            return nullptr;
        // Moved only on success, so that Find goes on behind the table; after a failure it tries
        // the very next line.
        first = last;
        return MakeTableOfWords(rows, {{namesRight, textsBegin}});
    }
};

}

void AddSpacedFields(const Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& foundLayout) {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return;
    CFoundBlocks tables;
    CFieldsSearch(page, *recognizer).Find(tables);
    TakeTablesFromTexts(tables, page, foundLayout);
}

}
