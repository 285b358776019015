#pragma once

#include <algorithm>
#include <Sort.h>

template <class TNode, class TKey, class TOrder> class CSplayTree;

// The base of TNode, whose `GetKey` must not change its answer while the node is in a tree.
template <class TNode, class TKey> class CSplayTreeNode {
public:
    // Hides this one when the node keeps something about the nodes below it.
    void Update() {}

    // Null: none.
    TNode* GetLeft() const { return left; }
    TNode* GetRight() const { return right; }

    // Grows with time.
    int GetLastUse() const { return lastUse; }

private:
    template <class, class, class> friend class CSplayTree;

    TNode* left = nullptr;
    TNode* right = nullptr;
    TNode* parent = nullptr;
    int lastUse = 0;
    int latestUse = 0; // of this node and those below it
};

// A search tree that keeps the nodes of late near its root. The nodes belong to the caller.
//
// Keys may be equal. A new node then stands right behind the equal one that was used last: inserted, found, or moved up
// when its neighbour was deleted. So the order of equal nodes does not depend on how the tree is balanced.
template <class TNode, class TKey, class TOrder = Kst::Ascending<TKey>> class CSplayTree {
public:
    CSplayTree() = default;
    CSplayTree(const CSplayTree&) = delete;
    CSplayTree& operator=(const CSplayTree&) = delete;

    void Insert(TNode* node);
    // Takes the node out.
    void Delete(TNode* node);

    // Null: none.
    TNode* FindLastLess(const TKey& key);
    TNode* FindFirstGreater(const TKey& key);
    TNode* FindFirstEqual(const TKey& key);
    static TNode* GetPrevious(TNode* node) { return getNeighbour<&TNode::left, &TNode::right>(node); }
    static TNode* GetNext(TNode* node) { return getNeighbour<&TNode::right, &TNode::left>(node); }

protected:
    TNode* root = nullptr;

    // Notes the use of the node, if any, and answers it.
    TNode* use(TNode* node);

private:
    using CLink = TNode* CSplayTreeNode<TNode, TKey>::*;

    int time = 0;

    static bool isLess(const TKey& a, const TKey& b) { return TOrder()(a, b); }
    template <class TIsFound> TNode* findFirst(const TIsFound& isFound) const;
    TNode* findLastUsed(const TKey& key) const;
    void splay(TNode* node);
    template <CLink Side, CLink OtherSide> static TNode* getNeighbour(TNode* node);
    static void link(TNode* parent, CLink side, TNode* child);
    static void moveUp(TNode* node);
    static int getLatestUse(const TNode* node) { return node == nullptr ? 0 : node->latestUse; }
    static void update(TNode* node);
};

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::Insert(TNode* node) {
    const TKey key = node->GetKey();
    TNode* const lastUsed = findLastUsed(key);
    TNode* const next = lastUsed != nullptr
        ? GetNext(lastUsed)
        : findFirst([&](const TNode& other) { return !isLess(other.GetKey(), key); });

    splay(next);
    node->left = node->right = node->parent = nullptr;
    if (next != nullptr) {
        link(node, &TNode::left, next->left);
        next->left = nullptr;
        update(next);
        link(node, &TNode::right, next);
    } else {
        link(node, &TNode::left, root);
    }
    update(node);
    root = node;
    use(node);
}

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::Delete(TNode* node) {
    splay(node);
    TNode* const left = node->left;
    TNode* const right = node->right;
    root = right != nullptr ? right : left;
    if (root != nullptr)
        root->parent = nullptr;
    if (left == nullptr || right == nullptr)
        return;
    TNode* first = right;
    while (first->left != nullptr)
        first = first->left;
    use(first);
    link(first, &TNode::left, left);
    update(first);
}

template <class TNode, class TKey, class TOrder> TNode* CSplayTree<TNode, TKey, TOrder>::FindLastLess(const TKey& key) {
    TNode* found = nullptr;
    for (TNode* node = root; node != nullptr;) {
        const bool isFound = isLess(node->GetKey(), key);
        found = isFound ? node : found;
        node = isFound ? node->right : node->left;
    }
    return use(found);
}

template <class TNode, class TKey, class TOrder>
TNode* CSplayTree<TNode, TKey, TOrder>::FindFirstGreater(const TKey& key) {
    return use(findFirst([&](const TNode& node) { return isLess(key, node.GetKey()); }));
}

template <class TNode, class TKey, class TOrder>
TNode* CSplayTree<TNode, TKey, TOrder>::FindFirstEqual(const TKey& key) {
    TNode* const node = findFirst([&](const TNode& other) { return !isLess(other.GetKey(), key); });
    return node != nullptr && !isLess(key, node->GetKey()) ? use(node) : nullptr;
}

// The first node for which the predicate holds; it holds for all behind, too.
template <class TNode, class TKey, class TOrder>
template <class TIsFound>
TNode* CSplayTree<TNode, TKey, TOrder>::findFirst(const TIsFound& isFound) const {
    TNode* found = nullptr;
    for (TNode* node = root; node != nullptr;) {
        const bool isNodeFound = isFound(*node);
        found = isNodeFound ? node : found;
        node = isNodeFound ? node->left : node->right;
    }
    return found;
}

// Finds the last used one of the nodes with this key, or null. There can be very many: they are told by whole branches.
template <class TNode, class TKey, class TOrder>
TNode* CSplayTree<TNode, TKey, TOrder>::findLastUsed(const TKey& key) const {
    TNode* top = root;
    while (top != nullptr && top->GetKey() != key)
        top = isLess(top->GetKey(), key) ? top->right : top->left;
    if (top == nullptr)
        return nullptr;

    // Below the topmost one they are the last ones on the left and the first ones on the right.
    int latest = top->lastUse;
    TNode* branch = top;
    const auto consider = [&](TNode* candidate, int use) {
        if (use > latest) {
            latest = use;
            branch = candidate;
        }
    };
    const auto searchSide = [&](CLink inner, CLink outer) {
        for (TNode* node = top->*outer; getLatestUse(node) > latest;) {
            const bool isEqual = node->GetKey() == key;
            if (isEqual) {
                consider(node, node->lastUse);
                consider(node->*inner, getLatestUse(node->*inner));
            }
            node = isEqual ? node->*outer : node->*inner;
        }
    };
    searchSide(&TNode::right, &TNode::left);
    searchSide(&TNode::left, &TNode::right);
    while (branch->lastUse != latest)
        branch = getLatestUse(branch->left) == latest ? branch->left : branch->right;
    return branch;
}

template <class TNode, class TKey, class TOrder>
template <TNode* CSplayTreeNode<TNode, TKey>::*Side, TNode* CSplayTreeNode<TNode, TKey>::*OtherSide>
TNode* CSplayTree<TNode, TKey, TOrder>::getNeighbour(TNode* node) {
    if (node->*Side != nullptr) {
        node = node->*Side;
        while (node->*OtherSide != nullptr)
            node = node->*OtherSide;
        return node;
    }
    while (node->parent != nullptr && node->parent->*Side == node)
        node = node->parent;
    return node->parent;
}

template <class TNode, class TKey, class TOrder> TNode* CSplayTree<TNode, TKey, TOrder>::use(TNode* node) {
    if (node != nullptr) {
        node->lastUse = ++time;
        splay(node);
        update(node);
    }
    return node;
}

// Moves the node, if any, to the root. That keeps every way down short on average.
template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::splay(TNode* node) {
    if (node == nullptr)
        return;
    while (node->parent != nullptr) {
        TNode* const parent = node->parent;
        if (TNode* const grandparent = parent->parent)
            moveUp((grandparent->left == parent) == (parent->left == node) ? parent : node);
        moveUp(node);
    }
    root = node;
}

template <class TNode, class TKey, class TOrder>
void CSplayTree<TNode, TKey, TOrder>::link(TNode* parent, CLink side, TNode* child) {
    parent->*side = child;
    if (child != nullptr)
        child->parent = parent;
}

// Turns the node and its parent.
template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::moveUp(TNode* node) {
    TNode* const parent = node->parent;
    TNode* const grandparent = parent->parent;
    if (parent->left == node) {
        link(parent, &TNode::left, node->right);
        link(node, &TNode::right, parent);
    } else {
        link(parent, &TNode::right, node->left);
        link(node, &TNode::left, parent);
    }
    node->parent = grandparent;
    if (grandparent != nullptr)
        (grandparent->left == parent ? grandparent->left : grandparent->right) = node;
    update(parent);
    update(node);
}

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::update(TNode* node) {
    node->latestUse = std::max({node->lastUse, getLatestUse(node->left), getLatestUse(node->right)});
    node->Update();
}
