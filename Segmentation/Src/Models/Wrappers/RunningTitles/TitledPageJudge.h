#pragma once

#include "Models/Wrappers/RunningTitles/TitlesVariant.h"

namespace Folian {

class CDocumentModelContext;
class CDocumentModelInstance;

// Judges a choice of titles once the body of the page has been read.
class CTitledPageJudge {
public:
    // All must outlive the judge.
    CTitledPageJudge(const CDocumentModelContext& context, const CTitlesVariant& variant,
        const CDocumentModelInstance& bodyInstance);

    // Rates page and titles together: titles are lowered that touch the body, have much larger letters or are joined to
    // it by vertical rules.
    CQuality CalculateQuality() const;

    // Whether the titles can be relied on, given that quality.
    bool AreTitlesConfirmed(CQuality quality) const;

private:
    const CDocumentModelContext& context;
    const IExtractedObjects& extractedObjects;
    const CTitlesVariant& variant;
    const CDocumentModelInstance& bodyInstance;
    const CSRect bodyRect; // of what was found
    const int kernelHeight; // of the body's text, or -1
    const int interlineDistance; // the same

    CQuality calculateSideFactor(
        const CHorzRunningTitleHypotheses& titles, const CHorzRunningTitleHypotheses& oppositeTitles) const;
    CQuality calculateGapQuality(const CHorzRunningTitleHypotheses& titles, const CSRect& pageRect) const;
    CQuality calculateLettersQuality(const CHorzRunningTitleHypotheses& titles, const CSRect& pageRect) const;
    CQuality calculateRulesQuality(const CSRect& titlesRect, const CSRect& pageRect) const;

    bool isHorzSideConfirmed(const CHorzRunningTitleHypotheses& titles) const;
    bool areTitlesConfirmed(const CVertRunningTitleHypotheses& titles) const;
    bool isTitleConfirmed(const CRunningTitleDocumentModelObject& title) const;
    bool isCloseToBody(const CHorzRunningTitleHypotheses& titles, const CSRect& titlesRect) const;
    bool looksLikeBodyLine(const CHorzRunningTitleHypotheses& titles, int lineHeight) const;
    bool isCloseToBlock(const CSRect& titlesRect, int lineHeight, int maxTextGap) const;
    bool hasCommonRule(const CSRect& titlesRect) const;
};

}
