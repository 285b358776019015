#pragma once

#include <PageInfo.h>

namespace Folian {

// Whether the words of a page come from the text layer of a document and not from its image.
inline bool IsDigitalPage(const Scrivo::IPageInfo& pageInfo) {
    return pageInfo.GetPageKind() == 2;
}

}
