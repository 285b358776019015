#pragma once

#include <iosfwd>
#include <PageDescription.h>
#include <string_view>
#include <vector>

namespace Folian {
class IPagePlacement;
}

namespace Scrivo {

class ILayout;

struct CLayoutPage {
    const CPageDescription* Description;
    const ILayout* Layout;
    const Folian::IPagePlacement* Placement =
        nullptr; // how both lie on the image, when they are of a page laid upright
};

// Reads the pages of an hOCR document. A document with any fault is refused as a whole, with the error
// "ERR_SCRIVO__HOCR__BAD_DOCUMENT": the document's name, the place as "line:column" and the reason.
std::vector<CPageDescription> ReadHocr(std::string_view text, const Kst::CUnicodeString& documentName);

// Writes complete layouts as an hOCR document: equal input gives equal bytes. Answers how many words lie in no block
// and are therefore not written.
int WriteHocr(std::ostream& stream, const std::vector<CLayoutPage>& pages);

}
