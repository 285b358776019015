#pragma once

#include "Models/Comparison/InstancesComparators.h"

// Tables of contents against what else the same lines may be.
namespace Folian {

// Speaks against a letter when the page is surely a table of contents.
int CompareBusinessLetterWithTableOfContents(const CInstancesComparison& comparison);

// Weighs notes in the margin against a table of contents there: page numbers make a narrow column.
int CompareMarginTextWithTableOfContents(const CInstancesComparison& comparison);

// Weighs a table of contents against the text, or the tables and pictures, that one column has in its place.
int CompareColumnWithTableOfContents(const CInstancesComparison& comparison);

}
