#pragma once

#include <PageRecognizer.h>

namespace Folian {

class CLineFragments;

// Whether all characters of the text in the rectangle are as wide as each other, while the rest of the page is in print.
// There words stand below each other as in a table, for instance in a program. Running text may stand above them.
bool IsTypedOnPrintedPage(const CRecognizedText& text, const CSRect& rect, const CLineFragments& pageLines);

}
