#include <BitSetSerialization.h>

namespace Folian {

void WriteBitSet(Kst::CArchive& archive, unsigned bits) {
    archive.WriteInt(bits != 0 ? 1 : 0);
    if (bits != 0)
        archive.WriteInt(static_cast<int>(bits));
}

unsigned ReadBitSet(Kst::CArchive& archive, unsigned& highBits) {
    const int wordCount = archive.ReadInt();
    archive.CheckData(wordCount >= 0);
    highBits = 0;
    unsigned bits = 0;
    // A damaged count meets the end of the data; nothing is allocated for it.
    for (int i = 0; i < wordCount; i++) {
        const unsigned word = static_cast<unsigned>(archive.ReadInt());
        (i == 0 ? bits : highBits) |= word;
    }
    return bits;
}

}
