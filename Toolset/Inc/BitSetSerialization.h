#pragma once

#include <Archive.h>

// Sets of flags in archives: the number of 32-bit words without trailing zero words, then the words.
namespace Folian {

void WriteBitSet(Kst::CArchive& archive, unsigned bits);

// The first word of a stored set. The others are read too, and `highBits` is all that was set in them. Data that ends
// before the set does raises ERR_BAD_ARCHIVE.
unsigned ReadBitSet(Kst::CArchive& archive, unsigned& highBits);

}
