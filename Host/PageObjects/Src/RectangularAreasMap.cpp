#include <Errors.h>
#include <RectangularAreasMap.h>

#include <algorithm>
#include <bit>
#include <cstdint>

namespace Folian {

namespace {

// Looking up a cell costs as much as comparing this many rectangles one after another.
constexpr int CellCost = 4;

bool overlaps(const CSRect& rect, const Kst::CRect& query) {
    return (rect.Left < query.Right) & (query.Left < rect.Right) & (rect.Top < query.Bottom) &
        (query.Top < rect.Bottom);
}

bool touchesBorder(const CSRect& inner, const CSRect& outer) {
    return inner.Left == outer.Left || inner.Top == outer.Top || inner.Right == outer.Right ||
        inner.Bottom == outer.Bottom;
}

int toCell(int coordinate, int level) {
    return std::clamp(coordinate, -32768, 32767) >> level;
}

}

// An area of the level is no larger than a cell, so it begins less than a cell before what it overlaps.
CRectangularAreasMapBody::CCellsRange::CCellsRange(const Kst::CRect& query, int level)
    : Left(toCell(query.Left - (1 << level) + 1, level)),
      Top(toCell(query.Top - (1 << level) + 1, level)),
      Right(toCell(query.Right - 1, level)),
      Bottom(toCell(query.Bottom - 1, level)) {
}

int CRectangularAreasMapBody::CCellsRange::GetCount() const {
    return std::max(0, Right - Left + 1) * std::max(0, Bottom - Top + 1);
}

void CRectangularAreasMapBody::CDeletionIndex::Add(const CRectangularArea* area, int index) {
    Next.SetSize(index + 1);
    Next[index] = -1;
    int* place = LowestIndices.Find(area);
    if (place == nullptr) {
        LowestIndices.Add(area, index);
        return;
    }
    while (*place >= 0)
        place = &Next[*place];
    *place = index;
}

int CRectangularAreasMapBody::CDeletionIndex::TakeLowest(const CRectangularArea* area) {
    int* lowest = LowestIndices.Find(area);
    if (lowest == nullptr)
        return -1;
    const int index = *lowest;
    if (Next[index] >= 0)
        *lowest = Next[index];
    else
        LowestIndices.Delete(area);
    return index;
}

CRectangularAreasMapBody::CRectangularAreasMapBody(int estimatedCount) {
    SetEstimatedObjectsCount(estimatedCount);
}

void CRectangularAreasMapBody::SetEstimatedObjectsCount(int estimatedCount) {
    Kst::Check(estimatedCount >= 0);
    if (estimatedCount == 0)
        return;
    areas.SetBufferSize(estimatedCount);
    rects.SetBufferSize(estimatedCount);
    previousInCell.SetBufferSize(estimatedCount);
}

int CRectangularAreasMapBody::AddObject(const CRectangularArea* area) {
    Kst::Check(area != nullptr);
    const int index = areas.Size();
    areas.Add(area);
    rects.Add(area->GetRect());
    CCell& cell = getCell(index);
    previousInCell.Add(cell.LastIndex);
    cell.LastIndex = index;

    levelCounts[getLevel(area->GetRect())]++;
    count++;
    objectsRect.UnionRect(area->GetRect());
    if (deletionIndex)
        deletionIndex->Add(area, index);
    return index;
}

void CRectangularAreasMapBody::DeleteObject(const CRectangularArea* area) {
    if (!deletionIndex) {
        deletionIndex.Reset(new CDeletionIndex);
        for (int i = 0; i < areas.Size(); i++)
            deletionIndex->Add(areas[i], i);
    }
    const int index = deletionIndex->TakeLowest(area);
    if (index < 0)
        return;

    int* place = &getCell(index).LastIndex;
    while (*place != index)
        place = &previousInCell[*place];
    *place = previousInCell[index];

    const CSRect rect = rects[index];
    areas[index] = nullptr;
    levelCounts[getLevel(rect)]--;
    count--;
    if (!rect.IsEmpty() && touchesBorder(rect, objectsRect)) {
        objectsRect = {};
        for (int i = 0; i < areas.Size(); i++)
            if (areas[i] != nullptr)
                objectsRect.UnionRect(rects[i]);
    }
}

CObjectsSet CRectangularAreasMapBody::GetNearbyRectObjectsSet(const CSRect& rect) const {
    return findSet(rect);
}

CObjectsSet CRectangularAreasMapBody::GetNearbyPointObjectsSet(const CSPoint& point) const {
    return findSet(GetPointQuery(point.X, point.Y));
}

CObjectsSet CRectangularAreasMapBody::GetNearbyHorzStripObjectsSet(int from, int to) const {
    return findSet(GetHorzStripQuery(from, to));
}

CObjectsSet CRectangularAreasMapBody::GetNearbyVertStripObjectsSet(int from, int to) const {
    return findSet(GetVertStripQuery(from, to));
}

void CRectangularAreasMapBody::FindAreas(const Kst::CRect& query, CAreasList& out) const {
    CIndices indices;
    findIndices(query, indices);
    for (const int index : indices)
        out.Add(areas[index]);
}

CObjectsSet CRectangularAreasMapBody::findSet(const Kst::CRect& query) const {
    CIndices indices;
    findIndices(query, indices);
    CObjectsSet set;
    for (const int index : indices)
        set.Include(index);
    return set;
}

void CRectangularAreasMapBody::findIndices(const Kst::CRect& query, CIndices& indices) const {
    int cellsCount = 0;
    for (int level = MinLevel; level <= MaxLevel; level++)
        if (levelCounts[level] > 0)
            cellsCount += CCellsRange(query, level).GetCount();

    if (rects.Size() <= cellsCount * CellCost) {
        for (int i = 0; i < rects.Size(); i++)
            if (overlaps(rects[i], query) && areas[i] != nullptr)
                indices.Add(i);
        return;
    }
    for (int level = MinLevel; level <= MaxLevel; level++)
        if (levelCounts[level] > 0)
            findOnLevel(query, level, indices);
    sortIndices(indices);
}

void CRectangularAreasMapBody::findOnLevel(const Kst::CRect& query, int level, CIndices& indices) const {
    const CCellsRange range(query, level);
    for (int y = range.Top; y <= range.Bottom; y++)
        for (int x = range.Left; x <= range.Right; x++)
            for (int i = cells[findSlot(getKey(level, x, y))].LastIndex; i >= 0; i = previousInCell[i])
                if (overlaps(rects[i], query))
                    indices.Add(i);
}

// Few indices are sorted, many are marked and read off.
void CRectangularAreasMapBody::sortIndices(CIndices& indices) const {
    const int wordsCount = areas.Size() / 64 + 1;
    if (indices.Size() * 8 < wordsCount) {
        std::sort(indices.begin(), indices.end());
        return;
    }
    Kst::CFastArray<std::uint64_t, 128> marks;
    marks.SetSize(wordsCount);
    for (const int index : indices)
        marks[index / 64] |= std::uint64_t(1) << index % 64;
    int* out = indices.GetPtr();
    for (int i = 0; i < wordsCount; i++)
        for (std::uint64_t word = marks[i]; word != 0; word &= word - 1)
            *out++ = i * 64 + std::countr_zero(word);
}

int CRectangularAreasMapBody::getLevel(const CSRect& rect) {
    const int size = std::max(rect.Width(), rect.Height());
    int level = MinLevel;
    while (size > 1 << level)
        level++;
    return level;
}

std::uint32_t CRectangularAreasMapBody::getKey(int level, int cellX, int cellY) {
    constexpr int MaxCells = 65536 >> MinLevel;
    return static_cast<std::uint32_t>((level * MaxCells + cellY + MaxCells / 2) * MaxCells + cellX + MaxCells / 2);
}

CRectangularAreasMapBody::CCell& CRectangularAreasMapBody::getCell(int index) {
    if (usedCells * 2 >= cells.Size())
        growCells(std::max(64, areas.Size()));
    const CSRect& rect = rects[index];
    const int level = getLevel(rect);
    const std::uint32_t key = getKey(level, rect.Left >> level, rect.Top >> level);
    CCell& cell = cells[findSlot(key)];
    if (cell.Key == 0) {
        cell.Key = key;
        usedCells++;
    }
    return cell;
}

// The cell's place in the hash table, or the free one that it would take.
int CRectangularAreasMapBody::findSlot(std::uint32_t key) const {
    const std::uint32_t mask = static_cast<std::uint32_t>(cells.Size()) - 1;
    std::uint32_t slot = key * 0x9E3779B1u;
    for (slot = (slot ^ slot >> 15) & mask; cells[slot].Key != key && cells[slot].Key != 0;)
        slot = (slot + 1) & mask;
    return static_cast<int>(slot);
}

void CRectangularAreasMapBody::growCells(int minSize) {
    const Kst::CArray<CCell> old = std::move(cells);
    cells = {};
    cells.SetSize(static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(minSize, old.Size() * 2)))));
    for (const CCell& cell : old)
        if (cell.Key != 0)
            cells[findSlot(cell.Key)] = cell;
}

}
