#pragma once

#include "FoundObjects.h"
#include "PageMapping.h"
#include "PageSkew.h"

namespace Folian {

// The content of a part of a page: what lies in the region by at least a half, cut to its bounds and mapped. Text keeps
// its runs, pictures their images, and the separators come from the objects of the page.
CPageContent CreatePartContent(const CPageContent& page, const CFoundObjects& objects, const Image::IRegion& region,
    const CPageMapping& mapping, bool isInverted);

// The content of a whole page as it would be if its lines did not lean. Separators are sought anew.
CPageContent CreateStraightContent(const CPageContent& page, const CPageSkew& skew);

}
