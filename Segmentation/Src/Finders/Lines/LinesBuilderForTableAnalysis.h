#pragma once

#include <Object.h>
#include <ObjectsExtraction.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Makes the text lines of a region of which tables are built. They are cut at separators, and what cannot be text of a
// table is left out.
class CLinesBuilderForTableAnalysis {
public:
    CLinesBuilderForTableAnalysis(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects);
    ~CLinesBuilderForTableAnalysis();

    // Between these two calls, who asks for the lines of the same region gets the same lines.
    static void CreateCache();
    static void DestroyCache();

    void SetExtractionOption(bool value) { extractionOption = value; } // true at first; goes to the lines extraction

    // The second form makes new lines for who will change them. The third one also takes words that stick out of the region,
    // and answers the region with them.
    Kst::CPtr<CLineFragments> BuildLines() const;
    Kst::CPtr<CLineFragments> BuildOwnLines() const;
    Kst::CPtr<CLineFragments> BuildLinesExtendingRegion(Kst::CPtr<Image::IRegion>& extendedRegion) const;

private:
    const Kst::CPtr<const Image::IRegion> region;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const bool isDigitalPage;
    bool extractionOption = true;

    Kst::CPtr<CLineFragments> extractLineFragments(const CWords& words, const CAreas& barriers) const;
    Kst::CPtr<CLineFragments> buildLines(Image::IRegion& workingRegion, bool canExceedRegion) const;
};

}
