#include "Finders/TextColumns/Analysis/SplitPointsFinder.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/SplitPointFeaturesCalculator.h"
#include "Finders/TextColumns/Context.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RegionTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr int MinFragmentSize = 1; // points
constexpr int MinPartHeight = 2;
constexpr int MaxBandHeight = 10; // kernel heights
constexpr unsigned BlackSeparatorKind = 1u << SK_Black;

int getMiddle(const CLineDocumentModelObject& line) {
    return (line.GetTop() + line.GetBottom()) / 2;
}

}

CSplitPointsFinder::CSplitPointsFinder(const CContext& context)
    : context(context), areaRect(context.GetRegion().GetBoundingRect()) {
}

CSplitPointsFinder::~CSplitPointsFinder() = default;

void CSplitPointsFinder::FindSplitPoints(Kst::CPointerArray<CSplitPoint>& splitPoints) {
    Kst::Check(splitPoints.IsEmpty());
    findObstacles();
    const CCandidates candidates = findCandidates();
    if (candidates.Size() < 2)
        return;
    for (const CCandidate& candidate : candidates)
        splitPoints.Add(createSplitPoint(candidate).Detach());
    splitPoints.QuickSort([](const CSplitPoint* a, const CSplitPoint* b) { return a->GetMiddle() < b->GetMiddle(); });
    rateSplitPoints(splitPoints);
}

void CSplitPointsFinder::findObstacles() {
    const CExtractedLines& lines = context.GetObjects().GetInitialLines();
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines.Lines)
        obstacles.AddObject(line.Ptr());
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : lines.DropCaps)
        obstacles.AddObject(dropCap.Ptr());

    const IExtractedObjects& extractedObjects = *context.PageObjects->GetExtractedObjects();
    const int minSize = ConvertPointsToPixels(MinFragmentSize, extractedObjects.GetResolution());
    for (const Kst::CPtr<CWordFragment>& fragment : lines.Fragments) {
        const CSRect& rect = fragment->GetRect();
        if (std::max(rect.Width(), rect.Height()) >= minSize && areaRect.IncludesRect(rect) &&
            IsObjectInsideRegion(*fragment, context.GetRegion()))
            obstacles.AddObject(fragment.Ptr());
    }

    Kst::CArray<CSeparatorVariant> separators;
    for (const bool isVertical : {true, false})
        CollectSeparatorVariants(
            extractedObjects, areaRect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (!isSeparatorIgnored(separator))
            obstacles.AddObject(separator.GetRectangularArea());
    }
}

// Whether the separator says nothing about cuts: it lies outside, or is the change of shade in which the area often
// ends.
bool CSplitPointsFinder::isSeparatorIgnored(const CSeparatorVariant& separator) const {
    if (!isInArea(separator.GetRect()))
        return true;
    const int margin = (areaRect.Width() + 9) / 10;
    return separator.IsGradient() && separator.IsVertical() &&
        (separator.GetLeft() - margin < areaRect.Left || separator.GetRight() + margin > areaRect.Right);
}

bool CSplitPointsFinder::isInArea(const CSRect& rect) const {
    return areaRect.IncludesRect(rect) && context.GetRegion().ContainsRect(rect);
}

CSplitPointsFinder::CCandidates CSplitPointsFinder::findCandidates() const {
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    context.GetRegion().GetComponents(parts, false);
    CCandidates candidates;
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const CSRect partRect(part->GetBoundingRect());
        if (partRect.Height() < MinPartHeight)
            continue;
        CCandidates partCandidates;
        addGapCandidates(partRect, partCandidates);
        addInvertedZoneCandidates(*part, partCandidates);
        addSeparatorsBoxCandidates(*part, partCandidates);
        mergeCloseCandidates(partCandidates);
        Kst::Check(partCandidates.First().IsAreaBound && partCandidates.Last().IsAreaBound);

        // Two parts that touch have one cut between them.
        if (!candidates.IsEmpty() && partCandidates.First().GetMiddle() - candidates.Last().GetMiddle() < 2)
            candidates.DeleteLast();
        candidates.Append(partCandidates);
    }
    return candidates;
}

void CSplitPointsFinder::addGapCandidates(const CSRect& partRect, CCandidates& candidates) const {
    Kst::CArray<CShortInterval> rows;
    for (const CRectangularArea* obstacle : obstacles.GetObjects()) {
        const CSRect& rect = obstacle->GetRect();
        const CShortInterval common(std::max(rect.Top, partRect.Top), std::min(rect.Bottom, partRect.Bottom));
        if (!rect.IsEmpty() && !common.IsEmpty())
            rows.Add(common);
    }
    MergeIntervals(rows, 0);
    if (rows.IsEmpty()) {
        candidates.Add({{partRect.Top, partRect.Top + 1}, true});
        candidates.Add({{partRect.Bottom - 1, partRect.Bottom}, true});
        return;
    }
    candidates.Add({{partRect.Top, rows.First().Begin + 1}, true});
    for (int i = 1; i < rows.Size(); i++)
        candidates.Add({{rows[i - 1].End, rows[i].Begin}, false});
    candidates.Add({{rows.Last().End - 1, partRect.Bottom}, true});
}

// Adds a cut to each dark band, right above its text: a heading may begin there.
void CSplitPointsFinder::addInvertedZoneCandidates(const Image::IRegion& part, CCandidates& candidates) const {
    const CSRect partRect(part.GetBoundingRect());
    const int maxHeight = MaxBandHeight * context.GetObjects().GetMedianKernelHeight();
    auto zones = context.PageObjects->GetExtractedObjects()->GetInvertedZones().FindInRect(partRect);
    for (const CInvertedZone* zone : zones) {
        const CSRect& rect = zone->GetRect();
        const int commonWidth = GetCommonLength({rect.Left, rect.Right}, {areaRect.Left, areaRect.Right});
        if (!DoesObjectIntersectRegion(*zone, part) || rect.Height() > maxHeight ||
            10 * commonWidth < 9 * areaRect.Width())
            continue;
        const auto& lines = context.GetObjects().GetInitialLines().Lines;
        const auto line = std::ranges::find_if(lines,
            [&rect](const Kst::CPtr<CLineDocumentModelObject>& line) { return rect.IncludesRect(line->GetRect()); });
        if (line == lines.end())
            continue;
        const CShortInterval interval(
            std::max({partRect.Top, areaRect.Top, rect.Top}), std::min((*line)->GetTop(), int{partRect.Bottom}));
        if (!interval.IsEmpty())
            candidates.Add({interval, false});
    }
}

void CSplitPointsFinder::addSeparatorsBoxCandidates(const Image::IRegion& part, CCandidates& candidates) const {
    const CSRect partRect(part.GetBoundingRect());
    for (const CSeparatorsBox& box : context.GetObjects().GetSeparatorsBoxes()) {
        if (!partRect.IncludesRect(box.Rect) || !part.ContainsRect(box.Rect) ||
            (box.GetSeparatorKinds() & BlackSeparatorKind) == 0)
            continue;
        candidates.Add({{box.Rect.Top - 1, box.Rect.Top}, false});
        candidates.Add({{box.Rect.Bottom, box.Rect.Bottom + 1}, false});
    }
}

void CSplitPointsFinder::mergeCloseCandidates(CCandidates& candidates) const {
    candidates.QuickSort([](const CCandidate& a, const CCandidate& b) { return a.GetMiddle() < b.GetMiddle(); });
    for (int i = candidates.Size() - 1; i >= 1; i--) {
        CCandidate& upper = candidates[i - 1];
        const CCandidate& lower = candidates[i];
        if (!canMerge(upper, lower))
            continue;
        upper = {UniteIntervals(upper.Interval, lower.Interval), upper.IsAreaBound || lower.IsAreaBound};
        candidates.DeleteAt(i);
    }
}

// Whether only specks stand between the two candidates.
bool CSplitPointsFinder::canMerge(const CCandidate& upper, const CCandidate& lower) const {
    const CSRect between(areaRect.Left, upper.Interval.End, areaRect.Right, lower.Interval.Begin);
    if (between.IsEmpty())
        return true;
    CAreasList areas;
    obstacles.FindAreasInRect(between, areas);
    const long long kernelHeight = context.GetObjects().GetMedianKernelHeight();
    long long areaLeft = kernelHeight * kernelHeight / 2;
    return std::ranges::all_of(areas, [&areaLeft](const CRectangularArea* area) {
        areaLeft -= area->GetRect().Area();
        return areaLeft >= 0;
    });
}

Kst::CPtrOwner<CSplitPoint> CSplitPointsFinder::createSplitPoint(const CCandidate& candidate) const {
    Kst::CPtrOwner<CSplitPoint> splitPoint(new CSplitPoint);
    splitPoint->Interval = candidate.Interval;
    splitPoint->IsAreaBound = candidate.IsAreaBound;
    splitPoint->Rect = CSRect(areaRect.Left, candidate.Interval.Begin, areaRect.Right, candidate.Interval.End);
    if (!context.GetRegion().IsRectangular()) {
        const Kst::CPtr<Image::IRegion> rows = context.GetRegion().Copy();
        rows->IntersectRect(splitPoint->Rect);
        splitPoint->Rect = CSRect(rows->GetBoundingRect());
    }
    Kst::Check(!splitPoint->Rect.IsEmpty());
    findNearestLines(*splitPoint);
    collectVerticalSeparators(*splitPoint);
    collectAlongSeparators(*splitPoint);
    collectObjects(*splitPoint);
    return splitPoint;
}

void CSplitPointsFinder::findNearestLines(CSplitPoint& splitPoint) const {
    int topDistance = INT_MAX;
    int bottomDistance = INT_MAX;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : context.GetObjects().GetInitialLines().Lines) {
        const int above = splitPoint.Interval.End - line->GetBottom();
        const int below = line->GetTop() - splitPoint.Interval.Begin;
        if (above >= 0 && above < topDistance) {
            topDistance = above;
            splitPoint.TopLine = line;
        }
        if (below >= 0 && below < bottomDistance) {
            bottomDistance = below;
            splitPoint.BottomLine = line;
        }
    }
}

void CSplitPointsFinder::collectVerticalSeparators(CSplitPoint& splitPoint) const {
    CSRect band = splitPoint.Rect;
    if (splitPoint.TopLine != nullptr)
        band.Top = static_cast<short>(getMiddle(*splitPoint.TopLine));
    if (splitPoint.BottomLine != nullptr)
        band.Bottom = static_cast<short>(getMiddle(*splitPoint.BottomLine));
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        *context.PageObjects->GetExtractedObjects(), band, {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (!isInArea(separator.GetRect()))
            continue;
        const bool reachesUp = separator.GetTop() < band.Top;
        const bool reachesDown = separator.GetBottom() > band.Bottom;
        if (separator.GetTop() <= band.Top && separator.GetBottom() >= band.Bottom)
            splitPoint.PinkingSeparators.Add(separator);
        else if (reachesUp || reachesDown)
            splitPoint.AdjacentSeparators.Add(separator);
    }
}

void CSplitPointsFinder::collectAlongSeparators(CSplitPoint& splitPoint) const {
    CSRect band = splitPoint.Rect;
    if (splitPoint.TopLine != nullptr)
        band.Top = splitPoint.TopLine->GetRect().Bottom;
    if (splitPoint.BottomLine != nullptr)
        band.Bottom = splitPoint.BottomLine->GetRect().Top;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(
        *context.PageObjects->GetExtractedObjects(), band, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (isInArea(separator.GetRect()))
            splitPoint.AlongSeparators.Add(separator);
    }
}

void CSplitPointsFinder::collectObjects(CSplitPoint& splitPoint) const {
    CContextObjects& objects = context.GetObjects();
    const int bandTop = splitPoint.TopLine != nullptr ? getMiddle(*splitPoint.TopLine) : int{splitPoint.Interval.Begin};
    const int bandBottom =
        splitPoint.BottomLine != nullptr ? getMiddle(*splitPoint.BottomLine) : int{splitPoint.Interval.End};
    const auto isInBand = [&](int y) { return bandTop <= y && y < bandBottom; };
    for (const CSeparatorsBox& box : objects.GetSeparatorsBoxes()) {
        if (isInBand(box.Rect.Top) || isInBand(box.Rect.Bottom))
            splitPoint.AdjacentBoxes.Add(box.Rect);
    }
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : objects.GetParagraphs()) {
        if (splitPoint.Rect.Intersects(paragraph->GetRect()))
            splitPoint.PinkingParagraphs.Add(paragraph);
    }
    for (const Kst::CPtr<CWordFragment>& fragment : objects.GetInitialLines().Fragments) {
        if (splitPoint.Rect.Intersects(fragment->GetRect()))
            splitPoint.PinkingFragments.Add(fragment);
    }
}

void CSplitPointsFinder::rateSplitPoints(Kst::CPointerArray<CSplitPoint>& splitPoints) const {
    const Kst::CPtr<IClassifier> classifier =
        CClassifiersManager::GetObject().GetClassifier(u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.SplitPoint");
    const int target = classifier->GetTargetIndexAssociatedWith(u"Positive");
    for (CSplitPoint* splitPoint : splitPoints) {
        if (splitPoint->IsAreaBound) {
            splitPoint->Quality = CQuality::BestQuality;
            continue;
        }
        const CSplitPointFeaturesCalculator calculator(context, *splitPoint);
        splitPoint->Quality = classifier->GetTargetQuality(
            calculator.CalculateFeatures(classifier->GetDescription().FeaturesSet), target);
    }
}

}
