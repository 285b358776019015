#pragma once

#include "Errors.h"

namespace Kst {

// The links of a tree node, without types.
class CTreeLinks {
public:
    CTreeLinks() = default;
    CTreeLinks(const CTreeLinks&) = delete;
    CTreeLinks& operator=(const CTreeLinks&) = delete;
    virtual ~CTreeLinks();

    // Takes the node with its subtree out of its parent and gives it to the caller.
    void Detach();
    void DeleteChildren();

protected:
    CTreeLinks* parent = nullptr;
    CTreeLinks* firstChild = nullptr;
    CTreeLinks* lastChild = nullptr;
    CTreeLinks* nextSibling = nullptr;
    CTreeLinks* previousSibling = nullptr;

    void appendChild(CTreeLinks* child);
};

// The base of T whose objects form a tree. A node owns its children, which keep the order of appending; deleting a node
// takes it out of its parent and deletes its subtree.
//
//     class CArea : public Kst::CTree<CArea> { ... };
template <class T, class TParent = T, class TChild = T> class CTree : public CTreeLinks {
public:
    // The neighbours are null where there are none.
    TParent* GetParent() const { return static_cast<TParent*>(parent); }
    TChild* GetFirstChild() const { return static_cast<TChild*>(firstChild); }
    TChild* GetLastChild() const { return static_cast<TChild*>(lastChild); }
    T* GetNextSibling() const { return static_cast<T*>(nextSibling); }

    // A child that has a parent already is an internal error.
    void AppendChild(TChild* child) { appendChild(child); }
};

}
