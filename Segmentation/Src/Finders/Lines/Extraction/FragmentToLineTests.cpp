/*
 * Answers in three ways whether a fragment belongs to a line: as a word that continues it, as an
 * accent over or under one of its words, or as a small mark such as punctuation. The accent and
 * mark tests begin with plain geometry and only then search for fragments or separators in
 * between. Nothing is joined here; the context and the record are only read.
 */
#include "Finders/Lines/Extraction/FragmentToLineTests.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PunctuationLinePositioner.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr CQuality MinKernelFit = 9;
constexpr CQuality MinProbableKernelFit = 33;
constexpr CQuality MinFirstWordQuality = 513;

// Lowers the fit of a fragment that lies on a seal. Good text that fits well is no less likely in a line there.
CQuality correctByProbability(const CLinesExtractionContext& context, const CWordFragment& fragment, CQuality fit) {
    const CQuality probability = context.GetProbabilityQuality(fragment);
    if (!probability.IsDefined())
        return fit;
    const CQuality noSeal = CQuality::BestQuality.GetValue() - probability.GetValue();
    const CQuality textQuality = CQuality(fragment.GetQuality().GetValue() / 4) * fragment.GetQuality();
    return (textQuality * (fit * fit) | noSeal) * fit;
}

bool fitsKernel(
    const CLinesExtractionContext& context, const CLineDocumentModelObject& line, const CWordFragment& fragment) {
    const CQuality fit = line.CalculateFragmentQuality(
        fragment, context.PageInfo.Ptr(), false, context.PageObjects->IsSourceImagePhoto());
    // A low limit sorts out what misses the kernel. Where a seal probability is defined, the
    // corrected fit must also reach 33, so a fit of 20 is enough only where none is defined.
    if (fit < MinKernelFit)
        return false;
    return !context.GetProbabilityQuality(fragment).IsDefined() ||
        correctByProbability(context, fragment, fit) >= MinProbableKernelFit;
}

// The strip between the middle of the mark and the line, half as high as the line.
CSRect getStripToLine(const CSRect& mark, const CSRect& line) {
    const int centre = (mark.Left + mark.Right) / 2;
    const int middle = (line.Top + line.Bottom) / 2;
    // For a line from 100 to 140 the strip covers 110 to 130, so rules that only graze its top or
    // bottom do not count.
    const int top = (line.Top + middle) / 2;
    const int bottom = (middle + line.Bottom) / 2;
    return mark.Left >= line.Left ? CSRect(line.Right, top, centre, bottom) : CSRect(centre, top, line.Left, bottom);
}

bool hasVerticalRule(const CLinesExtractionContext& context, const CSRect& rect) {
    return !rect.IsEmpty() &&
        (HasObjectIntersectingRect(context.ExtractedObjects.GetVertBlackSeparators().GetMap(), rect) ||
            HasObjectIntersectingRect(context.ExtractedObjects.GetVertGradientSeparators().GetMap(), rect));
}

CQuality calculateMarkGapFit(const CLinesExtractionContext& context, const CSRect& mark, const CLineRecord& record) {
    // The narrower the mark, the closer it must stand: with a kernel of 20 and a mark 6 wide,
    // `nearGap` is min(30, 15) = 15, and the fit falls between 15 and 60.
    const int nearGap = std::min(3 * record.Line->GetKernelHeight() / 2, 5 * mark.Width() / 2);
    const int gap = CalculateHorzGap(mark, record.GetRect());
    if (gap == 0)
        return CQuality::BestQuality;
    const CQuality fit = FallingQuality(gap, {nearGap, 4 * nearGap});
    // A rule in between spoils the fit altogether. The separators are searched only while the gap
    // alone would still pass.
    return fit >= MinMarkFit && hasVerticalRule(context, getStripToLine(mark, record.GetRect()))
        ? CQuality::WorstQuality
        : fit;
}

CQuality calculateMarkPositionFit(
    const CLinesExtractionContext& context, const CWordFragment& mark, const CLineDocumentModelObject& line) {
    const int upper = line.GetUpperLine();
    const int base = line.GetBaseLine();
    CQuality fit;
    if (context.IsDigitalPage && EstimateWordPositionByKernel(upper, base, mark, fit))
        return fit;
    return EstimatePunctuationLinePosition(
        upper, base, mark, mark.IsVertical(), IsCjkLanguageKind(context.LanguageKind))
        .Quality;
}

// The way from one interval to the other, or the first one when they touch.
CShortInterval getWay(const CShortInterval& from, const CShortInterval& to) {
    // Intervals 10 to 20 and 35 to 90 give 20 to 35. For overlapping ones the whole of `from` is
    // the way, so a mark straight above a word gets a way as wide as itself.
    if (from.End < to.Begin)
        return {from.End, to.Begin};
    return to.End < from.Begin ? CShortInterval(to.End, from.Begin) : from;
}

// How far the marks of a script lie from its letters, and how high they are; in pixels.
struct CAccentLimits {
    int Reach; // from the kernel to the far side of the mark
    int Height;
    int Gap; // from the word
};

CAccentLimits getAccentLimits(TLanguageKind languageKind, int kernelHeight, bool isAbove) {
    const int k = kernelHeight;
    // With a kernel of 20, a mark above may reach 20, must be under 10 high and less than 5 from
    // the word. For scripts rich in diacritics these become 40, 13 and 13.
    if (!IsRichDiacriticsLanguageKind(languageKind))
        return {isAbove ? k : 3 * k / 4, k / 2, k / 4};
    if (isAbove)
        return {2 * k, 2 * k / 3, 2 * k / 3};
    return {languageKind == LGK_Arabic ? 3 * k / 2 : 3 * k / 4, 6 * k / 10, k / 2};
}

// Whether the mark is an accent of the word, which must reach over the whole mark, or nearly so.
bool isAccentOfWord(const CWordFragment& mark, const CWordFragment& word, const CAccentLimits& limits, bool isAbove) {
    const CSRect& markRect = mark.GetRect();
    const CSRect& wordRect = word.GetRect();
    if (mark.GetXObjectInfo() != nullptr && word.GetXObjectInfo() == nullptr)
        return false;
    // The mark may stick out of the word by a quarter of the word's height on the left and three
    // quarters on the right: 10 and 30 for a height of 40.
    if (markRect.Height() >= limits.Height || wordRect.Width() < markRect.Width() ||
        4 * (wordRect.Left - markRect.Left) > wordRect.Height() ||
        4 * (markRect.Right - wordRect.Right) > 3 * wordRect.Height())
        return false;
    // Negative when the two overlap in height, which counts as near.
    const int gap = isAbove ? wordRect.Top - markRect.Bottom : markRect.Top - wordRect.Bottom;
    return gap < limits.Gap;
}

}

bool CanJoinLine(const CLinesExtractionContext& context, const CLineDocumentModelObject& line,
    const CWordFragment& fragment, bool ignoreGap) {
    if (!fitsKernel(context, line, fragment))
        return false;
    // A factor of 0 switches off the tests of size and gap; as a limit it would refuse even a gap
    // of 0.
    if (ignoreGap || context.Options.GapFactor.Numerator() == 0)
        return true;

    const CSRect& rect = fragment.GetRect();
    const int kernelHeight = line.GetKernelHeight();
    const int overlap = std::min<int>(line.GetBaseLine(), rect.Bottom) - std::max<int>(line.GetUpperLine(), rect.Top);
    // With a kernel of 30, a fragment under 20 high with fewer than 6 rows in the kernel does not
    // continue the line, except in CJK text.
    const bool isSmall = 3 * rect.Height() < 2 * kernelHeight;
    const bool isBesideKernel = std::max(overlap, 0) < kernelHeight / 5;
    if (isSmall && isBesideKernel && !IsCjkLanguageKind(context.LanguageKind))
        return false;
    if (!line.GetRect().IsEmpty())
        return CalculateHorzGap(line.GetRect(), rect) < (context.Options.GapFactor * kernelHeight).Ceil();
    // The first word of an empty line has no gap to measure, so it must be large, lie in the
    // kernel and be good text.
    return !isSmall && !isBesideKernel && fragment.GetQuality() >= MinFirstWordQuality;
}

bool IsFragmentOfRecord(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    constexpr int SmallestPart = 32;
    const CSRect& rect = fragment.GetRect();
    const int upper = record.Line->GetUpperLine();
    const int base = record.Line->GetBaseLine();
    const int kernelHeight = base - upper;
    const CAccentLimits above = getAccentLimits(context.LanguageKind, kernelHeight, true);
    const CAccentLimits below = getAccentLimits(context.LanguageKind, kernelHeight, false);
    // Specks go first: for a kernel of 40 a side of 1 pixel is too small and 2 is enough.
    if (SmallestPart * std::min(rect.Width(), rect.Height()) < kernelHeight || upper - rect.Top > above.Reach ||
        rect.Bottom - base > below.Reach || !OverlapHorizontally(rect, record.GetRect()))
        return false;

    const int middle = (upper + base) / 2;
    // A mark lies wholly on one side of the kernel's middle, but may reach into the kernel up to
    // there.
    if (rect.Bottom > middle && rect.Top <= middle)
        return false;
    const bool isAbove = rect.Bottom <= middle;
    const bool isAccent = std::ranges::any_of(record.Fragments, [&](const Kst::CPtr<CWordFragment>& word) {
        return isAccentOfWord(fragment, *word, isAbove ? above : below, isAbove);
    });
    return isAccent && IsWayToLineFree(context, fragment, record);
}

CQuality CalculateMarkFit(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    const CQuality fit = calculateMarkGapFit(context, fragment.GetRect(), record);
    // A gap fit below the limit is already a refusal, so the position is not estimated. The
    // product may fall below the limit too, so the caller has to compare it with `MinMarkFit`.
    return fit < MinMarkFit ? fit : fit * calculateMarkPositionFit(context, fragment, *record.Line);
}

bool IsWayToLineFree(const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    const CSRect& from = fragment.GetRect();
    const CSRect& to = record.GetRect();
    // Touching rectangles must be let through here: the way would be the fragment's own rectangle,
    // where it could find itself.
    if (context.IsDigitalPage || (CalculateHorzGap(from, to) == 0 && CalculateVertGap(from, to) == 0))
        return true;
    const CShortInterval columns = getWay({from.Left, from.Right}, {to.Left, to.Right});
    const CShortInterval rows = getWay({from.Top, from.Bottom}, {to.Top, to.Bottom});
    return !HasObjectIntersectingRect(context.Fragments->GetMap(), {columns.Begin, rows.Begin, columns.End, rows.End});
}

}
