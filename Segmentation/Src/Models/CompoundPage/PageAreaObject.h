#pragma once

#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <LineFragment.h>
#include <Object.h>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <Region.h>
#include <SeparatorsBox.h>
#include <SeparatorVariant.h>

namespace Folian::CompoundPageDocumentModelGenerator {

enum TPageAreaObjectType {
    PAOT_LineFragment,
    PAOT_Table,
    PAOT_Chart,
    PAOT_Picture,
    PAOT_SeparatorsBox,
    PAOT_RectangularObject,
    PAOT_InvertedZone,
    PAOT_TextureArea,
    PAOT_WordFragment,
    PAOT_RasterComponent,
    PAOT_Separator,
    PAOT_AdditionalTextBlock,
    PAOT_Count
};

// The page area that objects are cut to. The region must outlive the clip.
class CPageAreaClip {
public:
    explicit CPageAreaClip(const Image::IRegion& region) : region(region), rect(region.GetBoundingRect()) {}

    const Image::IRegion& GetRegion() const { return region; }
    const CSRect& GetRect() const { return rect; }

private:
    const Image::IRegion& region;
    const CSRect rect;
};

// The place of an object in a page area. Without a region it is the plain rectangle.
struct CPageAreaShape {
    CSRect Rect;
    Kst::CPtr<const Image::IRegion> Region;
};

// What lies in a page area, cut to it. It never changes, and belongs to whoever holds it.
class CPageAreaObject : public CRectangularArea {
public:
    CPageAreaObject& operator=(const CPageAreaObject&) = delete;
    virtual ~CPageAreaObject() = default;

    virtual TPageAreaObjectType GetType() const = 0;
    virtual CPageAreaObject* Clone() const = 0; // belongs to the caller

    bool IsRectangular() const { return region == nullptr; }
    Kst::CPtr<const Image::IRegion> GetRegion() const; // a new one of the rectangle where there is none

protected:
    explicit CPageAreaObject(const CPageAreaShape& shape);
    CPageAreaObject(const CPageAreaObject&) = default;

private:
    const Kst::CPtr<const Image::IRegion> region;
};

// The place of each kind of object in the area, which it must meet. Charts, boxes and lines of several words are never
// cut.
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CLineFragment& line);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CChartDocumentModelObject& chart);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CPictureDocumentModelObject& picture);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CSeparatorsBox& box);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CRectangularObject& object);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CInvertedZone& zone);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CTextureArea& texture);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CSeparatorVariant& separator);
CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CAdditionalTextBlock& block);

// Shares an object that lives elsewhere.
template <class T, TPageAreaObjectType type> class CStandardSharedPageAreaObject : public CPageAreaObject {
public:
    // The object may be a new one that nobody holds yet.
    CStandardSharedPageAreaObject(const CPageAreaClip& clip, const Kst::CPtr<T>& object)
        : CPageAreaObject(GetShapeInArea(clip, *object)), object(object) {}

    TPageAreaObjectType GetType() const override { return type; }
    CPageAreaObject* Clone() const override { return new CStandardSharedPageAreaObject(*this); }
    T* GetObject() const { return object.Ptr(); }

private:
    const Kst::CPtr<T> object;
};

// Holds a copy of a small value.
template <class T, TPageAreaObjectType type> class CStandardCopyablePageAreaObject : public CPageAreaObject {
public:
    CStandardCopyablePageAreaObject(const CPageAreaClip& clip, const T& object)
        : CPageAreaObject(GetShapeInArea(clip, object)), object(object) {}

    TPageAreaObjectType GetType() const override { return type; }
    CPageAreaObject* Clone() const override { return new CStandardCopyablePageAreaObject(*this); }
    const T* GetObject() const { return &object; }

private:
    const T object;
};

// Owns an object that was made for the area; a clone gets a copy of its own.
template <class T, TPageAreaObjectType type> class CStandardOwnedPageAreaObject : public CPageAreaObject {
public:
    CStandardOwnedPageAreaObject(const CPageAreaClip& clip, Kst::CPtrOwner<T> object)
        : CPageAreaObject(GetShapeInArea(clip, *object)), object(std::move(object)) {}
    CStandardOwnedPageAreaObject(const CStandardOwnedPageAreaObject& other)
        : CPageAreaObject(other), object(new T(*other.object)) {}

    TPageAreaObjectType GetType() const override { return type; }
    CPageAreaObject* Clone() const override { return new CStandardOwnedPageAreaObject(*this); }
    const T* GetObject() const { return object.Ptr(); }

private:
    const Kst::CPtrOwner<T> object;
};

using CPageAreaLine = CStandardSharedPageAreaObject<const CLineFragment, PAOT_LineFragment>;
using CPageAreaTable = CStandardSharedPageAreaObject<const CTableDocumentModelObject, PAOT_Table>;
using CPageAreaChart = CStandardSharedPageAreaObject<const CChartDocumentModelObject, PAOT_Chart>;
using CPageAreaPicture = CStandardSharedPageAreaObject<const CPictureDocumentModelObject, PAOT_Picture>;
using CPageAreaSeparatorsBox = CStandardCopyablePageAreaObject<CSeparatorsBox, PAOT_SeparatorsBox>;
using CPageAreaRectangularObject = CStandardSharedPageAreaObject<const CRectangularObject, PAOT_RectangularObject>;
using CPageAreaInvertedZone = CStandardSharedPageAreaObject<const CInvertedZone, PAOT_InvertedZone>;
using CPageAreaTexture = CStandardSharedPageAreaObject<const CTextureArea, PAOT_TextureArea>;
using CPageAreaWord = CStandardSharedPageAreaObject<const CWordFragment, PAOT_WordFragment>;
using CPageAreaRasterComponent = CStandardSharedPageAreaObject<const CRasterComponent, PAOT_RasterComponent>;
using CPageAreaSeparator = CStandardCopyablePageAreaObject<CSeparatorVariant, PAOT_Separator>;
using CPageAreaTextBlock = CStandardOwnedPageAreaObject<CAdditionalTextBlock, PAOT_AdditionalTextBlock>;

}
