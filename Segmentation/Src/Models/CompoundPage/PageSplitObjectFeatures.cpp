/*
 * Describes a split by its strip, by the text blocks and pictures of the area, and by the boxes,
 * tables, inverted zones and other objects that it cuts or runs along. Functions that need a
 * straight strip go through OfStraightSplit, while those that take a CPageSplitInContext are
 * called for splits of every type. Objects are fetched from the container of the area on each call
 * and nothing is kept, so the order of calls doesn't matter. Several functions return -1 if there
 * is nothing to measure, to tell that from a measured 0.
 */
#include "Objects/Tables/SplitPointTools.h"
#include "PageSplitClassificationTools.h"
#include "PageSplitFeatures.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RectTools.h>

// Features of a split by the strip itself and by the objects beside it or in its way.
namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CContext = CPageSplitFeaturesContext;
using CObjects = Kst::CArray<const CPageAreaObject*>;

constexpr int LargePageSide = 12; // inches
constexpr int MinBorderDistance = 3; // text heights

template <TPageSplitType type> double isOfType(const CPageSplitInContext& calculator) {
    return calculator.Split.GetType() == type;
}
// A constant is enough, because OfStraightSplit answers 0 for all splits that aren't vertical.
double isVerticalSplit(const CContext&, const CPageSimpleSplit&) {
    return 1;
}

// The strip

double calculateWidth(const CContext& context, const CPageSimpleSplit& split) {
    return static_cast<double>(split.GetInterval().Length()) / context.Area.GetTextHeight();
}
double calculateWidthInLineSpacings(const CContext& context, const CPageSimpleSplit& split) {
    return static_cast<double>(split.GetInterval().Length()) / context.Area.GetLineSpacing();
}
double calculateOccupiedShare(const CContext&, const CPageSimpleSplit& split) {
    const int width = split.GetInterval().Length();
    // A strip of 40 pixels with 10 free ones gives 0.75, and one without a free interval gives 1.
    // The check keeps the share from becoming negative.
    const int freeWidth = split.GetFreeInterval().IsEmpty() ? 0 : split.GetFreeInterval().Length();
    Kst::Check(freeWidth <= width);
    return static_cast<double>(width - freeWidth) / width;
}
double calculateFreeWidth(const CContext& context, const CPageSimpleSplit& split) {
    return static_cast<double>(split.GetFreeWidth(context.IsDigitalPage)) / context.Area.GetLineSpacing();
}
double calculateElongation(const CContext& context, const CPageSimpleSplit& split) {
    // Compares the length of the content along the split with the width of the strip: content 1000
    // pixels high and a vertical strip of 20 give 50. If there is no content, the length of the
    // split itself is used.
    CShortInterval extent = GetExtent(context.ContentRect, !split.IsVertical());
    if (extent.IsEmpty())
        extent = split.GetLineInterval();
    return static_cast<double>(extent.Length()) / split.GetInterval().Length();
}
double calculateNearnessToBorder(const CContext& context, const CPageSimpleSplit& split) {
    // The result falls from 1 at the border to 0 at three text heights: with a height of 20, a
    // distance of 30 gives 0.5. Using the larger of the two text heights keeps an area of small
    // print from shrinking the range.
    const int maxDistance =
        MinBorderDistance * std::max(context.Area.GetRoot()->GetTextHeight(), context.Area.GetTextHeight());
    Kst::Check(maxDistance >= 1);
    return 1 - ToFeature(RisingQuality(split.GetDistanceToAreaBorder(), {0, maxDistance}));
}
double calculateLinesAreaInStrip(const CContext& context, const CPageSimpleSplit& split) {
    CObjects lines;
    context.Area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest(1u << PAOT_LineFragment, split.GetRect()), lines);
    double area = 0;
    // Each line adds its full area and not just the part inside the strip. The sum is in square
    // pixels, so it depends on the resolution.
    for (const CPageAreaObject* line : lines)
        area += static_cast<double>(line->GetRect().Area());
    return area;
}

// Text blocks

double countTextBlocks(const CPageSplitInContext& calculator) {
    return calculator.Context.TextBlocks.Size();
}
double getCrossedTextBlocksHeight(const CContext& context, const CPageSimpleSplit& split) {
    const CShortInterval strip = GetExtent(split.GetRect(), split.IsVertical());
    int maxHeight = -1;
    for (const CAdditionalTextBlock* block : context.TextBlocks) {
        const CShortInterval extent = GetExtent(block->GetRect(), split.IsVertical());
        // A block counts as crossed only if it covers the whole width of the strip, not if it
        // merely reaches into it. If the highest such block has 200 pixels and the text height is
        // 20, the result is 10.
        if (extent.Begin <= strip.Begin && strip.End <= extent.End)
            maxHeight = std::max(maxHeight, block->GetRect().Height());
    }
    return maxHeight == -1 ? -1 : static_cast<double>(maxHeight) / context.Area.GetTextHeight();
}

// Calculates the width of the text blocks, in which each line counts.
template <int quarters> double calculateTextBlocksWidth(const CPageSplitInContext& calculator) {
    const CContext& context = calculator.Context;
    if (context.TextBlocks.IsEmpty())
        return -1;
    struct CWidth {
        int Value;
        int Weight;
        auto operator<=>(const CWidth&) const = default;
    };
    Kst::CArray<CWidth> widths;
    long long weight = 0;
    for (const CAdditionalTextBlock* block : context.TextBlocks) {
        // A block weighs as much as the number of lines that fit into its height. Both limits of 1
        // matter: the first avoids a division by zero, the second lets the lowest block still
        // count.
        const int lineHeight = std::max(block->GetMedianLineHeight(), 1);
        widths.Add({block->GetRect().Width(), std::max(block->GetRect().Height() / lineHeight, 1)});
        weight += widths.Last().Weight;
    }
    widths.QuickSort();
    // Goes through the widths in ascending order until the given quarters of the weight are used
    // up. For widths of 100 with weight 2 and 200 with weight 6, one quarter is 2, which the first
    // block uses up, so the width is 100. Two quarters are 4, of which 2 remain after it, so the
    // width is 200.
    long long rest = quarters * weight / 4;
    const CWidth* width = widths.begin();
    // The loop ends at the last width at the latest, so the pointer stays valid. The early return
    // for an area without text blocks makes sure that there is one.
    for (; width + 1 != widths.end(); width++) {
        rest -= width->Weight;
        if (rest < 1)
            break;
    }
    Kst::Check(context.Area.GetTextHeight() >= 1);
    return static_cast<double>(width->Value) / context.Area.GetTextHeight();
}

// Objects in its way

template <TPageAreaObjectType type> double countCrossed(const CPageSplitInContext& calculator) {
    return CountCrossedObjects(calculator.Context.Area, type, calculator.Split);
}
template <TPageAreaObjectType type> double isAnyCrossed(const CPageSplitInContext& calculator) {
    return countCrossed<type>(calculator) > 0;
}

// Objects beside it

int getGapAcross(const CPageSimpleSplit& split, const CSRect& rect) {
    // Measures at right angles to the split: sideways for a vertical one, up or down for a
    // horizontal one.
    return split.IsVertical() ? CalculateHorzGap(split.GetRect(), rect) : CalculateVertGap(split.GetRect(), rect);
}

Kst::CArray<const CSeparatorsBox*> getBoxes(const CContext& context) {
    Kst::CArray<const CSeparatorsBox*> boxes;
    context.Area.GetObjectsContainer().GetSeparatorsBoxes(context.Area.GetRect(), boxes);
    return boxes;
}
Kst::CArray<const CTableDocumentModelObject*> getTables(const CContext& context) {
    Kst::CArray<const CTableDocumentModelObject*> tables;
    context.Area.GetObjectsContainer().GetTables(context.Area.GetRect(), tables);
    return tables;
}

double hasBoxesOnBothSides(const CContext& context, const CPageSimpleSplit& split) {
    const auto getMiddle = [&](const CSRect& rect) {
        return split.IsVertical() ? (rect.Left + rect.Right) / 2 : (rect.Top + rect.Bottom) / 2;
    };
    const int middle = getMiddle(split.GetRect());
    bool isAnyOnSide[2] = {};
    // The middle of a box decides on its side, even if the strip cuts the box. A box with the same
    // middle as the strip goes to the second side.
    for (const CSeparatorsBox* box : getBoxes(context))
        isAnyOnSide[getMiddle(box->Rect) >= middle] = true;
    return isAnyOnSide[0] && isAnyOnSide[1];
}
double getDistanceToBox(const CContext& context, const CPageSimpleSplit& split) {
    int minGap = INT_MAX;
    for (const CSeparatorsBox* box : getBoxes(context))
        minGap = std::min(minGap, getGapAcross(split, box->Rect));
    // INT_MAX remains only if the area has no boxes.
    return minGap == INT_MAX ? -1 : static_cast<double>(minGap) / context.Area.GetTextHeight();
}
double countClosedBoxes(const CPageSplitInContext& calculator) {
    const CPageArea& area = calculator.Context.Area;
    const Kst::CArray<const CSeparatorsBox*> boxes = getBoxes(calculator.Context);
    return static_cast<double>(std::ranges::count_if(boxes, [&](const CSeparatorsBox* box) {
        // Being inside the rect of the area isn't enough, as its region may leave out parts of
        // that rect.
        return box->GetSidesCount() == 4 && area.GetRect().IncludesRect(box->Rect) &&
            area.GetRegion().ContainsRect(box->Rect);
    }));
}

double isAlongInvertedZone(const CContext& context, const CPageSimpleSplit& split) {
    Kst::CArray<const CInvertedZone*> zones;
    context.Area.GetObjectsContainer().GetInvertedZones(context.Area.GetRect(), zones);
    const int maxGap = std::max(context.Area.GetTextHeight() / 2, 1);
    return std::ranges::any_of(zones, [&](const CInvertedZone* zone) {
        // The zone must lie beside the strip and not in it, at most half a text height away. The
        // lower limit of 1 keeps some tolerance for very small text.
        return !zone->GetRect().Intersects(split.GetRect()) && getGapAcross(split, zone->GetRect()) <= maxGap;
    });
}
// Whether an inverted zone runs along the whole strip.
double isAtSideOfInvertedZone(const CContext& context, const CPageSimpleSplit& split) {
    const int textHeight = context.Area.GetTextHeight();
    // Widened by half a text height on the left and right, the strip also meets zones that begin
    // just beside it. It is then cut to the area, so that the required height below counts only
    // what lies within.
    Kst::CRect strip = InflatedRect<Kst::CRect>(split.GetRect(), textHeight / 2, 0);
    strip.IntersectRect(context.Area.GetRect());
    CObjects zones;
    context.Area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest(1u << PAOT_InvertedZone, CSRect(strip)), zones);
    // The zone may fall short by about a text height at each end: for a strip of 1000 pixels and a
    // text height of 20, it needs 959.
    const int minHeight = strip.Height() - 2 * textHeight - 1;
    return std::ranges::any_of(zones, [&](const CPageAreaObject* zone) {
        Kst::CRect rect = zone->GetRect();
        rect.IntersectRect(strip);
        if (rect.Height() < minHeight)
            return false;
        if (zone->IsRectangular())
            return true;
        // The rect of an irregular zone can be higher than what the zone fills here, so its region
        // is measured as well. It is copied first, because the intersection changes it.
        const Kst::CPtr<Image::IRegion> region = zone->GetRegion()->Copy();
        region->IntersectRect(rect);
        return region->GetBoundingRect().Height() >= minHeight;
    });
}

double isAlongTable(const CContext& context, const CPageSimpleSplit& split) {
    const CSRect& strip = split.GetRect();
    const int maxGap = std::max(context.Area.GetTextHeight() / 4, 1);
    const auto tables = getTables(context);
    return std::ranges::any_of(tables, [&](const CTableDocumentModelObject* table) {
        const CSRect& rect = table->GetTableInfo().Rect;
        // A strip within the height of the table would cut it rather than run along it. One above
        // or below must also span the full width of the table.
        const bool isInside = rect.Top <= strip.Top && strip.Bottom <= rect.Bottom;
        return !isInside && getGapAcross(split, rect) <= maxGap && strip.Left <= rect.Left && rect.Right <= strip.Right;
    });
}
bool isInsideTableColumns(const CPageSimpleSplit& split, const CSRect& tableRect) {
    return tableRect.Left <= split.GetRect().Left && split.GetRect().Right <= tableRect.Right;
}
double isAlongDrawnTable(const CContext& context, const CPageSimpleSplit& split) {
    const int maxGap = std::max(context.Area.GetTextHeight() / 4, 1);
    const auto tables = getTables(context);
    return std::ranges::any_of(tables, [&](const CTableDocumentModelObject* table) {
        const CTableDocumentModelObject::CTableInfo& info = table->GetTableInfo();
        // A split between the left and right edges of the table would run through its columns, so
        // only tables beside it are considered.
        return !isInsideTableColumns(split, info.Rect) && getGapAcross(split, info.Rect) <= maxGap &&
            info.Structure->IsExplicitSeparatorsTable();
    });
}
// Answers how white the columns of a table beside the split are; then it may be one more of them.
double getWhiteShareOfTableColumns(const CContext& context, const CPageSimpleSplit& split) {
    const int maxGap = std::max(4 * context.Area.GetTextHeight(), 1);
    const CShortInterval line = split.GetLineInterval();
    double maxShare = 0;
    for (const CTableDocumentModelObject* table : getTables(context)) {
        const CTableDocumentModelObject::CTableInfo& info = table->GetTableInfo();
        // Tables with explicit separators are the subject of isAlongDrawnTable. For the others,
        // the split may lie up to four text heights away.
        if (isInsideTableColumns(split, info.Rect) || getGapAcross(split, info.Rect) > maxGap ||
            info.Structure->IsExplicitSeparatorsTable())
            continue;
        // Only the part of the table at the height of the split is examined, as the rest says
        // nothing about what stands beside it.
        CSRect window = info.Structure->GetRect();
        window.Top = std::max(window.Top, line.Begin);
        window.Bottom = std::min(window.Bottom, line.End);
        int drawnLength, length, longCount, count;
        GetSplitPointsLengthsInRect(*info.Structure, ExplicitKindsWithThinObjects, window, false, line.Length() / 2 + 1,
            false, drawnLength, length, longCount, count);
        // If 100 of 400 pixels are drawn, the white share is 0.75, and the whitest table decides.
        // The limit of 1 avoids a division by zero if nothing was found.
        maxShare = std::max(maxShare, static_cast<double>(length - drawnLength) / std::max(length, 1));
    }
    return maxShare;
}

double getPicturesShare(const CPageSplitInContext& calculator) {
    const long long contentArea = calculator.Context.ContentRect.Area();
    if (contentArea == 0)
        return 0;
    const CPageArea& area = calculator.Context.Area;
    Kst::CArray<const CPictureDocumentModelObject*> pictures;
    area.GetObjectsContainer().GetPictures(area.GetRect(), pictures);
    long long picturesArea = 0;
    for (const CPictureDocumentModelObject* picture : pictures)
        picturesArea += picture->GetPictureRect().Region->GetArea();
    return static_cast<double>(std::min(picturesArea, contentArea)) / static_cast<double>(contentArea);
}

double countLeaders(const CContext& context, const CPageSimpleSplit& split) {
    return CountTableOfContentsLeaders(context.Area, split);
}

// How much of a kind the probability images show where the strip is emptiest. They are good enough on large pages only.
template <TProbabilityImageType type, int threshold>
double getMinProbableLength(const CPageSplitInContext& calculator) {
    const CContext& context = calculator.Context;
    const CSRect pageRect = context.ExtractedObjects.GetPageRect();
    // The division drops the fraction, so a page is large from 13 full inches: at 300 dots per
    // inch, 3900 pixels are enough and 3899 are not.
    const bool isLargePage =
        !context.IsDigitalPage && std::max(pageRect.Width(), pageRect.Height()) / context.Resolution > LargePageSide;
    if (!isLargePage || calculator.Split.GetType() != PST_Simple)
        return -1;
    const CPageSimpleSplit& split = calculator.Split.AsSimpleSplit();
    const CProbabilityImage* const image = context.ExtractedObjects.GetProbabilityImage(type);
    if (image == nullptr)
        return -1;
    Kst::CArray<int> lengths;
    image->BuildProbabilityHistogram(context.Area.GetRegion(), threshold, !split.IsVertical(), lengths);
    const CShortInterval strip = GetExtent(split.GetRect(), split.IsVertical());
    const int begin = split.IsVertical() ? context.Area.GetRect().Left : context.Area.GetRect().Top;
    int minLength = INT_MAX;
    // The histogram begins at the edge of the area and not of the page, so the strip is shifted.
    // With an area from 100 on, a strip from 300 to 320 reads the entries 200 to 219.
    for (int i = strip.Begin - begin; i < strip.End - begin; i++) {
        Kst::Check(i >= 0 && i < lengths.Size());
        // The lowest entry decides, so one clear way through the strip is enough for a low value,
        // whatever reaches into the rest of it.
        minLength = std::min(minLength, lengths[i]);
    }
    return static_cast<double>(minLength) / context.Area.GetTextHeight();
}

const CPageSplitFeatures features(PageSplitFeaturesGroup,
    {
        {u"ScoreByBoxCutting", isOfType<PST_BoxCutting>},
        {u"ScoreByBoxInternal", isOfType<PST_BoxInternal>},
        {u"ScoreByCornerFrameSplit", isOfType<PST_SeparatorsCorner>},
        {u"ScoreByVertSplit", OfStraightSplit<isVerticalSplit, SS_Vertical>},
        {u"ScoreByStraightSplitWidth", OfStraightSplit<calculateWidth>},
        {u"ScoreByHorzSplitWidthAgainstInterlineDistance",
            OfStraightSplit<calculateWidthInLineSpacings, SS_Horizontal>},
        {u"ScoreByEmptyKernel", OfStraightSplit<calculateOccupiedShare>},
        {u"ScoreByKernelSize", OfStraightSplit<calculateFreeWidth>},
        {u"ScoreByStraigtSplitElongation", OfStraightSplit<calculateElongation>},
        {u"ScoreByStraightSplitDistanceToPageAreaBorder", OfStraightSplit<calculateNearnessToBorder>},
        {u"ScoreByLostLineFragments", OfStraightSplit<calculateLinesAreaInStrip>},
        {u"ScoreByTextBlocksCount", countTextBlocks},
        {u"ScoreByTextBlockCrossing", OfStraightSplit<getCrossedTextBlocksHeight>},
        {u"ScoreByTextBlocksTwentyFifthPercentileWidth", calculateTextBlocksWidth<1>},
        {u"ScoreByTextBlocksFiftiethPercentileWidth", calculateTextBlocksWidth<2>},
        {u"ScoreByTextBlocksSeventyFifthPercentileWidth", calculateTextBlocksWidth<3>},
        {u"ScoreByBGImageIntersection", isAnyCrossed<PAOT_WordFragment>},
        {u"ScoreByBoxesIntersection", countCrossed<PAOT_SeparatorsBox>},
        {u"ScoreByChartIntersection", isAnyCrossed<PAOT_Chart>},
        {u"ScoreByGradientComponentIntersection", isAnyCrossed<PAOT_RasterComponent>},
        {u"ScoreByTableIntersection", isAnyCrossed<PAOT_Table>},
        {u"ScoreByBoxesSeparation", OfStraightSplit<hasBoxesOnBothSides>},
        {u"ScoreByHorzSplitAlongBox", OfStraightSplit<getDistanceToBox, SS_Horizontal>},
        {u"ScoreByHorzSplitAlongInvertedZone", OfStraightSplit<isAlongInvertedZone, SS_Horizontal>},
        {u"ScoreByHorzSplitAlongTable", OfStraightSplit<isAlongTable, SS_Horizontal>},
        {u"ScoreByVertSplitAlongExplicitTable", OfStraightSplit<isAlongDrawnTable, SS_Vertical>},
        {u"VertSplitAlongWhiteTable", OfStraightSplit<getWhiteShareOfTableColumns, SS_Vertical>},
        {u"ScoreByVerticalBoundOfInvertedZone", OfStraightSplit<isAtSideOfInvertedZone, SS_Vertical>},
        {u"ScoreByPictureArea", getPicturesShare},
        {u"ScoreBySeparatorsBoxesCount", countClosedBoxes},
        {u"ScoreByVertSplitDispropotion", OfStraightSplit<CalculateDisproportion, SS_Vertical>},
        {u"ScoreByTOCSeparation", OfStraightSplit<countLeaders>},
        {u"ScoreByFLNetTableCrossing", getMinProbableLength<PIT_Table, 100>},
        {u"ScoreByFLNetTextCrossing", getMinProbableLength<PIT_Text, 220>},
        {u"ScoreByFLNetPictureCrossing", getMinProbableLength<PIT_Picture, 100>},
    });

}

// Stands outside the anonymous namespace because the header declares it for use elsewhere.
double CalculateDisproportion(const CPageSplitFeaturesContext& context, const CPageSimpleSplit& split) {
    // Takes all kinds of objects except raster components and separators. Each kind needs its own
    // bit, so PAOT_Count must stay below the width of an unsigned.
    constexpr unsigned Kinds = (1u << PAOT_Count) - 1 - (1u << PAOT_RasterComponent) - (1u << PAOT_Separator);
    CObjects objects;
    context.Area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(Kinds, context.Area.GetRect()), objects);
    const CSRect rect = UniteRects(objects);
    // The distances can't fall below 0, so a strip at or beyond the edge of the content gives 0
    // and no division by zero. Content from 0 to 840 and a strip from 200 to 240 leave 200 and
    // 600, which gives 3.
    const int left = std::max(split.GetRect().Left - rect.Left, 0);
    const int right = std::max(rect.Right - split.GetRect().Right, 0);
    return std::min(left, right) == 0 ? 0 : static_cast<double>(std::max(left, right)) / std::min(left, right);
}

}
