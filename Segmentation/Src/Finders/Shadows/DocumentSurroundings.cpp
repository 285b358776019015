#include "Finders/Shadows/DocumentSurroundings.h"
#include "Finders/Shadows/ShadowContextObjects.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int EdgeWidth = 3; // points

// Text heights by which things may stand out at the sides.
constexpr int MaxRuleDistance = 1;
constexpr int MaxPictureDistance = 3;

class CSurroundings {
public:
    CSurroundings(
        const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects, const CSRect& textRect)
        : contextObjects(contextObjects), textRect(textRect) {
        const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
        innerRect = extractedObjects.GetPageRect();
        const int edgeWidth = ConvertPointsToPixels(EdgeWidth, extractedObjects.GetResolution());
        innerRect.InflateRect(-edgeWidth - CalculateLean(pageObjects.GetSkewAngle(), innerRect.Height()),
            -edgeWidth - CalculateLean(pageObjects.GetSkewAngle(), innerRect.Width()));
        for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
            if (isDrawing(*word) && !innerRect.IncludesRect(word->GetRect()))
                darkEdges.Add(word->GetRegion());
        }
        for (const CBlackSeparators* const separators :
            {&extractedObjects.GetHorzBlackSeparators(), &extractedObjects.GetVertBlackSeparators()}) {
            for (const CBlackSeparator* const separator : *separators)
                add(separator->GetRect(), MaxRuleDistance);
        }
        for (const Kst::CPtr<Image::IRegion>& picture : contextObjects.RegionsB)
            add(CSRect(picture->GetBoundingRect()), MaxPictureDistance);
        for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
            if (isDrawing(*word))
                add(word->GetRect(), MaxPictureDistance);
        }
    }

    const Kst::CArray<CSRect>& GetRects() const { return rects; }

private:
    const CShadowContextObjects& contextObjects;
    const CSRect textRect;
    CSRect innerRect; // of the page, without its edge
    Kst::CArray<Kst::CPtr<Image::IRegion>> darkEdges;
    Kst::CArray<CSRect> rects;

    static bool isDrawing(const CWordFragment& word) { return word.GetQuality() == CQuality::WorstQuality; }

    void add(const CSRect& rect, int maxDistance) {
        const int distance = maxDistance * contextObjects.TextHeight;
        const bool isInColumns = rect.Left >= textRect.Left - distance && rect.Right <= textRect.Right + distance;
        if (isInColumns && innerRect.IncludesRect(rect) &&
            !rect.Intersects(contextObjects.AnotherPageTextKernel->Rect) && !isFringe(rect))
            rects.Add(rect);
    }

    // Grains of a dark edge lie close to it.
    bool isFringe(const CSRect& rect) const {
        CSRect widened = rect;
        widened.InflateRect(contextObjects.TextHeight, contextObjects.TextHeight);
        return std::any_of(darkEdges.begin(), darkEdges.end(),
            [&widened](const Kst::CPtr<Image::IRegion>& edge) { return edge->IntersectsRect(widened); });
    }
};

}

void AddSurroundings(
    const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects, Image::IRegion& document) {
    const CSRect textRect(document.GetBoundingRect());
    const CSurroundings surroundings(pageObjects, contextObjects, textRect);
    CSRect rect = textRect;
    for (const CSRect& thing : surroundings.GetRects()) {
        rect.UnionRect(thing);
        document.UniteRect(thing);
    }
    Kst::CArray<CSRect> strips;
    GetUncoveredRectParts(textRect, rect, strips);
    for (const CSRect& strip : strips)
        document.UniteRect(strip);
}

}
