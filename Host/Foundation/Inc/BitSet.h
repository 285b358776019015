#pragma once

#include "Array.h"
#include <bit>

namespace Kst {

// A set of numbers from 0 on, one bit for each. It grows by itself; up to 32 numbers need no memory of their own.
//
//     for (int i = set.FindFirst(); i != -1; i = set.FindNext(i))
class CDynamicBitSet {
public:
    void Include(int index) {
        const int word = getWordIndex(index);
        if (word >= words.Size())
            words.SetSize(word + 1);
        words[word] |= getMask(index);
    }
    void Exclude(int index) {
        const int word = getWordIndex(index);
        if (word < words.Size())
            words[word] &= ~getMask(index);
    }
    bool Has(int index) const {
        const int word = getWordIndex(index);
        return word < words.Size() && (words[word] & getMask(index)) != 0;
    }
    void DeleteAll() { words.DeleteAll(); }

    bool IsEmpty() const { return GetWordCount() == 0; }
    int Count() const;

    // -1: none.
    int FindFirst() const { return findFrom(0); }
    int FindNext(int after) const {
        Check(after >= -1);
        return after == INT_MAX ? -1 : findFrom(after + 1);
    }
    int FindLast() const;

    CDynamicBitSet& operator|=(const CDynamicBitSet& other);
    CDynamicBitSet& operator&=(const CDynamicBitSet& other);
    CDynamicBitSet& operator-=(const CDynamicBitSet& other);
    bool operator==(const CDynamicBitSet& other) const;

    // Turns the set into the numbers below n that it did not hold.
    void Invert(int n);

    // The bits in words of 32, for archives. Words of zeros at the end do not count.
    int GetWordCount() const;
    unsigned GetWord(int index) const {
        Check(index >= 0);
        return index < words.Size() ? words[index] : 0;
    }
    void SetWord(int index, unsigned word);

private:
    CFastArray<unsigned, 1> words;

    static int getWordIndex(int index) {
        Check(index >= 0);
        return index >> 5;
    }
    static unsigned getMask(int index) { return 1u << (index & 31); }

    int findFrom(int index) const {
        int word = index >> 5;
        if (word >= words.Size())
            return -1;
        unsigned bits = words[word] & ~0u << (index & 31);
        while (bits == 0) {
            if (++word == words.Size())
                return -1;
            bits = words[word];
        }
        return word * 32 + std::countr_zero(bits);
    }
};

}
