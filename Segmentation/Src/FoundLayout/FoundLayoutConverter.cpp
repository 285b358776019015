#include "FoundLayout/FoundLayoutConverter.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

CFoundLayoutConverter::CFoundLayoutConverter(Scrivo::IPageObjects* modelPage, Scrivo::IPageObjects* targetPage)
    : modelPage(modelPage), targetPage(targetPage) {
    Kst::Check(modelPage != targetPage);
}

CFoundLayoutConverter::~CFoundLayoutConverter() = default;

Kst::CPtr<const Image::IRegion> ConvertRegionBetweenPages(
    const Image::IRegion& region, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to) {
    if (from == to || region.IsEmpty())
        return &region;
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    result->IntersectRect(from->GetExtractedObjects()->GetPageRect());
    Kst::Check(!result->IsEmpty());
    from->ConvertRegionToImagePrepare(*result);
    from->ConvertRegionToImage(*result);
    to->ConvertRegionFromImage(*result);
    to->ConvertRegionFromImageFinish(*result);
    result->IntersectRect(to->GetExtractedObjects()->GetPageRect());
    Kst::Check(!result->IsEmpty());
    return result;
}

}
