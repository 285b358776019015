#pragma once

#include "FoundLayout/FoundBlock.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <SeparatorsBox.h>
#include <UnicodeString.h>
#include <WordFragment.h>

namespace Folian {

// The part of a page that one picture takes.
struct CPictureRegion {
    CSRect Rect; // the bounds of the region
    Kst::CPtr<Image::IRegion> Region; // shared with no other picture
    bool IsRectangular = false;
    bool IsText = false; // what is written on it is text of the page
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> Texts;
    Kst::CArray<Kst::CPtr<CTableDocumentModelObject>> Tables;
    Kst::CArray<const CWordFragment*> XPictures; // images of the source document that it comes from or took in

    void SetRegion(const Kst::CPtr<Image::IRegion>& newRegion);
    // False: the region contains it already.
    bool Add(const CSRect& rect);
    bool Add(const Image::IRegion& part);
    void AddXPicture(const CWordFragment* picture); // once
};

// A part of the page beside the pictures, and how it was read.
struct CTextArea {
    struct CBlock {
        Kst::CPtr<CFoundBlock> Block;
        bool IsOverPicture = false;
    };

    CDocumentModelContext Context;
    Kst::CPtr<CDocumentModelInstance> Instance;
    Kst::CArray<CBlock> Blocks;
};

// What is known of a page while it is read as complex pictures, and what was found so far. The context must outlive it.
class CComplexPicturesPage {
public:
    explicit CComplexPicturesPage(const CDocumentModelContext& context);
    ~CComplexPicturesPage();

    const CDocumentModelContext& Context;
    const Image::IRegion& Area;
    const CSRect AreaRect;
    Scrivo::IPageObjects& PageObjects;
    IExtractedObjects& Objects;

    Kst::CArray<Kst::CPtr<CWordFragment>> XPictures; // images of the source document that show something in the area
    Kst::CPtr<CLineFragments> Lines; // of the text outside the seeds
    Kst::CPtr<CLineFragments> InvertedLines;
    int TextHeight = -1;
    Kst::CArray<CSeparatorsBox> SeparatorsBoxes; // the largest first

    Kst::CArray<CPictureRegion> Pictures;
    bool IsSinglePicture = false; // the only picture stands for the whole area
    Kst::CArray<CTextArea> TextAreas;

    int ToPixels(int points) const;
    bool IsInArea(const CRegionObject& object) const;
    // How much a region looks like a picture, see `CPictureClassifier`.
    CQuality RatePicture(const Image::IRegion& region, const Kst::CUnicodeString& classifier) const;
};

// The objects that strictly overlap the rectangle.
template <class T> Kst::CArray<T*> FindObjects(const CRectangularObjectsContainer<T>& objects, const CSRect& rect) {
    Kst::CArray<T*> found;
    objects.GetObjectsIntersectingRect(rect, found);
    return found;
}

// The rectangle made larger on all sides, without a limit of its coordinates.
inline Kst::CRect GetWidenedRect(const CSRect& rect, int margin) {
    return {rect.Left - margin, rect.Top - margin, rect.Right + margin, rect.Bottom + margin};
}

}
