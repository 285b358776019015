#pragma once

#include "Objects/Tables/TableStructure.h"
#include <PageObjectsSource.h>

namespace Folian {

// The rows of a table of keys may end between the lines of texts, or hold a name with a text below it. Finds as many
// rows, or one for each such text, that suit the texts better; null when there are none.
Kst::CPtr<CTableStructure> FollowTextsOfKeys(const CTableStructure& table, Scrivo::IPageObjects* pageObjects);

}
