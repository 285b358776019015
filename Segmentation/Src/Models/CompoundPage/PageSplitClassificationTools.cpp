/*
 * Works out numbers that describe a split of a page area: how many tables, lines, underlines,
 * leaders or bullets it touches, and how much of it runs along separators. The functions keep no
 * state and read the area through its object container, by way of shared helpers that fetch
 * separators or rectangles. What is measured depends on the type of split: the strip for a simple
 * one, the frame for a corner, the rectangle for a box. Text height is the usual unit for
 * tolerances and reach, so it must be known for the area.
 */
#include "PageSplitClassificationTools.h"

#include "Finders/Lines/BulletExpert.h"
#include <algorithm>
#include <climits>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RectTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

// Sets of separator kinds with one bit for each kind, tested by isOfKind.
constexpr unsigned BlackAndDotted = 1u << SK_Black | 1u << SK_Dotted;
constexpr unsigned ExplicitSeparators = BlackAndDotted | 1u << SK_Gradient;

constexpr int LeaderReach = 6; // text heights from the end of a leader to its text
constexpr CQuality MaxNoBulletQuality = 512;

// Sides are limited to the range of short, so a rectangle near the edge can't wrap round to the
// other side: 32760 widened by 100 gives 32767. Negative amounts move a side inward.
CSRect widen(const CSRect& rect, int left, int top, int right, int bottom) {
    const auto limit = [](int side) { return std::clamp<int>(side, SHRT_MIN, SHRT_MAX); };
    return {limit(rect.Left - left), limit(rect.Top - top), limit(rect.Right + right), limit(rect.Bottom + bottom)};
}

bool isOfKind(const CSeparatorVariant& separator, unsigned kinds) {
    return (kinds >> separator.GetKind() & 1) != 0;
}

CShortInterval getExtentAlong(const CSRect& rect, bool isVertical) {
    if (rect.IsEmpty())
        return {};
    return isVertical ? CShortInterval(rect.Top, rect.Bottom) : CShortInterval(rect.Left, rect.Right);
}

// For the two box types. A simple or corner split fails the type check in AsBoxCuttingSplit.
const CSeparatorsBox& getBox(const CPageSplit& split) {
    return split.GetType() == PST_BoxInternal ? split.AsBoxInternalSplit().GetBox()
                                              : split.AsBoxCuttingSplit().GetBox();
}

CSeparatorVariants getSeparators(const CPageArea& area, const CSRect& rect, unsigned kinds) {
    Kst::CArray<const CSeparatorVariant*> found;
    area.GetObjectsContainer().GetSeparators(rect, found);
    CSeparatorVariants separators;
    for (const CSeparatorVariant* separator : found) {
        if (isOfKind(*separator, kinds))
            separators.Add(*separator);
    }
    return separators;
}

// Tables and charts without their captions.
Kst::CArray<CSRect> getObjectRects(const CPageArea& area, TPageAreaObjectType type, const CSRect& where) {
    // A type added here whose rectangle includes a caption needs its own case below, as tables and
    // charts have.
    Kst::Check(type == PAOT_Table || type == PAOT_Chart || type == PAOT_SeparatorsBox || type == PAOT_WordFragment ||
        type == PAOT_RasterComponent);
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(1u << type, where), objects);
    Kst::CArray<CSRect> rects;
    for (const CPageAreaObject* object : objects) {
        if (type == PAOT_Table)
            rects.Add(static_cast<const CPageAreaTable*>(object)->GetObject()->GetTableInfo().Rect);
        else if (type == PAOT_Chart)
            rects.Add(static_cast<const CPageAreaChart*>(object)->GetObject()->GetChartRect());
        else
            rects.Add(object->GetRect());
    }
    return rects;
}

// The same rule as CPageSimpleSplit::isCrossing: touching both edges of the strip is enough.
bool isStripCrossed(const CPageSimpleSplit& split, const CSRect& rect) {
    const CSRect& strip = split.GetRect();
    return split.IsVertical() ? rect.Left <= strip.Left && strip.Right <= rect.Right
                              : rect.Top <= strip.Top && strip.Bottom <= rect.Bottom;
}

template <class TTest>
int countBrokenLines(const CPageArea& area, const CPageSplit& split, bool withVerticalSplits, TTest isUnderline) {
    const auto test = [&](const CSeparatorVariant& separator, const CLineFragment* line) {
        return isUnderline(separator, CUnderlineExpert::CLineInfo(*line));
    };
    // For a corner just the horizontal separator can be an underline. Lines up to one text height
    // above or below it are tried, and the result is 0 or 1 however many match.
    if (split.GetType() == PST_SeparatorsCorner) {
        const CSeparatorVariant& separator = split.AsSeparatorsCornerSplit().GetFrame().GetHorzSeparator();
        const int textHeight = area.GetTextHeight();
        Kst::CArray<const CLineFragment*> lines;
        area.GetObjectsContainer().GetLineFragments(widen(separator.GetRect(), 0, textHeight, 0, textHeight), lines);
        return std::ranges::any_of(lines, [&](const CLineFragment* line) { return test(separator, line); }) ? 1 : 0;
    }
    if (split.GetType() != PST_Simple)
        return 0;
    const CPageSimpleSplit& simpleSplit = split.AsSimpleSplit();
    if (simpleSplit.IsVertical() && !withVerticalSplits)
        return 0;

    // Candidates are horizontal separators. The parallel ones of a vertical split are vertical, so
    // there they are fetched from the strip's rectangle instead. The test in the loop serves both
    // cases: it drops vertical separators from the one source and other kinds from the other.
    CSeparatorVariants separators;
    for (const CSeparatorVariant& separator : simpleSplit.IsVertical()
            ? getSeparators(area, simpleSplit.GetRect(), BlackAndDotted)
            : simpleSplit.GetParallelSeparators()) {
        if (!separator.IsVertical() && isOfKind(separator, BlackAndDotted))
            separators.Add(separator);
    }
    // An underline stands below its text, so for a horizontal split the lines above the strip are
    // enough. A vertical split may have the text on either side. The array is a copy, so appending
    // leaves the lines kept in the split unchanged.
    Kst::CArray<const CLineFragment*> lines = simpleSplit.GetFirstSideLines();
    if (simpleSplit.IsVertical())
        lines.Append(simpleSplit.GetSecondSideLines());
    int count = 0;
    for (const CLineFragment* line : lines) {
        const CSeparatorVariant* const found =
            std::ranges::find_if(separators, [&](const CSeparatorVariant& separator) { return test(separator, line); });
        if (found == separators.end())
            continue;
        count++;
        separators.DeleteAt(static_cast<int>(found - separators.begin())); // belongs to one line only
    }
    return count;
}

}

void BuildSeparatorsConglomerates(const CPageArea& area, bool withGradient, bool isOneCrossingEnough,
    Kst::CPointerArray<CSeparatorsConglomeratesSet>& groups) {
    CSeparatorsConglomeratesSet set;
    // Gaps along a separator are allowed four times as much as shifts across it: a text height of
    // 24 gives 12 and 3.
    const int alongTolerance = Kst::rational(area.GetTextHeight(), 2).Round();
    const int acrossTolerance = Kst::rational(area.GetTextHeight(), 8).Round();
    for (const CSeparatorVariant& separator :
        getSeparators(area, area.GetRect(), withGradient ? ExplicitSeparators : BlackAndDotted))
        set.AddSeparator(separator, alongTolerance, acrossTolerance);
    // The order matters: crossings must be found before separators with too few can be removed,
    // and the groups are built from those that remain.
    set.FindCrossings();
    set.RemoveWeaklyCrossed(isOneCrossingEnough ? 1 : 2);
    set.BuildConnectedGroups(groups);
}

// White separators are blank space and would stretch the rectangle, so they are skipped. With no
// other objects the result is empty, which CalculateParallelSeparatorsShare answers by using the
// whole split line.
CSRect CalculateContentRect(const CPageArea& area, int resolution) {
    constexpr unsigned Kinds = (1u << PAOT_Count) - 1 - (1u << PAOT_AdditionalTextBlock);
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest::WithoutSpecks(Kinds, area.GetRect(), resolution), objects);
    CSRect result;
    for (const CPageAreaObject* object : objects) {
        if (object->GetType() != PAOT_Separator ||
            !static_cast<const CPageAreaSeparator*>(object)->GetObject()->IsWhite())
            result.UnionRect(object->GetRect());
    }
    return result;
}

// For a simple split an object counts if it spans the strip. For the other types it counts if the
// search in the frame finds it and it isn't wholly inside.
int CountCrossedObjects(const CPageArea& area, TPageAreaObjectType type, const CPageSplit& split) {
    if (split.GetType() == PST_Simple) {
        const CPageSimpleSplit& simpleSplit = split.AsSimpleSplit();
        const Kst::CArray<CSRect> rects = getObjectRects(area, type, simpleSplit.GetRect());
        return static_cast<int>(
            std::ranges::count_if(rects, [&](const CSRect& rect) { return isStripCrossed(simpleSplit, rect); }));
    }
    CSRect frameRect;
    if (split.GetType() == PST_SeparatorsCorner) {
        // A corner's frame is the rectangle around its separators.
        for (const CSeparatorVariant& separator : split.AsSeparatorsCornerSplit().GetFrame().GetSeparators())
            frameRect.UnionRect(separator.GetRect());
    } else {
        frameRect = getBox(split).Rect;
    }
    const Kst::CArray<CSRect> rects = getObjectRects(area, type, frameRect);
    return static_cast<int>(
        std::ranges::count_if(rects, [&](const CSRect& rect) { return !frameRect.IncludesRect(rect); }));
}

// Counts pairs, not separators: two crossing and three parallel ones that all meet give 6. Meeting
// is judged by their rectangles.
int CountSeparatorCrossings(const CPageSimpleSplit& split, bool withGradient) {
    const unsigned kinds = withGradient ? ExplicitSeparators : BlackAndDotted;
    int count = 0;
    for (const CSeparatorVariant& crossing : split.GetCrossingSeparators()) {
        for (const CSeparatorVariant& parallel : split.GetParallelSeparators()) {
            Kst::Check(crossing.IsVertical() != parallel.IsVertical());
            if (isOfKind(crossing, kinds) && isOfKind(parallel, kinds) &&
                crossing.GetRect().Intersects(parallel.GetRect()))
                count++;
        }
    }
    return count;
}

int CountAlignedParallelSeparators(const CPageArea& area, const CPageSimpleSplit& split) {
    const CSeparatorVariants& parallel = split.GetParallelSeparators();
    if (parallel.IsEmpty())
        return 0;
    // The longest parallel separator is the model for the others. If it is of another kind than
    // black or dotted the result is 0, even when a shorter one would qualify.
    const CSeparatorVariant& longest =
        *std::ranges::max_element(parallel, [](const CSeparatorVariant& a, const CSeparatorVariant& b) {
            return std::max(a.GetWidth(), a.GetHeight()) < std::max(b.GetWidth(), b.GetHeight());
        });
    if (!isOfKind(longest, BlackAndDotted))
        return 0;
    const CShortInterval wanted = getExtentAlong(longest.GetRect(), split.IsVertical());
    int count = 0;
    for (const CSeparatorVariant& separator : getSeparators(area, area.GetRect(), BlackAndDotted)) {
        // The split's own separators are passed over, as they would match themselves or each
        // other.
        if (separator.IsVertical() != split.IsVertical() || parallel.Find(separator) != -1)
            continue;
        const CShortInterval extent = getExtentAlong(separator.GetRect(), split.IsVertical());
        // Both ends must be less than a text height away. With a text height of 20 and a model of
        // 100..900, 110..885 counts and 110..930 doesn't.
        if (std::max(std::abs(extent.Begin - wanted.Begin), std::abs(extent.End - wanted.End)) < area.GetTextHeight())
            count++;
    }
    return count;
}

// Separators of 0..300 and 200..500 on a line of 0..1000 give 0.5, since overlaps count once.
// Unlike in getSeparatorsCoverage, separators that only just reach into the strip count here too.
double CalculateParallelSeparatorsShare(const CPageSimpleSplit& split, const CSRect& contentRect, unsigned kinds) {
    Kst::CArray<CShortInterval> extents;
    for (const CSeparatorVariant& separator : split.GetParallelSeparators()) {
        if (isOfKind(separator, kinds))
            extents.Add(getExtentAlong(separator.GetRect(), split.IsVertical()));
    }
    // The content's extent is preferred to the full line, so that empty margins don't lower the
    // share. It must have some length, as it is the divisor.
    const CShortInterval line =
        contentRect.IsEmpty() ? split.GetLineInterval() : getExtentAlong(contentRect, split.IsVertical());
    ClipIntervals(line, extents);
    MergeIntervals(extents, 0);
    return static_cast<double>(CalculateIntervalsLength(extents)) / line.Length();
}

double CalculateExplicitSeparatorsShare(const CPageSplit& split, const CSRect& contentRect) {
    if (split.GetType() == PST_Simple)
        return CalculateParallelSeparatorsShare(split.AsSimpleSplit(), contentRect, ExplicitSeparators);
    int length = 0;
    int covered = 0;
    if (split.GetType() == PST_SeparatorsCorner) {
        const CCornerSeparatorsFrame& frame = split.AsSeparatorsCornerSplit().GetFrame();
        for (const CSeparatorVariant& separator : frame.GetSeparators()) {
            Kst::Check(!separator.IsWhite());
            // Each separator adds the stretch it has in common with the frame in its own
            // direction, to be compared with the frame's width plus height.
            covered += GetCommonLength(getExtentAlong(separator.GetRect(), separator.IsVertical()),
                getExtentAlong(frame.GetRect(), separator.IsVertical()));
        }
        length = frame.GetRect().Width() + frame.GetRect().Height();
    } else {
        const CSeparatorsBox& box = getBox(split);
        // For a box the whole outline is the measure: 300 by 200 gives 1000, and 750 covered gives
        // 0.75.
        length = 2 * (box.Rect.Width() + box.Rect.Height());
        covered = box.CalculateCoveredLength();
    }
    Kst::Check(length > 0);
    // The cap keeps the share from going above 1 when the covered length is greater than the
    // outline.
    return static_cast<double>(std::min(covered, length)) / length;
}

// The threshold matters for boxes alone. For a simple split the group's rectangle must span the
// strip.
bool IsSplitInsideConglomerate(int threshold, const CPageSplit& split, const CSeparatorsConglomeratesSet& group) {
    switch (split.GetType()) {
    case PST_Simple:
        return isStripCrossed(split.AsSimpleSplit(), group.GetRect());
    case PST_SeparatorsCorner:
        // The corner is itself made of two separators, so a group of three has at least one
        // besides them.
        return split.AsSeparatorsCornerSplit().GetFrame().GetRect().Intersects(group.GetRect()) &&
            group.GetHorizontalCount() + group.GetVerticalCount() >= 3;
    default:
        return DoesConglomerateStickOutOfBox(threshold, group.GetRect(), getBox(split).Rect);
    }
}

// One side is enough, and the overhang must be greater than the threshold. A group that ends at
// 520 over a box that ends at 500 sticks out by 20: true for a threshold of 15, false for 20.
// Groups apart from the box or wholly inside it give false.
bool DoesConglomerateStickOutOfBox(int threshold, const CSRect& groupRect, const CSRect& boxRect) {
    return groupRect.Intersects(boxRect) && !boxRect.IncludesRect(groupRect) &&
        std::max({groupRect.Bottom - boxRect.Bottom, boxRect.Top - groupRect.Top, boxRect.Left - groupRect.Left,
            groupRect.Right - boxRect.Right}) > threshold;
}

// The search covers the strip and one text height to its left, so dotted separators inside the
// strip count as well. The split must be vertical, because the left side of a horizontal strip has
// no such meaning.
int CountDottedSeparatorsLeftOfSplit(const CPageArea& area, const CPageSimpleSplit& split) {
    Kst::Check(split.IsVertical());
    const CSeparatorVariants separators =
        getSeparators(area, widen(split.GetRect(), area.GetTextHeight(), 0, 0, 0), 1u << SK_Dotted);
    return static_cast<int>(
        std::ranges::count_if(separators, [](const CSeparatorVariant& separator) { return !separator.IsVertical(); }));
}

// A dotted separator is a leader if there is a text line near both of its ends, as between a title
// and its page number.
int CountLeaders(const CPageArea& area, const CSeparatorVariants& separators) {
    const int textHeight = area.GetTextHeight();
    const auto hasText = [&](const CSRect& rect) {
        Kst::CArray<const CLineFragment*> lines;
        area.GetObjectsContainer().GetLineFragments(rect, lines);
        return !lines.IsEmpty();
    };
    int count = 0;
    for (const CSeparatorVariant& separator : separators) {
        if (!separator.IsDotted())
            continue;
        const CSRect& rect = separator.GetRect();
        // Rectangles without width at the two ends are widened outward and one text height up,
        // since text rises above the dots. With a text height of 20 and dots at 200..600, text is
        // looked for in 80..200 and 600..720.
        const CSRect left(rect.Left, rect.Top, rect.Left, rect.Bottom);
        const CSRect right(rect.Right, rect.Top, rect.Right, rect.Bottom);
        const int reach = LeaderReach * textHeight;
        if (hasText(widen(left, reach, textHeight, 0, 0)) && hasText(widen(right, 0, textHeight, reach, 0)))
            count++;
    }
    return count;
}

// The result differs by direction: a vertical split gives the number of leaders in the strip or up
// to two text heights left of it, a horizontal one gives just 1 or 0.
int CountTableOfContentsLeaders(const CPageArea& area, const CPageSimpleSplit& split) {
    const int reach = 2 * area.GetTextHeight();
    const CSRect& strip = split.GetRect();
    const auto countIn = [&](const CSRect& rect) {
        return CountLeaders(area, getSeparators(area, rect, 1u << SK_Dotted));
    };
    if (split.IsVertical())
        return countIn(widen(strip, reach, 0, 0, 0));
    // Rectangles without height at the strip's edges are widened away from it, so the search stays
    // outside the strip. Leaders are needed on both sides, which means that the split would cut
    // through a list of them.
    const CSRect above(strip.Left, strip.Top, strip.Right, strip.Top);
    const CSRect below(strip.Left, strip.Bottom, strip.Right, strip.Bottom);
    return countIn(widen(above, 0, reach, 0, 0)) > 0 && countIn(widen(below, 0, 0, 0, reach)) > 0 ? 1 : 0;
}

int CountBulletLikeSeparators(
    const CPageArea& area, IExtractedObjects* extractedObjects, const CSeparatorVariants& separators) {
    const int textHeight = area.GetTextHeight();
    const CBulletExpert expert(extractedObjects, textHeight);
    int count = 0;
    for (const CSeparatorVariant& separator : separators) {
        if (!separator.IsDotted())
            continue;
        // The text of a bullet is expected to its right, starting one text height away and ending
        // at seven. With a text height of 20 and a separator that ends at 200, that is 220..340.
        const CSRect& rect = separator.GetRect();
        const CSRect textRect =
            widen(CSRect(rect.Right, rect.Top, rect.Right, rect.Bottom), -textHeight, 0, 7 * textHeight, 0);
        if (textRect.IsEmpty())
            continue; // at the end of the page
        const CQuality quality = expert.CalculateBulletQuality(
            *separator.GetDottedSeparator(), CSRect(), extractedObjects->GetWordFragments(), textRect);
        if (quality > MaxNoBulletQuality)
            count++;
    }
    return count;
}

// Accepts whatever IsUnderline accepts and looks at vertical splits too, where a line can be cut
// in two. Box splits give 0.
int CountBrokenLineExtensions(const CPageArea& area, const CUnderlineExpert& expert, const CPageSplit& split) {
    return countBrokenLines(area, split, true,
        [&](const CSeparatorVariant& separator, const auto& line) { return expert.IsUnderline(separator, line); });
}

// Uses the test for text underlines instead, and gives 0 for vertical splits as well as for box
// splits.
int CountBrokenUnderlines(const CPageArea& area, const CUnderlineExpert& expert, const CPageSplit& split) {
    return countBrokenLines(area, split, false,
        [&](const CSeparatorVariant& separator, const auto& line) { return expert.IsTextUnderline(separator, line); });
}

}
