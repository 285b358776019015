#pragma once

#include "Finders/Shadows/ShadowNoiseProfiles.h"

namespace Folian {

// Moves the edges of the document inward over margins that hold noise and no text. The inner areas of the search always
// stay in the document.
class CShadowNoiseRemover {
public:
    explicit CShadowNoiseRemover(const Scrivo::IPageObjects& pageObjects);

    // Narrows the rectangle of the result; reads the statuses of its objects.
    void RemoveNoise(const CShadowSearchContext& context, CShadowFinderResult& result) const;

private:
    class CRun;

    const Scrivo::IPageObjects& pageObjects;
};

}
