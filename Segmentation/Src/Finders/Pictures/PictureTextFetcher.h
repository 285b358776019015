#pragma once

#include "Objects/Text/UnconstrainedText.h"
#include <DebugInfoLogger.h>
#include <LineFragment.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

// Makes texts of the lines that lie on a picture:
//
//     CPictureTextFetcher fetcher(pictureRegion, pageObjects, pageInfo);
//     fetcher.CollectLines(pageLines);
//     fetcher.FetchText(true, texts);
class CPictureTextFetcher : private CDebugInfoLogger {
public:
    CPictureTextFetcher(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, Scrivo::IPageInfo* pageInfo);
    ~CPictureTextFetcher() override;

    // The lines must outlive the fetcher.
    void SetLines(const Kst::CArray<CLineFragment*>& lines);
    void CollectLines(const CLineFragments& lines);

    // The flag is that of the texts. Empties the array first.
    void FetchText(bool modeFlag, Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts);
};

}
