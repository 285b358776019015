/*
 * Keeps the region and the bounds of a picture in step while it grows, and gives the steps that
 * read a page their common tools: conversion of points, the test against the analysed area, and
 * the picture classifier. Both ways of growing a picture report whether the region had to change.
 */
#include "Models/ComplexPictures/ComplexPicturesPage.h"

#include "Finders/Pictures/PictureClassifier.h"
#include <RecognizerTools.h>
#include <RegionTools.h>

namespace Folian {

// Keeps the region itself and no copy, so later additions change the object that was passed in.
void CPictureRegion::SetRegion(const Kst::CPtr<Image::IRegion>& newRegion) {
    Region = newRegion;
    Rect = CSRect(Region->GetBoundingRect());
}

bool CPictureRegion::Add(const CSRect& rect) {
    if (Region->ContainsRect(rect))
        return false;
    Region->UniteRect(rect);
    Rect.UnionRect(rect);
    return true;
}

bool CPictureRegion::Add(const Image::IRegion& part) {
    if (Region->ContainsRegion(part))
        return false;
    Region->Unite(part);
    Rect.UnionRect(CSRect(part.GetBoundingRect()));
    return true;
}

void CPictureRegion::AddXPicture(const CWordFragment* picture) {
    if (XPictures.Find(picture) == -1)
        XPictures.Add(picture);
}

// Members are initialised in the order of their declaration, so `PageObjects` has to be declared
// before `Objects`, which is taken from it.
CComplexPicturesPage::CComplexPicturesPage(const CDocumentModelContext& context)
    : Context(context),
      Area(*context.GetAnalysedArea()),
      AreaRect(context.GetAnalysedAreaRect()),
      PageObjects(*context.GetPageObjects()),
      Objects(*PageObjects.GetExtractedObjects()) {
}

CComplexPicturesPage::~CComplexPicturesPage() = default;

int CComplexPicturesPage::ToPixels(int points) const {
    return ConvertPointsToPixels(points, Objects.GetResolution());
}

bool CComplexPicturesPage::IsInArea(const CRegionObject& object) const {
    return AreaRect.IncludesRect(object.GetRect()) && IsObjectInsideRegion(object, Area);
}

CQuality CComplexPicturesPage::RatePicture(const Image::IRegion& region, const Kst::CUnicodeString& classifier) const {
    return CPictureClassifier(&PageObjects).GetPictureQuality(region, classifier);
}

}
