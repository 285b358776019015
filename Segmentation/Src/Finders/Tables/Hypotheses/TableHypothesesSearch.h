#pragma once

#include "Finders/Tables/Hypotheses/HypothesisRectFitter.h"
#include "Finders/Tables/TableHypothesesFinderParams.h"
#include "Objects/Tables/TableColumnInfo.h"
#include "Objects/Tables/TableSplitLine.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

// What the searches for places of tables share, and what they have found.
struct CTableHypothesesSearch {
    const ITableHypothesesFinderParams& Params;
    const IExtractedObjects& ExtractedObjects;
    const Scrivo::IPageInfo& PageInfo;
    const CHypothesisRectFitter& Fitter;
    CLineFragments& Lines;
    const int LineHeight; // -1 when unknown
    const Kst::CArray<CSeparatorVariant>& Separators; // drawn ones

    int Count = 0;

    int GetKnownLineHeight() const { return LineHeight == -1 ? 0 : LineHeight; }
    // On a page of very many rules the searches end early.
    bool IsFull() const { return Count >= MaxCount; }
    // A rectangle is taken once, an empty one never.
    void Add(const CSRect& rect, TTableHypothesisKind kind, Kst::CArray<CTableSplitLine>& hypotheses);
    static void AddUncounted(const CSRect& rect, TTableHypothesisKind kind, Kst::CArray<CTableSplitLine>& hypotheses);
    static void Append(const Kst::CArray<CTableSplitLine>& source, Kst::CArray<CTableSplitLine>& hypotheses);

private:
    static constexpr int MaxCount = 256;
};

// Appends tables between rules: grids, stacks of rules, and pairs that white columns join.
void FindTablesBySeparatorGroups(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses);
// Appends tables of aligned lines in columns side by side.
void FindTablesByTextColumns(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    const Kst::CArray<CTableColumnInfo>& columns, Kst::CArray<CTableSplitLine>& hypotheses);
// Appends tables whose rows are a name and what is said of it.
void FindTablesByKeyRows(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses);
// Appends tables between clusters of white gaps.
void FindTablesByWhiteSeparators(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses);

}
