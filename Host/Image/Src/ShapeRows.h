#pragma once

#include "PixelBands.h"

namespace Image {

// The rows of pixels that a shape covers, added to an empty builder.

// Rectangles in any order, which may overlap; they may get sorted. None is empty or reaches beyond the limits of
// coordinates.
void AddRectsRows(CScratchArray<Kst::CRect, 16>& rects, CRowsBuilder& rows);
// What the polygon's sides enclose an odd number of times, as far as it lies within the limits.
void AddPolygonRows(const Kst::CPoint* points, int count, CRowsBuilder& rows);

}
