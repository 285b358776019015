#pragma once

#include <ExtractedObjects.h>
#include <Quality.h>

namespace Folian {

class CTableStructure;

// What shows a table of few cells, which they alone would not tell from text. All stand apart from what follows.

// A short title with a rule below it, and then names with a text beside them.
bool IsTitledTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects);
// A short title with a rule below it, and then texts that are indented.
bool IsTitledList(const CTableStructure& structure, const IExtractedObjects& extractedObjects);
// Titles of columns in bold print above a single row, with nothing beside them.
bool IsHeadedRow(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// Titles of columns above names that hardly have texts beside them, or in bold print above whatever begins where they do.
bool IsHeadedTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// Names in print of their own with a text beside each, which are indented below a short title.
bool IsTableOfNames(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// Names with a text beside each that begins a part of a line lower, as no text does that goes on from a name.
bool IsStaggeredTable(const CTableStructure& structure);

// Texts in rows that stand further apart than lines do, below a title or text and with nothing beside them.
bool IsSpacedTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// Names far before their texts, where either only some names have a text, or all have several, each in a row of its own.
bool IsUnevenList(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// All cells have a few lines, with more white from row to row than from line to line.
bool IsTableOfLines(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// A single row below titles that stand in the middle of its columns.
bool IsRowBelowCentredTitles(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// Rules around every cell that end with the table, and text in each.
bool IsRuledGrid(const CTableStructure& structure, const IExtractedObjects& extractedObjects);

// What is drawn around the cells may say more than they do: the quality of a table that has one of these signs, if it
// is not far too low for them to count.
CQuality RaiseQualityBySigns(
    CQuality quality, const CTableStructure& structure, const IExtractedObjects& extractedObjects);

}
