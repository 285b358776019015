#include "Finders/Tables/TableCellPicturesExtractor.h"

#include <DetectedObjects.h>
#include <ExtractedObjects.h>
#include <Polygon.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int Margin = 1; // points around each picture

}

CTableCellPicturesExtractor::CTableCellPicturesExtractor(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
    Kst::Check(pageObjects != nullptr);
}

const Kst::CArray<CSRect>& CTableCellPicturesExtractor::GetCellPictures(const CSRect& rect) {
    if (const Kst::CArray<CSRect>* const known = cache.Find(rect))
        return *known;
    cache.Add(rect, findPictures(rect));
    return cache.Get(rect);
}

Kst::CArray<CSRect> CTableCellPicturesExtractor::findPictures(const CSRect& rect) const {
    Kst::CArray<CSRect> pictures;
    const Image::IDetectedObjects* const detectedObjects = pageObjects->GetDetectedObjects();
    if (detectedObjects == nullptr)
        return pictures;
    const int margin = ConvertPointsToPixels(Margin, pageObjects->GetExtractedObjects()->GetResolution());
    for (const Kst::CPtr<Image::IDetectedObject>& object : detectedObjects->GetObjects()) {
        Kst::CRect imageRect = object->GetOutline().GetBoundingRect();
        pageObjects->ConvertRectFromImage(imageRect);
        pageObjects->ConvertRectFromImageFinish(imageRect);
        CSRect picture(imageRect);
        if (picture.IsEmpty() || !rect.IncludesRect(picture))
            continue;
        picture.InflateRect(margin, margin);
        pictures.Add(picture);
    }
    SortRectsByTop(pictures);
    for (int i = pictures.Size() - 1; i > 0; i--) {
        if (DoRectsOverlap(pictures[i - 1], pictures[i])) {
            pictures[i - 1].UnionRect(pictures[i]);
            pictures.DeleteAt(i);
        }
    }
    return pictures;
}

}
