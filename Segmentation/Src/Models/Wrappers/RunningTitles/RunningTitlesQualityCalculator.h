#pragma once

#include "Objects/Text/LineMeasures.h"
#include <Array.h>
#include <optional>
#include <Quality.h>
#include <SeparatorsBox.h>

namespace Folian {

class CDocumentModelContext;
class CRunningTitleHypothesis;
class CWordFragment;
class IPageRecognizer;

// What a title hypothesis turns out to be worth.
struct CRatedTitle {
    CQuality Quality;
    CQuality TextQuality; // undefined when the text was not read
    CLineObjects Lines;
};

// Rates titles by their lines and letters, by the space around those that are vertical and by what else is on the page.
// The lines are found on the way:
//
//     const CRunningTitlesQualityCalculator calculator(context);
//     const CRatedTitle ratedTitle = calculator.Rate(hypothesis, separatorsBoxes);
class CRunningTitlesQualityCalculator {
public:
    using CBoxes = Kst::CArray<CSeparatorsBox>;

    // The context must outlive the calculator.
    explicit CRunningTitlesQualityCalculator(const CDocumentModelContext& context);
    ~CRunningTitlesQualityCalculator();

    // A title below half of full quality may come without lines.
    CRatedTitle Rate(const CRunningTitleHypothesis& title, const CBoxes& separatorsBoxes) const;

private:
    using CWords = Kst::CArray<Kst::CPtr<CWordFragment>>;

    const CDocumentModelContext& context;
    const int resolution;
    mutable std::optional<int> contentHeight;

    CQuality calculateMarginQuality(const CRunningTitleHypothesis& title) const;
    void extractLines(const CRunningTitleHypothesis& title, CLineObjects& lines, CWords& otherWords) const;
    void extractTurnedLines(const CRunningTitleHypothesis& title, CLineObjects& lines, CWords& otherWords) const;
    void buildVerticalLines(const CRunningTitleHypothesis& title, CLineObjects& lines) const;
    static void filterVerticalLines(CLineObjects& lines);
    CQuality calculateBoxQuality(const CRunningTitleHypothesis& title, const CBoxes& separatorsBoxes) const;

    CQuality calculateLinesQuality(
        const CLineObjects& lines, const CWords& otherWords, int maxCount, CQuality& textQuality) const;
    CQuality calculateLineQuality(const CLineDocumentModelObject& line) const;
    bool mustReadText(const CLineDocumentModelObject& line) const;
    CQuality calculateTextContentQuality(const CLineDocumentModelObject& line) const;

    CQuality calculateLetterAlignmentQuality(const CLineDocumentModelObject& line) const;
    CQuality calculateContentQuality() const;
    int calculateContentHeight() const;
};

}
