#pragma once

#include "FoundObjects.h"
#include "RunRows.h"
#include <ImageServices.h>
#include <ObjectFactory.h>
#include <Region.h>

#include <vector>

namespace Folian {

// Makes the components the ink of the word.
inline void SetInk(const std::vector<CRasterComponent*>& components, CWordFragment& word) {
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    for (CRasterComponent* component : components)
        info->AddComponent(component);
    word.SetRasterInfo(info.Ptr());
}

// The pixels that components have in the image.
template <class TComponents>
Kst::CPtr<Image::IRegion> CreateInkRegion(const CExtendedRleImage& image, const TComponents& components) {
    CSRect rect;
    for (const auto& component : components)
        rect.UnionRect(component->GetRect());
    const Kst::CPtr<Image::IImage> pixels = image.CreateImage(rect, components);
    const Kst::CPtr<Image::IRegion> region =
        Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")->CreateRegionFromImage(*pixels);
    region->Offset(rect.Left, rect.Top);
    return region;
}

// Each row of the component, from its first pixel to the last one.
inline Kst::CPtr<Image::IRegion> CreateRowsRegion(const CExtendedRleImage& image, const CRasterComponent& component) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(*image.GetImage());
    Kst::CArray<Kst::CRect> rows;
    for (int y = component.GetTop(); y < component.GetBottom(); y++) {
        const CRunInfo* const line = image.GetData()->GetLine(y);
        const auto isOwned = [&](int run) { return line[run].Component == &component; };
        int first = 0;
        int last = image.GetData()->GetRunsCount(y) - 1;
        while (first <= last && !isOwned(first))
            first++;
        while (first <= last && !isOwned(last))
            last--;
        if (first > last)
            continue;
        const Image::CRleRun* const runs = reader->GetRow(y);
        rows.Add({runs[first].Start, y, runs[last].End, y + 1});
        reader->ReleaseRow(y);
    }
    const Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    region->SetRects(rows);
    return region;
}

// The pixels of a word that has ink.
inline Kst::CPtr<Image::IRegion> CreateInkRegion(const CFoundObjects& page, const CWordFragment& word) {
    return CreateInkRegion(
        word.IsInverted() ? *page.InvertedImage : *page.Image, word.GetRasterInfo()->GetComponents());
}

}
