#pragma once

#include "Models/Comparison/InstancesComparators.h"

// Tables of contents against what else the same lines may be.
namespace Folian {

// A letter against a page that is surely a table of contents.
int CompareBusinessLetterWithTableOfContents(const CInstancesComparison& comparison);

// Notes in the margin against a table of contents there: page numbers make a narrow column.
int CompareMarginTextWithTableOfContents(const CInstancesComparison& comparison);

// A table of contents against the text, or the tables and pictures, that one column has in its place.
int CompareColumnWithTableOfContents(const CInstancesComparison& comparison);

}
