#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableColumnInfo.h"
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <SeparatorVariant.h>

namespace Folian {

struct CTableColumnsSearch;

// Finds where a table may be cut between its columns.
class CVertTableSplitPointsExtractor {
public:
    // Both heights are -1 when unknown. The columns are those of `CTableHypothesesFinder`.
    CVertTableSplitPointsExtractor(const CSRect& rect, Scrivo::IPageObjects* pageObjects, CLineFragments* lines,
        const Kst::CArray<CSeparatorVariant>& separators, int lineHeight, int wordHeight,
        const Kst::CArray<CTableColumnInfo>& columns);

    bool OnlyExplicitSplitPoints = false;
    bool UseWordFragments = false; // measure words instead of whole lines
    bool MergePeaksByColumns = true;
    bool SkipInvertedZones = false;

    // The white between the columns is where the mask says so; the other map tells how good it is.
    void SetProbabilityImages(CProbabilityImage* gapQualities, CProbabilityImage* gapMask) {
        Kst::Check(gapQualities != nullptr && gapMask != nullptr);
        gapQualityImage = gapQualities;
        gapMaskImage = gapMask;
    }

    void Extract(CSplitPoints& splitPoints); // replaces the content; by position

private:
    const CSRect rect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<CLineFragments> lines;
    const Kst::CArray<CSeparatorVariant> separators;
    const int minGap; // the least white between two columns: the height of a line
    const int minNarrowGap; // the same on digital pages: the height of the words
    const Kst::CArray<CTableColumnInfo> columns;
    Kst::CPtr<CProbabilityImage> gapQualityImage; // or null
    Kst::CPtr<CProbabilityImage> gapMaskImage; // or null

    int getKnownHeight(int height, int points) const;

    void findExplicitSplitPoints(CSplitPoints& splitPoints, Kst::CArray<const CDottedSeparator*>& leaders) const;
    bool isDottedRule(const CDottedSeparator& separator) const;
    void addInvertedZones(CSplitPoints& splitPoints) const;
    void addThinMarks(CSplitPoints& splitPoints) const;

    void addWhiteSplitPoints(const Kst::CArray<const CDottedSeparator*>& leaders, CSplitPoints& splitPoints) const;
    void findGaps(const CTableColumnsSearch& search, const Kst::CArray<const CDottedSeparator*>& leaders,
        CSplitPoints& splitPoints) const;
    int findPosition(const Kst::CArray<int>& profile, const CSRect& gap) const;
    void findProbableGaps(Kst::CArray<CShortInterval>& gaps) const;
    CQuality calculateProbableQuality(const CSRect& gap) const;
    void lowerNarrowGaps(const CSplitPoints& splitPoints) const;
};

}
