#pragma once

#include <Array.h>
#include <List.h>
#include <ObjectsContainer.h>
#include <RectangularAreasMap.h>

namespace Folian {

// Questions to the map of a container, or to a map made by hand. Objects are found in the order of the map and are
// appended. They must overlap the rectangle or strip: touching is not enough. T is the class of the map's objects.

inline void CollectAreasIntersectingRect(const CRectangularAreasMapBody& map, const CSRect& rect, CAreasList& areas) {
    map.FindAreasInRect(rect, areas);
}

// Takes the objects from their areas; `TPointer` is `T*`, `const T*` or `Kst::CPtr<T>`.
template <class T, class TPointer> void AppendObjectsOfAreas(const CAreasList& areas, Kst::CArray<TPointer>& objects) {
    for (const CRectangularArea* area : areas)
        objects.Add(static_cast<T*>(const_cast<CRectangularArea*>(area)));
}

using CFoundAreas = Kst::CFastArray<const CRectangularArea*, 64>;

template <class T>
void CollectObjectsIntersectingRect(const CRectangularAreasMapBody& map, const CSRect& rect, Kst::CArray<T*>& objects) {
    CFoundAreas areas;
    map.FindAreasInRect(rect, areas);
    AppendObjectsOfAreas<T>(areas, objects);
}
template <class T, class U>
void CollectObjectsIntersectingRect(
    const CRectangularObjectsContainer<T>& container, const CSRect& rect, Kst::CArray<U*>& objects) {
    container.GetObjectsIntersectingRect(rect, objects);
}
template <class T>
void CollectObjectRefsIntersectingRect(
    const CRectangularAreasMapBody& map, const CSRect& rect, Kst::CArray<Kst::CPtr<T>>& objects) {
    CFoundAreas areas;
    map.FindAreasInRect(rect, areas);
    AppendObjectsOfAreas<T>(areas, objects);
}

// Rows or columns [from, to).
template <class T>
void GetObjectsInHorzStrip(const CRectangularAreasMapBody& map, int from, int to, Kst::CArray<T*>& objects) {
    CFoundAreas areas;
    map.FindAreasInHorzStrip(from, to, areas);
    AppendObjectsOfAreas<T>(areas, objects);
}
template <class T>
void GetObjectsInVertStrip(const CRectangularAreasMapBody& map, int from, int to, Kst::CArray<T*>& objects) {
    CFoundAreas areas;
    map.FindAreasInVertStrip(from, to, areas);
    AppendObjectsOfAreas<T>(areas, objects);
}
template <class T>
void GetObjectsAtPoint(const CRectangularAreasMapBody& map, const CSPoint& point, Kst::CArray<T*>& objects) {
    CFoundAreas areas;
    map.FindAreasAtPoint(point.X, point.Y, areas);
    AppendObjectsOfAreas<T>(areas, objects);
}

bool HasObjectIntersectingRect(const CRectangularAreasMapBody& map, const CSRect& rect);
// Is the rectangle inside an object? Sides may be equal.
bool HasObjectContainingRect(const CRectangularAreasMapBody& map, const CSRect& rect);

// The orders of objects on a page, for arrays of pointers or references to them: by top, then left, or by left, then
// top.
template <class TPointer> bool IsBeforeByPosition(const TPointer& a, const TPointer& b, bool isByTop) {
    const CSRect& rectA = a->GetRect();
    const CSRect& rectB = b->GetRect();
    if (isByTop)
        return rectA.Top != rectB.Top ? rectA.Top < rectB.Top : rectA.Left < rectB.Left;
    return rectA.Left != rectB.Left ? rectA.Left < rectB.Left : rectA.Top < rectB.Top;
}

template <class TPointer> void SortRectObjectsByPosition(Kst::CArray<TPointer>& objects, bool isByTop) {
    objects.QuickSort([isByTop](const TPointer& a, const TPointer& b) { return IsBeforeByPosition(a, b, isByTop); });
}

// Puts the nodes of a list into the order of less(a, b).
template <class T, class Less> void SortList(Kst::CList<T>& list, Less less) {
    Kst::CFastArray<T*, 256> nodes;
    for (T* node = list.GetFirst(); node != nullptr; node = list.GetNext(node))
        nodes.Add(node);
    nodes.QuickSort([&less](const T* a, const T* b) { return less(*a, *b); });
    list.DetachAll();
    for (T* node : nodes)
        list.Append(node);
}
// Sorts a list whose nodes are rectangular.
template <class T> void SortRectListByPosition(Kst::CList<T>& list, bool isByTop) {
    SortList(list, [isByTop](const T& a, const T& b) { return IsBeforeByPosition(&a, &b, isByTop); });
}

// Sorts by the top edge only.
inline void SortRectsByTop(Kst::CArray<CSRect>& rects) {
    rects.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
}
template <class TPointer> void SortRectObjectsByTop(Kst::CArray<TPointer>& objects) {
    objects.QuickSort([](const TPointer& a, const TPointer& b) { return a->GetTop() < b->GetTop(); });
}
template <class TPointer> void SortRectObjectsByLeft(Kst::CArray<TPointer>& objects) {
    objects.QuickSort([](const TPointer& a, const TPointer& b) { return a->GetLeft() < b->GetLeft(); });
}

template <class TPointer> bool IsSortedByPosition(const Kst::CArray<TPointer>& objects, bool isByTop) {
    for (int i = 1; i < objects.Size(); i++) {
        if (IsBeforeByPosition(objects[i], objects[i - 1], isByTop))
            return false;
    }
    return true;
}

// Looks at the one edge only: top or left.
template <class TPointer> bool AreObjectsSortedByPosition(const Kst::CArray<TPointer>& objects, bool isByTop) {
    for (int i = 1; i < objects.Size(); i++) {
        const CSRect& previous = objects[i - 1]->GetRect();
        const CSRect& rect = objects[i]->GetRect();
        if (isByTop ? rect.Top < previous.Top : rect.Left < previous.Left)
            return false;
    }
    return true;
}

}
