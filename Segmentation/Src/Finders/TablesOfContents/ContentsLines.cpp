/*
 * Measures the gaps between the words of each line once, on construction, and answers questions
 * about ranges of lines from them. Profiles count, for each x of the area, how many gaps or words
 * lie there; other queries test one line against a column or compare the vertical distance of two
 * lines. The gaps are stored by line index, and ranges exclude their last line.
 */
#include "Finders/TablesOfContents/ContentsLines.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <RectObjects.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinLineQuality = 512; // of lines that tell where the gaps are
constexpr int MinWordSize = 4; // pixels
constexpr CQuality MaxNoiseQuality = 128;
constexpr CQuality MinNoiseSecondQuality = 896;
constexpr int MaxDistanceToKernels = 4;

bool isNegligible(const CWordFragment& word) {
    const CSRect& rect = word.GetRect();
    // The larger side decides, so thin but long strokes still count as words. Specks must be
    // ignored because one inside a gap would cut it in two.
    return std::max(rect.Width(), rect.Height()) < MinWordSize ||
        (word.GetQuality() < MaxNoiseQuality && word.GetSecondQuality() > MinNoiseSecondQuality);
}

Kst::CArray<CShortInterval> findGaps(const CLineDocumentModelObject& line) {
    Kst::CFastArray<const CWordFragment*, 64> words;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        if (!isNegligible(*word))
            words.Add(word.Ptr());
    }
    SortRectObjectsByLeft(words);
    Kst::CArray<CShortInterval> gaps;
    // Words may overlap or contain each other, so the rightmost edge so far is what counts: words
    // at 10-50, 20-30 and 90-120 leave the gap 50-90. White space before the first word and after
    // the last is not a gap.
    int end = words.IsEmpty() ? 0 : words.First()->GetRight();
    for (const CWordFragment* word : words) {
        if (word->GetLeft() > end)
            gaps.Add({end, word->GetLeft()});
        end = std::max<int>(end, word->GetRight());
    }
    return gaps;
}

// Answers the usual gap between the words of the line, or the height of its letters when the gap is too small or too
// large to be typical.
int getTypicalGap(const CLineDocumentModelObject& line) {
    const int kernelHeight = line.GetKernelHeight();
    const int gap = line.GetTypicalGap();
    // For a kernel height of 20, a gap of 25 is kept, while 20 or 60 gives 20.
    return gap <= kernelHeight || gap >= 3 * kernelHeight ? kernelHeight : gap;
}

// Collects intervals as changes of the count from one x to the next.
class CProfileBuilder {
public:
    // The extra element takes the decrement of intervals that end at the right edge.
    explicit CProfileBuilder(const CSRect& rect) : rect(rect) { changes.SetSize(rect.Width() + 1); }

    void Add(int begin, int end) {
        begin = std::max<int>(begin, rect.Left);
        end = std::min<int>(end, rect.Right);
        if (begin >= end)
            return;
        // With the area starting at 100, the interval 110-130 adds one at index 10 and removes it
        // at 30, so that after summing, 10 to 29 count it.
        changes[begin - rect.Left]++;
        changes[end - rect.Left]--;
    }

    CContentsLines::CProfile Build() {
        // Building moves the counts out, so a builder serves for one profile only.
        changes.DeleteLast();
        AccumulateInPlace(changes.GetPtr(), 0, changes.Size());
        return std::move(changes);
    }

private:
    const CSRect rect;
    CContentsLines::CProfile changes;
};

}

CContentsLines::CContentsLines(const CSRect& areaRect, const CLineObjects& lines) : areaRect(areaRect), lines(lines) {
    Kst::Check(!areaRect.IsEmpty());
    gaps.SetBufferSize(lines.Size());
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        gaps.Add(findGaps(*line));
}

int CContentsLines::CalculateMedianKernelHeight(int first, int last) const {
    Kst::Check(0 <= first && first < last && last <= Size());
    Kst::CFastArray<CWeightedValue, 64> heights;
    // Weighting by width keeps short lines from swaying the median. The range must not be empty.
    for (int i = first; i < last; i++)
        heights.Add({lines[i]->GetKernelHeight(), lines[i]->GetRect().Width()});
    return CalculateWeightedMedian(heights);
}

CContentsLines::CProfile CContentsLines::BuildGapProfile(int first, int last, int minGap, int typicalGaps) const {
    CProfileBuilder builder(areaRect);
    for (int i = first; i < last; i++) {
        // Doubtful lines have no say in where gaps are, although BuildTextProfile still counts
        // their words.
        if (lines[i]->GetQuality() < MinLineQuality)
            continue;
        const int minLength = std::max(minGap, typicalGaps * getTypicalGap(*lines[i]));
        for (const CShortInterval& gap : gaps[i]) {
            if (gap.Length() >= minLength)
                builder.Add(gap.Begin, gap.End);
        }
    }
    return builder.Build();
}

CContentsLines::CProfile CContentsLines::BuildTextProfile(int first, int last) const {
    CProfileBuilder builder(areaRect);
    for (int i = first; i < last; i++) {
        for (const Kst::CPtr<CWordFragment>& word : lines[i]->GetFragments()) {
            if (!isNegligible(*word))
                builder.Add(word->GetLeft(), word->GetRight());
        }
    }
    return builder.Build();
}

bool CContentsLines::HasGapAtColumn(int line, const CShortInterval& column, int typicalGaps) const {
    const int minLength = typicalGaps * getTypicalGap(*lines[line]);
    return std::ranges::any_of(gaps[line], [&](const CShortInterval& gap) {
        // An overlap with the column is enough, whereas HasGapAround requires one gap to span the
        // whole interval. A line without gaps fails both.
        return gap.Begin < column.End && gap.End > column.Begin && gap.Length() >= minLength;
    });
}

bool CContentsLines::HasGapAround(int line, const CShortInterval& interval) const {
    return std::ranges::any_of(
        gaps[line], [&](const CShortInterval& gap) { return gap.Begin <= interval.Begin && interval.End <= gap.End; });
}

int CContentsLines::GetInterlineDistance(int upper, int lower) const {
    return lines[upper]->GetInterlineDistance(*lines[lower]);
}

bool CContentsLines::AreTooFarApart(int upper, int lower) const {
    // For two lines with kernels 20 high, the limit is 4 * 40 = 160.
    return GetInterlineDistance(upper, lower) >
        MaxDistanceToKernels * (lines[upper]->GetKernelHeight() + lines[lower]->GetKernelHeight());
}

}
