#pragma once

#include <Array.h>
#include <LineFragment.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CBlackSeparator;
class CChart;
class CGraphicChart;
class IExtractedObjects;

// Finds what belongs to the axes of charts: numbers and names beside the chart, which no text line took, whole lines
// of them with the titles further out, and the lines that are drawn as axes.
//
//     CAxisLocator locator(area, extractedObjects, lines, textHeight);
//     if (locator.LocateVerticalAxisLabels(chart, true))
//         ... the chart has grown to the left
class CAxisLocator {
public:
    // All must outlive the locator; the lines may be null.
    CAxisLocator(const Image::IRegion* area, const IExtractedObjects* extractedObjects, const CLineFragments* lines,
        int textHeight);

    // No labels are sought behind a long horizontal separator.
    void SetClipBySeparators(bool value) { isClippedBySeparators = value; }

    // These add words to the chart, each as a line. Has any been added?
    bool LocateHorizontalAxisLabels(CChart& chart, bool isAbove) const;
    bool LocateVerticalAxisLabels(CChart& chart, bool isLeft) const;

    // Adds the lines of labels and titles to the chart and its axes. Have all four sides got both?
    bool LocateAxesTexts(CGraphicChart& chart) const;

    // The drawn axes of a plot, or null: one at the left and one above or below.
    void FindAxisSeparators(const CSRect& rect, const CBlackSeparator*& left, const CBlackSeparator*& top,
        const CBlackSeparator*& bottom) const;

private:
    using CSeparators = Kst::CArray<const CBlackSeparator*>;
    using CWords = Kst::CArray<CWordFragment*>;
    using CLines = Kst::CArray<CLineFragment*>;

    const Image::IRegion* const area;
    const CSRect areaRect;
    const IExtractedObjects* const extractedObjects;
    const CLineFragments* const lines;
    const int textHeight;
    const int resolution;
    bool isClippedBySeparators = false;
    CSeparators horizontalSeparators; // inside the area
    CSeparators verticalSeparators;

    bool canBeLabel(const CWordFragment& word) const;
    int calculateLabelsDistance(const CWords& words, const CSRect& chartRect, int side, int minDistance) const;
    void clipBySeparators(bool isAbove, CSRect& band) const;
    bool areWordsOfLineBeside(const CWords& words, const CChart& chart, bool isAbove, int distance) const;
    bool isDenseTextLine(const CLineFragment& line, const CSRect& chartRect) const;
    bool areWordsOfLongLine(const CWords& words, const CSRect& chartRect) const;

    CSRect getTextBand(const CGraphicChart& chart, int side) const;
    CLines collectTextCandidates(const CGraphicChart& chart, int side) const;
    Kst::CArray<CLines> groupCandidates(const CLines& candidates, bool isVertical) const;
    bool isLabelsGroup(const CLines& group, const CSRect& chartRect, int side) const;
    bool isTitleGroup(const CLines& group, const CSRect& chartRect, int side) const;
    void findHorizontalSeparators(
        const CSRect& rect, int tolerance, const CBlackSeparator*& top, const CBlackSeparator*& bottom) const;
    bool isCorner(const CBlackSeparator* horizontal, const CBlackSeparator* vertical) const;
};

}
