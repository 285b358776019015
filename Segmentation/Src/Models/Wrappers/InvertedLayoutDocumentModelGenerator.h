#pragma once

#include "Models/Wrappers/CompetingPagesGenerator.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class IExtractedObjects;

// Lets the analysis of the inverted page compete with that of the page itself. Takes the place of a layout generator
// where `IsReadInverted`.
class CInvertedLayoutDocumentModelGenerator : public CCompetingPagesGenerator {
public:
    CInvertedLayoutDocumentModelGenerator();

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;

private:
    bool createInvertedChild();
};

// Reads a part of the page as one with a layout of its own. The page cut recursively may be null; where light text stands
// on dark it is not needed.
Kst::CPtr<COrDocumentModelGenerator> MakeLayoutGenerator(bool isLightOnDark, CRxycPage* rxycPage);

// Whether inverted zones cover most of the area and nearly all of its border. Blank margins do not count as border,
// unless `skipTrimming` is set.
bool IsSurroundedByInvertedZones(
    const IExtractedObjects& extractedObjects, const Image::IRegion& area, bool skipTrimming);

// Dark ground surrounds the area, and most of its text is light.
bool IsReadInverted(const Scrivo::IPageObjects& page, const Image::IRegion& area);

// Dark ground surrounds the area, but most of its text is dark: it stands on a light sheet.
bool IsSheetInDarkFrame(const Scrivo::IPageObjects& page, const Image::IRegion& area);

}
