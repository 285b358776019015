#pragma once

#include <Array.h>
#include <Map.h>
#include <ObjectsSet.h>
#include <RectangularArea.h>

#include <cstdint>

namespace Folian {

using CAreasList = Kst::CArray<const CRectangularArea*>;

// Finds areas of the page by place. The areas are not owned, and each is known by the rectangle that it had when it
// was added: an area that changes is deleted and added again.
//
// Queries are exact. They answer the areas that strictly overlap the rectangle or strip, or hold the point, in the
// order of their indices; coordinates are compared as they are, also those of empty or inverted rectangles.
class CRectangularAreasMapBody {
public:
    explicit CRectangularAreasMapBody(int estimatedCount = 0);

    // A hint for memory only.
    void SetEstimatedObjectsCount(int count);

    // Answers the index of the area: 0, 1, 2 ... An area may be added twice.
    int AddObject(const CRectangularArea* area);

    // Deletes the lowest index of the area, which is not used again. An unknown area is no fault.
    void DeleteObject(const CRectangularArea* area);

    CObjectsSet GetNearbyRectObjectsSet(const CSRect& rect) const;
    CObjectsSet GetNearbyPointObjectsSet(const CSPoint& point) const;
    CObjectsSet GetNearbyHorzStripObjectsSet(int from, int to) const; // rows [from, to)
    CObjectsSet GetNearbyVertStripObjectsSet(int from, int to) const; // columns [from, to)

    // By index; null for a deleted one.
    const CAreasList& GetObjects() const { return areas; }

    // Union of the rectangles that are not empty.
    const CSRect& GetObjectsRect() const { return objectsRect; }

    bool IsEmpty() const { return count == 0; }

    // What the queries stand for, as rectangles without limits to the sides.
    static Kst::CRect GetPointQuery(int x, int y) { return {x, y, x + 1, y + 1}; }
    static Kst::CRect GetHorzStripQuery(int from, int to) { return {-Far, from, Far, to}; }
    static Kst::CRect GetVertStripQuery(int from, int to) { return {from, -Far, to, Far}; }

    // Appends the areas that overlap the query, in index order. Quicker than a set.
    void FindAreas(const Kst::CRect& query, CAreasList& out) const;

private:
    static constexpr int Far = 1 << 17; // outside all coordinates
    static constexpr int MinLevel = 5;
    static constexpr int MaxLevel = 16;
    using CIndices = Kst::CFastArray<int, 128>;

    // Areas lie on levels by their size. Level L has square cells of 2^L pixels, and an area of at most that size
    // belongs to the cell of its corner: a query needs only the cells around it.
    struct CCell {
        std::uint32_t Key = 0; // level and place; 0 marks a free entry
        int LastIndex = -1; // the others follow through `previousInCell`
    };

    // A block of cells that may hold areas overlapping a query.
    struct CCellsRange {
        int Left, Top, Right, Bottom; // inclusive
        CCellsRange(const Kst::CRect& query, int level);
        int GetCount() const;
    };

    // Finds an area that is to be deleted. An area added again follows in `Next`.
    struct CDeletionIndex {
        Kst::CMap<const CRectangularArea*, int> LowestIndices;
        Kst::CArray<int> Next;
        void Add(const CRectangularArea* area, int index);
        int TakeLowest(const CRectangularArea* area);
    };

    CAreasList areas;
    Kst::CArray<CSRect> rects; // as they were when added
    Kst::CArray<int> previousInCell;
    Kst::CArray<CCell> cells; // hash table, empty or a power of two
    int usedCells = 0;
    int levelCounts[MaxLevel + 1] = {};
    int count = 0;
    CSRect objectsRect;
    Kst::CPtrOwner<CDeletionIndex> deletionIndex; // made by the first deletion

    static int getLevel(const CSRect& rect);
    static std::uint32_t getKey(int level, int cellX, int cellY);
    CCell& getCell(int index);
    int findSlot(std::uint32_t key) const;
    void growCells(int minSize);

    void findIndices(const Kst::CRect& query, CIndices& indices) const;
    void findOnLevel(const Kst::CRect& query, int level, CIndices& indices) const;
    void sortIndices(CIndices& indices) const;
    CObjectsSet findSet(const Kst::CRect& query) const;
};

}
