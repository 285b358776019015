#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CLineFragment;
class CWordFragment;

// An object of the page as the white-rectangles finder and the irregular grid take it: a rectangle, and what it stands
// for. The fragment must outlive it.
class CSeparatedObject {
public:
    enum TKind { K_Word = 0, K_Line = 1, K_Rect = 3 };

    // The rectangle is that of the rough kernel, or the fragment's own one.
    CSeparatedObject(const CWordFragment* word, bool useKernel);
    CSeparatedObject(const CLineFragment* line, bool useKernel);
    // Stands for nothing, a border of the area for example.
    explicit CSeparatedObject(const CSRect& rect) : rect(rect) {}

    const CSRect& GetRect() const { return rect; }
    TKind GetKind() const { return kind; }

    // These answer null for other kinds.
    const CWordFragment* GetWord() const {
        return kind == K_Word ? static_cast<const CWordFragment*>(fragment) : nullptr;
    }
    const CLineFragment* GetLine() const {
        return kind == K_Line ? static_cast<const CLineFragment*>(fragment) : nullptr;
    }

private:
    CSRect rect;
    TKind kind = K_Rect;
    const void* fragment = nullptr; // of the class that the kind tells
};

// The addresses of the elements, in order. They hold until the array grows.
Kst::CArray<const CSeparatedObject*> MakeSeparatedObjectPointers(const Kst::CArray<CSeparatedObject>& objects);

}
