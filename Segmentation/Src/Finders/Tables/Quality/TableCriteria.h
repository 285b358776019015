#pragma once

#include "Finders/Tables/Quality/TableMeasures.h"

namespace Folian {

// What may speak against a table, a function for each `TTableQualityCriterion`.

// The cells and the cuts between them.
CQuality RateCellsGeometry(const CTableMeasures& table);
CQuality RateNonUniformCellsText(const CTableMeasures& table);
CQuality RateTransparentHorzSplits(const CTableMeasures& table);
CQuality RateTransparentVertSplits(const CTableMeasures& table);
CQuality RateInvertedZonesIntersection(const CTableMeasures& table);

// Text and pictures around and in the table.
CQuality RateStickingOutText(const CTableMeasures& table);
CQuality RatePicturesIntersection(const CTableMeasures& table);
CQuality RateCellsTextStickingOutOfTable(const CTableMeasures& table);

// Separators.
CQuality RateFreeSeparators(const CTableMeasures& table);
CQuality RateStickingOutSeparators(const CTableMeasures& table);
CQuality RateInputFields(const CTableMeasures& table);

// The first and last rows and columns.
CQuality RateBottomFullWidthCellWithGarbage(const CTableMeasures& table);
CQuality RateDrawing(const CTableMeasures& table);
CQuality RateBottomRowWithWhiteBorders(const CTableMeasures& table);
CQuality RateTopFullWidthCellWithText(const CTableMeasures& table);
CQuality RateLeftColumnWithWhiteBorders(const CTableMeasures& table);
CQuality RateRightColumnWithWhiteBorders(const CTableMeasures& table);
CQuality RateEmptyInternalColumn(const CTableMeasures& table);
CQuality RateTopEmptyRect(const CTableMeasures& table);
CQuality RateTopRowWithWhiteBorders(const CTableMeasures& table);
CQuality RateTopRowWithLotsOfText(const CTableMeasures& table);

// How much lies in each row and column; `BestQuality` when none is empty.
CQuality RateEmptyBands(const CTableMeasures& table, bool areRows);

}
