#include <SeparatedObject.h>

#include <LineFragment.h>
#include <WordFragment.h>

namespace Folian {

namespace {

template <class T> CSRect getSeparatedRect(const T* fragment, bool useKernel) {
    Kst::Check(fragment != nullptr);
    if (useKernel) {
        const CSRect kernelRect = fragment->CalculateRoughKernelRect();
        if (!kernelRect.IsEmpty())
            return kernelRect;
    }
    return fragment->GetRect();
}

}

CSeparatedObject::CSeparatedObject(const CWordFragment* word, bool useKernel)
    : rect(getSeparatedRect(word, useKernel)), kind(K_Word), fragment(word) {
}

CSeparatedObject::CSeparatedObject(const CLineFragment* line, bool useKernel)
    : rect(getSeparatedRect(line, useKernel)), kind(K_Line), fragment(line) {
}

Kst::CArray<const CSeparatedObject*> MakeSeparatedObjectPointers(const Kst::CArray<CSeparatedObject>& objects) {
    Kst::CArray<const CSeparatedObject*> pointers;
    pointers.SetBufferSize(objects.Size());
    for (const CSeparatedObject& object : objects)
        pointers.Add(&object);
    return pointers;
}

}
