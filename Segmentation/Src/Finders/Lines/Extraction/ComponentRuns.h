#pragma once

#include <HashTable.h>
#include <ImageWrapper.h>
#include <RasterInfo.h>
#include <RleImages.h>
#include <RleRows.h>

namespace Folian {

// The runs that chosen components have in a rectangle of the page.
class CComponentRuns {
public:
    CComponentRuns(const CExtendedRleImage& image, const CSRect& rect) : image(image), rect(rect) {}

    void AddComponents(const CRasterObjectInfo& info) {
        for (const Kst::CPtr<CRasterComponent>& component : info.GetComponents())
            AddComponent(*component);
    }
    void AddComponent(const CRasterComponent& component) {
        if (component.GetRect().Intersects(rect))
            components.Add(&component);
    }

    // Calls `action(row, run)`, row by row. Rows count from the top of the rectangle; runs may begin or end outside.
    template <class TAction> void ForEach(const TAction& action) const {
        if (components.IsEmpty())
            return;
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*image.GetImage());
        for (int y = rect.Top; y < rect.Bottom; y++) {
            const CRunInfo* info = image.GetData()->GetLine(y);
            for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run) && run->Start < rect.Right;
                 run++, info++) {
                if (run->End >= rect.Left && components.Has(info->Component))
                    action(y - rect.Top, *run);
            }
            reader->ReleaseRow(y);
        }
    }

private:
    const CExtendedRleImage& image;
    const CSRect rect;
    Kst::CHashTable<const CRasterComponent*> components;
};

}
