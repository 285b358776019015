#pragma once

#include "Finders/Tables/TableHeaderAnalysisCommonParams.h"
#include <IrregularGrid.h>
#include <SeparatedObject.h>

namespace Folian {

// The words of a table, by the cells that its split points make.
using CTableWordsGrid = CIrregularGrid<CSeparatedObject>;

// Around the words that lie in the cells by half at least.
CSRect GetTextBox(const CGridRange& range, const CTableWordsGrid& words);

// How much of the interval the cut covers. The quick analysis sees its drawn parts only, the others all separators there
// and text that looks like one.
int GetCoveredLength(
    const CTableHeaderAnalysisCommonParams& params, const CSplitPoint& splitPoint, const CShortInterval& interval);
// Whether the cut between two rows is drawn over half of each column.
bool IsExplicitAcrossAllColumns(const CTableHeaderAnalysisCommonParams& params, const CSplitPoint& horzSplitPoint);
// Whether a line is nothing but a piece of the cut that was taken for text.
bool IsLineCrossedBySplitPoint(int lineHeight, const CSplitPoint& splitPoint, const CLineFragment& line);

// How well white columns fit a vertical cut. Those at its position count most.
CQuality GetTentCoverage(const CSplitPoint& vertSplitPoint, const CShortInterval& interval, int lineHeight);

// What a quality is worth between two candidates: 0 to 100.
int ConvertToPoints(CQuality quality);

}
