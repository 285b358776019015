/*
 * Declares a const comparison of two charts behind one public query. The private rules each weigh
 * one pair of kinds among flow, graphic and bar charts, and the evidence and counting helpers
 * return plain flags or numbers. Every method is const, so a judge keeps no state between
 * comparisons.
 */
#pragma once

#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CBarChart;
class CChart;
class CFlowChart;
class CGraphicChart;
class IExtractedObjects;

// Decides which of two charts that overlap is the real one: of one kind the better, else by what each would explain.
class CChartsJudge {
public:
    CChartsJudge(const Scrivo::IPageObjects& pageObjects, int textHeight);

    bool IsFirstPreferred(const CChart& a, const CChart& b) const;

private:
    // Held by reference, so the extracted objects must outlive the judge.
    const IExtractedObjects& extractedObjects;
    const int resolution;
    const int textHeight;

    bool isFlowPreferredToGraphic(const CFlowChart& flow, const CGraphicChart& graphic) const;
    bool isGraphicPreferredToBar(const CGraphicChart& graphic, const CBarChart& bar) const;
    bool isFlowPreferredToBar(const CFlowChart& flow, const CBarChart& bar) const;
    bool hasBarEvidence(const CGraphicChart& graphic, const CBarChart& bar) const;
    bool hasGraphicEvidence(const CGraphicChart& graphic, const CBarChart& bar) const;
    bool hasColoredBars(const CBarChart& bar) const;
    int countCappedBars(const CBarChart& bar) const;
    void countSeparatorRuns(const CBarChart& bar, const CSRect& rect, int& alongBars, int& acrossBars) const;
    int countLongSeparators(const CSRect& rect, bool isVertical, int minLength) const;
    template <class TWords> CSRect getGraphicWordsRect(const TWords& words) const;
};

}
