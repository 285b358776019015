#include "Session/FalseTablesMender.h"

#include "Finders/Lines/EnumerationParsers.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/ListsSideBySide.h"
#include "Session/MonospacedText.h"
#include "Session/NewBlocks.h"
#include "Session/PageColumns.h"
#include "Session/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <cmath>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <string_view>
#include <TextOrientation.h>
#include <Unicode.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational MinTitleHeight(11, 5); // kernel heights of the other text
const Kst::rational MinIndexLetterHeight(6, 5); // heights of a word
const Kst::rational MaxIndexLetterWidth(3, 2);
constexpr int MinTextWidth = 2; // heights; anything narrower may be a sign
constexpr int MinMenuLength = 3; // texts
constexpr int MinBarLength = 4;
constexpr int MaxBarRows = 3;
constexpr int MinBarGap = 2; // heights
constexpr int MaxWordsOverlap = 2;
constexpr int MinFrameLength = 5; // characters
constexpr int MinFramesCount = 2;
constexpr int MinMarksCount = 3;
constexpr int MinFieldsCount = 2;
const Kst::rational MaxFieldStep(19, 10); // text heights
constexpr int MaxFieldGap = 2;
const Kst::rational MaxFieldToTextStep(9, 8);
constexpr int MaxKernelDifference = 2; // points
constexpr int MinTextLineWidth = 12; // kernel heights
constexpr int MaxTextStep = 4;
constexpr int MinSameSteps = 3;
constexpr int MaxStepDifference = 2; // points
constexpr int MinStatementsCount = 3;
constexpr int MinCommentsCount = 2;
constexpr int MinLeadersCount = 2;
constexpr int MinLinksCount = 2;
constexpr int MinListLength = 2;
constexpr int MinNumberedLines = 4;
const Kst::rational MaxLineNumberHeight(3, 4); // of the usual word

// Of monospaced text.
constexpr double MinSingleSpace = 0.8; // characters
constexpr double MaxSingleSpace = 1.7;
constexpr double MinTypedStep = 1.6; // from line to line, in characters
constexpr double MaxTypedStep = 2.4;
constexpr int MinRunningWords = 6; // in a line
constexpr int MinOtherWords = 3;

// Text as large as this stands over a whole page.
bool hasTitle(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    Kst::CArray<const CLineFragment*> lines;
    pageLines.GetObjectsIntersectingRect(table.GetRect(), lines);
    Kst::CFastArray<int, 64> heights;
    for (const CLineFragment* line : lines) {
        if (line->GetKernelHeight() > 0 && line->GetRect().Width() >= MinTextWidth * line->GetRect().Height())
            heights.Add(line->GetKernelHeight());
    }
    heights.QuickSort();
    return !heights.IsEmpty() && heights.Last() >= MinTitleHeight * heights[(heights.Size() - 1) / 2];
}

// The parts of an index: letters, each large and alone in its row, and what stands in the columns between them. Empty
// without such letters.
Kst::CArray<CSRect> findIndexParts(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    Kst::CArray<const CWordFragment*> words;
    pageWords.GetObjectsIntersectingRect(table.GetRect(), words);
    RemoveIf(words, [](const CWordFragment* word) { return !IsReadText(*word); });
    Kst::CFastArray<int, 64> heights;
    for (const CWordFragment* word : words)
        heights.Add(word->GetRect().Height());
    heights.QuickSort();
    Kst::CArray<CSRect> parts;
    if (words.IsEmpty() || HasRules(table))
        return parts;

    Kst::CArray<const CWordFragment*> letters; // and no strokes of a drawn tree
    const int minHeight = (MinIndexLetterHeight * heights[heights.Size() / 2]).Round();
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (rect.Height() >= minHeight && 8 * rect.Width() >= rect.Height() &&
            rect.Width() <= MaxIndexLetterWidth * rect.Height() &&
            std::none_of(words.begin(), words.end(),
                [&](const CWordFragment* other) { return other != word && OverlapVertically(other->GetRect(), rect); }))
            letters.Add(word);
    }
    letters.QuickSort(
        [](const CWordFragment* a, const CWordFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
    if (letters.IsEmpty())
        return parts;

    const auto addPart = [&](const CSRect& part) {
        CSRect text;
        for (const CWordFragment* word : words) {
            const CSRect& rect = word->GetRect();
            const int x = (rect.Left + rect.Right) / 2;
            const int y = (rect.Top + rect.Bottom) / 2;
            if (part.Left <= x && x < part.Right && part.Top <= y && y < part.Bottom)
                text.UnionRect(rect);
        }
        if (!text.IsEmpty())
            parts.Add(text);
    };
    const auto addColumns = [&](int top, int bottom) {
        for (CSRect column : GetColumns(table)) {
            column.Top = static_cast<short>(top);
            column.Bottom = static_cast<short>(bottom);
            if (!column.IsEmpty())
                addPart(column);
        }
    };
    int top = table.GetRect().Top;
    for (const CWordFragment* letter : letters) {
        addColumns(top, letter->GetRect().Top);
        parts.Add(letter->GetRect());
        top = letter->GetRect().Bottom;
    }
    addColumns(top, table.GetRect().Bottom);
    return parts;
}

// One row of texts alone, as the links to other pages, and perhaps a line across them.
bool isMenu(const CFoundTableBlock& table) {
    Kst::CArray<int> textsInRows;
    textsInRows.SetSize(table.GetHorzSplitsCount() + 1);
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        if (!cell->GetRect().IsEmpty())
            textsInRows[table.GetCellGridPosition(*cell).FirstRow]++;
    }
    textsInRows.QuickSort();
    return textsInRows.Last() >= MinMenuLength && (textsInRows.Size() == 1 || textsInRows[textsInRows.Size() - 2] <= 1);
}

Kst::CArray<CSRect> getRows(const CFoundTableBlock& table) {
    Kst::CArray<CSRect> rows;
    CSRect row = table.GetRect();
    for (int i = 0; i < table.GetHorzSplitsCount(); i++) {
        row.Bottom = static_cast<short>(table.GetHorzSplitPosition(i));
        rows.Add(row);
        row.Top = row.Bottom;
    }
    row.Bottom = table.GetRect().Bottom;
    rows.Add(row);
    return rows;
}

// How many texts stand far apart in the only line of a row; 0 when there are more lines.
int countTextsInLine(const CSRect& row, const CWordFragments& pageWords) {
    Kst::CArray<const CWordFragment*> words;
    pageWords.GetObjectsIntersectingRect(row, words);
    RemoveIf(words, [&row](const CWordFragment* word) {
        const int middle = (word->GetRect().Top + word->GetRect().Bottom) / 2;
        return !IsReadText(*word) || middle < row.Top || middle >= row.Bottom;
    });
    words.QuickSort(
        [](const CWordFragment* a, const CWordFragment* b) { return a->GetRect().Left < b->GetRect().Left; });
    int count = words.IsEmpty() ? 0 : 1;
    for (int i = 1; i < words.Size(); i++) {
        const CSRect& last = words[i - 1]->GetRect();
        const int gap = words[i]->GetRect().Left - last.Right;
        if (gap < -MaxWordsOverlap)
            return 0;
        count += gap >= MinBarGap * last.Height();
    }
    return count;
}

// A row or two of links, as at the head of a page. Most of them stand side by side in one cell.
bool isBar(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    const Kst::CArray<CSRect> rows = getRows(table);
    const int minCount = std::max(MinBarLength, 2 * (table.GetVertSplitsCount() + 1));
    return rows.Size() <= MaxBarRows && std::any_of(rows.begin(), rows.end(), [&](const CSRect& row) {
        return countTextsInLine(row, pageWords) >= minCount;
    });
}

// A piece of a frame that is drawn with characters, as "+-----+-----+".
bool isFrame(const Kst::CUnicodeString& text) {
    const std::u16string_view characters(text.Ptr(), text.Length());
    return text.Length() >= MinFrameLength && characters.find_first_not_of(u"+-=|") == std::u16string_view::npos &&
        characters.find(u'+') != std::u16string_view::npos &&
        characters.find_first_of(u"-=") != std::u16string_view::npos;
}

bool isMark(const Kst::CUnicodeString& text) {
    for (int i = 0; i < text.Length(); i++) {
        if (Charvo::LettersSets::Letters.Has(text[i]) || Charvo::LettersSets::DecimalNumerals.Has(text[i]))
            return false;
    }
    return true;
}

const Kst::CUnicodeString& getText(const CRecognizedWord& word) {
    return word.Variants.First().Text;
}

// A piece of the dots that lead to the number of a page. Three of them stand for what is left out.
bool isLeader(const Kst::CUnicodeString& text) {
    return !text.IsEmpty() && text.Length() != 3 &&
        std::u16string_view(text.Ptr(), text.Length()).find_first_not_of(u'.') == std::u16string_view::npos;
}

Kst::CArray<const CRecognizedWord*> collectWords(const CRecognizedText& text) {
    Kst::CArray<const CRecognizedWord*> words;
    for (const CRecognizedLine& line : text.Lines) {
        for (const CRecognizedWord& word : line.Words)
            words.Add(&word);
    }
    return words;
}

// To the next word of the row; INT_MAX at its end.
int measureGap(const CRecognizedWord& word, const Kst::CArray<const CRecognizedWord*>& words) {
    int gap = INT_MAX;
    for (const CRecognizedWord* next : words) {
        if (next->Rect.Left >= word.Rect.Right && OverlapVertically(next->Rect, word.Rect))
            gap = std::min(gap, next->Rect.Left - word.Rect.Right);
    }
    return gap;
}

// In a program most rows end a statement or begin a block, or all but a few end at least a part of a list.
bool isProgram(const Kst::CArray<const CRecognizedWord*>& words) {
    int rowsCount = 0;
    int statementsCount = 0;
    int partsCount = 0;
    for (const CRecognizedWord* word : words) {
        const Kst::CUnicodeString& text = getText(*word);
        if (text.IsEmpty() || measureGap(*word, words) != INT_MAX)
            continue;
        const char16_t last = text[text.Length() - 1];
        rowsCount++;
        statementsCount += last == u';' || last == u'{';
        partsCount += last == u',';
    }
    return statementsCount >= MinStatementsCount &&
        (2 * statementsCount > rowsCount || 10 * (statementsCount + partsCount) > 9 * rowsCount);
}

// Remarks at the ends of the lines of a program.
bool areComments(const CRecognizedText& column) {
    const auto count = std::count_if(column.Lines.begin(), column.Lines.end(), [](const CRecognizedLine& line) {
        const Kst::CUnicodeString& text = getText(line.Words.First());
        const std::u16string_view mark(text.Ptr(), std::min(text.Length(), 2));
        return mark == u"//" || mark == u"/*";
    });
    return count >= MinCommentsCount && 2 * count > column.Lines.Size();
}

bool isInBrackets(const Kst::CUnicodeString& text) {
    return Charvo::LettersSets::HasLetters(text) && text[0] == u'[' && text[text.Length() - 1] == u']';
}

// The same word in brackets alone in most lines. The ends of longer lines may stand between.
bool areLinks(const CRecognizedText& column) {
    const Kst::CUnicodeString* link = nullptr;
    int linksCount = 0;
    for (const CRecognizedLine& line : column.Lines) {
        const Kst::CUnicodeString& text = getText(line.Words.First());
        if (line.Words.Size() > 1 || !isInBrackets(text))
            continue;
        if (link != nullptr && text != *link)
            return false;
        link = &text;
        linksCount++;
    }
    return linksCount >= MinLinksCount && 2 * linksCount > column.Lines.Size();
}

// The same sign alone in nearly all lines, as where a user typed something, or the bullets of a list.
bool areMarks(const CRecognizedText& column) {
    if (column.Lines.IsEmpty())
        return false;
    const Kst::CUnicodeString& mark = getText(column.Lines[column.Lines.Size() / 2].Words.First());
    const auto count = std::count_if(column.Lines.begin(), column.Lines.end(),
        [&mark](const CRecognizedLine& line) { return line.Words.Size() == 1 && getText(line.Words.First()) == mark; });
    return isMark(mark) && count >= MinMarksCount && 5 * count >= 4 * column.Lines.Size();
}

// The numbers of a list alone, as "1.", "2.", "3.".
bool areListNumbers(const CRecognizedText& column) {
    CEnumerationMarker last;
    for (const CRecognizedLine& line : column.Lines) {
        CEnumerationMarker marker;
        if (line.Words.Size() != 1 || !DecimalParser.Parse(getText(line.Words.First()), marker) || marker.Suffix == 0 ||
            (last.Value != -1 && marker.Value != last.Value + 1))
            return false;
        last = marker;
    }
    return column.Lines.Size() >= MinListLength;
}

// -1: none.
int parseNumber(const Kst::CUnicodeString& text) {
    CEnumerationMarker marker;
    return DecimalParser.Parse(text, marker) && marker.Start == 0 && marker.Suffix == 0 ? marker.Value : -1;
}

// Numbers in small type that count the lines of a listing. Remarks may stand between the lines.
bool areLinesNumbered(const Kst::CArray<const CRecognizedWord*>& words) {
    struct CNumber {
        CSRect Rect;
        int Value;
        int Count; // of those that lead to it
    };
    Kst::CFastArray<int, 128> heights;
    for (const CRecognizedWord* word : words)
        heights.Add(word->Rect.Height());
    heights.QuickSort();
    const Kst::rational maxHeight = heights.IsEmpty() ? 0 : MaxLineNumberHeight * heights[heights.Size() / 2];
    Kst::CArray<CNumber> numbers;
    int count = 0;
    int linesCount = 0;
    for (const CRecognizedWord* word : words) {
        linesCount += measureGap(*word, words) == INT_MAX;
        const int value = word->Rect.Height() <= maxHeight ? parseNumber(getText(*word)) : -1;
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

// In monospaced text one space parts words, and more of them columns.
bool hasSingleSpaces(const Kst::CArray<const CRecognizedWord*>& words, double width) {
    return width > 0 && std::all_of(words.begin(), words.end(), [&](const CRecognizedWord* word) {
        const int gap = measureGap(*word, words);
        return gap == INT_MAX || (gap >= MinSingleSpace * width && gap <= MaxSingleSpace * width);
    });
}

CSRect getRect(const CRecognizedLine& line) {
    CSRect rect;
    for (const CRecognizedWord& word : line.Words)
        rect.UnionRect(word.Rect);
    return rect;
}

// Lines that follow each other as closely as those of a typewriter. The rows of a table stand further apart.
bool areTypedLines(const Kst::CArray<const CRecognizedLine*>& lines, double characterWidth) {
    Kst::CArray<CSRect> rows;
    for (const CRecognizedLine* line : lines) {
        const CSRect rect = getRect(*line);
        if (rows.IsEmpty() || rect.Top + rect.Bottom >= 2 * rows.Last().Bottom)
            rows.Add(rect);
        else
            rows.Last().UnionRect(rect);
    }
    Kst::CFastArray<int, 64> steps;
    for (int i = 1; i < rows.Size(); i++)
        steps.Add(rows[i].Bottom - rows[i - 1].Bottom);
    if (steps.IsEmpty())
        return false;
    steps.QuickSort();
    const int step = steps[steps.Size() / 2];
    return step >= MinTypedStep * characterWidth && step <= MaxTypedStep * characterWidth;
}

// The width of their characters, also when running text stands above them; 0 when they are not typed.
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
        const double width = MeasureTypedCharacter(words);
        if (areTypedLines(lines, width))
            return width;
    }
    return 0;
}

// How far below the line above it, among these lines, from top to bottom, a line stands; 0 for the first one.
int measureStep(const CLineFragment& line, const Kst::CArray<const CLineFragment*>& lines) {
    const int minStep = std::max(line.GetKernelHeight() / 2, 1);
    int step = 0;
    for (const CLineFragment* above : lines) {
        if (GetBase(line) - GetBase(*above) >= minStep)
            step = GetBase(line) - GetBase(*above);
    }
    return step;
}

// The least distance that some lines of running text as high as this one have in common; 0 when there are none.
int findTextStep(const CLineFragments& pageLines, int kernelHeight) {
    if (kernelHeight <= 0)
        return 0;
    Kst::CFastArray<int, 64> steps;
    for (const CLineFragment* line : pageLines) {
        const CSRect& rect = line->GetRect();
        if (std::abs(line->GetKernelHeight() - kernelHeight) > MaxKernelDifference ||
            rect.Width() < MinTextLineWidth * kernelHeight)
            continue;
        Kst::CArray<const CLineFragment*> lines;
        pageLines.GetObjectsIntersectingRect(CSRect(rect.Left, GetBase(*line) + 1, rect.Left + kernelHeight,
                                                 GetBase(*line) + MaxTextStep * kernelHeight),
            lines);
        int step = INT_MAX;
        for (const CLineFragment* below : lines) {
            if (GetBase(*below) - GetBase(*line) > kernelHeight)
                step = std::min(step, GetBase(*below) - GetBase(*line));
        }
        if (step != INT_MAX)
            steps.Add(step);
    }
    steps.QuickSort();
    for (int i = MinSameSteps - 1; i < steps.Size(); i++) {
        if (steps[i] - steps[i - MinSameSteps + 1] <= MaxStepDifference)
            return steps[i];
    }
    return 0;
}

// The last of the names has a colon, and beside them stands a list with bullets, as where a text explains the arguments.
bool areFieldsWithLists(const CRecognizedText& names, const CRecognizedText& texts) {
    const Kst::CUnicodeString* bullet = nullptr;
    int bulletsCount = 0;
    for (const CRecognizedLine& line : texts.Lines) {
        const Kst::CUnicodeString& text = getText(line.Words.First());
        if (line.Words.Size() < 2 || text.Length() != 1 || !isMark(text))
            continue;
        if (bullet == nullptr)
            bullet = &text;
        bulletsCount += text == *bullet;
    }
    if (names.Lines.IsEmpty() || bulletsCount < MinListLength)
        return false;
    const Kst::CUnicodeString& name = getText(names.Lines.Last().Words.Last());
    return !name.IsEmpty() && name[name.Length() - 1] == u':';
}

// Names with colons, each as close to its text and to the line above as in running text. In a table there is more white.
bool areFieldsInText(const CFoundTableBlock& table, const CRecognizedText& names, const CRecognizedText& text,
    const CLineFragments& pageLines) {
    if (names.Lines.Size() < MinFieldsCount || text.Lines.IsEmpty())
        return false;
    Kst::CFastArray<int, 64> heights;
    for (const CRecognizedLine& line : text.Lines)
        heights.Add(getRect(line).Height());
    heights.QuickSort();
    const int height = heights[heights.Size() / 2];
    const Kst::CArray<const CRecognizedWord*> words = collectWords(text);
    int gap = INT_MAX;
    for (const CRecognizedLine& line : names.Lines) {
        const CRecognizedWord& last = line.Words.Last();
        const Kst::CUnicodeString& name = getText(last);
        if (name.IsEmpty() || name[name.Length() - 1] != u':')
            return false;
        gap = std::min(gap, measureGap(last, words));
    }
    if (gap >= MaxFieldGap * height)
        return false;

    Kst::CArray<const CLineFragment*> lines;
    pageLines.GetObjectsIntersectingRect(table.GetRect(), lines);
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return GetBase(*a) < GetBase(*b); });
    const int textStep = findTextStep(pageLines, GetKernelHeight(lines));
    Kst::rational maxStep = MaxFieldStep * height;
    if (textStep > 0)
        maxStep = std::min(maxStep, MaxFieldToTextStep * textStep);
    return std::all_of(lines.begin(), lines.end(), [&](const CLineFragment* line) {
        return line->GetRect().Left >= table.GetVertSplitPosition(0) || measureStep(*line, lines) < maxStep;
    });
}

}

CFalseTablesMender::CFalseTablesMender(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : pageObjects(pageObjects),
      recognizer(recognizer),
      pageServices(Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession()) {
}

CFalseTablesMender::~CFalseTablesMender() = default;

int CFalseTablesMender::detectInversion(const CSRect& rect) const {
    return pageServices->DetectRegionInversion(*CreateRegion(rect), pageObjects->GetExtractedObjects());
}

Kst::CPtr<CRecognizedText> CFalseTablesMender::recognize(const CSRect& rect) const {
    return recognizer->Recognize(
        GetRecognitionRect(rect, *pageObjects, *recognizer), detectInversion(rect) == 1, Scrivo::RT_None, 0);
}

// Whether there are lines outside of the table whose characters are not as wide as in it.
bool CFalseTablesMender::hasOtherPrint(const CFoundTableBlock& table, double characterWidth) const {
    const Kst::CPtr<CRecognizedText> text = recognize(pageObjects->GetExtractedObjects()->GetPageRect());
    if (text == nullptr)
        return false;
    int wordsCount = 0;
    for (const CRecognizedLine& line : text->Lines) {
        if (!DoRectsOverlap(getRect(line), table.GetRect()))
            wordsCount += CountWordsOfOtherPrint(line, characterWidth);
    }
    return wordsCount >= MinOtherWords;
}

// Frames of characters, a program or remarks in it, words with single spaces, the numbers of lines or a list, or the same signs
// before each line, as where a user typed something. So are columns of a typewriter on a page that is in print otherwise.
bool CFalseTablesMender::isPreformatted(const CFoundTableBlock& table) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return false;
    const Kst::CPtr<CRecognizedText> text = recognize(table.GetRect());
    if (text == nullptr)
        return false;
    const Kst::CArray<const CRecognizedWord*> words = collectWords(*text);
    const auto framesCount =
        std::count_if(words.begin(), words.end(), [](const CRecognizedWord* word) { return isFrame(getText(*word)); });
    const double characterWidth = MeasureCharacter(words);
    const Kst::CArray<CSRect> columns = GetColumns(table);
    const Kst::CPtr<CRecognizedText> firstColumn = recognize(columns.First());
    // Where the first column has whole statements, others stand beside them.
    const bool isOneProgram = isProgram(words) && (firstColumn == nullptr || !isProgram(collectWords(*firstColumn)));
    if (framesCount >= MinFramesCount || isOneProgram || hasSingleSpaces(words, characterWidth) ||
        areLinesNumbered(words))
        return true;
    const double typedWidth = HasVertRules(table) ? 0 : measureTypedLines(*text);
    if (typedWidth > 0 && hasOtherPrint(table, typedWidth))
        return true;
    const Kst::CPtr<CRecognizedText> lastColumn = recognize(columns.Last());
    if (lastColumn != nullptr && areComments(*lastColumn))
        return true;
    if (firstColumn == nullptr)
        return false;
    if (table.GetVertSplitsCount() == 1 && !HasRules(table) &&
        (areListNumbers(*firstColumn) || (lastColumn != nullptr && areFieldsWithLists(*firstColumn, *lastColumn)) ||
            areFieldsInText(table, *firstColumn, *text, pageObjects->GetExtractedObjects()->GetLineFragments())))
        return true;
    return areMarks(*firstColumn);
}

// The columns of an index or of contents, each with the numbers of pages to which its dots lead; empty when there is only
// one.
Kst::CArray<CSRect> CFalseTablesMender::findIndexColumns(const CFoundTableBlock& table) const {
    Kst::CArray<CSRect> columns;
    if (recognizer == nullptr || !recognizer->IsAvailable() || HasVertRules(table))
        return columns;
    int leadersCount = 0; // lines of the last column that have any
    for (const CSRect& rect : GetColumns(table)) {
        const Kst::CPtr<CRecognizedText> text = recognize(rect);
        const Kst::CArray<const CRecognizedWord*> words = collectWords(*text);
        const bool isText = std::any_of(words.begin(), words.end(),
            [](const CRecognizedWord* word) { return Charvo::LettersSets::HasLetters(getText(*word)); });
        if (columns.IsEmpty() || (leadersCount >= MinLeadersCount && isText)) {
            columns.Add(rect);
            leadersCount = 0;
        }
        columns.Last().UnionRect(rect);
        leadersCount +=
            static_cast<int>(std::count_if(text->Lines.begin(), text->Lines.end(), [](const CRecognizedLine& line) {
                return std::any_of(line.Words.begin(), line.Words.end(),
                    [](const CRecognizedWord& word) { return isLeader(getText(word)); });
            }));
    }
    if (columns.Size() < 2 || leadersCount < MinLeadersCount)
        columns.DeleteAll();
    return columns;
}

// Text with the same link in brackets at the end of some lines, as "[source]", and what stands beside it; empty without.
Kst::CArray<CSRect> CFalseTablesMender::findColumnsWithLinks(const CFoundTableBlock& table) const {
    Kst::CArray<CSRect> columns;
    if (recognizer == nullptr || !recognizer->IsAvailable() || HasRules(table) || table.GetVertSplitsCount() == 0)
        return columns;
    columns = GetColumns(table);
    const CSRect last = columns.Last();
    const Kst::CPtr<CRecognizedText> text = recognize(last);
    if (text == nullptr || !areLinks(*text)) {
        columns.DeleteAll();
        return columns;
    }
    columns.DeleteLast();
    columns.Last().UnionRect(last);
    return columns;
}

void CFalseTablesMender::Mend(CFoundLayout& foundLayout) const {
    IExtractedObjects* const objects = pageObjects->GetExtractedObjects();
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundLayoutCreator creator(objects);
    Kst::CArray<const CFoundBlock*> falseTables;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        Kst::CArray<CSRect> texts;
        if (AreListsSideBySide(table, objects->GetLineFragments()) ||
            ArePiecesOfPageColumns(table, objects->GetLineFragments()) ||
            AreMenusAtFoot(table, objects->GetLineFragments()) ||
            (!HasRules(table) && hasTitle(table, objects->GetLineFragments())))
            texts = GetColumns(table);
        else if ((!HasVertRules(table) && isMenu(table)) || isBar(table, objects->GetWordFragments()))
            texts = getRows(table);
        else if (const Kst::CArray<CSRect> parts = findIndexParts(table, objects->GetWordFragments()); !parts.IsEmpty())
            texts = parts;
        else if (const Kst::CArray<CSRect> columns = findIndexColumns(table); !columns.IsEmpty())
            texts = columns;
        else if (const Kst::CArray<CSRect> columns = findColumnsWithLinks(table); !columns.IsEmpty())
            texts = columns;
        else if (isPreformatted(table))
            texts.Add(table.GetRect());
        else
            continue;
        falseTables.Add(&table);
        for (const CSRect& text : texts) {
            const Kst::CPtr<Image::IRegion> region = CreateRegion(text);
            creator.AddTextRegion(region.Ptr(), region.Ptr(), detectInversion(text), FTK_Text);
        }
    }
    if (falseTables.IsEmpty())
        return;
    CFoundBlocks texts;
    creator.GetLayout()->GetLeafBlocksForChange(texts);
    PlaceNewBlocks(texts, foundLayout);
    RemoveBlocks(falseTables, foundLayout);
}

}
