#pragma once

#include <WordFragment.h>

namespace Folian {

class CFoundTableBlock;

// Whether the texts in the rows of a table without rules are not level, as those of a menu and the text beside it. In a
// row the first or the last lines or the middles of the texts are, or one of them always stands as much lower.
bool AreRowsUneven(const CFoundTableBlock& table, const CWordFragments& pageWords);

}
