#include "Finders/Pictures/PictureClassifier.h"

#include <Classification.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

CPictureClassifier::CPictureClassifier(Scrivo::IPageObjects* pageObjects) : pageObjects(*pageObjects) {
}

CPictureClassifier::~CPictureClassifier() = default;

CQuality CPictureClassifier::GetPictureQuality(const Image::IRegion& region, const Kst::CUnicodeString& name) {
    Kst::Check(!region.IsEmpty());
    const Kst::CPtr<Image::IRegion> imageRegion = region.Copy();
    pageObjects.ConvertRegionToImagePrepare(*imageRegion);
    pageObjects.ConvertRegionToImage(*imageRegion);
    imageRegion->IntersectRect(pageObjects.GetImageRect());
    Kst::Check(!imageRegion->IsEmpty());

    const Kst::CPtr<IClassifier> classifier = CClassifiersManager::GetObject().GetClassifier(u"Pictures", name);
    Kst::Check(classifier != nullptr);
    const int target = classifier->GetTargetIndexAssociatedWith(u"2");
    Kst::Check(target != -1);
    return classifier->GetTargetQuality(
        CFeaturesCalculator::Calculate(classifier->GetDescription().FeaturesSet, *imageRegion, pageObjects), target);
}

}
