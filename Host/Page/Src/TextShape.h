#pragma once

#include <UnicodeString.h>

namespace Folian {

// How the letters of a text stand to its kernel, the band of letters like "x".
struct CTextShape {
    bool HasKernel = false; // has Latin, Greek or Cyrillic letters or digits
    bool HasUpperParts = false;
    bool HasLowerParts = false;
};

CTextShape GetTextShape(const Kst::CUnicodeString& text);

}
