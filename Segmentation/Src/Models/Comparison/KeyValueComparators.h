#pragma once

#include "Models/Comparison/InstancesComparators.h"

// Forms: whether what one instance reads as keys and values is that, seen beside the other instance.
namespace Folian {

// All in all: is it a form or the text that the other instance reads?
int CompareByKeyValue(const CInstancesComparison& comparison);

// The keys of a form end with colons, where the other instance reads text.
int CompareByColonsInKey(const CInstancesComparison& comparison);

// Faults of the keys: white columns through them, an empty first one, several empty ones, rules in them.
int CompareByWhiteSeparatorsInKey(const CInstancesComparison& comparison);
int CompareByEmptyFirstKeyInKeyValueTable(const CInstancesComparison& comparison);
int CompareByMoreThanOneEmptyKey(const CInstancesComparison& comparison);
int CompareByVertSeparatorsInKey(const CInstancesComparison& comparison);

// The other instance joins keys that stand apart, or keys with their values.
int CompareByMergedKeys(const CInstancesComparison& comparison);
int CompareByMergedKeyAndValue(const CInstancesComparison& comparison);

// Faults of the table as a whole.
int CompareByExtensionsInKeyValueTable(const CInstancesComparison& comparison); // lines to be filled in
int CompareByKeyValueColumnsWidth(const CInstancesComparison& comparison); // columns of equal width
int CompareByValueTextAlignment(const CInstancesComparison& comparison); // values that are running text
int CompareByWhiteGapsInKeyValue(const CInstancesComparison& comparison); // white columns through cells
int CompareByOutstandingExplicitSeparatorsFromKeyValue(const CInstancesComparison& comparison);
int CompareByBoxesInsideKeyValue(const CInstancesComparison& comparison);

// What one instance reads as keys and values is an ordinary table for the other, which keeps each of its rows.
int CompareByTablesReadAsKeys(const CInstancesComparison& comparison);

// A form beside which the other instance sees marginal notes.
int CompareByFalseMarginOnKeyValue(const CInstancesComparison& comparison);

// Headings that one instance keeps apart: those of a curriculum vitae, and the head of a contract in a single column.
int CompareByCVHeaders(const CInstancesComparison& comparison);
int CompareByLeaseHeaderLoss(const CInstancesComparison& comparison);

// One instance loses what the other one has: tables, rows of a table, values, a heading between two tables.
int CompareByLostKeyValueTables(const CInstancesComparison& comparison);
int CompareByPartiallyFoundKeyValueTable(const CInstancesComparison& comparison);
int CompareByLostValueParts(const CInstancesComparison& comparison);
int CompareByTwoKeyValuesAndHeaderBetweenInsideSingleTable(const CInstancesComparison& comparison);

}
