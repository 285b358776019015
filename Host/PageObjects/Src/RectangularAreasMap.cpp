#include <Errors.h>
#include <RectangularAreasMap.h>

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdint>
#include <cstring>

namespace Folian {

// A rectangle without limits to the sides where it is a strip.
struct CRectangularAreasMapBody::CQuery {
    CQuery(int left, int top, int right, int bottom)
        : CQuery(CSRect(clamp(left), clamp(top), clamp(right), clamp(bottom))) {}
    explicit CQuery(const CSRect& rect)
        : left(repeat(rect.Left)), top(repeat(rect.Top)), right(repeat(rect.Right)), bottom(repeat(rect.Bottom)) {}
    static CQuery MakePoint(int x, int y) { return {x, y, x + 1, y + 1}; }
    static CQuery MakeHorzStrip(int from, int to) { return {SHRT_MIN, from, SHRT_MAX, to}; }
    static CQuery MakeVertStrip(int from, int to) { return {from, SHRT_MIN, to, SHRT_MAX}; }

    // One bit for each place of the block, the lowest of its byte.
    std::uint64_t GetOverlapping(const CBlock& block) const {
        const TSides hits = (load(block.Left) < right) & (left < load(block.Right)) & (load(block.Top) < bottom) &
            (top < load(block.Bottom)) & 1;
        return std::bit_cast<std::uint64_t>(__builtin_convertvector(hits, TBytes));
    }

private:
    // One side of eight rectangles. All are compared at once.
    using TSides [[gnu::vector_size(BlockSize * sizeof(short))]] = short;
    using TBytes [[gnu::vector_size(BlockSize)]] = unsigned char;

    TSides left, top, right, bottom;

    static TSides repeat(short side) { return TSides{} + side; }
    static TSides load(const short (&sides)[BlockSize]) {
        TSides result;
        std::memcpy(&result, sides, sizeof(result));
        return result;
    }
    static short clamp(int value) { return static_cast<short>(std::clamp(value, SHRT_MIN, SHRT_MAX)); }
};

CRectangularAreasMapBody::CBlock::CBlock() {
    for (int i = 0; i < BlockSize; i++)
        SetSides(i, CSRect(SHRT_MAX, SHRT_MAX, SHRT_MIN, SHRT_MIN));
}

void CRectangularAreasMapBody::CBlock::SetSides(int place, const CSRect& rect) {
    Left[place] = rect.Left;
    Top[place] = rect.Top;
    Right[place] = rect.Right;
    Bottom[place] = rect.Bottom;
}

CSRect CRectangularAreasMapBody::CBlock::GetSides(int place) const {
    return {Left[place], Top[place], Right[place], Bottom[place]};
}

void CRectangularAreasMapBody::CBlock::Widen(int place, const CSRect& rect) {
    Left[place] = std::min(Left[place], rect.Left);
    Top[place] = std::min(Top[place], rect.Top);
    Right[place] = std::max(Right[place], rect.Right);
    Bottom[place] = std::max(Bottom[place], rect.Bottom);
}

CSRect CRectangularAreasMapBody::CBlock::GetExtent() const {
    return {*std::min_element(Left, Left + BlockSize), *std::min_element(Top, Top + BlockSize),
        *std::max_element(Right, Right + BlockSize), *std::max_element(Bottom, Bottom + BlockSize)};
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
    levels[0].SetBufferSize((estimatedCount - 1) / BlockSize + 1);
}

int CRectangularAreasMapBody::AddObject(const CRectangularArea* area) {
    Kst::Check(area != nullptr);
    const int index = areas.Size();
    areas.Add(area);
    addToLevels(index, area->GetRect());
    count++;
    emptyCount += area->GetRect().IsEmpty();
    objectsRect.UnionRect(area->GetRect());
    if (deletionIndex)
        deletionIndex->Add(area, index);
    return index;
}

void CRectangularAreasMapBody::addToLevels(int index, const CSRect& rect) {
    for (int level = 0, place = index;; level++, place /= BlockSize) {
        Kst::Check(level < MaxLevels);
        Kst::CArray<CBlock>& blocks = levels[level];
        if (level == levelsCount) {
            levelsCount++;
            blocks.Add(CBlock());
            if (level > 0)
                blocks[0].SetSides(0, levels[level - 1][0].GetExtent());
        } else if (place / BlockSize == blocks.Size()) {
            blocks.Add(CBlock());
        }
        blocks[place / BlockSize].Widen(place % BlockSize, rect);
        if (blocks.Size() == 1)
            return;
    }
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
    const CSRect rect = levels[0][index / BlockSize].GetSides(index % BlockSize);
    areas[index] = nullptr;
    deleteFromLevels(index);
    count--;
    emptyCount -= rect.IsEmpty();
    const bool isInside = rect.Left > objectsRect.Left && rect.Top > objectsRect.Top &&
        rect.Right < objectsRect.Right && rect.Bottom < objectsRect.Bottom;
    if (!rect.IsEmpty() && !isInside)
        calculateObjectsRect();
}

void CRectangularAreasMapBody::deleteFromLevels(int index) {
    int place = index;
    CSRect extent = CBlock().GetSides(0);
    for (int level = 0; level < levelsCount; level++, place /= BlockSize) {
        CBlock& block = levels[level][place / BlockSize];
        block.SetSides(place % BlockSize, extent);
        extent = block.GetExtent();
    }
}

void CRectangularAreasMapBody::calculateObjectsRect() {
    objectsRect = {};
    if (count > 0 && emptyCount == 0) {
        objectsRect = levels[levelsCount - 1][0].GetExtent();
        return;
    }
    for (int i = 0; i < areas.Size(); i++)
        if (areas[i] != nullptr)
            objectsRect.UnionRect(levels[0][i / BlockSize].GetSides(i % BlockSize));
}

// Walks through the areas until the test holds: true then.
template <class TTest> bool CRectangularAreasMapBody::hasIndex(const CQuery& query, const TTest& test) const {
    return levelsCount > 0 && hasIndexInBlock(query, levelsCount - 1, 0, test);
}

template <class TTest>
bool CRectangularAreasMapBody::hasIndexInBlock(const CQuery& query, int level, int block, const TTest& test) const {
    for (std::uint64_t hits = query.GetOverlapping(levels[level][block]); hits != 0; hits &= hits - 1) {
        const int place = block * BlockSize + std::countr_zero(hits) / CHAR_BIT;
        if (level == 0 ? test(place) : hasIndexInBlock(query, level - 1, place, test))
            return true;
    }
    return false;
}

template <class Action> void CRectangularAreasMapBody::forEachIndex(const CQuery& query, const Action& action) const {
    hasIndex(query, [&action](int index) {
        action(index);
        return false;
    });
}

void CRectangularAreasMapBody::findAreas(const CQuery& query, CAreasList& out) const {
    forEachIndex(query, [&](int index) { out.Add(areas[index]); });
}

bool CRectangularAreasMapBody::hasAreaInRect(const CSRect& rect, const void* context, CAreaTest* test) const {
    return hasIndex(CQuery(rect), [&](int index) { return test(context, *areas[index]); });
}

void CRectangularAreasMapBody::FindAreasInRect(const CSRect& rect, CAreasList& out) const {
    findAreas(CQuery(rect), out);
}

void CRectangularAreasMapBody::FindAreasAtPoint(int x, int y, CAreasList& out) const {
    findAreas(CQuery::MakePoint(x, y), out);
}

void CRectangularAreasMapBody::FindAreasInHorzStrip(int from, int to, CAreasList& out) const {
    findAreas(CQuery::MakeHorzStrip(from, to), out);
}

void CRectangularAreasMapBody::FindAreasInVertStrip(int from, int to, CAreasList& out) const {
    findAreas(CQuery::MakeVertStrip(from, to), out);
}

CSRect CRectangularAreasMapBody::UniteAreasInside(const CSRect& rect) const {
    CSRect result;
    if (levelsCount > 0)
        uniteAreasInBlock(rect, CQuery(rect), levelsCount - 1, 0, result);
    return result;
}

void CRectangularAreasMapBody::uniteAreasInBlock(
    const CSRect& rect, const CQuery& query, int level, int block, CSRect& result) const {
    const bool isExtentUnion = level == 0 || emptyCount == 0; // empty areas widen an extent, but no union
    for (std::uint64_t hits = query.GetOverlapping(levels[level][block]); hits != 0; hits &= hits - 1) {
        const int place = std::countr_zero(hits) / CHAR_BIT;
        const CSRect extent = levels[level][block].GetSides(place);
        if (isExtentUnion && rect.IncludesRect(extent))
            result.UnionRect(extent);
        else if (level > 0)
            uniteAreasInBlock(rect, query, level - 1, block * BlockSize + place, result);
    }
}

CObjectsSet CRectangularAreasMapBody::findSet(const CQuery& query) const {
    CObjectsSet set;
    forEachIndex(query, [&](int index) { set.Include(index); });
    return set;
}

CObjectsSet CRectangularAreasMapBody::GetNearbyRectObjectsSet(const CSRect& rect) const {
    return findSet(CQuery(rect));
}

CObjectsSet CRectangularAreasMapBody::GetNearbyPointObjectsSet(const CSPoint& point) const {
    return findSet(CQuery::MakePoint(point.X, point.Y));
}

CObjectsSet CRectangularAreasMapBody::GetNearbyHorzStripObjectsSet(int from, int to) const {
    return findSet(CQuery::MakeHorzStrip(from, to));
}

CObjectsSet CRectangularAreasMapBody::GetNearbyVertStripObjectsSet(int from, int to) const {
    return findSet(CQuery::MakeVertStrip(from, to));
}

}
