#pragma once

#include "Models/ComplexPictures/PictureRegionCompletion.h"
#include "Models/ComplexPictures/PictureSeeds.h"

namespace Folian {

// Makes pictures of the seeds of a page and of its images from the source document. Parts of one picture are joined.
class CPictureRegionsFinder {
public:
    using CSeeds = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    explicit CPictureRegionsFinder(CComplexPicturesPage& page) : page(page), completion(page) {}

    // Fills the page's pictures. The dropped ones are those of the seeds.
    void Find(const CSeeds& seeds, CDroppedPictures dropped);

private:
    CComplexPicturesPage& page;
    CPictureRegionCompletion completion;

    bool isInsidePicture(const Image::IRegion& seed) const;
    bool isPicture(const Image::IRegion& region) const;
    void mergePictures();
    bool mergeIntoPicture(int index);
    bool findBridge(const CPictureRegion& a, const CPictureRegion& b, CSRect& bridge) const;
};

}
