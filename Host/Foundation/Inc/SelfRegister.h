#pragma once

#include "Map.h"
#include "MemoryManagers.h"
#include "Module.h"

namespace Gavrel {

// The base of a class TNode whose objects, mostly static ones, are listed while they live. The newest is the first. When
// more than one library or program has such objects, the list must belong to one of them. The header of TNode says so,
// and one source file the same without `extern`:
//
//     extern template class Gavrel::CSelfRegisterListNode<TNode>;
template <class TNode> class CSelfRegisterListNode {
public:
    static TNode* GetFirst() { return static_cast<TNode*>(first); }
    TNode* GetNext() const { return static_cast<TNode*>(next); }

protected:
    CSelfRegisterListNode() : next(first) { first = this; }
    CSelfRegisterListNode(const CSelfRegisterListNode&) = delete;
    CSelfRegisterListNode& operator=(const CSelfRegisterListNode&) = delete;
    ~CSelfRegisterListNode() {
        CSelfRegisterListNode** link = &first;
        while (*link != this) {
            if (*link == nullptr)
                Kst::GenerateInternalError("SelfRegisterListNode", 91);
            link = &(*link)->next;
        }
        *link = next;
    }

private:
    static CSelfRegisterListNode* first;
    CSelfRegisterListNode* next;
};

template <class TNode> constinit CSelfRegisterListNode<TNode>* CSelfRegisterListNode<TNode>::first = nullptr;

// The base of a class T whose objects, mostly static ones, are found by a key while they live. T has the map:
//
//     const Kst::CMap<K, const T*>& T::GetMap() {
//         static Kst::CMap<K, const T*> map;
//         return map;
//     }
//
// Only this base changes it. A key that is taken already is an error of the module's static part.
template <class K, class T> class CSelfRegisterMapItem {
protected:
    explicit CSelfRegisterMapItem(const K& key) : key(key) {
        const Kst::CMemoryManagerSwitcher switcher(nullptr); // the map outlives the scope of any other one
        if (getMap().Has(key))
            Kst::AddStaticPartError("SelfRegisterMapItem", __LINE__);
        else
            getMap().Add(key, static_cast<const T*>(this));
    }
    CSelfRegisterMapItem(const CSelfRegisterMapItem&) = delete;
    CSelfRegisterMapItem& operator=(const CSelfRegisterMapItem&) = delete;
    ~CSelfRegisterMapItem() {
        const T* const* const registered = getMap().Find(key);
        if (registered != nullptr && *registered == this)
            getMap().Delete(key);
    }

private:
    const K key;

    static Kst::CMap<K, const T*>& getMap() { return const_cast<Kst::CMap<K, const T*>&>(T::GetMap()); }
};

}
