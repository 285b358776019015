#include "FeaturesValues.h"

#include <Classification.h>
#include <ExtractedObjects.h>
#include <Images.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <Region.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr int LeastTextQuality = 512;

bool isMidTone(unsigned char ink) {
    return ink >= 64 && ink < 192;
}

std::int64_t getTextArea(const CWordFragments& words, const CSRect& rect) {
    Kst::CArray<const CWordFragment*> wordsInRect;
    words.GetObjectsIntersectingRect(rect, wordsInRect);
    std::int64_t area = 0;
    for (const CWordFragment* word : wordsInRect) {
        if (word->GetQuality() < LeastTextQuality)
            continue;
        CSRect common = word->GetRect();
        common.IntersectRect(rect);
        area += common.Area();
    }
    return area;
}

double calculateTextShare(const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page) {
    const IExtractedObjects& objects = *page.GetExtractedObjects();
    Kst::CRect rect = imageRegion.GetBoundingRect();
    const auto area = static_cast<double>(rect.Area());
    page.ConvertRectFromImage(rect);
    page.ConvertRectFromImageFinish(rect);
    rect.IntersectRect(objects.GetPageRect());
    const CSRect pageRect(rect);
    const std::int64_t textArea =
        getTextArea(objects.GetWordFragments(), pageRect) + getTextArea(objects.GetVertWordFragments(), pageRect);
    return std::min(static_cast<double>(textArea) / area, 1.0);
}

double calculateMidToneShare(const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page) {
    const Image::IImage* const image = page.GetGrayImageSource();
    if (image == nullptr)
        return 0;
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(image->GetReader());
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    const Kst::CPtr<Image::IRegion> region = imageRegion.Copy();
    region->IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    const Kst::CRect rect = region->GetBoundingRect();
    std::int64_t count = 0;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        const unsigned char* const row = reader->GetRow(y);
        for (const Image::CRleRun* run = region->GetRowRuns(y); run->End > 0; run++)
            count += std::count_if(row + run->Start, row + run->End, isMidTone);
        reader->ReleaseRow(y);
    }
    return static_cast<double>(count) / static_cast<double>(imageRegion.GetArea());
}

}

CObjectFeatures CFeaturesCalculator::Calculate(
    const CFeaturesSet& featuresSet, const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page) {
    Kst::Check(!imageRegion.IsEmpty());
    return CalculateByName(featuresSet, [&](const Kst::CUnicodeString& name) -> double {
        if (name == u"Region.TextShare")
            return calculateTextShare(imageRegion, page);
        if (name == u"Region.MidToneShare")
            return calculateMidToneShare(imageRegion, page);
        return 0;
    });
}

CObjectFeatures CFeaturesCalculator::CalculateHandwritingFeatures(
    const CFeaturesSet& featuresSet, const CRasterObjectInfo& rasterInfo, const Image::IImage& image) {
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    const double width = info->GetWidth();
    const double height = info->GetHeight();
    Kst::Check(width > 0 && height > 0);
    return CalculateByName(featuresSet, [&](const Kst::CUnicodeString& name) -> double {
        if (name == u"Handwriting.InkShare")
            return rasterInfo.BlackPixels / (width * height);
        if (name == u"Handwriting.Elongation")
            return width / height;
        if (name == u"Handwriting.ComponentsCount")
            return rasterInfo.GetComponents().Size();
        return 0;
    });
}

}
