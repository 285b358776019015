#pragma once

#include <PageRecognizer.h>

namespace Folian {

// The width of all characters when that is one, else 0.
double MeasureCharacter(const Kst::CArray<const CRecognizedWord*>& words);

// The same of words with letters, which may be few. Digits are as wide as each other in most prints.
double MeasureTypedCharacter(const Kst::CArray<const CRecognizedWord*>& words);

}
