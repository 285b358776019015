#pragma once

#include "LettersBox.h"

namespace Folian {

// Recognizers take a column of bullets or numbers, or a lone mark, for a line that is turned. Where no such line was surely
// read, this makes an upright word of each row. `letters` are those of each word.
void ReadTurnedColumnsByRows(std::vector<Scrivo::CDescribedWord>& words, std::vector<CLetters>& letters);

}
