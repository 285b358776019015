#pragma once

#include "DivisionGraph.h"

#include <Object.h>

namespace Image {
class IRegion;
}

namespace Folian {

// Makes the graph of the white lines between words. Its nodes are the places where three or more words meet or where a
// line ends; between them each edge is straight.
//
// Outlines are taken as points that lie about `step` apart. Words and memory manager must outlive the graph.
Kst::CPtrOwner<CDivisionGraph> CreateDivisionGraph(
    const Kst::CPointerArray<CDivisionWord>& words, int step, Kst::IMemoryManager* memoryManager);

// The points of an outline; the array must be empty, and gets at least one. Of a rectangle that is not thicker than the
// step they lie on its middle line.
void SampleRectangleBorder(const CSRect& rect, int step, Kst::CArray<CSPoint>& points);
void SampleRegionOutline(const Image::IRegion& region, int step, Kst::CArray<CSPoint>& points);

}
