#pragma once

#include "SimpleGraph.h"

#include <algorithm>
#include <Array.h>
#include <Map.h>
#include <PriorityQueue.h>

namespace Folian {

// Reads the length of an edge with one of its methods.
template <class TEdge, int (TEdge::*Method)() const> struct CLengthInfoByMethod {
    static int GetLength(const TEdge& edge) { return (edge.*Method)(); }
};

// The shortest paths from one node of a CSimpleGraph. An edge of length -1 is closed:
//
//     CDijkstraPathFinder<CCorner, CSide, CLengthInfoByMethod<CSide, &CSide::GetLength>> finder(start);
//     const int length = finder.FindPathToNearest(corners, path);
//
// The search goes only as far as it is asked to and remembers how far it came. The graph must stay as it is meanwhile.
//
// With `isBackward` edges are followed against their direction: the paths lead from the other nodes to the start.
template <class TNode, class TEdge, class TLengthInfo, bool isBackward = false> class CDijkstraPathFinder {
public:
    explicit CDijkstraPathFinder(TNode* start) {
        CNodeInfo& info = nodes.GetOrAdd(start);
        info.Node = start;
        queue.Push(&info);
    }

    // Finds the way to one more node, the nearest one left. There must be one.
    void Step();
    bool IsFinished() const { return queue.IsEmpty(); }
    // Is the shortest way to the node known?
    bool IsSettled(const TNode* node) const {
        const CNodeInfo* const info = nodes.Find(node);
        return info != nullptr && info->IsSettled();
    }

    // The edges between the start and a settled node, in their direction. `path` must be empty.
    void GetPathTo(const TNode* target, Kst::CArray<TEdge*>& path) const;
    // Finds a shortest path to the nearest one of the targets, of equally near ones the first in the array. The path
    // ends at the first target that it reaches. Answers its length, -1 without any way.
    int FindPathToNearest(const Kst::CArray<TNode*>& targets, Kst::CArray<TEdge*>& path);

private:
    struct CNodeInfo {
        TNode* Node = nullptr;
        TEdge* IncomingEdge = nullptr; // by which it was reached; null at the start
        int Distance = 0;
        int QueueIndex = -1; // -1 when settled

        bool IsSettled() const { return QueueIndex == -1; }
    };

    struct CIsNearer {
        bool operator()(const CNodeInfo* a, const CNodeInfo* b) const { return a->Distance < b->Distance; }
    };

    // Gavrel::CDeletionPriorityQueue, with the places kept in the elements.
    class CQueue final : public Gavrel::CPriorityQueueBase<CNodeInfo, CIsNearer> {
    public:
        void Update(CNodeInfo* info) {
            const int index = info->QueueIndex;
            this->replaceByLast(index);
            if (index < this->Size() && !this->rise(index))
                this->sink(index);
            this->Push(info);
        }
        void OnIndexChanged(CNodeInfo* info, int index) override { info->QueueIndex = index; }
    };

    Kst::CMap<const TNode*, CNodeInfo> nodes;
    CQueue queue;

    static TNode* getNear(const TEdge* edge) { return isBackward ? edge->GetSecondNode() : edge->GetFirstNode(); }
    static TNode* getFar(const TEdge* edge) { return isBackward ? edge->GetFirstNode() : edge->GetSecondNode(); }
    static TEdge* getFirstEdge(const TNode* node) {
        return isBackward ? node->GetFirstInEdge() : node->GetFirstOutEdge();
    }
    static TEdge* getNextEdge(const TNode* node, const TEdge* edge) {
        return isBackward ? node->GetNextInEdge(edge) : node->GetNextOutEdge(edge);
    }

    void reach(TEdge* edge, int distance);
    static void cutBehindFirstTarget(const Kst::CArray<TNode*>& targets, Kst::CArray<TEdge*>& path);
};

template <class TNode, class TEdge, class TLengthInfo, bool isBackward>
void CDijkstraPathFinder<TNode, TEdge, TLengthInfo, isBackward>::Step() {
    const CNodeInfo& info = *queue.Pop();
    for (TEdge* edge = getFirstEdge(info.Node); edge != nullptr; edge = getNextEdge(info.Node, edge)) {
        const int length = TLengthInfo::GetLength(*edge);
        if (length == -1)
            continue;
        Kst::Check(length >= 0);
        reach(edge, info.Distance + length);
    }
}

template <class TNode, class TEdge, class TLengthInfo, bool isBackward>
void CDijkstraPathFinder<TNode, TEdge, TLengthInfo, isBackward>::reach(TEdge* edge, int distance) {
    CNodeInfo& info = nodes.GetOrAdd(getFar(edge));
    const bool isNew = info.Node == nullptr;
    if (!isNew && info.Distance <= distance)
        return;
    Kst::Check(isNew || !info.IsSettled());
    info.IncomingEdge = edge;
    info.Distance = distance;
    if (isNew) {
        info.Node = getFar(edge);
        queue.Push(&info);
    } else {
        queue.Update(&info);
    }
}

template <class TNode, class TEdge, class TLengthInfo, bool isBackward>
void CDijkstraPathFinder<TNode, TEdge, TLengthInfo, isBackward>::GetPathTo(
    const TNode* target, Kst::CArray<TEdge*>& path) const {
    Kst::Check(path.IsEmpty());
    const CNodeInfo* info = &nodes.Get(target);
    Kst::Check(info->IsSettled());
    while (info->IncomingEdge != nullptr) {
        TEdge* const edge = info->IncomingEdge;
        const CNodeInfo& previous = nodes.Get(getNear(edge));
        // Otherwise the graph was changed.
        Kst::Check(getFar(edge) == info->Node && previous.IsSettled() &&
            previous.Distance + TLengthInfo::GetLength(*edge) == info->Distance);
        path.Add(edge);
        info = &previous;
    }
    if (!isBackward)
        std::reverse(path.begin(), path.end());
}

template <class TNode, class TEdge, class TLengthInfo, bool isBackward>
int CDijkstraPathFinder<TNode, TEdge, TLengthInfo, isBackward>::FindPathToNearest(
    const Kst::CArray<TNode*>& targets, Kst::CArray<TEdge*>& path) {
    Kst::Check(path.IsEmpty());
    const CNodeInfo* nearest = nullptr;
    for (const TNode* const target : targets) {
        while (!IsSettled(target) && !queue.IsEmpty()) {
            if (nearest != nullptr && queue.Peek()->Distance >= nearest->Distance)
                break; // the others are not nearer
            Step();
        }
        const CNodeInfo* const info = nodes.Find(target);
        if (info != nullptr && info->IsSettled() && (nearest == nullptr || info->Distance < nearest->Distance))
            nearest = info;
    }
    if (nearest == nullptr)
        return -1;
    GetPathTo(nearest->Node, path);
    cutBehindFirstTarget(targets, path);
    return nearest->Distance;
}

// Only edges of length 0 can lie between a target and the nearest one.
template <class TNode, class TEdge, class TLengthInfo, bool isBackward>
void CDijkstraPathFinder<TNode, TEdge, TLengthInfo, isBackward>::cutBehindFirstTarget(
    const Kst::CArray<TNode*>& targets, Kst::CArray<TEdge*>& path) {
    const int size = path.Size();
    int kept = size;
    for (int i = 1; i <= size; i++) {
        const TEdge* const edge = path[isBackward ? i - 1 : size - i];
        if (TLengthInfo::GetLength(*edge) != 0)
            break;
        if (targets.Find(getNear(edge)) != -1)
            kept = size - i;
    }
    path.DeleteAt(isBackward ? 0 : kept, size - kept);
}

}
