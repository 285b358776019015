#pragma once

#include "Finders/Lines/Extraction/KernelSeeds.h"
#include <Quality.h>

namespace Folian {

struct CKernelInterline;

// A hump in the number of black runs of the rows of a region: the kernel of a text line, or its accents. Rows count
// from the top of the region.
struct CKernelLine {
    int Upper;
    int Base;
    int MaxBlack; // the largest black length of a row
    int Peak; // the largest number of runs of a row
    int BlackSum; // the black length of all rows
    CKernelInterline* Above = nullptr;
    CKernelInterline* Below = nullptr;

    int GetHeight() const { return Base - Upper; }
};

struct CKernelInterline {
    CKernelLine* Upper;
    CKernelLine* Lower;

    int GetGap() const { return Lower->Upper - Upper->Base; }
};

// Makes a line of the rows with runs around the peak that belong to it.
CKernelLine CreateKernelLine(const CKernelSeeds& seeds, int from, int to, int peak, int peakRow);

// The lines of a region from top to bottom, and the interlines between them, which may be in any order.
class CKernelLines {
public:
    // Cuts the humps apart.
    explicit CKernelLines(const CKernelSeeds& seeds);
    CKernelLines(const CKernelLines&) = delete;

    const CKernelSeeds& Seeds;

    const Kst::CPointerArray<CKernelLine>& GetLines() const { return lines; }
    const Kst::CPointerArray<CKernelInterline>& GetInterlines() const { return interlines; }

    void SortInterlinesByGap();

    // The interline above the line then reaches down to the next one.
    void Remove(CKernelLine* line);
    void Remove(const Kst::CArray<CKernelLine*>& removed);
    // The upper line takes over the lower one and the rows between them.
    void Merge(CKernelInterline& interline);

private:
    Kst::CPointerArray<CKernelLine> lines;
    Kst::CPointerArray<CKernelInterline> interlines;

    void add(const CKernelLine& line);
    void removeInterline(const CKernelInterline* interline);
};

// How clearly the rows between two lines keep them apart.
CQuality CalculateSeparationQuality(const CKernelSeeds& seeds, const CKernelInterline& interline);

// Joins accents and other parts to their lines, the nearest first.
void MergeKernelLines(CKernelLines& lines);

// Accents beside a much stronger line, and other lines without a text line of their own.
void RemoveSpuriousKernelLines(CKernelLines& lines);
// Lower than any text.
void RemoveThinKernelLines(CKernelLines& lines, bool areSmallHeightsUsual);
// Mostly made of parts of the lines above and below.
void RemoveNoiseKernelLines(CKernelLines& lines);

}
