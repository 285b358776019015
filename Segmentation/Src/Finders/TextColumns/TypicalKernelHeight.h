#pragma once

#include "Objects/Text/LineMeasures.h"

namespace Folian {

class CParagraphDocumentModelObject;

// The median of the kernel heights, in which good lines count more. Without lines that of common text.
int CalculateTypicalKernelHeight(const CLineObjects& lines, int resolution);
int CalculateTypicalKernelHeight(
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs, int resolution);

}
