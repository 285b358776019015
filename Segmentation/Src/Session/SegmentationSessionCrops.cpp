// The page as a scanned sheet: which part of the image is the document, and what else could be cut away.

#include "Finders/Shadows/ShadowExpert.h"
#include "Finders/Shadows/TextInShadows.h"
#include "Session/SegmentationSession.h"
#include <algorithm>
#include <AnalysisParams.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxImageSide = 32767;

// Converts a length, to no more pixels than a page can have.
int convertToPixels(const Kst::rational& inches, int resolution) {
    return std::min(ConvertInchesToPixels(inches, resolution), MaxImageSide);
}

}

void CSegmentationSession::clipToDocumentImage(Image::IRegion& region) const {
    pageObjects->ConvertRegionToImagePrepare(region);
    pageObjects->ConvertRegionToImage(region);
    region.Intersect(*pageObjects->GetRegion());
}

Kst::CPtr<Image::IRegion> CSegmentationSession::FindDocumentRegion() const {
    const Kst::CPtr<Image::IRegion> pageRegion = CreateRegion(pageObjects->GetExtractedObjects()->GetPageRect());
    CShadowExpert expert(
        pageRegion.Ptr(), pageObjects.Ptr(), false, 1, pageParams->GetShouldFindHandwrittenTexts(), recognizer.Ptr());
    const Kst::CPtr<CShadowOnDocument> document = expert.GetNextShadowOnDocument();
    const Kst::CPtr<Image::IRegion> region =
        document != nullptr ? CreateRegionWithText(*pageObjects->GetExtractedObjects(), *document) : pageRegion;
    clipToDocumentImage(*region);
    return region;
}

// Finds regions to crop by any two of width, height and proportion, which give the third; all three must agree.
void CSegmentationSession::FindCropRegionsByProportion(CRegions& regions, int count, const Kst::rational& marginX,
    const Kst::rational& marginY, Kst::rational width, Kst::rational height, const Kst::rational& proportion) const {
    if (width == 0)
        width = height / proportion;
    else if (height == 0)
        height = width * proportion;
    else
        Kst::Check(proportion == 0 || proportion == height / width);
    FindCropRegions(regions, count, marginX, marginY, width, height);
}

void CSegmentationSession::FindCropRegions(CRegions& regions, int count, const Kst::rational& marginX,
    const Kst::rational& marginY, const Kst::rational& width, const Kst::rational& height) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const Kst::CPtr<Image::IRegion> pageRegion = CreateRegion(pageObjects->GetExtractedObjects()->GetPageRect());
    CShadowExpert expert(pageRegion.Ptr(), pageObjects.Ptr(), false, count, pageParams->GetShouldFindHandwrittenTexts(),
        recognizer.Ptr());

    bool isPageUsed = false;
    while (!isPageUsed && regions.Size() < count) {
        // After the last hypothesis comes the whole page.
        const Kst::CPtr<CShadowOnDocument> document = expert.GetNextShadowOnDocument();
        isPageUsed = document == nullptr;
        const Kst::CRect rect =
            (isPageUsed ? pageRegion : CreateRegionWithText(*pageObjects->GetExtractedObjects(), *document))
                ->GetBoundingRect();

        const int left = rect.Left - std::min(rect.Left, convertToPixels(marginX, resolution));
        const int top = rect.Top - std::min(rect.Top, convertToPixels(marginY, resolution));
        const int cropWidth =
            std::max(width != 0 ? convertToPixels(width, resolution) : rect.Width(), rect.Right - left);
        const int cropHeight =
            std::max(height != 0 ? convertToPixels(height, resolution) : rect.Height(), rect.Bottom - top);
        const Kst::CPtr<Image::IRegion> region =
            CreateRegion(Kst::CRect(left, top, left + cropWidth, top + cropHeight));
        clipToDocumentImage(*region);
        regions.Add(region);
    }
}

}
