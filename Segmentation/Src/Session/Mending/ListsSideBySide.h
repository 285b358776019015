#pragma once

#include <LineFragment.h>

namespace Folian {

class CFoundTableBlock;

// Whether the columns of a table without rules are lists that happen to stand side by side: in each of them line follows
// line, and they end at different heights. Its rows mean nothing. The table may have only a part of the lists, so all
// lines of the page are wanted.
bool AreListsSideBySide(const CFoundTableBlock& table, const CLineFragments& pageLines);

}
