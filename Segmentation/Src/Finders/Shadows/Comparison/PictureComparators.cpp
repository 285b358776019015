#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Pictures/PictureClassifier.h"
#include "Finders/Pictures/PictureQualityCalculator.h"
#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

const Kst::rational MinEdgeToDocument(6185, 8891);
const CQualityRange<Kst::rational> ObjectShares{{89, 1061}, {323, 525}}; // of the area of a picture
const CQualityRange<Kst::rational> LooseInkShares{{6, 407}, {25, 364}}; // of the ink of its objects
const CQuality MinQualityOfCandidate = 513;

// A side of the page from which one hypothesis cuts a picture off.
class CPictureOnSideFinder {
public:
    explicit CPictureOnSideFinder(const CComparatorsCommonData& data)
        : data(data),
          extractedObjects(*data.PageObjects->GetExtractedObjects()),
          pageArea(CreateRegion(data.PageRect)) {}

    // The best picture among those that only the first hypothesis cuts off.
    CQuality Find(const CShadowHypothesis& cutter, const CShadowHypothesis& keeper) const;

private:
    const CComparatorsCommonData& data;
    const IExtractedObjects& extractedObjects;
    const Kst::CPtr<Image::IRegion> pageArea;

    CQuality findBeside(const CShortInterval& strip, bool isVertical, bool isAtBegin, int documentSize) const;
    CQuality calculatePictureQuality(const CSRect& rect) const;
};

CQuality CPictureOnSideFinder::Find(const CShadowHypothesis& cutter, const CShadowHypothesis& keeper) const {
    const CSRect& cut = cutter.FinderResult->Rect;
    const CSRect& kept = keeper.FinderResult->Rect;
    CQuality quality = CQuality::WorstQuality;
    for (const bool isVertical : {true, false}) {
        const CShortInterval page = GetExtentAcross(data.PageRect, isVertical);
        const CShortInterval cutExtent = GetExtentAcross(cut, isVertical);
        const CShortInterval keptExtent = GetExtentAcross(kept, isVertical);
        if (cutExtent.Begin > keptExtent.Begin)
            quality =
                std::max(quality, findBeside({page.Begin, cutExtent.Begin}, isVertical, true, cutExtent.Length()));
        if (cutExtent.End < keptExtent.End)
            quality = std::max(quality, findBeside({cutExtent.End, page.End}, isVertical, false, cutExtent.Length()));
    }
    return quality;
}

// Rates the picture beside the document in the strip. It ends where most edges between two shades run along the
// document.
CQuality CPictureOnSideFinder::findBeside(
    const CShortInterval& strip, bool isVertical, bool isAtBegin, int documentSize) const {
    if (strip.IsEmpty())
        return CQuality::WorstQuality;
    const auto getPart = [&](int begin, int end) {
        const CSRect& page = data.PageRect;
        return isVertical ? CSRect(begin, page.Top, end, page.Bottom) : CSRect(page.Left, begin, page.Right, end);
    };
    const CSRect rect = getPart(strip.Begin, strip.End);
    Kst::CFastArray<CSeparatorVariant, 64> edges;
    CollectSeparatorVariants(extractedObjects, rect, isVertical, {SK_Gradient}, edges);
    Kst::CArray<int> lengths;
    lengths.SetSize(strip.Length() + 1);
    for (const CSeparatorVariant& edge : edges) {
        const CSRect visibleRect = IntersectRects(edge.GetRect(), rect);
        if (visibleRect.IsEmpty())
            continue;
        const CShortInterval extent = GetExtentAcross(visibleRect, isVertical);
        lengths[extent.Begin - strip.Begin] += GetSizeAlong(edge.GetRect(), isVertical);
        lengths[extent.End - strip.Begin] -= GetSizeAlong(edge.GetRect(), isVertical);
    }
    AccumulateInPlace(lengths.GetPtr(), 0, strip.Length());
    const int position = isAtBegin ? FindLastMaxIndex(lengths.GetPtr(), 0, strip.Length())
                                   : FindMaxIndex(lengths.GetPtr(), 0, strip.Length());
    if (lengths[position] <= (documentSize * MinEdgeToDocument).Round())
        return CQuality::WorstQuality;
    const int edgePosition = strip.Begin + position;
    return calculatePictureQuality(isAtBegin ? getPart(strip.Begin, edgePosition) : getPart(edgePosition, strip.End));
}

CQuality CPictureOnSideFinder::calculatePictureQuality(const CSRect& rect) const {
    if (rect.IsEmpty())
        return CQuality::WorstQuality;
    const int textHeight = data.ContextObjects->TextHeight;
    Kst::CArray<const CWordFragment*> words;
    Kst::CArray<const CInvertedZone*> zones;
    CollectWordsAndInvertedZonesInsideRect(extractedObjects, textHeight, rect, words, zones);
    long long objectsArea = 0;
    int objectsInk = CountBlackPixelsInInvertedZones(extractedObjects, zones);
    for (const CWordFragment* const word : words) {
        objectsArea += word->GetRect().Area();
        objectsInk += word->GetRasterInfo() == nullptr ? 0 : word->GetRasterInfo()->BlackPixels;
    }
    for (const CInvertedZone* const zone : zones)
        objectsArea += zone->GetRect().Area();
    if (objectsInk == 0)
        return CQuality::WorstQuality;

    const CPictureQualityCalculator calculator(*data.PageObjects, *pageArea, textHeight);
    const int looseInk = std::max(CountPageBlackPixelsInRect(rect, extractedObjects) - objectsInk, 0);
    const CQuality quality = calculator.CalculateSizeQuality(rect) * calculator.CalculateQuality(rect, words) *
        RisingQuality(std::min(rect.Width(), rect.Height()), {3 * textHeight, 9 * textHeight}) *
        RisingQuality(Kst::rational(objectsArea, rect.Area()), ObjectShares) *
        FallingQuality(Kst::rational(looseInk, objectsInk), LooseInkShares);
    if (quality < MinQualityOfCandidate)
        return CQuality::WorstQuality;
    return quality *
        CPictureClassifier(data.PageObjects.Ptr())
            .GetPictureQuality(*CreateRegion(rect), u"Pictures.PictureDescriptive");
}

}

int CompareByPictureObjects(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const long long squaredTextHeight = GetSquaredTextHeight(data);
    return CompareMerits(pair, [&](const CShadowHypothesis& keeper, const CShadowHypothesis& cutter) {
        long long area = 0;
        for (const CPictureLikeObject& picture : data.ContextObjects->PictureLikeObjects) {
            const long long keptArea = IntersectRects(picture.Rect, keeper.FinderResult->Rect).Area();
            const long long leftArea = IntersectRects(picture.Rect, cutter.FinderResult->Rect).Area();
            area += picture.Quality.Scale(std::max(keptArea - leftArea, 0LL));
        }
        return GetScore(RisingQuality(area, {20 * squaredTextHeight, 36 * squaredTextHeight}));
    });
}

int CompareByPictureOnSide(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CPictureOnSideFinder finder(data);
    return GetScore(finder.Find(pair.Second, pair.First)) - GetScore(finder.Find(pair.First, pair.Second));
}

}
