/*
 * Finds straight cuts by projecting the obstacles of a page area onto one axis and taking the gaps
 * that remain. The obstacles are collected once and serve both directions, horizontal cuts first.
 * In each direction the area must be large enough in text heights; then FindGaps yields the gaps,
 * joinGaps merges neighbours parted by mere dirt, and each gap left becomes a split unless the
 * split's rectangle is empty. Joining looks at the page objects again, with its own choice of
 * kinds rather than the mask given to the generator.
 */
#include "SimpleSplitsGenerator.h"

#include "PageSimpleSplit.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CObjects = Kst::CArray<const CPageAreaObject*>;

// In text heights: only a larger area is cut.
constexpr int MinCutHeight = 2;
// At a text height of 10, an area must be wider than 80 pixels for vertical cuts, and higher than
// 20 for horizontal ones.
constexpr int MinCutWidth = 8;

// A line of higher text quality than this counts as real text and keeps two gaps apart.
constexpr CQuality MaxWeakLineQuality = 716;

template <class TPredicate> void removeObjects(CObjects& objects, TPredicate isUnwanted) {
    CObjects rest;
    for (const CPageAreaObject* object : objects) {
        if (!isUnwanted(*object))
            rest.Add(object);
    }
    objects = std::move(rest);
}

bool intersectsAny(const CPageAreaObject& object, const CObjects& others) {
    return std::ranges::any_of(
        others, [&](const CPageAreaObject* other) { return other->GetRect().Intersects(object.GetRect()); });
}
bool isInsideAny(const CPageAreaObject& object, const CObjects& others) {
    return std::ranges::any_of(
        others, [&](const CPageAreaObject* other) { return other->GetRect().IncludesRect(object.GetRect()); });
}

// Whether nine tenths of the picture lie in boxes. A plain rectangle never counts as such.
bool isPictureInBoxes(const CPageAreaObject& picture, const CObjects& boxes) {
    if (picture.IsRectangular())
        return false;
    const Kst::CPtr<const Image::IRegion> region = picture.GetRegion();
    long long pixelsInBoxes = 0;
    for (const CPageAreaObject* box : boxes)
        pixelsInBoxes += region->GetPixelCountInRect(box->GetRect());
    // This is pixels >= 0.9 * area in whole numbers: a picture of 1000 pixels needs 900 of them in
    // boxes, as 9 * 1000 <= 10 * 900.
    return 9 * region->GetArea() <= 10 * pixelsInBoxes;
}

}

CSimpleSplitsGenerator::CSimpleSplitsGenerator(
    const CDocumentModelContext& context, const CPageArea& area, unsigned kinds)
    : context(context),
      area(area),
      kinds(kinds),
      resolution(context.GetPageObjects()->GetExtractedObjects()->GetResolution()) {
}

void CSimpleSplitsGenerator::Generate(Kst::CPointerArray<CPageSplit>& splits) const {
    Kst::CArray<CSRect> obstacles;
    collectObstacles(obstacles);
    const int textHeight = area.GetTextHeight();
    for (const bool isVertical : {false, true}) {
        const bool isLarge = isVertical ? MinCutWidth * textHeight < area.GetRect().Width()
                                        : MinCutHeight * textHeight < area.GetRect().Height();
        if (!isLarge)
            continue;
        Kst::CArray<CShortInterval> gaps;
        FindGaps(obstacles, isVertical, gaps);
        joinGaps(isVertical, gaps);
        for (const CShortInterval& gap : gaps) {
            Kst::CPtrOwner<CPageSimpleSplit> split(new CPageSimpleSplit(area, gap, isVertical));
            if (split->GetRect().IsEmpty())
                continue;
            // Add comes before Detach, so the owner still deletes the split if Add throws.
            splits.Add(split.Ptr());
            split.Detach();
        }
    }
}

void CSimpleSplitsGenerator::FindGaps(
    const Kst::CArray<CSRect>& rects, bool isColumns, Kst::CArray<CShortInterval>& gaps) {
    Kst::Check(gaps.IsEmpty());
    Kst::CArray<CShortInterval> extents;
    for (const CSRect& rect : rects)
        extents.Add(isColumns ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom));
    // Overlapping extents must become one before the gaps are taken, or a gap could be reported
    // where another rectangle stands. Rows 0 to 10, 5 to 20 and 30 to 40 merge into 0 to 20 and 30
    // to 40 and leave the gap 20 to 30.
    MergeIntervals(extents, 0);
    GetIntervalGaps(extents, gaps);
}

void CSimpleSplitsGenerator::getObjects(unsigned wantedKinds, const CSRect& rect, CObjects& found) const {
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest::WithoutSpecks(wantedKinds, rect, resolution), found);
}

// Collects what no split may cut. Where things stand on each other only the most certain one is an obstacle: a table,
// then a box.
void CSimpleSplitsGenerator::collectObstacles(Kst::CArray<CSRect>& obstacles) const {
    constexpr unsigned TableBit = 1u << PAOT_Table;
    constexpr unsigned PictureBit = 1u << PAOT_Picture;
    constexpr unsigned TextureBit = 1u << PAOT_TextureArea;
    constexpr unsigned BoxBit = 1u << PAOT_SeparatorsBox;
    constexpr unsigned SeparatorBit = 1u << PAOT_Separator;

    CObjects tables, pictures, textures, boxes, others;
    getObjects(kinds & TableBit, area.GetRect(), tables);
    getObjects(kinds & PictureBit, area.GetRect(), pictures);
    getObjects(kinds & TextureBit, area.GetRect(), textures);
    getObjects(kinds & BoxBit, area.GetRect(), boxes);
    getObjects(kinds & ~(TableBit | PictureBit | TextureBit | BoxBit | SeparatorBit), area.GetRect(), others);
    if (!tables.IsEmpty()) {
        // Boxes are thinned out first, because the textures and then the pictures are compared
        // with those that are left. A box inside a table must not remove anything.
        removeObjects(boxes, [&](const CPageAreaObject& box) { return isInsideAny(box, tables); });
        removeObjects(textures, [&](const CPageAreaObject& texture) {
            return intersectsAny(texture, tables) || intersectsAny(texture, boxes);
        });
    }
    if (!boxes.IsEmpty())
        removeObjects(pictures, [&](const CPageAreaObject& picture) { return isPictureInBoxes(picture, boxes); });
    for (const CObjects* objects : {&others, &tables, &pictures, &textures, &boxes}) {
        for (const CPageAreaObject* object : *objects)
            obstacles.Add(object->GetRect());
    }
}

// Joins gaps with nothing but some dirt between them. One that has become wider may take in further ones.
void CSimpleSplitsGenerator::joinGaps(bool isVertical, Kst::CArray<CShortInterval>& gaps) const {
    // Another pass is needed because a gap widened by its right neighbour may now suit its left
    // one. At a text height of 10 and with nothing in between, 0 to 10 and 14 to 16 stay apart, as
    // the distance 4 exceeds the width 2. Then 14 to 16 joins 18 to 30, and the next pass joins 0
    // to 10 with 14 to 30. Each join deletes a gap, so the loop ends.
    for (bool isAnyJoined = true; isAnyJoined;) {
        isAnyJoined = false;
        for (int i = 1; i < gaps.Size();) {
            if (!shouldJoinGaps(isVertical, gaps[i - 1], gaps[i])) {
                i++;
                continue;
            }
            gaps[i - 1].End = gaps[i].End;
            // The index stays, so that the widened gap is compared with the one that follows.
            gaps.DeleteAt(i);
            isAnyJoined = true;
        }
    }
}

// Is there nothing but some dirt between the gaps?
bool CSimpleSplitsGenerator::shouldJoinGaps(
    bool isVertical, const CShortInterval& first, const CShortInterval& second) const {
    Kst::Check(!first.IsEmpty() && !second.IsEmpty() && second.Begin > first.End);
    const int textHeight = std::min(area.GetTextHeight(), area.GetRoot()->GetTextHeight());
    const int distance = second.Begin - first.End;
    const int gapWidth = std::min(first.Length(), second.Length());
    const TLanguageKind languageKind = context.GetPageObjects()->GetPageInfo()->GetLanguageKind();
    // At a text height of 30 the narrower gap must measure at least 6 pixels, or 15 for a language
    // rich in diacritics. The distance may be neither more than that gap's width nor more than 20,
    // two thirds of the text height.
    const int minGapWidth = textHeight / (IsRichDiacriticsLanguageKind(languageKind) ? 2 : 5);
    if (gapWidth < minGapWidth || distance > gapWidth || 3 * distance > 2 * textHeight)
        return false;

    const CSRect& areaRect = area.GetRect();
    const CSRect strip = isVertical ? CSRect(first.End, areaRect.Top, second.Begin, areaRect.Bottom)
                                    : CSRect(areaRect.Left, first.End, areaRect.Right, second.Begin);
    CObjects objects;
    getObjects(1u << PAOT_LineFragment | 1u << PAOT_SeparatorsBox | 1u << PAOT_InvertedZone, strip, objects);
    int linesLength = 0;
    for (const CPageAreaObject* object : objects) {
        const CSRect& rect = object->GetRect();
        // Objects that stick out of the strip between the gaps have no say here; just those wholly
        // inside can prevent the join.
        if (!strip.IncludesRect(rect))
            continue;
        // A box or an inverted zone is no dirt, however small. Past this test the object is a line
        // fragment, which the cast below relies on.
        if (object->GetType() != PAOT_LineFragment)
            return false;
        if (static_cast<const CPageAreaLine*>(object)->GetObject()->GetTextQuality() > MaxWeakLineQuality)
            return false;
        linesLength += isVertical ? rect.Height() : rect.Width();
    }
    // Weak lines are tolerated up to a total length, measured along the strip, of two text
    // heights: 60 pixels at a text height of 30.
    return linesLength <= 2 * textHeight;
}

}
