#pragma once

#include <Object.h>
#include <Rect.h>

namespace Image {
class IImage;
}

namespace Scrivo {
struct CPageDescription;
}

namespace Folian {

// How a page that lies on its side or head, or whose lines lean, is laid upright and straight, and where its places are
// then found on the image. `IPageBuilder` makes it.
class IPagePlacement : public virtual Kst::IObject {
public:
    // The same of the upright page; of no image none. Words remember the boxes that they were given.
    virtual Kst::CPtr<Image::IImage> LayUpright(Image::IImage* image) const = 0;
    virtual void LayUpright(Scrivo::CPageDescription& description) const = 0;

    virtual Kst::CSize GetImageSize() const = 0;
    // The bounds on the image of a rectangle of the upright page.
    virtual Kst::CRect GetBoundsOnImage(const Kst::CRect& rect) const = 0;
    // The rotation on the image of a text that has this one on the upright page.
    virtual int GetRotationOnImage(int rotation) const = 0;
};

}
