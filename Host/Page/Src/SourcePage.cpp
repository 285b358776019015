#include "SourcePage.h"
#include "GradientImages.h"
#include "RunRows.h"
#include <ImageServices.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>
#include <Transformers.h>

#include <algorithm>
#include <numeric>

namespace Folian {

CPageGrayImage::CPageGrayImage(Image::IImage* blackWhite, Image::IImage* gray, bool isPhoto)
    : blackWhite(blackWhite), isPhoto(isPhoto), isGrayGiven(gray != nullptr), gray(gray) {
}

Image::IImage* CPageGrayImage::GetImage() const {
    const Kst::CCriticalSectionLock lock(section);
    if (!gray) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        gray = makeGray(*blackWhite);
    }
    return gray.Ptr();
}

Kst::CPtr<Image::IImage> CPageGrayImage::CutPart(const Kst::CRect& rect) const {
    const Kst::CCriticalSectionLock lock(section);
    const Image::IImage& image = gray ? *gray : *blackWhite;
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    Kst::CRect visibleRect = rect;
    visibleRect.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    Kst::CPtr<Image::IImage> part;
    if (gray) {
        const auto params = Kst::CreateObject<Image::ICutRectParams>(u"Image.CutRectParams");
        params->SetRect(visibleRect);
        Kst::CreateObject<Image::IImageTransformer>(u"Image.CutRectTransformer")
            ->Transform(part, image, params.Ptr(), nullptr);
        return part;
    }
    Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")
        ->CreateGrayImage(part, visibleRect.Width(), visibleRect.Height(), info->GetXResolution(), 0);
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(image);
    const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(part->GetWriter());
    for (int y = 0; y < visibleRect.Height(); y++) {
        unsigned char* const row = writer->GetRow(y);
        for (const Image::CRleRun* run = reader->GetRow(visibleRect.Top + y); !IsRowEnd(*run); run++) {
            const int begin = std::max<int>(run->Start, visibleRect.Left);
            const int end = std::min<int>(run->End, visibleRect.Right);
            if (begin < end)
                std::fill(
                    row + begin - visibleRect.Left, row + end - visibleRect.Left, Image::CImageColor::Black().Gray);
        }
        reader->ReleaseRow(visibleRect.Top + y);
        writer->ReleaseRow(y);
    }
    return part;
}

Kst::CPtr<Image::IImage> CPageGrayImage::makeGray(const Image::IImage& image) {
    Kst::CPtr<Image::IImage> result;
    Kst::CreateObject<Image::IImageTransformer>(u"Image.ColorityConversionToGrayTransformer")
        ->Transform(result, image, nullptr, nullptr);
    return result;
}

void CPageGrayImage::GetGradientImages(
    Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) const {
    const Kst::CCriticalSectionLock lock(section);
    if (!gradients[0]) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        CreateGradientImages(isGrayGiven ? *gray : *blackWhite, gradients[0], gradients[1]);
    }
    first = gradients[0];
    second = gradients[1];
}

Image::IImage* CPageGrayImage::GetUnitedGradientImage() const {
    const Kst::CCriticalSectionLock lock(section);
    if (!unitedGradient) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        unitedGradient = CreateUnitedGradientImage(isGrayGiven ? *gray : *blackWhite);
    }
    return unitedGradient.Ptr();
}

Kst::CRect CSourcePage::GetImageRect() const {
    const Kst::CPtr<Image::IImageInfo> info = BlackWhite->GetImageInfo();
    return {0, 0, info->GetWidth(), info->GetHeight()};
}

Kst::CPtr<CSourcePage> CSourcePage::CreateRepainted(const Kst::CPtr<Image::IImage>& blackWhite) const {
    const Kst::CPtr<CSourcePage> result = new CSourcePage;
    result->Description = Description;
    result->Options = Options;
    result->PageInfo = PageInfo;
    result->BlackWhite = blackWhite;
    result->TextLayer = TextLayer;
    result->GrayImage = new CPageGrayImage(blackWhite.Ptr(), nullptr, Options.IsPhoto);
    return result;
}

void CSourcePage::FindWords(const Kst::CRect& rect, std::vector<const Scrivo::CDescribedWord*>& words) const {
    const Kst::CCriticalSectionLock lock(section);
    if (!wordsMap) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        wordsMap.emplace(static_cast<int>(Description.Words.size()));
        for (const Scrivo::CDescribedWord& word : Description.Words)
            wordAreas.emplace_back(CSRect(word.Rect));
        for (const CRectangularArea& area : wordAreas)
            wordsMap->AddObject(&area);
    }
    Kst::CFastArray<const CRectangularArea*, 64> found;
    wordsMap->FindAreasInRect(CSRect(rect), found);
    for (const CRectangularArea* area : found)
        words.push_back(&Description.Words[area - wordAreas.data()]);
}

int CSourcePage::GetBackgroundLevel() const {
    const Kst::CCriticalSectionLock lock(section);
    if (backgroundLevel < 0)
        backgroundLevel = measureBackgroundLevel();
    return backgroundLevel;
}

int CSourcePage::measureBackgroundLevel() const {
    if (!Gray)
        return 0;
    const Kst::CRect rect = GetImageRect();
    const Kst::CPtr<Image::IRLEImageReader> runsReader = GetRunsReader(*BlackWhite);
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(Gray->GetReader());
    long long sum = 0;
    long long count = 0;
    CRunRow whiteRuns;
    for (int y = 0; y < rect.Bottom; y++) {
        InvertRuns(runsReader->GetRow(y), 0, rect.Right, whiteRuns);
        runsReader->ReleaseRow(y);
        const unsigned char* const row = reader->GetRow(y);
        for (const Image::CRleRun& run : whiteRuns) {
            if (IsRowEnd(run))
                break;
            sum = std::accumulate(row + run.Start, row + run.End, sum);
            count += run.End - run.Start;
        }
        reader->ReleaseRow(y);
    }
    return count > 0 ? static_cast<int>(sum / count) : 0;
}

}
