#pragma once

#include "FoundObjects.h"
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

// The pixels of a word that has ink.
inline Kst::CPtr<Image::IRegion> CreateInkRegion(const CFoundObjects& page, const CWordFragment& word) {
    return CreateInkRegion(
        word.IsInverted() ? *page.InvertedImage : *page.Image, word.GetRasterInfo()->GetComponents());
}

}
