#include "Models/ComplexPictures/PictureRegionsFinder.h"

#include "Models/ComplexPictures/SinglePicture.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality MinPictureQuality = 256;
const CQuality SyntheticImageBonus = 682; // images made by a program show pictures more clearly

}

void CPictureRegionsFinder::Find(const CSeeds& seeds, CDroppedPictures dropped) {
    for (const Kst::CPtr<Image::IRegion>& seed : seeds) {
        if (isInsidePicture(*seed))
            continue;
        CPictureRegion picture;
        completion.Complete(*seed, picture);
        if (isPicture(*picture.Region)) {
            page.Pictures.Add(picture);
        } else {
            dropped.Count++;
            dropped.Area += picture.Region->GetArea();
        }
    }
    mergePictures();
    if (JoinToSinglePicture(dropped, page))
        return;
    for (const Kst::CPtr<CWordFragment>& image : page.XPictures) {
        CPictureRegion picture;
        picture.SetRegion(CreateRegion(image->GetRect()));
        picture.IsRectangular = true;
        picture.XPictures.Add(image.Ptr());
        page.Pictures.Add(picture);
    }
    mergePictures();
}

bool CPictureRegionsFinder::isInsidePicture(const Image::IRegion& seed) const {
    const CSRect rect(seed.GetBoundingRect());
    return std::ranges::any_of(page.XPictures,
               [&](const Kst::CPtr<CWordFragment>& image) {
                   return image->GetRect().IncludesRect(rect) &&
                       (!image->HasFreeShape() || image->GetOwnRegion()->ContainsRegion(seed));
               }) ||
        std::ranges::any_of(
            page.Pictures, [&rect](const CPictureRegion& picture) { return picture.Region->ContainsRect(rect); });
}

bool CPictureRegionsFinder::isPicture(const Image::IRegion& region) const {
    CQuality quality = page.RatePicture(region, u"Pictures.PictureDescriptive");
    if (page.PageObjects.IsSourceImageSynthetic())
        quality = quality | SyntheticImageBonus;
    return page.RatePicture(region, u"Pictures.PictureVsText") * quality >= MinPictureQuality;
}

// Merges pictures that belong together; later ones take in earlier ones.
void CPictureRegionsFinder::mergePictures() {
    for (int i = 1; i < page.Pictures.Size(); i++) {
        while (mergeIntoPicture(i)) {}
    }
    RemoveIf(page.Pictures, [](const CPictureRegion& picture) { return picture.Region == nullptr; });
}

bool CPictureRegionsFinder::mergeIntoPicture(int index) {
    CPictureRegion& picture = page.Pictures[index];
    for (int i = 0; i < index; i++) {
        CPictureRegion& other = page.Pictures[i];
        CSRect bridge;
        if (other.Region == nullptr || !findBridge(picture, other, bridge))
            continue;
        const Kst::CPtr<Image::IRegion> united = UniteRegions(*picture.Region, *other.Region);
        united->UniteRect(bridge);
        united->Intersect(page.Area);
        if (!united->IsConnected())
            continue;
        completion.Complete(*united, picture);
        for (const CWordFragment* image : other.XPictures)
            picture.AddXPicture(image);
        other.Region = nullptr;
        return true;
    }
    return false;
}

// Whether two pictures belong together: they overlap, or one edge frames both. Then the part of it between them is the
// bridge.
bool CPictureRegionsFinder::findBridge(const CPictureRegion& a, const CPictureRegion& b, CSRect& bridge) const {
    if (a.Region->Intersects(*b.Region))
        return true;
    bridge = completion.GetFraming().FindCommonFrame(*a.Region, *b.Region);
    return !bridge.IsEmpty();
}

}
