#pragma once

#include <HashTable.h>
#include <ObjectsContainer.h>
#include <Quality.h>
#include <RasterInfo.h>
#include <RegionObject.h>
#include <XObjectInfo.h>

namespace Folian {

// A word of the page, or a mark that was taken for one.
//
// The kernel is the band of the lower-case letters, between the upper line and the base line. These lie across the
// text: they are y for horizontal and x for vertical words, and -1 while unset.
class CWordFragment : public CRegionObject {
public:
    CWordFragment() = default;
    explicit CWordFragment(const CSRect& rect) : CRegionObject(rect) {}

    bool IsInverted() const { return isInverted; } // light on dark
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }
    bool IsSignature() const { return isSignature; } // found by a network
    void SetSignature(bool value) { isSignature = value; }

    // How sure it is that the word is text, read rightly.
    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }

    // How sure it is that the word is a mark or noise and no letters; the border is 512.
    CQuality GetSecondQuality() const { return secondQuality; }
    void SetSecondQuality(CQuality value) { secondQuality = value; }

    int GetUpperLine() const { return upperLine; }
    int GetBaseLine() const { return baseLine; }
    void SetKernelLines(int upper, int base);
    int GetKernelHeight() const; // -1 while a line is unset
    CSRect GetKernelRect() const; // all 0 while a line is unset

    // The kernel inside the word, or the whole word when there is none. Empty only for an empty word.
    CSRect CalculateRoughKernelRect() const;

    CRasterObjectInfo* GetRasterInfo() const { return rasterInfo.Ptr(); } // or null
    void SetRasterInfo(CRasterObjectInfo* info) { rasterInfo = info; }
    CXObjectInfo* GetXObjectInfo() const { return xObjectInfo.Ptr(); } // or null
    void SetXObjectInfo(CXObjectInfo* info) { xObjectInfo = info; }

    // Whether the word comes from a picture of the source document and not from its text.
    bool IsXPicture() const;
    void AddXPicturesTo(Kst::CHashTable<const Sidelo::IDocumentImage*>& images) const;

    int SourceValue = 0;

    // Scratch of one running operation, which clears them first.
    mutable unsigned Marks = 0;
    mutable const void* Owner = nullptr;

private:
    CQuality quality;
    CQuality secondQuality;
    short upperLine = -1;
    short baseLine = -1;
    bool isInverted = false;
    bool isVertical = false;
    bool isSignature = false;
    Kst::CPtr<CRasterObjectInfo> rasterInfo;
    Kst::CPtr<CXObjectInfo> xObjectInfo;
};

class CWordFragments : public CRectangularObjectsContainer<CWordFragment> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
