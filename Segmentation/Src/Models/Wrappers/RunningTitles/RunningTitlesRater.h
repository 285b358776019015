#pragma once

#include "Finders/RunningTitles/TitlesSearchData.h"
#include "Finders/RunningTitles/VerticalRunningTitleHypothesesFinder.h"
#include "Models/Wrappers/RunningTitles/RunningTitlesQualityCalculator.h"

namespace Folian {

// Makes titles of the hypotheses that were found on one side of an area, and removes those that are none. Sure titles are
// those that are read well, have few lines and stand alone.
class CRunningTitlesRater {
public:
    using CBoxes = CRunningTitlesQualityCalculator::CBoxes;

    // The context and the boxes must outlive the rater.
    CRunningTitlesRater(const CDocumentModelContext& context, const CBoxes& separatorsBoxes);

    void RateTopTitles(CHorzRunningTitleHypotheses& titles) const;
    void RateBottomTitles(CHorzRunningTitleHypotheses& titles) const;
    void RateLeftTitles(CVertRunningTitleHypotheses& titles) const;
    void RateRightTitles(CVertRunningTitleHypotheses& titles) const;

private:
    const CDocumentModelContext& context;
    const CBoxes& separatorsBoxes;
    const IExtractedObjects& extractedObjects;
    const CRunningTitlesQualityCalculator qualityCalculator;

    void rateHorzTitles(CHorzRunningTitleHypotheses& titles, bool areTop) const;
    template <class T> void rateTitles(Kst::CArray<Kst::CPtr<T>>& titles, short CSRect::*orderSide) const;
    bool rateTitle(CRunningTitleHypothesis& title) const;
    void absorbSmallObjects(CSRect& rect) const;
    void compareHeights(const CHorzRunningTitleHypotheses& titles, bool areTop) const;

    CSRect getBodyRect(const CRunningTitleHypothesis& title) const;
    bool isSure(const CRunningTitleHypothesis& title) const;
    bool hasGoodText(const CRunningTitleDocumentModelObject& title) const;
    bool isCrossedByRules(const CSRect& rect, const CSRect& bodyRect, int lineHeight) const;
    bool isOnGradientSeparator(const CRunningTitleHypothesis& title, const CSRect& bodyRect) const;
    bool hasBodyWordNearby(const CRunningTitleDocumentModelObject& title, const CSRect& bodyRect, int distance) const;
};

// The mean height of the titles' lines, of which there must be some.
int CalculateMeanLineHeight(const CLineObjects& lines);

}
