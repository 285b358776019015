/*
 * Looks for text of the facing page in the strips left and right of the page's own text and
 * returns the likelier one. The constructor gathers the words and black separators of the area
 * once, and Extract builds a candidate for each side, rates both and keeps the better. A rating is
 * a product, so a candidate has to be wide enough, lie near the border of the area and look like
 * cut text or stand behind a clear gap. That gap is judged by its width against the white ways in
 * the page's own text, and by how much of its height is covered by things such as a fold.
 * Candidates are passed on even when nothing was found; their empty rectangle then earns the worst
 * quality.
 */
#include "Finders/Shadows/AnotherPageTextKernelExtractor.h"

#include "Finders/Shadows/ShadowTextKernelExtractor.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RasterInfo.h>
#include <RectangularAreasMap.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImages.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

const Kst::rational MinWidth(1, 2); // text heights
const Kst::rational FullWidth(3, 4);
// These two apply only when IsGapCoverageExact is set. In a gap 1000 pixels high, 310 covered rows
// still count for nothing and 602 count in full.
const Kst::rational MinCoverage = Kst::rational::FromDouble(0.3098828302502447); // of the height of the gap
const Kst::rational FullCoverage = Kst::rational::FromDouble(0.602058164881199);
const Kst::rational MinGap = Kst::rational::FromDouble(1.0428052069485727); // white gaps of the page's own text
const Kst::rational FullGap = Kst::rational::FromDouble(3.4775953524819427);
const Kst::rational MinWhiteGapHeight = Kst::rational::FromDouble(0.6357644876678531); // of the text
const Kst::rational MaxGoodNoise = Kst::rational::FromDouble(0.2774098772129007); // bad pixels to good ones
const Kst::rational MinBadNoise = Kst::rational::FromDouble(0.8415660459220222);
const CQuality MinConfidentWordQuality = 409;

CShortInterval getRows(const CSRect& rect) {
    return CShortInterval(rect.Top, rect.Bottom);
}

CSRect clipObject(const CRegionObject& object, const CSRect& rect) {
    if (!object.HasFreeShape())
        return IntersectRects(object.GetRect(), rect);
    // The region is copied because IntersectRect changes it in place, and the object's own shape
    // must stay whole. The bounds of the clipped shape can be smaller than its clipped bounding
    // rectangle, so a slanting word covers just the rows where it really enters the rectangle.
    const Kst::CPtr<Image::IRegion> region = object.GetOwnRegion()->Copy();
    region->IntersectRect(rect);
    return CSRect(region->GetBoundingRect());
}

// Rates how much the inner ends of the lines lean. Lines of the facing page were cut along a fold, while the ends of a
// column stand one below the other. The lean is that of the line through these ends.
CQuality calculateEdgeSlantQuality(const CAnotherPageTextKernel& kernel) {
    CRectangularAreasMapBody map;
    for (const CRectangularArea* const object : kernel.Objects)
        map.AddObject(object);
    Kst::CFastArray<const CRectangularArea*, 64> others;
    long long count = 0, sumX = 0, sumY = 0, sumXY = 0, sumYY = 0;
    for (const CRectangularArea* const object : kernel.Objects) {
        const CSRect& rect = object->GetRect();
        // The probe reaches from the inner end of the line to the inner edge of the kernel. If
        // another line lies there, this end is a break within a row and says nothing about the
        // edge, so the line is left out.
        const CSRect probe = kernel.IsLeft ? CSRect(rect.Right, rect.Top, kernel.Rect.Right, rect.Bottom)
                                           : CSRect(kernel.Rect.Left, rect.Top, rect.Left, rect.Bottom);
        others.DeleteAll();
        if (!probe.IsEmpty())
            map.FindAreasInRect(probe, others);
        if (!others.IsEmpty())
            continue;
        const long long x = kernel.IsLeft ? rect.Right : rect.Left;
        // Both corners of the end are taken, so even a single line has some spread in y and the
        // division below works. One line alone gives a slant of 0.
        for (const long long y : {rect.Top, rect.Bottom}) {
            count++;
            sumX += x;
            sumY += y;
            sumXY += x * y;
            sumYY += y * y;
        }
    }
    if (count == 0)
        return CQuality::WorstQuality;
    // Slant is the sideways shift for each row down, from a least squares fit of x on y. Right
    // ends at 100 for rows 0 to 20 and at 110 for rows 100 to 120 give a covariance of 1000 and a
    // variance of 10400, thus about 0.096, almost the full 1/10. The sign is dropped, as a fold
    // may lean either way.
    const long long covariance = sumXY - sumX * sumY / count;
    const long long variance = sumYY - sumY * sumY / count;
    const Kst::rational slant(covariance < 0 ? -covariance : covariance, variance);
    return RisingQuality(slant, {0, Kst::rational(1, 10)}) * 512;
}

}

// The parameters are copied, but most of them are references: the own kernel, the area and both
// sets of lines must outlive this object.
CAnotherPageTextKernelExtractor::CAnotherPageTextKernelExtractor(
    const CParams& params, IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo)
    : params(params), extractedObjects(extractedObjects), pageInfo(pageInfo), areaRect(params.Area.GetBoundingRect()) {
    CollectWordFragmentsInRegion(extractedObjects, params.Area, IsCjkLanguageKind(pageInfo.GetLanguageKind()), words);
    CollectBlackSeparatorsInRegion(extractedObjects, params.Area, blackSeparators);
}

Kst::CPtrOwner<CAnotherPageTextKernel> CAnotherPageTextKernelExtractor::Extract() const {
    Kst::CPtrOwner<CAnotherPageTextKernel> left = createCandidate(true);
    Kst::CPtrOwner<CAnotherPageTextKernel> right = createCandidate(false);
    left->Quality = calculateQuality(*left);
    right->Quality = calculateQuality(*right);
    // A tie means that neither side stands out, be it that both are worst or that both are equally
    // good, and then no text of a facing page is reported.
    if (left->Quality == right->Quality)
        return Kst::CPtrOwner<CAnotherPageTextKernel>(new CAnotherPageTextKernel);
    Kst::CPtrOwner<CAnotherPageTextKernel>& better = left->Quality > right->Quality ? left : right;
    better->HasConfidentText = hasConfidentText(*better);
    // The move has to be explicit, since a reference is returned here and not a local variable.
    return std::move(better);
}

Kst::CPtrOwner<CAnotherPageTextKernel> CAnotherPageTextKernelExtractor::createCandidate(bool isLeft) const {
    Kst::CPtrOwner<CAnotherPageTextKernel> candidate(new CAnotherPageTextKernel);
    const CSRect& ownRect = params.OwnKernel.Rect;
    // The strip takes the full height of the area, from its border to the own text. It is empty
    // when the own text reaches that border.
    const CSRect strip = isLeft ? CSRect(areaRect.Left, areaRect.Top, ownRect.Left, areaRect.Bottom)
                                : CSRect(ownRect.Right, areaRect.Top, areaRect.Right, areaRect.Bottom);
    if (strip.IsEmpty())
        return candidate;
    const Kst::CPtr<Image::IRegion> region = CreateRegion(strip);
    CShadowTextKernelExtractor extractor(
        *region, params.SkewAngle, params.IsTextQualityEnough, extractedObjects, pageInfo);
    extractor.SetFacingPageMode(true);
    const Kst::CPtrOwner<CShadowTextKernel> kernel =
        extractor.ExtractWithLines(params.TextHeight, params.HorizontalLines, params.VerticalLines);
    // Text wholly above or below the own text can't be the facing page beside it.
    if (!OverlapVertically(kernel->Rect, ownRect))
        return candidate;
    // This fills just the base part of the candidate. IsLeft is set separately and tells the later
    // steps which end of the lines faces the own text.
    static_cast<CShadowTextKernel&>(*candidate) = *kernel;
    candidate->IsLeft = isLeft;
    return candidate;
}

CQuality CAnotherPageTextKernelExtractor::calculateQuality(const CAnotherPageTextKernel& kernel) const {
    if (kernel.Rect.IsEmpty() || hasOtherOrientation(kernel))
        return CQuality::WorstQuality;
    const CQuality gapQuality = calculateGapQuality(kernel);
    // The quality of the gap backs both factors: behind a convincing gap, noisy words or an
    // upright edge do little harm, while without one the words must be good and the edge must
    // lean.
    const CQuality textQuality =
        (calculateWordsQuality(kernel) | gapQuality) * (calculateEdgeSlantQuality(kernel) | gapQuality);
    // Measured from the outer side of the kernel to the border of the area. The lean is taken off
    // first, so with a distance of 100 and a lean of 60 only 40 pixels count, and anything below
    // the lean counts as touching the border.
    const int distance = kernel.IsLeft ? kernel.Rect.Left - areaRect.Left : areaRect.Right - kernel.Rect.Right;
    // On a straightened page the edge lies aslant in the area.
    const int edgeDistance = std::max(distance - CalculateLean(params.SkewAngle, areaRect.Height()), 0);
    const CQuality edgeQuality = FallingQuality(edgeDistance, {0, 3 * kernel.TextHeight});
    const CQuality widthQuality = RisingQuality(
        kernel.Rect.Width(), {(params.TextHeight * MinWidth).Round(), (params.TextHeight * FullWidth).Round()});
    return widthQuality * (edgeQuality * textQuality);
}

bool CAnotherPageTextKernelExtractor::hasOtherOrientation(const CAnotherPageTextKernel& kernel) const {
    const int ownOrientation = findOrientation(params.OwnKernel.Rect);
    const int orientation = findOrientation(kernel.Rect);
    // An unclear orientation on either side is no objection; only two clear and opposite ones
    // reject the candidate.
    return ownOrientation != 0 && orientation != 0 && ownOrientation != orientation;
}

// Tells how the text in a rectangle runs: 1 horizontally, -1 vertically, 0 when neither clearly prevails.
int CAnotherPageTextKernelExtractor::findOrientation(const CSRect& rect) const {
    const auto sumText = [&](const CLineFragments& lines) {
        auto found = lines.FindInRect(rect);
        long long sum = 0;
        for (const CLineFragment* const line : found)
            sum += line->GetTextQuality().Scale(line->GetRect().Area());
        return sum;
    };
    const long long horizontal = sumText(params.HorizontalLines);
    const long long vertical = sumText(params.VerticalLines);
    // The factor of ten is strict: 5000 against 400 is clear, 5000 against 500 is not, and a
    // rectangle without text gives 0.
    return horizontal > 10 * vertical ? 1 : vertical > 10 * horizontal ? -1 : 0;
}

// Rates whether the gap parts two pages: it is wide against those in the text, or something runs along it, such as a
// fold.
CQuality CAnotherPageTextKernelExtractor::calculateGapQuality(const CAnotherPageTextKernel& kernel) const {
    const CSRect& a = kernel.Rect;
    const CSRect& b = params.OwnKernel.Rect;
    // The smaller right side and the larger left side bound the gap whichever side the kernel is
    // on: a kernel at 0 to 80 and own text at 120 to 900 give 80 to 120. Vertically it spans both
    // texts.
    const CSRect gap(
        std::min(a.Right, b.Right), std::min(a.Top, b.Top), std::max(a.Left, b.Left), std::max(a.Bottom, b.Bottom));
    const CQualityRange<long long> coverageRange = params.IsGapCoverageExact
        ? CQualityRange<long long>{(gap.Height() * MinCoverage).Round(), (gap.Height() * FullCoverage).Round()}
        : CQualityRange<long long>{0, 3 * gap.Height() / 4};
    const int whiteGap = findWhiteGapWidth();
    // Without a white way to compare with, the width is judged by the text height. With one 30
    // pixels wide, the rating rises from 31 to 104 pixels.
    const CQualityRange<long long> widthRange = whiteGap == -1
        ? CQualityRange<long long>{3 * params.TextHeight, 5 * params.TextHeight}
        : CQualityRange<long long>{(whiteGap * MinGap).Round(), (whiteGap * FullGap).Round()};
    return RisingQuality(calculateCoveredHeight(kernel, gap), coverageRange) | RisingQuality(gap.Width(), widthRange);
}

int CAnotherPageTextKernelExtractor::calculateCoveredHeight(
    const CAnotherPageTextKernel& kernel, const CSRect& gap) const {
    Kst::CArray<CShortInterval> rows;
    for (const CWordFragment* const word : words)
        rows.Add(getRows(clipObject(*word, gap)));
    for (const CBlackSeparator* const separator : blackSeparators) {
        if (separator->IsVertical())
            rows.Add(getRows(clipObject(*separator, gap)));
    }
    auto gradients = extractedObjects.GetVertGradientSeparators().FindInRect(gap);
    for (const CGradientSeparator* const gradient : gradients)
        rows.Add(getRows(gradient->GetRect()));
    addSeparatorsNearGap(kernel, gap, rows);
    auto components = extractedObjects.GetRasterComponents().FindInRect(gap);
    extractedObjects.GetExtraRasterComponents().GetObjectsIntersectingRect(gap, components);
    for (const CRasterComponent* const component : components) {
        const CSRect& rect = component->GetRect();
        // Shorter components are passed over, as letters and specks in the gap are no sign of a
        // fold. The cheap size test comes before the one that needs the row counts.
        if (std::max(rect.Width(), rect.Height()) >= 8 * params.TextHeight && isThinComponent(*component))
            rows.Add(getRows(rect));
    }
    // The words and separators come from the whole area, so those that miss the gap were clipped
    // to nothing and must go before merging. Merging then makes rows covered by several objects
    // count once: 0 to 100, 50 to 200 and 300 to 350 make 250.
    RemoveEmptyIntervals(rows);
    MergeIntervals(rows, 0);
    return CalculateIntervalsLength(rows);
}

void CAnotherPageTextKernelExtractor::addSeparatorsNearGap(
    const CAnotherPageTextKernel& kernel, const CSRect& gap, Kst::CArray<CShortInterval>& rows) const {
    // The search reaches beyond the gap, since a fold may run slightly beside it.
    const CSRect place = InflatedRect(gap, 3 * params.TextHeight);
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(extractedObjects, place, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CollectSeparatorVariantsOfFirstSet(extractedObjects, place, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const CRectangularArea* const object = separator.GetRectangularArea();
        // Objects that belong to either text are no evidence of something between the two.
        if (kernel.Objects.Find(object) == -1 && params.OwnKernel.Objects.Find(object) == -1)
            rows.Add(getRows(separator.GetRect()));
    }
}

// Whether the component is as thin as folds and page edges; pictures and blots are not.
bool CAnotherPageTextKernelExtractor::isThinComponent(const CRasterComponent& component) const {
    const int maxWidth = 3 * params.TextHeight / 2;
    const CSRect& rect = component.GetRect();
    const CExtendedRleImage* const image =
        component.IsInverted() ? extractedObjects.GetInvertedImage() : extractedObjects.GetImage();
    // The mean length of a black run is a quick first test; the check for zero runs must stay
    // before the division.
    if (image == nullptr || component.RowRuns == 0 || component.BlackPixels / component.RowRuns > maxWidth ||
        rect.Width() > 2 * rect.Height())
        return false;
    const CExtendedRleImage::CRowCounts* const rows = image->GetRowCounts(component);
    if (rows == nullptr)
        return false;
    Kst::CArray<int> widths;
    for (int i = 0; i < rect.Height(); i++)
        widths.Add(rows[i].BlackPixels);
    // The median lets a few wide rows pass, as where a blot touches the fold.
    return CalculateMedian(widths) <= maxWidth;
}

// Measures the first white way between columns of the page's own text. -1 when there is none.
int CAnotherPageTextKernelExtractor::findWhiteGapWidth() const {
    const CSRect& rect = params.OwnKernel.Rect;
    auto separators = extractedObjects.GetVertWhiteSeparators().FindInRect(rect);
    Kst::CArray<int> heights;
    // Holds changes of height from column to column, and the running sum below turns them into the
    // white height above each column. The extra element takes the end of a separator that reaches
    // the right side.
    heights.SetSize(rect.Width() + 1);
    for (const CWhiteSeparator* const separator : separators) {
        const CSRect& gap = separator->GetRect();
        // A separator that sticks out would index outside the array.
        if (gap.Left < rect.Left || gap.Right > rect.Right)
            continue;
        heights[gap.Left - rect.Left] += gap.Height();
        heights[gap.Right - rect.Left] -= gap.Height();
    }
    AccumulateInPlace(heights.GetPtr(), 0, heights.Size());
    const int minHeight = (rect.Height() * MinWhiteGapHeight).Round();
    const int width = rect.Width();
    // In a text 1000 pixels high the limit is 636. A separator 700 high at columns 40 to 50 puts
    // 700 into columns 40 to 49, so begin is 40, end is 50 and the width 10.
    const int begin = FindFirstNotLess(heights.GetPtr(), 0, width, minHeight);
    if (begin == width)
        return -1;
    const int end = FindFirstNotGreater(heights.GetPtr(), begin, width, minHeight - 1);
    // A way that is still open at the right side is a margin and doesn't lie between columns.
    return end == width ? -1 : end - begin;
}

CQuality CAnotherPageTextKernelExtractor::calculateWordsQuality(const CAnotherPageTextKernel& kernel) const {
    auto found = extractedObjects.GetWordFragments().FindInRect(kernel.Rect);
    long long goodArea = 0;
    long long badArea = 0;
    // Only the part of a word inside the kernel counts. With 1000 good pixels, up to 277 bad ones
    // do no harm, and from 842 on the quality is worst.
    for (const CWordFragment* const word : found)
        (word->GetQuality() > CQuality::WorstQuality ? goodArea : badArea) += GetObjectAreaInRect(*word, kernel.Rect);
    return FallingQuality(badArea, {(goodArea * MaxGoodNoise).Round(), (goodArea * MinBadNoise).Round()});
}

// Whether hardly more vertical than horizontal words are sure in the rectangle, which also holds when there are none.
bool CAnotherPageTextKernelExtractor::hasConfidentText(const CAnotherPageTextKernel& kernel) const {
    const TLanguageKind kind = pageInfo.GetLanguageKind();
    // Characters of these scripts often consist of several components, so a word needs more of
    // them to be as sure.
    const int minComponents = IsCjkLanguageKind(kind) || IsRichDiacriticsLanguageKind(kind) ? 6 : 3;
    const auto countConfident = [&](const Kst::CArray<CWordFragment*>& found) {
        return std::ranges::count_if(found, [&](const CWordFragment* word) {
            const CRasterObjectInfo* const info = word->GetRasterInfo();
            return word->GetQuality() >= MinConfidentWordQuality && word->GetSecondQuality() <= word->GetQuality() &&
                info != nullptr && info->GetComponents().Size() >= minComponents;
        });
    };
    auto crossingWords = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(kernel.Rect);
    Kst::CArray<CWordFragment*> regionWords;
    extractedObjects.GetObjectsInRegion(*CreateRegion(kernel.Rect), regionWords);
    return countConfident(regionWords) <= 2 * countConfident(crossingWords);
}

}
