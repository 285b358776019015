#include "Session/Mending/FalseTablesMender.h"

#include "Finders/Lines/EnumerationParsers.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/FieldsInText.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/Listings.h"
#include "Session/Mending/ListsSideBySide.h"
#include "Session/Mending/MonospacedText.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/PageColumns.h"
#include "Session/Mending/RecognizedTextTools.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/UnevenRows.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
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
constexpr int MinStrokesCount = 3;
constexpr int MinStrokeHeight = 6; // widths
constexpr int MaxWordsOverlap = 2;
constexpr int MinMarksCount = 3;
constexpr int MinLeadersCount = 2;
constexpr int MinLinksCount = 2;
constexpr int MinListLength = 2;
constexpr int MinBarsCount = 2;
const Kst::rational MaxSpace(3, 2); // characters

// Text as large as this stands over a whole page.
bool hasTitle(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    auto lines = pageLines.FindInRect(table.GetRect());
    Kst::CFastArray<int, 64> heights;
    for (const CLineFragment* line : lines) {
        if (line->GetKernelHeight() > 0 && line->GetRect().Width() >= MinTextWidth * line->GetRect().Height())
            heights.Add(line->GetKernelHeight());
    }
    heights.QuickSort();
    return !heights.IsEmpty() && heights.Last() >= MinTitleHeight * heights[(heights.Size() - 1) / 2];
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

Kst::CArray<CSRect> getTexts(const CFoundTableBlock& table) {
    Kst::CArray<CSRect> texts;
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        if (!cell->GetRect().IsEmpty())
            texts.Add(cell->GetRect());
    }
    return texts;
}

// How many texts stand far apart in the only line of a row; 0 when there are more lines.
int countTextsInLine(const CSRect& row, const CWordFragments& pageWords) {
    auto words = pageWords.FindInRect(row);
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

// Upright strokes that part the texts of a cell, as in "next | previous | index".
bool hasStrokesInCell(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    return std::ranges::any_of(table.GetCells(), [&pageWords](const Kst::CPtr<CFoundTableCell>& cell) {
        Kst::CArray<const CWordFragment*> words;
        if (!cell->GetRect().IsEmpty())
            pageWords.GetObjectsIntersectingRect(cell->GetRect(), words);
        const auto count = std::ranges::count_if(words, [](const CWordFragment* word) {
            return word->GetRect().Height() >= MinStrokeHeight * word->GetRect().Width();
        });
        return count >= MinStrokesCount && count < words.Size();
    });
}

// A row or two of links, as at the head of a page. Most of them stand side by side in one cell.
bool isBar(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    const Kst::CArray<CSRect> rows = getRows(table);
    if (rows.Size() <= MaxBarRows && hasStrokesInCell(table, pageWords))
        return true;
    const int minCount = std::max(MinBarLength, 2 * (table.GetVertSplitsCount() + 1));
    return rows.Size() <= MaxBarRows &&
        std::ranges::any_of(rows, [&](const CSRect& row) { return countTextsInLine(row, pageWords) >= minCount; });
}

// Titles on dark ground with a remark at their ends, and between them texts that stand alone in their rows.
bool areTextsBelowBars(const CFoundTableBlock& table, const CWordFragments& pageWords) {
    struct CRow {
        int TextsCount = 0;
        int LightCount = 0; // of texts on dark ground
    };
    Kst::CArray<CRow> rows;
    rows.SetSize(table.GetHorzSplitsCount() + 1);
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        Kst::CArray<const CWordFragment*> words;
        if (!cell->GetRect().IsEmpty())
            pageWords.GetObjectsIntersectingRect(cell->GetRect(), words);
        RemoveIf(words, [](const CWordFragment* word) { return !IsReadText(*word); });
        if (words.IsEmpty())
            continue;
        CRow& row = rows[table.GetCellGridPosition(*cell).FirstRow];
        row.TextsCount++;
        row.LightCount += words.First()->IsInverted();
    }
    int barsCount = 0;
    int textsCount = 0;
    for (const CRow& row : rows) {
        if (row.LightCount < row.TextsCount && row.TextsCount > 1)
            return false;
        barsCount += row.LightCount > 1;
        textsCount += row.LightCount < row.TextsCount;
    }
    return barsCount >= MinBarsCount && textsCount >= barsCount;
}

// A piece of the dots that lead to the number of a page. Three of them stand for what is left out.
bool isLeader(const Kst::CUnicodeString& text) {
    return !text.IsEmpty() && text.Length() != 3 &&
        std::u16string_view(text.Ptr(), text.Length()).find_first_not_of(u'.') == std::u16string_view::npos;
}

// The first word of a declaration alone in most lines, as "#include", and each only a space before what follows it.
bool areKeywords(const CRecognizedText& column, const CRecognizedText& text) {
    if (column.Lines.IsEmpty())
        return false;
    const Kst::CArray<const CRecognizedWord*> words = CollectWords(text);
    int keywordsCount = 0;
    for (const CRecognizedLine& line : column.Lines) {
        const CRecognizedWord& word = line.Words.Last();
        const int gap = MeasureGap(word, words);
        if (gap == INT_MAX || GetText(word).Length() * gap > MaxSpace * word.Rect.Width())
            return false;
        keywordsCount += line.Words.Size() == 1 && GetText(word) == GetText(column.Lines.First().Words.First());
    }
    return keywordsCount >= MinMarksCount && 2 * keywordsCount > column.Lines.Size();
}

bool isInBrackets(const Kst::CUnicodeString& text) {
    return Charvo::LettersSets::HasLetters(text) && text[0] == u'[' && text[text.Length() - 1] == u']';
}

// The same word in brackets alone in most lines. The ends of longer lines may stand between.
bool areLinks(const CRecognizedText& column) {
    const Kst::CUnicodeString* link = nullptr;
    int linksCount = 0;
    for (const CRecognizedLine& line : column.Lines) {
        const Kst::CUnicodeString& text = GetText(line.Words.First());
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
    const Kst::CUnicodeString& mark = GetText(column.Lines[column.Lines.Size() / 2].Words.First());
    const auto count = std::ranges::count_if(column.Lines,
        [&mark](const CRecognizedLine& line) { return line.Words.Size() == 1 && GetText(line.Words.First()) == mark; });
    return IsMark(mark) && count >= MinMarksCount && 5 * count >= 4 * column.Lines.Size();
}

// The numbers of a list alone, as "1.", "2.", "3.".
bool areListNumbers(const CRecognizedText& column) {
    CEnumerationMarker last;
    for (const CRecognizedLine& line : column.Lines) {
        CEnumerationMarker marker;
        if (line.Words.Size() != 1 || !DecimalParser.Parse(GetText(line.Words.First()), marker) || marker.Suffix == 0 ||
            (last.Value != -1 && marker.Value != last.Value + 1))
            return false;
        last = marker;
    }
    return column.Lines.Size() >= MinListLength;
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
    if (rect.IsEmpty()) // a column outside of what was left of its table
        return nullptr;
    if (const Kst::CPtr<CRecognizedText>* const known = recognizedTexts.Find(rect))
        return *known;
    const Kst::CPtr<CRecognizedText> text = recognizer->Recognize(
        GetRecognitionRect(rect, *pageObjects, *recognizer), detectInversion(rect) == 1, Scrivo::RT_None, 0);
    recognizedTexts.Add(rect, text);
    return text;
}

// Whether that is all there is. What cannot be read may be one.
bool CFalseTablesMender::isLetter(const CSRect& rect) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return true;
    const Kst::CPtr<CRecognizedText> text = recognize(rect);
    if (text == nullptr)
        return true;
    const Kst::CArray<const CRecognizedWord*> words = CollectWords(*text);
    return words.IsEmpty() ||
        (words.Size() == 1 && GetText(*words[0]).Length() == 1 && Charvo::LettersSets::HasLetters(GetText(*words[0])));
}

// The parts of an index: letters, each large and alone in its row, and what stands in the columns between them. Empty
// without such letters.
Kst::CArray<CSRect> CFalseTablesMender::findIndexParts(const CFoundTableBlock& table) const {
    auto words = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(table.GetRect());
    RemoveIf(words, [](const CWordFragment* word) { return !IsReadText(*word); });
    Kst::CFastArray<int, 64> heights;
    for (const CWordFragment* word : words)
        heights.Add(word->GetRect().Height());
    Kst::CArray<CSRect> parts;
    if (words.IsEmpty() || HasRules(table))
        return parts;

    Kst::CArray<const CWordFragment*> letters; // and no strokes of a drawn tree
    const int minHeight = (MinIndexLetterHeight * CalculateMedian(heights)).Round();
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (rect.Height() >= minHeight && 8 * rect.Width() >= rect.Height() &&
            rect.Width() <= MaxIndexLetterWidth * rect.Height() &&
            std::ranges::none_of(words,
                [&](const CWordFragment* other) {
                    return other != word && OverlapVertically(other->GetRect(), rect);
                }) &&
            isLetter(rect))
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

// Frames of characters, a program or remarks in it, words with single spaces, the numbers of lines or a list, or the same
// signs before each line, as where a user typed something. So are columns of a typewriter on a page that is in print
// otherwise.
bool CFalseTablesMender::isPreformatted(const CFoundTableBlock& table) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return false;
    const Kst::CPtr<CRecognizedText> text = recognize(table.GetRect());
    if (text == nullptr)
        return false;
    const Kst::CArray<const CRecognizedWord*> words = CollectWords(*text);
    const double characterWidth = MeasureCharacter(words);
    const Kst::CArray<CSRect> columns = GetColumns(table);
    const Kst::CPtr<CRecognizedText> firstColumn = recognize(columns.First());
    // Where the first column has whole statements, others stand beside them.
    const bool isOneProgram = IsProgram(words) && (firstColumn == nullptr || !IsProgram(CollectWords(*firstColumn)));
    if (HasDrawnFrames(words) || isOneProgram || HasSingleSpaces(words, characterWidth) || AreLinesNumbered(words))
        return true;
    const double typedWidth = HasVertRules(table) ? 0 : MeasureTypedLines(*text);
    if (typedWidth > 0 &&
        HasPrintOutside(pageObjects->GetExtractedObjects()->GetLineFragments(), table.GetRect(), typedWidth))
        return true;
    const Kst::CPtr<CRecognizedText> lastColumn = recognize(columns.Last());
    if (lastColumn != nullptr && AreComments(*lastColumn))
        return true;
    if (firstColumn == nullptr)
        return false;
    if (table.GetVertSplitsCount() == 1 && !HasVertRules(table) && areKeywords(*firstColumn, *text))
        return true;
    if (table.GetVertSplitsCount() == 1 && !HasRules(table) &&
        (areListNumbers(*firstColumn) || (lastColumn != nullptr && AreFieldsWithLists(*firstColumn, *lastColumn)) ||
            AreFieldsInText(table, *firstColumn, *text, pageObjects->GetExtractedObjects()->GetLineFragments())))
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
        if (text == nullptr)
            continue;
        const Kst::CArray<const CRecognizedWord*> words = CollectWords(*text);
        const bool isText = std::ranges::any_of(
            words, [](const CRecognizedWord* word) { return Charvo::LettersSets::HasLetters(GetText(*word)); });
        if (columns.IsEmpty() || (leadersCount >= MinLeadersCount && isText)) {
            columns.Add(rect);
            leadersCount = 0;
        }
        columns.Last().UnionRect(rect);
        leadersCount += static_cast<int>(std::ranges::count_if(text->Lines, [](const CRecognizedLine& line) {
            return std::ranges::any_of(line.Words, [](const CRecognizedWord& word) { return isLeader(GetText(word)); });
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
            AreMenusAtFoot(table, objects->GetLineFragments()) || AreRowsUneven(table, objects->GetWordFragments()) ||
            (!HasRules(table) && hasTitle(table, objects->GetLineFragments())))
            texts = GetColumns(table);
        else if ((!HasVertRules(table) && isMenu(table)) || isBar(table, objects->GetWordFragments()))
            texts = getRows(table);
        else if (areTextsBelowBars(table, objects->GetWordFragments()))
            texts = getTexts(table);
        else if (const Kst::CArray<CSRect> parts = findIndexParts(table); !parts.IsEmpty())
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
