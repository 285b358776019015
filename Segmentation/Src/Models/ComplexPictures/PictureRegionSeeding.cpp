#include "Models/ComplexPictures/PictureRegionSeeding.h"

#include "Models/ComplexPictures/PictureAreaText.h"
#include "Models/ComplexPictures/PictureFraming.h"
#include <algorithm>
#include <ObjectFactory.h>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxRasterComponents = 8192;
constexpr int XPictureTolerance = 2; // pixels
const CQuality MinWordQuality = 204;

bool overlaps(const CRegionObject& object, const CSRect& rect) {
    return DoRectsOverlap(object.GetRect(), rect) &&
        (!object.HasFreeShape() || object.GetOwnRegion()->IntersectsRect(rect));
}

}

void AddPictureFrame(const CPictureFraming& framing, const CPictureRegion& picture, Kst::CArray<Kst::CRect>& rects) {
    Kst::CArray<CSRect> images;
    for (const CWordFragment* image : picture.XPictures)
        images.Add(image->GetRect());
    framing.AddFrame(images, rects);
}

void CPictureRegionSeeding::SeedAsOutline(const Image::IRegion& seed, CPictureRegion& picture) const {
    picture.XPictures.DeleteAll();
    Kst::CArray<Kst::CRect> rects;
    seed.GetRects(rects);
    AddPictureFrame(framing, picture, rects);
    picture.SetRegion(CreateRegionFromRects(rects));
}

void CPictureRegionSeeding::ClipToArea(const Image::IRegion& seed, CPictureRegion& picture) const {
    if (page.Area.ContainsRegion(*picture.Region))
        return;
    picture.Region->Intersect(page.Area);
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    picture.Region->GetComponents(parts, false);
    const auto part = std::ranges::find_if(
        parts, [&](const Kst::CPtr<Image::IRegion>& region) { return parts.Size() == 1 || region->Intersects(seed); });
    Kst::Check(part != parts.end());
    picture.SetRegion(*part);
}

// In an image of the source document

bool CPictureRegionSeeding::SeedInXPicture(const Image::IRegion& seed, CPictureRegion& picture) const {
    if (page.PageObjects.GetTextLayer() == nullptr)
        return false;
    const CSRect seedRect(seed.GetBoundingRect());
    const Kst::CArray<CWordFragment*> images = FindObjects(page.Objects.GetTextLayerWords(), seedRect);
    const auto image = std::ranges::find_if(images, [&](const CWordFragment* found) {
        return GetWidenedRect(found->GetRect(), XPictureTolerance).IncludesRect(seedRect) && page.IsInArea(*found);
    });
    if (image == images.end() ||
        (!(*image)->IsXPicture() && (*image)->GetRect().Area() > page.Objects.GetPageRect().Area() / 4))
        return false;
    if (!growInXPicture(**image, seedRect, picture))
        picture.SetRegion(seed.Copy());
    picture.AddXPicture(*image);
    return true;
}

// Moves the sides of the seed outward step by step, each until it meets text of the source document or the border of the
// image. A tall rectangle grows to the sides first.
bool CPictureRegionSeeding::growInXPicture(
    const CWordFragment& image, const CSRect& seedRect, CPictureRegion& picture) const {
    const CSRect& limits = image.GetRect();
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo* const pageInfo = page.PageObjects.GetPageInfo();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    const Kst::CPtr<IObjectsExtractionSession> session = extraction->CreateSession(pageInfo);
    Kst::CPtr<CLineFragments> texts[2];
    for (const bool isVertical : {false, true}) {
        const CWords words = FindObjects(isVertical ? page.Objects.GetVertXWords() : page.Objects.GetXWords(), limits);
        if (std::ranges::any_of(
                words, [&seedRect](const CWordFragment* word) { return DoRectsOverlap(word->GetRect(), seedRect); }))
            return false;
        texts[isVertical] = session->BuildLinesAtResolution(words, {}, page.Objects.GetResolution(), params.Ptr());
    }
    const auto hasText = [&texts](const CSRect& rect) {
        return !FindObjects(*texts[0], rect).IsEmpty() || !FindObjects(*texts[1], rect).IsEmpty();
    };
    if (hasText(seedRect))
        return false;

    CSRect rect = seedRect;
    const int step = std::max(page.TextHeight, 1);
    bool canGrow[4] = {
        rect.Left > limits.Left, rect.Top > limits.Top, rect.Right < limits.Right, rect.Bottom < limits.Bottom};
    const auto growSide = [&](int side, short CSRect::*near, short CSRect::*far, short limit) {
        if (!canGrow[side])
            return;
        const bool isBackward = side < 2;
        const short position = static_cast<short>(
            isBackward ? std::max<int>(rect.*near - step, limit) : std::min<int>(rect.*near + step, limit));
        CSRect strip = rect;
        strip.*far = rect.*near;
        strip.*near = position;
        canGrow[side] = !hasText(strip);
        if (canGrow[side]) {
            rect.*near = position;
            canGrow[side] = position != limit;
        }
    };
    while (canGrow[0] || canGrow[1] || canGrow[2] || canGrow[3]) {
        if (rect.Height() > rect.Width() || (!canGrow[1] && !canGrow[3])) {
            growSide(0, &CSRect::Left, &CSRect::Right, limits.Left);
            growSide(2, &CSRect::Right, &CSRect::Left, limits.Right);
        }
        growSide(1, &CSRect::Top, &CSRect::Bottom, limits.Top);
        growSide(3, &CSRect::Bottom, &CSRect::Top, limits.Bottom);
    }
    picture.SetRegion(CreateRegion(rect));
    return true;
}

// As a rectangle

bool CPictureRegionSeeding::SeedAsRectangle(const Image::IRegion& seed, CPictureRegion& picture) const {
    picture.XPictures.DeleteAll();
    Kst::CArray<Kst::CRect> rects = {seed.GetBoundingRect()};
    AddPictureFrame(framing, picture, rects);
    picture.Rect = CSRect();
    for (const Kst::CRect& rect : rects)
        picture.Rect.UnionRect(CSRect(rect));
    extendByInvertedZones(picture.Rect);
    extendByRasterComponents(picture.Rect);
    const bool hasDocumentImages = attachDocumentImages(picture);
    attachXPictures(picture);
    if (hasTextBesideSeed(seed, picture.Rect))
        return false;
    picture.SetRegion(CreateRegion(picture.Rect));
    picture.IsRectangular = true;
    picture.IsText = hasDocumentImages;
    ClipToArea(seed, picture);
    return true;
}

void CPictureRegionSeeding::extendByInvertedZones(CSRect& rect) const {
    for (CSRect previous; !previous.IncludesRect(rect);) {
        previous = rect;
        for (const CInvertedZone* zone : FindObjects(page.Objects.GetInvertedZones(), previous)) {
            if (overlaps(*zone, previous))
                rect.UnionRect(zone->GetRect());
        }
    }
}

// Takes in all that hangs together with the rectangle. Only what was added is looked at again.
void CPictureRegionSeeding::extendByRasterComponents(CSRect& rect) const {
    if (page.Objects.GetRasterComponents().Size() > MaxRasterComponents)
        return;
    Kst::CArray<CSRect> strips = {rect};
    while (!strips.IsEmpty()) {
        const CSRect previous = rect;
        for (const CSRect& strip : strips) {
            for (const CRasterComponent* component : FindObjects(page.Objects.GetRasterComponents(), strip))
                rect.UnionRect(component->GetRect());
        }
        strips.DeleteAll();
        if (rect.Top < previous.Top)
            strips.Add({rect.Left, rect.Top - 1, rect.Right, previous.Top});
        if (rect.Bottom > previous.Bottom)
            strips.Add({rect.Left, previous.Bottom, rect.Right, std::min(rect.Bottom + 1, 32767)});
        if (rect.Left < previous.Left)
            strips.Add({rect.Left - 1, rect.Top, previous.Left, rect.Bottom});
        if (rect.Right > previous.Right)
            strips.Add({previous.Right, rect.Top, std::min(rect.Right + 1, 32767), rect.Bottom});
    }
}

bool CPictureRegionSeeding::attachDocumentImages(CPictureRegion& picture) const {
    const int oldCount = picture.XPictures.Size();
    for (CSRect previous; !previous.IncludesRect(picture.Rect);) {
        previous = picture.Rect;
        CSRect extended = previous;
        for (const CWordFragment* image : FindObjects(page.Objects.GetTextLayerWords(), previous)) {
            if (previous.IncludesRect(image->GetRect()) || picture.XPictures.Find(image) != -1 ||
                !overlaps(*image, previous) || !page.IsInArea(*image) ||
                HasTextLineOutside(page, image->GetRect(), picture))
                continue;
            picture.XPictures.Add(image);
            extended.UnionRect(image->GetRect());
        }
        picture.Rect = extended;
    }
    return picture.XPictures.Size() > oldCount;
}

void CPictureRegionSeeding::attachXPictures(CPictureRegion& picture) const {
    for (CSRect previous; !previous.IncludesRect(picture.Rect);) {
        previous = picture.Rect;
        for (const Kst::CPtr<CWordFragment>& image : page.XPictures) {
            if (picture.XPictures.Find(image.Ptr()) == -1 && overlaps(*image, previous)) {
                picture.XPictures.Add(image.Ptr());
                picture.Rect.UnionRect(image->GetRect());
            }
        }
    }
}

// Whether words cross the border of the rectangle, or much good text stands outside the seed.
bool CPictureRegionSeeding::hasTextBesideSeed(const Image::IRegion& seed, const CSRect& rect) const {
    long long textWeight = 0;
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), rect)) {
        if (!overlaps(*word, rect))
            continue;
        if (!rect.IncludesRect(word->GetRect()))
            return true;
        const CQuality quality = word->GetQuality();
        if (quality < MinWordQuality || DoesObjectIntersectRegion(*word, seed))
            continue;
        const long long area = word->GetRect().Area();
        textWeight += (quality * quality).Scale(5 * area) - area;
    }
    return 64 * textWeight >= rect.Area();
}

}
