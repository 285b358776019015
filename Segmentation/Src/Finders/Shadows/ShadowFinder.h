#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"
#include <PageInfo.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Finds the document on a scanned page: tells for each object of a search whether it belongs to it or to shadows, margins
// and noise, and fits the document to what belongs to it.
class CShadowFinder {
public:
    CShadowFinder(const Image::IRegion& analysedArea, const Scrivo::IPageObjects& pageObjects);

    // Null when nothing is left of the document.
    Kst::CPtrOwner<CShadowFinderResult> Find(const CShadowSearchContext& context) const;

private:
    const Image::IRegion& analysedArea;
    const Scrivo::IPageObjects& pageObjects;
    const TLanguageKind languageKind;

    static void setInitialStatuses(const CShadowSearchContext& context, CShadowFinderResult& result);
    CSRect findSearchRect(const CShadowSearchContext& context) const;
    void dropObjectsOutside(const CShadowSearchContext& context, CShadowFinderResult& result) const;
    CQuality getMinQuality(const CWordFragment& word) const;
};

}
