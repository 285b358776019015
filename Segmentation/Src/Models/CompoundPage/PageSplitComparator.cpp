/*
 * Decides which of two splits of a page area is better by turning the pair into signed numbers and
 * letting a classifier judge them. `IsFirstBetter` bundles both splits with the context built for
 * the area, has the features calculated that the classifier's description asks for, and compares
 * the resulting class with the one for "first is better". The features come from small measures of
 * one split, or tests of two, wrapped in templates that subtract, take ratios or arrange the
 * splits by type or direction. A wrapper that meets a pair it isn't meant for yields 0, so 0 means
 * either a tie or a question that doesn't apply.
 */
#include "PageSplitComparator.h"

#include "PageSplitClassificationTools.h"
#include <algorithm>
#include <climits>
#include <Errors.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CContext = CPageSplitFeaturesContext;

// Guards the calls of `AsSimpleSplit` in the wrappers below: a pair with a box or corner split
// must be turned away before either split is read as a simple one.
bool areBothStraight(const CPageSplitsPair& pair) {
    return pair.First.GetType() == PST_Simple && pair.Second.GetType() == PST_Simple;
}

// Gives 1 when the first split has `type` and the second `otherType`, -1 when it is the other way
// round, and 0 for any other pair. `prefer` also relies on the sign to learn which split is which.
template <TPageSplitType type, TPageSplitType otherType> double compareTypes(const CPageSplitsPair& pair) {
    if (pair.First.GetType() == type && pair.Second.GetType() == otherType)
        return 1;
    return pair.First.GetType() == otherType && pair.Second.GetType() == type ? -1 : 0;
}

// Measures of each split; less of them is better.

template <auto Measure> double compare(const CPageSplitsPair& pair) {
    // The second minus the first, so that fewer faults in the first give a positive value: 1 torn
    // line against 4 yields 3.
    return Measure(pair.Context, pair.Second) - Measure(pair.Context, pair.First);
}
template <auto Measure> double compareStraight(const CPageSplitsPair& pair) {
    return areBothStraight(pair)
        ? Measure(pair.Context, pair.Second.AsSimpleSplit()) - Measure(pair.Context, pair.First.AsSimpleSplit())
        : 0;
}
// For measures where more is better. Subtracting from 0 instead of negating keeps a tie at 0, not
// at the negative zero of floating point.
template <auto Measure> double compareStraightTheOtherWay(const CPageSplitsPair& pair) {
    return 0 - compareStraight<Measure>(pair);
}

// The template argument chooses which list of groups in the context is examined. A torn group
// weighs as much as it has lines: one with 3 horizontal and 2 vertical lines adds 5, however few
// of them the split really touches.
template <Kst::CPointerArray<CSeparatorsConglomeratesSet> CContext::*groups>
double countTornLines(const CContext& context, const CPageSplit& split) {
    int count = 0;
    for (const CSeparatorsConglomeratesSet* group : context.*groups) {
        if (IsSplitInsideConglomerate(context.Area.GetTextHeight(), split, *group))
            count += group->GetHorizontalCount() + group->GetVerticalCount();
    }
    return count;
}
double countCrossedTables(const CContext& context, const CPageSplit& split) {
    return CountCrossedObjects(context.Area, PAOT_Table, split);
}
double countUnderlines(const CContext& context, const CPageSplit& split) {
    return CountBrokenUnderlines(context.Area, context.UnderlineExpert, split);
}
double getUncoveredShare(const CContext& context, const CPageSplit& split) {
    return 0 - CalculateExplicitSeparatorsShare(split, context.ContentRect);
}

double countBullets(const CContext& context, const CPageSimpleSplit& split) {
    // Takes the separators along a vertical split but those across a horizontal one, so in both
    // cases the ones that run down the page are tested.
    return CountBulletLikeSeparators(context.Area, &context.ExtractedObjects,
        split.IsVertical() ? split.GetParallelSeparators() : split.GetCrossingSeparators());
}
double countLeaders(const CContext& context, const CPageSimpleSplit& split) {
    return CountTableOfContentsLeaders(context.Area, split);
}
double countAligned(const CContext& context, const CPageSimpleSplit& split) {
    return CountAlignedParallelSeparators(context.Area, split);
}
double countCrossingSeparators(const CContext&, const CPageSimpleSplit& split) {
    const CSeparatorVariants& separators = split.GetCrossingSeparators();
    // White separators are left out here; `countWhiteCrossing` counts them under a condition of
    // its own.
    return static_cast<double>(
        std::ranges::count_if(separators, [](const CSeparatorVariant& separator) { return !separator.IsWhite(); }));
}
double countCrossings(const CContext&, const CPageSimpleSplit& split) {
    return CountSeparatorCrossings(split, false);
}
double countDottedBefore(const CContext& context, const CPageSimpleSplit& split) {
    // A horizontal split counts as 0. Against one, a vertical split with 3 such separators
    // therefore bears the full difference: -3 when it is the first, 3 when it is the second.
    return split.IsVertical() ? CountDottedSeparatorsLeftOfSplit(context.Area, split) : 0;
}
double countWhiteCrossing(const CContext&, const CPageSimpleSplit& split) {
    const CSRect& strip = split.GetRect();
    const CSeparatorVariants& separators = split.GetCrossingSeparators();
    return static_cast<double>(std::ranges::count_if(separators, [&strip](const CSeparatorVariant& separator) {
        // Only separators between the left and right ends of the strip count, edges included. This
        // tests the length of a horizontal strip, which is why `compareHorizontalByWhiteCrossing`
        // admits no vertical split.
        return separator.IsWhite() && separator.GetLeft() >= strip.Left && separator.GetRight() <= strip.Right;
    }));
}
double compareHorizontalByWhiteCrossing(const CPageSplitsPair& pair) {
    // `areBothStraight` must stay in front: the short circuit keeps `AsSimpleSplit` from being
    // called on a split of another type.
    const bool areHorizontal =
        areBothStraight(pair) && !pair.First.AsSimpleSplit().IsVertical() && !pair.Second.AsSimpleSplit().IsVertical();
    return areHorizontal ? compareStraight<countWhiteCrossing>(pair) : 0;
}

// Whether the box lies along the strip.
bool isAlongRect(const CPageSimpleSplit& split, const CSRect& rect, int maxGap) {
    // The gap is measured across the strip, while along it the box must lie fully between the ends
    // of the strip. Touching the ends is allowed; sticking out by one pixel is not.
    const CSRect& strip = split.GetRect();
    if (split.IsVertical())
        return CalculateHorzGap(strip, rect) <= maxGap && strip.Top <= rect.Top && rect.Bottom <= strip.Bottom;
    return CalculateVertGap(strip, rect) <= maxGap && strip.Left <= rect.Left && rect.Right <= strip.Right;
}
double countBoxesAlong(const CContext& context, const CPageSimpleSplit& split) {
    Kst::CArray<const CSeparatorsBox*> boxes;
    context.Area.GetObjectsContainer().GetSeparatorsBoxes(context.Area.GetRect(), boxes);
    // Makes the gap smaller than the text height, as `isAlongRect` accepts a gap equal to the
    // limit: a text height of 20 allows 19 pixels. A text height of 0 allows 0, not -1.
    const int maxGap = std::max(context.Area.GetTextHeight(), 1) - 1;
    return static_cast<double>(
        std::ranges::count_if(boxes, [&](const CSeparatorsBox* box) { return isAlongRect(split, box->Rect, maxGap); }));
}

double getBorderDistance(const CContext& context, const CPageSimpleSplit& split) {
    // The quality rises with the distance from 0 up to the larger text height of the root area and
    // this one; being farther away than that brings no further advantage.
    const int maxDistance = std::max(context.Area.GetRoot()->GetTextHeight(), context.Area.GetTextHeight());
    return ToFeature(RisingQuality(split.GetDistanceToAreaBorder(), {0, maxDistance}));
}

// Compares a measure of both splits: 2 when the first is three times as large, -2 the other way round.
template <auto Measure> double compareRatio(const CPageSplitsPair& pair) {
    if (!areBothStraight(pair))
        return 0;
    const double first = Measure(pair.First.AsSimpleSplit());
    const double second = Measure(pair.Second.AsSimpleSplit());
    // Avoids dividing by zero. Two zeros are a tie; when only one measure is 0, a fixed 100 or
    // -100 stands in for the ratio that doesn't exist.
    if (first == 0 || second == 0)
        return first == second ? 0 : first == 0 ? -100 : 100;
    // The larger value is divided by the smaller one, which makes the result symmetric around 0:
    // 30 against 20 gives 0.5, and 20 against 30 gives -0.5.
    return first > second ? first / second - 1 : 1 - second / first;
}
double getWidth(const CPageSimpleSplit& split) {
    return split.GetInterval().Length();
}
double getEffectiveWidth(const CPageSimpleSplit& split) {
    return split.GetEffectiveWidth(false);
}

// A vertical split against a horizontal one. What speaks for the vertical one is above 0.

template <double (*Compare)(const CContext&, const CPageSimpleSplit&, const CPageSimpleSplit&)>
double compareDirections(const CPageSplitsPair& pair) {
    if (!areBothStraight(pair))
        return 0;
    const CPageSimpleSplit& first = pair.First.AsSimpleSplit();
    const CPageSimpleSplit& second = pair.Second.AsSimpleSplit();
    // Past this point exactly one split is vertical. `Compare` receives that one in front in
    // either order of the pair, and the sign is turned when the horizontal split was the first.
    if (first.IsVertical() == second.IsVertical())
        return 0;
    return first.IsVertical() ? Compare(pair.Context, first, second) : 0 - Compare(pair.Context, second, first);
}

// A constant is enough, as `compareDirections` adds the sign: 1 when the vertical split is the
// first, -1 when it is the second.
double preferVertical(const CContext&, const CPageSimpleSplit&, const CPageSimpleSplit&) {
    return 1;
}
// The height of the horizontal strip in line spacings, held against the vertical split: 60 pixels
// at a spacing of 40 give -1.5.
double compareWithLineSpacing(const CContext& context, const CPageSimpleSplit&, const CPageSimpleSplit& horizontal) {
    return 0 - getWidth(horizontal) / context.Area.GetLineSpacing();
}
// Counts the white columns that end at the horizontal split, as a number below 0.
double countWhiteLegs(const CContext& context, const CPageSimpleSplit&, const CPageSimpleSplit& horizontal) {
    // The strip grows by two text heights up and down to reach the white separators that stop
    // short of it. Those that the split lists as crossing are dropped below, since they go on
    // through it.
    const CSRect rect = InflatedRect(horizontal.GetRect(), 0, 2 * context.Area.GetTextHeight());
    Kst::CArray<const CSeparatorVariant*> separators;
    context.Area.GetObjectsContainer().GetSeparators(rect, separators);
    int count = 0;
    for (const CSeparatorVariant* separator : separators)
        count += separator->IsWhite() && horizontal.GetCrossingSeparators().Find(*separator) == -1;
    return 0 - count;
}

// The rows between the lines above and below a horizontal split, by the lines in some columns.
CShortInterval getRowGap(const CPageSimpleSplit& split, const CShortInterval& columns) {
    // The extreme values mark a side on which no line has been found yet.
    int begin = INT_MIN;
    int end = INT_MAX;
    const auto isInColumns = [&columns](const CLineFragment* line) {
        // Lines without width are ignored, and so is a line that merely touches the edge of the
        // columns.
        return line->GetLeft() < line->GetRight() && line->GetLeft() < columns.End && columns.Begin < line->GetRight();
    };
    for (const CLineFragment* line : split.GetFirstSideLines()) {
        if (isInColumns(line))
            begin = std::max<int>(begin, line->GetBottom());
    }
    for (const CLineFragment* line : split.GetSecondSideLines()) {
        if (isInColumns(line))
            end = std::min<int>(end, line->GetTop());
    }
    // Without lines on both sides there is no gap to measure, and an empty interval tells the
    // caller so. Otherwise it reaches from the lowest bottom above to the highest top below:
    // bottoms 100 and 120 with tops 150 and 160 give 120 to 150.
    return begin == INT_MIN || end == INT_MAX ? CShortInterval() : CShortInterval(begin, end);
}
// Whether the columns on both sides of the vertical split have gaps of their own there.
double haveColumnsOwnGaps(
    const CContext& context, const CPageSimpleSplit& vertical, const CPageSimpleSplit& horizontal) {
    const CSRect& areaRect = context.Area.GetRect();
    const CShortInterval left = getRowGap(horizontal, {areaRect.Left, vertical.GetInterval().Begin});
    const CShortInterval right = getRowGap(horizontal, {vertical.GetInterval().End, areaRect.Right});
    // True as well when either side has no gap. Otherwise the gaps must be so shifted or unequal
    // that together they span more than twice the shorter one. With 100 to 130 on the left, 110 to
    // 150 on the right spans 50, not above 60, and gives 0; 110 to 170 spans 70 and gives 1.
    return left.IsEmpty() || right.IsEmpty() ||
        UniteIntervals(left, right).Length() > 2 * std::min(left.Length(), right.Length());
}

Kst::CArray<CShortInterval> getRows(const Kst::CArray<const CLineFragment*>& lines) {
    Kst::CArray<CShortInterval> rows;
    for (const CLineFragment* line : lines)
        rows.Add(GetExtent(line->GetRect(), false));
    // Lines that overlap in height become one row. Without this, `isVerticalShortAndNotWider`
    // would add up the same height several times.
    MergeIntervals(rows, 0);
    return rows;
}
double isVerticalShortAndNotWider(
    const CContext& context, const CPageSimpleSplit& vertical, const CPageSimpleSplit& horizontal) {
    // Measures the height over which text stands on both sides of the vertical split. Rows with
    // nothing opposite them add nothing, so a long strip may still count as short.
    const Kst::CArray<CShortInterval> rowsBehind = getRows(vertical.GetSecondSideLines());
    int commonLength = 0;
    for (const CShortInterval& row : getRows(vertical.GetFirstSideLines())) {
        for (const CShortInterval& rowBehind : rowsBehind)
            commonLength += GetCommonLength(row, rowBehind);
    }
    const int textHeight = context.Area.GetTextHeight();
    // The vertical strip has to be wide in relation to the horizontal one to escape the penalty;
    // for CJK text a smaller ratio suffices.
    const int maxRatio = IsCjkLanguageKind(context.Page.GetPageInfo()->GetLanguageKind()) ? 1 : 2;
    // A rational keeps the fraction that an integer division would drop: 30 to 20 is 1.5, not 1.
    const Kst::rational ratio(vertical.GetInterval().Length(), horizontal.GetInterval().Length());
    // Both qualities are multiplied, so the penalty vanishes as soon as one of them is 0. With a
    // text height of 20 the first is full up to 300 pixels of common height and gone from 400. The
    // second is full up to the ratio `maxRatio` and gone one above it.
    return 0 -
        ToFeature(FallingQuality(commonLength, {15 * textHeight, 20 * textHeight}) *
            FallingQuality(ratio, {maxRatio, maxRatio + 1}));
}
double getVerticalDisproportion(const CContext& context, const CPageSimpleSplit& vertical, const CPageSimpleSplit&) {
    const double disproportion = CalculateDisproportion(context, vertical);
    // A disproportion of exactly 0 gives 0 and not the 1 of the formula. Otherwise 0.3 gives 0.7
    // for the vertical split, and values above 1 speak against it.
    return disproportion == 0 ? 0 : 1 - disproportion;
}

// A split of one type against one of another. What speaks for the first type is above 0.

template <TPageSplitType type, TPageSplitType otherType,
    bool (*Test)(const CContext&, const CPageSplit&, const CPageSplit&)>
double prefer(const CPageSplitsPair& pair) {
    const double sign = compareTypes<type, otherType>(pair);
    // Must come before `Test`, which reads its arguments as the given types without checking them.
    // `Test` gets the split of `type` first, whatever the order in the pair.
    if (sign == 0)
        return 0;
    return sign *
        (sign > 0 ? Test(pair.Context, pair.First, pair.Second) : Test(pair.Context, pair.Second, pair.First));
}

// Whatever isn't `PST_BoxInternal` is read as a box cutting split, so callers may pass only these
// two types.
const CSeparatorsBox& getBox(const CPageSplit& split) {
    return split.GetType() == PST_BoxInternal ? split.AsBoxInternalSplit().GetBox()
                                              : split.AsBoxCuttingSplit().GetBox();
}
// One shared separator is enough here, whereas `isCornerInBox` goes by position and needs both
// inside the rectangle.
bool hasCornerSeparator(const CContext&, const CPageSplit& boxSplit, const CPageSplit& cornerSplit) {
    const CCornerSeparatorsFrame& corner = cornerSplit.AsSeparatorsCornerSplit().GetFrame();
    return getBox(boxSplit).HasSeparator(corner.GetHorzSeparator()) ||
        getBox(boxSplit).HasSeparator(corner.GetVertSeparator());
}
// A split has one type, so at most one of the two terms differs from 0 and the sum stays within -1
// to 1.
double preferBoxToItsCorner(const CPageSplitsPair& pair) {
    return prefer<PST_BoxCutting, PST_SeparatorsCorner, hasCornerSeparator>(pair) +
        prefer<PST_BoxInternal, PST_SeparatorsCorner, hasCornerSeparator>(pair);
}
bool isCornerInBox(const CContext&, const CPageSplit& boxSplit, const CPageSplit& cornerSplit) {
    const CCornerSeparatorsFrame& corner = cornerSplit.AsSeparatorsCornerSplit().GetFrame();
    return getBox(boxSplit).Rect.IncludesRect(corner.GetHorzSeparator().GetRect()) &&
        getBox(boxSplit).Rect.IncludesRect(corner.GetVertSeparator().GetRect());
}
bool isAboveOrBelowBox(const CContext& context, const CPageSplit& split, const CPageSplit& boxSplit) {
    // Stricter than in `countBoxesAlong`: a text height of 30 allows a gap of 7 pixels. At least 1
    // pixel is allowed even for tiny text.
    const int maxGap = std::max(context.Area.GetTextHeight() / 4, 1);
    return !split.AsSimpleSplit().IsVertical() && isAlongRect(split.AsSimpleSplit(), getBox(boxSplit).Rect, maxGap);
}
bool isAlongCornerSeparator(const CContext&, const CPageSplit& split, const CPageSplit& cornerSplit) {
    const CCornerSeparatorsFrame& corner = cornerSplit.AsSeparatorsCornerSplit().GetFrame();
    const CSeparatorVariants& separators = split.AsSimpleSplit().GetParallelSeparators();
    return separators.Find(corner.GetHorzSeparator()) != -1 || separators.Find(corner.GetVertSeparator()) != -1;
}
bool isNearCorner(const CContext& context, const CPageSplit& split, const CPageSplit& cornerSplit) {
    const CCornerSeparatorsFrame& corner = cornerSplit.AsSeparatorsCornerSplit().GetFrame();
    const CSRect rect = UniteRects(corner.GetVertSeparator().GetRect(), corner.GetHorzSeparator().GetRect());
    const CSRect& strip = split.AsSimpleSplit().GetRect();
    // Only the distance across the strip counts; where the corner lies along it doesn't matter.
    // The lower limit of 1 lets a gap of 0 pass even when the text height is 0.
    const int gap = split.AsSimpleSplit().IsVertical() ? CalculateHorzGap(rect, strip) : CalculateVertGap(rect, strip);
    return gap < std::max(context.Area.GetTextHeight(), 1);
}
double isAnyNearCorner(const CPageSplitsPair& pair) {
    // Dropping the sign makes this 1 for either order of the pair.
    return std::abs(prefer<PST_Simple, PST_SeparatorsCorner, isNearCorner>(pair)); // speaks for neither
}

// Swapping the two splits changes the sign of each value except
// `ScoreByStraightSplitsAlongCorner`. A new entry has to pick its wrapper by what its measure
// means: `compare` and `compareStraight` favour the smaller value, `compareStraightTheOtherWay`
// and `compareRatio` the larger.
const CFeaturesTable<double, CPageSplitsPair> features(u"CompoundPageSplitComparatorFeatures",
    {
        {u"ScoreByAllSeparatorsConglomerateOverlap", compare<countTornLines<&CContext::AllConglomerates>>},
        {u"ScoreByBoxCuttingVsStraightSplit", compareTypes<PST_BoxCutting, PST_Simple>},
        {u"ScoreByBoxInternalSplitVsStraightSplit", compareTypes<PST_BoxInternal, PST_Simple>},
        {u"ScoreByBrokenBullets", compareStraight<countBullets>},
        {u"ScoreByBrokenTOCs", compareStraight<countLeaders>},
        {u"ScoreByCornerAsBoxPart", preferBoxToItsCorner},
        {u"ScoreByCornerInsideBox", prefer<PST_BoxInternal, PST_SeparatorsCorner, isCornerInBox>},
        {u"ScoreByCrossedTablesCount", compare<countCrossedTables>},
        {u"ScoreByExplicitSeparatorsApprove", compare<getUncoveredShare>},
        {u"ScoreByHorzSplitAlongBox", prefer<PST_Simple, PST_BoxCutting, isAboveOrBelowBox>},
        {u"ScoreByHorzSplitThicknessAgainstInterlineDistance", compareDirections<compareWithLineSpacing>},
        {u"ScoreByHorzSplitTlikeApproveByVertWhiteSeparator", compareDirections<countWhiteLegs>},
        {u"ScoreByIndependentAreasFromLeftAndRightFromVertSplit", compareDirections<haveColumnsOwnGaps>},
        {u"ScoreByParallelBlackAndDottedSeparatorsCount", compareStraight<countAligned>},
        {u"ScoreBySeparatorsConglomerateOverlap", compare<countTornLines<&CContext::Conglomerates>>},
        {u"ScoreBySeparatorsCornerSplitVsBoxCuttingSplit", compareTypes<PST_SeparatorsCorner, PST_BoxCutting>},
        {u"ScoreBySeparatorsCornerSplitVsBoxInternalSplit", compareTypes<PST_SeparatorsCorner, PST_BoxInternal>},
        {u"ScoreBySeparatorsCornerSplitVsStraightSplit", compareTypes<PST_SeparatorsCorner, PST_Simple>},
        {u"ScoreByShortVertSplitVsThickerHorzSplit", compareDirections<isVerticalShortAndNotWider>},
        {u"ScoreByStraightSplitAlongCornerPart", prefer<PST_Simple, PST_SeparatorsCorner, isAlongCornerSeparator>},
        {u"ScoreByStraightSplitEffectiveThickness", compareRatio<getEffectiveWidth>},
        {u"ScoreByStraightSplitWidth", compareRatio<getWidth>},
        {u"ScoreByStraightSplitsAlongBox", compareStraightTheOtherWay<countBoxesAlong>},
        {u"ScoreByStraightSplitsAlongCorner", isAnyNearCorner},
        {u"ScoreByStraightSplitsExplicitPinkingSeparatorsCount", compareStraight<countCrossingSeparators>},
        {u"ScoreByUnderlineBroke", compare<countUnderlines>},
        {u"ScoreByVertSplitDisproportionVsHorzSplit", compareDirections<getVerticalDisproportion>},
        {u"ScoreByVertSplitVsHorzSplit", compareDirections<preferVertical>},
        {u"ScoreHorzSplitsByPinkingWhiteSeparatorsCount", compareHorizontalByWhiteCrossing},
        {u"ScoreStraightSplitsByDistanceToPageAreaBorder", compareStraightTheOtherWay<getBorderDistance>},
        {u"ScoreStraightSplitsByManyDottedSeparatorsFromLeftOfVertSplit", compareStraight<countDottedBefore>},
        {u"ScoreStraightSplitsByTableLikeSeparatorsCount", compareStraight<countCrossings>},
    });

}

// In the initializers `context` is the parameter, not the member of that name, so the classifiers
// group is chosen by the document's context. A classifier that wasn't found is noticed only in
// `IsFirstBetter`.
CPageSplitComparator::CPageSplitComparator(const CDocumentModelContext& context, const CPageArea& area)
    : context(context, area),
      classifier(CClassifiersManager::GetObject().GetClassifier(
          GetSplitClassifiersGroup(context), u"Compound.SplitsComparator")) {
}

// Both splits must belong to the area given to the constructor, as the measures take text height,
// content and separators groups from it. Nothing here forces opposite answers for a swapped pair,
// so callers shouldn't infer one order from the other.
bool CPageSplitComparator::IsFirstBetter(const CPageSplit& first, const CPageSplit& second) const {
    Kst::Check(classifier != nullptr);
    const int target = classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(PCT_FirstBetter));
    // The class is looked up by name; -1 means that the classifier doesn't know it, and no result
    // could then be interpreted.
    Kst::Check(target != -1);
    const CPageSplitsPair pair{context, first, second};
    // Any class other than the target yields false, so false means "not found better" and not
    // necessarily that the second split is.
    return classifier->Classify(CalculateFeatures<double>(classifier->GetDescription().FeaturesSet, pair)) == target;
}

}
