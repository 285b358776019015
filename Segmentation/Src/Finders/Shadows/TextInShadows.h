#pragma once

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;
struct CShadowOnDocument;

// Light text on dark ground looks like a shadow, but it was printed there. It belongs to the document, with all of its
// lines, and so do lines at the very edge of the document.
void TakeTextOutOfShadows(
    const IExtractedObjects& extractedObjects, const Image::IRegion& document, Image::IRegion& shadows);

// Answers the document with such text, the dark panels that it stands on and all beside them. Text of the facing page
// stays outside.
Kst::CPtr<Image::IRegion> CreateRegionWithText(
    const IExtractedObjects& extractedObjects, const CShadowOnDocument& document);

// Whether the part holds much of the text, as it does beside a document that ends too early.
bool HasMuchText(const IExtractedObjects& extractedObjects, const Image::IRegion& part, const Image::IRegion& whole);

}
