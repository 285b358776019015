#pragma once

#include "Models/KeyValue/KeyValuePage.h"

namespace Folian {

// The measures that a page is judged by before anything is looked for. Each fills in its members of the page.

void BuildKeyValueLines(CKeyValuePage& page);
void FindWideInvertedZones(CKeyValuePage& page);

// How much text and rules stand in each column of the area. Also measures the line height; without any line that
// remains -1 and there are no columns.
Kst::CArray<int> MeasureColumns(CKeyValuePage& page);
// Cuts the white off the left and the right side, also from the columns.
void TrimAreaToText(CKeyValuePage& page, Kst::CArray<int>& columns);

void FindLongRules(CKeyValuePage& page);
void MeasureRows(CKeyValuePage& page);

}
