#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// What may be an axis at one side of a bar chart: a drawn line, or an empty strip beside the bars.
struct CAxisHypothesis {
    int Side = CS_Left;
    bool IsValueAxis = false; // it runs along the bars
    bool HasLine = false;
    CShortInterval HorzExtent;
    CShortInterval VertExtent;
    CChartAxisText Labels;
    CChartAxisText Title;

    bool IsVertical() const { return IsVerticalSide(Side); }
    bool IsLowSide() const { return Folian::IsLowSide(Side); }
    const CShortInterval& GetAlong() const { return IsVertical() ? VertExtent : HorzExtent; }
    const CShortInterval& GetAcross() const { return IsVertical() ? HorzExtent : VertExtent; }
    void SetAlong(const CShortInterval& extent) { (IsVertical() ? VertExtent : HorzExtent) = extent; }
    void SetAcross(const CShortInterval& extent) { (IsVertical() ? HorzExtent : VertExtent) = extent; }
    CSRect GetRect() const { return {HorzExtent.Begin, VertExtent.Begin, HorzExtent.End, VertExtent.End}; }
};

// A bar chart whose axes are sought, and what lies around it.
class CBarChartPlace {
public:
    // All must outlive the place; the lines may be null.
    CBarChartPlace(const CBarChart& chart, const Scrivo::IPageObjects* pageObjects, const Image::IRegion* area,
        int textHeight, const CLineFragments* lines);

protected:
    const CBarChart& chart;
    const Scrivo::IPageObjects* const pageObjects;
    const IExtractedObjects* const objects;
    const Image::IRegion* const area;
    const CSRect areaRect;
    const int textHeight;
    const CLineFragments* const lines;
    const CSRect barsRect;
    const int resolution;
};

// Reads the labels and the title of an axis of a bar chart.
class CAxisScaleFinder : private CBarChartPlace {
public:
    explicit CAxisScaleFinder(const CBarChartPlace& place);

    // Numbers of a value axis, names of a category axis. False: the hypothesis is no axis.
    bool FindLabels(const CAxisHypothesis& axis, CChartAxisText& labels) const;

    // Only the value axis of vertical bars has a title: turned, at the outer side of its labels, or above it.
    bool FindTitleBesideLabels(const CAxisHypothesis& axis, CChartAxisText& title) const;
    bool FindTitleAboveAxis(const CAxisHypothesis& axis, CChartAxisText& title) const;

private:
    using CLines = Kst::CArray<CLineFragment*>;
    using CWords = Kst::CArray<CWordFragment*>;
    using CIntervals = Kst::CArray<CShortInterval>;

    const bool isDigitalPage;
    const bool isCjkPage;

    bool hasLineLabels(const CAxisHypothesis& axis) const;
    bool collectLabels(const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const;
    bool findLabelsBesideLine(const CAxisHypothesis& axis, CChartAxisText& labels) const;
    bool findLabelsInStrip(const CAxisHypothesis& axis, CChartAxisText& labels) const;
    void growLabelsBand(
        const CAxisHypothesis& axis, const CSRect& band, bool isTowardLowEnd, CChartAxisText& labels) const;
    bool doLabelsCoverBars(const CAxisHypothesis& axis, const CSRect& labelsRect) const;
    void extendHorizontalLabels(CChartAxisText& labels) const;
    bool findContinuingWords(const CChartAxisText& labels, CWords& accepted) const;

    // AxisLabelCollectors.cpp
    bool collectWordLabels(const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const;
    void rejectWordsInTextBlock(const CAxisHypothesis& axis, CWords& words) const;
    int calculateTypicalLabelHeight(const CWords& words, int play) const;
    CSRect getLabelRect(const CWordFragment& word) const;
    bool areLabels(const CAxisHypothesis& axis, const Kst::CArray<CSRect>& rects, int minHeight, int maxHeight) const;
    bool areLabelsRegular(const CIntervals& labels, int period, int height, int maxGap) const;
    bool collectLineLabels(const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const;
    bool doLinesMatchBars(const CLines& bandLines) const;
    bool doLinesEnterBars(const CAxisHypothesis& axis, const CLines& bandLines) const;
    bool areLinesInTextBlock(const CAxisHypothesis& axis, const CLines& bandLines) const;
    void projectLines(const CLines& list, bool useKernel, CIntervals& rows) const;
    void findTextRows(const CAxisHypothesis& axis, const CSRect& rect, CIntervals& rows) const;

    // AxisTitleFinder.cpp
    Kst::CPtr<CLineFragments> extractLines(const CSRect& rect) const;
    bool findTitleColumn(
        const CAxisHypothesis& axis, const CSRect& strip, const CLines& list, CShortInterval& column) const;
    bool isTitleSeparated(const CLines& list, const CSRect& labelsRect) const;
    bool isTitlePlace(const CAxisHypothesis& axis, const CSRect& axisRect, const CSRect& titleRect) const;
};

}
