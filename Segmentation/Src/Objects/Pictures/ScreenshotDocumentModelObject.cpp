#include "Objects/Pictures/ScreenshotDocumentModelObject.h"

#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <cstdlib>
#include <FuzzyInterval.h>
#include <QualityRamps.h>
#include <TextLayer.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQualityRange<long long> LevelDifference{3, 11};
constexpr CQualityRange<long long> ImageLevelDifference{0, 9};
constexpr int MaxTextHeights = 64; // of the longer side
constexpr int MinSureButtons = 2;

bool isImageOfWord(const CWordFragment& word, const Sidelo::IDocumentImage* image) {
    Kst::CHashTable<const Sidelo::IDocumentImage*> images;
    word.AddXPicturesTo(images);
    return images.Has(image);
}

}

CScreenshotDocumentModelObject::CScreenshotDocumentModelObject(const CSRect& frame, Scrivo::IPageObjects* pageObjects)
    : CCaptionedDocumentModelObject(MOT_Screenshot, pageObjects), frame(frame) {
}

CScreenshotDocumentModelObject::~CScreenshotDocumentModelObject() = default;

Kst::CPtr<CScreenshotDocumentModelObject> CScreenshotDocumentModelObject::Create(
    const CSRect& frame, Scrivo::IPageObjects* pageObjects) {
    return new CScreenshotDocumentModelObject(frame, pageObjects);
}

void CScreenshotDocumentModelObject::SetBoxQuality(CQuality newQuality) {
    boxQuality = newQuality;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetHeader(
    int height, bool isFound, CQuality newQuality, CQuality controlsQuality) {
    headerHeight = height;
    isHeaderFound = isFound;
    headerQuality = newQuality;
    headerControlsQuality = controlsQuality;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetHeaderRect(const CSRect& rect) {
    headerRect = rect;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetTextHeight(int height, CQuality newQuality) {
    Kst::Check(height >= 1);
    textHeight = height;
    textQuality = newQuality;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetLevels(unsigned char content, unsigned char page) {
    contentLevel = content;
    pageLevel = page;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetDocumentImage(
    CWordFragment* word, Sidelo::IDocumentImage* image, const CSRect& rect) {
    Kst::Check(word != nullptr && image != nullptr && isImageOfWord(*word, image));
    documentImage = image;
    documentImageRect = rect;
    pictureWord = frame.IncludesRect(word->GetRect()) ? word : nullptr;
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetButtons(Kst::CArray<CSRect>&& rects) {
    buttons = std::move(rects);
    isCalculated = false;
}

void CScreenshotDocumentModelObject::AddInnerObject(CDocumentModelObject* object) {
    Kst::Check(object != nullptr);
    innerObjects.Add(object);
    isCalculated = false;
}

void CScreenshotDocumentModelObject::SetCalloutConnectors(Kst::CArray<const CRectangularArea*>&& objects) {
    calloutConnectors = std::move(objects);
    isCalculated = false;
}

void CScreenshotDocumentModelObject::AddTextObject(CUnconstrainedText* text) {
    Kst::Check(text != nullptr);
    textObjects.Add(text);
    isCalculated = false;
}

void CScreenshotDocumentModelObject::UpdateProperties() {
    if (isCalculated)
        return;
    Kst::Check(headerHeight == headerRect.Height());
    extendedRect = frame;
    extendedRect.UnionRect(documentImageRect);
    CSRect rect = extendedRect;
    for (const Kst::CPtr<CDocumentModelObject>& object : innerObjects)
        rect.UnionRect(object->GetRect());
    SetRect(uniteWithCaptions(rect));
    quality = calculateQuality();
    isCalculated = true;
}

// Rates how much the window differs from the page in its brightness.
CQuality CScreenshotDocumentModelObject::calculateLevelQuality() const {
    if (documentImage != nullptr)
        return RisingQuality(std::abs(contentLevel - pageLevel), ImageLevelDifference);
    return RisingQuality(contentLevel - pageLevel / 12 - pageLevel, LevelDifference);
}

CQuality CScreenshotDocumentModelObject::calculateSizeQuality() const {
    const CFuzzyIntervalBase<int> size(0, textHeight - 1, MaxTextHeights * textHeight, 4 * MaxTextHeights * textHeight);
    return size.CalculateQuality(std::max(GetRect().Width(), GetRect().Height()));
}

CQuality CScreenshotDocumentModelObject::calculateQuality() const {
    const bool isImage = documentImage != nullptr;
    const CQuality levelQuality = calculateLevelQuality();
    const CQuality sizeQuality = calculateSizeQuality();

    CQuality result = levelQuality | (isImage ? 768 : 563);
    if (isImage) {
        result = result * (sizeQuality | 512);
    } else {
        result = result * sizeQuality;
        if (!isHeaderFound)
            result = result * (headerControlsQuality | 512 | 204);
    }
    result = result * (headerQuality | (headerControlsQuality * 256 | (isImage ? 512 : 204)));

    const CQuality textTolerance = isImage && isHeaderFound ? headerControlsQuality | 128 : headerControlsQuality;
    result = result * (textQuality | std::min(textTolerance, CQuality(512)));
    result = result * (boxQuality | CQuality(isImage ? 256 : 128) * (levelQuality * levelQuality));

    if (!innerObjects.IsEmpty())
        result = result | 256;
    if (buttons.Size() >= MinSureButtons && levelQuality > 512)
        result = result | 307;
    return result;
}

const CSRect& CScreenshotDocumentModelObject::GetScreenshotRect() const {
    Kst::Check(isCalculated);
    return frame;
}

const CSRect& CScreenshotDocumentModelObject::GetExtendedRect() const {
    Kst::Check(isCalculated);
    return extendedRect;
}

CQuality CScreenshotDocumentModelObject::GetQuality() const {
    Kst::Check(isCalculated);
    return quality;
}

CQuality CScreenshotDocumentModelObject::GetBoxQuality() const {
    Kst::Check(isCalculated);
    return boxQuality;
}

int CScreenshotDocumentModelObject::GetHeaderHeight() const {
    Kst::Check(isCalculated);
    return headerHeight;
}

bool CScreenshotDocumentModelObject::HasConfidentHeader() const {
    Kst::Check(isCalculated);
    return headerControlsQuality > 512;
}

bool CScreenshotDocumentModelObject::IsHeaderFound() const {
    Kst::Check(isCalculated);
    return isHeaderFound;
}

Sidelo::IDocumentImage* CScreenshotDocumentModelObject::GetDocumentImage() const {
    Kst::Check(isCalculated);
    return documentImage.Ptr();
}

CWordFragment* CScreenshotDocumentModelObject::GetPictureWord() const {
    Kst::Check(isCalculated);
    return pictureWord.Ptr();
}

int CScreenshotDocumentModelObject::GetTextHeight() const {
    Kst::Check(isCalculated);
    return textHeight;
}

CQuality CScreenshotDocumentModelObject::GetTextQuality() const {
    Kst::Check(isCalculated);
    return textQuality;
}

int CScreenshotDocumentModelObject::GetContentLevel() const {
    Kst::Check(isCalculated);
    return contentLevel;
}

int CScreenshotDocumentModelObject::GetPageLevel() const {
    Kst::Check(isCalculated);
    return pageLevel;
}

}
