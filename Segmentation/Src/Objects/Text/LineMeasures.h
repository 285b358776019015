#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CLineDocumentModelObject;

// What several lines have in common.

using CLineObjects = Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>;

void SortLinesByBaseLine(CLineObjects& lines);

// Upper medians over sorted lines, -1 when there are too few.
int CalculateMedianKernelHeight(const CLineObjects& lines);
int CalculateMedianInterlineDistance(const CLineObjects& lines);

}
