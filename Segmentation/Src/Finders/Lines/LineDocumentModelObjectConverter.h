#pragma once

#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineDocumentModelObject;
class CRasterObjectInfo;
class CWordFragment;

// Brings lines and words that were found on a turned copy of a page back to the page, where they are vertical:
//
//     const CLineDocumentModelObjectConverter converter(page, turnedPage);
//     const Kst::CPtr<CLineDocumentModelObject> line = converter.ConvertLine(*turnedLine, isTurnedPageInverted);
//
// Objects are cut to both pages.
class CLineDocumentModelObjectConverter {
public:
    // The caller keeps both pages, which must be different objects.
    CLineDocumentModelObjectConverter(Scrivo::IPageObjects* target, const Scrivo::IPageObjects* source);

    // The line keeps the qualities that it has on the copy.
    Kst::CPtr<CLineDocumentModelObject> ConvertLine(const CLineDocumentModelObject& line, bool mustInvert) const;
    Kst::CPtr<CWordFragment> ConvertWordFragment(const CWordFragment& word, bool mustInvert) const;

private:
    Scrivo::IPageObjects* const target;
    const Scrivo::IPageObjects* const source;
    const CSRect targetRect;

    CSRect convertRect(const CSRect& rect) const;
    Kst::CPtr<Image::IRegion> convertRegion(const Image::IRegion& region) const;
    Kst::CPtr<CRasterObjectInfo> convertRasterInfo(const CRasterObjectInfo& rasterInfo) const;
};

}
