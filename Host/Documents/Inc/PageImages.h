#pragma once

#include <Images.h>
#include <PageDescription.h>

namespace Folian {

// The images from which a page is built. A black-and-white page has only the first, and so has one of more than 200 million
// pixels; a gray one has no colour. Where the light falls unevenly, as on a photograph, black is what is dark beside the
// paper around it.
struct CPageImages {
    Kst::CPtr<Image::IImage> BlackWhite;
    Kst::CPtr<Image::IImage> Gray;
    Kst::CPtr<Image::IImage> Colour;
};

// Reads the page's image, a PNG file, from the folder of its document. Transparent pixels lie on white paper. The
// resolution is the page's, else the file's; when there is none, or when it makes a huge page of letters as high as a
// hand, that of text of the usual size.
//
// The image is taken as it is or not at all: a file that cannot be read, is damaged or does not fit the page raises
// "ERR_FOLIAN__PAGE_IMAGE__BAD_FILE" with the file's name and the reason.
CPageImages ReadPageImages(const Scrivo::CPageDescription& page, const Kst::CUnicodeString& folder);

}
