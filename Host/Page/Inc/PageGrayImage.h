#pragma once

#include <Object.h>
#include <Rect.h>

namespace Image {
class IImage;
}

namespace Folian {

class CGradientRleImage;

// The grey image of a page and what is measured on it.
class IPageGrayImage : public virtual Kst::IObject {
public:
    virtual Image::IImage* GetImage() const = 0;
    // A new image of what the rectangle covers of it. Of a black-and-white page no more is made grey.
    virtual Kst::CPtr<Image::IImage> CutPart(const Kst::CRect& rect) const = 0;
    virtual int GetImageKind() const = 0; // 0 scan, 1 photo

    // Marks where the brightness changes strongly along x (`first`, shows vertical borders) and along y (`second`).
    virtual void GetGradientImages(Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) const = 0;
};

}
