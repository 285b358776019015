#include "Session/FalsePicturesRemover.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/NewBlocks.h"
#include "Session/TextMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxBlackBoxSize = 60;
constexpr int MaxStripHeight = 20;
constexpr int MaxBareStripHeight = 26;

const Kst::rational MinStripWidth(3, 2); // heights
constexpr int MinBareStripWidth = 8;

const Kst::rational MinBoxInk(97, 100);

constexpr int MaxBarHeight = 6; // text heights
constexpr int MinTextShare = 12; // one part in so many of the ground
constexpr int MaxInkBesideGround = 20;

bool hasCentreIn(const CSRect& object, const CSRect& rect) {
    const int x = (object.Left + object.Right) / 2;
    const int y = (object.Top + object.Bottom) / 2;
    return rect.Left <= x && x < rect.Right && rect.Top <= y && y < rect.Bottom;
}

}

CFalsePicturesRemover::CFalsePicturesRemover(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects), textHeight(MeasureTextHeight(*pageObjects)) {
}

CFalsePicturesRemover::~CFalsePicturesRemover() = default;

void CFalsePicturesRemover::Remove(CFoundLayout& foundLayout) const {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    Kst::CArray<const CFoundBlock*> removed;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Picture && isFalsePicture(Kst::ClassCast<const CFoundPictureBlock>(block)))
            removed.Add(block.Ptr());
    }
    RemoveBlocks(removed, foundLayout);
}

bool CFalsePicturesRemover::isFalsePicture(const CFoundPictureBlock& picture) const {
    const CSRect& rect = picture.GetRect();
    return picture.GetKind() == CFoundPictureBlock::PictureKind && picture.GetDocumentImages().IsEmpty() &&
        (isBlackBox(rect) || isStrip(rect) || isGroundOfText(rect) || isBlank(rect));
}

bool CFalsePicturesRemover::isBlackBox(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (std::max(rect.Width(), rect.Height()) > ConvertPointsToPixels(MaxBlackBoxSize, objects.GetResolution()))
        return false;
    Kst::CArray<const CRasterComponent*> components;
    objects.GetExtraRasterComponents().GetObjectsIntersectingRect(rect, components);
    return std::any_of(components.begin(), components.end(), [&rect](const CRasterComponent* component) {
        return component->BlackPixels >= MinBoxInk * std::max(component->GetRect().Area(), rect.Area());
    });
}

// As high as a line of text with a margin. A higher one has little in it, as a line of text would not.
bool CFalsePicturesRemover::isStrip(const CSRect& rect) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    return (rect.Height() <= ConvertPointsToPixels(MaxStripHeight, resolution) &&
               rect.Width() >= MinStripWidth * rect.Height()) ||
        (rect.Height() <= ConvertPointsToPixels(MaxBareStripHeight, resolution) &&
            rect.Width() >= MinBareStripWidth * rect.Height() && 2 * findWidestGap(rect) >= rect.Width());
}

int CFalsePicturesRemover::findWidestGap(const CSRect& rect) const {
    Kst::CArray<CShortInterval> extents = {{rect.Left, rect.Left}, {rect.Right, rect.Right}};
    for (const CRasterComponent* component : collectComponents(rect))
        extents.Add({component->GetRect().Left, component->GetRect().Right});
    extents.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    int widest = 0;
    int end = rect.Left;
    for (const CShortInterval& extent : extents) {
        widest = std::max(widest, extent.Begin - end);
        end = std::max<int>(end, extent.End);
    }
    return widest;
}

Kst::CArray<const CRasterComponent*> CFalsePicturesRemover::collectComponents(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CRasterComponent*> components;
    objects.GetRasterComponents().GetObjectsIntersectingRect(rect, components);
    Kst::CArray<const CRasterComponent*> large;
    objects.GetExtraRasterComponents().GetObjectsIntersectingRect(rect, large);
    components.Append(large);
    return components;
}

// All ink belongs to dark bars, or to larger surfaces that hold text.
bool CFalsePicturesRemover::isGroundOfText(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CInvertedZone*> zones;
    objects.GetInvertedZones().GetObjectsIntersectingRect(rect, zones);
    if (zones.IsEmpty())
        return false;
    long long groundArea = 0;
    bool areBars = true;
    for (const CInvertedZone* zone : zones) {
        groundArea += IntersectRects(zone->GetRect(), rect).Area();
        areBars = areBars && zone->GetRect().Height() <= MaxBarHeight * textHeight;
    }
    if (!areBars && MinTextShare * GetTextArea(rect, objects) < rect.Area())
        return false;
    long long otherInk = 0;
    for (const CRasterComponent* component : collectComponents(rect)) {
        const bool isOnGround = std::any_of(zones.begin(), zones.end(),
            [component](const CInvertedZone* zone) { return hasCentreIn(component->GetRect(), zone->GetRect()); });
        if (!isOnGround)
            otherInk += component->BlackPixels;
    }
    return MaxInkBesideGround * otherInk <= groundArea;
}

// Nothing is drawn there, though it may be too light to be seen.
bool CFalsePicturesRemover::isBlank(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CRectangularObject*> imageAreas;
    objects.GetImageAreas().GetObjectsIntersectingRect(rect, imageAreas);
    Kst::CArray<const CBlackSeparator*> rules;
    objects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, rules);
    return imageAreas.IsEmpty() && rules.IsEmpty() && collectComponents(rect).IsEmpty();
}

}
