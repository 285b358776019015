#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "Session/Mending/RecognizedTextTools.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <TextOrientation.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinRowsCount = 2;
// In heights of the words around the bracket
constexpr int MaxSpace = 1; // between the words of a text
constexpr int MaxColumnsGap = 5;
const Kst::rational MaxRowsGap(3, 2);
constexpr int MinColumnsGap = 2; // between arguments and the signs that part them

// A declaration with its arguments in rows. The first one also holds its name.
struct CDeclaration {
    Kst::CArray<CWordRow> Rows;
    CSRect Bracket; // the word that ends with it
    int ArgumentsLeft;
};

class CDeclarationsSearch {
public:
    CDeclarationsSearch(const Scrivo::IPageObjects& page, IPageRecognizer& recognizer)
        : page(page), recognizer(recognizer), words(page.GetExtractedObjects()->GetWordFragments()) {}

    void Find(Kst::CArray<CDeclaration>& declarations) const {
        for (const CWordFragment* word : words) {
            const CSRect& argument = word->GetRect();
            if (!isText(*word) || !isTextBelow(argument))
                continue;
            const CSRect bracket = findWordBefore(argument);
            CDeclaration declaration = {{}, bracket, argument.Left};
            if (!bracket.IsEmpty() && endsWithOpenBracket(bracket) && findRows(argument, declaration))
                declarations.Add(declaration);
        }
    }

private:
    const Scrivo::IPageObjects& page;
    IPageRecognizer& recognizer;
    const CWordFragments& words;

    static bool isText(const CWordFragment& word) {
        return IsReadText(word) && !word.IsVertical() && !word.IsInverted();
    }

    static bool areLevel(const CSRect& a, const CSRect& b) {
        return 2 * GetCommonHeight(a, b) >= std::min(a.Height(), b.Height());
    }

    Kst::CArray<CSRect> collectWords(const CSRect& rect) const {
        auto found = words.FindInRect(rect);
        Kst::CArray<CSRect> rects;
        for (const CWordFragment* word : found) {
            if (isText(*word))
                rects.Add(word->GetRect());
        }
        rects.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
        return rects;
    }

    // That begins where the argument does.
    bool isTextBelow(const CSRect& argument) const {
        const int tolerance = getTolerance(argument);
        const Kst::CArray<CSRect> below = collectWords({argument.Left - tolerance, argument.Bottom + 1,
            argument.Left + tolerance + 1, argument.Bottom + 2 * argument.Height()});
        return std::ranges::any_of(
            below, [&](const CSRect& word) { return std::abs(word.Left - argument.Left) <= tolerance; });
    }

    static int getTolerance(const CSRect& word) { return std::max(word.Height() / 4, 2); }

    CSRect findWordBefore(const CSRect& word) const {
        const Kst::CArray<CSRect> before =
            collectWords({word.Left - 2 * word.Height(), word.Top, word.Left, word.Bottom});
        return before.IsEmpty() || before.Last().Right > word.Left || !areLevel(before.Last(), word) ||
                word.Left - before.Last().Right > MaxSpace * std::max(word.Height(), before.Last().Height())
            ? CSRect()
            : before.Last();
    }

    Kst::CUnicodeString read(const CSRect& rect) const {
        const Kst::CPtr<CRecognizedText> text =
            recognizer.Recognize(GetRecognitionRect(rect, page, recognizer), false, Scrivo::RT_None, 0);
        Kst::CUnicodeString result;
        if (text == nullptr)
            return result;
        for (const CRecognizedWord* word : CollectWords(*text)) {
            const int x = (word->Rect.Left + word->Rect.Right) / 2;
            const int y = (word->Rect.Top + word->Rect.Bottom) / 2;
            if (rect.Left <= x && x < rect.Right && rect.Top <= y && y < rect.Bottom)
                result += GetText(*word);
        }
        return result;
    }

    bool endsWithOpenBracket(const CSRect& word) const {
        const Kst::CUnicodeString text = read(word);
        return !text.IsEmpty() && text[text.Length() - 1] == u'(';
    }

    // Down to the one in which the bracket is closed, and with white above.
    bool findRows(const CSRect& argument, CDeclaration& declaration) const {
        const int height = std::max(declaration.Bracket.Height(), argument.Height());
        CWordRow row = findRow(UniteRects(declaration.Bracket, argument), 0, height);
        const int left = row.Rect.Left;
        if (left == declaration.Bracket.Left && declaration.Bracket.Width() < height)
            return false; // no name
        if (!collectWords({left, row.Rect.Top - 3 * height / 4, row.Rect.Right, row.Rect.Top - 1}).IsEmpty())
            return false;
        int depth = 1 + countOpenBrackets({argument.Left, row.Rect.Top, row.Rect.Right, row.Rect.Bottom});
        while (true) {
            declaration.Rows.Add(row);
            if (depth <= 0)
                return declaration.Rows.Size() >= MinRowsCount;
            const int bottom = row.Rect.Bottom;
            CSRect next;
            for (const CSRect& word :
                collectWords({left, bottom, row.Rect.Right, bottom + (MaxRowsGap * height).Round()})) {
                if (2 * bottom < word.Top + word.Bottom && (next.IsEmpty() || word.Top < next.Top))
                    next = word;
            }
            if (next.IsEmpty())
                return false;
            row = findRow(next, left, height);
            const bool isBelowArgument = std::abs(row.Rect.Left - argument.Left) <= getTolerance(declaration.Bracket);
            depth += countOpenBrackets(row.Rect);
            if (!isBelowArgument && (depth > 0 || row.Words.Size() > 1 || row.Rect.Left > argument.Left))
                return false;
        }
    }

    // The words that stand beside this one, none of them far from the next.
    CWordRow findRow(const CSRect& word, int left, int height) const {
        CWordRow row = {word, {}};
        for (CSRect previous; previous != row.Rect;) {
            previous = row.Rect;
            row.Words = collectWords({std::max(left, previous.Left - MaxSpace * height), word.Top,
                previous.Right + MaxColumnsGap * height, word.Bottom});
            RemoveIf(row.Words, [&](const CSRect& other) { return !areLevel(other, word); });
            for (const CSRect& other : row.Words)
                row.Rect.UnionRect(other);
        }
        return row;
    }

    int countOpenBrackets(const CSRect& rect) const {
        const Kst::CUnicodeString text = read(rect);
        return static_cast<int>(std::ranges::count(text, u'(') - std::ranges::count(text, u')'));
    }
};

// From left to right. Brackets that stand below each other have a column of their own, and so have signs far behind the
// arguments.
Kst::CArray<CShortInterval> findColumnGaps(const CDeclaration& declaration) {
    const Kst::CArray<CWordRow>& rows = declaration.Rows;
    const CSRect& bracket = declaration.Bracket;
    Kst::CArray<CShortInterval> gaps;
    if (rows.Last().Words.Size() == 1 && rows.Last().Rect.Left < bracket.Right && bracket.Width() < bracket.Height()) {
        for (const CSRect& word : rows.First().Words) {
            if (word.Right <= bracket.Left)
                gaps = {{word.Right, bracket.Left}};
        }
    }
    gaps.Add({bracket.Right, declaration.ArgumentsLeft});
    CShortInterval signs = {declaration.ArgumentsLeft, SHRT_MAX};
    for (const CWordRow& row : rows) {
        for (int i = 1; i < row.Words.Size(); i++) {
            if (row.Words[i].Left - row.Words[i - 1].Right >= MinColumnsGap * bracket.Height())
                signs.End = std::min(signs.End, row.Words[i].Left);
        }
    }
    for (const CWordRow& row : rows) {
        for (const CSRect& word : row.Words) {
            if (word.Left < signs.End)
                signs.Begin = std::max(signs.Begin, word.Right);
        }
    }
    if (signs.End != SHRT_MAX && signs.Begin < signs.End)
        gaps.Add(signs);
    return gaps;
}

}

void AddArgumentTables(Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& foundLayout) {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return;
    Kst::CArray<CDeclaration> declarations;
    CDeclarationsSearch(page, *recognizer).Find(declarations);
    CFoundBlocks tables;
    for (const CDeclaration& declaration : declarations)
        tables.Add(MakeTableOfWords(declaration.Rows, findColumnGaps(declaration)));
    TakeTablesFromTexts(tables, page, foundLayout);
}

}
