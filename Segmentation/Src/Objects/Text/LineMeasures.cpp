#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <Histogram.h>

namespace Folian {

void SortLinesByBaseLine(CLineObjects& lines) {
    lines.QuickSort(Kst::AscendingPtrByMethod<CLineDocumentModelObject, int, &CLineDocumentModelObject::GetBaseLine>());
}

int CalculateMedianKernelHeight(const CLineObjects& lines) {
    return MedianOf(lines, &CLineDocumentModelObject::GetKernelHeight);
}

int CalculateMedianInterlineDistance(const CLineObjects& lines) {
    Kst::CFastArray<int, 32> distances;
    for (int i = 1; i < lines.Size(); i++)
        distances.Add(lines[i - 1]->GetInterlineDistance(*lines[i]));
    return distances.IsEmpty() ? -1 : CalculateMedian(distances);
}

}
