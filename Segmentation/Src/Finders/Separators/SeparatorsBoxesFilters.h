#pragma once

#include <Array.h>
#include <SeparatorsBox.h>

namespace Folian {

// What makes the boxes found among separators fewer, in this order.

void RemoveSmallBoxes(int minWidth, int minHeight, Kst::CArray<CSeparatorsBox>& boxes);

// Removes boxes that a line runs into or through by more than the distance.
void RemoveCrossedBoxes(const Kst::CPointerArray<CSeparatorsBoxSide>& horzLines,
    const Kst::CPointerArray<CSeparatorsBoxSide>& vertLines, int distance, Kst::CArray<CSeparatorsBox>& boxes);

// Sorts the boxes by area, the largest first. Where boxes overlap, those go that are a smaller box and a strip without
// frame; of all that still overlap the largest one stays.
void RemoveOverlappingBoxes(Kst::CArray<CSeparatorsBox>& boxes);

void RemoveBoxesWithSharedSeparators(Kst::CArray<CSeparatorsBox>& boxes);

}
