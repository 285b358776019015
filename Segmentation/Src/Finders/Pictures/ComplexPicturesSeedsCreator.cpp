/*
 * Looks in one area for things that are likely pictures: large raster components, source pictures
 * with text on them and large curves of drawings. The constructor works out the seed size and
 * whether cuts may cross pictures, and the const methods share these values, so they can be called
 * in any order. Components pass a size and text test to become seeds; their runs are then joined
 * into regions, clipped to the area and measured again. The other two searches do not depend on
 * seeds.
 */
#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"

#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <HashTable.h>
#include <ImageWrapper.h>
#include <Page.h>
#include <PageObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <RleRows.h>
#include <XTools.h>

namespace Folian {

namespace {

constexpr int MinSeedSize = 16; // points, as all lengths here
constexpr int MaxSeedSize = 64;
constexpr int MaxGapInComponent = 32;
constexpr int MaxGapBetweenComponents = 1;
constexpr int MinTextPictureSize = 100;
constexpr int PageEdgeTolerance = 1;

// A word below this quality cannot keep a component from being a seed.
constexpr CQuality MinTextQuality = 409;

}

// The last member is computed by a method that reads `extractedObjects` and `areaRect`, so these
// must stay declared before it in the class.
CComplexPicturesSeedsCreator::CComplexPicturesSeedsCreator(
    const IExtractedObjects* extractedObjects, bool isCoveringPictureAllowed, const Image::IRegion* area)
    : extractedObjects(extractedObjects),
      area(area),
      areaRect(area->GetBoundingRect()),
      seedSize(CalculateSeedSize(*extractedObjects, *area)),
      cutsMayCrossPictures(canCutsCrossPictures(isCoveringPictureAllowed)) {
}

// Defined here because the header only declares the types behind its smart pointers.
CComplexPicturesSeedsCreator::~CComplexPicturesSeedsCreator() = default;

int CComplexPicturesSeedsCreator::CalculateSeedSize(
    const IExtractedObjects& extractedObjects, const Image::IRegion& area) {
    const Kst::CRect rect = area.GetBoundingRect();
    const int resolution = extractedObjects.GetResolution();
    // At 72 dpi, where a point is a pixel, a smaller side of 90 gives 30, one of 30 is raised from
    // 10 to 16, and one of 300 is lowered from 100 to 64.
    return std::clamp(std::min(rect.Width(), rect.Height()) / 3, ConvertPointsToPixels(MinSeedSize, resolution),
        ConvertPointsToPixels(MaxSeedSize, resolution));
}

// Without source pictures there is nothing to avoid. If a covering picture is allowed and present,
// the permission extends to all pictures in the area, not just to that one.
bool CComplexPicturesSeedsCreator::canCutsCrossPictures(bool isCoveringPictureAllowed) const {
    auto pictures = extractedObjects->GetTextLayerWords().FindInRect(areaRect);
    return pictures.IsEmpty() ||
        (isCoveringPictureAllowed && std::ranges::any_of(pictures, [this](const CWordFragment* picture) {
            return picture->GetRect().IncludesRect(areaRect);
        }));
}

// Whether a good word fills a part of the rectangle as a line of text would.
bool CComplexPicturesSeedsCreator::isCrossedByTextLine(const CSRect& rect) const {
    // The braces matter: for a list std::minmax returns values, while for two temporaries it would
    // return references that dangle.
    const auto [smaller, larger] = std::minmax({rect.Width(), rect.Height()});
    auto words = extractedObjects->GetWordFragments().FindInRect(rect);
    for (const CWordFragment* word : words) {
        if (word->GetQuality() < MinTextQuality || word->GetRect().Height() > word->GetRect().Width())
            continue;
        const CSRect common = IntersectRects(word->GetRect(), rect);
        // A word counts if it takes over half of the height and a quarter of the width, or over
        // half of the longer side and a quarter of the shorter. In a rectangle of 100 by 40,
        // common parts of 30 by 25 and of 60 by 12 both do.
        const bool isLine = (common.Height() > rect.Height() / 2 && common.Width() > rect.Width() / 4) ||
            (common.Width() > larger / 2 && common.Height() > smaller / 4);
        // The bounding rectangle of a word with a free shape, such as a slanted one, can overlap
        // although the word itself does not, so its region is asked.
        if (isLine && (!word->HasFreeShape() || word->GetOwnRegion()->IntersectsRect(rect)))
            return true;
    }
    return false;
}

// The seeds are plain pointers to components of the extracted objects and must not be used after
// those are gone.
void CComplexPicturesSeedsCreator::FindSeeds(Kst::CArray<const CRasterComponent*>& seeds) const {
    seeds.DeleteAll();
    auto components = extractedObjects->GetExtraRasterComponents().FindInRect(areaRect);
    extractedObjects->GetRasterComponents().GetObjectsIntersectingRect(areaRect, components);
    for (const CRasterComponent* component : components) {
        const CSRect& rect = component->GetRect();
        const auto [smaller, larger] = std::minmax({rect.Width(), rect.Height()});
        // With a seed size of 40 a component must measure at least 20 by 30. The text test comes
        // last because it searches the words anew for each component.
        if (smaller >= seedSize / 2 && larger >= 3 * seedSize / 4 && area->IntersectsRect(rect) &&
            !isCrossedByTextLine(rect))
            seeds.Add(component);
    }
}

void CComplexPicturesSeedsCreator::FindSeedRegions(Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) const {
    Kst::Check(regions.IsEmpty());
    Kst::CArray<const CRasterComponent*> seeds;
    FindSeeds(seeds);
    // Building the region requires an image. Returning here keeps areas without seeds from needing
    // one.
    if (seeds.IsEmpty())
        return;
    buildSeedsRegion(seeds)->GetComponents(regions, false);
    // Seeds may stick out of the area, and their regions are built from whole rows of the image.
    // So each region is clipped first and then has to pass the size test of a seed again; one that
    // became empty is dropped.
    RemoveIf(regions, [this](const Kst::CPtr<Image::IRegion>& region) {
        region->Intersect(*area);
        const Kst::CRect rect = region->GetBoundingRect();
        const auto [smaller, larger] = std::minmax({rect.Width(), rect.Height()});
        return rect.IsEmpty() || smaller < seedSize / 2 || larger < 3 * seedSize / 4;
    });
}

// Joins runs of seeds in their row, over wide gaps when both belong to one component. Each reaches into the row above,
// so that rows hang together.
Kst::CPtr<Image::IRegion> CComplexPicturesSeedsCreator::buildSeedsRegion(
    const Kst::CArray<const CRasterComponent*>& seeds) const {
    const CExtendedRleImage* const extendedImage = extractedObjects->GetImage();
    Kst::Check(extendedImage != nullptr && extendedImage->GetImage() != nullptr);
    const Image::IImage& image = *extendedImage->GetImage();
    const int maxGapInComponent = ConvertPointsToPixels(MaxGapInComponent, GetImageResolution(image));
    const int maxGap = ConvertPointsToPixels(MaxGapBetweenComponents, extractedObjects->GetResolution());
    Kst::CHashTable<const CRasterComponent*, Kst::CObjectRectHash<const CRasterComponent*>> seedsSet;
    for (const CRasterComponent* seed : seeds)
        seedsSet.Add(seed);

    Kst::CArray<Kst::CRect> rects;
    const int height = image.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    // The first and last rows are left out; a rectangle starts one row above its run, which row 0
    // does not have.
    for (int y = 1; y < height - 1; y++) {
        const CRunInfo* info = extendedImage->GetData()->GetLine(y);
        const int firstInRow = rects.Size();
        const CRasterComponent* previous = nullptr;
        // The run data of a line is in the same order as its runs, so both must advance together,
        // also over runs that are no seeds.
        for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run); run++, info++) {
            if (seedsSet.Has(info->Component)) {
                // The first seed run of a row gets an endless gap, so that it starts a new
                // rectangle and never widens one of the row above.
                const int gap = rects.Size() == firstInRow ? INT_MAX : run->Start - rects.Last().Right;
                // The wide gap holds only if no run of another component lies between. In an image
                // of 72 dpi, runs [10, 30) and [50, 60) of one component become one rectangle from
                // 10 to 60, since 20 is less than 32.
                if (gap < maxGap || (info->Component == previous && gap < maxGapInComponent))
                    rects.Last().Right = run->End;
                else
                    rects.Add({run->Start, y - 1, run->End, y + 1});
            }
            previous = info->Component;
        }
        reader->ReleaseRow(y);
    }
    return CreateRegionFromRects(rects);
}

void CComplexPicturesSeedsCreator::FindTextPictureRects(CRects& rects) const {
    rects.DeleteAll();
    auto pictures = extractedObjects->GetTextLayerWords().FindInRect(areaRect);
    for (const CWordFragment* picture : pictures) {
        if (isTextPicture(picture->GetRect()))
            rects.Add(picture->GetRect());
    }
}

// Whether the rectangle is a large part of the page that no word and no inverted zone sticks out of.
bool CComplexPicturesSeedsCreator::isTextPicture(const CSRect& rect) const {
    const int resolution = extractedObjects->GetResolution();
    if (std::max(rect.Width(), rect.Height()) <= ConvertPointsToPixels(MinTextPictureSize, resolution))
        return false;
    const CSRect page = extractedObjects->GetPageRect();
    const int tolerance = ConvertPointsToPixels(PageEdgeTolerance, resolution);
    const auto isNear = [tolerance](int a, int b) { return std::abs(a - b) < tolerance; };
    // All four edges must match for a picture to be refused as the page itself; one that stays
    // away from a single edge is kept.
    if (isNear(rect.Left, page.Left) && isNear(rect.Top, page.Top) && isNear(rect.Right, page.Right) &&
        isNear(rect.Bottom, page.Bottom))
        return false;
    if (!areaRect.IncludesRect(rect) || !area->ContainsRect(rect))
        return false;
    const auto isInside = [&rect](const CRectangularArea* object) { return rect.IncludesRect(object->GetRect()); };
    auto words = extractedObjects->GetWordFragments().FindInRect(rect);
    auto zones = extractedObjects->GetInvertedZones().FindInRect(rect);
    // Without words the first test holds trivially; the last one then refuses the picture, as it
    // needs a word with a text run.
    return std::ranges::all_of(words, isInside) && std::ranges::all_of(zones, isInside) &&
        std::ranges::any_of(words, [](const CWordFragment* word) { return HasTextRun(*word); });
}

void CComplexPicturesSeedsCreator::FindCurveRects(
    const Scrivo::IPageObjects& pageObjects, Kst::CArray<Kst::CRect>& rects) const {
    rects.DeleteAll();
    auto paths = extractedObjects->GetVectorObjects().FindInRect(areaRect);
    for (const CVectorObject* path : paths) {
        Kst::CArray<CVectorPathElement> elements;
        path->GetVectorPathElements(elements);
        Kst::CPoint current;
        for (const CVectorPathElement& element : elements) {
            if (!element.IsKnown())
                continue;
            const int pointsCount = element.GetPointsCount();
            // An element does not hold its own starting point, so the rectangle begins at the end
            // of the element before.
            Kst::CRect rect(current.X, current.Y, current.X, current.Y);
            for (int i = 0; i < pointsCount; i++) {
                const Kst::CPoint& point = element.Points[i];
                rect = {std::min(rect.Left, point.X), std::min(rect.Top, point.Y), std::max(rect.Right, point.X),
                    std::max(rect.Bottom, point.Y)};
            }
            // Must also be kept for elements that are no curves, as a curve may start where a line
            // ended.
            current = element.Points[pointsCount - 1];
            if (element.IsCurve() && std::min(rect.Width(), rect.Height()) >= seedSize)
                rects.Add(rect);
        }
    }
    // The seed size is in pixels, so curves are measured before their rectangles are converted.
    for (Kst::CRect& rect : rects) {
        pageObjects.ConvertRectFromImage(rect);
        pageObjects.ConvertRectFromImageFinish(rect);
    }
}

}
