#include "Session/FalsePicturesRemover.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/NewBlocks.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxMarkSize = 15; // of a bullet or box
constexpr int MaxStripHeight = 20;
constexpr int MaxLongStripHeight = 26;

const Kst::rational MinStripWidth(3, 2); // heights
constexpr int MinLongStripWidth = 8;

const CQuality MinWordQuality = 512;
constexpr int MaxBarHeight = 6; // text heights
constexpr int MinTextShare = 12; // one part in so many of the ground
constexpr int MaxInkBesideGround = 20;

// Text heights.
const Kst::rational MaxLetterHeight(5, 2); // of a heading
constexpr int MaxLetterWidth = 4;
const Kst::rational MaxLineHeight(3, 10);
const Kst::rational MaxWordDistance(3, 2);
constexpr int MaxLineDistance = 1;

constexpr int CornerMargin = 4; // pixels
constexpr int MinSideHeight = 8; // widths
constexpr int MinLettersCount = 4;
const Kst::rational MinLettersInk(9, 10); // of all ink

bool hasCentreIn(const CSRect& object, const CSRect& rect) {
    const int x = (object.Left + object.Right) / 2;
    const int y = (object.Top + object.Bottom) / 2;
    return rect.Left <= x && x < rect.Right && rect.Top <= y && y < rect.Bottom;
}

}

CFalsePicturesRemover::CFalsePicturesRemover(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects), textHeight(measureTextHeight()) {
}

CFalsePicturesRemover::~CFalsePicturesRemover() = default;

// -1 without text.
int CFalsePicturesRemover::measureTextHeight() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    return Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
        ->CreateSession(pageObjects->GetPageInfo())
        ->MeasureTextHeight(objects.GetLineFragments(), true, objects.GetResolution());
}

void CFalsePicturesRemover::Remove(CFoundLayout& foundLayout) const {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    Kst::CArray<const CFoundBlock*> removed;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Picture)
            continue;
        const auto& picture = Kst::ClassCast<const CFoundPictureBlock>(block);
        const CSRect& rect = picture.GetRect();
        if (picture.GetKind() == CFoundPictureBlock::PictureKind && picture.GetDocumentImages().IsEmpty() &&
            (isMark(rect) || isStrip(rect) || isGroundOfText(rect) || isUnreadText(rect)))
            removed.Add(&picture);
    }
    RemoveBlocks(removed, foundLayout);
}

bool CFalsePicturesRemover::isMark(const CSRect& rect) const {
    return std::max(rect.Width(), rect.Height()) <=
        ConvertPointsToPixels(MaxMarkSize, pageObjects->GetExtractedObjects()->GetResolution());
}

// As high as a line of text with a margin.
bool CFalsePicturesRemover::isStrip(const CSRect& rect) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    return (rect.Height() <= ConvertPointsToPixels(MaxStripHeight, resolution) &&
               rect.Width() >= MinStripWidth * rect.Height()) ||
        (rect.Height() <= ConvertPointsToPixels(MaxLongStripHeight, resolution) &&
            rect.Width() >= MinLongStripWidth * rect.Height());
}

long long CFalsePicturesRemover::getTextArea(const CSRect& rect) const {
    Kst::CArray<const CWordFragment*> words;
    pageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(rect, words);
    long long area = 0;
    for (const CWordFragment* word : words) {
        if (word->GetQuality() >= MinWordQuality)
            area += IntersectRects(word->GetRect(), rect).Area();
    }
    return area;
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
    if (!areBars && MinTextShare * getTextArea(rect) < rect.Area())
        return false;
    long long otherInk = 0;
    for (const CRasterComponents* components : {&objects.GetRasterComponents(), &objects.GetExtraRasterComponents()}) {
        Kst::CArray<const CRasterComponent*> found;
        components->GetObjectsIntersectingRect(rect, found);
        for (const CRasterComponent* component : found) {
            const bool isOnGround = std::any_of(zones.begin(), zones.end(),
                [component](const CInvertedZone* zone) { return hasCentreIn(component->GetRect(), zone->GetRect()); });
            if (!isOnGround)
                otherInk += component->BlackPixels;
        }
    }
    return MaxInkBesideGround * otherInk <= groundArea;
}

// With a line at each end.
bool CFalsePicturesRemover::isSideOfBox(const CSRect& stroke) const {
    if (stroke.Height() < MinSideHeight * stroke.Width())
        return false;
    const auto hasLineAt = [&](int y) {
        Kst::CArray<const CBlackSeparator*> lines;
        pageObjects->GetExtractedObjects()->GetHorzBlackSeparators().GetObjectsIntersectingRect(
            {stroke.Left - CornerMargin, y - CornerMargin, stroke.Right + CornerMargin, y + CornerMargin}, lines);
        return !lines.IsEmpty();
    };
    return hasLineAt(stroke.Top) && hasLineAt(stroke.Bottom);
}

// Nothing but letters that stand beside words.
bool CFalsePicturesRemover::isUnreadText(const CSRect& rect) const {
    if (textHeight < 1)
        return false;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    long long ink = 0;
    long long lettersInk = 0;
    int lettersCount = 0;
    for (const CRasterComponents* components : {&objects.GetRasterComponents(), &objects.GetExtraRasterComponents()}) {
        Kst::CArray<const CRasterComponent*> found;
        components->GetObjectsIntersectingRect(rect, found);
        for (const CRasterComponent* component : found) {
            const CSRect& part = component->GetRect();
            if (part.Height() <= MaxLineHeight * textHeight)
                continue;
            if (isSideOfBox(part))
                return false;
            ink += component->BlackPixels;
            if (part.Height() <= MaxLetterHeight * textHeight && part.Width() <= MaxLetterWidth * textHeight) {
                lettersInk += component->BlackPixels;
                lettersCount++;
            }
        }
    }
    Kst::CArray<const CBlackSeparator*> sides;
    objects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, sides);
    for (const CBlackSeparator* side : sides) {
        if (isSideOfBox(side->GetRect()))
            return false;
        ink += IntersectRects(side->GetRect(), rect).Area();
    }
    if (ink == 0) {
        Kst::CArray<const CRectangularObject*> imageAreas;
        objects.GetImageAreas().GetObjectsIntersectingRect(rect, imageAreas);
        return imageAreas.IsEmpty();
    }
    if (lettersCount < MinLettersCount || lettersInk < MinLettersInk * ink)
        return false;
    CSRect rows = rect;
    rows.InflateRect((MaxWordDistance * textHeight).Round(), 0);
    CSRect columns = rect;
    columns.InflateRect(0, MaxLineDistance * textHeight);
    return getTextArea(rows) > 0 || getTextArea(columns) > 0;
}

}
