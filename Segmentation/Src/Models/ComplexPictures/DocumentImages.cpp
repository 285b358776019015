/*
 * Collects the images of the source document that show something on the page, in the form of
 * words. An image word is taken as it is when its own rectangle passes the test; otherwise its
 * raster items are tested one by one, and each that passes gets a new word. Without a text layer
 * the result is empty.
 */
#include "Models/ComplexPictures/DocumentImages.h"

#include <RasterInfo.h>
#include <TextLayer.h>

namespace Folian {

namespace {

bool hasComponentInside(const CRasterComponents& components, const CSRect& rect) {
    return components.GetMap().HasAreaInRect(
        rect, [&rect](const CRectangularArea& component) { return rect.IncludesRect(component.GetRect()); });
}

// Looks for large components and for small ones.
bool isShown(const CComplexPicturesPage& page, const CSRect& rect) {
    // Both kinds of components are needed, each lying wholly inside, and the rectangle may not
    // leave the area.
    return hasComponentInside(page.Objects.GetExtraRasterComponents(), rect) &&
        hasComponentInside(page.Objects.GetRasterComponents(), rect) && page.Area.ContainsRect(rect);
}

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, CXObjectInfoItem* item) {
    const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
    info->AddItem(item);
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(CQuality::WorstQuality);
    word->SetSecondQuality(CQuality::WorstQuality);
    word->SetXObjectInfo(info.Ptr());
    return word;
}

}

Kst::CArray<Kst::CPtr<CWordFragment>> FindDocumentImages(const CComplexPicturesPage& page) {
    Kst::CArray<Kst::CPtr<CWordFragment>> images;
    if (page.PageObjects.GetTextLayer() == nullptr)
        return images;
    for (CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), page.AreaRect)) {
        if (!word->IsXPicture())
            continue;
        if (isShown(page, word->GetRect())) {
            images.Add(word);
            continue;
        }
        // The rectangle of the word may fail because it spans several images or reaches beyond the
        // area, while a single item still passes.
        const CXObjectInfo& info = *word->GetXObjectInfo();
        for (int i = 0; i < info.Size(); i++) {
            const auto* const item = dynamic_cast<const CXRasterImageObjectInfo*>(info[i]);
            if (item == nullptr || item->GetImage() == nullptr)
                continue;
            Kst::CRect rect;
            item->GetImage()->GetRect(rect);
            // Items give their place in image coordinates, but components and area are in those of
            // the page.
            page.PageObjects.ConvertRectFromImage(rect);
            page.PageObjects.ConvertRectFromImageFinish(rect);
            if (isShown(page, CSRect(rect)))
                images.Add(makeWord(CSRect(rect), info[i]));
        }
    }
    return images;
}

}
