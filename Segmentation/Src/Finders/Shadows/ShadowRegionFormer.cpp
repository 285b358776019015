/*
 * Turns the rectangle and object statuses of a shadow search into the final region of the
 * document. FindRects first chooses the cheapest cuts for rows and columns and yields a tight and
 * a wide rectangle. FormRegion takes both: it judges the left and right sides by the tight one and
 * builds the region from the wide one, calling the side cutter only when exactly one side is
 * unclean. Both steps read the same search result by reference and change nothing in it.
 */
#include "Finders/Shadows/ShadowRegionFormer.h"

#include "Finders/Shadows/ShadowObjectShapes.h"
#include "Finders/Shadows/ShadowSideCutter.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <iterator>
#include <LineFragment.h>
#include <numeric>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

const CQuality MaxDoubtfulTextQuality = 512;

// Finds the cheapest place before and behind the middle to cut the document off. A cut is cheap when it leaves little
// of the document beyond it and few foreign pixels on this side; each undecided pixel that it keeps speaks for it
// twice.
CShortInterval findCheapestCuts(const Kst::CArray<long long>& inside, const Kst::CArray<long long>& outside,
    const Kst::CArray<long long>& undecided, const CShortInterval& document) {
    const int size = inside.Size();
    Kst::Check(size > 0 && outside.Size() == size && undecided.Size() == size);
    // The clamp keeps the index valid even when the document lies partly beyond the sums.
    const int middle = std::clamp((document.Begin + document.End) / 2, 0, size - 1);
    Kst::CArray<long long> costs;
    costs.SetSize(size);
    for (int i = 0; i < size; i++) {
        // Pixels between the cut and the middle, which stay in the document. Keeping 100 foreign
        // and 30 undecided pixels costs 100 - 2 * 30 = 40, which beats a cut that loses 50 pixels
        // of the document. The value may be negative. Behind the middle its sign turns round,
        // hence the minus in the next line.
        const long long kept = outside[middle] - outside[i] - 2 * (undecided[middle] - undecided[i]);
        costs[i] = i < middle ? kept + inside[i] : inside[size - 1] - inside[i] - kept;
    }
    // Only places outside the given document are searched, so a cut can widen it but never narrow
    // it. The unary plus promotes the coordinate to int, so that both arguments have one type.
    const int begin = std::min(+document.Begin, size);
    const auto findFirst = [&] { return std::min_element(costs.begin(), costs.begin() + begin) - costs.begin(); };
    const auto findLast = [&] {
        // Searching from the far end makes the outermost of equal costs win, as the forward search
        // does on the other side.
        const auto reversed = std::make_reverse_iterator(costs.end());
        const int count = size - std::max(+document.End, 0);
        return size - 1 - (std::min_element(reversed, reversed + count) - reversed);
    };
    // A side that already reaches the end of the sums has nothing to search and stays as it is.
    // The end is exclusive, hence the added one.
    return CShortInterval(begin > 0 ? static_cast<int>(findFirst()) : document.Begin,
        document.End < size ? static_cast<int>(findLast()) + 1 : document.End);
}

}

// The area, context and result are kept by reference, so they must outlive the former, and later
// changes to the result are seen by the methods.
CShadowRegionFormer::CShadowRegionFormer(const Image::IRegion& analysedArea, const Scrivo::IPageObjects& pageObjects,
    const CShadowSearchContext& context, const CShadowFinderResult& result)
    : analysedArea(analysedArea),
      context(context),
      result(result),
      pageRect(pageObjects.GetExtractedObjects()->GetPageRect()),
      resolution(pageObjects.GetExtractedObjects()->GetResolution()) {
    Kst::Check(context.TextHeight >= 1);
}

// Rows and columns are cut independently, both starting from the rectangle of the result. The
// output arguments are written only on success, so they keep their old values when either
// rectangle is empty.
bool CShadowRegionFormer::FindRects(CSRect& tightRect, CSRect& wideRect) const {
    const CCuts rows = findBorderCuts(true);
    const CCuts columns = findBorderCuts(false);
    const CSRect areaRect(analysedArea.GetBoundingRect());
    const auto getRect = [&](const CShortInterval& x, const CShortInterval& y) {
        return IntersectRects(CSRect(x.Begin, y.Begin, x.End, y.End), areaRect);
    };
    const CSRect newTightRect = getRect(columns.Tight, rows.Tight);
    const CSRect newWideRect = getRect(columns.Wide, rows.Wide);
    if (newTightRect.IsEmpty() || newWideRect.IsEmpty())
        return false;
    tightRect = newTightRect;
    wideRect = newWideRect;
    return true;
}

CShadowRegionFormer::CCuts CShadowRegionFormer::findBorderCuts(bool isByRows) const {
    const CSRect& rect = result.Rect;
    // The band spans the whole page in the direction of the search but only the document across
    // it, so objects beside the document do not affect the costs.
    const CSRect band = isByRows ? CSRect(rect.Left, pageRect.Top, rect.Right, pageRect.Bottom)
                                 : CSRect(pageRect.Left, rect.Top, pageRect.Right, rect.Bottom);
    Kst::CArray<long long> inside, outside, undecided;
    buildStatusSums(band, SOS_Inside, isByRows, inside);
    buildStatusSums(band, SOS_Outside, isByRows, outside);
    buildStatusSums(band, SOS_Undecided, isByRows, undecided);
    const auto getInterval = [&](const CSRect& r) {
        return isByRows ? CShortInterval(r.Top, r.Bottom) : CShortInterval(r.Left, r.Right);
    };
    const CShortInterval cuts = findCheapestCuts(inside, outside, undecided, getInterval(rect));

    CSRect objectsRect = getDocumentObjectsRect();
    // Reads objectsRect by reference, so the same call gives the wide limits once the rectangle
    // has been inflated. With a cut at 50, objects from 100 and a text height of 20, the tight
    // interval begins at 100 and the wide one at 80.
    const auto limitCuts = [&] {
        const CShortInterval objects = getInterval(objectsRect);
        return CShortInterval(std::max(cuts.Begin, objects.Begin), std::min(cuts.End, objects.End));
    };
    const CShortInterval tight = limitCuts();
    objectsRect.InflateRect(context.TextHeight, context.TextHeight);
    return {tight, limitCuts()};
}

// The pixels of the objects of one status in all rows, or columns, up to each. Many large ones may lie on each other.
void CShadowRegionFormer::buildStatusSums(
    const CSRect& band, TShadowObjectStatus status, bool isByRows, Kst::CArray<long long>& sums) const {
    // One element more than there are rows, because a rectangle that ends at the edge of the page
    // writes its closing mark there. Positions are used directly as indexes, so the page has to
    // start at zero.
    sums.SetSize((isByRows ? pageRect.Height() : pageRect.Width()) + 1);
    const auto addRect = [&](const CSRect& rect) {
        const CSRect clipped = IntersectRects(rect, band);
        const int extent = isByRows ? clipped.Width() : clipped.Height();
        // Only the change at each end is stored, so the cost does not depend on the length of the
        // rectangle. One 10 wide in rows 2 to 4 puts 10 at row 2 and -10 at row 5; the first sum
        // gives 10 in each of its rows, the second 10, 20 and 30.
        sums[isByRows ? clipped.Top : clipped.Left] += extent;
        sums[isByRows ? clipped.Bottom : clipped.Right] -= extent;
    };
    const CShadowObjectShapes shapes(context);
    const auto addObjects = [&](const auto& objects) {
        for (const auto* const object : objects) {
            const TShadowObjectStatus* const objectStatus = result.Statuses.Find(object);
            if (objectStatus != nullptr && *objectStatus == status && object->GetRect().Intersects(band))
                shapes.ForEachRect(*object, addRect);
        }
    };
    for (const CWordFragment* const word : *context.WordFragments) {
        const TShadowObjectStatus* const wordStatus = result.Statuses.Find(word);
        const CSRect& rect = word->GetRect();
        // Foreign specks smaller than a third of the text height do not count against a cut. With
        // a height of 30, a mark of 9 pixels is ignored and one of 10 counts.
        const bool isSpeck = status == SOS_Outside && std::max(rect.Width(), rect.Height()) * 3 < context.TextHeight;
        if (wordStatus != nullptr && *wordStatus == status && !isSpeck && rect.Intersects(band))
            shapes.ForEachRect(*word, addRect);
    }
    addObjects(*context.BlackSeparators);
    addObjects(*context.DottedSeparators);
    addObjects(*context.InvertedZones);

    std::partial_sum(sums.begin(), sums.end(), sums.begin()); // pixels of each row
    sums.DeleteLast();
    std::partial_sum(sums.begin(), sums.end(), sums.begin());
}

CSRect CShadowRegionFormer::getDocumentObjectsRect() const {
    CSRect rect = result.Rect;
    for (const auto& [object, status] : result.Statuses) {
        // Tests against the original rectangle and not the growing one, so an object cannot draw
        // in others that only it touches. Undecided objects count as well.
        if (status != SOS_Outside && object->GetRect().Intersects(result.Rect))
            rect.UnionRect(object->GetRect());
    }
    return rect;
}

Kst::CPtr<Image::IRegion> CShadowRegionFormer::FormRegion(const CSRect& tightRect, const CSRect& wideRect) const {
    const bool isLeftClean = isSideClean(true, tightRect);
    // When both sides are clean, or neither is, a plain rectangle is used.
    if (isLeftClean == isSideClean(false, tightRect))
        return CreateRegion(wideRect);
    const CShadowSideCutter cutter(analysedArea, context, result, resolution);
    // Adding the inner areas back ensures that the side cut cannot take them away.
    return UniteRegions(*cutter.Cut(!isLeftClean, wideRect), *CreateRegionFromRects(context.InnerAreas));
}

// Does the text at one side of the document end before the objects that were left out?
bool CShadowRegionFormer::isSideClean(bool isLeft, const CSRect& rect) const {
    Kst::CFastArray<const CLineFragment*, 64> lines;
    CSRect textRect;
    for (const CLineFragments* const container : {context.HorizontalTextLines.Ptr(), context.VerticalTextLines.Ptr()}) {
        for (const CLineFragment* const line : *container) {
            if (!result.Rect.IncludesRect(line->GetRect()) || line->GetTextQuality() <= MaxDoubtfulTextQuality)
                continue;
            lines.Add(line);
            textRect.UnionRect(line->GetRect());
        }
    }

    // A tenth of the document's width serves both as the tolerance for lines that begin or end at
    // this side and as the width of the strip examined.
    const int width = result.Rect.Width() / 10;
    CSRect strip;
    for (const CLineFragment* const line : lines) {
        const CSRect& lineRect = line->GetRect();
        const int distance = isLeft ? lineRect.Left - textRect.Left : lineRect.Right - textRect.Right;
        if (std::abs(distance) <= width)
            strip.UnionRect(lineRect);
    }
    if (strip.Width() > width)
        strip = isLeft ? CSRect(strip.Left, strip.Top, strip.Left + width, strip.Bottom)
                       : CSRect(strip.Right - width, strip.Top, strip.Right, strip.Bottom);

    const CSRect window = isLeft
        ? CSRect(std::max(0, +rect.Left), strip.Top, std::min(+pageRect.Right, rect.Left + width), strip.Bottom)
        : CSRect(std::max(0, rect.Right - width), strip.Top, std::min(pageRect.Right, rect.Right), strip.Bottom);
    // No common place means that there is no good text at this edge to be disturbed, so the side
    // counts as clean.
    const CSRect place = IntersectRects(strip, window);
    if (place.IsEmpty())
        return true;

    // The area of two squares of text height, 800 pixels for a height of 20. Less text than this
    // is too little to judge by, and no more foreign ink than this is tolerated.
    const long long maxArea = 2LL * context.TextHeight * context.TextHeight;
    long long textArea = 0;
    for (const CLineFragment* const line : lines)
        textArea += IntersectRects(line->GetRect(), place).Area();
    if (textArea <= maxArea)
        return true;
    long long foreignArea = 0;
    for (const CWordFragment* const word : *context.WordFragments) {
        const CSRect& wordRect = word->GetRect();
        // Only words that stick out beyond the text on the outer side can be foreign matter
        // running into it.
        const bool isReachingOut = isLeft ? wordRect.Left < strip.Left : wordRect.Right > strip.Right;
        if (isReachingOut && result.Statuses.Get(word) == SOS_Outside && !isMostlyInside(*word, rect))
            foreignArea += IntersectRects(wordRect, place).Area();
    }
    return foreignArea <= maxArea;
}

bool CShadowRegionFormer::isMostlyInside(const CWordFragment& word, const CSRect& rect) const {
    // A free shape may fill little of its box, so its own area is the measure. Exactly half inside
    // is not enough.
    const long long area = word.HasFreeShape() ? word.GetOwnRegion()->GetArea() : word.GetRect().Area();
    return 2 * GetObjectAreaInRect(word, rect) > area;
}

}
