#pragma once

#include "Finders/Tables/Headers/HeaderBodySplits.h"
#include <Map.h>
#include <WhiteRectsFinder.h>

namespace Folian {

// The white gaps between the words of a table.
class CTableGap {
public:
    explicit CTableGap(const CSRect& rect) : rect(rect) {}
    const CSRect& GetRect() const { return rect; }

private:
    CSRect rect;
};
using CTableGapsGrid = CIrregularGrid<CTableGap>;

// Finds out how far the cuts between columns reach up into a header. The offset is the first row that such a cut divides;
// the number of header rows means none.
class CColumnSplitOffsetsGenerator {
public:
    // All must outlive the generator.
    CColumnSplitOffsetsGenerator(
        const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words, const CTableGapsGrid& gaps)
        : params(params), words(words), gaps(gaps) {}

    // The best first; the quick analysis gives only that one. Valid until the next call.
    const Kst::CArray<CPenalizedIndex>& Generate(int headerRowsCount, int splitIndex);

private:
    const CTableHeaderAnalysisCommonParams& params;
    const CTableWordsGrid& words;
    const CTableGapsGrid& gaps;
    Kst::CMap<CSPoint, Kst::CArray<CPenalizedIndex>> offsets; // by number of header rows and split

    // Compares two offsets, a < b: above 0 when the cut should go up to the first one.
    int compare(int headerRowsCount, int splitIndex, int a, int b) const;
    int getRowTop(int row) const;
    int compareRules(const CSplitPoint& splitPoint, int headerRowsCount, int a, int b, const CGridRange& band) const;
    int getMaxRuleGap(const CSplitPoint& horzSplitPoint, const CShortInterval& interval) const;
    CQuality rateCrossingWords(const CGridRange& band, const CShortInterval& interval) const;
    CQuality rateGaps(const CGridRange& band, const CSplitPoint& splitPoint) const;
};

}
