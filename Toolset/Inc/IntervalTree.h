#pragma once

#include "SplayTree.h"

#include <Rect.h>

#include <climits>

namespace Folian {

template <class TNode> class CIntervalTree;

// The base of TNode.
template <class TNode> class CIntervalTreeNode : public CSplayTreeNode<TNode, short> {
public:
    explicit CIntervalTreeNode(const CShortInterval& interval) : interval(interval), maxEnd(getEnd()) {}

    const CShortInterval& GetInterval() const { return interval; }
    short GetKey() const { return interval.Begin; }
    void Update() {
        maxEnd = getEnd();
        for (const TNode* const child : {this->GetLeft(), this->GetRight()})
            if (child != nullptr && child->maxEnd > maxEnd)
                maxEnd = child->maxEnd;
    }

private:
    friend class CIntervalTree<TNode>;

    CShortInterval interval;
    short maxEnd; // of this node and those below it

    short getEnd() const { return interval.IsEmpty() ? SHRT_MIN : interval.End; }
};

// A tree of intervals, in the order of their begins, that knows whether an interval overlaps one of them.
template <class TNode> class CIntervalTree : public CSplayTree<TNode, short> {
public:
    // Touching is not enough, and empty intervals overlap nothing.
    bool Intersects(const CShortInterval& interval);

private:
    TNode* findFirstEndingBehind(short position) const;
    TNode* findLast() const;
};

// One node counts as used, which decides where equal ones will stand. Without an overlap it is the next one behind the
// interval, or the last of all. Otherwise it is the overlapping one that a search from the root comes to first, if the
// node used last were always the root of those between which it stands.
template <class TNode> bool CIntervalTree<TNode>::Intersects(const CShortInterval& interval) {
    TNode* const first = findFirstEndingBehind(interval.Begin);
    const bool isFound = first != nullptr && first->GetKey() < interval.End;
    TNode* met = first != nullptr ? first : findLast();
    if (isFound) {
        int lastUse = first->GetLastUse();
        for (TNode* node = first; node != nullptr && node->GetKey() < interval.End; node = this->GetNext(node)) {
            if (node->GetLastUse() <= lastUse)
                continue;
            lastUse = node->GetLastUse();
            if (node->getEnd() > interval.Begin)
                met = node;
        }
    }
    this->use(met);
    return isFound;
}

template <class TNode> TNode* CIntervalTree<TNode>::findFirstEndingBehind(short position) const {
    TNode* node = this->root;
    if (node == nullptr || node->maxEnd <= position)
        return nullptr;
    for (;;) {
        if (node->GetLeft() != nullptr && node->GetLeft()->maxEnd > position)
            node = node->GetLeft();
        else if (node->getEnd() > position)
            return node;
        else
            node = node->GetRight();
    }
}

template <class TNode> TNode* CIntervalTree<TNode>::findLast() const {
    TNode* node = this->root;
    while (node != nullptr && node->GetRight() != nullptr)
        node = node->GetRight();
    return node;
}

}
