#pragma once

#include <PageRecognizer.h>

namespace Folian {

bool IsMark(const Kst::CUnicodeString& text);

const Kst::CUnicodeString& GetText(const CRecognizedWord& word);

Kst::CArray<const CRecognizedWord*> CollectWords(const CRecognizedText& text);

// To the next word of the row; INT_MAX at its end.
int MeasureGap(const CRecognizedWord& word, const Kst::CArray<const CRecognizedWord*>& words);

CSRect GetLineRect(const CRecognizedLine& line);

}
