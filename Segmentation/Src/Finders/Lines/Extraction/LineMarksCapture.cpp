/*
 * Gives free fragments that are not ordinary words to the lines near them. Small marks are shared
 * out among all lines at once, round after round, so that the nearest line gets each. Accents and
 * filled boxes are tested against one line at a time and captured at once. As a captured fragment
 * is no longer free, the order of these steps and of the lines decides who gets a fragment that
 * fits several.
 */
#include "Finders/Lines/Extraction/LineMarksCapture.h"
#include "Finders/Lines/Extraction/FragmentToLineTests.h"
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ArrayTools.h>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Marks that fit worse must be near the line.
constexpr CQuality MinDistantMarkFit = 512;

constexpr CQuality MinAccentFit = 512;
constexpr CQuality MaxAccentProbability = 768; // of lying on a seal
constexpr CQuality MaxBoxQuality = 512;

// Where accents lie: their two edges in relation to the upper line and the base line, in kernel heights.
using CEdgeInterval = CFuzzyIntervalBase<Kst::rational>;
// Must stand before the intervals, which use it when they are initialized in the order of their
// definition.
const Kst::rational Half(1, 2);
const CEdgeInterval BelowUpperLine(Half, Half, 1, 2);
const CEdgeInterval BelowBaseLine(0, 0, 1, 2);
const CEdgeInterval AboveUpperLine(-2, -1, 0, 0);
const CEdgeInterval AboveBaseLine(-2, -1, -Half, -Half);

int getSize(const CWordFragment& fragment) {
    return std::max(fragment.GetRect().Width(), fragment.GetRect().Height());
}

// Tells where so many marks stand side by side that they are a pattern or noise and no text.
class CMarksDensity {
public:
    static constexpr int MaxMarksPerInch = 16;

    CMarksDensity(const CFragmentsList& marks, const CSRect& regionRect, int resolution)
        : left(regionRect.Left), width(regionRect.Width()), resolution(resolution) {
        // One entry more than the width, since getColumn can return the width itself. After the
        // summing, the difference of two entries is the number of marks between their columns.
        counts.SetSize(width + 1);
        for (const CWordFragment* mark : marks)
            counts[getColumn(*mark)]++;
        AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    }

    bool IsDense(const CWordFragment& mark) const {
        // Two windows of an inch, so that a mark at the edge of a dense patch is found from either
        // side. At 300 dots per inch a mark in column 1000 is dense if the columns 901 to 1200 or
        // 801 to 1100 hold more than 16 marks.
        const int column = getColumn(mark);
        return isDenseInch(column - resolution / 3) || isDenseInch(column - 2 * resolution / 3);
    }

private:
    const int left;
    const int width;
    const int resolution;
    Kst::CArray<int> counts; // of the marks up to each column

    int getColumn(const CWordFragment& mark) const {
        return std::clamp((mark.GetLeft() + mark.GetRight()) / 2 - left, 0, width);
    }
    bool isDenseInch(int from) const {
        // At the left edge the window is moved inwards and keeps its length. At the right edge it
        // is cut off, so fewer marks are counted there.
        const int begin = std::max(0, from);
        return counts[std::min(begin + resolution, width)] - counts[begin] > MaxMarksPerInch;
    }
};

void removeDenseMarks(const CLinesExtractionContext& context, CFragmentsList& marks) {
    // With no more marks than the density allows across the whole width, nothing is removed: up to
    // 128 in a region 2400 wide at 300 dots per inch. An empty list also ends here, before its
    // median is needed.
    if (marks.Size() <= context.RegionRect.Width() * CMarksDensity::MaxMarksPerInch / context.Resolution)
        return;
    // Larger fragments stay even in a dense place. With a median size of 6, only marks up to 12
    // can be removed.
    const int maxSize = 2 * MedianOf(marks, [](const CWordFragment* mark) { return getSize(*mark); });
    const CMarksDensity density(marks, context.RegionRect, context.Resolution);
    RemoveIf(marks, [&](const CWordFragment* mark) { return getSize(*mark) <= maxSize && density.IsDense(*mark); });
}

bool isSmallMark(const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    const CQuality fit = CalculateMarkFit(context, fragment, record);
    // A fit between the two limits is enough only close to the line: a mark of 8 by 5 may then be
    // at most 9 rows away.
    return fit >= MinMarkFit &&
        (fit >= MinDistantMarkFit || CalculateVertGapToLine(fragment, record) <= getSize(fragment) + 1) &&
        IsWayToLineFree(context, fragment, record);
}

bool captureNearestSmallMarks(const CLinesExtractionContext& context, const CLineRecords& records) {
    CNearestLines nearestLines;
    CFragmentsList candidates;
    for (CLineRecord* record : records) {
        candidates.DeleteAll();
        CollectFreeFragmentsNearLine(context, *record, candidates);
        removeDenseMarks(context, candidates);
        for (CWordFragment* candidate : candidates) {
            if (isSmallMark(context, *candidate, *record))
                nearestLines.Add(candidate, record);
        }
    }
    // Applied only after the candidates of all lines are known. Capturing inside the loop would
    // give a mark to the first line that fits instead of the nearest.
    nearestLines.Apply(context);
    return !nearestLines.IsEmpty();
}

// Whether the line has a word in the columns of the fragment, widened by the margin.
bool hasWordInColumns(const CLineRecord& record, const CSRect& rect, int margin) {
    return std::ranges::any_of(record.Fragments, [&rect, margin](const Kst::CPtr<CWordFragment>& word) {
        // A negative margin narrows the columns. With 100 to 140 and a margin of -10, a word that
        // ends at 110 does not count. If nothing is left of the columns, no word is found.
        return std::max(word->GetLeft(), rect.Left - margin) < std::min(word->GetRight(), rect.Right + margin);
    });
}

// Whether the mark stands near a word of the line, but not above or below one.
bool isBesideWord(const CLinesExtractionContext& context, const CSRect& rect, const CLineRecord& record) {
    const int kernelHeight = record.Line->GetKernelHeight();
    const int maxGap = (context.Options.GapFactor * kernelHeight).Ceil();
    const int gap = CalculateHorzGap(rect, record.GetRect());
    // The gap is limited by the mark's own height as well, so a mark 12 high may be at most 9
    // columns from the line. The last test rejects marks with a word over or under their middle
    // part; a mark no wider than the kernel is high has no such part and passes it.
    return gap <= 3 * rect.Height() / 4 && gap < maxGap && hasWordInColumns(record, rect, maxGap) &&
        !hasWordInColumns(record, rect, -(kernelHeight / 2));
}

bool isMarkAboveOrBelow(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    const CLineDocumentModelObject& line = *record.Line;
    // Wide fragments, such as rules, are no accents even if their edges fit.
    return fragment.GetRect().Width() <= 4 * record.GetRect().Height() &&
        (line.CalculateRectFitQuality(fragment, AboveUpperLine, AboveBaseLine) >= MinAccentFit ||
            line.CalculateRectFitQuality(fragment, BelowUpperLine, BelowBaseLine) >= MinAccentFit) &&
        isBesideWord(context, fragment.GetRect(), record);
}

// Whether the fragment fills the kernel and most of its own rectangle.
bool isFilledBox(const CWordFragment& fragment, const CLineRecord& record) {
    const CSRect& rect = fragment.GetRect();
    const CSRect& lineRect = record.GetRect();
    const CSRect kernel = record.Line->GetKernelRect();
    const int kernelHeight = kernel.Height();
    const auto getCommonHeight = [&rect](const CSRect& other) {
        return GetCommonLength({rect.Top, rect.Bottom}, {other.Top, other.Bottom});
    };
    // With a kernel of 24 rows the box must cover at least 21 of them, and at least three quarters
    // of its own height must lie within the line. The check for raster info must come before the
    // count of black pixels, as fragments without pixels have none.
    return CalculateHorzGap(rect, lineRect) <= 8 * kernelHeight && getCommonHeight(kernel) >= 7 * kernelHeight / 8 &&
        getCommonHeight(lineRect) >= 3 * rect.Height() / 4 && fragment.GetRasterInfo() != nullptr &&
        3 * rect.Area() / 4 < fragment.GetRasterInfo()->BlackPixels;
}

}

void CaptureSmallMarks(const CLinesExtractionContext& context, CLineRecords& records) {
    // Each further round needs at least one mark given away in the round before, so the loop ends
    // when no free mark fits.
    while (captureNearestSmallMarks(context, records)) {
        // Every mark widens its line, so that others come into its reach.
    }
}

void CaptureMarksAboveAndBelow(const CLinesExtractionContext& context, CLineRecord& record) {
    CFragmentsList candidates;
    CollectFreeFragmentsNearLineByTop(context, record, candidates);
    RemoveIf(
        candidates, [&](const CWordFragment* fragment) { return !IsCapturable(context, *record.Line, *fragment); });
    // One pass from the last candidate to the first. A capture can widen the line for the
    // candidates still to come, but those already rejected are not tried again.
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        if (context.GetProbabilityQuality(*candidates[i]) <= MaxAccentProbability &&
            isMarkAboveOrBelow(context, *candidates[i], record))
            context.CaptureFragment(candidates[i], record);
    }
}

void CaptureDarkFragments(const CLinesExtractionContext& context, CLineRecord& record) {
    CFragmentsList candidates;
    CollectFreeFragmentsNearLineByTop(context, record, candidates);
    for (CWordFragment* candidate : candidates) {
        // Both qualities must be low: a fragment with one good reading is left alone, however dark
        // it is.
        if (candidate->GetQuality() <= MaxBoxQuality && candidate->GetSecondQuality() <= MaxBoxQuality &&
            isFilledBox(*candidate, record))
            context.CaptureFragment(candidate, record);
    }
}

}
