#pragma once

#include "SplayTree.h"

#include <Rect.h>

namespace Folian {

template <class TNode> class CIntervalTree;

// The base of TNode.
template <class TNode> class CIntervalTreeNode : public CSplayTreeNode<TNode, short> {
public:
    explicit CIntervalTreeNode(const CShortInterval& interval) : interval(interval), maxEnd(interval.End) {}

    const CShortInterval& GetInterval() const { return interval; }
    short GetKey() const { return interval.Begin; }
    void Update() {
        maxEnd = interval.End;
        for (const TNode* const child : {this->GetLeft(), this->GetRight()})
            if (child != nullptr && child->maxEnd > maxEnd)
                maxEnd = child->maxEnd;
    }

private:
    friend class CIntervalTree<TNode>;

    CShortInterval interval;
    short maxEnd; // of this node and those below it
};

// A splay tree of intervals, in the order of their begins, that knows whether some interval overlaps one of them.
template <class TNode> class CIntervalTree : public CSplayTree<TNode, short> {
public:
    // Touching is not enough.
    bool Intersects(const CShortInterval& interval) {
        TNode* node = this->root;
        while (node != nullptr) {
            const CShortInterval& other = node->interval;
            const bool isFound = !other.IsEmpty() && other.Begin < interval.End && interval.Begin < other.End;
            TNode* next = nullptr;
            if (!isFound && node->GetLeft() != nullptr && interval.Begin < node->GetLeft()->maxEnd)
                next = node->GetLeft();
            else if (!isFound && other.Begin < interval.End)
                next = node->GetRight();
            if (next == nullptr) {
                this->Splay(node);
                return isFound;
            }
            node = next;
        }
        return false;
    }
};

}
