#pragma once

#include <PageRecognizer.h>

namespace Folian {

class CLineFragments;

// Signs of preformatted text, in which words stand below each other as in a table.

// With characters, as "+-----+-----+".
bool HasDrawnFrames(const Kst::CArray<const CRecognizedWord*>& words);

// In a program most rows end a statement or begin a block, or all but a few end at least a part of a list.
bool IsProgram(const Kst::CArray<const CRecognizedWord*>& words);

// Remarks at the ends of the lines of a program.
bool AreComments(const CRecognizedText& column);

// Numbers in small type that count the lines of a listing. Remarks may stand between the lines.
bool AreLinesNumbered(const Kst::CArray<const CRecognizedWord*>& words);

// In monospaced text one space parts words, and more of them columns.
bool HasSingleSpaces(const Kst::CArray<const CRecognizedWord*>& words, double width);

// The width of their characters, also when running text stands above them; 0 when they are not typed.
double MeasureTypedLines(const CRecognizedText& text);

// Whether other text of a page that is typed in a rectangle is in print, where spaces are narrower than characters.
bool HasPrintOutside(const CLineFragments& pageLines, const CSRect& rect, double characterWidth);

}
