#include <Errors.h>
#include <Images.h>
#include <ImageServices.h>
#include <ObjectFactory.h>
#include <RleImages.h>

#include <algorithm>
#include <functional>

namespace Folian {

const CRunInfo* CExtendedRleImageData::GetLine(int y) const {
    static constexpr CRunInfo emptyLine;
    return y >= 0 && y < lineStarts.Size() ? &runs[lineStarts[y]] : &emptyLine;
}

void CExtendedRleImageData::Reserve(int runCount, int lineCount) {
    runs.SetBufferSize(runCount + lineCount);
    lineStarts.SetBufferSize(lineCount);
}

void CExtendedRleImageData::AddRun(CRasterComponent* component) {
    Kst::Check(component != nullptr);
    runs.Add({component});
}

void CExtendedRleImageData::EndLine() {
    runs.Add({});
    lineStarts.Add(nextLineStart);
    nextLineStart = runs.Size();
}

CExtendedRleImage::CExtendedRleImage(Image::IImage* image, CExtendedRleImageData* data) : image(image), data(data) {
    Kst::Check(image != nullptr && data != nullptr && image->GetFormat() == Image::IF_BlackWhite);
}

CExtendedRleImage::~CExtendedRleImage() = default;

Kst::CPtr<Image::IImage> CExtendedRleImage::createImage(const CSRect& rect, CComponentsList& components) const {
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    Kst::CRect area = rect;
    area.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    if (area.IsEmpty())
        return nullptr;
    Kst::CPtr<Image::IImage> result;
    Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")
        ->CreateBWImage(result, area.Width(), area.Height(), info->GetXResolution());

    int top = area.Bottom;
    int bottom = area.Top;
    for (const CRasterComponent* component : components) {
        top = std::min(top, component->GetTop());
        bottom = std::max(bottom, component->GetBottom());
    }
    top = std::max(top, area.Top);
    bottom = std::min(bottom, area.Bottom);
    if (top >= bottom)
        return result;

    std::sort(components.begin(), components.end(), std::less<const CRasterComponent*>());
    const auto reader = Kst::InterfaceCast<Image::IRLEImageReader>(image->GetReader());
    const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(result->GetWriter());
    for (int y = top; y < bottom; y++) {
        const Image::CRleRun* run = reader->GetRow(y);
        const CRunInfo* runInfo = data->GetLine(y);
        Image::CRleRun* const row = writer->GetRowBuffer(y - area.Top);
        Image::CRleRun* out = row;
        for (; run->Start < area.Right && runInfo->Component != nullptr; run++, runInfo++) {
            if (run->End <= area.Left ||
                !std::binary_search(components.begin(), components.end(),
                    static_cast<const CRasterComponent*>(runInfo->Component), std::less<const CRasterComponent*>()))
                continue;
            *out++ = {static_cast<short>(std::max<int>(run->Start, area.Left) - area.Left),
                static_cast<short>(std::min<int>(run->End, area.Right) - area.Left)};
        }
        if (out != row)
            writer->CommitRow(y - area.Top, out);
        writer->ReleaseRow(y - area.Top);
        reader->ReleaseRow(y);
    }
    return result;
}

CGradientRleImage::CGradientRleImage(Image::IImage* image) : image(image) {
    Kst::Check(image != nullptr && image->GetFormat() == Image::IF_BlackWhite);
}

CGradientRleImage::~CGradientRleImage() = default;

}
