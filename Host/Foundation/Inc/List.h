#pragma once

#include "Errors.h"

namespace Kst {

template <class T> class CList;

// The links of a node, and of the list itself.
class CListLinks {
public:
    CListLinks() = default;
    // A copy is in no list.
    CListLinks(const CListLinks&) {}
    CListLinks& operator=(const CListLinks&) { return *this; }
    virtual ~CListLinks() {
        if (list != nullptr)
            list->remove(this);
    }

private:
    // Kept without types, so that there is one code for all lists.
    class CBody {
    public:
        CBody() = default;
        CBody(const CBody&) = delete;
        CBody& operator=(const CBody&) = delete;

        CListLinks* First = nullptr;
        CListLinks* Last = nullptr;
        int Size = 0;

        void insert(CListLinks* node, CListLinks* previous, CListLinks* next);
        void remove(CListLinks* node);
        void moveAllFrom(CBody& other);
    };

    CBody* list = nullptr;
    CListLinks* next = nullptr;
    CListLinks* previous = nullptr;

    template <class T> friend class CList;
};

// The base of T whose objects can be in a list, one at a time. Destroying the object takes it out. TList names the kind
// of list.
template <class T, class TList = CList<T>> class CListNode : public CListLinks {};

// A list of nodes that it owns:
//
//     class CSpot : public Kst::CListNode<CSpot> { ... };
//
//     for (CSpot* spot = spots.GetFirst(); spot != nullptr; spot = spots.GetNext(spot))
//
// Adding a node that is in a list, or naming one that is not in this list, is an internal error. To sort a list, copy
// its nodes to an array, detach all, sort and append.
template <class T> class CList {
public:
    CList() = default;
    CList(const CList&) = delete;
    CList& operator=(const CList&) = delete;
    ~CList() { DeleteAll(); }

    int Size() const { return body.Size; }
    bool IsEmpty() const { return body.Size == 0; }

    // The neighbours are null past the ends.
    T* GetFirst() const { return toNode(body.First); }
    T* GetLast() const { return toNode(body.Last); }
    T* GetNext(const T* node) const { return toNode(checkOwn(node)->next); }
    T* GetPrev(const T* node) const { return toNode(checkOwn(node)->previous); }

    void Append(T* node) { body.insert(node, body.Last, nullptr); }
    void InsertBefore(T* node, T* before) { body.insert(node, checkOwn(before)->previous, before); }
    void InsertAfter(T* node, T* after) { body.insert(node, after, checkOwn(after)->next); }
    // Moves all nodes of the other list to the end of this one.
    void AppendAllFrom(CList& other) { body.moveAllFrom(other.body); }

    // Gives the node to the caller.
    T* Detach(T* node) {
        checkOwn(node);
        body.remove(node);
        return node;
    }
    // Forgets all nodes: the caller has them.
    void DetachAll() {
        while (body.First != nullptr)
            body.remove(body.First);
    }
    void DeleteAll() {
        while (body.First != nullptr)
            delete body.First;
    }

private:
    CListLinks::CBody body;

    static T* toNode(CListLinks* links) { return static_cast<T*>(links); }
    const CListLinks* checkOwn(const T* node) const {
        const CListLinks* const links = node;
        Check(links != nullptr && links->list == &body);
        return links;
    }
};

}
