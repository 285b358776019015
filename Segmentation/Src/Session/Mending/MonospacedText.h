#pragma once

#include <PageRecognizer.h>

namespace Folian {

// The width of all characters when that is one, else 0.
double MeasureCharacter(const Kst::CArray<const CRecognizedWord*>& words);

// The same of words with letters, which may be few. Digits are as wide as each other in most prints.
double MeasureTypedCharacter(const Kst::CArray<const CRecognizedWord*>& words);

// How many words can be measured in a line without characters of this width; 0 when there are any.
int CountWordsOfOtherPrint(const CRecognizedLine& line, double characterWidth);

}
