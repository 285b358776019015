/*
 * Sorts the coverage blocks of an area into equally wide column slots and into groups that fit no
 * single slot. Build sets the bounds of the slots, finds the incuts inside them, sorts the blocks
 * and then lets attachGroups hand groups back to the slots whose column they continue. All steps
 * work on the slots member, while slotsRect and content are snapshots that attachGroups renews
 * between its steps. Blocks that are cut badly are replaced by their children in the area's
 * coverage, and this stays so even when Build fails.
 */
#include "Models/Columns/MultyColumn/EvenSlots.h"

#include "Finders/PageCuts/RxycBlock.h"
#include <algorithm>
#include <climits>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Caps the margin that the word gap gives; the edge tolerance can still make it larger.
constexpr int SlotMargin = 10; // points
constexpr int FrameTolerance = 2; // points

// How far a block may miss the edges of its column.
int getEdgeTolerance(const CPageTextMeasures& measures) {
    // A text height of 20 and a word gap of 10 give max(50, 15) = 50.
    return std::max(5 * measures.TextHeight / 2, 3 * measures.WordGap / 2);
}

// Rectangles above one another are as far apart as their vertical gap, those side by side as their
// horizontal gap. For diagonal ones the smaller gap counts: 30 to the right and 12 below gives 12.
int getGap(const CSRect& a, const CSRect& b) {
    const int vertGap = CalculateVertGap(a, b);
    if (OverlapHorizontally(a, b))
        return vertGap;
    const int horzGap = CalculateHorzGap(a, b);
    return OverlapVertically(a, b) ? horzGap : std::min(horzGap, vertGap);
}

// Measures against the bounds of all the blocks together, so a hole between them is not seen.
// getDistance looks at each block instead.
int getGapBetweenRows(const CRxycBlock& block, const Kst::CArray<CRxycBlock*>& blocks) {
    CSRect rect;
    for (const CRxycBlock* other : blocks)
        rect.UnionRect(other->GetContentRect());
    return CalculateVertGap(block.GetContentRect(), rect);
}

// Gives INT_MAX for an empty list, which then counts as farther than any gap.
int getDistance(const CRxycBlock& block, const Kst::CArray<CRxycBlock*>& blocks) {
    int distance = INT_MAX;
    for (const CRxycBlock* other : blocks)
        distance = std::min(distance, getGap(block.GetContentRect(), other->GetContentRect()));
    return distance;
}

// Gives -1 when the list is empty or no block has the measure, so callers must test for it before
// they compare.
int getMaxMeasure(const Kst::CArray<CRxycBlock*>& blocks, int (CRxycBlock::*measure)() const) {
    int result = -1;
    for (const CRxycBlock* block : blocks)
        result = std::max(result, (block->*measure)());
    return result;
}

// Merges groups that no column text stands between: first those above one another, then those side by side.
void mergeGroups(Kst::CArray<CSpanningGroup>& groups, const Image::IRegion& content) {
    constexpr auto isAnyPair = [](const CSRect&, const CSRect&) { return true; };
    constexpr bool (*Relations[])(const CSRect&, const CSRect&) = {OverlapHorizontally, OverlapVertically, isAnyPair};
    for (const auto areRelated : Relations) {
        for (int i = 0; i < groups.Size(); i++) {
            // Runs backwards because DeleteAt moves the later groups. Group i grows on the way, so
            // the groups still to come are tested against its larger rectangle.
            for (int j = groups.Size() - 1; j > i; j--) {
                const CSRect rect = UniteRects(groups[i].Rect, groups[j].Rect);
                // Tests the united rectangle and not just the gap, so column text beside the
                // smaller group also keeps the two apart.
                if (!areRelated(groups[i].Rect, groups[j].Rect) || content.IntersectsRect(rect))
                    continue;
                groups[i].Rect = rect;
                groups[i].Blocks.Append(groups[j].Blocks);
                groups.DeleteAt(j);
            }
        }
    }
}

}

void CColumnSlot::AddBlock(CRxycBlock* block) {
    Rect.UnionRect(block->GetRect());
    Blocks.Add(block);
}

// The pitch is rounded down: a width of 1000 in three columns gives 333. measures and textRect
// refer into the area, which must outlive the builder.
CEvenSlotsBuilder::CEvenSlotsBuilder(CColumnsArea& area, int columnsCount)
    : area(area),
      measures(area.Measures),
      textRect(area.TextRect),
      columnsCount(columnsCount),
      pitch(textRect.Width() / columnsCount) {
}

bool CEvenSlotsBuilder::Build(CEvenSlots& result) {
    // There is less than one pixel for each column, and the steps below divide by the pitch.
    if (pitch == 0)
        return false;
    createSlots();
    findInnerIncuts();
    if (!sortCoverageBlocks() || !attachGroups())
        return false;

    // Tested after attachGroups, so that only groups which no slot could take count against the
    // flag.
    if (area.Context.HasAnalysisFlag(AF_ProhibitIncuts) && !slots.Groups.IsEmpty())
        return false;
    // A slot needs about a third of its equal share: a width of 1000 in three columns asks for
    // 1000 / 10 = 100, and at least two text heights. One empty slot is enough to refuse the
    // count.
    const int minWidth = std::max(2 * measures.TextHeight, textRect.Width() / (3 * columnsCount + 1));
    for (const CColumnSlot& slot : slots.Slots) {
        if (slot.Rect.IsEmpty() || slot.Rect.Width() < minWidth)
            return false;
    }
    // Only a success touches the result. It moves slots away, so a builder serves for one Build.
    result = std::move(slots);
    return true;
}

void CEvenSlotsBuilder::createSlots() {
    const int wordGaps = area.PageObjects.IsSourceImagePhoto() ? 7 : 4;
    // Always more than the edge tolerance. With a text height of 20, a word gap of 10 and 300 dpi,
    // the points and word gaps give 40, but 50 + 1 = 51 wins.
    const int margin =
        std::max(std::min(ConvertPointsToPixels(SlotMargin, area.Resolution), wordGaps * measures.WordGap),
            getEdgeTolerance(measures) + 1);
    slots.Slots.SetSize(columnsCount);
    for (int i = 0; i < columnsCount; i++) {
        // Multiplies before it divides, so that rounding errors don't add up: a width of 1000 in
        // three columns has its boundaries at 333 and 666. The bounds of neighbouring slots
        // overlap by two margins.
        slots.Slots[i].LeftBound = textRect.Left + textRect.Width() * i / columnsCount - margin;
        slots.Slots[i].RightBound = textRect.Left + textRect.Width() * (i + 1) / columnsCount + margin;
    }
}

// Incuts

void CEvenSlotsBuilder::findInnerIncuts() {
    for (int i = 0; i < area.IncutRects.Size(); i++) {
        const CSRect& rect = area.IncutRects[i];
        for (const CColumnSlot& slot : slots.Slots) {
            if (slot.LeftBound < rect.Left && rect.Right < slot.RightBound)
                slots.InnerIncuts.Include(i);
        }
    }
}

// Relies on findInnerIncuts having run; before that every incut would count as an outer one.
bool CEvenSlotsBuilder::overlapsOuterIncut(const CSRect& rect) const {
    for (int i = 0; i < area.IncutRects.Size(); i++) {
        if (!slots.InnerIncuts.Has(i) && DoRectsOverlap(area.IncutRects[i], rect))
            return true;
    }
    return false;
}

bool CEvenSlotsBuilder::isInsideOuterIncut(const CSRect& rect) const {
    for (int i = 0; i < area.IncutRects.Size(); i++) {
        if (!slots.InnerIncuts.Has(i) && area.IncutRects[i].IncludesRect(rect))
            return true;
    }
    return false;
}

// Blocks of the coverage

bool CEvenSlotsBuilder::sortCoverageBlocks() {
    const Image::IRegion& analysedArea = *area.Context.GetAnalysedArea();
    bool isAnyInSlot = false;
    // The index stays put after ReplaceByChildren, so that what then stands there is examined as
    // well.
    for (int i = 0; i < area.Coverage->GetBlocks().Size();) {
        CRxycBlock& block = *area.Coverage->GetBlocks()[i];
        const CSRect blockRect =
            IntersectRects(CSRect(IntersectRegions(*block.GetRegion(), analysedArea)->GetBoundingRect()), textRect);
        const CSRect contentRect = IntersectRects(block.GetContentRect(), textRect);
        // Such blocks go into neither a slot nor a group.
        if (contentRect.IsEmpty() || !analysedArea.IntersectsRect(blockRect) || isInsideOuterIncut(contentRect)) {
            i++;
            continue;
        }
        if (blockRect == textRect)
            return false;

        // Cannot be -1: the content is cut to the text rectangle, and findSlotOfCentre divides by
        // more than the exact share of a column.
        const int slotIndex = findSlotOfCentre(contentRect);
        Kst::Check(slotIndex != -1);
        if (fitsSlot(block, contentRect, slotIndex)) {
            slots.Slots[slotIndex].AddBlock(&block);
            isAnyInSlot = true;
            i++;
            continue;
        }
        // A block without children cannot be cut and goes on to become a group.
        if (isCutBadly(blockRect) && block.GetFirstChild() != nullptr) {
            area.Coverage->ReplaceByChildren(i);
            continue;
        }
        // Blocks wholly inside an outer incut were passed over above, so this one sticks out of
        // it.
        if (overlapsOuterIncut(contentRect))
            return false;
        Kst::CArray<CSRect> rects;
        GetRegionRects(*block.GetRegion(), rects);
        // A block whose region is no rectangle gives several groups that point to the same block.
        for (const CSRect& rect : rects)
            slots.Groups.Add({rect, {&block}});
        i++;
    }
    return isAnyInSlot;
}

bool CEvenSlotsBuilder::fitsSlot(const CRxycBlock& block, const CSRect& contentRect, int slotIndex) const {
    const CColumnSlot& slot = slots.Slots[slotIndex];
    if (contentRect.Left <= slot.LeftBound || contentRect.Right >= slot.RightBound || block.GetTextHeight() == -1 ||
        2 * block.GetTextHeight() > 3 * measures.TextHeight)
        return false;
    const int tolerance = getEdgeTolerance(measures);
    const int column = ((contentRect.Left + contentRect.Right) / 2 - textRect.Left) / pitch;
    // With a pitch of 300 and a tolerance of 50, the width must be 150 to 325, the left edge less
    // than 50 after the start of the column and the right edge less than 125 before its end. The
    // wider limit on the right lets ragged lines pass.
    return contentRect.Width() <= tolerance / 2 + pitch && contentRect.Width() >= pitch - 3 * tolerance &&
        contentRect.Left - textRect.Left - column * pitch < tolerance &&
        (column + 1) * pitch + textRect.Left - contentRect.Right < 5 * tolerance / 2;
}

// Whether a boundary between columns cuts a block that should stay whole. It may when the block reaches well into two
// neighbouring columns.
bool CEvenSlotsBuilder::isCutBadly(const CSRect& blockRect) const {
    const int tolerance = getEdgeTolerance(measures);
    const int left = blockRect.Left - textRect.Left;
    const int right = blockRect.Right - textRect.Left;
    // The distance to the nearest boundary decides. With a pitch of 300 and a tolerance of 50, a
    // block from 100 to 500 reaches 100 inside at both ends and may stay; one from 100 to 320
    // passes the boundary by only 20 and is cut badly. Crossing two boundaries is always bad.
    const auto reachesInside = [&](int x) { return std::min(x % pitch, pitch - x % pitch) >= tolerance; };
    const int columnsBetween = right / pitch - left / pitch;
    return columnsBetween != 0 && !(columnsBetween <= 1 && reachesInside(left) && reachesInside(right));
}

// Groups

int CEvenSlotsBuilder::findSlotOfCentre(const CSRect& rect) const {
    const int offset = (rect.Left + rect.Right) / 2 - textRect.Left;
    const int index = offset / (pitch + 1);
    // The sign is tested apart, since integer division would turn a small negative offset into
    // slot 0.
    return offset >= 0 && index < columnsCount ? index : -1;
}

int CEvenSlotsBuilder::FindSlotOfRect(const CColumnsArea& area, int columnsCount, const CSRect& rect) {
    const int pitch = area.TextRect.Width() / columnsCount + 1;
    const int textLeft = area.TextRect.Left;
    const int offset = (rect.Left + rect.Right) / 2 - textLeft;
    const int index = offset / pitch;
    const int tolerance = area.Measures.WordGap;
    // The centre picks the part, but the whole rectangle must lie in it, give or take one word gap
    // at each side.
    const bool isInside = offset >= 0 && index < columnsCount && rect.Left >= index * pitch + textLeft - tolerance &&
        rect.Right <= (index + 1) * pitch + textLeft + tolerance;
    return isInside ? index : -1;
}

// Whether the rectangle lies in one slot. The farther from the left, the less exactly the slots are known.
bool CEvenSlotsBuilder::isWithinSlot(const CSRect& rect) const {
    const int index = FindSlotOfRect(area, columnsCount, rect);
    // Comes on top of the limits in FindSlotOfRect. With pitch + 1 = 300 and a text height of 20,
    // slot 2 reaches from 560 to 960 here, and in slot 0 nothing may start left of the text.
    return index != -1 && rect.Left - textRect.Left >= (pitch + 1 - measures.TextHeight) * index &&
        rect.Right - textRect.Left <= (pitch + 1 + measures.TextHeight) * (index + 1);
}

CSRect CEvenSlotsBuilder::getSlotsRect() const {
    return UniteRects(slots.Slots);
}

// Holds the blocks of the slots only, so groups never keep one another from merging.
Kst::CPtr<const Image::IRegion> CEvenSlotsBuilder::createContentRegion() const {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const CColumnSlot& slot : slots.Slots) {
        for (const CRxycBlock* block : slot.Blocks)
            region->Unite(*block->GetRegion());
    }
    return region;
}

bool CEvenSlotsBuilder::attachGroups() {
    if (slots.Groups.IsEmpty())
        return true;
    Kst::CArray<CSpanningGroup> outerGroups;
    slotsRect = getSlotsRect();
    content = createContentRegion();
    // The groups set aside are what attachSingleBlocks weighs the others against, so they are
    // merged before it runs.
    setAsideOuterGroups(outerGroups);
    mergeGroups(outerGroups, *content);
    attachSingleBlocks(outerGroups);
    slots.Groups.Append(outerGroups);

    extendSlotsByFrames();
    // The slots have grown by single blocks and frames, so both snapshots are renewed before
    // groups are merged and attached whole.
    slotsRect = getSlotsRect();
    content = createContentRegion();
    mergeGroups(slots.Groups, *content);
    attachWholeGroups();
    attachGarbageBlocks();

    // A slot may have grown into its neighbour while blocks were attached, and then the text does
    // not stand in separate columns.
    for (int i = 1; i < slots.Slots.Size(); i++) {
        if (OverlapHorizontally(slots.Slots[i - 1].Rect, slots.Slots[i].Rect))
            return false;
    }
    return true;
}

void CEvenSlotsBuilder::setAsideOuterGroups(Kst::CArray<CSpanningGroup>& outerGroups) {
    const int reach = 4 * measures.TextHeight;
    for (int i = slots.Groups.Size() - 1; i >= 0; i--) {
        // Judges the whole block, since the group's Rect may be just one rectangle of its region.
        const CSRect rect = IntersectRects(slots.Groups[i].Blocks.First()->GetRect(), textRect);
        if (rect.Width() > pitch + 1 || slotsRect.Top - reach >= rect.Bottom || rect.Top >= slotsRect.Bottom + reach ||
            !isWithinSlot(rect)) {
            outerGroups.Add(slots.Groups[i]);
            slots.Groups.DeleteAt(i);
        }
    }
}

void CEvenSlotsBuilder::attachSingleBlocks(const Kst::CArray<CSpanningGroup>& outerGroups) {
    // Each block taken can bring a slot nearer to blocks refused before, so passes repeat until
    // one attaches nothing. Every other pass deletes a group, which ends the loop.
    for (bool isAnyAttached = true; isAnyAttached;) {
        isAnyAttached = false;
        for (int i = slots.Groups.Size() - 1; i >= 0; i--) {
            if (attachSingleBlock(slots.Groups[i].Blocks.First(), outerGroups)) {
                slots.Groups.DeleteAt(i);
                isAnyAttached = true;
            }
        }
    }
}

bool CEvenSlotsBuilder::attachSingleBlock(CRxycBlock* block, const Kst::CArray<CSpanningGroup>& outerGroups) {
    const CSRect rect = IntersectRects(block->GetRect(), textRect);
    const int slotIndex = findSlotOfCentre(rect);
    Kst::Check(slotIndex != -1);
    CColumnSlot& slot = slots.Slots[slotIndex];
    if (slot.Blocks.IsEmpty())
        return false;
    // A headline is no part of the column below it.
    const int slotTextHeight = getMaxMeasure(slot.Blocks, &CRxycBlock::GetTextHeight);
    // Applies only above or below the slots. If the tallest text in the slot is 20, a block of 41
    // is refused and one of 40 is not.
    if (!OverlapVertically(block->GetRect(), slotsRect) && slotTextHeight != -1 &&
        2 * slotTextHeight < block->GetTextHeight())
        return false;

    const int gap = getGapBetweenRows(*block, slot.Blocks);
    if (const CSpanningGroup* const group = findNearGroup(rect, gap / 2, outerGroups)) {
        const int slotLineGap = getMaxMeasure(slot.Blocks, &CRxycBlock::GetLineGap);
        // Near a spanning group, the block joins the column only if it is no nearer to the group
        // than to the rows of the slot, and the gap is at most four line gaps: with a line gap of
        // 8, a gap of 33 is too much.
        if ((slotLineGap != -1 && 4 * slotLineGap < gap) || getDistance(*block, group->Blocks) < gap)
            return false;
    }
    // The slot's Rect grows at once, but slotsRect and content stay as they were until
    // attachGroups renews them.
    slot.AddBlock(block);
    return true;
}

// The first group near the rectangle with nearly no column text between them.
const CSpanningGroup* CEvenSlotsBuilder::findNearGroup(
    const CSRect& rect, int tolerance, const Kst::CArray<CSpanningGroup>& groups) const {
    // The area of a square two text heights wide: 1600 pixels for a text height of 20.
    const std::int64_t maxContent = 4LL * measures.TextHeight * measures.TextHeight;
    for (const CSpanningGroup& group : groups) {
        // Only the distance in height is limited. The pointer returned refers into groups and is
        // good only until that array changes.
        if (group.Rect.Top - tolerance < rect.Bottom && rect.Top < group.Rect.Bottom + tolerance &&
            content->GetPixelCountInRect(UniteRects(group.Rect, rect)) < maxContent)
            return &group;
    }
    return nullptr;
}

void CEvenSlotsBuilder::extendSlotsByFrames() {
    const int tolerance = ConvertPointsToPixels(FrameTolerance, area.Resolution) + 3;
    const int edgeTolerance = measures.TextHeight / 3;
    for (CColumnSlot& slot : slots.Slots) {
        for (const CSRect& frame : area.FrameRects) {
            // Both sides of the frame must agree with those of the slot, so a frame around several
            // columns extends none of them.
            if (!DoRectsOverlap(frame, slot.Rect) || std::abs(frame.Left - slot.Rect.Left) > tolerance ||
                std::abs(frame.Right - slot.Rect.Right) > tolerance)
                continue;
            for (const CSeparatorVariant& separator : area.FrameSeparators) {
                const CSRect& rect = separator.GetRect();
                const bool isInSlot = slot.Rect.Left <= rect.Left + edgeTolerance &&
                    rect.Right - edgeTolerance <= slot.Rect.Right && slot.Rect.Top <= rect.Top &&
                    rect.Bottom <= slot.Rect.Bottom;
                // Takes in rules nearly as wide as the frame that stick out of the slot, such as
                // one along its top or bottom. The Rect grows at once, and later rules are tested
                // against the larger one.
                if (!isInSlot && frame.IncludesRect(rect) &&
                    std::abs(rect.Left - frame.Left) <= 2 * measures.TextHeight &&
                    std::abs(rect.Right - frame.Right) <= 2 * measures.TextHeight)
                    slot.Rect.UnionRect(rect);
            }
        }
    }
}

void CEvenSlotsBuilder::attachWholeGroups() {
    for (int i = slots.Groups.Size() - 1; i >= 0; i--) {
        const CSRect& rect = slots.Groups[i].Rect;
        // Stricter than setAsideOuterGroups: the group must share some height with the slots and
        // may stick out by two text heights at most.
        if (rect.Width() > pitch + 1 || !OverlapVertically(rect, slotsRect) ||
            slotsRect.Top - 2 * measures.TextHeight > rect.Top ||
            rect.Bottom > slotsRect.Bottom + 2 * measures.TextHeight || !isWithinSlot(rect))
            continue;
        // isWithinSlot has already found a slot for the same centre, so the index is not -1.
        CColumnSlot& slot = slots.Slots[findSlotOfCentre(rect)];
        for (CRxycBlock* block : slots.Groups[i].Blocks)
            slot.AddBlock(block);
        // rect refers into this array and must not be used after the deletion.
        slots.Groups.DeleteAt(i);
    }
}

// Gives blocks that looked like garbage to the columns in which they stand.
void CEvenSlotsBuilder::attachGarbageBlocks() {
    // slotsRect still dates from before attachWholeGroups, while the slots already hold the blocks
    // added there.
    for (CRxycBlock* block : area.GarbageBlocks) {
        if (canAttachGarbage(*block))
            slots.Slots[findSlotOfCentre(block->GetRect())].AddBlock(block);
    }
}

bool CEvenSlotsBuilder::canAttachGarbage(const CRxycBlock& block) const {
    const CSRect& rect = block.GetRect();
    const int reach = 4 * measures.TextHeight;
    if (!textRect.IncludesRect(rect) || rect.Width() > pitch + 1 || slotsRect.Top - reach >= rect.Bottom ||
        rect.Top >= slotsRect.Bottom + reach || !isWithinSlot(rect))
        return false;
    const CColumnSlot& slot = slots.Slots[findSlotOfCentre(rect)];
    if (slot.Rect.IsEmpty() || slot.Blocks.IsEmpty() ||
        overlapsOuterIncut(block.GetContentRect().IsEmpty() ? rect : block.GetContentRect()))
        return false;
    // The same contest between column and group as in attachSingleBlock, but without a limit from
    // the line gap.
    const int gap = getGapBetweenRows(block, slot.Blocks);
    const CSpanningGroup* const group = findNearGroup(rect, gap / 2, slots.Groups);
    return group == nullptr || getDistance(block, group->Blocks) >= gap;
}

}
