/*
 * Grows the region of the document from its text to the rules, drawings and pictures around it.
 * The constructor of the helper class does the sorting: it first splits drawings that reach the
 * edge of the page into pictures and dark edges, then checks separators, picture regions and
 * drawings against the text columns, the sheet, the facing page and those dark edges. The entry
 * point unites what is left with the document and fills the space between it and the text.
 */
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

// What tells a picture that runs off the page from a dark edge.
constexpr int MinPhotoSide = 10; // text heights
constexpr int MinDrawingSide = 5;
const Kst::rational MaxDrawingInkAtEdge(1, 4);
const Kst::rational MinPhotoFilling(3, 4); // of its rectangle
const Kst::rational MaxPhotoInk(7, 8);

class CSurroundings {
public:
    CSurroundings(const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects,
        const Image::IRegion& sheet, const CSRect& textRect)
        : contextObjects(contextObjects), sheet(sheet), textRect(textRect) {
        const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
        innerRect = extractedObjects.GetPageRect();
        const int edgeWidth = ConvertPointsToPixels(EdgeWidth, extractedObjects.GetResolution());
        // Negative values shrink the rectangle. A leaning side drifts sideways in proportion to
        // the height of the page, so the horizontal margin takes its lean from the height and the
        // vertical one from the width.
        innerRect.InflateRect(-edgeWidth - CalculateLean(pageObjects.GetSkewAngle(), innerRect.Height()),
            -edgeWidth - CalculateLean(pageObjects.GetSkewAngle(), innerRect.Width()));
        // This pass has to be complete before the first call of add, which compares each thing
        // with the dark edges.
        for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
            if (!isDrawing(*word) || innerRect.IncludesRect(word->GetRect()))
                continue;
            if (isPicture(*word, extractedObjects))
                pictures.Add(word->GetRect());
            else
                darkEdges.Add(word->GetRegion());
        }
        for (const CBlackSeparators* const separators :
            {&extractedObjects.GetHorzBlackSeparators(), &extractedObjects.GetVertBlackSeparators()}) {
            for (const CBlackSeparator* const separator : *separators)
                add(separator->GetRect(), MaxRuleDistance);
        }
        for (const Kst::CPtr<Image::IRegion>& picture : contextObjects.PictureRegions)
            add(CSRect(picture->GetBoundingRect()), MaxPictureDistance);
        // The same drawings once more, now for those inside: add turns away what innerRect does
        // not include, so no drawing gets into both lists.
        for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
            if (isDrawing(*word))
                add(word->GetRect(), MaxPictureDistance);
        }
    }

    const Kst::CArray<CSRect>& GetRects() const { return rects; }
    // Above or below the text, up to the edge of the page.
    const Kst::CArray<CSRect>& GetPictures() const { return pictures; }

private:
    const CShadowContextObjects& contextObjects;
    const Image::IRegion& sheet;
    const CSRect textRect;
    CSRect innerRect; // of the page, without its edge
    // Regions, not rectangles: an edge that runs around the page has a bounding rectangle that
    // covers the text as well.
    Kst::CArray<Kst::CPtr<Image::IRegion>> darkEdges;
    Kst::CArray<CSRect> rects;
    Kst::CArray<CSRect> pictures;

    static bool isDrawing(const CWordFragment& word) { return word.GetQuality() == CQuality::WorstQuality; }

    // Large, and above or below the text: one on the facing page stands beside it.
    bool isPicture(const CWordFragment& drawing, const IExtractedObjects& extractedObjects) const {
        const CSRect& rect = drawing.GetRect();
        // Negative if the drawing lies wholly beside the columns, which fails the test below. For
        // columns from 200 to 1000, a drawing from 100 to 500 has 300 of its 400 pixels in them
        // and passes.
        const int widthInColumns = std::min(rect.Right, textRect.Right) - std::max(rect.Left, textRect.Left);
        const int side = std::min(rect.Width(), rect.Height());
        return 2 * widthInColumns >= rect.Width() &&
            ((side >= MinPhotoSide * contextObjects.TextHeight && isPhoto(drawing, extractedObjects)) ||
                (side >= MinDrawingSide * contextObjects.TextHeight && areStrokes(rect, extractedObjects)));
    }

    // A photo has light parts, and is compact.
    static bool isPhoto(const CWordFragment& drawing, const IExtractedObjects& extractedObjects) {
        const CSRect& rect = drawing.GetRect();
        // The first share rules out thin frames, the second nearly solid black. In 400 by 300
        // pixels the region must take at least 90000 and black pixels at most 105000.
        return Kst::rational(drawing.GetRegion()->GetArea(), rect.Area()) >= MinPhotoFilling &&
            Kst::rational(CountPageBlackPixelsInRect(rect, extractedObjects), rect.Area()) <= MaxPhotoInk;
    }

    // Do only some thin lines of a drawing lead over the edge, with white between them?
    bool areStrokes(const CSRect& drawing, const IExtractedObjects& extractedObjects) const {
        Kst::CArray<CSRect> strips;
        // The strips are the parts of the drawing beyond innerRect. One that is too dark fails the
        // drawing: 200 by 10 pixels may hold 500 black ones.
        GetUncoveredRectParts(innerRect, drawing, strips);
        return std::ranges::all_of(strips, [&extractedObjects](const CSRect& strip) {
            return CountPageBlackPixelsInRect(strip, extractedObjects) <= MaxDrawingInkAtEdge * strip.Area();
        });
    }

    void add(const CSRect& rect, int maxDistance) {
        const int distance = maxDistance * contextObjects.TextHeight;
        // Limits the sides alone, not the distance above or below. With text from 200 and a text
        // height of 30, a rule may begin at 170 and a picture at 110.
        const bool isInColumns = rect.Left >= textRect.Left - distance && rect.Right <= textRect.Right + distance;
        if (isInColumns && innerRect.IncludesRect(rect) && sheet.ContainsRect(rect) &&
            !rect.Intersects(contextObjects.AnotherPageTextKernel->Rect) && !isFringe(rect))
            rects.Add(rect);
    }

    // Grains of a dark edge lie close to it.
    bool isFringe(const CSRect& rect) const {
        const CSRect widened = InflatedRect(rect, contextObjects.TextHeight);
        return std::ranges::any_of(
            darkEdges, [&widened](const Kst::CPtr<Image::IRegion>& edge) { return edge->IntersectsRect(widened); });
    }
};

}

void AddSurroundings(const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects,
    const Image::IRegion& sheet, Image::IRegion& document) {
    const CSRect textRect(document.GetBoundingRect());
    const CSurroundings surroundings(pageObjects, contextObjects, sheet, textRect);
    CSRect rect = textRect;
    for (const CSRect& thing : surroundings.GetRects()) {
        rect.UnionRect(thing);
        document.UniteRect(thing);
    }
    // The margins beside the text stay as they are.
    for (const CSRect& picture : surroundings.GetPictures()) {
        // Clamped to the width reached so far, so the other things must be joined first. With a
        // rectangle from 200 to 1000, a picture from 0 to 900 leaves the left side at 200.
        // isPicture demands overlap with the columns, so the clamped rectangle does not turn
        // inside out.
        rect.UnionRect(CSRect(
            std::max(picture.Left, rect.Left), picture.Top, std::min(picture.Right, rect.Right), picture.Bottom));
        document.UniteRect(picture);
    }
    Kst::CArray<CSRect> strips;
    // The strips cover the grown rectangle except for textRect, so this step leaves the outline of
    // the document inside the text as it was.
    GetUncoveredRectParts(textRect, rect, strips);
    for (const CSRect& strip : strips)
        document.UniteRect(strip);
}

}
