#pragma once

#include <Array.h>
#include <List.h>
#include <Quality.h>
#include <RasterInfo.h>
#include <RectangularArea.h>
#include <Region.h>

namespace Folian {

class CBlackSeparator;
class CWordFragment;

// Handwriting that was found on the page, with the objects that it was read as at first: words, and thick strokes that
// passed for rules. The objects belong to the page.
class CHandwrittenText : public CRectangularArea, public Kst::CListNode<CHandwrittenText> {
public:
    // The object must have raster information.
    CHandwrittenText(const CWordFragment& word, bool isWordCandidate);
    CHandwrittenText(const CBlackSeparator& separator, bool isWordCandidate);

    // Takes in the other text, which stays as it is. What was known of the quality is forgotten. With `isLinked` the
    // region also covers a gap between the two.
    void Merge(const CHandwrittenText& other, bool isLinked);

    Kst::CPtr<Image::IRegion> Region; // its own copy
    CQuality TextQuality; // how surely it is no printed text
    CQuality PictureQuality; // how surely it is no part of a picture
    double Probability = -1.0; // unknown as yet
    bool IsWordCandidate;
    Kst::CPtr<CRasterObjectInfo> RasterInfo; // of all its objects
    Kst::CArray<const CWordFragment*> WordFragments;
    Kst::CArray<const CBlackSeparator*> BlackSeparators;

private:
    template <class T> void takeShape(const T& object);
};

}
