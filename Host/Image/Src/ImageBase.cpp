/*
 * Refuses sizes outside 1 to 32767 and resolutions below 1 before an image with them can exist.
 */
#include "ImageBase.h"

#include <Errors.h>

namespace Image {

CImageInfo::CImageInfo(const Kst::CSize& size, int xResolution, int yResolution)
    : size(size), xResolution(xResolution), yResolution(yResolution) {
    Kst::Check(size.Width >= 1 && size.Width <= MaxImageSize && size.Height >= 1 && size.Height <= MaxImageSize);
    Kst::Check(xResolution >= 1 && yResolution >= 1);
}

}
