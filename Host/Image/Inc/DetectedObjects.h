#pragma once

#include <Array.h>
#include <Images.h>
#include <Object.h>
#include <Rect.h>

#include <optional>

namespace Gavrel::Geometry {
class CPolygon;
}

namespace Image {

// "Image.CheckmarkClassifier"
class ICheckmarkClassifier : public virtual Kst::IObject {
public:
    // Accepts every rectangle that has pixels of the image: the page's own checkmark candidates and their qualities
    // decide.
    virtual bool IsCheckmark(const IImage& image, const Kst::CRect& rect) = 0;
    // Whether there is more than a speck inside the outline of a box. The image is gray or black and white.
    virtual bool IsTicked(const IImage& image, const Kst::CRect& box) = 0;
};

struct CGuideLine {
    Kst::CPoint Start;
    Kst::CPoint End;
};

// What a detector found on an image: its outline in image coordinates and how sure it is, from 0 to 1.
class IDetectedObject : public virtual Kst::IObject {
public:
    virtual const Gavrel::Geometry::CPolygon& GetOutline() const = 0;
    virtual double GetConfidence() const = 0;
    virtual Kst::CPtr<IDetectedObject> GetListElement() = 0; // the object itself
};

// A text line between its two guide lines.
class IDetectedTextObject : public IDetectedObject {
public:
    virtual std::optional<bool> IsVertical() const = 0;
    virtual CGuideLine GetFirstGuideLine() const = 0;
    virtual CGuideLine GetSecondGuideLine() const = 0;
};

// "Image.Analysis.DetectedObjects": keeps the order and repeated objects.
class IDetectedObjects : public virtual Kst::IObject {
public:
    virtual void AddObject(IDetectedObject* object) = 0;
    virtual const Kst::CArray<Kst::CPtr<IDetectedObject>>& GetObjects() const = 0;
};

}
