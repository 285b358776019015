/*
 * Tells a list of words in alphabetical order, set in columns, from a real table. The layout is
 * tested first, then each column is recognized from left to right, and the initial reached in one
 * column carries over to the next. Only first letters are compared, and a few misfits are
 * tolerated.
 */
#include "Finders/Tables/Extraction/SortedList.h"

#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <PageRecognizer.h>
#include <RecognizerTools.h>
#include <set>
#include <string>
#include <Unicode.h>

namespace Folian {

namespace {

constexpr int MinWords = 20;

// Nine tenths in whole numbers: 18 of 20 pass, 17 do not.
bool areNearlyAll(int count, int all) {
    return 10 * count >= 9 * all;
}

// Uses the first variant only. Capitals from A to Z are lowered so that case does not upset the
// order; other letters stay as they are.
std::u16string getLetters(const CRecognizedWord& word) {
    std::u16string letters;
    for (const CRecognizedCharacter& character : word.Variants.First().Characters) {
        const char16_t letter = character.Char;
        if (Charvo::LettersSets::Letters.Has(letter))
            letters += letter >= u'A' && letter <= u'Z' ? static_cast<char16_t>(letter - u'A' + u'a') : letter;
    }
    return letters;
}

// A Latin letter with a mark stands after z in Unicode, but in most alphabets beside the one without.
bool isMarkedLatin(char16_t letter) {
    return letter >= 0xC0 && letter < 0x250;
}

bool hasSingleWords(const CTableStructure& structure) {
    const CLineFragments& lines = structure.GetLines();
    const auto count =
        std::ranges::count_if(lines, [](const CLineFragment* line) { return line->GetWordFragments().Size() == 1; });
    return lines.Size() >= MinWords && areNearlyAll(static_cast<int>(count), lines.Size());
}

}

bool IsSortedList(
    const CTableStructure& structure, const Scrivo::IPageObjects& pageObjects, IPageRecognizer& recognizer) {
    if (structure.GetColumnsCount() < 2 || !hasSingleWords(structure) || !recognizer.IsAvailable())
        return false;
    std::set<std::u16string> words;
    int count = 0;
    int orderedCount = 0;
    char16_t initial = 0;
    CSRect column = structure.GetRect();
    for (int i = 0; i < structure.GetColumnsCount(); i++) {
        const auto& splits = structure.GetGrid().GetVertSplits();
        // The last column has no split to its right and ends at the table's border.
        column.Right = i < splits.Size() ? splits[i]->GetSplitPoint().GetPosition() : structure.GetRect().Right;
        const Kst::CPtr<CRecognizedText> text =
            recognizer.Recognize(GetRecognitionRect(column, pageObjects, recognizer), false, 0, 0);
        column.Left = column.Right;
        for (const CRecognizedLine& line : text->Lines) {
            const std::u16string word = getLetters(line.Words.First());
            const bool isMarked = !word.empty() && isMarkedLatin(word.front());
            // A marked letter passes as ordered but does not move the initial; a word without
            // letters is out of order.
            const bool isOrdered = isMarked || (!word.empty() && word.front() >= initial);
            // In a table the names may be sorted, but what is said of them starts anew.
            if (!isOrdered && i > 0 && &line == &text->Lines.First())
                return false;
            // A misfit leaves the initial alone: of a, c, b, d only b fails.
            if (isOrdered && !isMarked)
                initial = word.front();
            count++;
            orderedCount += isOrdered;
            words.insert(word);
        }
    }
    // Many repeated words speak against a list even when the order holds.
    return areNearlyAll(orderedCount, count) && areNearlyAll(static_cast<int>(words.size()), count);
}

}
