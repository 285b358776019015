#pragma once

#include <Array.h>
#include <Errors.h>
#include <Object.h>
#include <RectangularArea.h>
#include <RectangularAreasMap.h>

#include <utility>

namespace Folian {

// Objects of one kind in the order in which they came, with a spatial map beside them. The list holds references and
// may hold an object twice. List and map are filled together by `AddObject`; where the objects of the map are to
// change (one cut into two, say), do both by hand: `ReplaceObject` and `AppendObject`, and the same on `GetMap`.
template <class T> class CRectangularObjectsContainer : public Kst::CFastObject {
public:
    explicit CRectangularObjectsContainer(int estimatedCount = 0) { SetEstimatedObjectsCount(estimatedCount); }
    CRectangularObjectsContainer(const CRectangularObjectsContainer&) = delete;
    CRectangularObjectsContainer& operator=(const CRectangularObjectsContainer&) = delete;
    ~CRectangularObjectsContainer() override {
        for (T* object : objects)
            object->Release();
    }

    // A hint for memory only.
    void SetEstimatedObjectsCount(int count) {
        objects.SetBufferSize(count);
        map.SetEstimatedObjectsCount(count);
    }

    int Size() const { return objects.Size(); }
    bool IsEmpty() const { return objects.IsEmpty(); }
    T* operator[](int index) const { return objects[index]; }
    T* const* begin() const { return objects.begin(); }
    T* const* end() const { return objects.end(); }

    // Appends to the list only.
    void AppendObject(T* object) {
        Kst::Check(object != nullptr);
        objects.Add(object);
        object->AddRef();
    }

    // Adds the object to the list, and its rectangle to the map.
    void AddObject(T* object) {
        AppendObject(object);
        map.AddObject(object);
    }

    // Changes the list only.
    void ReplaceObject(int index, T* object) {
        Kst::Check(object != nullptr && index >= 0 && index < objects.Size());
        object->AddRef();
        std::exchange(objects[index], object)->Release();
    }

    CRectangularAreasMapBody& GetMap() { return map; }
    const CRectangularAreasMapBody& GetMap() const { return map; }

    // These append the objects of the map that strictly overlap the rectangle or strip, or hold the point, in the
    // order of the map. `U` is `T*` or `const T*`.
    template <class U> void GetObjectsIntersectingRect(const CSRect& rect, Kst::CArray<U>& out) const {
        CFoundAreas areas;
        map.FindAreasInRect(rect, areas);
        appendObjects(areas, out);
    }
    // Answers the found objects in an array of their own.
    template <class U = const T> Kst::CFastArray<U*, 32> FindInRect(const CSRect& rect) const {
        Kst::CFastArray<U*, 32> found;
        GetObjectsIntersectingRect(rect, found);
        return found;
    }
    template <class U> void GetObjectsInHorzStrip(int from, int to, Kst::CArray<U>& out) const {
        CFoundAreas areas;
        map.FindAreasInHorzStrip(from, to, areas);
        appendObjects(areas, out);
    }
    template <class U> void GetObjectsInVertStrip(int from, int to, Kst::CArray<U>& out) const {
        CFoundAreas areas;
        map.FindAreasInVertStrip(from, to, areas);
        appendObjects(areas, out);
    }
    template <class U> void GetObjectsAtPoint(int x, int y, Kst::CArray<U>& out) const {
        CFoundAreas areas;
        map.FindAreasAtPoint(x, y, areas);
        appendObjects(areas, out);
    }

private:
    using CFoundAreas = Kst::CFastArray<const CRectangularArea*, 64>;

    Kst::CArray<T*> objects;
    CRectangularAreasMapBody map;

    template <class U> static void appendObjects(const CFoundAreas& areas, Kst::CArray<U>& out) {
        for (const CRectangularArea* area : areas)
            out.Add(static_cast<T*>(static_cast<CRectangularObject*>(const_cast<CRectangularArea*>(area))));
    }
};

// Plain rectangular objects, such as the image areas of a page.
class CRectangularObjects : public CRectangularObjectsContainer<CRectangularObject> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
