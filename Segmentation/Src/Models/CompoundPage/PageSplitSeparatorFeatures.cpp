/*
 * Measures the separators in, across and around a page split and offers the results as named
 * numeric features, listed in the table at the end. Functions that take a CPageSimpleSplit go
 * through OfStraightSplit, often limited to one direction, and may rely on that direction.
 * Functions that take a CPageSplitInContext get any split and sort out its type themselves where
 * it matters. Most sizes are compared with the text height of the area, so that the features don't
 * depend on the scale of the page. The functions share no changing state: what they read comes
 * from the context and the split.
 */
#include "PageSplitClassificationTools.h"
#include "PageSplitFeatures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <SeparatorsCorner.h>

// Features of a split by the separators around it: do they divide the area there, or hold it together?
namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CContext = CPageSplitFeaturesContext;
using CGroups = Kst::CPointerArray<CSeparatorsConglomeratesSet>;

// A line of lower text quality isn't taken as text that parts a vertical separator from the split,
// see hasLineBetween.
constexpr CQuality MinTextQuality = 409;

CSeparatorVariants getAreaSeparators(const CContext& context, const CSRect& rect) {
    Kst::CArray<const CSeparatorVariant*> found;
    context.Area.GetObjectsContainer().GetSeparators(rect, found);
    CSeparatorVariants separators;
    for (const CSeparatorVariant* separator : found)
        separators.Add(*separator);
    return separators;
}
// Takes the boxes of the whole area, not just those near the split, so callers must test the
// position or the separators of a box themselves.
Kst::CArray<const CSeparatorsBox*> getBoxes(const CContext& context) {
    Kst::CArray<const CSeparatorsBox*> boxes;
    context.Area.GetObjectsContainer().GetSeparatorsBoxes(context.Area.GetRect(), boxes);
    return boxes;
}

template <class TPredicate> int count(const CSeparatorVariants& separators, TPredicate predicate) {
    return static_cast<int>(std::ranges::count_if(separators, predicate));
}
bool isWhite(const CSeparatorVariant& separator) {
    return separator.IsWhite();
}

// GetExtent gives the vertical extent for false and the horizontal one for true. The result is
// thus the height that both rectangles share, wherever they stand horizontally.
int getCommonRows(const CSRect& a, const CSRect& b) {
    return GetCommonLength(GetExtent(a, false), GetExtent(b, false));
}

// Separators of the split itself

double countHorzRules(const CContext& context, const CPageSimpleSplit& split) {
    auto separators = context.ExtractedObjects.GetHorzBlackSeparators().FindInRect(split.GetRect());
    return separators.Size();
}
// Whatever isn't white counts here, so gradient and dotted separators add to the number as black
// ones do.
double countCrossing(const CContext&, const CPageSimpleSplit& split) {
    return split.GetCrossingSeparators().Size() - count(split.GetCrossingSeparators(), isWhite);
}
// Used for horizontal splits, where the crossing separators are vertical and a white one may be
// the gap between two table columns.
double countWhiteColumns(const CContext& context, const CPageSimpleSplit& split) {
    const CShortInterval strip = GetExtent(split.GetRect(), true);
    Kst::CArray<CShortInterval> extents;
    for (const CSeparatorVariant& separator : split.GetCrossingSeparators()) {
        // A white separator that sticks out of the strip at either end is left out, as it isn't
        // wholly a gap within the split.
        if (separator.IsWhite() && strip.Begin <= separator.GetLeft() && separator.GetRight() <= strip.End)
            extents.Add(GetExtent(separator.GetRect(), true));
    }
    // White pieces that stand above one another have overlapping horizontal extents. Merging makes
    // them one column gap, where counting separators would give several.
    MergeIntervals(extents, context.Area.GetTextHeight() / 2);
    return extents.Size();
}
double countDottedBefore(const CContext& context, const CPageSimpleSplit& split) {
    return CountDottedSeparatorsLeftOfSplit(context.Area, split);
}
double countAligned(const CContext& context, const CPageSimpleSplit& split) {
    return CountAlignedParallelSeparators(context.Area, split);
}
template <bool withGradient> double countCrossings(const CContext&, const CPageSimpleSplit& split) {
    return CountSeparatorCrossings(split, withGradient);
}
double countBulletColumns(const CContext& context, const CPageSimpleSplit& split) {
    // Both cases examine vertical separators: they run along a vertical split but across a
    // horizontal one.
    return CountBulletLikeSeparators(context.Area, &context.ExtractedObjects,
        split.IsVertical() ? split.GetParallelSeparators() : split.GetCrossingSeparators());
}

double getExplicitShare(const CPageSplitInContext& calculator) {
    return CalculateExplicitSeparatorsShare(calculator.Split, calculator.Context.ContentRect);
}
// The helper expects a bit mask of kinds, so the single kind is shifted into its bit. The table
// makes one feature for gradient and one for white separators.
template <TSeparatorKind kind> double getShare(const CContext& context, const CPageSimpleSplit& split) {
    return CalculateParallelSeparatorsShare(split, context.ContentRect, 1u << kind);
}
// The counting function is a template argument, so each instance is a plain function that the
// table can hold. It gets the split in its general form, whatever its type.
template <int (*Count)(const CPageArea&, const CUnderlineExpert&, const CPageSplit&)>
double countBroken(const CPageSplitInContext& calculator) {
    return Count(calculator.Context.Area, calculator.Context.UnderlineExpert, calculator.Split);
}

// Separators across a straight split or beside it

double countFullWidthCrossing(const CContext& context, const CPageSimpleSplit& split) {
    // The words, not the area, set the width to be reached: margins without text don't make a
    // separator look short.
    const CSRect& wordsRect = context.WordsRect;
    double sum = 0;
    for (const CSeparatorVariant& separator : split.GetCrossingSeparators()) {
        if (!separator.IsBlack() && !separator.IsDotted())
            continue;
        // The worse end decides, and reaching beyond the words costs nothing. With words from 100
        // to 900, a separator from 105 to 890 misses 5 and 10, so missing is 10. At a text height
        // of 20 that is halfway down the ramp, and at 20 or more the separator adds nothing.
        const int missing = std::max({0, separator.GetLeft() - wordsRect.Left, wordsRect.Right - separator.GetRight()});
        sum += ToFeature(FallingQuality(missing, {0, context.Area.GetTextHeight()}));
    }
    return sum;
}
// Sums white separators that run beside a vertical split over much of its height, as the gaps
// between further columns do. Those that already belong to the split are left out.
double countWhiteBeside(const CContext& context, const CPageSimpleSplit& split) {
    const int height = split.GetRect().Height();
    double sum = 0;
    for (const CSeparatorVariant& separator : getAreaSeparators(context, context.Area.GetRect())) {
        const int common = getCommonRows(separator.GetRect(), split.GetRect());
        // Two tests apply: three quarters of the separator's height must lie beside the split, and
        // the shared rows must be long against the split. With a split 1000 high, a white
        // separator 700 high that shares 600 rows passes the first, as 600 >= 525, and stands a
        // third of the way up the ramp from 500 to 800.
        if (separator.IsWhite() && split.GetParallelSeparators().Find(separator) == -1 &&
            common >= 3 * separator.GetHeight() / 4)
            sum += ToFeature(RisingQuality(common, {height / 2, 4 * height / 5}));
    }
    return sum;
}
double countOfSameDirection(const CContext& context, const CPageSimpleSplit& split) {
    CSeparatorVariants separators;
    CollectSeparatorVariants(context.ExtractedObjects, context.Area.GetRect(), split.IsVertical(),
        {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    Kst::CArray<CShortInterval> extents;
    for (const CSeparatorVariant& separator : separators) {
        if (split.GetParallelSeparators().Find(separator) == -1 &&
            getCommonRows(separator.GetRect(), context.WordsRect) > context.Area.GetTextHeight())
            extents.Add(GetExtent(separator.GetRect(), true));
    }
    // For a vertical split, the pieces of one interrupted line share their horizontal extent, so
    // merging counts them once.
    MergeIntervals(extents, context.Area.GetTextHeight() / 2);
    return extents.Size();
}
// How much of its height has no other vertical separator beside it?
double getLoneShare(const CContext& context, const CPageSimpleSplit& split) {
    const CShortInterval line = split.GetLineInterval();
    const CShortInterval content = GetExtent(context.ContentRect, false);
    // Only the rows where the split line runs through content matter. Empty margins above and
    // below would otherwise pass for height without a neighbour.
    const CShortInterval rows(std::max(line.Begin, content.Begin), std::min(line.End, content.End));
    // An empty range must leave here, because its length is the divisor below.
    if (content.IsEmpty() || rows.IsEmpty())
        return 0;
    CSeparatorVariants separators;
    CollectSeparatorVariantsOfSecondSet(
        context.ExtractedObjects, context.Area.GetRect(), {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    Kst::CArray<CShortInterval> extents;
    for (const CSeparatorVariant& separator : separators) {
        // Separators that overlap the split horizontally are more of the same gap, not neighbours.
        // Those outside the words stand at the margins and say nothing about columns.
        if (split.GetParallelSeparators().Find(separator) == -1 &&
            !OverlapHorizontally(separator.GetRect(), split.GetRect()) &&
            context.WordsRect.Left <= separator.GetLeft() && separator.GetRight() <= context.WordsRect.Right)
            extents.Add(GetExtent(separator.GetRect(), false));
    }
    // Clipping comes first so that no neighbour counts beyond the rows, and merging before summing
    // keeps shared rows from counting twice. For rows 100 to 900 and neighbours at 50 to 300 and
    // 200 to 500, the merged interval is 100 to 500. It covers 400 of 800 rows, which gives 0.5.
    ClipIntervals(rows, extents);
    MergeIntervals(extents, 0);
    return static_cast<double>(rows.Length() - CalculateIntervalsLength(extents)) / rows.Length();
}

// Whether the rectangle holds more than some specks.
bool hasContent(const CContext& context, const CSRect& rect) {
    constexpr unsigned Kinds = 1u << PAOT_LineFragment | 1u << PAOT_SeparatorsBox | 1u << PAOT_InvertedZone;
    const int textHeight = context.Area.GetTextHeight();
    Kst::CArray<const CPageAreaObject*> objects;
    context.Area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest::WithoutSpecks(Kinds, rect, context.Resolution), objects);
    long long smallArea = 0;
    for (const CPageAreaObject* object : objects) {
        // An object that is only partly inside belongs to the surroundings as well, so it is no
        // proof of content here.
        if (!rect.IncludesRect(object->GetRect()))
            continue;
        const int width = object->GetRect().Width();
        const int height = object->GetRect().Height();
        // One object of this size is enough. At a text height of 30 this means a longer side above
        // 30 or a shorter side above 10.
        if (std::max(width, height) > textHeight || std::min(width, height) > textHeight / 3)
            return true;
        // Smaller objects count together by area, unless they are very thin. At a text height of
        // 30, the shorter side must be above 6, and the areas must add up to more than 1800: 19
        // objects of 12 by 8 give 1824 and suffice, 18 give 1728 and don't.
        if (std::min(width, height) > textHeight / 5)
            smallArea += object->GetRect().Area();
    }
    return smallArea > 2LL * textHeight * textHeight;
}
// Whether there is a column beside a crossing separator that goes on below the split.
double hasColumnAcross(const CContext& context, const CPageSimpleSplit& split) {
    const CSRect& areaRect = context.Area.GetRect();
    return std::ranges::any_of(split.GetCrossingSeparators(), [&](const CSeparatorVariant& separator) {
        const CShortInterval left(areaRect.Left, separator.GetLeft());
        const CShortInterval right(separator.GetRight(), areaRect.Right);
        // A separator at the very edge of the area has no column on one side, so there is nothing
        // that the split could tear.
        if (separator.IsGradient() || left.IsEmpty() || right.IsEmpty())
            return false;
        // The narrower side is taken as the column. In an area from 0 to 1000 with a separator
        // from 200 to 204, it is the left side, 200 wide against 796.
        const CShortInterval& column = left.Length() < right.Length() ? left : right;
        // Very narrow strips are ruled out before the costlier searches for objects. Content is
        // then needed both above and below the split, and objects reaching into the split's own
        // rows count for neither, since hasContent wants them wholly inside.
        return column.Length() >= context.Area.GetTextHeight() / 3 &&
            hasContent(context, {column.Begin, areaRect.Top, column.End, split.GetInterval().Begin}) &&
            hasContent(context, {column.Begin, split.GetInterval().End, column.End, areaRect.Bottom});
    });
}

// Looks for a text line between the split and a separator above or below it. The horizontal
// position of the line isn't compared, so text anywhere along the split is enough.
bool hasLineBetween(const CPageSimpleSplit& split, const CSRect& separatorRect) {
    // With common rows there is no room between the two for a line.
    if (OverlapVertically(separatorRect, split.GetRect()))
        return false;
    const bool isBelow = split.GetRect().Bottom < separatorRect.Top;
    // The second side of a horizontal split is the lower one, so the lines are taken from the side
    // where the separator stands.
    const Kst::CArray<const CLineFragment*>& lines = isBelow ? split.GetSecondSideLines() : split.GetFirstSideLines();
    return std::ranges::any_of(lines, [&](const CLineFragment* line) {
        // The middle decides, so a line may reach a little into the separator's rows. With a
        // separator that starts at 500, a line from 480 to 510 has its middle at 495 and still
        // lies between.
        const int middle = (line->GetTop() + line->GetBottom()) / 2;
        return line->GetTextQuality() >= MinTextQuality &&
            (isBelow ? middle < separatorRect.Top : middle > separatorRect.Bottom);
    });
}
// Counts the vertical separators that end at the split, as the legs of a T.
template <bool isWhiteWanted> double countLegs(const CContext& context, const CPageSimpleSplit& split) {
    // The search goes two text heights above and below the split, so a leg may stop short of it.
    const int reach = 2 * context.Area.GetTextHeight();
    const CSRect rect = InflatedRect(split.GetRect(), 0, reach);
    const Kst::CArray<const CSeparatorsBox*> boxes = getBoxes(context);
    return count(getAreaSeparators(context, rect), [&](const CSeparatorVariant& separator) {
        // A crossing separator goes through the split instead of ending there.
        if (split.GetCrossingSeparators().Find(separator) != -1)
            return false;
        // For white separators the kind is decisive. The tests for direction, text in between and
        // boxes apply to black ones.
        if (isWhiteWanted)
            return separator.IsWhite();
        // A black line with text between it and the split doesn't meet the split, and a line that
        // touches or forms a box is part of that box rather than a leg.
        return separator.IsBlack() && separator.IsVertical() && !hasLineBetween(split, separator.GetRect()) &&
            std::ranges::none_of(boxes, [&](const CSeparatorsBox* box) {
                return box->Rect.Intersects(separator.GetRect()) || box->HasSeparator(separator);
            });
    });
}

// Groups of separators

int getSize(const CSeparatorsConglomeratesSet& group) {
    // Counts the lines of a group, not its separators: one line may consist of several separators,
    // as hasSeparator shows.
    return group.GetHorizontalCount() + group.GetVerticalCount();
}
// The template argument is a pointer to a member of the context and selects which list of groups
// to go through, so one body serves three features.
template <CGroups CContext::*groups> double countTornLines(const CPageSplitInContext& calculator) {
    int count = 0;
    for (const CSeparatorsConglomeratesSet* group : calculator.Context.*groups) {
        // A group adds its full size, not just the lines that are cut. A split inside a grid of 4
        // horizontal and 3 vertical lines adds 7, so tearing a large table weighs more than
        // tearing a small one.
        if (IsSplitInsideConglomerate(calculator.Context.Area.GetTextHeight(), calculator.Split, *group))
            count += getSize(*group);
    }
    return count;
}

template <class TPredicate>
bool hasSeparator(const CSeparatorsConglomeratesSet& group, bool isVertical, TPredicate predicate) {
    for (int i = 0; i < (isVertical ? group.GetVerticalCount() : group.GetHorizontalCount()); i++) {
        const CSeparatorVariants& separators =
            (isVertical ? group.GetVertical(i) : group.GetHorizontal(i)).GetSeparators();
        if (std::ranges::any_of(separators, predicate))
            return true;
    }
    return false;
}
template <CGroups CContext::*groups> double isAlongLine(const CContext& context, const CPageSimpleSplit& split) {
    return std::ranges::any_of((context.*groups), [&](const auto* group) {
        // The rectangles are compared first to spare the search through the lines of distant
        // groups. Then only lines in the direction of the split are searched, since the split can
        // run along no others.
        return group->GetRect().Intersects(split.GetRect()) &&
            hasSeparator(*group, split.IsVertical(), [&](const CSeparatorVariant& separator) {
                return split.GetParallelSeparators().Find(separator) != -1;
            });
    });
}

// Counts the lines inside the box, which may be the outline of a table: then the group that it belongs to has more
// lines than the box.
double countLinesInsideBox(const CPageSplitInContext& calculator) {
    const TPageSplitType type = calculator.Split.GetType();
    if (type != PST_BoxInternal && type != PST_BoxCutting)
        return 0;
    const CSeparatorsBox& box = type == PST_BoxInternal ? calculator.Split.AsBoxInternalSplit().GetBox()
                                                        : calculator.Split.AsBoxCuttingSplit().GetBox();
    const int textHeight = calculator.Context.Area.GetTextHeight();
    for (const CSeparatorsConglomeratesSet* group : calculator.Context.Conglomerates) {
        const CSRect& rect = group->GetRect();
        // All four sides must agree within a text height, which lets the group's outline be
        // slightly larger than the box. A group that isn't near must lie wholly inside the box.
        const bool isNear =
            std::max({std::abs(rect.Left - box.Rect.Left), std::abs(rect.Top - box.Rect.Top),
                std::abs(rect.Right - box.Rect.Right), std::abs(rect.Bottom - box.Rect.Bottom)}) <= textHeight;
        if (!rect.Intersects(box.Rect) || (!isNear && !box.Rect.IncludesRect(rect)))
            continue;
        for (const CSeparatorsBoxSide* side :
            {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
            for (const CSeparatorVariant& separator : side->Separators) {
                // Position alone doesn't tie a group to the box: a separator of some side must
                // also lie within the group's rectangle. The first such group gives the result.
                // With 4 horizontal and 3 vertical lines and a box of 4 sides, 7 - 4 = 3 lines are
                // inside. The lower bound of 0 covers groups with fewer lines than the box has
                // sides.
                if (rect.IncludesRect(separator.GetRect()))
                    return std::max(getSize(*group) - box.GetSidesCount(), 0);
            }
        }
    }
    return 0;
}

// Gives the distance in text heights, so a gap of 45 at a text height of 30 becomes 1.5. The
// result -1 tells that no such corner was found, which 0 couldn't, being a real distance.
double getDistanceToBottomLeftCorner(const CContext& context, const CPageSimpleSplit& split) {
    const int textHeight = context.Area.GetTextHeight();
    int minDistance = INT_MAX;
    for (const CSeparatorsConglomeratesSet* group : context.WeakConglomerates) {
        // A lone corner is one horizontal and one vertical line, each a single separator. Larger
        // groups and interrupted lines are passed over.
        if (group->GetHorizontalCount() != 1 || group->GetVerticalCount() != 1)
            continue;
        const CSeparatorVariants& horizontal = group->GetHorizontal(0).GetSeparators();
        const CSeparatorVariants& vertical = group->GetVertical(0).GetSeparators();
        if (horizontal.Size() != 1 || vertical.Size() != 1)
            continue;
        Kst::CPointerArray<CSeparatorsCorner> corners;
        CSeparatorsCornersBuilder(horizontal, vertical, textHeight / 2).BuildCorners(corners);
        // The gap is measured across the split: sideways for a vertical split, up or down for a
        // horizontal one.
        if (corners.Size() == 1 && corners[0]->GetType() == SCT_BottomLeft)
            minDistance = std::min(minDistance,
                split.IsVertical() ? CalculateHorzGap(group->GetRect(), split.GetRect())
                                   : CalculateVertGap(group->GetRect(), split.GetRect()));
    }
    return minDistance == INT_MAX ? -1 : static_cast<double>(minDistance) / textHeight;
}

// Corners

template <double (*Calculate)(const CContext&, const CCornerSeparatorsFrame&)>
double ofCorner(const CPageSplitInContext& calculator) {
    // Other types of split have no corner frame to ask for, so the type must be tested first. They
    // get 0, the same as a corner without the property.
    return calculator.Split.GetType() == PST_SeparatorsCorner
        ? Calculate(calculator.Context, calculator.Split.AsSeparatorsCornerSplit().GetFrame())
        : 0;
}
double isCornerPartOfBox(const CContext& context, const CCornerSeparatorsFrame& corner) {
    const Kst::CArray<const CSeparatorsBox*> boxes = getBoxes(context);
    // One shared separator is enough here, whereas isCornerInsideBox needs both separators within
    // the same box.
    return std::ranges::any_of(boxes, [&](const CSeparatorsBox* box) {
        return box->HasSeparator(corner.GetHorzSeparator()) || box->HasSeparator(corner.GetVertSeparator());
    });
}
double isCornerInsideBox(const CContext& context, const CCornerSeparatorsFrame& corner) {
    const Kst::CArray<const CSeparatorsBox*> boxes = getBoxes(context);
    return std::ranges::any_of(boxes, [&](const CSeparatorsBox* box) {
        return box->Rect.IncludesRect(corner.GetHorzSeparator().GetRect()) &&
            box->Rect.IncludesRect(corner.GetVertSeparator().GetRect());
    });
}
double getExcessOfCorner(const CContext& context, const CCornerSeparatorsFrame& corner) {
    // Starting from the best quality and multiplying lets either separator spoil the result,
    // however well the other fits.
    CQuality quality = CQuality::BestQuality;
    for (const CSeparatorVariant& separator : corner.GetSeparators()) {
        const CShortInterval extent = GetExtent(separator.GetRect(), !separator.IsVertical());
        // The overhang is the part of the separator, along its own direction, outside the corner's
        // rectangle. A horizontal separator from 0 to 300 at a corner from 0 to 250 has an excess
        // of 50. At a text height of 25 that is two thirds down the ramp, which ends at 75.
        const int excess =
            extent.Length() - GetCommonLength(extent, GetExtent(corner.GetRect(), !separator.IsVertical()));
        quality = quality * FallingQuality(excess, {0, 3 * context.Area.GetTextHeight()});
    }
    return 1 - ToFeature(quality);
}
double getSmallnessOfCorner(const CContext& context, const CCornerSeparatorsFrame& corner) {
    const int textHeight = context.Area.GetTextHeight();
    // The shorter arm decides, so one long line doesn't make up for a stub. At a text height of 20
    // the ramp runs from 20 to 100, and an arm of 60 lies in its middle. The subtraction turns the
    // result round: short arms give high values.
    const int length = std::min(corner.GetVertSeparator().GetHeight(), corner.GetHorzSeparator().GetWidth());
    return 1 - ToFeature(RisingQuality(length, {textHeight, 5 * textHeight}));
}

// The second argument of OfStraightSplit limits a feature to one direction. Keep it for functions
// that depend on it: hasColumnAcross, for one, takes the split's interval as rows, which holds for
// a horizontal split. Each name must stay with its function, since a classifier's numbers make
// sense only for the features it was built on.
const CPageSplitFeatures features(PageSplitFeaturesGroup,
    {
        {u"BlackHorzSeparatorsCount", OfStraightSplit<countHorzRules, SS_Vertical>},
        {u"ScoreByExplicitPinkingSeparatorsCount", OfStraightSplit<countCrossing>},
        {u"ScoreByTableLikeWhiteSeparatorsCount", OfStraightSplit<countWhiteColumns, SS_Horizontal>},
        {u"ScoreByManyDottedSeparatorsFromLeftOfVertsplit", OfStraightSplit<countDottedBefore, SS_Vertical>},
        {u"ScoreByParallelHorzSeparatorsCount", OfStraightSplit<countAligned, SS_Horizontal>},
        {u"ScoreByTableLikeAllSeparatorsCount", OfStraightSplit<countCrossings<true>>},
        {u"ScoreByTableLikeSeparatorsCount", OfStraightSplit<countCrossings<false>>},
        {u"ScoreByBulletLikeSeparatorBroke", OfStraightSplit<countBulletColumns>},
        {u"ScoreByExplicitSeparatorsApprove", getExplicitShare},
        {u"ScoreByGradientSeparatorsApprove", OfStraightSplit<getShare<SK_Gradient>>},
        {u"ScoreByWhiteSeparatorsApprove", OfStraightSplit<getShare<SK_White>>},
        {u"ScoreByLineExtensionBroke", countBroken<CountBrokenLineExtensions>},
        {u"ScoreByUnderlineBroke", countBroken<CountBrokenUnderlines>},
        {u"ScoreByFullContextWidthSeparatorIntersection", OfStraightSplit<countFullWidthCrossing, SS_Vertical>},
        {u"ScoreByParallelWhiteSeparatorsCount", OfStraightSplit<countWhiteBeside, SS_Vertical>},
        {u"ScoreBySeparatorsWithTheSameDirection", OfStraightSplit<countOfSameDirection>},
        {u"ScoreBySingleColumnVertSplit", OfStraightSplit<getLoneShare, SS_Vertical>},
        {u"ScoreByDangerousPinkingSeparator", OfStraightSplit<hasColumnAcross, SS_Horizontal>},
        {u"ScoreByTlikeVertBlackSeparators", OfStraightSplit<countLegs<false>, SS_Horizontal>},
        {u"ScoreByTlikeVertWhiteSeparators", OfStraightSplit<countLegs<true>, SS_Horizontal>},
        {u"ScoreByAllSeparatorsConglomerateIntersection", countTornLines<&CContext::AllConglomerates>},
        {u"ScoreBySeparatorsConglomerateIntersection", countTornLines<&CContext::Conglomerates>},
        {u"ScoreByWeakSeparatorsConglomerateIntersection", countTornLines<&CContext::WeakConglomerates>},
        {u"ScoreByStraightSplitAlongAllConglomerateSeparator",
            OfStraightSplit<isAlongLine<&CContext::AllConglomerates>>},
        {u"ScoreByStraightSplitAlongConglomerateSeparator", OfStraightSplit<isAlongLine<&CContext::Conglomerates>>},
        {u"ScoreByStraightSplitAlongWeakConglomerateSeparator",
            OfStraightSplit<isAlongLine<&CContext::WeakConglomerates>>},
        {u"ScoreByBoxAsSeparatorsConglomerateBound", countLinesInsideBox},
        {u"ScoreByDistanceToNearestSeparatorsBottomLeftCorner", OfStraightSplit<getDistanceToBottomLeftCorner>},
        {u"ScoreByCornerAsBoxpart", ofCorner<isCornerPartOfBox>},
        {u"ScoreByCornerInsideBox", ofCorner<isCornerInsideBox>},
        {u"ScoreByOutstandingSeparatorsFromCorner", ofCorner<getExcessOfCorner>},
        {u"ScoreBySmallCornerSeparator", ofCorner<getSmallnessOfCorner>},
    });

}

}
