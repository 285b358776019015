#pragma once

#include "Array.h"
#include "Object.h"
#include "Rect.h"
#include "UnicodeString.h"
#include <cstdint>

namespace Kst {

// Hash values of keys. A class that is to be a key brings an overload of its own, beside its definition, and ==.
template <class T>
requires(std::is_integral_v<T> || std::is_enum_v<T>) constexpr unsigned CalculateHash(T value) {
    return static_cast<unsigned>(value);
}
inline unsigned CalculateHash(const void* address) {
    return static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(address));
}
template <class T> unsigned CalculateHash(const CPtr<T>& object) {
    return CalculateHash(static_cast<const void*>(object.Ptr()));
}
constexpr unsigned CalculateHash(const CSPoint& point) {
    return static_cast<unsigned>(point.X) * 65536 + static_cast<unsigned>(point.Y);
}
constexpr unsigned CalculateHash(const CRect& rect) {
    const auto unite = [](int high, int low) { return static_cast<unsigned>(high) << 16 | static_cast<unsigned>(low); };
    return unite(rect.Left, rect.Top) * 33 + unite(rect.Right, rect.Bottom);
}
inline unsigned CalculateHash(const CUnicodeString& text) {
    unsigned hash = 0;
    for (const char16_t unit : text)
        hash = hash * 33 + unit;
    return hash;
}
template <class TFirst, class TSecond> unsigned CalculateHash(const std::pair<TFirst, TSecond>& pair);

template <class T> struct CDefaultHash {
    static unsigned GetHash(const T& key) { return CalculateHash(key); }
    static bool IsEqual(const T& first, const T& second) { return first == second; }
};

template <class TFirst, class TSecond> unsigned CalculateHash(const std::pair<TFirst, TSecond>& pair) {
    return CDefaultHash<TFirst>::GetHash(pair.first) * 32 + CDefaultHash<TSecond>::GetHash(pair.second);
}

// For pointers to objects on the page: their hashes, unlike those of addresses, spread well. An object must keep its
// rectangle while it is a key.
template <class TPointer> struct CObjectRectHash {
    static unsigned GetHash(const TPointer& object) { return CalculateHash(CRect(object->GetRect())); }
    static bool IsEqual(const TPointer& first, const TPointer& second) { return first == second; }
};

// The first prime above n among the largest primes below the powers of two: 31, 61, 127, 251 ... Good sizes for the
// index of a map.
int UpperPrimeNumber(int n);

// The entries of a map or set. They keep their address and the order in which they were added, and are found by their
// hashes. TEntry is a plain structure.
template <class TEntry> class CHashedEntries {
public:
    struct CNode : TEntry {
        template <class... TFields>
        explicit CNode(unsigned hash, TFields&&... fields) : TEntry{std::forward<TFields>(fields)...}, Hash(hash) {}

        unsigned Hash;
        CNode* NextInChain = nullptr;
        CNode* Next = nullptr;
        CNode* Previous = nullptr;
    };

    explicit CHashedEntries(int indexSize) : initialIndexSize(indexSize), indexSize(indexSize) {
        Check(indexSize >= 1);
    }
    CHashedEntries(const CHashedEntries& other) : CHashedEntries(other.initialIndexSize) {
        for (const CNode* node = other.first; node != nullptr; node = node->Next)
            Add(node->Hash, static_cast<const TEntry&>(*node));
    }
    CHashedEntries(CHashedEntries&& other) noexcept
        : initialIndexSize(other.initialIndexSize), indexSize(other.initialIndexSize) {
        swap(other);
    }
    CHashedEntries& operator=(CHashedEntries other) noexcept {
        swap(other);
        return *this;
    }
    ~CHashedEntries() {
        if constexpr (!std::is_trivially_destructible_v<TEntry>) {
            for (CNode* node = first; node != nullptr;)
                std::exchange(node, node->Next)->~CNode();
        }
        while (blocks != nullptr)
            doFree(std::exchange(blocks, blocks->Next));
        doFree(index);
    }

    int GetCount() const { return count; }
    CNode* GetFirst() const { return first; }

    // The oldest entry of this hash for which the predicate holds, else null.
    template <class TIsSame> CNode* Find(unsigned hash, const TIsSame& isSame) const {
        CNode* const last = getChain(hash);
        if (last == nullptr)
            return nullptr;
        for (CNode* node = last->NextInChain;; node = node->NextInChain) {
            if (node->Hash == hash && isSame(*node))
                return node;
            if (node == last)
                return nullptr;
        }
    }
    // All of them, the oldest first. The action may delete its entry.
    template <class TIsSame, class TAction>
    void ForEach(unsigned hash, const TIsSame& isSame, const TAction& action) const {
        CNode* const last = getChain(hash);
        CNode* next = last == nullptr ? nullptr : last->NextInChain;
        while (next != nullptr) {
            CNode* const node = next;
            next = node == last ? nullptr : node->NextInChain;
            if (node->Hash == hash && isSame(*node))
                action(node);
        }
    }

    template <class... TFields> CNode* Add(unsigned hash, TFields&&... fields) {
        if (index == nullptr || count >= indexSize)
            growIndex();
        CNode* const node = new (takePlace()) CNode(hash, std::forward<TFields>(fields)...);
        node->Previous = last;
        (last == nullptr ? first : last->Next) = node;
        last = node;
        count++;
        addToChain(node);
        return node;
    }

    void Delete(CNode* node) {
        unlink(node);
        free(node);
    }
    template <class TIsSame> int DeleteAll(unsigned hash, const TIsSame& isSame) {
        // The key may be part of an entry: none goes before all are found.
        CNode* found = nullptr;
        int foundCount = 0;
        ForEach(hash, isSame, [&](CNode* node) {
            unlink(node);
            node->Next = std::exchange(found, node);
            foundCount++;
        });
        while (found != nullptr)
            free(std::exchange(found, found->Next));
        return foundCount;
    }
    // The table is empty before the first entry is destroyed.
    void DeleteAll() { const CHashedEntries old = std::move(*this); }

private:
    struct CBlock {
        CBlock* Next;
    };
    struct CFreePlace {
        CFreePlace* Next;
    };

    // Chains are rings, so that entries can be added at the end: the index has the last entry of each.
    int initialIndexSize;
    int indexSize;
    CNode** index = nullptr;
    std::uint64_t indexFactor = 0;
    int count = 0;
    int placesCount = 0; // never used, in the newest block
    CNode* places = nullptr;
    CFreePlace* freePlaces = nullptr;
    CBlock* blocks = nullptr;
    CNode* first = nullptr;
    CNode* last = nullptr;

    void swap(CHashedEntries& other) noexcept {
        std::swap(initialIndexSize, other.initialIndexSize);
        std::swap(indexSize, other.indexSize);
        std::swap(index, other.index);
        std::swap(indexFactor, other.indexFactor);
        std::swap(count, other.count);
        std::swap(placesCount, other.placesCount);
        std::swap(places, other.places);
        std::swap(freePlaces, other.freePlaces);
        std::swap(blocks, other.blocks);
        std::swap(first, other.first);
        std::swap(last, other.last);
    }

    // hash % indexSize, by two multiplications: the factor is 2^64 / indexSize, rounded up.
    CNode*& getSlot(unsigned hash) const {
        const std::uint64_t fraction = indexFactor * hash;
        return index[static_cast<unsigned __int128>(fraction) * static_cast<unsigned>(indexSize) >> 64];
    }
    CNode* getChain(unsigned hash) const { return count == 0 ? nullptr : getSlot(hash); }

    void addToChain(CNode* node) {
        CNode*& chain = getSlot(node->Hash);
        if (chain == nullptr) {
            node->NextInChain = node;
        } else {
            node->NextInChain = chain->NextInChain;
            chain->NextInChain = node;
        }
        chain = node;
    }

    void unlink(CNode* node) {
        CNode*& chain = getSlot(node->Hash);
        CNode* before = chain;
        while (before->NextInChain != node)
            before = before->NextInChain;
        if (before == node) {
            chain = nullptr;
        } else {
            before->NextInChain = node->NextInChain;
            if (chain == node)
                chain = before;
        }
        (node->Previous == nullptr ? first : node->Previous->Next) = node->Next;
        (node->Next == nullptr ? last : node->Next->Previous) = node->Previous;
        count--;
    }

    void free(CNode* node) {
        node->~CNode();
        freePlaces = new (static_cast<void*>(node)) CFreePlace{freePlaces};
    }

    void* takePlace() {
        if (freePlaces != nullptr)
            return std::exchange(freePlaces, freePlaces->Next);
        if (placesCount == 0)
            addBlock();
        placesCount--;
        return places++;
    }

    [[gnu::noinline]] void addBlock() {
        static_assert(alignof(CNode) <= 16);
        constexpr std::size_t headSize = alignof(CNode) > sizeof(CBlock) ? alignof(CNode) : sizeof(CBlock);
        const int newCount = count < 4 ? 4 : count > 1024 ? 1024 : count;
        char* const memory = static_cast<char*>(doAlloc(headSize + newCount * sizeof(CNode)));
        blocks = new (memory) CBlock{blocks};
        places = reinterpret_cast<CNode*>(memory + headSize);
        placesCount = newCount;
    }

    [[gnu::noinline]] void growIndex() {
        const int newSize = index == nullptr ? indexSize : UpperPrimeNumber(indexSize);
        const std::size_t memorySize = newSize * sizeof(CNode*);
        CNode** const newIndex = static_cast<CNode**>(doAlloc(memorySize));
        std::memset(static_cast<void*>(newIndex), 0, memorySize);
        doFree(std::exchange(index, newIndex));
        indexSize = newSize;
        indexFactor = UINT64_MAX / static_cast<unsigned>(newSize) + 1;
        for (CNode* node = first; node != nullptr; node = node->Next)
            addToChain(node);
    }
};

// Walks the entries in their order; TValue is what it gives of each.
template <class TNode, class TValue, TValue& (*GetValue)(TNode&)> class CHashedEntriesIterator {
public:
    explicit CHashedEntriesIterator(TNode* node) : node(node) {}

    TValue& operator*() const { return GetValue(*node); }
    TValue* operator->() const { return &GetValue(*node); }
    CHashedEntriesIterator& operator++() {
        node = node->Next;
        return *this;
    }
    bool operator==(const CHashedEntriesIterator&) const = default;

private:
    TNode* node;
};

// A set. It is walked in the order in which its elements were added:
//
//     for (const CSRect& rect : rects)
template <class T, class Hash = CDefaultHash<T>> class CHashTable {
    struct CEntry {
        T Element;
    };
    using CEntries = CHashedEntries<CEntry>;
    using CNode = typename CEntries::CNode;

    static const T& getElement(const CNode& node) { return node.Element; }

public:
    using CIterator = CHashedEntriesIterator<const CNode, const T, getElement>;

    // The block size has no effect.
    explicit CHashTable(int indexSize = 31, [[maybe_unused]] int blockSize = 128) : entries(indexSize) {}

    int Size() const { return entries.GetCount(); }
    bool IsEmpty() const { return Size() == 0; }
    bool Has(const T& element) const { return find(element) != nullptr; }

    // False: an equal element is there and stays as it is.
    bool Add(const T& element) {
        const unsigned hash = Hash::GetHash(element);
        if (entries.Find(hash, isSame(element)) != nullptr)
            return false;
        entries.Add(hash, element);
        return true;
    }
    // Overwrites an equal element in its place.
    void Set(const T& element) {
        if (CNode* const node = find(element))
            node->Element = element;
        else
            entries.Add(Hash::GetHash(element), element);
    }
    bool Delete(const T& element) {
        CNode* const node = find(element);
        if (node != nullptr)
            entries.Delete(node);
        return node != nullptr;
    }
    void DeleteAll() { entries.DeleteAll(); }

    CIterator begin() const { return CIterator(entries.GetFirst()); }
    CIterator end() const { return CIterator(nullptr); }

    // True for the same elements, in any order.
    bool operator==(const CHashTable& other) const {
        if (Size() != other.Size())
            return false;
        for (const T& element : *this) {
            if (!other.Has(element))
                return false;
        }
        return true;
    }

private:
    CEntries entries;

    static auto isSame(const T& element) {
        return [&element](const CEntry& entry) { return Hash::IsEqual(entry.Element, element); };
    }
    CNode* find(const T& element) const { return entries.Find(Hash::GetHash(element), isSame(element)); }
};

}
