#pragma once

#include "Objects/Charts/Chart.h"
#include <Array.h>
#include <functional>
#include <LineFragment.h>

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;

// Widens a chart step by step over the lines, marks and separators around it, until nothing is added that makes it
// larger. Lines that are part of a paragraph stay outside.
class CChartGrowth {
public:
    struct CParams {
        const Image::IRegion& Area;
        const CSRect AreaRect;
        const IExtractedObjects& ExtractedObjects;
        const CLineFragments* Lines; // or null
        int TextHeight;
        bool IsStandardPage;
        std::function<bool(const CLineFragment& line)> CanAddLine;
        std::function<bool(const CSRect& rect)> IsNearChart;
    };

    CChartGrowth(CChart& chart, const CParams& params);

    bool Grow(); // has the rectangle changed?

private:
    using CLines = Kst::CArray<CLineFragment*>;
    using CStrips = Kst::CArray<CSRect>;

    CChart& chart;
    const CParams& params;
    const int resolution;
    const int stackDistance; // from a line to the next one of its paragraph

    bool isInArea(const CSRect& rect) const;
    void collectLines(const CStrips& strips, CLines& candidates) const;
    CQuality calculateLineQuality(const CLineFragment& line) const;
    void addLines(const CLines& candidates);
    bool isLineOfParagraph(const CLineFragment& line) const;
    int countStackedLines(const CLineFragment& line, bool isBefore) const;
    CLines findStackedLines(const CSRect& probe, const CLineFragment& line, bool isBefore) const;
    bool isLineBesideObject(const CLineFragment& line) const;
    void addWords(const CStrips& strips, const CLines& candidates);
    bool canAddWord(const CSRect& strip, const CWordFragment& word) const;
    bool holdsForeignText(const CWordFragment& picture) const;
    bool isCandidateNearChart(const CSRect& searchedRect, const CSRect& rect) const;
    template <class T, class THeld>
    Kst::CArray<const T*> findSeparators(const CRectangularObjectsContainer<T>& horizontal,
        const CRectangularObjectsContainer<T>& vertical, const CSRect& searchedRect, const THeld& held) const;
};

}
