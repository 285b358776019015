#pragma once

#include "Objects/CaptionedDocumentModelObject.h"
#include <functional>
#include <HashTable.h>
#include <SeparatorsBox.h>
#include <UnicodeString.h>

namespace Image {
class IRegion;
}

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

struct CPicturePart {
    CSRect Rect; // the picture with its frame, without captions
    Kst::CPtr<const Image::IRegion> Region;
    CSeparatorsBox SeparatorsBox; // the frame of separators around it; its rectangle is empty when there is none
};

// What is known of the page's raster components inside a picture: sums over the small ones and over the large ones.
// -1 in one of a pair: nothing is known.
struct CPictureComponents {
    int SmallMass = -1; // black pixels
    int LargeMass = -1;
    int SmallExtent = -1; // runs of rows and columns
    int LargeExtent = -1;
};

// A picture with its captions and the text inside it.
//
//     const Kst::CPtr<CPictureDocumentModelObject> picture =
//         CPictureDocumentModelObject::Create(region, pageObjects, false);
//     picture->SetBaseQuality(quality); // and whatever else is known
//     picture->UpdateRect();
//
// The quality needs `UpdateRect`, again after every change, and something to judge by: a quality from outside, both
// classifier qualities or one pair of the component sums.
class CPictureDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    using CXPictures = Kst::CHashTable<const Sidelo::IDocumentImage*>;
    using CInnerObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;

    // A fixed quality is the best one, whatever is known.
    static Kst::CPtr<CPictureDocumentModelObject> Create(
        const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, bool isQualityFixed);
    ~CPictureDocumentModelObject() override;

    void SetBaseQuality(CQuality value);
    void SetClassifierQualities(CQuality newDescriptiveQuality, CQuality newPictureVsTextQuality);
    void SetComponentStatistics(const CPictureComponents& newComponents);
    void SetSeparatorsBox(const CSeparatorsBox& box);
    void AddInnerObject(CDocumentModelObject* object);
    // They are looked for when somebody asks for them: most pictures that are tried are given up before.
    void SetInnerObjectsSearch(std::function<CInnerObjects()> search) { innerObjectsSearch = std::move(search); }

    // The images of the source document that words inside the picture refer to.
    const CXPictures& GetXPictures() const { return xPictures; }
    void SetXPictures(const CXPictures& images);
    void AddXPicture(const Sidelo::IDocumentImage* image);

    bool IsBackground() const { return isBackground; }
    void SetBackground(bool value) { isBackground = value; }

    void UpdateRect();
    CQuality GetQuality() const;
    bool IsQualityFixed() const { return isQualityFixed; }

    const CPicturePart& GetPictureRect() const { return part; }
    bool HasSeparatorsBox() const { return !part.SeparatorsBox.Rect.IsEmpty(); }
    const CInnerObjects& GetInnerObjects() const;

private:
    CPicturePart part;
    const bool isQualityFixed;
    bool isBackground = false;
    CQuality baseQuality;
    CQuality descriptiveQuality;
    CQuality pictureVsTextQuality;
    CPictureComponents components;
    CXPictures xPictures;
    mutable CInnerObjects innerObjects;
    mutable std::function<CInnerObjects()> innerObjectsSearch; // empty: all are there
    CQuality quality;
    bool isCalculated = false;

    CPictureDocumentModelObject(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, bool isQualityFixed);

    void onCaptionChanged() override { isCalculated = false; }
    void calculatePictureRect();
    CQuality calculateQuality() const;
    CQuality calculateClassifiersQuality() const;
};

}
