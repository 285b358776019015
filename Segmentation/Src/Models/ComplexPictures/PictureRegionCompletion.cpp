#include "Models/ComplexPictures/PictureRegionCompletion.h"

#include "Models/ComplexPictures/PictureAreaText.h"
#include "Models/ComplexPictures/PictureOutline.h"
#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality MinObstacleQuality = 384; // of words

bool isBlockedByText(const CComplexPicturesPage& page, const CPictureRegion& picture, const Kst::CRect& filling) {
    const CSRect rect(filling);
    return std::ranges::any_of(page.TextAreas, [&](const CTextArea& area) {
        return DoRectsOverlap(area.Context.GetAnalysedAreaRect(), rect) &&
            std::ranges::any_of(area.Blocks, [&](const CTextArea::CBlock& block) {
                return !(picture.IsText && block.IsOverPicture) && block.Block->GetRegion()->IntersectsRect(rect);
            });
    });
}

bool isBlockedByWord(const CComplexPicturesPage& page, const CPictureRegion& picture, const Kst::CRect& filling) {
    const Kst::CArray<CWordFragment*> words = FindObjects(page.Objects.GetWordFragments(), CSRect(filling));
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        return word->GetQuality() >= MinObstacleQuality && !DoesObjectIntersectRegion(*word, *picture.Region) &&
            (!word->HasFreeShape() || word->GetOwnRegion()->IntersectsRect(filling));
    });
}

// Adds the rectangles to the picture. Its region is replaced and not changed, as other pictures may share it.
void addRects(const Kst::CArray<Kst::CRect>& rects, CPictureRegion& picture) {
    if (rects.IsEmpty())
        return;
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
    region->Unite(*picture.Region);
    picture.SetRegion(region);
}

}

bool FillPictureBays(
    const CComplexPicturesPage& page, bool areWordsObstacles, CPictureRegion& picture, const CPictureFraming* framing) {
    Kst::CArray<Kst::CRect> outline; // what lies between the first and the last pixel of a row does not matter
    picture.Region->GetSimplifiedRects(outline);
    Kst::CArray<Kst::CRect> fillings;
    for (const bool isLeftSide : {true, false}) {
        outline.QuickSort(
            [](const Kst::CRect& a, const Kst::CRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
        const int oldCount = outline.Size();
        FillOutlineBays(
            picture.Rect, isLeftSide,
            [&](const Kst::CRect& filling) {
                return isBlockedByText(page, picture, filling) ||
                    (areWordsObstacles && isBlockedByWord(page, picture, filling));
            },
            outline);
        for (int i = oldCount; i < outline.Size(); i++)
            fillings.Add(outline[i]);
    }
    const bool hasFilled = !fillings.IsEmpty();
    if (framing != nullptr) {
        // An edge lies along the picture where it lies along a side of one of these, also within the filled outline.
        Kst::CArray<Kst::CRect> rects;
        picture.Region->GetRects(rects);
        const int oldCount = rects.Size();
        rects.Append(fillings);
        AddPictureFrame(*framing, picture, rects);
        rects.DeleteAt(0, oldCount);
        fillings = rects;
    }
    addRects(fillings, picture);
    return hasFilled;
}

CPictureRegionCompletion::CPictureRegionCompletion(const CComplexPicturesPage& page)
    : page(page),
      framing(page.Objects, page.PageObjects.IsSourceImagePhoto(),
          [&page](const CSRect& rect) { return IsTextArea(page, rect, nullptr); }),
      seeding(page, framing),
      growth(page) {
}

void CPictureRegionCompletion::Complete(const Image::IRegion& source, CPictureRegion& picture) {
    const Kst::CPtr<const Image::IRegion> seed = source.Copy();
    if (!seeding.SeedInXPicture(*seed, picture)) {
        if (seeding.SeedAsRectangle(*seed, picture))
            return;
        seeding.SeedAsOutline(*seed, picture);
    }
    picture.IsRectangular = false;
    seeding.ClipToArea(*seed, picture);
    FillPictureBays(page, true, picture);
    picture.IsText = HasTextInside(page, *picture.Region);

    growth.StartPicture();
    while (growOnce(picture)) {}

    if (picture.Rect.Area() - picture.Region->GetArea() < picture.Rect.Area() / 16) {
        picture.SetRegion(CreateRegion(picture.Rect));
        picture.IsRectangular = true;
    }
    seeding.ClipToArea(*seed, picture);
}

// Answers false when the region has hardly grown.
bool CPictureRegionCompletion::growOnce(CPictureRegion& picture) {
    const long long oldArea = picture.Region->GetArea();
    bool hasGrown = growth.AbsorbInvertedZones(picture);
    hasGrown |= growth.AbsorbSeparators(picture);
    hasGrown |= growth.AbsorbWords(picture);
    hasGrown |= FillPictureBays(page, true, picture);
    hasGrown |= growth.AbsorbRasterComponents(picture);
    hasGrown |= growth.AbsorbXPictures(picture);
    hasGrown |= FillPictureBays(page, true, picture, &framing);
    if (!hasGrown)
        return false;
    if (!picture.IsText)
        picture.IsText = HasTextInside(page, *picture.Region);
    return picture.Region->GetArea() - oldArea > std::min(picture.Rect.Area() / 256, 128LL) + 1;
}

}
