#pragma once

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

private:
    template <class, class, class> friend class CSplayTree;

    TNode* left = nullptr;
    TNode* right = nullptr;
    TNode* parent = nullptr;
};

// A search tree in which keys may be equal. The node that was asked for last is at the root and the others of late are
// near it. The nodes belong to the caller.
//
// A new node stands right behind the first equal one that is met from the root. So the way in which the tree turns decides
// the order of three and more equal nodes.
template <class TNode, class TKey, class TOrder = Kst::Ascending<TKey>> class CSplayTree {
public:
    CSplayTree() = default;
    CSplayTree(const CSplayTree&) = delete;
    CSplayTree& operator=(const CSplayTree&) = delete;

    bool IsEmpty() const { return root == nullptr; }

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

    // Moves the node to the root.
    void Splay(TNode* node);

private:
    using CLink = TNode* CSplayTreeNode<TNode, TKey>::*;

    static bool isLess(const TKey& a, const TKey& b) { return TOrder()(a, b); }
    static void link(TNode* parent, CLink side, TNode* child);
    static void moveUp(TNode* node);
    template <CLink Side, CLink OtherSide> static TNode* getNeighbour(TNode* node);
    TNode* splayFound(TNode* node);
};

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::Insert(TNode* node) {
    const TKey key = node->GetKey();
    TNode* parent = nullptr;
    bool isBefore = false;
    for (TNode* next = root; next != nullptr; next = isBefore ? parent->left : parent->right) {
        parent = next;
        isBefore = isLess(key, parent->GetKey());
        if (!isBefore && !isLess(parent->GetKey(), key))
            break;
    }
    node->left = node->right = node->parent = nullptr;
    if (parent == nullptr) {
        root = node;
        return;
    }
    if (isBefore) {
        link(parent, &TNode::left, node);
    } else {
        link(node, &TNode::right, parent->right);
        link(parent, &TNode::right, node);
    }
    Splay(node);
}

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::Delete(TNode* node) {
    Splay(node);
    TNode* const left = node->left;
    TNode* const right = node->right;
    if (left == nullptr || right == nullptr) {
        root = left != nullptr ? left : right;
        if (root != nullptr)
            root->parent = nullptr;
        return;
    }
    right->parent = nullptr;
    root = right;
    TNode* first = right;
    while (first->left != nullptr)
        first = first->left;
    Splay(first);
    link(first, &TNode::left, left);
    first->Update();
}

template <class TNode, class TKey, class TOrder> TNode* CSplayTree<TNode, TKey, TOrder>::FindLastLess(const TKey& key) {
    TNode* found = nullptr;
    for (TNode* node = root; node != nullptr;) {
        const bool isFound = isLess(node->GetKey(), key);
        found = isFound ? node : found;
        node = isFound ? node->right : node->left;
    }
    return splayFound(found);
}

template <class TNode, class TKey, class TOrder>
TNode* CSplayTree<TNode, TKey, TOrder>::FindFirstGreater(const TKey& key) {
    TNode* found = nullptr;
    for (TNode* node = root; node != nullptr;) {
        const bool isFound = isLess(key, node->GetKey());
        found = isFound ? node : found;
        node = isFound ? node->left : node->right;
    }
    return splayFound(found);
}

template <class TNode, class TKey, class TOrder>
TNode* CSplayTree<TNode, TKey, TOrder>::FindFirstEqual(const TKey& key) {
    TNode* found = nullptr;
    for (TNode* node = root; node != nullptr;) {
        const bool isBehind = isLess(node->GetKey(), key);
        if (!isBehind && !isLess(key, node->GetKey()))
            found = node;
        node = isBehind ? node->right : node->left;
    }
    return splayFound(found);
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

template <class TNode, class TKey, class TOrder> void CSplayTree<TNode, TKey, TOrder>::Splay(TNode* node) {
    while (node->parent != nullptr)
        moveUp(node);
    root = node;
}

template <class TNode, class TKey, class TOrder> TNode* CSplayTree<TNode, TKey, TOrder>::splayFound(TNode* node) {
    if (node != nullptr)
        Splay(node);
    return node;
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
    parent->Update();
    node->Update();
}
