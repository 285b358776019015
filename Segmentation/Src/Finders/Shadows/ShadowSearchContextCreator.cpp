/*
 * Decides, for one search at a time, which rectangles surely belong to the document and which
 * surely do not, and prepares the page objects accordingly. Each way of building a context starts
 * from the shared text data, then lists inner and outer areas, and fills the object containers
 * last. This order matters because large words and inverted zones are cut along the areas listed
 * by then, while black and dotted separators are passed on whole. Scores are looked up by the
 * address of an object's rectangle, so they hold only for the very objects that were scored.
 */
#include "Finders/Shadows/ShadowSearchContextCreator.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// With a text height of 20 pixels, an object is cut only if its longer side has at least 200
// pixels.
constexpr int MinCutObjectSize = 10; // text heights

void appendRegionRects(const Image::IRegion& region, Kst::CArray<CSRect>& rects) {
    Kst::CArray<CSRect> regionRects;
    GetRegionRects(region, regionRects);
    rects.Append(regionRects);
}

template <class TObjects> void appendObjectRects(const TObjects& objects, Kst::CArray<CSRect>& rects) {
    for (const auto& object : objects)
        rects.Add(object->GetRect());
}

// The separators of a side can reach beyond the rectangle of the box, so the bounds take them in
// as well.
CSRect getBoxBounds(const CSeparatorsBox& box) {
    CSRect bounds = box.Rect;
    for (const CSeparatorsBoxSide* const side :
        {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
        for (const CSeparatorVariant& separator : side->Separators)
            bounds.UnionRect(separator.GetRect());
    }
    return bounds;
}

// The piece takes over direction, inversion and both qualities, because the search for the side
// border reads all four from the words of a context.
Kst::CPtr<CWordFragment> createPiece(const CWordFragment& word, const CSRect& rect) {
    const Kst::CPtr<CWordFragment> piece = new CWordFragment(rect);
    piece->SetInverted(word.IsInverted());
    piece->SetVertical(word.IsVertical());
    piece->SetQuality(word.GetQuality());
    piece->SetSecondQuality(word.GetSecondQuality());
    return piece;
}

Kst::CPtr<CInvertedZone> createPiece(const CInvertedZone& zone, const CSRect& rect) {
    const Kst::CPtr<CInvertedZone> piece = new CInvertedZone(rect);
    piece->SetQuality(zone.GetQuality());
    return piece;
}

// Fills the containers of a search context.
class CObjectsCutter {
public:
    CObjectsCutter(const CShadowSearchContext& context)
        : innerRegion(CreateRegionFromRects(context.InnerAreas)),
          outerRegion(CreateRegionFromRects(context.OuterAreas)),
          textHeight(context.TextHeight) {}

    // An object that is cut has its pieces added by the cut itself; one that is not goes in as it
    // is. The pieces are new objects, so what is known under the address of the old one, such as a
    // score, does not apply to them.
    template <class TContainer, class T> Kst::CPtr<TContainer> CutObjects(const Kst::CArray<T*>& objects) const {
        const Kst::CPtr<TContainer> container = new TContainer(objects.Size());
        for (T* const object : objects) {
            if (!cut(*object, *container))
                container->AddObject(object);
        }
        return container;
    }

private:
    const Kst::CPtr<Image::IRegion> innerRegion;
    const Kst::CPtr<Image::IRegion> outerRegion;
    const int textHeight;

    // False: the object stays whole.
    template <class T, class TContainer> bool cut(const T& object, TContainer& container) const {
        const CSRect& rect = object.GetRect();
        if (std::max(rect.Width(), rect.Height()) < MinCutObjectSize * static_cast<long long>(textHeight))
            return false;
        const long long area = object.HasFreeShape() ? object.GetOwnRegion()->GetArea() : rect.Area();
        const long long innerArea = GetObjectAreaInRegion(object, *innerRegion);
        const long long outerArea = GetObjectAreaInRegion(object, *outerRegion);
        // An overlap of at most one square of the text height, 400 pixels for a height of 20, does
        // not count as contact.
        const long long minArea = static_cast<long long>(textHeight) * textHeight;
        const bool isTouched = innerArea > minArea || outerArea > minArea;
        // An object that lies wholly in one kind of area needs no cut. For a height of 20, a word
        // of 300 by 50 pixels with 6000 pixels inside and none outside is cut into 6000 and 9000,
        // while one with only 300 of them inside stays whole.
        if (!isTouched || innerArea >= area || outerArea >= area)
            return false;

        // Works on a copy, as the cuts below take pixels away and the object itself must stay as
        // it is for other contexts.
        const Kst::CPtr<Image::IRegion> rest = object.GetRegion()->Copy();
        // The inner part is taken first, so pixels that lie in both kinds of area go with the
        // inner piece.
        if (innerArea > minArea)
            cutOff(object, *innerRegion, *rest, container);
        if (rest->Intersects(*outerRegion))
            cutOff(object, *outerRegion, *rest, container);
        // What neither kind of area covers becomes a piece of its own, so that no pixel of the
        // object is lost.
        if (!rest->IsEmpty())
            addPiece(object, *rest, container);
        return true;
    }
    template <class T, class TContainer>
    static void cutOff(const T& object, const Image::IRegion& region, Image::IRegion& rest, TContainer& container) {
        // The piece must be made before the subtraction, which removes just these pixels from the
        // rest.
        addPiece(object, *IntersectRegions(rest, region), container);
        rest.SubtractRegion(region);
    }
    template <class T, class TContainer>
    static void addPiece(const T& object, Image::IRegion& region, TContainer& container) {
        // The rectangle is only the hull; the region set next holds the true shape, which can have
        // notches and gaps.
        const auto piece = createPiece(object, CSRect(region.GetBoundingRect()));
        piece->SetOwnRegion(&region);
        container.AddObject(piece.Ptr());
    }
};

}

// Keeps references to the area and to both sets of objects, so they must outlive the creator. The
// area rectangle is the hull of an area that need not be a rectangle itself.
CShadowSearchContextCreator::CShadowSearchContextCreator(const Image::IRegion& analysedArea,
    const Scrivo::IPageObjects& pageObjects, bool isCentredOnArea, const CShadowContextObjects& contextObjects,
    const CShadowAreaObjects& areaObjects)
    : analysedArea(analysedArea),
      areaRect(analysedArea.GetBoundingRect()),
      pageRect(pageObjects.GetExtractedObjects()->GetPageRect()),
      isCentredOnArea(isCentredOnArea),
      contextObjects(contextObjects),
      areaObjects(areaObjects) {
}

// Needs neither scores nor a text kernel. With the hull of the area as the inner area and no outer
// one added, a large word is cut only where it sticks out of the hull.
Kst::CPtrOwner<CShadowSearchContext> CShadowSearchContextCreator::CreateBaseSearchContext() const {
    Kst::CPtrOwner<CShadowSearchContext> context = createContext();
    context->InnerAreas.Add(areaRect);
    fillContainers(*context);
    return context;
}

Kst::CPtrOwner<CShadowSearchContext> CShadowSearchContextCreator::CreateSearchContext(
    const CShadowObjectScores& scores, CQuality level, const CShadowRemovedObjects& removedObjects) const {
    // A height of 0 would bring both the least size for a cut and the least overlap down to 0, so
    // objects would be cut at the slightest contact. The text kernel must exist too, since the
    // inner areas are read from it.
    Kst::Check(contextObjects.TextHeight >= 1);
    Kst::CPtrOwner<CShadowSearchContext> context = createContext();
    addRemovedAreas(removedObjects, context->OuterAreas);
    context->InnerAreas = GetInnerAreas(scores, level);
    fillContainers(*context);
    return context;
}

// Needs a text kernel. The document grows from the rectangle of the kernel over each box that
// meets it, whatever the score of the box; the scores only decide which parts count as sure.
Kst::CPtrOwner<CShadowSearchContext> CShadowSearchContextCreator::CreateKernelSearchContext(
    const CShadowObjectScores& scores, CQuality level) const {
    Kst::CPtrOwner<CShadowSearchContext> context = createContext();
    const CShadowTextKernel& kernel = *contextObjects.TextKernel;

    CSRect documentRect = kernel.Rect;
    for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes) {
        if (!box.Rect.Intersects(kernel.Rect))
            continue;
        const CSRect bounds = getBoxBounds(box);
        documentRect.UnionRect(bounds);
        const CSRect visibleBounds = IntersectRects(bounds, areaRect);
        // A box within the kernel is inner even with a low score; one that only overlaps it must
        // reach the level.
        const bool isInner = scores.Get(&box.Rect) >= level || kernel.Rect.IncludesRect(box.Rect);
        if (isInner && !visibleBounds.IsEmpty())
            context->InnerAreas.Add(visibleBounds);
    }
    // Clipped once all boxes are in, since their separators can reach out of the area. The strips
    // below rely on the document lying within it.
    documentRect.IntersectRect(areaRect);
    for (const CRectangularArea* const object : kernel.Objects) {
        if (scores.Get(&object->GetRect()) >= level)
            context->InnerAreas.Add(object->GetRect());
    }

    // A separator that crosses the edge of the document is outer as a whole, even the part within.
    for (const CBlackSeparator* const separator : areaObjects.BlackSeparators) {
        if (separator->GetRect().Intersects(documentRect) && !documentRect.IncludesRect(separator->GetRect()))
            context->OuterAreas.Add(separator->GetRect());
    }
    // Four strips cover all of the area around the document and overlap at the corners. For an
    // area of 1000 by 1400 from the origin and a document from (100, 200) to (900, 1300), they are
    // the rows 0 to 200 and 1300 to 1400 and the columns 0 to 100 and 900 to 1000.
    context->OuterAreas.Add(CSRect(areaRect.Left, areaRect.Top, areaRect.Right, documentRect.Top));
    context->OuterAreas.Add(CSRect(areaRect.Left, documentRect.Bottom, areaRect.Right, areaRect.Bottom));
    context->OuterAreas.Add(CSRect(areaRect.Left, areaRect.Top, documentRect.Left, areaRect.Bottom));
    context->OuterAreas.Add(CSRect(documentRect.Right, areaRect.Top, areaRect.Right, areaRect.Bottom));
    fillContainers(*context);
    return context;
}

Kst::CPtrOwner<CShadowSearchContext> CShadowSearchContextCreator::CreateNoiseSeparatorsSearchContext() const {
    if (contextObjects.NoiseSeparators.IsEmpty())
        return {};
    const CSRect& centredRect = isCentredOnArea ? areaRect : pageRect;
    const int centreX = (centredRect.Left + centredRect.Right) / 2;
    const int centreY = (centredRect.Top + centredRect.Bottom) / 2;
    CSRect left, right, top, bottom;
    for (const CBlackSeparator* const separator : contextObjects.NoiseSeparators) {
        const CSRect& rect = separator->GetRect();
        // The middle of a separator decides its group: vertical ones go left or right of the
        // centre, the others above or below. One exactly at the centre goes right or down.
        if (separator->IsVertical())
            ((rect.Left + rect.Right) / 2 >= centreX ? right : left).UnionRect(rect);
        else
            ((rect.Top + rect.Bottom) / 2 >= centreY ? bottom : top).UnionRect(rect);
    }

    // The innermost separator of a group sets the border, and a side without separators keeps the
    // edge of the area. With an area 1000 wide and vertical ones at 100 to 110, 130 to 140 and 950
    // to 960, the document runs from 140 to 950.
    const CSRect documentRect(left.IsEmpty() ? areaRect.Left : left.Right, top.IsEmpty() ? areaRect.Top : top.Bottom,
        right.IsEmpty() ? areaRect.Right : right.Left, bottom.IsEmpty() ? areaRect.Bottom : bottom.Top);
    // When opposite groups touch or overlap, nothing is left between them, and the caller gets
    // null.
    if (documentRect.IsEmpty())
        return {};
    Kst::CPtrOwner<CShadowSearchContext> context = createContext();
    context->OuterAreas = {left, right, top, bottom};
    context->InnerAreas.Add(documentRect);
    fillContainers(*context);
    return context;
}

// The word rectangles are passed by pointer, so the context objects must outlive each context made
// here.
Kst::CPtrOwner<CShadowSearchContext> CShadowSearchContextCreator::createContext() const {
    Kst::CPtrOwner<CShadowSearchContext> context(new CShadowSearchContext);
    context->HorizontalTextLines = contextObjects.HorizontalLines;
    context->VerticalTextLines = contextObjects.VerticalLines;
    context->TextHeight = contextObjects.TextHeight;
    context->WordRegionRects = &contextObjects.WordRegionRects;
    return context;
}

void CShadowSearchContextCreator::addRemovedAreas(
    const CShadowRemovedObjects& removedObjects, Kst::CArray<CSRect>& areas) const {
    addBorderBand(removedObjects.LeftBorder, true, areas);
    addBorderBand(removedObjects.RightBorder, false, areas);
    addBorderBand(removedObjects.TopBorder, true, areas);
    addBorderBand(removedObjects.BottomBorder, false, areas);
    appendObjectRects(removedObjects.NoiseSeparators, areas);
    for (const CHandwrittenText* const text : removedObjects.HandwrittenTexts) {
        appendObjectRects(text->WordFragments, areas);
        appendObjectRects(text->BlackSeparators, areas);
    }
    for (const CShadowPunchHypothesis* const punchHole : removedObjects.PunchHoles)
        appendObjectRects(punchHole->Objects, areas);
    const CAnotherPageTextKernel* const anotherPage = removedObjects.AnotherPageTextKernel;
    // The other page takes its columns over the full height of the area, so that what stands above
    // and below its text counts as foreign as well.
    if (anotherPage != nullptr && !anotherPage->Rect.IsEmpty())
        areas.Add(CSRect(anotherPage->Rect.Left, areaRect.Top, anotherPage->Rect.Right, areaRect.Bottom));
    for (const CInvertedZone* const zone : removedObjects.NoiseInvertedZones) {
        // A zone of free shape gives the rectangles of its shape rather than its hull, which could
        // cover parts of the document.
        if (zone->HasFreeShape())
            appendRegionRects(*zone->GetOwnRegion(), areas);
        else
            areas.Add(zone->GetRect());
    }
}

// Adds what lies between the border and the edge of the page: the left or top edge when `isNear`.
void CShadowSearchContextCreator::addBorderBand(
    const CShadowDocumentBorderHypothesis* border, bool isNear, Kst::CArray<CSRect>& areas) const {
    // A side without a border removes nothing.
    if (border == nullptr)
        return;
    // The right and bottom coordinates serve as width and height, so the page is taken to start at
    // the origin.
    const int width = pageRect.Right;
    const int height = pageRect.Bottom;
    const int edge = isNear ? 0 : border->IsVertical ? width : height;
    const Kst::CPtr<Image::IRegion> band = CreateRegion();
    // Start is the place of the border at the top or left end and End at the other, so a slanted
    // border gives a trapezium. On a page of 1000 by 1400 a right border from 940 to 960 gives the
    // corners (1000, 0), (940, 0), (960, 1400) and (1000, 1400).
    if (border->IsVertical)
        band->SetPolygon({{edge, 0}, {border->Start, 0}, {border->End, height}, {edge, height}});
    else
        band->SetPolygon({{0, edge}, {width, edge}, {width, border->End}, {0, border->Start}});
    appendRegionRects(*band, areas);
}

// Needs a text kernel. The loops must go over references, because a copy of a box or picture has
// another address and so would not find its score.
Kst::CArray<CSRect> CShadowSearchContextCreator::GetInnerAreas(
    const CShadowObjectScores& scores, CQuality level) const {
    Kst::CArray<CSRect> areas;
    const auto isSure = [&](const CSRect& rect) { return scores.Get(&rect) >= level; };
    // A table or chart that was never scored is not inner, however low the level is.
    const auto isScoredAndSure = [&](const CSRect& rect) {
        const CQuality* const score = scores.Find(&rect);
        return score != nullptr && *score >= level;
    };
    const auto addIf = [&](bool isInner, const CSRect& rect) {
        if (isInner)
            areas.Add(rect);
    };

    for (const CRectangularArea* const object : contextObjects.TextKernel->Objects)
        addIf(isSure(object->GetRect()), object->GetRect());
    // The score is that of the box itself, while the area added takes in its separators.
    for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes)
        addIf(isSure(box.Rect), getBoxBounds(box));
    for (const CSeparatorsConglomeratesSet* const set : contextObjects.SeparatorsConglomerates)
        addIf(isSure(set->GetRect()), set->GetRect());
    for (const CTableSplitLine& table : contextObjects.TableHypotheses)
        addIf(isScoredAndSure(table.Rect), table.Rect);
    for (const Kst::CPtr<CChart>& chart : contextObjects.Charts)
        addIf(isScoredAndSure(chart->GetRect()), chart->GetRect());
    for (const CPictureLikeObject& picture : contextObjects.PictureLikeObjects)
        addIf(isSure(picture.Rect), picture.Rect);
    // Only the words of a block are added, not its rectangle, so that the gaps between them are
    // not claimed for the document.
    for (const CAdditionalTextBlock* const block : contextObjects.TextBlocks) {
        if (!isSure(block->GetRect()))
            continue;
        for (const Kst::CPtr<CLineFragment>& line : block->GetLines())
            appendObjectRects(line->GetWordFragments(), areas);
    }
    for (const CLineFragment* const line : contextObjects.SureVerticalLines) {
        if (isSure(line->GetRect()))
            appendObjectRects(line->GetWordFragments(), areas);
    }
    for (const CWordFragment* const bullet : contextObjects.Bullets)
        addIf(isSure(bullet->GetRect()), bullet->GetRect());
    return areas;
}

void CShadowSearchContextCreator::fillContainers(CShadowSearchContext& context) const {
    const CObjectsCutter cutter(context);
    context.WordFragments = cutter.CutObjects<CWordFragments>(areaObjects.Words);
    context.BlackSeparators = new CBlackSeparators(areaObjects.BlackSeparators.Size());
    // Separators go in as they are, however far they reach over an area, so a long one can only be
    // kept or dropped as a whole.
    for (CBlackSeparator* const separator : areaObjects.BlackSeparators)
        context.BlackSeparators->AddObject(separator);
    context.DottedSeparators = new CDottedSeparators(areaObjects.DottedSeparators.Size());
    for (CDottedSeparator* const separator : areaObjects.DottedSeparators)
        context.DottedSeparators->AddObject(separator);
    context.InvertedZones = cutter.CutObjects<CInvertedZones>(areaObjects.InvertedZones);
}

}
