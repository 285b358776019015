#pragma once

#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"

namespace Folian {

class CBarChart;
struct CChartAxis;

// How the cuts and cells of a table lie to the bars, axes and drawings of a chart on the same place.
//
// Bars that stand side by side have their edges at columns, those that lie one under another at rows: `areRows` chooses
// the cuts and with them the edges of the bars, top and bottom or left and right.
class CTableChartMeasures {
public:
    using CRects = Kst::CArray<CSRect>;

    CTableChartMeasures(const CConflictContext& context, const CTableStructure& table);

    // How much of the way outside the axis, up to the edges of the table, is drawn along the axis.
    CQuality RateContinuationOfAxis(const CChartAxis& axis) const;

    int CountBarsAtTableBorder(const CRects& bars, int limit, bool areRows, bool isStart) const;
    int CountBarsBetweenSplits(const CRects& bars, int limit, bool areRows) const; // with both edges near a cut
    int CountBarsContinuedBySplits(const CRects& bars, int limit, bool areRows) const;
    void CountDrawnSplitsAcross(
        const CSRect& rect, int minColumnLength, int minRowLength, int& columnsCount, int& rowsCount) const;

    bool DoesTableExceedFrame(const CBarChart& chart) const;

    // What of the rectangle is text, and what is drawn there besides.
    struct CContent {
        Kst::CPtr<Image::IRegion> Graphics;
        int TextPixels = 0;
        int CellsArea = 0;
    };
    CContent MeasureContent(const CSRect& rect) const;
    int CountFilledRects(const CRects& rects, const Image::IRegion& graphics) const;

    // The area of cells inside `clip`, or of all when it is empty, as far as long thin lines in them are text.
    long long MeasureTextInThinLines(const CSRect& clip, int minLength, int maxThickness) const;

private:
    const CConflictContext& context;
    const CTableStructure& table;
    const int point; // in pixels

    const CTableSplitPoint* getBorder(bool areRows, bool isFirst) const;
    void collectSplitIntervals(bool areRows, Kst::CArray<CShortInterval>& intervals) const;
    Kst::CPtr<Image::IRegion> createTextRegion(const CSRect& rect) const;
    bool isFilled(const CSRect& rect, const Image::IRegion& graphics) const;
};

}
