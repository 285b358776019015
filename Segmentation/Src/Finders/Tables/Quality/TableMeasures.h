#pragma once

#include "Finders/Tables/Quality/TableStructureMeasures.h"
#include <ExtractedObjects.h>

namespace Folian {

constexpr int UnmeasuredWordHeight = -2;

// Measures of a table among the objects of its page that several criteria of its quality share.
class CTableMeasures : public CTableStructureMeasures {
public:
    CTableMeasures(const CTableStructure& structure, const CTableQualityCalculatorParams& params, int wordHeight);

    const IExtractedObjects& Objects;
    const CSRect& Rect; // of the table
    const int TextHeight; // as `LineHeight`, but 0 when unknown
    const bool HasPlainLetters;

    // -1 when unknown. `WordHeight` may be `UnmeasuredWordHeight`, for few criteria need it on pages that are not digital.
    int GetWordHeight() const;

    // Whether the rectangle lies along a drawn cut of the table.
    bool IsOnExplicitSplit(const CSRect& rect, int tolerance) const;
    // The same for one cut.
    static bool IsNearExplicitSplit(const CSplitPoint& splitPoint, const CSRect& rect, int tolerance);

    // Whether a word was read as text. A mark never is, if asked so.
    bool IsConfidentWord(const CWordFragment& word, bool isStrict) const;

    // Calls the function with all cuts: the borders that there are, and those between the rows and columns.
    template <class TFunction> bool AnySplit(const TFunction& function) const;
};

template <class TFunction> bool CTableMeasures::AnySplit(const TFunction& function) const {
    const CTableGridStructure& grid = GetGrid();
    const auto test = [&function](const CTableSplitPoint* split) { return split != nullptr && function(*split); };
    if (test(grid.GetTopBorder()))
        return true;
    for (const CTableSplitPoint* split : grid.GetHorzSplits()) {
        if (test(split))
            return true;
    }
    if (test(grid.GetBottomBorder()) || test(grid.GetLeftBorder()))
        return true;
    for (const CTableSplitPoint* split : grid.GetVertSplits()) {
        if (test(split))
            return true;
    }
    return test(grid.GetRightBorder());
}

}
