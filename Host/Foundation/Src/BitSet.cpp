#include "BitSet.h"

namespace Kst {

int CDynamicBitSet::Count() const {
    int count = 0;
    for (const unsigned word : words)
        count += std::popcount(word);
    return count;
}

int CDynamicBitSet::FindLast() const {
    const int wordCount = GetWordCount();
    return wordCount == 0 ? -1 : wordCount * 32 - 1 - std::countl_zero(words[wordCount - 1]);
}

CDynamicBitSet& CDynamicBitSet::operator|=(const CDynamicBitSet& other) {
    const int otherCount = other.GetWordCount();
    if (words.Size() < otherCount)
        words.SetSize(otherCount);
    for (int i = 0; i < otherCount; i++)
        words[i] |= other.words[i];
    return *this;
}

CDynamicBitSet& CDynamicBitSet::operator&=(const CDynamicBitSet& other) {
    for (int i = 0; i < words.Size(); i++)
        words[i] &= other.GetWord(i);
    return *this;
}

CDynamicBitSet& CDynamicBitSet::operator-=(const CDynamicBitSet& other) {
    for (int i = 0; i < words.Size(); i++)
        words[i] &= ~other.GetWord(i);
    return *this;
}

bool CDynamicBitSet::operator==(const CDynamicBitSet& other) const {
    const int wordCount = GetWordCount();
    if (other.GetWordCount() != wordCount)
        return false;
    for (int i = 0; i < wordCount; i++) {
        if (words[i] != other.words[i])
            return false;
    }
    return true;
}

void CDynamicBitSet::Invert(int n) {
    Check(n >= 0);
    words.SetSize(n / 32 + (n % 32 != 0));
    for (unsigned& word : words)
        word = ~word;
    if (n % 32 != 0)
        words.Last() &= getMask(n) - 1;
}

int CDynamicBitSet::GetWordCount() const {
    int count = words.Size();
    while (count > 0 && words[count - 1] == 0)
        count--;
    return count;
}

void CDynamicBitSet::SetWord(int index, unsigned word) {
    Check(index >= 0);
    if (index >= words.Size()) {
        if (word == 0)
            return;
        words.SetSize(index + 1);
    }
    words[index] = word;
}

}
