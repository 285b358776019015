#pragma once

#include <PageDescription.h>
#include <Rect.h>

#include <vector>

namespace Image {
class IRLEImageReader;
}

namespace Folian {

// The connected parts of ink that a word owns.
using CLetters = std::vector<CSRect>;

int GetSide(const CSRect& rect); // the longer one
int GetTallestHeight(const CLetters& letters);
CSRect GetLettersRect(const CLetters& letters); // around all

// Fits the box of a word to its letters. Specks and rules that the recognizer took in stay outside, and letters that it cut
// come in whole; where letters are missing, since they touch others, the box stays as it is. `pageHeight` is that of the
// tallest letter in most words. Light letters take the reader of the inverted image.
void FitBoxToLetters(
    Image::IRLEImageReader& reader, const CLetters& letters, int pageHeight, Scrivo::CDescribedWord& word);

}
