#pragma once

#include <Object.h>
#include <Rect.h>
#include <Region.h>

namespace Image {

// Leads from the coordinates of a source image to those of the image made from it, and back.
class ICoordinatesConverter : public virtual Kst::IObject {
public:
    virtual void ConvertPoint(Kst::CPoint& point, bool backward = false) const = 0;
    // Rounds outward, so that a rectangle never vanishes. An empty one becomes the zero rectangle.
    virtual void ConvertRect(Kst::CRect& rect, bool backward = false) const = 0;
    virtual void ConvertRegion(IRegion& region, bool backward = false) const = 0;
    virtual Kst::CSize GetFinalSize() const = 0; // of the result image; (0, 0) when unknown
};

// "Image.CompoundCoordinatesConverter": converters one after another; without any it changes nothing.
class ICompoundCoordinatesConverter : public ICoordinatesConverter {
public:
    // Adds a converter. Of a compound the parts are taken that it has at this moment.
    virtual void AddConverter(const ICoordinatesConverter* converter) = 0;
};

// "Image.CoordinatesConvertersCreator"
class ICoordinatesConvertersCreator : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ICoordinatesConverter> CreateScaleConverter(const Kst::CSize& from, const Kst::CSize& to) = 0;
    // `offset` is the place of the result's origin in the source.
    virtual Kst::CPtr<ICoordinatesConverter> CreateShiftConverter(
        const Kst::CSize& from, const Kst::CSize& to, const Kst::CPoint& offset) = 0;
    // Changes no coordinates.
    virtual Kst::CPtr<ICoordinatesConverter> CreateResolutionConverter(int xResolution, int yResolution) = 0;
};

}
