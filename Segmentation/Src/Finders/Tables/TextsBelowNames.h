#pragma once

#include "Objects/Tables/TableStructure.h"
#include <PageObjectsSource.h>

namespace Folian {

// The values of a table of keys may be a name each, with a text below it. Gives that text a row of its own; null when
// the table has other values.
Kst::CPtr<CTableStructure> PartTextsBelowNames(const CTableStructure& table, Scrivo::IPageObjects* pageObjects);

}
