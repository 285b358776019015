#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <SeparatorVariant.h>

namespace Folian {

class CUnderlineExpert;

// Finds where a table may be cut between its rows: at rules, and in the white between the lines of text.
class CHorzTableSplitPointsExtractor {
public:
    // The row height is in pixels, 0 or -1 when unknown. Digital pages have exact separators.
    CHorzTableSplitPointsExtractor(const CSRect& rect, IExtractedObjects* extractedObjects, CLineFragments* lines,
        const Kst::CArray<CSeparatorVariant>& separators, int minRowHeight, int analysisLevel, bool isDigitalPage);

    bool OnlyExplicitSplitPoints = false;
    bool ExtendFlatObjects = false; // flat marks count as text of a full row
    bool SkipInvertedZones = false;

    // The white between the rows is where this map says so.
    void SetProbabilityImage(CProbabilityImage* rows) { rowProbabilityImage = rows; }

    // Replaces the content by the drawn split points, then the white ones, each by position.
    void Extract(CSplitPoints& splitPoints);

private:
    struct CExplicitSplitPoints;

    const CSRect rect;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<CLineFragments> lines;
    const Kst::CArray<CSeparatorVariant> separators;
    const int minRowHeight;
    const int analysisLevel;
    const bool isDigitalPage;
    Kst::CPtr<CProbabilityImage> rowProbabilityImage; // or null

    void findExplicitSplitPoints(CSplitPoints& splitPoints) const;
    void addSeparators(CExplicitSplitPoints& splitPoints, Kst::CArray<CSeparatorVariant>& rejected) const;
    bool belongsToText(const CSeparatorVariant& separator, const CUnderlineExpert& underlineExpert) const;
    bool addSeparator(const CSeparatorVariant& separator, bool shouldTestDots, CExplicitSplitPoints& splitPoints) const;
    bool isBandWithText(const CBlackSeparator& separator) const;
    CSRect getRuleRect(const CBlackSeparator& separator) const;
    bool hasSmallDots(const CDottedSeparator& separator) const;
    void addInvertedZones(CSplitPoints& splitPoints) const;
    void addTicks(CSplitPoints& rules) const;
    bool isTick(const CSRect& mark) const;
    bool continuesSplitPoint(const CSRect& separator, const CSplitPoints& splitPoints) const;

    void addWhiteSplitPoints(CSplitPoints& splitPoints) const;
    void findProbableGaps(Kst::CArray<CShortInterval>& gaps) const;
};

}
