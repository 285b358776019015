/*
 * Decides whether the pictures of an area merge into one, and replaces them if so.
 * JoinToSinglePicture compares counts and areas of page.Pictures, page.XPictures and the dropped
 * pictures with the area in two rounds. The first that succeeds calls makeSinglePicture, which
 * overwrites page.Pictures and sets page.IsSinglePicture. Unless the whole area is taken,
 * extendToBorders settles how far the picture reaches, using the word counts of countWords. When
 * the answer is false, the page is unchanged.
 */
#include "Models/ComplexPictures/SinglePicture.h"

#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextLayer.h>

namespace Folian {

namespace {

constexpr int BorderMargin = 32; // points

// Tells for each row or column of the strip how many words cross it.
Kst::CArray<int> countWords(const CComplexPicturesPage& page, const CSRect& strip, bool isByRows) {
    // Works with differences: a word adds one where it starts and takes one off where it ends, and
    // the running sum turns these into counts. In a strip from row 100, a word with Top 103 and
    // Bottom 108 raises counts[3] and lowers counts[8], so entries 3 to 7 become 1.
    Kst::CArray<int> counts;
    // The extra entry takes the end marks of words that reach the far edge of the strip; it is
    // dropped after the summing.
    counts.SetSize(std::max(isByRows ? strip.Height() : strip.Width(), 0) + 1);
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), strip)) {
        const CSRect common = IntersectRects(word->GetRect(), strip);
        // A word of free shape can overlap the strip with its rectangle while its own region stays
        // outside.
        if (common.IsEmpty() || (word->HasFreeShape() && !word->GetOwnRegion()->IntersectsRect(strip)))
            continue;
        counts[isByRows ? common.Top - strip.Top : common.Left - strip.Left]++;
        counts[isByRows ? common.Bottom - strip.Top : common.Right - strip.Left]--;
    }
    for (int i = 1; i < counts.Size(); i++)
        counts[i] += counts[i - 1];
    counts.DeleteLast();
    return counts;
}

// Moves the sides of the picture outward. Each ends where the images of the source document end. Otherwise it takes in
// the words right beside it, and it goes to the border of the area when nothing but a margin or words would be left
// there.
CSRect extendToBorders(const CComplexPicturesPage& page, const CSRect& pictures, const CSRect& images) {
    const CSRect area(page.Area.GetBoundingRect());
    const int margin = page.ToPixels(BorderMargin);
    const int tolerance = page.ToPixels(1) / 2 + 2;
    CSRect rect = pictures;
    const auto isAtImage = [&](short CSRect::*side) {
        return !images.IsEmpty() && std::abs(images.*side - rect.*side) <= tolerance;
    };
    const auto extendBackward = [&](short CSRect::*side, short CSRect::*oppositeSide, bool isByRows) {
        if (isAtImage(side)) {
            rect.*side = images.*side;
            return;
        }
        int free = -1;
        if (rect.*side > area.*side + margin) {
            CSRect strip = area;
            strip.*oppositeSide = rect.*side;
            const Kst::CArray<int> counts = countWords(page, strip, isByRows);
            // Walks from the picture towards the border, over the words that adjoin it. With
            // area.Top 0, rect.Top 200, a margin of 50 and words in rows 190 to 199, free ends at
            // 189, the new top. If words fill the strip it ends at -1, and the side goes to the
            // border.
            free = counts.Size() - 1;
            while (free >= 0 && counts[free] != 0)
                free--;
        }
        rect.*side = static_cast<short>(free > margin ? area.*side + free : area.*side);
    };
    const auto extendForward = [&](short CSRect::*side, short CSRect::*oppositeSide, bool isByRows) {
        if (isAtImage(side)) {
            rect.*side = images.*side;
            return;
        }
        if (rect.*side < area.*side - margin) {
            CSRect strip = area;
            strip.*oppositeSide = rect.*side;
            const Kst::CArray<int> counts = countWords(page, strip, isByRows);
            // Entries count from the picture here, so the first zero ends the adjoining words.
            // With rect.Bottom 800, area.Bottom 1000, a margin of 50 and words in rows 800 to 819,
            // free is 20, less than 150, and the side moves to 820. Without a zero, free equals
            // the size and the side goes to the border.
            const int free = static_cast<int>(std::ranges::find(counts, 0) - counts.begin());
            if (free < counts.Size() - margin) {
                rect.*side = static_cast<short>(rect.*side + free);
                return;
            }
        }
        rect.*side = area.*side;
    };
    // Strips span the whole area crosswise and depend on one side of the picture only, so the
    // order of these calls does not matter.
    extendBackward(&CSRect::Top, &CSRect::Bottom, true);
    extendBackward(&CSRect::Left, &CSRect::Right, false);
    extendForward(&CSRect::Bottom, &CSRect::Top, true);
    extendForward(&CSRect::Right, &CSRect::Left, false);
    return rect;
}

void makeSinglePicture(CComplexPicturesPage& page, bool isWholeArea) {
    CPictureRegion single;
    CSRect pictures;
    CSRect images;
    for (const CPictureRegion& picture : page.Pictures) {
        pictures.UnionRect(picture.Rect);
        for (const CWordFragment* image : picture.XPictures)
            images.UnionRect(image->GetRect());
        single.XPictures.Append(picture.XPictures);
    }
    const CSRect rect = isWholeArea ? CSRect(page.Area.GetBoundingRect()) : extendToBorders(page, pictures, images);
    const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
    // The area need not be a rectangle, so the region is cut to its shape.
    region->Intersect(page.Area);
    single.SetRegion(region);
    single.IsRectangular = true;
    single.IsText = true;
    page.Pictures = {single};
    page.IsSinglePicture = true;
}

bool hasWholePageImage(const CWordFragment& word, const Kst::CRect& imageRect) {
    const CXObjectInfo* const info = word.GetXObjectInfo();
    for (int i = 0; info != nullptr && i < info->Size(); i++) {
        const auto* const item = dynamic_cast<const CXRasterImageObjectInfo*>((*info)[i]);
        if (item == nullptr || item->GetImage() == nullptr)
            continue;
        Kst::CRect rect;
        item->GetImage()->GetRect(rect);
        if (rect == imageRect)
            return true;
    }
    return false;
}

// Whether an image of the source document covers most of the area, but is no scan of the page.
bool hasCentralImage(const CComplexPicturesPage& page) {
    const CSRect& area = page.AreaRect;
    Kst::CArray<const CWordFragment*> images;
    page.Objects.GetTextLayerWords().GetObjectsAtPoint(
        (area.Left + area.Right) / 2, (area.Top + area.Bottom) / 2, images);
    return std::ranges::any_of(images, [&](const CWordFragment* image) {
        return image->IsXPicture() && image->GetRect().Area() >= 3 * page.Area.GetArea() / 4 &&
            !hasWholePageImage(*image, page.PageObjects.GetImageRect()) && page.IsInArea(*image);
    });
}

// Whether the pictures fill one box, and so are parts of one framed drawing already.
bool isOneBoxFull(const CComplexPicturesPage& page) {
    CSRect pictures;
    long long area = 0;
    for (const CPictureRegion& picture : page.Pictures) {
        pictures.UnionRect(picture.Rect);
        area += picture.Rect.Area();
    }
    return !pictures.IsEmpty() && std::ranges::any_of(page.SeparatorsBoxes, [&](const CSeparatorsBox& box) {
        // In a box of 1000 pixels the rectangles of the pictures must add up to more than 900.
        return box.Rect.IncludesRect(pictures) && 10 * area > 9 * box.Rect.Area();
    });
}

}

bool JoinToSinglePicture(const CDroppedPictures& dropped, CComplexPicturesPage& page) {
    if (page.Pictures.IsEmpty())
        return false;
    const long long area = page.Area.GetArea();
    int freeCount = 0; // of pictures that are no rectangles
    long long freeArea = 0;
    long long picturesArea = 0;
    bool areAllFromImages = true;
    for (const CPictureRegion& picture : page.Pictures) {
        if (!picture.IsRectangular) {
            freeCount++;
            freeArea += picture.Rect.Area();
        }
        picturesArea += picture.Region->GetArea();
        areAllFromImages &= !picture.XPictures.IsEmpty();
    }
    if (freeCount >= 3 || dropped.Count + freeCount >= 7) {
        // In an area of 900 pixels, free and dropped pictures together need more than 600, the
        // free ones alone more than 450. From five free pictures on, more than 300 or a central
        // image will do.
        const bool isMostlyPicture = dropped.Area + freeArea > 2 * area / 3 && freeArea > area / 2;
        if (isMostlyPicture || (freeCount >= 5 && (freeArea > area / 3 || hasCentralImage(page)))) {
            makeSinglePicture(page, false);
            return true;
        }
    }
    // Only the second round respects a full box; the first has already returned if it joined.
    if (isOneBoxFull(page))
        return false;
    long long imagesArea = 0;
    for (const Kst::CPtr<CWordFragment>& image : page.XPictures)
        imagesArea += image->GetRect().Area();
    // More than seven eighths must be covered: over 700 pixels of 800. The larger sum counts, so
    // images can reach the limit even where the found pictures are smaller.
    if (8 * std::max(picturesArea, imagesArea) <= 7 * area)
        return false;
    // A single picture without a source image is enough to take the whole area, as the image sides
    // then do not describe all pictures.
    makeSinglePicture(page, !areAllFromImages);
    return true;
}

}
