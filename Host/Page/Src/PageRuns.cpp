#include "PageRuns.h"
#include "RunRows.h"
#include <ObjectFactory.h>
#include <Region.h>

#include <algorithm>
#include <tuple>

namespace Folian {

CPageRuns::CPageRuns(Image::IImage& image, const std::vector<CBlackSeparator*>& separators)
    : image(&image), separators(separators), finder(image.GetImageInfo()->GetWidth()) {
    const int height = image.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(image);
    measureSeparators(*reader);
    const Kst::CPtr<Image::IRegion> widenedRegion = separatorsRegion->Copy();
    widenedRegion->Inflate(1, 1);

    rowEnds.reserve(height);
    CRunRow freeRuns;
    CRunRow separatorRuns;
    for (int y = 0; y < height; y++) {
        const Image::CRleRun* const black = reader->GetRow(y);
        const Image::CRleRun* const removed = widenedRegion->GetRowRuns(y);
        if (IsRowEnd(*removed)) {
            addRow(y, black, &Image::RleRowEnd);
        } else {
            SubtractRuns(black, removed, freeRuns);
            IntersectRuns(black, separatorsRegion->GetRowRuns(y), separatorRuns);
            addRow(y, freeRuns.data(), separatorRuns.data());
        }
        reader->ReleaseRow(y);
    }
    components = finder.Finish();
}

void CPageRuns::measureSeparators(Image::IRLEImageReader& reader) {
    Kst::CArray<Kst::CRect> allRects;
    Kst::CArray<Kst::CRect> rects;
    for (CBlackSeparator* separator : separators) {
        const Kst::CPtr<Image::IRegion> region = separator->GetRegion();
        region->GetRects(rects);
        allRects.Append(rects);
        const Kst::CPtr<CRasterComponent> component = MeasureBlackPixels(reader, *region);
        if (!component)
            continue;
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        info->AddComponent(component.Ptr());
        separator->SetRasterInfo(info.Ptr());
    }
    separatorsRegion = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    separatorsRegion->SetRects(allRects);
}

void CPageRuns::addRow(int y, const Image::CRleRun* freeRuns, const Image::CRleRun* separatorRuns) {
    finder.AddRow(y, freeRuns);
    while (!IsRowEnd(*freeRuns) || !IsRowEnd(*separatorRuns)) {
        // The terminator starts behind all runs.
        if (freeRuns->Start < separatorRuns->Start) {
            runs.push_back({freeRuns->Start, freeRuns->End, -1});
            freeRuns++;
        } else {
            runs.push_back({separatorRuns->Start, separatorRuns->End, findOwner(y, *separatorRuns)});
            separatorRuns++;
        }
    }
    rowEnds.push_back(static_cast<int>(runs.size()));
}

// Where separators meet, the first of them takes the run.
int CPageRuns::findOwner(int y, const Image::CRleRun& run) const {
    const Kst::CRect rect = {run.Start, y, run.End, y + 1};
    for (int i = 0; i < static_cast<int>(separators.size()); i++) {
        if (!Kst::CRect(separators[i]->GetRect()).Intersects(rect))
            continue;
        if (!separators[i]->HasFreeShape() || separators[i]->GetOwnRegion()->IntersectsRect(rect))
            return i;
    }
    Kst::Check(false);
    return -1;
}

Kst::CPtr<CExtendedRleImage> CPageRuns::CreateExtendedImage() const {
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    const bool isCut = !separatorsRegion->IsEmpty();
    const Kst::CPtr<Image::IImage> result =
        isCut ? CreateBlackWhiteImage(info->GetWidth(), info->GetHeight(), info->GetXResolution()) : image;
    const Kst::CPtr<Image::IRLEImageWriter> writer = isCut ? GetRunsWriter(*result) : nullptr;
    const Kst::CPtr<CExtendedRleImageData> data = new CExtendedRleImageData;
    int run = 0;
    int freeRun = 0;
    CRunRow row;
    for (int y = 0; y < static_cast<int>(rowEnds.size()); y++) {
        row.clear();
        for (; run < rowEnds[y]; run++) {
            const int separator = runs[run].Separator;
            data->AddRun(separator >= 0 ? separators[separator]->GetRasterInfo()->GetComponents()[0].Ptr()
                                        : components[finder.GetComponentIndex(freeRun++)].Ptr());
            if (isCut)
                row.push_back({runs[run].Start, runs[run].End});
        }
        data->EndLine();
        if (isCut)
            WriteRow(*writer, y, row);
    }
    return new CExtendedRleImage(result.Ptr(), data.Ptr());
}

Kst::CPtr<CExtendedRleImage> CreateExtendedImage(const Kst::CSize& size, int resolution, std::vector<COwnedRun>& runs) {
    std::sort(runs.begin(), runs.end(),
        [](const COwnedRun& a, const COwnedRun& b) { return std::tie(a.Y, a.Run.Start) < std::tie(b.Y, b.Run.Start); });
    const Kst::CPtr<Image::IImage> image = CreateBlackWhiteImage(size.Width, size.Height, resolution);
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRunsWriter(*image);
    const Kst::CPtr<CExtendedRleImageData> data = new CExtendedRleImageData;
    auto run = runs.begin();
    CRunRow row;
    for (int y = 0; y < size.Height; y++) {
        row.clear();
        for (; run != runs.end() && run->Y == y; run++) {
            row.push_back(run->Run);
            data->AddRun(run->Owner);
        }
        data->EndLine();
        if (!row.empty())
            WriteRow(*writer, y, row);
    }
    return new CExtendedRleImage(image.Ptr(), data.Ptr());
}

}
