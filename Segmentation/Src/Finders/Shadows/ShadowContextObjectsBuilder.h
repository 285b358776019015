#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"
#include <DebugInfoLogger.h>
#include <PageObjectsSource.h>

namespace Folian {

class IPageRecognizer;

// Gathers what tells where the document of a page ends.
class CShadowContextObjectsBuilder : private CDebugInfoLogger {
public:
    CShadowContextObjectsBuilder(const Image::IRegion* area, bool isDoublePagePart, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer); // may be null

    // Fills an empty record. False when the page has no text to hold on to.
    bool Build(CShadowContextObjects& contextObjects) const;

private:
    Kst::CPtr<const Image::IRegion> area;
    bool isDoublePagePart;
    Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CPtr<IPageRecognizer> recognizer;
};

}
