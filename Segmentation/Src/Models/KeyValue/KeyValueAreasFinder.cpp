#include "Models/KeyValue/KeyValueAreasFinder.h"

#include "Models/KeyValue/ColonKeys.h"
#include "Models/KeyValue/KeyValueAreasRefiner.h"
#include <ArrayTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int RuleWeight = 8; // in the gap more than a rule is text

// Whether one of the rectangles begins in these rows, both included.
bool hasBeginning(const CRects& rects, int from, int to) {
    const int last = FindLastBeginningAbove(rects, to);
    return last != -1 && rects[last].Top >= from;
}

}

CKeyValueAreasFinder::CKeyValueAreasFinder(const CKeyValuePage& page) : page(page), blockBounds(page) {
}

CKeyValueAreas CKeyValueAreasFinder::Find(CKeyValueTablesMaker& tablesMaker) {
    findAreas();
    AttachColonRows(page, areas);
    for (CSRect& table : areas.Tables)
        table = WidenBySeparators(page, table, table);
    CKeyValueAreasRefiner(page, tablesMaker).Refine(areas);
    mergeCloseBlocks();
    fitBlocks();
    return areas;
}

void CKeyValueAreasFinder::findAreas() {
    const int areaTop = page.AreaRect.Top;
    const int areaBottom = page.AreaRect.Bottom;
    const Kst::CArray<const CInvertedZone*>& zones = page.InvertedZones;
    int zone = 0;
    const auto getNextZoneTop = [&] { return zone < zones.Size() ? zones[zone]->GetTop() : areaBottom; };

    int end = areaTop - 1; // of the last block, none yet
    const CSRect firstBlock = blockBounds.FindBlock(areaTop, areaTop, getNextZoneTop());
    if (!firstBlock.IsEmpty()) {
        areas.Blocks.Add(firstBlock);
        end = firstBlock.Bottom;
    }
    for (;;) {
        const int row = findCrossedRow(end + 1);
        if (row >= areaBottom)
            break;
        const bool isZone = getNextZoneTop() <= row;
        const CSRect block =
            isZone ? getZonesRect(zone) : blockBounds.FindBlock(row, std::max(end, areaTop), getNextZoneTop());
        Kst::Check(!block.IsEmpty() && block.Bottom > end);
        addRowsBetween(std::max(end, areaTop), block.Top);
        end = block.Bottom;
        if (!isZone)
            areas.Blocks.Add(block);
    }
    const CSRect lastBlock = blockBounds.FindBlock(areaBottom - 1, std::max(end, areaTop), areaBottom);
    addRowsBetween(std::max(end, areaTop), lastBlock.IsEmpty() ? areaBottom : lastBlock.Top);
    if (!lastBlock.IsEmpty())
        areas.Blocks.Add(lastBlock);
}

// Finds the next row in which text runs across the gap and no rule stands.
int CKeyValueAreasFinder::findCrossedRow(int from) const {
    int row = from;
    while (row < page.AreaRect.Bottom && (page.Rows.Gap[row] <= RuleWeight || page.Rows.GapRules[row] > 0))
        row++;
    return row;
}

// Answers the rectangle around this inverted zone and those whose rows overlap it. Goes on to the next one.
CSRect CKeyValueAreasFinder::getZonesRect(int& zone) const {
    CSRect rect = page.InvertedZones[zone++]->GetRect();
    while (zone < page.InvertedZones.Size() && OverlapVertically(page.InvertedZones[zone]->GetRect(), rect))
        rect.UnionRect(page.InvertedZones[zone++]->GetRect());
    return rect;
}

void CKeyValueAreasFinder::addRowsBetween(int from, int to) {
    CSRect rows = page.GetRowsRect(from, to);
    TrimEmptyRows(page, rows);
    if (rows.Height() < page.LineHeight / 2 + 1)
        return;
    (isTable(rows) ? areas.Tables : areas.Blocks).Add(rows);
}

// Whether the rows are a table. What is high surely is one; a few lines must stand apart.
bool CKeyValueAreasFinder::isTable(const CSRect& rows) const {
    if (rows.Height() >= 5 * page.LineHeight || !page.Rows.GapRules.IsEmpty(rows.Top, rows.Bottom))
        return true;
    const CSRect& gap = page.Gap.Rect;
    const CSRect keys = GetRectOfLinesInside(page, CSRect(rows.Left, rows.Top, gap.Left, rows.Bottom));
    const CSRect values = GetRectOfLinesInside(page, CSRect(gap.Right, rows.Top, rows.Right, rows.Bottom));
    return !values.IsEmpty() && 10 * (values.Left - keys.Right) >= 13 * page.LineHeight;
}

// Merges blocks that stand close, unless a table, an inverted zone or a rule begins between them.
void CKeyValueAreasFinder::mergeCloseBlocks() {
    CRects zones;
    for (const CInvertedZone* zone : page.InvertedZones)
        zones.Add(zone->GetRect());
    CRects& blocks = areas.Blocks;
    for (int i = blocks.Size() - 1; i > 0; i--) {
        const CSRect& block = blocks[i];
        CSRect& previous = blocks[i - 1];
        if (previous.Bottom + 8 * page.LineHeight <= block.Top || hasBeginning(areas.Tables, previous.Top, block.Top) ||
            hasBeginning(zones, previous.Top, block.Top) || hasBeginning(page.LongRules, previous.Top, block.Top))
            continue;
        previous.UnionRect(block);
        blocks.DeleteAt(i);
    }
}

void CKeyValueAreasFinder::fitBlocks() {
    for (CSRect& block : areas.Blocks)
        block = GetRectOfLinesInside(page, block);
    RemoveIf(areas.Blocks, [this](const CSRect& block) {
        return block.IsEmpty() || !page.AreaRect.IncludesRect(block) || !page.AreaRegion->ContainsRect(block);
    });
}

}
