#pragma once

#include "HashTable.h"

namespace Kst {

// Values by key, also several of one key. A map is walked in the order in which its present entries were added, and its
// values keep their address:
//
//     for (const auto& [word, line] : lines)
//
// To delete while walking, take the next entry first.
template <class K, class V, class Hash = CDefaultHash<K>> class CMap {
public:
    struct CEntry {
        const K Key;
        V Value; // released before the key
    };

private:
    using CEntries = CHashedEntries<CEntry>;
    using CNode = typename CEntries::CNode;

    static CEntry& getEntry(CNode& node) { return node; }
    static const CEntry& getConstEntry(const CNode& node) { return node; }

public:
    using CIterator = CHashedEntriesIterator<CNode, CEntry, getEntry>;
    using CConstIterator = CHashedEntriesIterator<const CNode, const CEntry, getConstEntry>;

    // The block size has no effect.
    explicit CMap(int indexSize = 31, [[maybe_unused]] int blockSize = 256) : entries(indexSize) {}

    int Size() const { return entries.GetCount(); }
    bool IsEmpty() const { return Size() == 0; }
    bool Has(const K& key) const { return find(key) != nullptr; }
    bool Has(const K& key, const V& value) const {
        const auto isSameEntry = [&](const CEntry& entry) {
            return Hash::IsEqual(entry.Key, key) && entry.Value == value;
        };
        return entries.Find(Hash::GetHash(key), isSameEntry) != nullptr;
    }

    // The first value of the key, null when it is absent.
    V* Find(const K& key) {
        CNode* const node = find(key);
        return node == nullptr ? nullptr : &node->Value;
    }
    const V* Find(const K& key) const { return const_cast<CMap*>(this)->Find(key); }

    // Finds the value of a key that must be there: its absence is an internal error of the given line.
    V& Get(const K& key, int line = 601) {
        V* const value = Find(key);
        if (value == nullptr)
            GenerateInternalError("Map", line);
        return *value;
    }
    const V& Get(const K& key, int line = 601) const { return const_cast<CMap*>(this)->Get(key, line); }

    // An absent key is added with V().
    V& GetOrAdd(const K& key) {
        const unsigned hash = Hash::GetHash(key);
        CNode* const node = entries.Find(hash, isSame(key));
        return (node != nullptr ? node : entries.Add(hash, key, V()))->Value;
    }
    // Replaces the first value of the key or adds it.
    V& Set(const K& key, V value) {
        const unsigned hash = Hash::GetHash(key);
        CNode* const node = entries.Find(hash, isSame(key));
        if (node == nullptr)
            return entries.Add(hash, key, std::move(value))->Value;
        node->Value = std::move(value);
        return node->Value;
    }
    // Adds one more value of the key.
    V& Add(const K& key, V value) { return entries.Add(Hash::GetHash(key), key, std::move(value))->Value; }

    // Appends all values of the key, the oldest first.
    void GetAll(const K& key, CArray<V*>& values) const {
        entries.ForEach(Hash::GetHash(key), isSame(key), [&values](CNode* node) { values.Add(&node->Value); });
    }

    // Deletes all values of the key and answers their number.
    int Delete(const K& key) { return entries.DeleteAll(Hash::GetHash(key), isSame(key)); }
    void Delete(CEntry* entry) { entries.Delete(static_cast<CNode*>(entry)); }
    void DeleteAll() { entries.DeleteAll(); }

    // The entries in their order; null past the end.
    CEntry* GetFirst() { return entries.GetFirst(); }
    const CEntry* GetFirst() const { return entries.GetFirst(); }
    CEntry* GetNext(CEntry* entry) { return static_cast<CNode*>(entry)->Next; }
    const CEntry* GetNext(const CEntry* entry) const { return static_cast<const CNode*>(entry)->Next; }

    CIterator begin() { return CIterator(entries.GetFirst()); }
    CIterator end() { return CIterator(nullptr); }
    CConstIterator begin() const { return CConstIterator(entries.GetFirst()); }
    CConstIterator end() const { return CConstIterator(nullptr); }

private:
    CEntries entries;

    static auto isSame(const K& key) {
        return [&key](const CEntry& entry) { return Hash::IsEqual(entry.Key, key); };
    }
    CNode* find(const K& key) const { return entries.Find(Hash::GetHash(key), isSame(key)); }
};

}
