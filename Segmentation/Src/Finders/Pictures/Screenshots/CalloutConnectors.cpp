/*
 * Gathers the strokes and separators that lead away from a screenshot, and finds labels at their
 * far ends. The constructor notes the separators that form boxes, so that they are not taken for
 * connectors. CollectConnected spreads from the screenshot to one piece after another, while
 * collectCandidates supplies words that pass isStroke and separators outside the boxes. FindLabel
 * and HasLargeObjectLeavingScreenshot are separate from that walk and search the page's objects
 * themselves. All of this rests on the area and the screenshots given at construction.
 */
#include "Finders/Pictures/Screenshots/CalloutConnectors.h"

#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <HashTable.h>
#include <IntervalTools.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <WordFragment.h>
#include <XObjectInfo.h>

namespace Folian {

namespace {

// A word of this quality or better is taken for text and cannot be a stroke.
const CQuality MinTextQuality = 717;
constexpr int TextItemKind = 5; // of a drawing in the source document
constexpr int SeedDistance = 2; // points
constexpr int MaxObjectHeightOutside = 4; // text heights

// Answers the half of a stroke's end that a balloon can fill.
CSRect getFarEnd(const CSRect& connector, const CSRect& screenshot) {
    const auto getMiddle = [](int from, int to) { return (from + to) / 2; };
    if (connector.Top < screenshot.Top || connector.Bottom > screenshot.Bottom) {
        // A connector that leaves the screenshot both vertically and sideways has no clear
        // direction, so it gets an empty end.
        if (connector.Left < screenshot.Left || connector.Right > screenshot.Right)
            return {};
        const bool isAbove = getMiddle(connector.Top, connector.Bottom) < getMiddle(screenshot.Top, screenshot.Bottom);
        // The end is a square with the connector's thickness as its side. A connector at 100 to
        // 120 across and 50 to 200 down, above a screenshot that starts at 180, gives 100 to 120
        // across and 50 to 70 down.
        return isAbove
            ? ToPageRect({connector.Left, connector.Top, connector.Right, connector.Top + connector.Width()})
            : ToPageRect({connector.Left, connector.Bottom - connector.Width(), connector.Right, connector.Bottom});
    }
    const bool isAtLeft = getMiddle(connector.Left, connector.Right) < getMiddle(screenshot.Left, screenshot.Right);
    return isAtLeft
        ? ToPageRect({connector.Left, connector.Top, connector.Left + connector.Height(), connector.Bottom})
        : ToPageRect({connector.Right - connector.Height(), connector.Top, connector.Right, connector.Bottom});
}

}

// Measures how much of `b` lies outside `a`, adding up both sides of a direction: if `b` passes
// `a` by 5 at the left and 5 at the right, it sticks out by 10. One direction is enough.
bool SticksOut(const CSRect& a, const CSRect& b, int distance) {
    Kst::Check(distance >= 0);
    const CSRect common = IntersectRects(a, b);
    return b.Width() - common.Width() >= distance || b.Height() - common.Height() >= distance;
}

CCalloutConnectors::CCalloutConnectors(
    const CScreenshotsArea& area, const Kst::CArray<CSeparatorsBox>& boxes, const CScreenshots& screenshots)
    : area(area), screenshots(screenshots) {
    for (const CSeparatorsBox& box : boxes) {
        for (const CSeparatorsBoxSide* side :
            {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
            // Box separators are remembered by the identity of their areas, not by position, and
            // addSeparators looks them up in the same way.
            for (const CSeparatorVariant& separator : side->Separators)
                boxSeparators.Add(separator.GetRectangularArea());
        }
    }
}

void CCalloutConnectors::CollectConnected(const CSRect& screenshot, CAreas& group) const {
    const auto grow = [](CSRect rect, int distance) {
        rect.InflateRect(distance, distance);
        return rect;
    };
    CAreas pending;
    // The first pieces must come within 2 points of the screenshot; later ones are measured from
    // the piece before them, by a quarter of the text height.
    collectCandidates(grow(screenshot, area.ToPixels(SeedDistance)), pending);
    Kst::CHashTable<const CRectangularArea*> visited;
    while (!pending.IsEmpty()) {
        const CRectangularArea* const connector = pending.Last();
        pending.DeleteLast();
        // Neighbours find each other, and a piece finds itself in its own grown rectangle. Without
        // this test the loop would not end and the group would hold duplicates.
        if (visited.Has(connector))
            continue;
        visited.Add(connector);
        group.Add(connector);
        collectCandidates(grow(connector->GetRect(), area.TextHeight / 4), pending);
    }
}

void CCalloutConnectors::collectCandidates(const CSRect& rect, CAreas& candidates) const {
    CAreas found;
    addWords(rect, found);
    Kst::CArray<CSeparatorVariant> horizontal;
    CollectSeparatorVariantsOfFirstSet(area.ExtractedObjects, rect, {SK_Black, SK_Gradient}, horizontal);
    addSeparators(horizontal, found);
    Kst::CArray<CSeparatorVariant> vertical;
    CollectSeparatorVariantsOfSecondSet(area.ExtractedObjects, rect, {SK_Black, SK_Gradient}, vertical);
    addSeparators(vertical, found);
    for (const CRectangularArea* candidate : found) {
        const auto isInside = [candidate](const auto& screenshot) {
            return screenshot->GetRect().IncludesRect(candidate->GetRect());
        };
        // A piece wholly inside any of the screenshots belongs to its content, while one that
        // merely overlaps an edge may lead out of it and is kept. Pieces that leave the area's
        // region are dropped.
        if (std::ranges::none_of(screenshots, isInside) && area.Region->ContainsRect(candidate->GetRect()))
            candidates.Add(candidate);
    }
}

void CCalloutConnectors::addWords(const CSRect& rect, CAreas& candidates) const {
    auto words = area.ExtractedObjects.GetWordFragments().FindInRect(rect);
    for (const CWordFragment* word : words) {
        if (isStroke(*word))
            candidates.Add(word);
    }
}

bool CCalloutConnectors::isStroke(const CWordFragment& word) const {
    if (word.GetQuality() >= MinTextQuality)
        return false;
    // A word that comes from objects of the source document passes only if it has exactly one, and
    // that is a vector drawing without text items.
    if (const CXObjectInfo* const info = word.GetXObjectInfo(); info != nullptr && info->Size() > 0) {
        const auto* const drawing = Kst::TryCast<CXVectorImageObjectInfo>((*info)[0]);
        if (info->Size() > 1 || drawing == nullptr || drawing->HasItemOfKind(TextItemKind))
            return false;
    }
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    const CRasterObjectInfo* const raster = word.GetRasterInfo();
    // Rejects dense, broken shapes such as text, and all three limits must be exceeded for that.
    // For a word of 40 by 20 and a text height of 20 they are 100 black pixels, 100 column runs
    // and 50 row runs, or 2.5 runs for each column and row. A word without raster data is not
    // rejected here.
    if (raster != nullptr && raster->BlackPixels > std::min(width, height) * area.TextHeight / 4 &&
        raster->ColumnRuns > 5 * width / 2 && raster->RowRuns > 5 * height / 2)
        return false;
    // The word that is a screenshot's own picture must not be taken for a stroke leading away from
    // it.
    return std::ranges::none_of(
        screenshots, [&word](const auto& screenshot) { return screenshot->GetPictureWord() == &word; });
}

void CCalloutConnectors::addSeparators(const Kst::CArray<CSeparatorVariant>& separators, CAreas& candidates) const {
    for (const CSeparatorVariant& separator : separators) {
        if (!boxSeparators.Has(separator.GetRectangularArea()))
            candidates.Add(separator.GetRectangularArea());
    }
}

bool CCalloutConnectors::HasLargeObjectLeavingScreenshot() const {
    return std::ranges::any_of(screenshots, [this](const auto& screenshot) {
        const CSRect& frame = screenshot->GetRect();
        auto words = area.ExtractedObjects.GetWordFragments().FindInRect(frame);
        return std::ranges::any_of(words, [&](const CWordFragment* word) {
            const CSRect& rect = word->GetRect();
            // Size is judged by the shorter sides and overhang by height alone, so an object that
            // leaves sideways does not count. For a frame of 400 by 300 and a text height of 20,
            // the object must be at least 75 on its shorter side and have more than 80 pixels of
            // its height outside the frame.
            return std::min(rect.Width(), rect.Height()) >= std::min(frame.Width(), frame.Height()) / 4 &&
                rect.Height() - GetCommonLength({rect.Top, rect.Bottom}, {frame.Top, frame.Bottom}) >
                MaxObjectHeightOutside * area.TextHeight &&
                area.Region->ContainsRect(rect);
        });
    });
}

Kst::CPtr<CWordFragment> CCalloutConnectors::FindLabel(const CSRect& connector, const CSRect& screenshot) const {
    const CSRect end = getFarEnd(connector, screenshot);
    auto components = area.ExtractedObjects.GetRasterComponents().FindInRect<CRasterComponent>(end);
    CSRect rect;
    const Kst::CPtr<CRasterObjectInfo> raster = new CRasterObjectInfo;
    for (CRasterComponent* component : components) {
        // A component that crosses the border of the end is left out whole, so the label does not
        // take in parts of the stroke beyond it.
        if (!component->IsInverted() || !end.IncludesRect(component->GetRect()))
            continue;
        rect.UnionRect(component->GetRect());
        raster->AddComponent(component);
    }
    // Also covers the case that no component was found, as the rectangle is then still empty. A
    // label must lie within its connector and clear of the screenshot.
    if (rect.IsEmpty() || !connector.IncludesRect(rect) || rect.Intersects(screenshot))
        return nullptr;
    // The label is a new word built from the collected components, and the caller receives it
    // without its being added to the page's words here. Its quality is set outright, not computed
    // from the raster.
    const Kst::CPtr<CWordFragment> label = new CWordFragment(rect);
    label->SetRasterInfo(raster.Ptr());
    label->SetInverted(true);
    label->SetQuality(CQuality::BestQuality);
    label->SetSecondQuality(CQuality::WorstQuality);
    return label;
}

}
