/*
 * Proposes to split a page area along its only box of separators. Generate works out the region
 * inside the box and asks findCrossedSides beyond which sides there is other content. With none,
 * it offers a split by the inside alone. Otherwise it extends the crossed sides to cut lines, has
 * calculateCutQuality rate the text these would damage, and offers the inside and the remaining
 * pieces as parts. Content beyond opposite sides or too poor a quality yields no split.
 */
#include "BoxesSplitsGenerator.h"

#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CObjects = Kst::CArray<const CPageAreaObject*>;

constexpr unsigned ContentKinds =
    1u << PAOT_LineFragment | 1u << PAOT_Table | 1u << PAOT_Chart | 1u << PAOT_Picture | 1u << PAOT_InvertedZone;
constexpr CQuality MaxFrameLineQuality = 613;
// Out of 1024, a line costs at most an eighth, so two of the worst leave about 784 and the cut
// still passes. A third brings it to about 686, and the cut is refused.
constexpr CQuality MaxRefusedCutQuality = 768;
constexpr CQuality SoftenedQuality = 896; // what a line costs at most: an eighth

// Whether the object is a badly read line on a side of the box, and so a piece of the frame.
bool isFrameLine(const CSeparatorsBox& box, const CPageAreaObject& object) {
    if (object.GetType() != PAOT_LineFragment || object.GetRect().Area() > box.Rect.Area())
        return false;
    // Touching a side is not enough: a well read line there is real text and must count as
    // content.
    const bool isOnSide = std::ranges::any_of(std::initializer_list<const CSeparatorsBoxSide*>{&box.GetLeftSide(),
                                                  &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()},
        [&](const CSeparatorsBoxSide* side) { return side->Rect.Intersects(object.GetRect()); });
    return isOnSide && static_cast<const CPageAreaLine&>(object).GetObject()->GetTextQuality() <= MaxFrameLineQuality;
}

// Whether the rectangle crosses the side: this would be shorter without the separators that the rectangle overlaps. A
// side without separators is crossed as soon as the rectangle reaches it.
bool isSideCrossed(const CSeparatorsBoxSide& side, bool isVertical, const CSRect& rect) {
    if (!side.Rect.Intersects(rect))
        return false;
    if (side.Separators.IsEmpty())
        return true;
    // Compares the length covered by all separators with that of the ones clear of the rectangle.
    // Separators at 0 to 100 and 60 to 200 cover 200; if the rectangle overlaps only the first,
    // 140 remain and the side is crossed. Were there another one at 0 to 110, clear of it, the
    // length would stay 200.
    Kst::CArray<CShortInterval> all;
    Kst::CArray<CShortInterval> apart;
    for (const CSeparatorVariant& separator : side.Separators) {
        const CSRect separatorRect = separator.IsEmpty() ? CSRect() : separator.GetRect();
        const CShortInterval extent = isVertical ? CShortInterval(separatorRect.Top, separatorRect.Bottom)
                                                 : CShortInterval(separatorRect.Left, separatorRect.Right);
        all.Add(extent);
        if (!separatorRect.Intersects(rect))
            apart.Add(extent);
    }
    // Merging first makes overlapping separators count once.
    MergeIntervals(all, 0);
    MergeIntervals(apart, 0);
    return CalculateIntervalsLength(all) != CalculateIntervalsLength(apart);
}

}

CBoxesSplitsGenerator::CBoxesSplitsGenerator(const CDocumentModelContext& context, const CPageArea& area)
    : context(context), area(area), resolution(context.GetPageObjects()->GetExtractedObjects()->GetResolution()) {
}

void CBoxesSplitsGenerator::Generate(Kst::CPointerArray<CPageSplit>& splits) const {
    Kst::CArray<const CSeparatorsBox*> boxes;
    area.GetObjectsContainer().GetSeparatorsBoxes(area.GetRect(), boxes);
    if (boxes.Size() != 1)
        return;
    const CSeparatorsBox& box = *boxes[0];
    const CSRect innerRect = box.GetInnerRect();

    // Lines that stick out of the inner rectangle but stay within the box belong inside with their
    // full height and width.
    CSRect insideRect = innerRect;
    Kst::CArray<const CLineFragment*> lines;
    area.GetObjectsContainer().GetLineFragments(innerRect, lines);
    for (const CLineFragment* line : lines) {
        if (box.Rect.IncludesRect(line->GetRect()))
            insideRect.UnionRect(line->GetRect());
    }
    const Kst::CPtr<Image::IRegion> inside = IntersectRegions(*CreateRegion(insideRect), area.GetRegion());
    if (inside->IsEmpty() || inside->Equals(area.GetRegion()))
        return;
    const CCrossedSides sides = findCrossedSides(box);
    if (sides.HasOpposite())
        return;

    // Tables and charts at the box are not divided: those the area contains go inside whole, even
    // where they reach beyond the box.
    CObjects wholeObjects;
    area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest(1u << PAOT_Table | 1u << PAOT_Chart, box.Rect), wholeObjects);
    for (const CPageAreaObject* object : wholeObjects) {
        if (area.GetRegion().ContainsRect(object->GetRect()))
            inside->UniteRect(object->GetRect());
    }
    // The tables and charts may have made the inside fill the area, which leaves nothing to split.
    if (inside->Equals(area.GetRegion()))
        return;
    Kst::Check(area.IsLeaf());
    const auto addSplit = [&](Kst::CPtrOwner<CPageSplit> split) {
        // Detach comes after Add, so the owner still frees the split if Add throws.
        splits.Add(split.Ptr());
        split.Detach();
    };
    if (!sides.HasAny()) {
        addSplit(Kst::CPtrOwner<CPageSplit>(new CPageSplitByBoxInternal(box, inside.Ptr())));
        return;
    }

    const CSRect& areaRect = area.GetRect();
    // Crossed sides stop at the inner edge of the box, the others run on to the edge of the area.
    // If only the left is crossed, cutRect takes everything from there to the right border, and
    // the rest is what lies left of the box.
    const CSRect cutRect(sides.IsLeft ? innerRect.Left : areaRect.Left, sides.IsTop ? innerRect.Top : areaRect.Top,
        sides.IsRight ? innerRect.Right : areaRect.Right, sides.IsBottom ? innerRect.Bottom : areaRect.Bottom);
    const CQuality quality = calculateCutQuality(box, cutRect, *inside, sides);
    if (quality <= MaxRefusedCutQuality)
        return;
    const Kst::CPtr<Image::IRegion> rest = area.GetRegion().Copy();
    rest->SubtractRect(UniteRects(cutRect, box.Rect));
    rest->SubtractRegion(*inside);
    if (rest->IsEmpty())
        return;
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    rest->GetComponents(pieces, false);
    Kst::CArray<Kst::CPtr<const Image::IRegion>> parts;
    // The inside is the first part. Space in cutRect outside it goes to no part, since no content
    // was found beyond the uncrossed sides.
    parts.Add(inside);
    for (const Kst::CPtr<Image::IRegion>& piece : pieces)
        parts.Add(piece);
    addSplit(Kst::CPtrOwner<CPageSplit>(new CPageSplitByBoxCutting(box, quality, parts)));
}

void CBoxesSplitsGenerator::getObjects(const CSRect& rect, CObjects& found) const {
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest::WithoutSpecks(ContentKinds, rect, resolution), found);
}

CBoxesSplitsGenerator::CCrossedSides CBoxesSplitsGenerator::findCrossedSides(const CSeparatorsBox& box) const {
    // One pixel of overhang is tolerated: with a box up to column 200, an object ending at 201 is
    // within, one ending at 202 crosses the right side.
    const CSRect boxRect = InflatedRect(box.Rect, 1);
    CObjects objects;
    getObjects(area.GetRect(), objects);
    CCrossedSides sides;
    // Objects come from the whole area and need not touch the box. A heading above it that is
    // wider on both ends sets left, top and right, and Generate then gives up.
    for (const CPageAreaObject* object : objects) {
        if (isFrameLine(box, *object))
            continue;
        CSRect rect = object->GetRect();
        // The text layer of a document gives lines more room than their letters need.
        if (context.IsDigitalPage() && object->GetType() == PAOT_LineFragment && object->IsRectangular() &&
            !boxRect.IncludesRect(rect)) {
            rect = static_cast<const CPageAreaLine*>(object)->GetObject()->CalculateRoughKernelRect();
            if (rect.IsEmpty())
                continue;
        }
        if (boxRect.IncludesRect(rect)) {
            // Anything else within the box says nothing about its sides.
            if (object->GetType() != PAOT_Table)
                continue;
            // A table that shares a side with the box may go on beyond it.
            rect = InflatedRect(rect, 1);
            const CCrossedSides crossed{isSideCrossed(box.GetLeftSide(), true, rect),
                isSideCrossed(box.GetTopSide(), false, rect), isSideCrossed(box.GetRightSide(), true, rect),
                isSideCrossed(box.GetBottomSide(), false, rect)};
            if (!crossed.HasAny())
                continue;
            sides.IsLeft |= crossed.IsLeft;
            sides.IsTop |= crossed.IsTop;
            sides.IsRight |= crossed.IsRight;
            sides.IsBottom |= crossed.IsBottom;
        }
        sides.IsLeft |= rect.Left < boxRect.Left;
        sides.IsTop |= rect.Top < boxRect.Top;
        sides.IsRight |= rect.Right > boxRect.Right;
        sides.IsBottom |= rect.Bottom > boxRect.Bottom;
    }
    return sides;
}

CQuality CBoxesSplitsGenerator::calculateCutQuality(
    const CSeparatorsBox& box, const CSRect& cutRect, const Image::IRegion& inside, const CCrossedSides& sides) const {
    CQuality quality = CQuality::BestQuality;
    const auto multiply = [&](bool isCrossed, auto rate) {
        // Rates are passed as functions so that the search for objects is spared once the cut is
        // lost. A result at or below the limit is therefore not exact, only low enough to be
        // refused.
        if (isCrossed && quality > MaxRefusedCutQuality)
            quality = quality * rate();
    };
    multiply(sides.IsLeft, [&] { return rateVerticalCut(box, cutRect, cutRect.Left, box.Rect.Left); });
    multiply(sides.IsRight, [&] { return rateVerticalCut(box, cutRect, cutRect.Right, box.Rect.Right); });
    multiply(sides.IsTop, [&] { return rateHorizontalCut(box, cutRect, inside, cutRect.Top, box.Rect.Top); });
    multiply(sides.IsBottom, [&] { return rateHorizontalCut(box, cutRect, inside, cutRect.Bottom, box.Rect.Bottom); });
    return quality;
}

CQuality CBoxesSplitsGenerator::rateVerticalCut(
    const CSeparatorsBox& box, const CSRect& cutRect, int cutSide, int boxSide) const {
    CObjects objects;
    getObjects(
        CSRect(std::min(cutSide, boxSide) - 1, cutRect.Top, std::max(cutSide, boxSide) + 1, cutRect.Bottom), objects);
    CQuality quality = CQuality::BestQuality;
    for (const CPageAreaObject* object : objects) {
        // Only lines may be damaged by a cut; a table, chart, picture or inverted zone in its way
        // rules it out.
        if (object->GetType() != PAOT_LineFragment)
            return CQuality::WorstQuality;
        const CSRect& rect = object->GetRect();
        // Lines that stick out over the top or bottom of cutRect are left out, as
        // rateHorizontalCut can charge them too.
        if (!isFrameLine(box, *object) && rect.Top >= cutRect.Top && rect.Bottom <= cutRect.Bottom)
            quality = quality * rateCutLine(*object, cutRect);
    }
    return quality;
}

CQuality CBoxesSplitsGenerator::rateHorizontalCut(
    const CSeparatorsBox& box, const CSRect& cutRect, const Image::IRegion& inside, int cutSide, int boxSide) const {
    const CSRect strip(cutRect.Left, std::min(cutSide, boxSide) - 1, cutRect.Right, std::max(cutSide, boxSide) + 1);
    const int middle = (strip.Top + strip.Bottom) / 2;
    CObjects objects;
    getObjects(strip, objects);
    CQuality quality = CQuality::BestQuality;
    for (const CPageAreaObject* object : objects) {
        // Goes to the first part whole, so the cut does not touch it.
        if (inside.ContainsRect(object->GetRect()))
            continue;
        if (object->GetType() != PAOT_LineFragment)
            return CQuality::WorstQuality;
        if (isFrameLine(box, *object))
            continue;
        const CLineFragment& line = *static_cast<const CPageAreaLine*>(object)->GetObject();
        const bool hasKernel = line.GetUpperLine() != -1 && line.GetBaseLine() != -1;
        // With a strip from row 99 to 105 the middle is 102. A line with its base line at 101 has
        // only descenders below it, so its letters stay readable and SoftenedQuality is applied
        // once more.
        const bool isKernelWhole = hasKernel && (line.GetBaseLine() < middle || line.GetUpperLine() > middle);
        const CQuality lineQuality = rateCutLine(*object, cutRect);
        quality = quality * (isKernelWhole ? lineQuality | SoftenedQuality : lineQuality);
    }
    return quality;
}

// Rates a line that the box cuts: the worse, the more of it would go to the wrong part. Up to eight squares of the text
// height count.
CQuality CBoxesSplitsGenerator::rateCutLine(const CPageAreaObject& line, const CSRect& cutRect) const {
    const long long areaInside = IntersectRects(line.GetRect(), cutRect).Area();
    // Whichever part gets the smaller piece is the wrong one. At text height 10 the limit is 800
    // pixels: a piece of 200 gives a share of 601/800 and a quality of 769, before softening. A
    // piece of one pixel costs nothing, one above 800 gets the worst rating. With a text height of
    // 0 the limit is 0, and the division is never reached.
    const long long cutArea = std::min(areaInside, line.GetRect().Area() - areaInside);
    const long long maxCutArea = 8LL * area.GetTextHeight() * area.GetTextHeight();
    CQuality quality = CQuality::WorstQuality;
    if (cutArea < 2) {
        quality = CQuality::BestQuality;
    } else if (cutArea <= maxCutArea) {
        const double share = static_cast<double>(maxCutArea + 1 - cutArea) / static_cast<double>(maxCutArea);
        quality = static_cast<int>(share * 1024);
    }
    // Keeps a single line from ruling out the cut; it takes several.
    return quality | SoftenedQuality;
}

}
