#pragma once

#include <Array.h>
#include <Map.h>
#include <ObjectsSet.h>
#include <RectangularArea.h>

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

    // The areas by index; null for a deleted one.
    const CAreasList& GetObjects() const { return areas; }

    // Union of the rectangles that are not empty.
    const CSRect& GetObjectsRect() const { return objectsRect; }

    bool IsEmpty() const { return count == 0; }

    // Appends the areas in the rectangle in index order. Quicker than a set.
    void FindAreasInRect(const CSRect& rect, CAreasList& out) const;
    void FindAreasAtPoint(int x, int y, CAreasList& out) const;
    void FindAreasInHorzStrip(int from, int to, CAreasList& out) const;
    void FindAreasInVertStrip(int from, int to, CAreasList& out) const;

    // Whether the test holds for an area in the rectangle. Ends with the first one.
    template <class TTest> bool HasAreaInRect(const CSRect& rect, const TTest& test) const {
        return hasAreaInRect(rect, &test, [](const void* context, const CRectangularArea& area) {
            return (*static_cast<const TTest*>(context))(area);
        });
    }

    // The union of the areas that lie in the rectangle. What lies well inside is taken in whole blocks.
    CSRect UniteAreasInside(const CSRect& rect) const;

private:
    static constexpr int BlockSize = 8;
    static constexpr int MaxLevels = 8;

    // The sides of eight rectangles, laid out so that all are compared at once. Free places overlap nothing.
    struct CBlock {
        short Left[BlockSize];
        short Top[BlockSize];
        short Right[BlockSize];
        short Bottom[BlockSize];

        CBlock();
        void SetSides(int place, const CSRect& rect);
        CSRect GetSides(int place) const;
        void Widen(int place, const CSRect& rect);
        CSRect GetExtent() const;
    };

    // Areas that are added one after another usually lie close together. So the first level holds the areas as they
    // came, and each higher one the extents of the blocks below; the last level is one block. A query goes down
    // through the extents that it overlaps.
    Kst::CArray<CBlock> levels[MaxLevels];
    int levelsCount = 0;

    // Finds an area that is to be deleted. An area added again follows in `Next`.
    struct CDeletionIndex {
        Kst::CMap<const CRectangularArea*, int> LowestIndices;
        Kst::CArray<int> Next;
        void Add(const CRectangularArea* area, int index);
        int TakeLowest(const CRectangularArea* area);
    };

    CAreasList areas;
    int count = 0;
    int emptyCount = 0; // of those with an empty rectangle
    CSRect objectsRect;
    Kst::CPtrOwner<CDeletionIndex> deletionIndex; // made by the first deletion

    void addToLevels(int index, const CSRect& rect);
    void deleteFromLevels(int index);
    void calculateObjectsRect();

    struct CQuery;
    template <class Action> void forEachIndex(const CQuery& query, const Action& action) const;
    template <class TTest> bool hasIndex(const CQuery& query, const TTest& test) const;
    template <class TTest> bool hasIndexInBlock(const CQuery& query, int level, int block, const TTest& test) const;
    void findAreas(const CQuery& query, CAreasList& out) const;
    using CAreaTest = bool(const void* context, const CRectangularArea& area);
    bool hasAreaInRect(const CSRect& rect, const void* context, CAreaTest* test) const;
    CObjectsSet findSet(const CQuery& query) const;
    void uniteAreasInBlock(const CSRect& rect, const CQuery& query, int level, int block, CSRect& result) const;
};

}
