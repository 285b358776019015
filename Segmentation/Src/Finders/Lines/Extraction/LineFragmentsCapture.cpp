/*
 * Hands free fragments to text lines in two ways. The capture functions serve a single line and
 * are greedy: they gather candidates around its kernel and take what fits, testing against the
 * line as it grows. The assign functions go through all the lines before anything is captured, and
 * CNearestLines remembers the closest fitting line for each fragment. In both ways the candidates
 * come from the same strip of rows, limited by the barrier bands, and they are reduced to free
 * fragments before any test of fit.
 */
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/FragmentToLineTests.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ArrayTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PunctuationLinePositioner.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr CQuality MinKernelFit = 256;
constexpr CQuality MinPunctuationFit = 820;

// Collects the fragments in the rows around the kernel, up to the barrier bands above and below.
void collectFragmentsNearLine(
    const CLinesExtractionContext& context, const CLineDocumentModelObject& line, CFragmentsList& fragments) {
    const int upper = line.GetUpperLine();
    const int base = line.GetBaseLine();
    const int height = line.GetKernelHeight();
    const bool hasTallLetters = context.LanguageKind == LGK_Arabic;
    // A kernel 30 high in rows 100 to 130 gives the strip 70 to 160, or 60 to 167 for Arabic,
    // before the bands narrow it.
    int top = upper - (hasTallLetters ? 4 * height / 3 : height);
    int bottom = base + (hasTallLetters ? 5 * height / 4 : height);
    const CLinesExtractionContext::CBands& bands = context.BarrierBands;
    // Both loops stop at the first band that is not clear of the kernel, which requires the bands
    // to be in order from top to bottom. With a tolerance of 2 and the upper line at 100, a band
    // ending at 85 moves the top to 83, so the strip may reach slightly into the band.
    for (int i = 0; i < bands.Size() && bands[i].End - context.Tolerance < upper; i++)
        top = std::max(top, bands[i].End - context.Tolerance);
    for (int i = bands.Size() - 1; i >= 0 && bands[i].Begin + context.Tolerance > base; i--)
        bottom = std::min(bottom, bands[i].Begin + context.Tolerance);
    context.Fragments->GetObjectsInHorzStrip(top, bottom, fragments);
    RemoveIf(
        fragments, [&context](const CWordFragment* fragment) { return fragment->IsInverted() != context.IsInverted; });
}

void removeTakenFragments(CFragmentsList& fragments) {
    RemoveIf(fragments, [](const CWordFragment* fragment) { return !IsFragmentFree(*fragment); });
}

// Lowers the fit of a fragment that lies on a seal. Good text is no less likely in a line there.
CQuality correctByProbability(const CLinesExtractionContext& context, const CWordFragment& fragment, CQuality fit) {
    const CQuality probability = context.GetProbabilityQuality(fragment);
    if (!probability.IsDefined())
        return fit;
    // The less likely a seal is, the less is taken off. The squared quality works as the
    // alternative, so mediocre text gets little protection from it.
    const CQuality noSeal = CQuality::BestQuality.GetValue() - probability.GetValue();
    return fit * (fragment.GetQuality() * fragment.GetQuality() | noSeal);
}

CQuality calculateKernelFit(
    const CLinesExtractionContext& context, const CLineRecord& record, const CWordFragment& fragment) {
    const CQuality fit = record.Line->CalculateFragmentQuality(
        fragment, context.PageInfo.Ptr(), true, context.PageObjects->IsSourceImagePhoto());
    // A fit that is too low is returned at once, as the correction could not raise it. The caller
    // compares the corrected fit with the same minimum again.
    return fit >= MinKernelFit ? correctByProbability(context, fragment, fit) : fit;
}

void capture(const CLinesExtractionContext& context, CFragmentsList& candidates, int index, CLineRecord& record) {
    // The capture has to come before the deletion, after which the index means another candidate.
    // Callers walk from the end to the start, so the entries that move up have already been
    // visited.
    context.CaptureFragment(candidates[index], record);
    candidates.DeleteAt(index);
}

void captureKernelFragments(const CLinesExtractionContext& context, CFragmentsList& candidates, CLineRecord& record) {
    // Needs the candidates sorted by top: those that begin at or below the base line form the tail
    // and are skipped together. With a base line at 130 and tops at 90, 110 and 135, the walk
    // starts at 110.
    int i = candidates.Size() - 1;
    while (i >= 0 && candidates[i]->GetTop() >= record.Line->GetBaseLine())
        i--;
    for (; i >= 0; i--) {
        const CWordFragment& candidate = *candidates[i];
        // The order by top says nothing about bottoms, so fragments that end above the kernel are
        // sorted out one by one.
        if (candidate.GetBottom() > record.Line->GetUpperLine() &&
            calculateKernelFit(context, record, candidate) >= MinKernelFit)
            capture(context, candidates, i, record);
    }
}

// Takes the fragments beside the line that fit it. Each one widens the line, so that others come into its reach.
void captureSideFragments(const CLinesExtractionContext& context, CFragmentsList& candidates, CLineRecord& record) {
    int previousCount;
    do {
        // Another pass follows only if this one took something, so the list shrinks with every
        // repetition and the loop must end.
        previousCount = candidates.Size();
        for (int i = candidates.Size() - 1; i >= 0; i--) {
            if (CanJoinLine(context, *record.Line, *candidates[i], false))
                capture(context, candidates, i, record);
        }
    } while (candidates.Size() < previousCount);
}

void collectCapturableFragments(
    const CLinesExtractionContext& context, const CLineRecord& record, CFragmentsList& candidates) {
    // The variant sorted by top is needed for captureKernelFragments, which also relies on the
    // removal below keeping the order.
    CollectFreeFragmentsNearLineByTop(context, record, candidates);
    RemoveIf(
        candidates, [&](const CWordFragment* fragment) { return !IsCapturable(context, *record.Line, *fragment); });
}

template <class TPredicate>
void assignFragments(const CLinesExtractionContext& context, const CLineRecords& records, const TPredicate& belongs) {
    // A fragment can be a candidate of several lines. Nothing is captured until every line has
    // been seen, so it is still free when the next line looks for candidates, and the tests see
    // lines that have not grown yet.
    CNearestLines nearestLines;
    CFragmentsList candidates;
    for (CLineRecord* record : records) {
        candidates.DeleteAll();
        CollectFreeFragmentsNearLine(context, *record, candidates);
        for (CWordFragment* candidate : candidates) {
            if (belongs(*candidate, *record))
                nearestLines.Add(candidate, record);
        }
    }
    nearestLines.Apply(context);
}

}

void CollectFreeFragmentsNearLine(
    const CLinesExtractionContext& context, const CLineRecord& record, CFragmentsList& fragments) {
    collectFragmentsNearLine(context, *record.Line, fragments);
    removeTakenFragments(fragments);
}

void CollectFreeFragmentsNearLineByTop(
    const CLinesExtractionContext& context, const CLineRecord& record, CFragmentsList& fragments) {
    collectFragmentsNearLine(context, *record.Line, fragments);
    // Lets a caller cut off the fragments below a line as one tail of the list.
    SortRectObjectsByTop(fragments);
    removeTakenFragments(fragments);
}

bool IsCapturable(
    const CLinesExtractionContext& context, const CLineDocumentModelObject& line, const CWordFragment& fragment) {
    constexpr int MaxHoles = 19;
    if (fragment.GetQuality() > CQuality::WorstQuality)
        return true;
    // What follows is an exception for CJK text: a piece with the worst value in both qualities
    // may still be a character if its shape and place suit the line.
    if (!IsCjkLanguageKind(context.LanguageKind) || fragment.GetSecondQuality() > CQuality::WorstQuality ||
        fragment.HasFreeShape())
        return false;
    const CSRect& rect = fragment.GetRect();
    // With a kernel height of 40, a piece 40 high must be at least 16 wide, a height below 27 is
    // too low, and the piece may stick out by at most 10 above the upper line or below the base
    // line.
    const int kernelHeight = line.GetKernelHeight();
    if (2 * rect.Height() > 5 * rect.Width() || 2 * kernelHeight > 3 * rect.Height() ||
        rect.Top < line.GetUpperLine() - kernelHeight / 4 || rect.Bottom > line.GetBaseLine() + kernelHeight / 4)
        return false;
    const CRasterObjectInfo* const info = fragment.GetRasterInfo();
    // Without pixels to look at, the shape alone decides. Otherwise less than two thirds may be
    // black, under 600 pixels of a 30 by 30 piece, and many holes point away from a character. The
    // long long factor keeps the product from overflowing an int.
    return info == nullptr || (3LL * info->BlackPixels < 2 * rect.Area() && info->Holes <= MaxHoles);
}

void CaptureFragments(const CLinesExtractionContext& context, CLineRecord& record) {
    CFragmentsList candidates;
    collectCapturableFragments(context, record, candidates);
    // The kernel comes first because what it adds to the line can bring side fragments into reach.
    captureKernelFragments(context, candidates, record);
    captureSideFragments(context, candidates, record);
}

void RecaptureFragments(const CLinesExtractionContext& context, CLineRecord& record) {
    CFragmentsList candidates;
    collectCapturableFragments(context, record, candidates);
    // Leaves out the kernel step, so fragments join here solely by the side test.
    captureSideFragments(context, candidates, record);
}

void AssignNearestFragments(const CLinesExtractionContext& context, CLineRecords& records) {
    assignFragments(context, records, [&](const CWordFragment& fragment, const CLineRecord& record) {
        return IsFragmentOfRecord(context, fragment, record);
    });
}

void AssignPunctuation(const CLinesExtractionContext& context, CLineRecords& records) {
    assignFragments(context, records, [](const CWordFragment& fragment, const CLineRecord& record) {
        // The fit is judged against the fragments and the rectangle of the record, and has to be
        // far higher than the one asked for in the kernel.
        return CalculateUnderlineQuality(fragment, record.Fragments, record.GetRect()) >= MinPunctuationFit;
    });
}

void CNearestLines::Add(CWordFragment* fragment, CLineRecord* record) {
    // The reference goes straight to the stored entry, which is null for a fragment seen for the
    // first time.
    CLineRecord*& nearest = assignments.GetOrAdd(fragment);
    // A later line must be strictly closer to win: after a gap of 4, another gap of 4 changes
    // nothing, but a gap of 3 does.
    if (nearest == nullptr || CalculateVertGapToLine(*fragment, *nearest) > CalculateVertGapToLine(*fragment, *record))
        nearest = record;
}

void CNearestLines::Apply(const CLinesExtractionContext& context) const {
    // The choice of lines is final by now, so a line that grows through one capture does not draw
    // in the fragments after it.
    for (const auto& [fragment, record] : assignments)
        context.CaptureFragment(fragment, *record);
}

int CalculateVertGapToLine(const CWordFragment& fragment, const CLineRecord& record) {
    // Measures to the rectangle of the whole record, not to the rows of its kernel.
    return CalculateVertGap(fragment.GetRect(), record.GetRect());
}

}
