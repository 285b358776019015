#pragma once

#include <Blocks.h>
#include <PageDescription.h>
#include <vector>

namespace Scrivo {

typedef std::vector<const CDescribedWord*> CWordLine;

// Puts the words of a block into its lines: lines in the order in which they are read, words in the order in which
// their text is written. `words` stand in the order of the description.
std::vector<CWordLine> BuildWordLines(const CWordLine& words, const ITextOrientation& orientation, bool isRightToLeft);

}
