// Frames of black and gradient separators come first, in several ways; what one way has found the next ones don't see.
// Then come frames around large marks and pictures, of gradient separators or white space. All are rated, and of those
// that cover much the same place the best one stays.

#include "Finders/Shadows/PictureLikeObjectsExtractor.h"

#include "Finders/Pictures/PictureBuilder.h"
#include "Finders/Pictures/PicturesFinderByCornersGraph.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Shadows/PictureLikeObjectQualityCalculator.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <SeparatorsCorner.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

constexpr int BlackSeparatorsDistance = 15; // points
constexpr int GradientSeparatorsDistance = 10; // points
constexpr int MinLargeComponentSide = 5; // text heights
const Kst::rational MinPerimeterCoverage = Kst::rational::FromDouble(0.5417958783761674);
const Kst::rational MinWhiteMargin = Kst::rational::FromDouble(0.4986754026676548); // text heights
const CQuality MinQuality = 102;
const CQuality MinSurePictureQuality = 716;
const CQuality MinSureLineQuality = 716;

}

CPictureLikeObjectsExtractor::CPictureLikeObjectsExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, const CShadowContextObjects& contextObjects)
    : area(area),
      areaRect(area->GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*pageObjects->GetExtractedObjects()),
      contextObjects(contextObjects),
      textHeight(contextObjects.TextHeight) {
    Kst::Check(textHeight >= 1);
}

void CPictureLikeObjectsExtractor::Extract(CObjects& objects, CRegions& freeRegions, CRegions& allRegions) {
    usedSeparators.DeleteAll();
    for (const bool areBuiltFromCorners : {false, true}) {
        for (const bool isGradient : {true, false})
            buildSeparatorsBoxes(isGradient, areBuiltFromCorners, objects);
    }
    findFrames(true, objects);
    findFrames(false, objects);
    findFramedCorners(objects);

    CRects components;
    for (const CRasterComponent* const component : extractedObjects.GetExtraRasterComponents()) {
        const CSRect& rect = component->GetRect();
        if (std::min(rect.Width(), rect.Height()) >= MinLargeComponentSide * textHeight &&
            areaRect.IncludesRect(rect) && area->ContainsRect(rect))
            components.Add(rect);
    }
    CRects pictures;
    buildPictures(pictures, allRegions);
    buildBoxesAround(components, false, objects);
    buildBoxesAround(pictures, true, objects);
    for (const CRects* const rects : {&pictures, &components}) {
        for (const CSRect& rect : *rects) {
            if (isIsolated(rect))
                objects.Add({rect, PLS_Surroundings, {}});
        }
    }
    rateObjects(objects);
    collectFreeRegions(allRegions, freeRegions);
}

// Collects the separators that no box has yet.
CPictureLikeObjectsExtractor::CSeparators CPictureLikeObjectsExtractor::collectSeparators(
    bool isGradient, bool isVertical, const CSRect& rect) const {
    CSeparators separators;
    CollectSeparatorVariants(extractedObjects, rect, isVertical, {isGradient ? SK_Gradient : SK_Black}, separators);
    RemoveIf(separators, [this](const CSeparatorVariant& separator) {
        const bool isInArea = areaRect.IncludesRect(separator.GetRect()) &&
            (separator.IsBlack() ? IsObjectInsideRegion(*separator.GetBlackSeparator(), *area)
                                 : area->ContainsRect(separator.GetRect()));
        return !isInArea || usedSeparators.Has(separator.GetRectangularArea());
    });
    return separators;
}

void CPictureLikeObjectsExtractor::buildSeparatorsBoxes(bool isGradient, bool areBuiltFromCorners, CObjects& objects) {
    CSeparatorsBoxesBuilder builder(area.Ptr(), extractedObjects.GetResolution(), {}, {});
    for (const bool isVertical : {false, true}) {
        for (const CSeparatorVariant& separator : collectSeparators(isGradient, isVertical, areaRect))
            builder.AddSeparatorVariant(separator);
    }
    builder.GetParams().SetSeparatorsDistance(isGradient ? GradientSeparatorsDistance : BlackSeparatorsDistance);
    builder.GetParams().SetOpenBoxesAllowed(true);
    builder.GetParams().SetBuiltFromCorners(areBuiltFromCorners);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);

    const TPictureLikeObjectSource source = areBuiltFromCorners ? (isGradient ? PLS_GradientCorners : PLS_BlackCorners)
                                                                : (isGradient ? PLS_GradientSides : PLS_BlackSides);
    for (const CSeparatorsBox& box : boxes) {
        objects.Add({box.Rect, source, {}});
        for (const CSeparatorsBoxSide* const side :
            {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
            for (const CSeparatorVariant& separator : side->Separators)
                usedSeparators.Add(separator.GetRectangularArea());
        }
    }
}

void CPictureLikeObjectsExtractor::findFrames(bool isGradient, CObjects& objects) const {
    const CSeparators vertSeparators = collectSeparators(isGradient, true, areaRect);
    const CSeparators horzSeparators = collectSeparators(isGradient, false, areaRect);
    CRects frames;
    CPicturesFinderByCornersGraph(*pageObjects, *area, textHeight, vertSeparators, horzSeparators).FindPictures(frames);
    for (const CSRect& frame : frames)
        objects.Add({frame, isGradient ? PLS_GradientFrame : PLS_BlackFrame, {}});
}

// Finds large marks whose edges show at one corner only.
void CPictureLikeObjectsExtractor::findFramedCorners(CObjects& objects) const {
    const int margin = ConvertPointsToPixels(1, extractedObjects.GetResolution());
    Kst::CPointerArray<CSeparatorsCorner> corners;
    CSeparatorsCornersBuilder(
        collectSeparators(true, false, areaRect), collectSeparators(true, true, areaRect), textHeight)
        .BuildCorners(corners);
    for (const CSeparatorsCorner* const corner : corners) {
        const CSRect separatorsRect = corner->GetSeparatorsRect();
        const CSRect cornerRect = InflatedRect(corner->GetRect(), margin);
        auto components = extractedObjects.GetExtraRasterComponents().FindInRect(separatorsRect);
        CSRect rect;
        for (const CRasterComponent* const component : components) {
            const CSRect& componentRect = component->GetRect();
            const bool isAcross = (componentRect.Top <= cornerRect.Top && componentRect.Bottom >= cornerRect.Bottom) ||
                (componentRect.Left <= cornerRect.Left && componentRect.Right >= cornerRect.Right);
            if (!isAcross && IntersectRects(componentRect, separatorsRect).Area() > separatorsRect.Area() / 10)
                rect.UnionRect(componentRect);
        }
        if (!rect.IsEmpty() && CalculateVertGap(rect, corner->GetHorzSeparator().GetRect()) <= margin &&
            CalculateHorzGap(rect, corner->GetVertSeparator().GetRect()) <= margin)
            objects.Add({rect, PLS_OneCorner, {}});
    }
}

void CPictureLikeObjectsExtractor::buildPictures(CRects& rects, CRegions& regions) const {
    auto foundLines = contextObjects.HorizontalLines->FindInRect<CLineFragment>(areaRect);
    contextObjects.VerticalLines->GetObjectsIntersectingRect(areaRect, foundLines);
    Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    for (CLineFragment* const line : foundLines)
        lines.Add(line);
    CPictureBuilder builder(area.Ptr(), pageObjects.Ptr(), lines, {});
    builder.Params.SeedFromRasterComponents = true;
    builder.Params.CoverByWords = false;
    builder.Params.CoverByVertWords = false;
    builder.Params.Reexamine = false;
    builder.Params.PictureMaterialQuality =
        IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind()) ? 257 : 850;
    Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>> pictures;
    builder.Build(pictures);
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : pictures) {
        rects.Add(picture->GetRect());
        regions.Add(picture->GetPictureRect().Region->Copy());
    }
}

void CPictureLikeObjectsExtractor::buildBoxesAround(const CRects& rects, bool arePictures, CObjects& objects) const {
    CSeparatorsBoxCreatorByRect creator(pageObjects.Ptr(), textHeight);
    creator.SetMinPerimeterCoverage(MinPerimeterCoverage);
    creator.SetAlongSearchDistance(arePictures ? -1 : textHeight);
    creator.SetMaxBorderSides(4);
    creator.SetSeparatorKinds(false, false, true);
    for (const CSRect& rect : rects) {
        const CSRect searchRect = InflatedRect(rect, textHeight);
        const CSeparators horzSeparators = collectSeparators(true, false, searchRect);
        if (horzSeparators.IsEmpty())
            continue;
        const CSeparators vertSeparators = collectSeparators(true, true, searchRect);
        CSeparatorsBox box;
        if (!vertSeparators.IsEmpty() && creator.CreateBox(rect, horzSeparators, vertSeparators, box))
            objects.Add({arePictures ? rect : box.Rect, PLS_Surroundings, {}});
    }
}

// Whether there is white space or the edge of the page at all sides.
bool CPictureLikeObjectsExtractor::isIsolated(const CSRect& rect) const {
    const CSRect pageRect = extractedObjects.GetPageRect();
    const int inkLimit = 5 * textHeight * textHeight;
    const int minMargin = (textHeight * MinWhiteMargin).Round();
    const auto isAtEdge = [this](int side, int edge) { return std::abs(side - edge) < textHeight / 2; };
    const auto hasHorzMargin = [&](bool isToLeft) {
        return MeasureHorizontalWhiteMargin(rect, inkLimit, extractedObjects, textHeight, isToLeft) >= minMargin;
    };
    const auto hasVertMargin = [&](bool isUpward) {
        return MeasureVerticalWhiteMargin(rect, inkLimit, extractedObjects, textHeight, isUpward) >= minMargin;
    };
    return (isAtEdge(rect.Left, pageRect.Left) || hasHorzMargin(true)) &&
        (isAtEdge(rect.Right, pageRect.Right) || hasHorzMargin(false)) &&
        (isAtEdge(rect.Top, pageRect.Top) || hasVertMargin(true)) &&
        (isAtEdge(rect.Bottom, pageRect.Bottom) || hasVertMargin(false));
}

void CPictureLikeObjectsExtractor::rateObjects(CObjects& objects) const {
    objects.QuickSort(
        [](const CPictureLikeObject& a, const CPictureLikeObject& b) { return a.Rect.Area() > b.Rect.Area(); });
    const CPictureLikeObjectQualityCalculator calculator(*area, *pageObjects, contextObjects);
    for (CPictureLikeObject* object = objects.begin(); object != objects.end(); object++) {
        const bool isInPicture = std::any_of(objects.begin(), object, [object](const CPictureLikeObject& larger) {
            return larger.Quality >= MinSurePictureQuality && larger.Rect.IncludesRect(object->Rect);
        });
        object->Quality = isInPicture ? CQuality::WorstQuality : calculator.CalculateQuality(*object, MinQuality);
    }
    RemoveIf(objects, [](const CPictureLikeObject& object) { return object.Quality < MinQuality; });
    objects.QuickSort([](const CPictureLikeObject& a, const CPictureLikeObject& b) { return a.Quality > b.Quality; });
    for (int i = 0; i < objects.Size(); i++) {
        const CSRect rect = objects[i].Rect;
        for (int j = objects.Size() - 1; j > i; j--) {
            if (IntersectRects(rect, objects[j].Rect).Area() > 8 * rect.Area() / 10)
                objects.DeleteAt(j);
        }
    }
}

void CPictureLikeObjectsExtractor::collectFreeRegions(const CRegions& regions, CRegions& freeRegions) const {
    auto lines = contextObjects.HorizontalLines->FindInRect(areaRect);
    contextObjects.VerticalLines->GetObjectsIntersectingRect(areaRect, lines);
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        if (std::ranges::none_of(lines, [&](const CLineFragment* line) {
                return line->GetTextQuality() >= MinSureLineQuality && region->IntersectsRect(line->GetRect());
            }))
            freeRegions.Add(region);
    }
}

}
