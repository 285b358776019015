#pragma once

#include <DebugInfoLogger.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragments;

// Makes the text lines of a region of which tables are built. They are cut at separators.
class CLinesBuilderForTableAnalysis : private CDebugInfoLogger {
public:
    CLinesBuilderForTableAnalysis(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects);
    ~CLinesBuilderForTableAnalysis() override;

    // The second form also takes words that stick out of the region, and answers the region with them.
    Kst::CPtr<CLineFragments> BuildLines();
    Kst::CPtr<CLineFragments> BuildLinesExtendingRegion(Kst::CPtr<Image::IRegion>& extendedRegion);
};

}
