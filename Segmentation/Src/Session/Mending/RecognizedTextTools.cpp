#include "Session/Mending/RecognizedTextTools.h"

#include <algorithm>
#include <climits>
#include <RectTools.h>
#include <Unicode.h>

namespace Folian {

bool IsMark(const Kst::CUnicodeString& text) {
    for (int i = 0; i < text.Length(); i++) {
        if (Charvo::LettersSets::Letters.Has(text[i]) || Charvo::LettersSets::DecimalNumerals.Has(text[i]))
            return false;
    }
    return true;
}

const Kst::CUnicodeString& GetText(const CRecognizedWord& word) {
    return word.Variants.First().Text;
}

Kst::CArray<const CRecognizedWord*> CollectWords(const CRecognizedText& text) {
    Kst::CArray<const CRecognizedWord*> words;
    for (const CRecognizedLine& line : text.Lines) {
        for (const CRecognizedWord& word : line.Words)
            words.Add(&word);
    }
    return words;
}

int MeasureGap(const CRecognizedWord& word, const Kst::CArray<const CRecognizedWord*>& words) {
    int gap = INT_MAX;
    for (const CRecognizedWord* next : words) {
        if (next->Rect.Left >= word.Rect.Right && OverlapVertically(next->Rect, word.Rect))
            gap = std::min(gap, next->Rect.Left - word.Rect.Right);
    }
    return gap;
}

CSRect GetLineRect(const CRecognizedLine& line) {
    CSRect rect;
    for (const CRecognizedWord& word : line.Words)
        rect.UnionRect(word.Rect);
    return rect;
}

}
