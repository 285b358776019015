/*
 * Puts a run-length image and its runs into one heap block. `Create` hands the capacity to both
 * `operator new`, which sizes the block, and the constructor, which marks the rows as white when
 * there is room for a terminator per row.
 */
#include <Errors.h>
#include <RleData.h>

#include <algorithm>

#include "ProcessHeap.h"

namespace Image {

Kst::CPtr<CRLEImageData> CRLEImageData::Create(int capacity, int height, int width) {
    Kst::Check(capacity >= 0 && height >= 0 && width >= 0);
    return new (capacity) CRLEImageData(capacity, height, width);
}

CRLEImageData::CRLEImageData(int capacity, int height, int width)
    : Capacity(capacity), Height(height), Width(width), LeadingEnd(RleRowEnd) {
    if (height <= capacity)
        std::fill_n(GetData(), height, RleRowEnd);
    // The block has room for capacity + 1 runs, so this last terminator fits even at capacity 0.
    GetData()[capacity] = RleRowEnd;
}

void* CRLEImageData::operator new(std::size_t size, int capacity) {
    return AllocOnProcessHeap(size + (static_cast<std::size_t>(capacity) + 1) * sizeof(CRleRun));
}

void CRLEImageData::operator delete(void* block) {
    Kst::doFree(block);
}

// Called by the language when the constructor throws after the matching `operator new`.
void CRLEImageData::operator delete(void* block, int) {
    Kst::doFree(block);
}

}
