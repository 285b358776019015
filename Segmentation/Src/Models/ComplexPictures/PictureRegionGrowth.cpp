#include "Models/ComplexPictures/PictureRegionGrowth.h"

#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"
#include "Models/ComplexPictures/MarginTexts.h"
#include "Models/ComplexPictures/PictureAreaText.h"
#include <algorithm>
#include <ImageWrapper.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImages.h>
#include <RleRows.h>
#include <Separators.h>

namespace Folian {

// The connected parts of free shapes. The same objects are looked at whenever a picture grows.
class CShapesParts {
public:
    const Kst::CArray<Kst::CPtr<Image::IRegion>>& Get(const Image::IRegion& shape) {
        Kst::CArray<Kst::CPtr<Image::IRegion>>& parts = partsOfShapes.GetOrAdd(&shape);
        if (parts.IsEmpty())
            shape.GetComponents(parts, false);
        return parts;
    }

private:
    Kst::CMap<Kst::CPtr<const Image::IRegion>, Kst::CArray<Kst::CPtr<Image::IRegion>>> partsOfShapes;
};

namespace {

const CQuality MaxMarkQuality = 306; // of a word that is none
constexpr int MaxSecondQuality = 255;
const CQuality SureLineQuality = 768;
const CQuality LikelyLineQuality = 384;
constexpr int MaxSeparatorDistance = 16; // points

bool isCovered(const CRegionObject& object, const CPictureRegion& picture) {
    return IsObjectInsideRegion(object, *picture.Region);
}

// What a step adds to a picture when it has looked at all objects.
class CAdditions {
public:
    explicit CAdditions(CShapesParts& shapesParts) : shapesParts(shapesParts) {}

    // Nothing outside the enclosing image is added, if there is one. Answers false when there is nothing to add.
    bool Collect(const CPictureRegion& picture, const CRegionObject& object, const CWordFragment* enclosingImage) {
        const Image::IRegion* const shape = object.GetOwnRegion();
        if (shape == nullptr || shape->IsRectangular())
            return collectRect(object.GetRect(), enclosingImage);
        return enclosingImage == nullptr ? collectParts(picture, shapesParts.Get(*shape))
                                         : CollectShape(picture, *shape, enclosingImage);
    }
    // A free shape gives only the parts that meet the picture.
    bool CollectShape(const CPictureRegion& picture, const Image::IRegion& shape, const CWordFragment* enclosingImage) {
        if (shape.IsRectangular())
            return collectRect(CSRect(shape.GetBoundingRect()), enclosingImage);
        const Kst::CPtr<Image::IRegion> clippedShape = shape.Copy();
        if (enclosingImage != nullptr)
            clippedShape->IntersectRect(enclosingImage->GetRect());
        Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
        clippedShape->GetComponents(parts, false);
        return collectParts(picture, parts);
    }

    bool AddTo(CPictureRegion& picture) const {
        bool hasGrown = false;
        for (const Kst::CPtr<Image::IRegion>& region : regions)
            hasGrown |= picture.Add(*region);
        for (const CSRect& rect : rects)
            hasGrown |= picture.Add(rect);
        return hasGrown;
    }

private:
    CShapesParts& shapesParts;
    Kst::CArray<CSRect> rects;
    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;

    bool collectRect(const CSRect& rect, const CWordFragment* enclosingImage) {
        const CSRect part = enclosingImage != nullptr ? IntersectRects(rect, enclosingImage->GetRect()) : rect;
        if (enclosingImage != nullptr && part.IsEmpty())
            return false;
        rects.Add(part);
        return true;
    }
    bool collectParts(const CPictureRegion& picture, const Kst::CArray<Kst::CPtr<Image::IRegion>>& parts) {
        const int oldCount = regions.Size();
        for (const Kst::CPtr<Image::IRegion>& part : parts) {
            if (part->Intersects(*picture.Region))
                regions.Add(part);
        }
        return regions.Size() > oldCount;
    }
};

}

CPictureRegionGrowth::CPictureRegionGrowth(const CComplexPicturesPage& page)
    : page(page),
      minPictureSize(CComplexPicturesSeedsCreator::CalculateSeedSize(page.Objects, page.Area)),
      marginTexts(new CMarginTexts(page)),
      shapesParts(new CShapesParts) {
}

CPictureRegionGrowth::~CPictureRegionGrowth() = default;

void CPictureRegionGrowth::StartPicture() {
    taken.DeleteAll();
}

const CWordFragment* CPictureRegionGrowth::findEnclosingXPicture(const CPictureRegion& picture) const {
    const Kst::CRect inner = GetWidenedRect(picture.Rect, -(page.ToPixels(1) / 2 + 1));
    const auto isEnclosing = [&inner](const CWordFragment* image) {
        return Kst::CRect(image->GetRect()).IncludesRect(inner);
    };
    const auto own = std::ranges::find_if(picture.XPictures, isEnclosing);
    if (own != picture.XPictures.end())
        return *own;
    const Kst::CArray<CWordFragment*> images = FindObjects(page.Objects.GetTextLayerWords(), picture.Rect);
    const auto found = std::ranges::find_if(images, isEnclosing);
    return found != images.end() ? *found : nullptr;
}

// Adds the zones to the picture that it fills, or that are large for it.
bool CPictureRegionGrowth::AbsorbInvertedZones(CPictureRegion& picture) {
    const CWordFragment* const enclosingImage = findEnclosingXPicture(picture);
    CAdditions additions(*shapesParts);
    for (const CInvertedZone* zone : FindObjects(page.Objects.GetInvertedZones(), picture.Rect)) {
        if (!taken.Has(zone) && DoesObjectIntersectRegion(*zone, *picture.Region) && !isCovered(*zone, picture) &&
            picture.Rect.Area() <= 4 * GetObjectAreaInRegion(*zone, *picture.Region) &&
            additions.Collect(picture, *zone, enclosingImage))
            taken.Add(zone);
    }
    return additions.AddTo(picture);
}

// Adds the rules to the picture that lie in it with half of their length.
bool CPictureRegionGrowth::AbsorbSeparators(CPictureRegion& picture) {
    const int maxDistance = page.ToPixels(MaxSeparatorDistance);
    bool hasGrown = false;
    for (const bool isVertical : {false, true}) {
        const CWordFragment* const enclosingImage = findEnclosingXPicture(picture);
        CAdditions additions(*shapesParts);
        for (const CBlackSeparator* separator :
            FindObjects(isVertical ? page.Objects.GetVertBlackSeparators() : page.Objects.GetHorzBlackSeparators(),
                picture.Rect)) {
            if (taken.Has(separator) || separator->GetXObjectInfo() != nullptr)
                continue;
            const CSRect& rect = separator->GetRect();
            const bool isNear = isVertical
                ? picture.Rect.Left <= rect.Left + maxDistance && rect.Right - maxDistance <= picture.Rect.Right
                : picture.Rect.Top <= rect.Top + maxDistance && rect.Bottom - maxDistance <= picture.Rect.Bottom;
            const long long overlap = GetObjectAreaInRegion(*separator, *picture.Region);
            if (isNear && overlap >= rect.Area() / 2 && overlap != rect.Area() && !isCovered(*separator, picture) &&
                additions.Collect(picture, *separator, enclosingImage))
                taken.Add(separator);
        }
        hasGrown |= additions.AddTo(picture);
    }
    return hasGrown;
}

bool CPictureRegionGrowth::AbsorbWords(CPictureRegion& picture) {
    const int minSize = page.ToPixels(5) + 3;
    const CWordFragment* const enclosingImage = findEnclosingXPicture(picture);
    CAdditions additions(*shapesParts);
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), picture.Rect)) {
        if (taken.Has(word) || word->IsXPicture() || word->GetQuality() > MaxMarkQuality ||
            std::max(word->GetRect().Width(), word->GetRect().Height()) < minSize ||
            word->GetSecondQuality() > MaxSecondQuality || isCovered(*word, picture) ||
            !DoesObjectIntersectRegion(*word, *picture.Region) || marginTexts->IsMarginText(*word))
            continue;
        if (additions.Collect(picture, *word, enclosingImage))
            taken.Add(word);
    }
    return additions.AddTo(picture);
}

// Raster components

// Adds raster components to the picture. Large ones give what they have in common with it; small ones come whole when
// they belong to it.
bool CPictureRegionGrowth::AbsorbRasterComponents(CPictureRegion& picture) {
    const int maxSmallSize = std::min(minPictureSize + 1, std::min(picture.Rect.Width(), picture.Rect.Height()) / 2);
    const long long minCommonArea = static_cast<long long>(page.ToPixels(2)) * page.ToPixels(2);
    const CWordFragment* const enclosingImage = findEnclosingXPicture(picture);
    CAdditions additions(*shapesParts);
    Kst::CArray<CSRect> smallRects;
    for (const CRasterComponent* component : FindObjects(page.Objects.GetRasterComponents(), picture.Rect)) {
        const CSRect& rect = component->GetRect();
        if (taken.Has(component) || !page.AreaRect.IncludesRect(rect) || !page.Area.ContainsRect(rect) ||
            !picture.Region->IntersectsRect(rect))
            continue;
        if (std::max(rect.Width(), rect.Height()) > maxSmallSize) {
            const Kst::CPtr<Image::IRegion> common = IntersectRegions(*getComponentRegion(*component), *picture.Region);
            if (common->GetArea() > std::min<long long>(component->BlackPixels / 4, minCommonArea) &&
                additions.CollectShape(picture, *common, enclosingImage))
                taken.Add(component);
        } else if (!picture.Region->ContainsRect(rect) && isPartOfPicture(*component, picture)) {
            taken.Add(component);
            smallRects.Add(rect);
        }
    }
    const bool hasGrown = !smallRects.IsEmpty() && picture.Add(*CreateRegionFromRects(smallRects));
    return additions.AddTo(picture) || hasGrown;
}

// Whether the component belongs to the picture. One that lies on a line of text does only with that line. The closer
// text is, the more of the component must lie in the picture.
bool CPictureRegionGrowth::isPartOfPicture(const CRasterComponent& component, const CPictureRegion& picture) const {
    const CSRect& rect = component.GetRect();
    int likelyLines = 0;
    for (const CLineFragments* lines : {page.Lines.Ptr(), page.InvertedLines.Ptr()}) {
        for (const CLineFragment* line : FindObjects(*lines, rect)) {
            const CSRect& lineRect = line->GetRect();
            if (line->GetTextQuality() > SureLineQuality || GetWidenedRect(lineRect, 4).IncludesRect(rect))
                return false;
            const int tolerance = std::min({lineRect.Width(), rect.Width(), lineRect.Height(), rect.Height()}) / 4;
            const auto isNear = [tolerance](int a, int b) { return std::abs(a - b) < tolerance; };
            if (isNear(lineRect.Left, rect.Left) && isNear(lineRect.Top, rect.Top) &&
                isNear(lineRect.Right, rect.Right) && isNear(lineRect.Bottom, rect.Bottom))
                return picture.Region->ContainsRect(lineRect);
            likelyLines += line->GetTextQuality() > LikelyLineQuality && lineRect.Height() > rect.Height() / 2;
        }
    }
    const int margin = likelyLines < 2 ? std::max(8, std::min(rect.Width(), rect.Height()) / 4) : 0;
    const long long minOverlap = likelyLines == 0 ? 1 : rect.Area() / 12;
    return picture.Region->GetPixelCountInRect(GetWidenedRect(rect, margin)) > minOverlap;
}

Kst::CPtr<Image::IRegion> CPictureRegionGrowth::getComponentRegion(const CRasterComponent& component) {
    Kst::CPtr<Image::IRegion>& region = componentRegions.GetOrAdd(&component);
    if (region == nullptr)
        region = buildComponentRegion(component);
    return region;
}

Kst::CPtr<Image::IRegion> CPictureRegionGrowth::buildComponentRegion(const CRasterComponent& component) const {
    const CExtendedRleImage* const image =
        component.IsInverted() ? page.Objects.GetInvertedImage() : page.Objects.GetImage();
    Kst::Check(image != nullptr);
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*image->GetImage());
    Kst::CArray<Kst::CRect> rects;
    for (int y = component.GetTop(); y < component.GetBottom(); y++) {
        const CRunInfo* info = image->GetData()->GetLine(y);
        for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run); run++, info++) {
            if (info->Component == &component)
                rects.Add({run->Start, y, run->End, y + 1});
        }
        reader->ReleaseRow(y);
    }
    return CreateRegionFromRects(rects);
}

// Images of the source document

bool CPictureRegionGrowth::AbsorbXPictures(CPictureRegion& picture) {
    bool hasGrown = false;
    for (CWordFragment* image : FindObjects(page.Objects.GetTextLayerWords(), picture.Rect)) {
        if (!taken.Has(image))
            hasGrown |= absorbDocumentImage(*image, picture);
    }
    for (const Kst::CPtr<CWordFragment>& image : page.XPictures) {
        const CSRect& rect = image->GetRect();
        if (taken.Has(image.Ptr()) || GetObjectAreaInRegion(*image, *picture.Region) < rect.Area() / 16 + 1)
            continue;
        hasGrown |= picture.Add(rect);
        taken.Add(image.Ptr());
        picture.AddXPicture(image.Ptr());
    }
    return hasGrown;
}

// Adds the part of an image that shows something of its own to the picture.
bool CPictureRegionGrowth::absorbDocumentImage(CWordFragment& image, CPictureRegion& picture) {
    const CSRect& imageRect = image.GetRect();
    const long long minOverlap = imageRect.Area() / 16 + 1;
    if (GetObjectAreaInRegion(image, *picture.Region) < minOverlap || !page.IsInArea(image) ||
        (!picture.IsText && HasTextLineOutside(page, imageRect, picture)))
        return false;
    CSRect content = calculateContentRect(image);
    if (content.IsEmpty())
        return false;
    Kst::CPtr<Image::IRegion> part;
    if (image.GetOwnRegion() != nullptr) {
        part = image.GetOwnRegion()->Copy();
        part->IntersectRect(content);
        content = CSRect(part->GetBoundingRect());
        if (content.IsEmpty() || part->GetCommonArea(*picture.Region) < minOverlap)
            return false;
    }
    if (!DoRectsOverlap(content, picture.Rect))
        return false;
    if (!picture.Region->IntersectsRect(content)) {
        if (picture.Region->GetPixelCountInRect(imageRect) <= imageRect.Area() / 4)
            return false;
        content = imageRect;
    }
    taken.Add(&image);
    picture.AddXPicture(&image);
    return part != nullptr ? picture.Add(*part) : picture.Add(content);
}

// Surrounds the components and edges in the image that no other image covers.
CSRect CPictureRegionGrowth::calculateContentRect(const CWordFragment& image) const {
    const CSRect& imageRect = image.GetRect();
    const Kst::CRect limits = GetWidenedRect(imageRect, 1);
    CRectangularAreasMapBody otherImages;
    for (const CWordFragment* other : FindObjects(page.Objects.GetTextLayerWords(), imageRect)) {
        if (other != &image)
            otherImages.AddObject(other);
    }
    for (const Kst::CPtr<CWordFragment>& other : page.XPictures) {
        if (other != &image && DoRectsOverlap(other->GetRect(), imageRect))
            otherImages.AddObject(other.Ptr());
    }
    CSRect content;
    const auto add = [&](const auto& objects) {
        for (const CRectangularArea* object : FindObjects(objects, imageRect)) {
            const CSRect& rect = object->GetRect();
            if (limits.IncludesRect(rect) &&
                !otherImages.HasAreaInRect(rect, [](const CRectangularArea&) { return true; }))
                content.UnionRect(rect);
        }
    };
    add(page.Objects.GetRasterComponents());
    add(page.Objects.GetHorzGradientSeparators());
    add(page.Objects.GetVertGradientSeparators());
    return content;
}

}
