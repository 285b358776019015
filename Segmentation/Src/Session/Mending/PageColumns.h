#pragma once

#include <LineFragment.h>

namespace Folian {

class CFoundTableBlock;

// Whether the two columns of a table without rules are pieces of the page's own columns, as a menu and the text beside
// it. The white between them goes on far above or below the table, and along it the lines of one column only.
bool ArePiecesOfPageColumns(const CFoundTableBlock& table, const CLineFragments& pageLines);

// Whether a table without rules stands light on dark at the foot of a page that is dark on light elsewhere. Web pages
// have their last menus there.
bool AreMenusAtFoot(const CFoundTableBlock& table, const CLineFragments& pageLines);

}
