#pragma once

#include <algorithm>
#include <Array.h>
#include <ArrayTools.h>
#include <climits>
#include <List.h>
#include <Map.h>
#include <Rational.h>
#include <RectangularAreasMap.h>

namespace Folian {

// Makes one object that stands for two.
template <class T> class IMergedObjectCreator {
public:
    virtual Kst::CPtr<T> CreateMergedObject(T& a, T& b) const = 0;

protected:
    ~IMergedObjectCreator() = default;
};

// The objects that are still there while neighbours are merged, see `CBestFoundBuilder`.
template <class T> class IMergeableObjectsContainer {
public:
    virtual ~IMergeableObjectsContainer() = default;

    virtual T* GetFirstObject() const = 0; // or null
    virtual T* GetNextObject(const T& object) const = 0; // null after the last
    virtual void GetNeighbours(const T& object, Kst::CArray<Kst::CPtr<T>>& neighbours) const = 0;
    virtual T* Merge(T& a, T& b) = 0; // answers the object in their place
};

// How far an object looks for neighbours: its size times the factor, within limits in pixels.
struct CNeighbourhoodParameters {
    Kst::rational HorzFactor;
    Kst::rational VertFactor;
    int MaxHorzDistance = 0;
    int MaxVertDistance = 0;
    int MinHorzDistance = 0;
    int MinVertDistance = 0;

    bool IsValid() const {
        return HorzFactor > 0 && VertFactor > 0 && 0 <= MinHorzDistance && MinHorzDistance <= MaxHorzDistance &&
            0 <= MinVertDistance && MinVertDistance <= MaxVertDistance;
    }
    CSRect GetNeighbourhoodRect(const CSRect& rect) const {
        return inflate(rect, std::clamp((rect.Width() * HorzFactor).Round(), MinHorzDistance, MaxHorzDistance),
            std::clamp((rect.Height() * VertFactor).Round(), MinVertDistance, MaxVertDistance));
    }
    CSRect GetReachingRect(const CSRect& rect) const { return inflate(rect, MaxHorzDistance, MaxVertDistance); }

private:
    static CSRect inflate(const CSRect& rect, int dx, int dy) {
        const auto clamp = [](int value) { return static_cast<short>(std::clamp<int>(value, SHRT_MIN, SHRT_MAX)); };
        const short left = clamp(rect.Left - dx);
        const short top = clamp(rect.Top - dy);
        return {left, top, std::max(left, clamp(rect.Right + dx)), std::max(top, clamp(rect.Bottom + dy))};
    }
};

// Neighbours are the objects that lie in the neighbourhood of one another. First all objects are added, then connected.
// A merged object keeps the neighbours of both and finds those that only it reaches.
template <class T> class CMapMergeableObjectsContainer : public IMergeableObjectsContainer<T> {
public:
    // The creator must outlive the container.
    CMapMergeableObjectsContainer(const CNeighbourhoodParameters& parameters, const IMergedObjectCreator<T>& creator)
        : parameters(parameters), creator(creator) {
        Kst::Check(parameters.IsValid());
    }

    // Adds an object to merge. Of two neighbours at least one is mergeable.
    void AddObject(T* object, bool isMergeable) {
        Kst::Check(!isConnected);
        addNode(object, isMergeable);
    }
    void ConnectAllNeighbours() {
        for (CNode* node = nodes.GetFirst(); node != nullptr; node = nodes.GetNext(node)) {
            markNeighbours(*node);
            connectToNearbyNodes(*node, MaxFirstNeighbours);
        }
        isConnected = true;
    }

    CSRect GetNeighbourhoodRect(const CSRect& rect) const { return parameters.GetNeighbourhoodRect(rect); }
    // Whatever has its neighbourhood in the given rectangle lies in this one.
    CSRect GetReachingRect(const CSRect& rect) const { return parameters.GetReachingRect(rect); }
    const CRectangularAreasMapBody& GetMap() const { return map; }

    T* GetFirstObject() const override { return getObject(nodes.GetFirst()); }
    T* GetNextObject(const T& object) const override { return getObject(nodes.GetNext(&getNode(object))); }
    void GetNeighbours(const T& object, Kst::CArray<Kst::CPtr<T>>& neighbours) const override {
        Kst::Check(isConnected);
        neighbours.DeleteAll();
        CNode& node = getNode(object);
        RemoveIf(node.Neighbours, isRemoved);
        for (const CNode* neighbour : node.Neighbours)
            neighbours.Add(neighbour->Object);
    }
    T* Merge(T& a, T& b) override {
        CNode& first = getNode(a);
        CNode& second = getNode(b);
        Kst::Check(first.IsMergeable || second.IsMergeable);
        CNode& merged = addNode(creator.CreateMergedObject(a, b).Ptr(), true);
        removeNode(first);
        removeNode(second);
        markNeighbours(merged);
        for (CNode* node : {&first, &second}) {
            for (CNode* neighbour : node->Neighbours) {
                if (!neighbour->IsRemoved)
                    connect(merged, *neighbour);
            }
            node->Neighbours.FreeBuffer();
        }
        connectToNearbyNodes(merged, INT_MAX);
        return merged.Object.Ptr();
    }

private:
    // Where more objects than this are near one, they lie on top of each other, and each need not know all others.
    static constexpr int MaxFirstNeighbours = 1000;

    struct CNode : public Kst::CListNode<CNode> {
        CNode(T* object, bool isMergeable) : Object(object), IsMergeable(isMergeable) {}

        Kst::CPtr<T> Object;
        const bool IsMergeable;
        bool IsRemoved = false;
        int Mark = 0;
        Kst::CFastArray<CNode*, 15> Neighbours; // some may be removed
    };

    const CNeighbourhoodParameters parameters;
    const IMergedObjectCreator<T>& creator;
    bool isConnected = false;
    Kst::CList<CNode> nodes;
    Kst::CList<CNode> removedNodes; // others may still name them as neighbours
    int lastMark = 0;
    CRectangularAreasMapBody map;
    Kst::CMap<const CRectangularArea*, CNode*> nodesOfObjects;

    static T* getObject(const CNode* node) { return node == nullptr ? nullptr : node->Object.Ptr(); }
    static bool isRemoved(const CNode* node) { return node->IsRemoved; }
    CNode& getNode(const CRectangularArea& object) const { return *nodesOfObjects.Get(&object); }

    CNode& addNode(T* object, bool isMergeable) {
        CNode* const node = new CNode(object, isMergeable);
        nodes.Append(node);
        map.AddObject(object);
        nodesOfObjects.Set(object, node);
        return *node;
    }
    void removeNode(CNode& node) {
        map.DeleteObject(node.Object.Ptr());
        nodesOfObjects.Delete(node.Object.Ptr());
        node.IsRemoved = true;
        node.Object = nullptr;
        nodes.Detach(&node);
        removedNodes.Append(&node);
    }

    // The node and its neighbours carry the latest mark while others are connected to it.
    void markNeighbours(CNode& node) {
        node.Mark = ++lastMark;
        for (CNode* neighbour : node.Neighbours)
            neighbour->Mark = lastMark;
    }
    void connect(CNode& node, CNode& neighbour) {
        if (neighbour.Mark == lastMark)
            return;
        neighbour.Mark = lastMark;
        node.Neighbours.Add(&neighbour);
        neighbour.Neighbours.Add(&node);
    }
    void connectToNearbyNodes(CNode& node, int maxCount) {
        Kst::CFastArray<const CRectangularArea*, 64> areas;
        map.FindAreasInRect(GetNeighbourhoodRect(node.Object->GetRect()), areas);
        for (const CRectangularArea* area : areas) {
            if (node.Neighbours.Size() >= maxCount)
                return;
            CNode& other = getNode(*area);
            if ((node.IsMergeable || other.IsMergeable) && other.Neighbours.Size() < maxCount)
                connect(node, other);
        }
    }
};

}
