#pragma once

#include <Object.h>

#include <cstddef>

namespace Image {

// Black pixels [Start, End) of one row.
struct CRleRun {
    short Start;
    short End;
    bool operator==(const CRleRun&) const = default;
};

// Closes every run row. An empty row is this alone.
constexpr CRleRun RleRowEnd{32767, -1};

// All rows of a black-and-white image in one block. The rows follow each other, each closed by `RleRowEnd`. The runs of
// a row ascend, are not empty and neither overlap nor touch.
//
// The block is one allocation: the fields, the data area right behind `LeadingEnd`, and a guard that holds the
// terminator once more.
class CRLEImageData : public Kst::IObject {
public:
    // Room for `capacity` run pairs, terminators included. The rows are empty as far as they fit.
    static Kst::CPtr<CRLEImageData> Create(int capacity, int height, int width);

    int Capacity;
    int Height;
    int Width;
    CRleRun LeadingEnd; // stands before the first row

    CRleRun* GetData() { return const_cast<CRleRun*>(static_cast<const CRLEImageData*>(this)->GetData()); }
    const CRleRun* GetData() const {
        return reinterpret_cast<const CRleRun*>(reinterpret_cast<const char*>(&LeadingEnd) + sizeof(CRleRun));
    }

    static void operator delete(void* block);

private:
    CRLEImageData(int capacity, int height, int width);

    static void* operator new(std::size_t size, int capacity);
    static void operator delete(void* block, int capacity);
};

}
