#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"
#include <HashTable.h>
#include <Map.h>

namespace Folian {

class CMarginTexts;
class CRasterComponent;
class CShapesParts;

// Lets the region of a picture take in what belongs to it of the things around. Each step looks at one kind of object and
// tells whether the region grew; an object is taken once for a picture.
//
//     CPictureRegionGrowth growth(page);
//     growth.StartPicture();
//     while (growth.AbsorbInvertedZones(picture) | growth.AbsorbWords(picture)) ...
class CPictureRegionGrowth {
public:
    explicit CPictureRegionGrowth(const CComplexPicturesPage& page);
    ~CPictureRegionGrowth();

    void StartPicture();

    bool AbsorbInvertedZones(CPictureRegion& picture);
    bool AbsorbSeparators(CPictureRegion& picture);
    bool AbsorbRasterComponents(CPictureRegion& picture);
    bool AbsorbWords(CPictureRegion& picture); // marks that were badly read as such
    bool AbsorbXPictures(CPictureRegion& picture); // images of the source document

private:
    const CComplexPicturesPage& page;
    const int minPictureSize;
    const Kst::CPtrOwner<CMarginTexts> marginTexts;
    const Kst::CPtrOwner<CShapesParts> shapesParts;
    Kst::CMap<const CRasterComponent*, Kst::CPtr<Image::IRegion>> componentRegions;
    Kst::CHashTable<const CRectangularArea*> taken;

    const CWordFragment* findEnclosingXPicture(const CPictureRegion& picture) const;
    Kst::CPtr<Image::IRegion> getComponentRegion(const CRasterComponent& component);
    Kst::CPtr<Image::IRegion> buildComponentRegion(const CRasterComponent& component) const;
    bool isPartOfPicture(const CRasterComponent& component, const CPictureRegion& picture) const;
    bool absorbDocumentImage(CWordFragment& image, CPictureRegion& picture);
    CSRect calculateContentRect(const CWordFragment& image) const;
};

}
