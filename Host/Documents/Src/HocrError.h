#pragma once

#include <Errors.h>

namespace Scrivo {

// Texts: the name of the document, the place as "line:column" and the reason.
inline constexpr Kst::CMessage BadHocrDocument(u"ERR_SCRIVO__HOCR__BAD_DOCUMENT");

}
