#include "PageExtractedObjects.h"
#include "Points.h"
#include "ProbabilityImages.h"
#include "RunRows.h"
#include "TextMeasures.h"
#include <MemoryManagers.h>
#include <Region.h>

#include <algorithm>

namespace Folian {

namespace {

// Of probability images, in pixels of the page. Checkmarks are small.
constexpr int CellSize = 8;
constexpr int CheckmarkCellSize = 4;

void addWordsInRegion(const CWordFragments& all, const Image::IRegion& region, Kst::CArray<CWordFragment*>& words) {
    Kst::CArray<CWordFragment*> candidates;
    all.GetObjectsIntersectingRect(CSRect(region.GetBoundingRect()), candidates);
    for (CWordFragment* word : candidates) {
        const long long area = word->GetRect().Area();
        if (area > 0 && 2 * region.GetPixelCountInRect(word->GetRect()) >= area)
            words.Add(word);
    }
}

}

CPageExtractedObjects::CPageExtractedObjects(
    CFoundObjects objects, const CSourcePage* source, const CPageMapping& mapping, const Image::IRegion* region)
    : objects(std::move(objects)),
      source(source),
      mapping(mapping),
      region(region),
      transposedImage(this->objects.Transposed) {
}

CSRect CPageExtractedObjects::GetPageRect() const {
    return CSRect(Kst::CRect{0, 0, objects.Size.Width, objects.Size.Height});
}

int CPageExtractedObjects::GetObjectsCount() const {
    const CSeparatorSets& separators = objects.Separators;
    int count = std::max({objects.Words->Size(), objects.VertWords->Size(), objects.TextLayerWords->Size(),
        objects.Lines->Size(), objects.InvertedZones->Size(), objects.TextureAreas->Size(), objects.Checkmarks->Size(),
        objects.Faces->Size(), objects.SmallComponents->Size() - objects.SpecksCount, objects.LargeComponents->Size(),
        objects.ImageAreas->Size()});
    for (const int i : {0, 1}) {
        count = std::max({count, separators.Black[i]->Size(), separators.Dotted[i]->Size(),
            separators.Gradient[i]->Size(), separators.White[i]->Size()});
    }
    return count;
}

void CPageExtractedObjects::GetObjectsInRegion(const Image::IRegion& region, Kst::CArray<CWordFragment*>& words) const {
    addWordsInRegion(*objects.Words, region, words);
    addWordsInRegion(*objects.VertWords, region, words);
}

Kst::CPtr<CWordFragments> CPageExtractedObjects::GetRegionWordFragments(const Image::IRegion& region) const {
    Kst::CArray<CWordFragment*> words;
    GetObjectsInRegion(region, words);
    const Kst::CPtr<CWordFragments> result = new CWordFragments(words.Size());
    for (CWordFragment* word : words)
        result->AddObject(word);
    return result;
}

CExtendedRleImage* CPageExtractedObjects::getImage(bool isInverted) const {
    if (!objects.MakeImage)
        return (isInverted ? objects.InvertedImage : objects.Image).Ptr();
    const Kst::CCriticalSectionLock lock(section);
    Kst::CPtr<CExtendedRleImage>& image = madeImages[isInverted];
    if (!image) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        image = objects.MakeImage(isInverted);
    }
    return image.Ptr();
}

Image::IImage* CPageExtractedObjects::GetTransposedImage() const {
    const Kst::CCriticalSectionLock lock(section);
    if (!transposedImage) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        transposedImage = TransposeImage(*objects.BlackWhite);
    }
    return transposedImage.Ptr();
}

Image::IImage* CPageExtractedObjects::GetBinarizedImage(int index) const {
    Kst::Check(index >= 0 && index <= 2);
    if (index == 0)
        return objects.BlackWhite.Ptr();
    return index == 1 ? GetTransposedImage() : nullptr;
}

CGradientRleImage* CPageExtractedObjects::GetGradientImage() const {
    const Kst::CCriticalSectionLock lock(section);
    if (!gradientImage) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        const Kst::CPtr<Image::IImage> sourceImage = source->GrayImage->GetUnitedGradientImage();
        const bool isWhole = mapping.IsIdentity() && region->ContainsRect(source->GetImageRect());
        gradientImage =
            new CGradientRleImage(isWhole ? sourceImage.Ptr() : mapping.MapImage(*sourceImage, *region, false).Ptr());
    }
    return gradientImage.Ptr();
}

CProbabilityImage* CPageExtractedObjects::GetProbabilityImage(TProbabilityImageType type) const {
    Kst::Check(type >= 0 && type < ProbabilityImagesCount);
    const Kst::CCriticalSectionLock lock(section);
    Kst::CPtr<CProbabilityImage>& image = probabilityImages[type];
    if (!image) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        Kst::CArray<Kst::CRect> rects;
        getCoveredRects(type, rects);
        image = CreateCoverageImage(
            objects.Size, objects.Resolution, rects, type == PIT_Checkmark ? CheckmarkCellSize : CellSize);
    }
    return image.Ptr();
}

// Collects what is known of the kinds that a network would tell apart; of the others nothing is.
void CPageExtractedObjects::getCoveredRects(TProbabilityImageType type, Kst::CArray<Kst::CRect>& rects) const {
    if (type == PIT_Text) {
        for (const CWordFragments* words : {objects.Words.Ptr(), objects.VertWords.Ptr()}) {
            for (const CWordFragment* word : *words) {
                if (word->GetQuality() >= MinTextQuality)
                    rects.Add(word->GetRect());
            }
        }
    } else if (type == PIT_Picture) {
        for (const CRectangularObject* area : *objects.ImageAreas)
            rects.Add(area->GetRect());
    } else if (type == PIT_Handwriting) {
        for (const CWordFragment* word : *objects.HandwritingWords)
            rects.Add(word->GetRect());
    } else if (type == PIT_Checkmark) {
        for (const CCheckmark* checkmark : *objects.Checkmarks)
            rects.Add(checkmark->GetRect());
    } else if (type == PIT_Seal || type == PIT_AccurateSeal) {
        for (const CSRect& seal : objects.Seals)
            rects.Add(seal);
    } else if (type == PIT_PrinterLines) {
        for (const CSRect& line : objects.PrinterLines)
            rects.Add(line);
    }
}

int CPageExtractedObjects::GetInvertedZonesMargin() const {
    return PointsToPixels(1, objects.Resolution);
}

}
