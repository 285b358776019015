#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <RleData.h>

#include <cstdint>

namespace Image {

// A set of pixels. Made by the object factory as "Image.Region", at first empty:
//
//     Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
//     region->SetRects(wordRects);
//     region->IntersectRect(column);
//
// Rectangles are half-open; an empty or inverted one has no pixels. Pixels have x and y from -32768 to 32766: what an
// operation would put outside is cut off silently.
//
// A region always is in its normal form: rows with equal runs that follow each other are one band. So regions with the
// same pixels list the same rectangles, whatever was done to them. A region that is one rectangle costs no more than a
// rectangle, and copying is free until one of the copies changes. An operation that fails leaves the region unchanged.
class IRegion : public virtual Kst::IObject {
public:
    // Whole content.
    virtual Kst::CPtr<IRegion> Copy() const = 0;
    virtual void Assign(const IRegion& other) = 0;
    virtual void SetRect(const Kst::CRect& rect) = 0;
    // The union: the rectangles may overlap, come in any order and be empty.
    virtual void SetRects(const Kst::CArray<Kst::CRect>& rects) = 0;
    // `rowCount` rows one after another, each closed by `RleRowEnd`. `origin` is added to the runs and rows.
    virtual void SetRuns(const CRleRun* runs, int rowCount, const Kst::CPoint& origin) = 0;
    // The points are corners of the pixel grid. A pixel belongs to the polygon when its centre does, by the even-odd
    // rule; the polygon closes itself.
    virtual void SetPolygon(const Kst::CArray<Kst::CPoint>& points) = 0;

    // Set operations, in place.
    virtual void IntersectRect(const Kst::CRect& rect) = 0;
    virtual void Intersect(const IRegion& other) = 0;
    virtual void UniteRect(const Kst::CRect& rect) = 0;
    virtual void Unite(const IRegion& other) = 0;
    virtual void SubtractRect(const Kst::CRect& rect) = 0;
    virtual void SubtractRegion(const IRegion& other) = 0;
    virtual void Xor(const IRegion& other) = 0;

    // Shape, in place.
    // Grows by dx to the left and right and by dy up and down; negative amounts shrink. With different signs the region
    // is shrunk first.
    virtual void Inflate(int dx, int dy) = 0;
    virtual void Offset(int dx, int dy) = 0;
    virtual void Transpose() = 0; // exchanges x and y

    // Tests.
    virtual bool IsEmpty() const = 0;
    virtual bool IsRectangular() const = 0; // true also for an empty region
    virtual bool IsConnected() const = 0; // one part, corners connect; false for an empty region
    virtual bool Equals(const IRegion& other) const = 0;
    virtual bool IntersectsRect(const Kst::CRect& rect) const = 0;
    virtual bool Intersects(const IRegion& other) const = 0;
    virtual bool ContainsRect(const Kst::CRect& rect) const = 0; // true for an empty rectangle
    virtual bool ContainsRegion(const IRegion& other) const = 0; // true for an empty region

    // Measures.
    virtual Kst::CRect GetBoundingRect() const = 0; // the zero rectangle when empty
    virtual std::int64_t GetArea() const = 0;
    virtual std::int64_t GetPixelCountInRect(const Kst::CRect& rect) const = 0;
    virtual std::int64_t GetCommonArea(const IRegion& other) const = 0;

    // Listings. An output array is emptied first.
    // The runs of a row, valid until the region is changed or released; `RleRowEnd` alone for a row without pixels.
    virtual const CRleRun* GetRowRuns(int y) const = 0;
    // Disjoint rectangles that cover the region exactly: its bands from top to bottom, in each the runs from left to
    // right.
    virtual void GetRects(Kst::CArray<Kst::CRect>& rects) const = 0;
    // The row gaps filled: one rectangle from the first to the last pixel of the rows.
    virtual void GetSimplifiedRects(Kst::CArray<Kst::CRect>& rects) const = 0;
    virtual void GetNormalizedRects(Kst::CArray<Kst::CRect>& rects) const = 0; // the same as GetRects
    // The connected parts, by the top row and then the left end of their first run.
    virtual void GetComponents(Kst::CArray<Kst::CPtr<IRegion>>& parts, bool cornersSeparate) const = 0;
    // The parts of the background that the region encloses. With `cornersJoin` the background also connects through
    // corners.
    virtual void GetHoles(Kst::CArray<Kst::CPtr<IRegion>>& holes, bool cornersJoin) const = 0;
};

}
