#pragma once

#include "Finders/Pictures/Screenshots/CalloutConnectors.h"
#include "Objects/Text/AdditionalTextBlock.h"

namespace Folian {

// The texts that point at a screenshot from outside, and the strokes that lead to them.
struct CScreenshotCallouts {
    CScreenshotDocumentModelObject* Screenshot = nullptr;
    Kst::CPointerArray<CAdditionalTextBlock> Texts;
    CCalloutConnectors::CAreas LabelConnectors; // those that end in a balloon with its label
    CCalloutConnectors::CAreas Connectors; // all
};

// Finds the callouts of screenshots: texts beside them that strokes tie to something inside, and numbered balloons.
class CCalloutsFinder {
public:
    using CScreenshots = CCalloutConnectors::CScreenshots;

    CCalloutsFinder(
        const CScreenshotsArea& area, const Kst::CArray<CSeparatorsBox>& boxes, const CScreenshots& screenshots);

    // One entry for each screenshot that has any.
    void Find(Kst::CPointerArray<CScreenshotCallouts>& callouts) const;

private:
    using CHypotheses = Kst::CPointerArray<CScreenshotCallouts>;
    using CTexts = Kst::CPointerArray<CAdditionalTextBlock>;

    const CScreenshotsArea& area;
    const CScreenshots& screenshots;
    const CCalloutConnectors connectors;

    void createHypotheses(CHypotheses& hypotheses) const;
    void buildTexts(const CHypotheses& hypotheses, CTexts& texts) const;
    CSRect calculateTextSearchRect(const CHypotheses& hypotheses) const;
    void assignTexts(CTexts& texts, CHypotheses& hypotheses) const;
    void addLabels(CScreenshotCallouts& hypothesis) const;
    bool isAmongOtherText(const CScreenshotCallouts& hypothesis, const CTexts& otherTexts) const;
    CQuality calculateDistanceQuality(const CScreenshotCallouts& hypothesis) const;
    CQuality calculateSeparationQuality(const CScreenshotCallouts& hypothesis) const;
};

}
